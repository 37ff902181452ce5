#include "client/view_components/link_id_component.h"

#include "client/view_components/content/content_component.h"

namespace Quarvel {

REGISTER_CONTENT(LinkIdComponent);

void LinkIdComponent::InitWidget() {
    SetId(EntityId()); // the disposal of a pooled view has taken it away
    for (const auto& content : _initComponents)
        content->SetValue(EntityId());
}

} // namespace Quarvel
