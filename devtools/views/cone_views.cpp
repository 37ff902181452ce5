/*
 * Works out which cone each of three components shows, and in what colour. Two of them share
 * ReportedConeView, whose watches store the reported cone and modifiers unscaled; the third looks
 * up its cone among the components of its own object. Cone puts the modifiers on at the moment it
 * is asked, so it doesn't matter which of the two reports comes first.
 */
#include "devtools/views/cone_views.h"

#include "simulation/movement/telekinesis.h"
#include "simulation/weapons/weapon_authoring.h"

namespace Quarvel {

using namespace Gameplay::Core::Logic;

REGISTER_CONTENT(AimConeServerDebugView);
REGISTER_CONTENT(EllipticConeDebugComponent);
REGISTER_CONTENT(AimConeSettingsDebugView);

namespace {

// Takes the cone by value, so the stored one stays unscaled and repeated calls give the same
// result: 20 degrees at a factor of 1.5 is 30 each time.
AimConeParameters Widened(AimConeParameters cone, const ModifierCollection& modifiers) {
    cone.HorizontalAngle *= modifiers.AimSectorHorizontalAngle;
    cone.VerticalAngle *= modifiers.AimSectorVerticalAngle;
    return cone;
}

} // namespace

Color IEllipticConeDebugView::GizmosColor() const {
    switch (ConfigToVisualize()) {
    case DisplayConfig::AimConfig:
        return {0, 0, 0, 1};
    case DisplayConfig::ScatterConfig:
        return {1, 0, 0, 1};
    case DisplayConfig::TelekinesisConfig:
        return {1, 0.92156863f, 0.015686275f, 1};
    // None ends here, but DrawGizmos is false for it, so GizmoLines draws nothing in this colour.
    default:
        return {1, 1, 1, 1};
    }
}

ReportedConeView::ReportedConeView() {
    _aim.On<"Height">([this](float value) { _current.Height = value; });
    _aim.On<"TruncationRate">([this](float value) { _current.TruncationRate = value; });
    _aim.On<"HorizontalAngle">([this](float value) { _current.HorizontalAngle = value; });
    _aim.On<"VerticalAngle">([this](float value) { _current.VerticalAngle = value; });
    _modifierCollection.On<"ModifierCollection">([this](const ModifierCollection& modifiers) {
        // All zero is what a watch hears as long as nothing has been sent.
        _modifiers = modifiers == ModifierCollection() ? ModifierCollection::Default : modifiers;
    });
}

IEllipticConeDebugView::DisplayConfig AimConeServerDebugView::ConfigToVisualize() const {
    return _shouldVisualize ? DisplayConfig::AimConfig : DisplayConfig::None;
}

AimConeParameters AimConeServerDebugView::Cone() const {
    if (!_shouldVisualize) return {};
    // A custom cone is shown as entered; the modifiers apply to the reported one alone.
    return _useCustomConeParameters ? _customConeParameters : Widened(_current, _modifiers);
}

EllipticConeDebugComponent::EllipticConeDebugComponent() {
    _transform.On<"Rotation">([this](const glm::quat& rotation) { _rotation = rotation; });
}

AimConeParameters EllipticConeDebugComponent::Cone() const {
    AimConeParameters cone = Widened(_current, _modifiers);
    // Unlike the server's view, this one lets the modifiers change the height and the truncation
    // too.
    cone.Height *= _modifiers.AimSectorHeight;
    cone.TruncationRate *= _modifiers.AimSectorTruncationRate;
    return cone;
}

AimConeParameters AimConeSettingsDebugView::Cone() const {
    auto* aim = Object().Find<AimConeAuthoring>();
    auto* scatter = Object().Find<ScatterConeAuthoring>();
    auto* telekinesis = Object().Find<TelekinesisAbilityAuthoring>();
    AimConeParameters cone;
    // At most one of the three conditions holds, as each asks for another setting. If the
    // component it needs is absent, the cone keeps its default values.
    if (aim && _configToVisualize == DisplayConfig::AimConfig) cone = aim->AimConeSettings.ConeParameters;
    if (scatter && _configToVisualize == DisplayConfig::ScatterConfig) cone = scatter->ConeParameters;
    if (telekinesis && _configToVisualize == DisplayConfig::TelekinesisConfig)
        cone = telekinesis->GrabConeSettings.ConeParameters;
    auto* modifiers = Object().Find<WeaponModifiersAuthoring>();
    return modifiers ? Widened(cone, modifiers->GetModifiersForGizmo(false)) : cone;
}

} // namespace Quarvel
