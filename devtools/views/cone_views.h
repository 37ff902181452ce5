// Components that describe an aim cone, for LevelGizmos to draw.
#pragma once

#include "engine/graphics/color.h"
#include "presentation/match/match_view.h"
#include "simulation/basics/aim_cone.h"

namespace Quarvel {

using Gameplay::Core::Logic::AimConeParameters;

// GizmoLines reads a cone through this alone, so a component of another base class can be drawn
// too once it implements it.
class IEllipticConeDebugView {
public:
    // The numbers matter: EllipticConeDebugComponent casts its own Config to this, so the first
    // three must keep their order.
    enum class DisplayConfig { None, AimConfig, ScatterConfig, TelekinesisConfig };
    friend ENUM_NAMES(DisplayConfig, None, AimConfig, ScatterConfig, TelekinesisConfig);
    // Rays run along the side of the cone, layers are the rings around it.
    static constexpr int GizmosRays = 10, GizmosLayers = 10;

    virtual ~IEllipticConeDebugView() = default;
    virtual DisplayConfig ConfigToVisualize() const = 0;
    // A height of zero or less keeps the cone from being drawn, even when DrawGizmos is true.
    virtual AimConeParameters Cone() const = 0;
    virtual glm::vec3 ConePosition() const = 0;
    virtual glm::quat ConeRotation() const = 0;

    bool DrawGizmos() const { return ConfigToVisualize() != DisplayConfig::None; }
    Engine::Color GizmosColor() const;
};

/// What the two views of a match share: they hear how a hero's cone changes.
class ReportedConeView : public MatchView, public IEllipticConeDebugView {
protected:
    ReportedConeView();

    // Held without the modifiers; Cone applies those to a copy.
    AimConeParameters _current;
    // Starts at Default and not at all zero, because Cone multiplies by it and the angles would
    // come out as zero.
    ModifierCollection _modifiers = ModifierCollection::Default;

private:
    // The watches are declared after the two fields that their callbacks write, so those exist
    // first and outlive them.
    Watch<IAimDataChangedOutputComponent> _aim{*this};
    Watch<IWeaponModifiersDebugOutputComponent> _modifierCollection{*this};
};

/// The cone that the server reports, where its object stands.
class AimConeServerDebugView final : public ReportedConeView {
public:
    DisplayConfig ConfigToVisualize() const override;
    AimConeParameters Cone() const override;
    glm::vec3 ConePosition() const override { return Object().Position(); }
    glm::quat ConeRotation() const override { return Object().Rotation(); }

private:
    // Hiding wins over the custom cone.
    bool _shouldVisualize = true, _useCustomConeParameters = false;
    AimConeParameters _customConeParameters{.Height = 1, .HorizontalAngle = 45, .VerticalAngle = 45};
    FIELDS(AimConeServerDebugView, _shouldVisualize, _useCustomConeParameters, _customConeParameters);
};

/// One of two authored cones until the server reports another, where the server has the entity.
class EllipticConeDebugComponent final : public ReportedConeView {
public:
    // Same numbers as in DisplayConfig: FireConfig is 1 and becomes AimConfig, ScatterConfig is 2
    // in both.
    enum class Config { None, FireConfig, ScatterConfig };
    friend ENUM_NAMES(Config, None, FireConfig, ScatterConfig);

    EllipticConeDebugComponent();
    void InitializeActiveConfig() {
        // None takes the scatter cone as well, which goes unseen because DrawGizmos is then false.
        _current = _configToVisualize == Config::FireConfig ? _aimData : _scatterData;
    }

    DisplayConfig ConfigToVisualize() const override { return DisplayConfig(_configToVisualize); }
    AimConeParameters Cone() const override;
    // The position is read from the watch on demand, while the rotation is kept by a callback in
    // _rotation.
    glm::vec3 ConePosition() const override { return _transform.Last<"Position">(); }
    glm::quat ConeRotation() const override { return _rotation; }

private:
    void OnCreate() override { InitializeActiveConfig(); }

    Watch<ITransformOutputComponent> _transform{*this};
    // Holds until the first rotation is heard.
    glm::quat _rotation = Engine::Math::Identity;

    Config _configToVisualize = Config::None;
    AimConeParameters _aimData, _scatterData;
    FIELDS(EllipticConeDebugComponent, _configToVisualize, _aimData, _scatterData);
};

/// The cone that is authored on its own object.
class AimConeSettingsDebugView final : public Engine::SceneComponent, public IEllipticConeDebugView {
public:
    DisplayConfig ConfigToVisualize() const override { return _configToVisualize; }
    AimConeParameters Cone() const override;
    glm::vec3 ConePosition() const override { return Object().Position(); }
    glm::quat ConeRotation() const override { return Object().Rotation(); }

private:
    DisplayConfig _configToVisualize = DisplayConfig::None;
    FIELDS(AimConeSettingsDebugView, _configToVisualize);
};

} // namespace Quarvel
