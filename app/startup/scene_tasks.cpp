// The start in a level, for whoever works on one: a match against bots at once, which stays at its end scene.
// The services are the usual ones, without a backend. They stand on a new account that is never stored, but
// what the player sees and may do doesn't depend on it.
#include "app/match_content.h"
#include "app/startup/client_tasks.h"
#include "client/gui/scene_service.h"
#include "client/gui/tutorial_service.h"
#include "devtools/overlay/debug_controller.h"
#include "engine/scenes/assets.h"
#include "foundation/extensions/scene_extensions.h"
#include "foundation/plugins/provider_factory.h"
#include "foundation/plugins/send_log_service.h"
#include "meta/logic/client_meta_facade.h"
#include "network/backend/tcp_network_provider.h"
#include "network/match/local_session_logic.h"
#include "network/match/match_dependency_storage.h"
#include "network/match/start_data_creator.h"
#include "presentation/match_end/end_match_system.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/perks_model.h"
#include "presentation/models/quests_model.h"

namespace Quarvel::Initialization {

using namespace Engine;

namespace {

/// There is no lobby to go to, and no meta game to tell.
class SceneMatch final : public IMatchMetaProvider, public IMatchEndLogic {
public:
    SceneMatch(Quarvel::StartData data, MatchAddress address, EndMatchSystem& endScene,
               DependencyManager& services)
        : _data(std::move(data)), _address(std::move(address)), _endScene(&endScene), _services(services) {}

    ConnectType Type() const override { return ConnectType::Local; }
    Quarvel::MatchmakingType MatchmakingType() const override { return MatchmakingType::Scene; }
    const Quarvel::StartData& StartData() const override { return _data; }
    int PlayerId() const override { return StartDataCreator::LocalPlayerMatchId; }
    Task<MatchAddress> WaitCreateMatch() override { co_return _address; }

    void EndMatch(const ResultData& result) override {
        Log::Plain("MatchResult : {0}", Json::Write(result, Json::Defaults::LeaveOut));
        _services.Tasks.Start(ShowEnd(std::make_shared<ResultContainer>(
            ResultContainer{.Result = result, .PlayerId = _data.Players.front().PlayerId, .Meta = this})));
    }
    void StartMatch() override {}
    void ErrorReconnectMatch() override {}

    void ShowSettings() override { Refuse(); }
    std::shared_ptr<ResultContainer> GetResultContainer(const ResultData&) override { Refuse(); }
    Task<bool> WaitFinishMatch() override { Refuse(); }
    Task<bool> WaitForceExitMatch() override { Refuse(); }
    Task<bool> WaitErrorMatch() override { Refuse(); }

private:
    [[noreturn]] static void Refuse() { throw std::logic_error("not implemented for a level on its own"); }

    Task<> ShowEnd(std::shared_ptr<ResultContainer> result) {
        co_await _endScene->ShowLoading(result, false);
        // The views of the match make room. This object lives on with the level's facade.
        Signal<> leaving = _services.Resolve<MatchDependencyStorage>().MatchProcessor().Peek()->Unbind();
        co_await leaving;
        co_await _endScene->HideLoading(); // no result screen comes to lift the curtain
    }

    const Quarvel::StartData _data;
    const MatchAddress _address;
    Ref<EndMatchSystem> _endScene;
    DependencyManager& _services;
};

/// Takes the place of the account's rules and models for views and tutorials: every hero is at hand, nobody
/// has perks or quests, and no condition stands in the way.
struct FakeLogicFacade {
    const Design::StaticData& Static;
    Meta::LogicObserverCreator Reactive{{.Condition = true, .Formula = 11}};
    HeroesModel Heroes{Static};
    PerksModel Perks{Static};
    QuestsModel Quests{};
};

/// Until players may connect. It fails when the host does.
Task<> HostMatch(Startup& run, StartData& data) {
    const SharedMatchSettings& shared = *run.Settings.MatchShared;
    auto& host = run.Get<LocalSessionLogic>();
    Signal<> created;
    Subscription success = host.MatchCreated.Subscribe([created] { created.Complete(); });
    Subscription failure = host.MatchFailed.Subscribe([created](const std::exception& reason) {
        created.Fail(std::make_exception_ptr(std::runtime_error(reason.what())));
    });
    auto [initData, isLocalProtocol] = shared.GetInitData(MatchmakingType::Scene, false);
    data.IsLocal = isLocalProtocol;
    host.StartMatch(data, shared.LocalPort, isLocalProtocol, initData, false);
    co_await created;
}

Task<> JoinMatch(Startup& run, Scene& level, StartData data) {
    const SharedMatchSettings& shared = *run.Settings.MatchShared;
    EndMatchSystem& endScene = *Ref(SceneExtensions::GetComponentInRoot<EndMatchSystem>(level));
    const MatchAddress address{shared.LocalAddress, run.Get<LocalSessionLogic>().Port};
    auto match = std::make_shared<SceneMatch>(std::move(data), address, endScene, run.Services);
    auto processor = run.Get<MatchDependencyStorage>().CreateMatch(match);
    endScene.Init(processor);
    MatchFacade& facade = MatchFacade::Create(run.Services, level, processor, match);
    Task<bool> binding = processor->BindConnection(address.Address, address.Port);
    facade.CompleteInit();
    co_await binding;
    processor->StartConnect();
}

} // namespace

void CreateSceneTask(Startup& run) {
    run.Settings.Meta->IsSyncMeta = run.Settings.Meta->EmulateValidateCommands = false;
    CreateDebugPanel(run);
    // Players start levels too: without the cheats there is only its count of errors.
    run.Get<DebugController>().Object().FindByPath("Tools")->SetActive(run.Settings.Cheats->ShowCheatPanel);
}

Task<> CreateSceneDependenciesTask(Startup& run) {
    CreateTcpNetworkTask(run);
    StartMonitors(run);
    co_await CreateSocialServiceTask(run);
    co_await run.Get<TcpNetworkProvider>().Init();
    for (auto task : {CreateTransitionServiceTask, CreateSceneServiceTask, CreateInputServiceTask,
                      CreateViewServicesTask, CreateLogicTask, CreatePluginServicesTask,
                      CreateMatchServiceTask, CreateLogicElementsTask, CreateModelsTask, CacheItemsTask})
        task(run);
    auto& fake = run.Make<FakeLogicFacade>(run.Get<const Design::StaticData>());
    auto bind = [&](auto&... part) { (run.Services.AddInjectObject(part), ...); };
    bind(fake.Reactive, fake.Heroes, fake.Perks, fake.Quests);
    co_await run.PluginsBuilt;
    run.Get<SendLogService>().Init(run.Get<ProviderFactory>(), run.Get<LazyLogStorage>());
}

Task<> StartMatchTask(Startup& run) {
    const std::string& name = run.Options.Scene;
    const auto settings = Assets::Read<LoadSceneSettings>("Settings/Debug/LoadSceneSettings");
    if (!settings) throw std::runtime_error("Settings/Debug/LoadSceneSettings is missing");
    const int levelId = run.Get<MatchContent>().Levels.FindLevel(name);
    if (levelId == -1) throw std::runtime_error("there is no level " + name);
    auto& scenes = run.Get<SceneService>();
    Signal<Ref<Scene>> loading = scenes.LoadScene(name, "Gui/MatchEnd/EndScene");
    Ref<Scene> level = co_await loading;
    if (!level) throw std::runtime_error("the level " + name + " can't be loaded");

    StartData data = StartDataCreator().CreateData(*settings, run.Get<const Design::StaticData>(), levelId);
    auto& tutorials = run.Get<TutorialService>();
    std::optional<int> tutorialId;
    if (settings->EnableTutorial()) {
        tutorials.BindTutorials(false);
        tutorialId = tutorials.TryGetRunInLevel();
    }
    if (tutorialId) data.SetTutorial(*tutorialId);

    co_await HostMatch(run, data);
    Task<> joining = JoinMatch(run, *level, std::move(data));
    co_await joining;
    if (scenes.Camera) scenes.Camera->SetActive(false);
    if (tutorialId) tutorials.StartTutorial(*tutorialId);
}

} // namespace Quarvel::Initialization
