/*
 * Opens a tooltip for an element, keeps hold of it while it is open and closes it when the element
 * is disabled or disposed of. Show makes the tooltip, hooks up its closing and leaves the filling
 * to the subclass, by text or by lent content. The close callback is what clears _tooltip, so
 * IsShow follows however the tooltip was closed.
 */
#include "client/view_components/tooltips/tooltip_component.h"

#include "client/services/content/content_service.h"
#include "client/view_components/states/state_component.h"
#include "engine/ui/canvas.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(TooltipTextComponent);
REGISTER_CONTENT(TooltipTemplateComponent);

TooltipBase::Setting TooltipComponent::Setting() const {
    return {_pivot ? *_pivot : Ui::Rect::Of(Object()), _placementData, _visualType};
}

void TooltipComponent::Show() {
    // The old tooltip's callback clears _tooltip, so it has to run before the new one is stored
    // there.
    CloseOwn();
    auto& content = Use<ContentService>();
    SceneObject& object = content.Instantiate(content.TooltipBase(), &Ui::Rect::Of(Object()).Root().Object());
    object.SetActive(true);
    _tooltip = object.Find<TooltipBase>();
    _tooltip->Init([self = Ref(this)] {
        if (!self) return;
        self->_tooltip = {};
        TrySet(self->_state, "Disabled");
    });
    TrySet(_state, "Enabled");
    if (auto* canvas = object.Find<Ui::Canvas>()) canvas->OverrideSorting = !_noOverrideSorting;
    Fill(*_tooltip);
    // Moved only after Fill has placed it, because placing measures against the root canvas it was
    // made under.
    if (_customContainer && UsesCustomContainer()) object.MoveTo(_customContainer->Object());
}

void TooltipComponent::CloseOwn() {
    if (_tooltip) _tooltip->Close();
}

void TooltipComponent::OnDisable() {
    // The tooltip stands elsewhere in the tree, and would be left pointing at nothing.
    CloseOwn();
    BaseElement::OnDisable();
}

void TooltipComponent::Dispose() {
    BaseElement::Dispose();
    CloseOwn();
}

// ---- with a text

void TooltipTextComponent::SetReactiveText(const Observable<std::string>& text) {
    _subscription = text.SubscribeToChanges([this](const std::string& value) {
        _text = value;
        // Filling again also measures and places it anew, since another text may need another
        // size.
        if (_tooltip) Fill(*_tooltip);
    });
}

void TooltipTextComponent::Dispose() {
    TooltipComponent::Dispose();
    _subscription.reset();
}

// ---- with content

TooltipLogic& TooltipTemplateComponent::Logic() const {
    // Made at the first use and then found among the services, so the components share one current
    // tooltip.
    auto* logic = TryUse<TooltipLogic>();
    return logic ? *logic : Services().Make<TooltipLogic>();
}

void TooltipTemplateComponent::Fill(TooltipBase& tooltip) {
    Logic().Bind(tooltip.Object());
    // Made under this object, which InitWithTemplate notes as its home. After closing it is back
    // here for the next Show.
    if (!_inst) _inst = &Use<ContentService>().Instantiate(*_template, &Object());
    // Filled before it is placed, since what it says may change its size.
    _inst->SetActive(true);
    if (_onTooltipCreated) _onTooltipCreated(ItemView::Of(*_inst));
    tooltip.InitWithTemplate(*_inst, Setting());
}

void TooltipTemplateComponent::Hide() {
    TooltipComponent::Hide();
    // This closes the current tooltip even if another component opened it.
    if (IsInjected()) Logic().UnbindCurrent();
}

void TooltipTemplateComponent::Dispose() {
    // Closes the tooltip first, so that the content has been given back before it is destroyed.
    TooltipComponent::Dispose();
    _onTooltipCreated = {};
    if (SceneObject* content = std::exchange(_inst, {}).Get()) Destroy(*content);
}

} // namespace Quarvel
