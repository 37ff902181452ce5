/*
 * Plays a match by reading its views and setting inputs, as a player would. Play opens the
 * connection and holds it until there is a result or the attempts are used up, while subscriptions
 * to the main loop drive the connection and call Act in each LateUpdate. Act answers a respawn,
 * chooses a hero while the player isn't live, and otherwise rests or fights. Fight brings aim, way
 * and abilities together, with the guest's habits spoiling the aim.
 */
#include "app/guest.h"

#include "app/match_content.h"
#include "engine/random/random.h"
#include "engine/time/frame_loop.h"
#include "foundation/settings/settings_container.h"

namespace Quarvel {

using Engine::MainLoop;

// The order of the members counts: views and connection refer to the handler, and the connection
// to the ping, so these come before them. The subscriptions are declared after the connection that
// they call, and so end before it.
Guest::Guest(const SettingsContainer& settings, const MatchContent& content, SyncFactory& factory, Road road,
             StartData data, int playerId)
    : _settings(settings), _factory(factory), _road(road),
      _handler(factory.CreatePresentation(playerId, road.IsLocalProtocol, settings.MatchShared->FixedTime,
                                          std::move(data))),
      _views(*_handler, content.Levels, content.Templates),
      _connection(*_handler, road.Transport, _ping, playerId) {
    _handler->SetListener(this);
    _subscriptions = {_connection.OnReadPackage.Subscribe([this](int) { _packages++; }),
                      MainLoop().On(Engine::Phase::Update, [this] { _connection.Update(); }),
                      MainLoop().On(Engine::Phase::FixedStep, [this] { _connection.FixedUpdate(); }),
                      MainLoop().On(Engine::Phase::LateUpdate, [this] { Act(); })};
}

Engine::Task<bool> Guest::Play(std::string address, int port) {
    _hasPlayed = co_await _connection.BindConnection(address, port, _settings.MatchClient->MaxTryReconnect);
    if (_hasPlayed) {
        _connection.FirstConnect();
        int attempts = 0;
        // Counts the attempts since the connection was last restored. With a limit of 3 it tries
        // three times, and gives up when it finds itself disconnected a fourth time.
        const Engine::Subscription restored = _connection.OnRestored.Subscribe([&attempts] { attempts = 0; });
        while (!Result) {
            co_await MainLoop().NextFrame();
            if (_connection.Status() != ConnectStatus::Disconnect) continue;
            if (attempts++ >= _settings.MatchClient->MaxTryReconnect) break;
            co_await MainLoop().AfterRealTime(_settings.MatchClient->PauseReconnect);
            // The result may have come during the pause.
            if (!Result) _connection.Reconnect();
        }
    }
    // Also runs when the guest never got in, or has lost the connection for good.
    Engine::Task<> leaving = _connection.ClearBind();
    co_await leaving;
    SyncFactory::ClearLocalPresentation(*_handler);
    co_return Result.has_value();
}

void Guest::SetResult(const ResultData& result) {
    Result = result;
}

void Guest::Act() {
    auto self = _views.Players.find(_handler->Output().PlayerNetworkId());
    if (self == _views.Players.end() || _connection.Status() != ConnectStatus::Connect) return;
    MatchViews::Player& player = self->second;
    // Comparing counters answers each new respawn once. As _spawns begins at 0, a counter of 0
    // asks for nothing.
    if (int spawns = player.Respawn.Last<"RespawnCounter">(); spawns != _spawns) {
        _spawns = spawns;
        _handler->Input().SetValue<ISpawnInputComponent>();
    }
    if (player.State.Last<"State">() != PlayerState::Live) return ChooseHero(self->first);
    auto hero = _views.Heroes.find(player.Hero.Last<"HeroNetworkId">());
    if (hero == _views.Heroes.end()) return;
    constexpr double breath = 6; // seconds from one rest to the next
    // A Rest of 0.25 stands still for the first 1.5 of every 6 seconds; 0 never rests, as no
    // remainder is below 0. While it rests, it neither turns nor shoots.
    if (std::fmod(MainLoop().Clock.Time, breath) < breath * Skill.Rest)
        _handler->Input().SetValue<IMoveInputComponent>(MoveData{});
    else
        Fight(hero->second);
}

/// Plays its heroes in turn, as far as its teammates leave them to it.
void Guest::ChooseHero(int playerNetworkId) {
    // Chooses once for each count of spawns. _lastChoice begins at -1, so that there is a choice
    // before the first spawn, too.
    if (std::exchange(_lastChoice, _spawns) == _spawns) return;
    std::vector<int> own;
    for (auto& [id, hero] : _views.Heroes)
        if (hero.PlayerNetworkId == playerNetworkId) own.push_back(id);
    // With three heroes, spawn 4 takes index 4 % 3 = 1.
    if (!own.empty()) _handler->Input().SetValue<IChangeHeroInputComponent>(own[_spawns % own.size()]);
}

/// Runs to the point that is fought for, and looks at the nearest enemy, whom the weapon then aims at.
void Guest::Fight(MatchViews::Hero& hero) {
    glm::vec3 place = hero.Place.Last<"Position">();
    float step = glm::distance(place, std::exchange(_place, place));
    if (step < 1) _way += step; // else it was put there

    MatchViews::Hero* enemy = NearestEnemy(hero);
    glm::vec3 goal =
        _views.Points.empty() ? glm::vec3(0) : _views.Points.begin()->second.Place.Last<"Position">();
    glm::vec3 look = (enemy ? enemy->Place.Last<"Position">() : goal) - place;
    // Angle 0 looks along z, and a quarter turn along x. The miss goes in before the delay, so
    // both come late.
    float angle = React(std::atan2(look.x, look.z) + Miss());
    _handler->Input().SetValue<IRotateInputComponent>(RotateData{glm::degrees(angle)});

    // The stick's way is seen from the hero.
    glm::vec3 way = (Guide ? Guide(place) : FindWay(place, goal)) - place;
    // Turns the way into the hero's own axes. Looking along x (90 degrees), a way of (3, 0, 0)
    // gives right 0 and forward 3. The angle must be the one just sent as rotation, or the hero
    // would run askew.
    float right = way.x * std::cos(angle) - way.z * std::sin(angle);
    float forward = way.x * std::sin(angle) + way.z * std::cos(angle);
    float length = std::hypot(right, forward);
    // Both limits are above 0, so the division below doesn't meet a length of 0.
    bool isThere = length < (Guide ? 0.1f : 2);
    _handler->Input().SetValue<IMoveInputComponent>(isThere ? MoveData{}
                                                            : MoveData{forward / length, right / length});

    if (!enemy || hero.Abilities.empty() || MainLoop().Clock.Time < _nextShot) return;
    _nextShot = MainLoop().Clock.Time + Skill.AbilityPause;
    // Goes through the abilities in turn. The check for an empty list above has to come first,
    // because of the remainder.
    int ability = hero.Abilities[_shots++ % hero.Abilities.size()];
    _handler->Input().SetValue<IChangeAbilityInputComponent>(ability);
}

float Guest::Miss() {
    // One error lasts half a second, so that the aim is off to one side instead of trembling. An
    // AimError of 4 draws from -4 to 4 degrees.
    if (Skill.AimError > 0 && MainLoop().Clock.Time >= _nextMiss) {
        _nextMiss = MainLoop().Clock.Time + 0.5;
        _miss = glm::radians(Engine::Random::Range(-Skill.AimError, Skill.AimError));
    }
    return _miss;
}

float Guest::React(float angle) {
    double now = MainLoop().Clock.Time;
    _angles.emplace_back(now, angle);
    // Leaves the newest angle that is old enough at the front. At time 10 with a reaction of 0.2,
    // angles from 9.7, 9.78 and 9.9 lose the first, and 9.78 is given. With no delay it is the
    // angle just added; while the history is still short, it is the oldest there is.
    while (_angles.size() > 1 && _angles[1].first <= now - Skill.ReactionTime)
        _angles.pop_front();
    return _angles.front().second;
}

/// Straight to the goal; where that leads no further, somewhere else for a while.
glm::vec3 Guest::FindWay(const glm::vec3& place, const glm::vec3& goal) {
    double now = MainLoop().Clock.Time;
    if (now < _nextLook) return _detour.value_or(goal);
    _nextLook = now + 0.7;
    // Less than a metre since the last look, 0.7 seconds or more ago, counts as stuck. Near the
    // goal that is no reason for a detour. A detour holds until the next look, which drops it or
    // draws another.
    bool isStuck = glm::distance(place, std::exchange(_lastLook, place)) < 1;
    _detour.reset();
    if (isStuck && glm::distance(place, goal) > 3)
        _detour =
            place + glm::vec3(Engine::Random::Range(-9.0f, 9.0f), 0, Engine::Random::Range(-9.0f, 9.0f));
    return _detour.value_or(goal);
}

// Gives null when no enabled enemy is in view. The pointer leads into the views, so it is used
// within the same update and not kept.
MatchViews::Hero* Guest::NearestEnemy(MatchViews::Hero& hero) {
    glm::vec3 place = hero.Place.Last<"Position">();
    MatchViews::Hero* nearest = nullptr;
    float least = INFINITY;
    for (auto& [id, other] : _views.Heroes) {
        if (other.Team == hero.Team || !other.Enabled.Last<"IsEnabled">()) continue;
        float distance = glm::distance(place, other.Place.Last<"Position">());
        if (distance >= least) continue;
        least = distance;
        nearest = &other;
    }
    return nearest;
}

std::string Guest::Report() {
    return fmt::format("{0} datagrams, ran {1:.0f} m, asked {2} times for an ability, ping {3} ms", _packages,
                       _way, _shots, _connection.GetPing(80));
}

} // namespace Quarvel
