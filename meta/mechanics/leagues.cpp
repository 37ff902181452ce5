/*
 * Finds the league for a rating, and the one above it, by scanning all leagues for the nearest
 * threshold, so their order in the collection doesn't matter.
 */
#include "meta/mechanics/leagues.h"

namespace Quarvel::Meta::LeagueMechanic {

const Design::League* TryFindLeagueByRating(const Design::LeaguesStatic& leagues, int rating) {
    const Design::League* best = nullptr;
    // With thresholds 0, 100 and 300, a rating of 150 gives the league at 100, and exactly 300
    // gives the last.
    for (const auto& [id, league] : leagues.LeagueCollection)
        if (league.RequiredRating <= rating && (!best || league.RequiredRating > best->RequiredRating))
            best = &league;
    return best;
}

const Design::League& FindLeagueByRating(const Design::LeaguesStatic& leagues, int rating) {
    const Design::League* best = TryFindLeagueByRating(leagues, rating);
    if (!best) throw std::logic_error("No elements to choose from");
    return *best;
}

const Design::League* FindNextLeagueByRating(const Design::LeaguesStatic& leagues, int rating) {
    const Design::League* next = nullptr;
    // Strictly above: at 100 the next is 300, not 100.
    for (const auto& [id, league] : leagues.LeagueCollection)
        if (league.RequiredRating > rating && (!next || league.RequiredRating < next->RequiredRating))
            next = &league;
    return next;
}

} // namespace Quarvel::Meta::LeagueMechanic
