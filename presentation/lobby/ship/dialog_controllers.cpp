/*
 * Plays a dialog slide by slide in clouds over its speakers, inside a camera frame. ShowDialog is
 * a loop that polls flags once a frame: the clouds' events set `_isAnimationFinished`, while taps
 * and Leave set `_isReadyToShowNext`. DialogsController turns such tasks into signals and keeps
 * the player's object active for as long as a dialog runs.
 */
#include "presentation/lobby/ship/dialog_controllers.h"

#include "client/gui/scene_service.h"
#include "client/services/content/content_service.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/interface.h"
#include "engine/ui/rect.h"
#include "presentation/lobby/common/quest_item_view.h"
#include "presentation/lobby/ship/spawn_controller.h"
#include "presentation/models/quests_model.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(PlayDialogController);
REGISTER_CONTENT(DialogsController);

Task<> PlayDialogController::ShowDialog(int dialogId, LastSlideCallback lastSlideShownCallback) {
    _state->SetValue("NewQuestHidden");
    _isReadyToShowNext = _isLeaving = false;
    _speaking = {};
    DialogModel dialog = Use<DialogsModel>().GetDialog(dialogId);

    Ref spawn = Use<SceneService>().GetSceneController<ShipCharactersSpawnController>();
    DisposableList lasting; // the clouds go however this ends
    std::map<int, Ref<DialogMessageCloudView>> clouds;
    for (int speaker : dialog.Speakers) {
        auto* pivot = dynamic_cast<ShipSpeakerPivotComponent*>(&spawn->GetCharacterPivot(speaker));
        // Clouds made for earlier speakers are in `lasting` by now, so the throw removes them too.
        if (pivot == nullptr)
            throw std::logic_error(
                fmt::format("Speaker with id={0} was spawned on a invalid pivot.", speaker));
        clouds[speaker] = &CreateCloud(*pivot, lasting);
    }

    for (const SlideModel& slide : dialog.Slides) {
        // Leaving passes over the slides between, but not the last, whose callback still has to
        // run.
        if (_isLeaving && &slide != &dialog.Slides.back()) continue;
        // For slides by speakers 4, 4 and 7, `before` is empty, then 4's cloud, then 4's again:
        // the second slide goes on in the open cloud, and the third hides it and opens 7's.
        Ref<DialogMessageCloudView> before = std::exchange(_speaking, clouds.at(slide.SpeakerId));
        if (before && before != _speaking) before->Hide(false);
        _speaking->SetData(slide.Id, slide.EmojiId);
        _speaking->Show(before == _speaking);
        while (!_isAnimationFinished)
            co_await MainLoop().NextFrame();
        if (&slide == &dialog.Slides.back() && lastSlideShownCallback) co_await lastSlideShownCallback();
        // Reading the flag clears it, so one tap dismisses one slide.
        while (!std::exchange(_isReadyToShowNext, false))
            co_await MainLoop().NextFrame();
    }
}

DialogMessageCloudView& PlayDialogController::CreateCloud(const ShipSpeakerPivotComponent& pivot,
                                                          DisposableList& lasting) {
    DialogSpeakerComponent& speaker = *pivot.Speaker();
    DialogMessageCloudView& cloud = Use<ContentService>().Instantiate(*_messageCloud, &_canvas->Object());
    cloud.SetOrientation(pivot.Orientation() == SpeakerOrientation::LeftOriented);
    speaker.RectTransform = &Ui::Rect::Of(cloud.Object());
    // Released before Bind is called; the assignment alone would let go of the old binding only
    // after the new one was made.
    speaker.OnCanvas.reset();
    speaker.OnCanvas = _canvas->Bind(speaker);
    lasting += OnRelease([speaker = Ref(&speaker)] {
        if (speaker) speaker->OnCanvas.reset();
    });
    lasting += cloud.OnShowStart.Subscribe([this, place = Ref(&pivot)] {
        _isAnimationFinished = false;
        if (place) place->SetSpeaking(true);
        _state->SetValue("MessageCloudAnimationStart");
    });
    lasting += cloud.OnShowFinish.Subscribe([this, place = Ref(&pivot)] {
        _isAnimationFinished = true;
        if (place) place->SetSpeaking(false);
        _state->SetValue("MessageCloudAnimationFinish");
    });
    lasting += DestroyOnRelease(cloud.Object());
    return cloud;
}

void PlayDialogController::SetReadyToShowNextSlide() {
    if (!_speaking) return;
    if (_isAnimationFinished)
        _isReadyToShowNext = true;
    else
        _speaking->Skip();
}

// Skip raises OnShowFinish, which ends the wait for the typing, and the flags then dismiss this
// slide. Called on the second of five, it passes over the third and fourth, and the fifth waits
// for a tap of its own.
void PlayDialogController::Leave() {
    if (!_speaking) return;
    if (!_isAnimationFinished) _speaking->Skip();
    _isLeaving = _isReadyToShowNext = true;
}

Task<> PlayDialogController::ShowNewQuestInfoAsync(int id, QuestType questType, int additionalId) {
    QuestPtr quest = Use<QuestsModel>().Get(id, questType, additionalId);
    if (!quest) co_return; // the backend has taken it back meanwhile
    _newCareerQuestView->SetValue(quest);
    _state->SetValue("Play");
    co_await _state->SetValueAsync("NewQuestShown");
    Signal<> timeUp = MainLoop().After(_questInfoViewShowAnimationDelay);
    while (!_isReadyToShowNext && !timeUp.Done())
        co_await MainLoop().NextFrame();
    // The tap is used up here, so it doesn't also dismiss the slide that ShowDialog is still
    // holding.
    if (std::exchange(_isReadyToShowNext, false)) _state->SetValue("Skip");
}

// ---- the frame around it

Signal<> DialogsController::Run(Task<> work) {
    // Taken before the task is moved away on the next line.
    Signal<> result = work.Result();
    Tasks.Start(std::move(work));
    return result;
}

Task<> DialogsController::ZoomIn(int roomId, bool isAnimation) {
    co_await _camera->MoveRoom(roomId, isAnimation);
    _state->SetValue("Room");
}

Task<> DialogsController::Play(int id, LastSlideCallback callback) {
    _playDialogController->Object().SetActive(true);
    Ui::MainInterface().Pointers.Row.GoOnInFront();
    // Held by the coroutine's frame, so the object is switched off after a normal end, an
    // exception or a dropped task alike.
    Subscription shown = OnRelease([player = _playDialogController] {
        if (player) player->Object().SetActive(false);
    });
    Task<> playing = _playDialogController->ShowDialog(id, std::move(callback));
    co_await playing;
}

Signal<> DialogsController::ZoomOut(bool isAnimation) {
    _state->SetValue("Ship");
    // A cut gives a completed signal, so that callers can wait on either kind.
    return isAnimation ? Run(_camera->Back()) : Signal<>::Completed();
}

} // namespace Quarvel
