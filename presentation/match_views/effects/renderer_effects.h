// Small components of templates that change renderers, lines and particles.
#pragma once

#include "engine/math/curve.h"
#include "engine/motion/clip_player.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/effects/ribbons.h"
#include "foundation/characters/character.h"
#include "presentation/match/match_view.h"

namespace Quarvel {

/// On a weapon or one of its effects.
class IWeaponPowerListener {
public:
    virtual ~IWeaponPowerListener() = default;
    /// From 0 to 1.
    virtual void SetValue(float power) = 0;
};

/// Of his body. No power ends it.
void SetGlow(const CharacterRuntimeInfo& hero, const Engine::Color& color, float power);

/// Outlines its entity through everything while the local hero aims at it, or somebody says that it is
/// hidden.
class SilhouetteWeaponTarget final : public BaseRendererComponent {
public:
    /// True must be said again in each frame; false ends the outline at once.
    void SetIsTarget(bool isTarget);
    bool IsTarget() const;
    /// Must be said again in each frame too.
    void SetIsHidden();
    bool IsOutlined() const { return _currentRatio > 0; }

private:
    void Init() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDisposing() override;
    void LayerUpdate() override;
    void Fade(bool isActive);
    void Draw(float ratio);

    Engine::Ref<Engine::Material> _silhouetteMaterial;
    std::vector<Engine::Ref<Engine::Material>> _bodyMaterials; ///< for what is within the outline
    Engine::Ref<Engine::Material> _edgeMaterial;               ///< for a line around the outline
    Engine::Color _targetColor{1, 0, 0}, _nonTargetColor{0.9f, 0.7f, 0.05f};
    float _timeout = 0.2f; ///< also the time of fading
    float _maxSilhouetteExtrusion = 0.025f;
    FIELDS(SilhouetteWeaponTarget, _silhouetteMaterial, _bodyMaterials, _edgeMaterial, _targetColor,
           _nonTargetColor, _timeout, _maxSilhouetteExtrusion);

    double _disableTime = 0, _hiddenUntil = 0;
    float _silhouetteTimer = 0, _currentRatio = 0;
    std::vector<Engine::Ref<Engine::Renderer>> _renderers;
    std::unique_ptr<Engine::Material> _silhouette, _edge;
    std::vector<std::unique_ptr<Engine::Material>> _body;
};

/// Beside a renderer that gets no such outline.
class IgnoreSilhouetteWeaponTarget final : public Engine::SceneComponent {};

/// The ball that a hero turns into. Its object is active only while a clip plays.
class BallFxView final : public BaseRendererComponent {
public:
    void PlayAnimation(bool activate);
    void TryForceActive(bool active);

private:
    void LayerUpdate() override;

    Engine::Ref<Engine::ClipPlayer> _animation;
    std::string _enableClip, _disableClip, _idleClip;
    FIELDS(BallFxView, _animation, _enableClip, _disableClip, _idleClip);
};

/// A beam that grows from its start to a moving end.
class TelekinesisFx final : public Engine::SceneComponent {
public:
    bool Enabled() const { return _enabled; }
    /// Switches its object too.
    void SetBeamEnabled(bool enabled);
    /// A target of zero leaves the end where it is.
    void UpdatePoint(glm::vec3 target, float deltaTime);

private:
    struct FxPower {
        Engine::Ref<Engine::LineRenderer> Target;
        bool HasPower = true;
        FIELDS(FxPower, Target, HasPower);

        // As they were authored
        float Power = 1;
        std::vector<Engine::GradientAlphaKey> Alpha;
    };

    void OnCreate() override;
    void OnEnable() override;
    void Show(float strength);

    Engine::Ref<Engine::SceneObject> _rotatingPoint, _startPoint, _endPoint;
    glm::vec3 _rotation{0}; ///< degrees a second
    bool _rotationEnabled = false;
    Engine::Curve _renderCurve{{{0, 0}, {1, 1}}};
    std::vector<FxPower> _renderSettings;
    Engine::Ref<Engine::ParticleSystem> _startFx;
    float _fxSimulationSpeedMult = 9;
    float _initSpeed = 3;
    FIELDS(TelekinesisFx, _rotatingPoint, _startPoint, _endPoint, _rotation, _rotationEnabled, _renderCurve,
           _renderSettings, _startFx, _fxSimulationSpeedMult, _initSpeed);

    float _fxValue = 0;
    Engine::FloatRange _startSize;
    bool _enabled = false;
};

} // namespace Quarvel
