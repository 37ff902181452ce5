// The tasks that make the services of all that is seen and heard.
#include "app/startup/client_tasks.h"
#include "client/elements/bind_elements_service.h"
#include "client/gui/error_dialog.h"
#include "client/gui/gui_service.h"
#include "client/gui/scene_service.h"
#include "client/gui/transition_service.h"
#include "client/services/alerts/alert_service.h"
#include "client/services/application/application_service.h"
#include "client/services/audio/audio_service.h"
#include "client/services/content/content_service.h"
#include "client/services/input/input_service.h"
#include "client/services/locale/localization_service.h"
#include "client/services/particles/particle_service.h"
#include "engine/scenes/assets.h"
#include "foundation/frame/framerate_analyzer.h"
#include "foundation/logging/handler_controller.h"
#include "network/backend/auth_storage.h"
#include "presentation/lobby/loading_screens.h"
#include "presentation/lobby/rewards/unseen_boxes.h"

namespace Quarvel::Initialization {

using namespace Engine;

// The content service and the BindElementsService are disposed with the run at the Service
// priority. The localization is only made, not disposed, and is bound under its interface as well,
// for those who ask for ILocalizationService.
void CreateContentServiceTask(Startup& run) {
    auto& content = run.MakeAt<ContentService>(Startup::Service, run.Services);
    run.MakeAt<BindElementsService>(Startup::Service);
    run.Services.AddInjectObject<ILocalizationService>(
        run.Make<LocalizationService>(run.Settings.Services->IsTechEn));

    auto& visualizer = content.Instantiate(Assets::Require<RawImageVisualizer>("RawImageVisualizer"));
    // The content service goes on using this object for the whole run, while scenes come and go;
    // without this it would be unloaded along with the scene it was made in.
    Scenes::KeepAcrossLoads(visualizer.Object());
    content.BindRawImageVisualizer(visualizer);
    content.LoadAll();
}

// The GuiService is made first, as an argument of the controller that shows errors through it.
void CreateGuiServiceTask(Startup& run) {
    auto& errors = run.Make<GuiErrorController>(
        run.MakeAt<GuiService>(Startup::Service, run.Services, *run.Settings.Services));
    // SceneObject is disposed before Service, so errors stop coming here before the GuiService is
    // gone. The callback refers to the controller in the container and must not outlast it.
    run.Hold(Startup::SceneObject, run.Get<HandlerController>().BindErrorController(
                                       [&errors](ErrorReason reason) { errors.ProcessError(reason); }));
}

// The boot scene's picture goes only when the new loading screen has been shown, so that the
// screen is covered throughout. Loading may be empty, and then there is nothing to destroy.
Task<> ReplaceLoadingScreenTask(Startup& run) {
    co_await run.Get<GuiService>().Get<LoadingViewModel>().ShowAsync();
    if (run.Loading) Destroy(*run.Loading);
}

void CreateSceneServiceTask(Startup& run) {
    run.MakeAt<SceneService>(Startup::Service, run.Services, *run.Settings.Services, run.Camera);
}

void CreateInputServiceTask(Startup& run) {
    run.MakeAt<InputService>(Startup::Service, run.Storage(run.Settings.Meta->InputPrefix()),
                             *run.Settings.Services, run.IsEditor());
}

// Needs the GuiService for the particles' container and the AuthStorage for the alerts, so both
// must be in the container before this runs.
void CreateViewServicesTask(Startup& run) {
    const MetaSettings& names = *run.Settings.Meta;
    run.Make<ParticleService>(Assets::Require<ParticleStorage>("Data/ParticleStorage"),
                              run.Get<GuiService>().ParticleContainer());
    // To a new player everything is new; only what turns up later deserves a badge.
    run.Make<AlertService>(run.Storage(names.AlertStoragePrefix())).ClearSavedAlertsOnSet =
        !run.Get<AuthStorage>().HadAuthDataOnInit();
    run.MakeAt<AudioService>(Startup::Service, run.Storage(names.AudioStoragePrefix()),
                             run.Settings.Services->AudioVolumeFactor);
    // Two services share this prefix, and since there may be just one storage of each, both get
    // the same reference.
    auto& storage = run.Storage(names.AppStoragePrefix());
    run.Make<UnseenBoxes>(storage);
    // The display is null when the options give none.
    run.Make<ApplicationService>(storage, run.Make<FramerateAnalyzer>(run.Get<IEngineCallsProvider>()),
                                 *run.Settings.Version, run.Options.Display);
}

// Disposed at SceneObject, and so ahead of the services above that go at Service, which are still
// there while it ends.
void CreateTransitionServiceTask(Startup& run) {
    run.MakeAt<TransitionService>(Startup::SceneObject, run.Services);
}

} // namespace Quarvel::Initialization
