// Leagues aren't stored: they follow from the rating, upwards and downwards.
#pragma once

#include "design_data/records/match_results.h"

namespace Quarvel::Meta::LeagueMechanic {

/// Null for a rating below all leagues. Of two with one threshold the first holds.
const Design::League* TryFindLeagueByRating(const Design::LeaguesStatic& leagues, int rating);
/// Throws where that is null.
const Design::League& FindLeagueByRating(const Design::LeaguesStatic& leagues, int rating);
/// Null in the highest.
const Design::League* FindNextLeagueByRating(const Design::LeaguesStatic& leagues, int rating);

} // namespace Quarvel::Meta::LeagueMechanic
