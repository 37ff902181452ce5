// A dialog in the scene: one controller frames it with the camera, the other plays its slides.
#pragma once

#include "presentation/lobby/ship/camera_controller.h"
#include "presentation/lobby/ship/dialog_cloud.h"
#include "presentation/models/dialogs_model.h"

namespace Quarvel {

class QuestItemView;

/// What happens once a dialog's last line stands; the dialog waits for it.
using LastSlideCallback = std::function<Engine::Task<>()>;

/// Its object is active only while a dialog plays, and only then can it be found in the scene.
class PlayDialogController final : public BaseElement {
public:
    /// Until the last slide is dismissed. The speakers stand at their places already.
    Engine::Task<> ShowDialog(int dialogId, LastSlideCallback lastSlideShownCallback);
    /// The player's tap: it completes a line that is being typed, and dismisses one that stands.
    void SetReadyToShowNextSlide();
    ACTIONS(PlayDialogController, SetReadyToShowNextSlide);
    /// On to the last line, which may bring a quest; from there, out.
    void Leave();
    /// Until a tap, or for a while. The quest stays in view until the next dialog.
    Engine::Task<> ShowNewQuestInfoAsync(int id, QuestType questType, int additionalId);

private:
    DialogMessageCloudView& CreateCloud(const ShipSpeakerPivotComponent& pivot,
                                        Engine::DisposableList& lasting);

    Engine::Ref<DialogMessageCloudView> _messageCloud; ///< the template
    Engine::Ref<QuestItemView> _newCareerQuestView;
    Engine::Ref<StateComponent> _state;
    Engine::Ref<CanvasSystem> _canvas;
    float _questInfoViewShowAnimationDelay = 0;
    FIELDS(PlayDialogController, _messageCloud, _newCareerQuestView, _state, _canvas,
           _questInfoViewShowAnimationDelay);

    Engine::Ref<DialogMessageCloudView> _speaking;
    bool _isReadyToShowNext = false, _isAnimationFinished = false, _isLeaving = false;
};

/// Its work ends with the scene; then its signals never do.
class DialogsController final : public BaseElement {
public:
    Engine::Signal<> ZoomToDialog(int roomId, bool isAnimation) { return Run(ZoomIn(roomId, isAnimation)); }
    Engine::Signal<> ShowDialog(int id, LastSlideCallback callback) {
        return Run(Play(id, std::move(callback)));
    }
    /// Without the flight it is a cut.
    Engine::Signal<> ZoomOut(bool isAnimation);

private:
    Engine::Signal<> Run(Engine::Task<> work);
    Engine::Task<> ZoomIn(int roomId, bool isAnimation);
    Engine::Task<> Play(int id, LastSlideCallback callback);

    Engine::Ref<StateComponent> _state;
    Engine::Ref<CameraController> _camera;
    Engine::Ref<PlayDialogController> _playDialogController;
    FIELDS(DialogsController, _state, _camera, _playDialogController);
};

} // namespace Quarvel
