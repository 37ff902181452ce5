/*
 * Runs a match's host and one or two of its clients in one process, for tests that look at the
 * match alone, without the lobby. The constructor builds the services, starts the session on the
 * host and joins it with the first player's client. Each client is a line, a presentation that
 * reads from it and a facade, joined in this order. A test then waits for the spawn and calls
 * Fight once a frame, or drives the facade itself. On the way out the clients leave first, then
 * the session ends, and the scenes go last.
 */
#include "tests/app/match_on_screen.h"

#include "app/match_run.h"
#include "app/program.h"
#include "client/services/audio/audio_service.h"
#include "client/services/content/content_service.h"
#include "client/services/locale/localization_service.h"
#include "engine/math/numbers.h"
#include "engine/random/random.h"
#include "engine/rendering/stage.h"
#include "engine/scenes/sub_scene.h"
#include "foundation/characters/character.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/perks_model.h"
#include "presentation/models/quests_model.h"
#include "tests/memory_storage.h"
#include "tests/support/lobby_client.h"
#include "tests/udp_socket.h"

namespace Tests {

using namespace Quarvel;

namespace {

// Ignores whatever a match asks for at its end, as there is no lobby to go to and the test itself
// decides when it is over.
struct NoWayOut final : IMatchEndLogic {
    void EndMatch(const ResultData&) override {}
    void StartMatch() override {}
    void ShowSettings() override {}
    void ErrorReconnectMatch() override {}
};

/// A socket that can be held back, and that says who it is whatever its client believes.
class TestLine final : public ITransportClientConnection {
public:
    // Passes on what the inner socket reports, so its listeners deal with this line alone.
    TestLine(const SharedMatchSettings& settings, int playerMatchId)
        : _socket(settings), _playerMatchId(playerMatchId) {
        _subscriptions += _socket.OnInDataReceived.Subscribe([this](PacketView p) { OnInDataReceived(p); });
        _subscriptions +=
            _socket.OnNetworkLatencyUpdate.Subscribe([this](int p) { OnNetworkLatencyUpdate(p); });
        _subscriptions += _socket.OnDisconnect.Subscribe([this] { OnDisconnect(); });
    }

    // Going down cuts the socket. Coming up runs the connect that was asked for meanwhile, if
    // there was one; it is taken out before the call, so it runs only once.
    void SetDown(bool isDown) {
        _isDown = isDown;
        if (isDown)
            _socket.Disconnect();
        else if (auto connect = std::exchange(_waiting, {}))
            connect();
    }

    // Writes this line's player into the low three bits of the eighth byte of each unreliable
    // packet and leaves the other bits alone: 0xA9 with player 2 becomes 0xAA. The id must fit
    // into three bits. Reliable packets pass unchanged, and an unreliable one shorter than eight
    // bytes throws.
    void SendData(PacketView packet, bool isReliable) override {
        constexpr int placeOfId = 7, idMask = 7; // see the table of the datagrams
        std::vector<std::uint8_t> bytes(packet.begin(), packet.end());
        if (!isReliable) bytes.at(placeOfId) = (bytes[placeOfId] & ~idMask) | _playerMatchId;
        _socket.SendData(bytes, isReliable);
    }
    // While the line is down the connect is only remembered, and a later one replaces it. The
    // address and the callback are captured as copies, since they may be gone by the time the line
    // is up.
    void Connect(const std::string& address, int port, std::function<void()> callback) override {
        auto connect = [=, this] { _socket.Connect(address, port, callback); };
        _isDown ? void(_waiting = connect) : connect();
    }
    void Disconnect() override { _socket.Disconnect(); }
    void GetReserveEvents() override { _socket.GetReserveEvents(); }

private:
    NetTransportClientConnection _socket;
    const int _playerMatchId;
    bool _isDown = false;
    std::function<void()> _waiting;
    // Declared last and so destroyed first, before the socket it listens to.
    Engine::DisposableList _subscriptions;
};

} // namespace

// One player's side of the match. Match works on Line and is declared after it, so it is let go of
// first. The facade isn't owned here.
struct MatchOnScreen::Client {
    std::unique_ptr<ITransportClientConnection> Line;
    PercentilesCalculator Pings{1000, 0, 10};
    std::shared_ptr<MatchPresentationProcessor> Match;
    MatchFacade* Facade = nullptr;
};

// The order of the members matters, as they are destroyed from the last to the first. The run is
// built from the settings and the content above it, the clients go before the services and the run
// they use, and the subscription to turns goes before the client it listens to.
struct MatchOnScreen::Parts {
    SettingsContainer Settings = LoadSettings();
    MatchContent Content = MatchContent::Load();
    MatchRun Run{Settings, Content};
    MemoryStorage Storage, SoundStorage;
    EngineCallsProvider Calls;
    DependencyManager Services;
    StartData Data;
    std::unique_ptr<Client> Own, Witness;
    float Yaw = 0; // of the look
    Engine::Subscription Turns;
};

// Reads a recorded start and gives its first player a single hero of level 1 in place of his own.
// It throws if the record has no players.
StartData MatchOnScreen::Record(const std::string& name, int heroId) {
    StartData data = ReadStartData(Engine::Assets::Root() / "Matches" / (name + ".json"));
    data.Players.at(0).Heroes = {{.Id = heroId, .Level = 1}};
    return data;
}

MatchOnScreen::MatchOnScreen(StartData data, glm::ivec2 screen, ConnectType line) : Player(screen) {
    Engine::Random::Seed(1); // the line draws how late it is, so a seed any later lets matches differ
    _parts = std::make_unique<Parts>();
    Engine::Random::Seed(1); // how much the line has drawn changes nothing in the match
    Parts& parts = *_parts;
    SharedMatchSettings& shared = *parts.Settings.MatchShared;
    parts.Services.Make<ContentService>(parts.Services);
    parts.Services.AddInjectObject<ILocalizationService>(parts.Services.Make<LocalizationService>());
    parts.Services.Make<AudioService>(parts.SoundStorage, 0.01f);
    parts.Services.Make<InputService>(parts.Storage, *parts.Settings.Services, false);
    // The design has to be there before the models below, which are built from it.
    const Design::StaticData& design = parts.Services.AddInjectObject(PackagedDesign().Data());
    parts.Services.Make<HeroesModel>(design);
    parts.Services.Make<PerksModel>(design);
    parts.Services.Make<QuestsModel>();

    data.IsLocal = line == ConnectType::Local;
    // Over the network the port is that of a temporary socket, which is gone by the end of this
    // line, so no fixed number has to be free.
    if (!data.IsLocal) shared.LocalPort = UdpSocket().Port;
    // Stored only after IsLocal is settled, as Join and AddWitness build their clients from this
    // copy.
    parts.Data = data;

    bool isCreated = false;
    // Subscribed before the start, so the event can't be missed if it comes during the call.
    Engine::Subscription creation = parts.Run.Session.MatchCreated.Subscribe([&] { isCreated = true; });
    constexpr bool lingers = true; // the level is the host's, and the views go with it
    parts.Run.Session.StartMatch(data, shared.LocalPort, false, shared.GetDefaultInitData(), lingers);
    Player.WaitUntil([&] { return isCreated; }, "the match");
    Player.Frames();
    // The scene loaded last is the level that the host has just brought in.
    parts.Own = Join(*Engine::Scenes::Loaded().back(), data.Players.at(0).PlayerMatchId, line);
    // Keeps the direction of the look up to date whoever turns it, so that Fight goes on from the
    // real one.
    parts.Turns =
        Facade().InputProvider.OnRotate.Subscribe([&parts](float angle, bool) { parts.Yaw = angle; });
}

// Connects one more client to the running session and returns once it is bound. The level is the
// scene its views live in. A local client talks straight to the host's hub, any other goes over a
// TestLine that signs with playerMatchId.
std::unique_ptr<MatchOnScreen::Client> MatchOnScreen::Join(Engine::Scene& level, int playerMatchId,
                                                           ConnectType line) {
    Parts& parts = *_parts;
    const SharedMatchSettings& shared = *parts.Settings.MatchShared;
    auto client = std::make_unique<Client>();
    if (line == ConnectType::Local)
        client->Line = std::make_unique<LocalTransportClientConnection>(parts.Run.Host.Hub);
    else
        client->Line = std::make_unique<TestLine>(shared, playerMatchId);

    // The presentation is made for the first player even when the witness joins. Who the client is
    // comes from the line below.
    const int viewer = parts.Data.Players.at(0).PlayerMatchId;
    client->Match = std::make_shared<MatchPresentationProcessor>(
        parts.Run.Host.Factory.CreatePresentation(viewer, false, shared.FixedTime, parts.Data),
        MatchPresentationProcessor::Line{line, *client->Line, client->Pings, playerMatchId}, parts.Calls,
        *parts.Settings.MatchClient);
    client->Facade = &MatchFacade::Create(parts.Services, level, client->Match, std::make_shared<NoWayOut>());
    Engine::Task<bool> binding = client->Match->BindConnection(shared.LocalAddress, shared.LocalPort);
    // Frames have to run here, because host and client share this thread's loop and the binding
    // can't finish without them.
    Player.WaitUntil([&] { return binding.Done(); }, "the connection");
    // The facade is completed before the match starts to connect, so the first data from the host
    // finds it ready.
    client->Facade->CompleteInit();
    client->Match->StartConnect();
    return client;
}

MatchOnScreen::~MatchOnScreen() {
    // The witness goes first and may never have been added. Both leave while the host still runs
    // and can hear of it.
    for (const auto& client : {std::ref(_parts->Witness), std::ref(_parts->Own)}) {
        if (!client.get()) continue;
        const Engine::Signal<> left = client.get()->Match->Unbind();
        Player.WaitUntil([&] { return left.Done(); }, "leaving");
    }
    const Engine::Signal<> cleared = _parts->Run.Host.Facade.TerminateSession();
    Player.WaitUntil([&] { return cleared.Done(); }, "the end of the session");
    for (Engine::Scene* scene : Engine::Scenes::Loaded())
        Engine::Scenes::Unload(*scene);
    // The services still stand during these frames, as _parts is destroyed only after this body.
    Player.Frames();
}

MatchFacade& MatchOnScreen::Facade() const {
    return *_parts->Own->Facade;
}

// Adds the second player as an onlooker with a level of his own, always over the network. The
// match needs at least two players, or at(1) throws.
MatchFacade& MatchOnScreen::AddWitness() {
    Engine::Scene& level = Engine::Scenes::Load(_parts->Content.Levels.GetLevel(_parts->Data.LevelId));
    for (auto* part : level.Top.FindAllInTree<Engine::SubScene>())
        part->SetEnabled(false); // the host has made its entities
    _parts->Witness = Join(level, _parts->Data.Players.at(1).PlayerMatchId, ConnectType::Server);
    return *_parts->Witness->Facade;
}

// Only for matches over the network: a local line is no TestLine, and the cast throws.
void MatchOnScreen::SetLineDown(bool isDown) {
    dynamic_cast<TestLine&>(*_parts->Own->Line).SetDown(isDown);
}

Engine::World& MatchOnScreen::World() const {
    return _parts->Run.Host.World;
}

Engine::EntityManager& MatchOnScreen::Entities() const {
    return World().Entities;
}

// Before a hero is in play the current id is 0, and the player's first hero stands in.
int MatchOnScreen::HeroId() const {
    if (int hero = Facade().Heroes.GetCurrentHeroId(Facade().PlayerNetworkId())) return hero;
    return Facade().Helper.GetPlayerHeroes(Facade().PlayerNetworkId()).at(0);
}

void MatchOnScreen::WaitForSpawn() {
    Player.WaitUntil([&] { return Hero().Object().IsActive() && Facade().InputProvider.IsEnabled(); },
                     "the spawn");
    Player.Wait(0.5);
}

// Plays one frame as a simple fighter: it picks the nearest enemy, turns towards him, keeps its
// distance and now and then changes the ability. Call it in a loop, once the hero has spawned.
void MatchOnScreen::Fight() {
    const NetworkIdHelper& helper = Facade().Helper;
    const glm::vec3 place = Hero().Object().Position();
    const float reach = Engine::MainStage().Globals.GetVector("AimConeSize").y;
    // With no enemy nearer than 24 he heads for the middle of the map.
    glm::vec3 goal{0};
    float nearest = 24;
    for (int player : helper.PlayerIds()) {
        if (helper.GetTeam(player) == Facade().GetLocalPlayerTeam()) continue;
        for (int hero : helper.GetPlayerHeroes(player)) {
            const BaseEntityView& body = *Facade().CurrentTarget.GetTarget(hero);
            const Engine::SceneObject& enemy = body.Object();
            if (!enemy.IsActive() || body.RuntimeInfo()->IsKnockedOut) continue;
            if (glm::distance(place, enemy.Position()) >= nearest) continue;
            goal = enemy.Position();
            nearest = glm::distance(place, goal);
        }
    }
    // Inside his base the way out comes before any enemy. From x -25 and z 2 he first goes to x
    // -23 and z 5.6, level with the gate; once z is 4.8 or more, or x is past -23.5, he goes on to
    // x -15.
    if (place.x < -21)
        goal = {place.x < -23.5f && place.z < 4.8f ? -23 : -15, 0, 5.6f}; // through the gate of his base

    MatchInputSystem& input = Facade().InputProvider;
    // Switches off the player's own input, so that it doesn't compete with the values set below.
    input.Enable(false);
    // Zero degrees look along z and 90 along x, hence x as the first argument.
    const float wanted = glm::degrees(std::atan2(goal.x - place.x, goal.z - place.z));
    // As with a mouse: the camera cuts after a ResetRotation.
    const float turn = std::clamp(0.12f * Engine::Math::DeltaAngle(_parts->Yaw, wanted), -6.0f, 6.0f);
    // Keeps the angle between -180 and 180, so 178 and a turn of 6 make -176.
    const float yaw = std::remainder(_parts->Yaw + turn, 360.0f);
    Facade().Input().SetValue<IRotateInputComponent>(RotateData{yaw});
    Facade().Input().SetValue<ISpawnInputComponent>();
    // Also reaches the subscription from the constructor, which stores the new yaw for the next
    // frame.
    input.OnRotate(yaw, false);
    // With a reach of 10 he backs off below 4, stands still up to 6 and walks on beyond that. For
    // a short reach he stands still from 2 on, so as not to run into the enemy.
    const float ahead = nearest < 0.4f * reach ? -0.5f : nearest < std::max(0.6f * reach, 2.f) ? 0.f : 1.f;
    // Steps to one side for 100 frames and then to the other.
    Facade().Input().SetValue<IMoveInputComponent>(MoveData{ahead, _frames / 100 % 2 ? 0.3f : -0.3f});
    const std::vector<int>& abilities = helper.GetHeroAbilitiesIds(HeroId());
    // Every 70th frame near an enemy he takes another ability, but never the one at index 0. With
    // four of them the order is 2, 3, 1 and again 2. The hero needs at least two, as the count
    // less one is the divisor.
    if (++_frames % 70 == 0 && nearest < 12)
        Facade().Input().SetValue<IChangeAbilityInputComponent>(
            abilities[1 + _frames / 70 % (abilities.size() - 1)]);
    Player.Frames();
}

} // namespace Tests
