/*
 * Keeps the latest cone and modifiers that its two watches report, and multiplies them together
 * only when Cone is asked.
 */
#include "devtools/views/aim_cone_view.h"

namespace Quarvel {

REGISTER_CONTENT(AimConeServerDebugView);

AimConeServerDebugView::AimConeServerDebugView() {
    _aim.On<"Height">([this](float value) { _current.Height = value; });
    _aim.On<"TruncationRate">([this](float value) { _current.TruncationRate = value; });
    _aim.On<"HorizontalAngle">([this](float value) { _current.HorizontalAngle = value; });
    _aim.On<"VerticalAngle">([this](float value) { _current.VerticalAngle = value; });
    _modifierCollection.On<"ModifierCollection">([this](const ModifierCollection& modifiers) {
        // All zero is what a watch hears as long as nothing has been sent.
        _modifiers = modifiers == ModifierCollection() ? ModifierCollection::Default : modifiers;
    });
}

Gameplay::Core::Logic::AimConeParameters AimConeServerDebugView::Cone() const {
    if (!_shouldVisualize) return {};
    // A custom cone is returned as entered, without the modifiers.
    if (_useCustomConeParameters) return _customConeParameters;
    // Works on a copy, because scaling _current itself would widen it again at each call: 20
    // degrees at a factor of 1.5 would be 30, then 45.
    auto cone = _current;
    cone.HorizontalAngle *= _modifiers.AimSectorHorizontalAngle;
    cone.VerticalAngle *= _modifiers.AimSectorVerticalAngle;
    return cone;
}

} // namespace Quarvel
