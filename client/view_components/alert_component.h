// A badge: shows a node of the alert tree. Its state is "Disable", or the node's priority.
#pragma once

#include "client/elements/base_element.h"
#include "client/services/alerts/alert_service.h"

namespace Quarvel {

class LocaleComponent;
class StateComponent;

/// Content writes the path as a list of steps: [{"Value": "Heroes"}, {"Context": ".."}, {"Init": 0}].
class AlertComponent final : public BaseElement, public IBaseWidget {
public:
    struct Data {
        std::string Value;
        Engine::Ref<IAlertContext> Context; ///< the step is its id
        std::optional<int> Init;            ///< the step comes from SetValue with this index
        FIELDS(Data, Value, Context, Init);
    };

    /// The value is a text, a number or an enum's value.
    template<class T>
    AlertComponent& SetValue(int index, const T& value) {
        SetStep(index, AlertId::Of(value).StringId.substr(1));
        return *this;
    }
    /// Nothing while a step is missing.
    std::optional<std::string> Id() const;
    /// The player has seen all below the node: for good, or for this run.
    void ClearSave() { Clear(true); }
    void ClearNotSave() { Clear(false); }

    int Order() const override { return 2; }
    void InitWidget() override;
    void Dispose() override { _disposable.reset(); }

private:
    void SetStep(int index, std::string text);
    void Build();
    void Draw(const AlertData& data);
    void Clear(bool save);

    std::vector<Data> _nodes;
    Engine::Ref<LocaleComponent> _counter;
    int _minValue = 0; ///< up to this there is no badge
    Engine::Ref<StateComponent> _state;

    std::vector<std::optional<std::string>> _steps;
    std::optional<AlertViewObject> _notifyId;
    Engine::Subscription _disposable;
    FIELDS(AlertComponent, _nodes, _counter, _minValue, _state);
    ACTIONS(AlertComponent, ClearSave, ClearNotSave);
};

/// Gives the badges that name it a step which a view sets.
class AlertContext final : public Engine::SceneComponent, public IAlertContext {
public:
    const Engine::Observable<std::optional<std::string>>& Id() const override { return _id; }
    void SetId(std::string id) { _id.Set(std::move(id)); }

private:
    Engine::Property<std::optional<std::string>> _id;
};

} // namespace Quarvel
