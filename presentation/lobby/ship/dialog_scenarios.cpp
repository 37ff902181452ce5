/*
 * Stages a dialog from start to end: the speakers are spawned, the view closes in, the slides
 * play, and the lobby's room or the whole ship comes back. The lobby can vanish during a wait, so
 * waits on the scene go through OutlastsWork, which tells whether there is still something to go
 * on with.
 */
#include "presentation/lobby/ship/dialog_scenarios.h"

#include "client/gui/gui_service.h"
#include "client/gui/scene_service.h"
#include "client/gui/transition_service.h"
#include "engine/time/frame_loop.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/ship/dialog_controllers.h"
#include "presentation/lobby/ship/spawn_controller.h"

namespace Quarvel {

using namespace Engine;

namespace {

template<class T>
Ref<T> ControllerOf(const DependencyManager& services) {
    return services.Resolve<SceneService>().GetSceneController<T>();
}

Task<> StartCareerQuest(DependencyManager& services, CareerStep step) {
    // Sent first, because the view looks the quest up by its ids and shows nothing when there is
    // none.
    services.Resolve<Meta::ClientMetaFacade>().Commands().SetCareerQuestActive(step.HeroId, step.QuestId);
    return ControllerOf<PlayDialogController>(services)->ShowNewQuestInfoAsync(
        step.QuestId, QuestType::Career, step.HeroId);
}

/// False when the lobby has gone meanwhile: a match can be found at any time. Work that fails has been
/// logged.
Task<bool> OutlastsWork(DependencyManager& services, Signal<> work) {
    // Polled each frame instead of awaited: when the scene goes, its signals never complete, and a
    // plain await would hang.
    while (!work.Done() && FindLobby(services))
        co_await MainLoop().NextFrame();
    co_return FindLobby(services) != nullptr;
}

} // namespace

Task<> PrepareDialogEnvironmentScenario(DependencyManager& services, int dialogId, std::optional<int> roomId,
                                        std::optional<DialogOptions> play) {
    ILobbySceneModel* lobby = FindLobby(services);
    if (lobby == nullptr) co_return;
    ShowDialogInfo dialog{dialogId,
                          roomId ? *roomId : services.Resolve<DialogsModel>().GetDialog(dialogId).Room};
    // If the speakers can't be spawned, the dialog is neither made current nor played.
    if (!ControllerOf<ShipCharactersSpawnController>(services)->SpawnSpeakers(dialogId, dialog.RoomId))
        co_return;
    lobby->CurrentDialog.Set(dialog);
    if (play) co_await ShowDialogScenario(services, dialog, *play);
}

Task<> ShowDialogScenario(DependencyManager& services, ShowDialogInfo dialog, DialogOptions options) {
    if (FindLobby(services) == nullptr) co_return;
    // Read before the screen is closed below, since the end of the scenario needs it to bring the
    // same room back.
    std::optional<int> openRoom = FindLobby(services)->CurrentRoom.Peek();
    auto dialogs = ControllerOf<DialogsController>(services);
    auto& transitions = services.Resolve<TransitionService>();
    transitions.ChangeWhere([](Whereabouts& where) { where.IsTalking = true; });
    // Runs on each way out, early returns included. The lobby is looked up again because it may be
    // gone, while IsTalking has to be cleared even then.
    Subscription ending = OnRelease([&services, &transitions] {
        if (auto* lobby = FindLobby(services)) lobby->CurrentDialog.Set({});
        transitions.ChangeWhere([](Whereabouts& where) { where.IsTalking = false; });
    });

    bool goesOn = true;
    if (openRoom)
        services.Resolve<GuiService>().Logic().CloseCurrent();
    else
        goesOn = co_await OutlastsWork(services, dialogs->ZoomToDialog(dialog.RoomId, options.AnimateCamera));
    if (!goesOn) co_return;

    LastSlideCallback lastSlide;
    if (options.Career) lastSlide = std::bind_front(StartCareerQuest, std::ref(services), *options.Career);
    Signal<> playing = dialogs->ShowDialog(dialog.Id, lastSlide);
    goesOn = co_await OutlastsWork(services, playing);
    if (!goesOn) co_return;

    if (options.RemoveSpeakers) {
        // With room 3 open and a dialog set in room 5, the remaining heroes go to 3; from the
        // whole ship they go to 5.
        auto spawn = ControllerOf<ShipCharactersSpawnController>(services);
        spawn->ResetDialog(dialog.Id);
        spawn->SpawnRemainingHeroes(openRoom.value_or(dialog.RoomId));
    }
    // The lobby isn't tested here, as nothing has been awaited since OutlastsWork found it; an
    // await added above would need a new test.
    if (openRoom)
        FindLobby(services)->ShowRoom(*openRoom, {.IsAnimation = false});
    else
        co_await OutlastsWork(services, dialogs->ZoomOut(options.AnimateCamera));
}

void LeaveDialog(const DependencyManager& services) {
    if (auto player = ControllerOf<PlayDialogController>(services)) player->Leave();
}

} // namespace Quarvel
