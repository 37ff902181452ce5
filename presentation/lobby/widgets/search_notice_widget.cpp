// Tells of the search, and of the match that is found, wherever the Play key isn't in sight. It lies over
// dialogs too.
#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/small_texts.h"
#include "engine/reactive/depend_on.h"
#include "network/match/match_service.h"
#include "presentation/lobby/friends/friends_screen.h"
#include "presentation/lobby/widgets/search_state.h"
#include "presentation/models/following.h"

namespace Quarvel {

using namespace Engine;

// The clock follows the service's own state, while the visible state goes through ShownState,
// which hides the notice as long as the Play key can be seen.
class SearchNoticeWidget final : public BaseWidget {
public:
    void StopMatchmaking() { Use<MatchService>().StopMatchmaking(); }
    ACTIONS(SearchNoticeWidget, StopMatchmaking);

private:
    void OnIniting() override {
        Disposables += Use<MatchService>().State().Subscribe([this](MatchmakingState state) {
            // The clock starts from 0 when a search begins. Tied to ShownState instead, it would
            // start again whenever a dialog opened or closed during the search.
            if (state == MatchmakingState::Searching) _time->SetDuration(0, true);
        });
        Disposables +=
            Following([this] { return ShownState(); },
                      [this](MatchmakingState state) {
                          // This compares by the order of the enum's values, so moving or
                          // inserting one changes which states are told.
                          bool isWorthTelling =
                              state >= MatchmakingState::Starting && state <= MatchmakingState::Found;
                          _state->SetValue(isWorthTelling ? SearchStateName(Services(), state) : "Unneeded");
                      });
    }

    MatchmakingState ShownState() const {
        auto& windows = Use<GuiService>().Logic();
        DependOn(windows.WindowStartShow()); // a dialog covers the key, too
        const auto& screen = windows.CurrentScreen().Get();
        // Having no current screen counts as seeing the key, and so does the friends screen.
        bool hasKey = !screen || dynamic_cast<const FriendsScreenModel*>(screen->WindowModel().get());
        bool isCovered = windows.GetCountWindows({WindowType::Dialog}) > 0 ||
                         Use<TransitionService>().IsDialogShown.Get(); // heroes talk
        // During a search the friends screen gives Idle, but with a dialog over it Searching.
        return hasKey && !isCovered ? MatchmakingState::Idle : Use<MatchService>().State().Get();
    }

    Ref<StateComponent> _state;
    Ref<TimeComponent> _time;
    FIELDS(SearchNoticeWidget, _state, _time);
};
REGISTER_CONTENT(SearchNoticeWidget);

} // namespace Quarvel
