/*
 * Picks a match's simulation timing: the first local entry of the matchmaking type, or the shared
 * defaults for a server game and for a type without an entry.
 */
#include "foundation/settings/match_settings.h"

namespace Quarvel {

SharedMatchSettings::InitData SharedMatchSettings::GetInitData(MatchmakingType type,
                                                               bool isServerGame) const {
    if (!isServerGame)
        for (const Data& local : LocalMatchmakings)
            if (local.Matchmaking == type)
                return {{local.FixedTime, local.MaxDeltaTime, false}, local.IsLocalProtocol};
    return {GetDefaultInitData(), false};
}

} // namespace Quarvel
