/*
 * Uses one room id twice: the entity is set to the id itself, the context to the room's type.
 */
#include "presentation/lobby/ship/ship_item_view.h"

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "presentation/models/ship_model.h"

namespace Quarvel {

REGISTER_CONTENT(ShipItemView);

void ShipItemView::SetValue(int roomId) {
    _entity->SetValue(roomId);
    SetId(Use<ShipModel>().GetRoom(roomId).Static.Type);
}

} // namespace Quarvel
