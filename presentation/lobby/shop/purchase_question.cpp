/*
 * Ties a callback to changes of the current season's end time; with no season the subscription is
 * empty and never fires.
 */
#include "presentation/lobby/shop/purchase_question.h"

#include "presentation/models/roads_model.h"

namespace Quarvel {

Engine::Subscription OnSeasonEnd(const RoadsModel& roads, std::function<void()> close) {
    const RoadEntityModel* season = roads.Get(RoadViewType::SeasonPass).Peek();
    if (season == nullptr) return {};
    return season->EndTime->SubscribeToChanges([close = std::move(close)](double) { close(); });
}

} // namespace Quarvel
