// The base of elements that stand for one entity of the game. The badges and tutorial controls that name such
// an element take its id.
#pragma once

#include "client/elements/base_element.h"
#include "client/elements/context.h"
#include "client/services/alerts/alert_service.h"
#include "design_data/storage/content_names.h"

namespace Quarvel {

namespace Meta {
struct EntityData;
}

class ContentComponent;
class StateComponent;

class BaseContextElement : public BaseElement, public IAlertContext, public IContext {
public:
    /// A counter of the entity whose value is the id of something to show.
    struct Data {
        NamedId _id;
        Engine::Ref<ContentComponent> Content;
        bool _checkZeroId = false; ///< 0 is not shown; the state is "Disable" then, and otherwise "Enable"
        Engine::Ref<StateComponent> _state;
        FIELDS(Data, _id, Content, _checkZeroId, _state);

        void SetId(int id) const;
    };

    const Engine::Observable<std::optional<std::string>>& Id() const override { return _id; }
    const Engine::Observable<int>& ContextId() const override { return _contextId; }

    void SetId(int id);
    /// For the badges only.
    template<class Enum>
    requires std::is_enum_v<Enum>
    void SetId(Enum id) { _id.Set(Engine::EnumText(id)); }
    /// Takes its id, and follows its counters until the element is disposed. Null is passed over.
    void SetData(const Meta::EntityData* entity);

    void Dispose() override;

private:
    std::vector<Data> _values;
    Engine::Property<std::optional<std::string>> _id;
    Engine::Property<int> _contextId;
    FIELDS(BaseContextElement, _values);
};

} // namespace Quarvel
