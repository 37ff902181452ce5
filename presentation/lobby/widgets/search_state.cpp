/*
 * Picks the template's name for a matchmaking state, trying the special cases before the enum's
 * own text.
 */
#include "presentation/lobby/widgets/search_state.h"

#include "client/elements/dependency_manager.h"
#include "meta/logic/client_meta_facade.h"
#include "network/match/match_service.h"

namespace Quarvel {

std::string SearchStateName(const DependencyManager& services, MatchmakingState state) {
    using enum MatchmakingState;
    // Practice renames only two states; in any other, a practice match gets the same names as a
    // usual one.
    const bool isPractice = services.Resolve<MatchService>().IsPractice();
    if (isPractice && state == Searching) return "Practice";
    if (isPractice && state == Found) return "PracticeFound";
    // The last match's result has to come first.
    if (state == Starting && !services.Resolve<Meta::ClientMetaFacade>().Sender->AutoSendCommands())
        return "Settling";
    return Engine::EnumText(state);
}

} // namespace Quarvel
