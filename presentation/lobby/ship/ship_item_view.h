// The sign over a room of the ship. Badges that name it as their context are those of the room's type.
#pragma once

#include "client/view_components/context_element.h"

namespace Quarvel {

class ShipItemView final : public BaseContextElement {
public:
    void SetValue(int roomId);

private:
    Engine::Ref<ContentComponent> _entity;
    FIELDS_OF(ShipItemView, BaseContextElement, _entity);
};

} // namespace Quarvel
