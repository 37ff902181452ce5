// The tasks that connect the client to the outside, and sign the player in.
#include "app/match_content.h"
#include "app/startup/client_tasks.h"
#include "client/gui/error_dialog.h"
#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "devtools/emulation/emulated_backend.h"
#include "foundation/logging/module_logs.h"
#include "foundation/plugins/provider_factory.h"
#include "foundation/settings/about_settings.h"
#include "meta/logic/client_meta_facade.h"
#include "network/backend/tcp_connection_system.h"
#include "network/match/local_session_logic.h"
#include "network/match/match_dependency_storage.h"
#include "network/match/server_core_facade.h"
#include "network/social/auth_controller.h"
#include "network/transport/local_udp_connect.h"
#include "network/transport/net_transport_connection.h"
#include "presentation/lobby/dialogs/lost_account_dialog.h"
#include "presentation/lobby/dialogs/start_dialog.h"
#include "presentation/transitions/scenarios.h"
#include "simulation/framework/simulation_world.h"

namespace Quarvel::Initialization {

using namespace Engine;

namespace {

struct PrivacyPolicyData {
    bool Value = false;
    FIELDS(PrivacyPolicyData, Value);
};

/// Null when the meta game does without a backend.
ITcpConnectionSystem* MakeConnection(Startup& run) {
    const MetaSettings& settings = *run.Settings.Meta;
    // IsSyncMeta is asked first: without it EmulateValidateCommands makes no connection either.
    if (!settings.IsSyncMeta) return nullptr;
    if (settings.EmulateValidateCommands) return &run.Make<EmulateConnectionSystem>(*run.Settings.Emulate);
    return &run.Make<TcpConnectionSystem>(settings.Address, settings.Port);
}

/// There was an account, and nothing of it can be read.
bool IsAccountLost(Startup& run) {
    const MetaSettings& settings = *run.Settings.Meta;
    auto& auth = run.Get<AuthStorage>();
    auto* backend = run.Services.TryResolve<EmulatedBackend>();
    if (backend ? backend->HasAccount() : auth.HasAuthData()) return false;
    // Both say that something was there: text that still lies under the auth prefix though no
    // account came of it, or a store that the preferences report as lost. On a first start neither
    // holds, so the player isn't told of a loss.
    return !auth.LocalStorage().LoadText(settings.AuthPrefix()).empty() ||
           run.Preferences.HasLost(settings.AuthStoragePrefix());
}

// The signal lets others wait for the build without holding this task; it is completed after Build
// has ended, so a provider may be created from then on.
Task<> BuildPlugins(ProviderFactory& plugins, Signal<> built) {
    co_await plugins.Build();
    built.Complete();
}

} // namespace

void CreateTcpNetworkTask(Startup& run) {
    const MetaSettings& settings = *run.Settings.Meta;
    auto& auth = run.Make<AuthStorage>(run.Storage(settings.AuthStoragePrefix(), Json::Defaults::Write),
                                       settings, SecretBox::WithKeyIn(run.Options.DataFolder.Path()));
    auth.IsEditor = run.IsEditor();
    // It ends after all who ask it: a request that waits for another's end would fail.
    auto& network = run.Make<TcpNetworkProvider>(
        run.MakeAt<TcpNetworkStateMachine>(Startup::Facade, MakeConnection(run), auth));
    if (settings.IsSyncMeta && !settings.EmulateValidateCommands)
        run.MakeAt<PingController>(Startup::Logic, network);
    // Without a backend nobody hands out an account, so a default document and player id are made
    // here on the first start; later starts that find the auth data leave it alone.
    if (!settings.IsSyncMeta && !auth.HasAuthData()) {
        auto [document, playerId] = Meta::ClientMetaFacade::CreateDefaultData();
        auth.InitDisabled(document, playerId);
    }
}

// Sets up a server within the client's own process. The hub joins the two ends of the local
// connection, client and server, so both must get the same one; the UDP end is opened with the
// reach ThisMachine.
void CreateLocalServerTask(Startup& run) {
    const SharedMatchSettings& shared = *run.Settings.MatchShared;
    const ServerMatchSettings& server = *run.Settings.MatchServer;
    const MatchContent& content = run.Get<MatchContent>();
    run.Make<Gameplay::Core::Logic::SimulationWorld>();
    auto& hub = run.Make<LocalUdpConnect>(shared);

    auto& matches = run.Get<MatchDependencyStorage>();
    matches.BindConnection(ConnectType::Local, run.Make<LocalTransportClientConnection>(hub));
    matches.BindConnection(ConnectType::Server, run.Make<NetTransportClientConnection>(shared));

    auto& udp =
        run.Make<NetTransportServerConnection>(shared, NetTransportServerConnection::Reach::ThisMachine);
    auto& loopback = run.Make<LocalTransportServerConnection>(hub);
    // Built with new because make_shared can't forward the braced list. The list holds raw
    // pointers to connections that the services own.
    auto& transport = run.Services.Keep(std::shared_ptr<ServerTransportLogic>(
        new ServerTransportLogic({{false, &udp}, {true, &loopback}}, server)));
    auto& session = run.Make<LocalSessionLogic>(server);
    // The level is loaded by the client, which shows it.
    auto& processor = run.Services.Keep(std::shared_ptr<MatchLogicProcessor>(
        new MatchLogicProcessor(run.Get<SyncFactory>(), {content.Levels, content.Templates}, false)));
    run.Make<ServerCoreFacade>(processor, session, transport, server, shared);
}

Task<> PrivacyPolicyAgreementTask(Startup& run) {
    PlayerPrefsStorage& storage = run.Storage(run.Settings.Meta->PrivacyPolicyStoragePrefix());
    if (storage.LoadData<PrivacyPolicyData>("data").value_or(PrivacyPolicyData()).Value) co_return;
    auto dialog = run.Get<GuiService>().Get<StartDialogModel>();
    // Going on would mean starting without an answer, so a missing dialog stops the start-up.
    if (!dialog) throw std::runtime_error("the player can't be asked for his agreement");
    co_await dialog.ShowAsync();
    co_await dialog.Model().Agreed;
    // Saved after the consent and not before, so a program closed at the dialog asks again at the
    // next start.
    storage.SaveData(PrivacyPolicyData{true}, "data");
    co_await dialog.HideAsync(); // the tasks behind it would freeze it half faded
}

void CreatePluginsTask(Startup& run) {
    PluginHost host{.IsEditor = run.IsEditor(),
                    .Version = AboutSettings::Load().Version,
                    .DataFolder = run.Options.DataFolder.Path(),
                    .Preferences = &run.Preferences};
    // Runs in the background, so this task ends at once and the ProviderFactory can be resolved
    // before it is built. Whoever creates a provider waits for PluginsBuilt first, as
    // FinishInitTask and CreateSocialServiceTask do.
    run.Services.Tasks.Start(
        BuildPlugins(run.Make<ProviderFactory>(*run.Settings.Plugin, host), run.PluginsBuilt));
}

Task<> CreateSocialServiceTask(Startup& run) {
    auto& auth = run.Get<AuthStorage>();
    auto& users = run.Make<NetworkUsersStorage>(
        run.Storage(run.Settings.Meta->UsersPrefix(), Json::Defaults::Write), *run.Settings.Services);
    auto& social = run.MakeAt<SocialService>(Startup::Service, run.Get<TcpNetworkProvider>(), users, auth,
                                             *run.Settings.Services);
    // A login by social id is tried in one case: there is no auth data on this device, and IsAuth
    // is true.
    if (auth.HasAuthData() || !social.IsAuth().Peek()) {
        ClientHandlerUtility::Trace("Skip login by social id", ClientLogType::SocialService);
        co_return;
    }
    ClientHandlerUtility::Trace("Try to login by social id", ClientLogType::SocialService);
    // Looks again at the end of each frame until the build is done, since Create needs the
    // finished factory. If it is done already, the loop is passed over.
    while (!run.PluginsBuilt.Done()) {
        co_await MainLoop().EndOfFrame();
        ClientHandlerUtility::Trace("Wait for end of frame", ClientLogType::SocialService);
    }
    social.InitLogin(run.Get<ProviderFactory>().Create<ISocialProvider>());
}

Task<> AuthenticateTask(Startup& run) {
    auto& network = run.Get<TcpNetworkProvider>();
    auto& social = run.Get<SocialService>();
    auto clean = [&cleaner = run.Get<LocalStorageCleaner>()] { cleaner.Clean(); };
    // std::ref is needed because bind_front would otherwise copy the services into the callable.
    auto switchProfile = std::bind_front(SwitchProfileScenario, std::ref(run.Services));
    auto& account = run.MakeAt<AuthController>(Startup::Logic, network, social, run.Get<IReloader>(), clean,
                                               switchProfile);

    // A login begun by CreateSocialServiceTask has to be over before the account is judged and the
    // network started.
    co_await social.WaitLogin();
    if (IsAccountLost(run)) {
        auto& gui = run.Get<GuiService>();
        Task<> reading = gui.WaitWindowCloseFinish(gui.Get<LostAccountDialogModel>());
        co_await reading;
    }
    MaybeError error = co_await network.Init();
    // Runs even if Init has failed, and its error takes precedence: errors A and B give B, A and
    // none give A, and none from either lets the start go on.
    MaybeError stateError = co_await account.UpdateLocalState(run.Get<AuthStorage>());
    if (stateError) error = stateError;
    if (!error) co_return;

    std::function<void()> tell = [&errors = run.Get<GuiErrorController>()] {
        errors.ProcessError(ErrorReason::MetaConnectionFailed);
    };
    co_await run.Get<TransitionService>().ExecuteAsync(GameReloadScenario(run.Services, tell));
    // The reload scenario has run by now; throwing makes this task fail, so those that depend on
    // it don't start.
    throw std::runtime_error("Error during connecting to meta: " + error->ToString());
}

} // namespace Quarvel::Initialization
