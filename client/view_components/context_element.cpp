/*
 * Links an element to one entity: SetData takes the entity's id and subscribes each entry of
 * _values to its counter, whose values reach the content through Data::SetId.
 */
#include "client/view_components/context_element.h"

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "meta/state/counters_state.h"

namespace Quarvel {

REGISTER_CONTENT(BaseContextElement);

void BaseContextElement::Data::SetId(int id) const {
    if (_checkZeroId) TrySet(_state, id != 0 ? "Enable" : "Disable");
    // With _checkZeroId a 0 changes only the state, and the content keeps its last value.
    if (id != 0 || !_checkZeroId) Content->SetValue(id);
}

void BaseContextElement::SetId(int id) {
    _id.Set(std::to_string(id));
    _contextId.Set(id);
}

void BaseContextElement::SetData(const Meta::EntityData* entity) {
    if (entity == nullptr) return;
    SetId(entity->Id);
    for (const Data& data : _values) {
        // The lambdas refer to the entries themselves, so _values must not change while they are
        // subscribed.
        Disposables +=
            entity->CounterCollection.GetProperty(data._id).Subscribe([this, &data](const auto& counter) {
                if (!counter) return data.SetId(0);
                Disposables += counter->Value.Shown().Subscribe(
                    [&data](std::int64_t value) { data.SetId(static_cast<int>(value)); });
            });
    }
}

void BaseContextElement::Dispose() {
    BaseElement::Dispose();
    // Only the text id is cleared; _contextId keeps its last value.
    _id.Set(std::nullopt);
}

} // namespace Quarvel
