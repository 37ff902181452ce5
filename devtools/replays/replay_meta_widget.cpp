// The lobby's list of recorded matches, to play or to delete.
#include "client/gui/transition_service.h"
#include "client/view_components/lists/container_component.h"
#include "devtools/controls/item_actions.h"
#include "devtools/overlay/debug_controller.h"
#include "engine/core/log.h"
#include "engine/ui/label.h"
#include "network/match/match_service.h"
#include "network/replay/replay_service.h"
#include "presentation/transitions/initializers.h"

namespace Quarvel {

using namespace Engine;

// Fills the list each time it is enabled, so replays that were added while it was hidden appear at
// the next opening.
class ReplayMetaWidget final : public SceneComponent, public Injectable {
public:
    void Close() { Object().SetActive(false); }

private:
    void OnInject() override {
        // Registering hides this object at once; the controller's replay actions show it again.
        // Where no controller is bound, it stays as it is.
        if (auto* controller = TryUse<DebugController>()) controller->SetCurrentReplay(&Object());
    }
    void OnEnable() override { LoadReplays(); }

    void LoadReplays() {
        const std::vector<std::string>& ids = Use<ReplayService>().GetReplays();
        _empty->SetActive(ids.empty());
        _container->SetData(ids, [this](const std::string& id, ItemView& view) {
            view.GetItemComponent<Ui::Label>("./Id").SetText(id);
            // Each action holds its own copy of the id, since the reference is only passed in for
            // this call.
            view.GetItemComponent<ItemActions>().Actions = {{"Play", [this, id] { PlayReplay(id); }},
                                                            {"Delete", [this, id] { DeleteReplay(id); }}};
        });
    }

    void PlayReplay(const std::string& id) {
        // In any state but Idle the request is only logged, and the list stays open.
        if (Use<MatchService>().State().Peek() != MatchmakingState::Idle)
            return Log::Plain("A replay can't begin while a match is looked for");
        // Loaded before the list closes, so if loading throws the list is still there.
        auto match = std::make_shared<MatchInitializer>(Use<ReplayService>().LoadReplay(id));
        Close();
        Use<TransitionService>().InitializeAsync(match);
    }

    void DeleteReplay(const std::string& id) {
        Use<ReplayService>().DeleteReplay(id);
        // Builds the rows anew, which also brings up the empty notice after the last replay is
        // deleted.
        LoadReplays();
    }

    Ref<ContainerComponent> _container;
    Ref<SceneObject> _empty;
    FIELDS(ReplayMetaWidget, _container, _empty);
    ACTIONS(ReplayMetaWidget, Close);
};
REGISTER_CONTENT(ReplayMetaWidget);

} // namespace Quarvel
