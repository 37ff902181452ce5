/*
 * Finds the PointPlace nearest to the capture point, measuring from where the point stands at the
 * time of the call, so the answer changes as the point moves.
 */
#include "presentation/match_views/hud/point_place.h"

#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

REGISTER_CONTENT(PointPlace);

const PointPlace* PointPlace::Current(const MatchFacade& facade) {
    const BaseEntityView* point = facade.CurrentTarget.GetTarget(facade.Helper.CapturePointNetworkId);
    const std::vector<PointPlace*> places = facade.Environment.Object().FindAllInTree<PointPlace>();
    // With no places, min_element would return the end iterator, which must not be dereferenced.
    if (!point || places.empty()) return nullptr;
    return *std::ranges::min_element(places, {}, [&](const PointPlace* place) {
        return glm::distance(place->Object().Position(), point->Object().Position());
    });
}

} // namespace Quarvel
