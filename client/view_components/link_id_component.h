// Names one entity of the design in a template: "LinkIdComponent": "Currency/Coins". Badges, tutorial
// controls and content elements take the id from it.
#pragma once

#include "client/view_components/context_element.h"

namespace Quarvel {

class LinkIdComponent final : public BaseContextElement, public IBaseWidget {
public:
    /// Also before it is injected.
    int EntityId() const { return _entityId; }
    void InitWidget() override;

private:
    void OnIniting() override { SetId(EntityId()); }

    NamedId _entityId;
    std::vector<Engine::Ref<ContentComponent>> _initComponents;
    FIELDS(LinkIdComponent, FIELD_AS(_entityId, "_id"), _initComponents);
};

} // namespace Quarvel
