/*
 * Changes how heroes, the ball and beams are drawn, through materials, renderers, particle systems
 * and scales. The outline has two deadlines, one from being aimed at and one from being hidden;
 * LayerUpdate turns them into a ratio, by which Draw adds or removes copies of materials. A beam
 * is driven from outside by UpdatePoint, whose strength Show applies. Both scale from values of
 * the content that are kept unchanged.
 */
#include "presentation/match_views/effects/renderer_effects.h"

#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(SilhouetteWeaponTarget);
REGISTER_CONTENT(IgnoreSilhouetteWeaponTarget);
REGISTER_CONTENT(BallFxView);
REGISTER_CONTENT(TelekinesisFx);

void SetGlow(const CharacterRuntimeInfo& hero, const Color& color, float power) {
    for (const Ref<Renderer>& renderer : hero.MainRenderers()) {
        renderer->Overrides.SetColor("_FresnelColor", color);
        renderer->Overrides.SetFloat("_FresnelPower", power);
    }
}

// ---- the outline of a target

void SilhouetteWeaponTarget::Init() {
    BaseRendererComponent::Init();
    auto* entity = Object().Find<BaseEntityView>();
    const int target = entity ? EntityNetworkId() : CharacterNetworkId;
    if (target == 0) return;
    Disposables += Facade().AimTarget.OnWeaponTarget(target, [this] { SetIsTarget(true); });

    const std::vector<Renderer*> below = Object().FindAllInTree<Renderer>(Inactive::Include);
    _renderers.assign(below.begin(), below.end());
    if (entity && entity->RuntimeInfo()) _renderers = entity->RuntimeInfo()->MainRenderers();
    std::erase_if(_renderers, [](const Ref<Renderer>& renderer) {
        // The outline is a further material on the renderer, so one that isn't drawn with each of
        // its materials can't show it.
        return !renderer->IsDrawnWithEachMaterial() || renderer->CastsShadows() == Shadows::Only ||
               renderer->Object().Find<IgnoreSilhouetteWeaponTarget>();
    });

    auto has = [&](ValueName name) {
        return _silhouetteMaterial && _silhouetteMaterial->HasProperty(name);
    };
    // Copies, as Draw writes the ratio into them and would otherwise change what others share.
    if (_edgeMaterial) _edge = _edgeMaterial->Copy();
    for (const Ref<Material>& material : _bodyMaterials)
        _body.push_back(material->Copy());
    // Draw writes these three. If one is missing there is no silhouette, and the edge and body
    // materials aren't added either.
    if (has("_Silhouette") && has("_Amount") && has("_OutlineColor"))
        _silhouette = _silhouetteMaterial->Copy();
    else
        Log::Error("Material {0} is not suitable for use as silhouette material",
                   _silhouetteMaterial ? _silhouetteMaterial->Name() : "");
}

void SilhouetteWeaponTarget::OnEnable() {
    BaseRendererComponent::OnEnable();
    SetIsTarget(false); // whoever aimed at him before he fell
}

void SilhouetteWeaponTarget::OnDisable() {
    BaseRendererComponent::OnDisable();
    Fade(false);
}

void SilhouetteWeaponTarget::OnDisposing() {
    BaseRendererComponent::OnDisposing();
    SetIsTarget(false);
}

bool SilhouetteWeaponTarget::IsTarget() const {
    return MainLoop().Clock.Time < _disableTime;
}

void SilhouetteWeaponTarget::SetIsTarget(bool isTarget) {
    _disableTime = isTarget ? MainLoop().Clock.Time + _timeout : 0;
    if (isTarget) return;
    _silhouetteTimer = 0;
    Draw(0);
}

void SilhouetteWeaponTarget::SetIsHidden() {
    // To be called again while he is hidden: each call holds the outline for another _timeout,
    // after which it fades.
    _hiddenUntil = MainLoop().Clock.Time + _timeout;
}

void SilhouetteWeaponTarget::LayerUpdate() {
    const bool isHidden = MainLoop().Clock.Time < _hiddenUntil;
    Fade(isHidden || IsTarget());
    if (_disableTime > 0) _disableTime -= MainLoop().Clock.DeltaTime;
}

void SilhouetteWeaponTarget::Fade(bool isActive) {
    const float step = FrameTime();
    // The timer counts up to _timeout and back: with 0.5 and frames of 0.1 the ratio changes by
    // 0.2 a frame.
    _silhouetteTimer = Math::Clamp(_silhouetteTimer + (isActive ? step : -step), 0, _timeout);
    const float ratio = _timeout > 0 ? _silhouetteTimer / _timeout : 1;
    if (ratio != _currentRatio) Draw(ratio);
}

void SilhouetteWeaponTarget::Draw(float ratio) {
    if (!_silhouette) return;
    _currentRatio = ratio;
    _silhouette->SetFloat("_Silhouette", ratio > 0);
    _silhouette->SetFloat("_Amount", ratio * _maxSilhouetteExtrusion);
    _silhouette->SetColor("_OutlineColor", Color::Lerp(_nonTargetColor, _targetColor, ratio));
    constexpr float withEdge = 1.7f;
    if (_edge) _edge->SetFloat("_Amount", ratio * withEdge * _maxSilhouetteExtrusion);
    std::vector<Material*> drawn{_silhouette.get(), _edge.get()};
    for (std::size_t i = 0; i < _body.size(); i++) {
        drawn.push_back(_body[i].get());
        if (!_body[i]->HasProperty("_Color")) continue;
        const Color whole = _bodyMaterials[i]->MainColor();
        // Taken from the content's colour and not from the copy's, so repeated fades don't add up:
        // an alpha of 0.8 at a ratio of 0.5 gives 0.4.
        _body[i]->SetMainColor({whole.R, whole.G, whole.B, ratio * whole.A});
    }
    for (const Ref<Renderer>& renderer : _renderers) {
        if (!renderer) continue;
        Renderer::MaterialList& materials = renderer->Materials;
        // Puts the renderer's own material first, so the outline is added to it and doesn't take
        // its place.
        if (materials.empty()) materials.emplace_back(renderer->SharedMaterial());
        for (Material* added : drawn) {
            if (!added) continue;
            // Taken out before being put back, so each is in the list once, in the order of drawn;
            // at 0 it is just taken out.
            std::erase(materials, Ref(added));
            if (ratio > 0) materials.emplace_back(added);
        }
    }
}

// ---- the ball

void BallFxView::PlayAnimation(bool activate) {
    Object().SetActive(true);
    _animation->Play(activate ? _enableClip : _disableClip);
    if (activate) _animation->PlayQueued(_idleClip);
}

void BallFxView::TryForceActive(bool active) {
    Object().SetActive(active);
    _animation->Stop();
}

void BallFxView::LayerUpdate() {
    // After the disabling clip nothing is queued, so its end switches the object off; the idle
    // clip keeps it on while it plays.
    if (!_animation->IsPlaying()) Object().SetActive(false);
}

// ---- beams

void TelekinesisFx::OnCreate() {
    if (_startFx) _startSize = _startFx->StartSize;
    for (FxPower& line : _renderSettings) {
        if (line.HasPower) line.Power = line.Target->OwnMaterial().GetFloat("_Power");
        line.Alpha = line.Target->ColorGradient.AlphaKeys;
    }
}

void TelekinesisFx::OnEnable() {
    _enabled = true;
    _fxValue = 0;
    _endPoint->SetPosition(_startPoint->Position());
    Show(0);
    if (_startFx) _startFx->SimulationSpeed = 9999;
}

void TelekinesisFx::SetBeamEnabled(bool enabled) {
    _enabled = enabled;
    Object().SetActive(enabled);
}

void TelekinesisFx::UpdatePoint(glm::vec3 target, float deltaTime) {
    // A target of zero means none: the end stays where it is.
    if (glm::dot(target, target) < 1e-10f) target = _endPoint->Position();
    // Still growing or shrinking: with an _initSpeed of 2 the way from 0 to 1 takes half a second.
    if (_enabled ? _fxValue < 1 : _fxValue > 0) {
        _fxValue += (_enabled ? _initSpeed : -_initSpeed) * deltaTime;
        const float strength = _renderCurve.Evaluate(_fxValue);
        // Show gets the strength as the curve gives it, but the end is clamped, so it can't pass
        // the target if the curve exceeds 1.
        _endPoint->SetPosition(glm::mix(_startPoint->Position(), target, Math::Clamp01(strength)));
        return Show(strength);
    }
    _endPoint->SetPosition(target);
    if (_rotationEnabled && _rotatingPoint)
        _rotatingPoint->LocalRotation =
            glm::normalize(_rotatingPoint->LocalRotation * Math::FromEuler(_rotation * deltaTime));
}

void TelekinesisFx::Show(float strength) {
    if (_startFx) {
        _startFx->StartSize = {strength * _startSize.Min, strength * _startSize.Max};
        // With a multiplier of 3 the particles run at a speed of 4 at strength 0 and of 1 at full
        // strength.
        _startFx->SimulationSpeed = _fxSimulationSpeedMult * (1 - strength) + 1;
    }
    for (const FxPower& line : _renderSettings) {
        if (line.HasPower)
            line.Target->OwnMaterial().SetFloat("_Power", Math::Clamp01(strength) * line.Power);
        // The saved keys are written back before they are scaled, so strengths of 0.5 and then 1
        // turn a key of 0.8 into 0.4 and then 0.8 again.
        for (GradientAlphaKey& key : line.Target->ColorGradient.AlphaKeys = line.Alpha)
            key.Alpha *= strength;
    }
}

// ---- those that only content names

/// Bends a line from its first point to its third, towards the second.
class BezierCurve3PointLineRenderer final : public BaseRendererComponent {
    void LayerUpdate() override {
        if (!point1 || !point2 || !point3) return;
        const glm::vec3 start = point1->Position(), bend = point2->Position(), end = point3->Position();
        // At least one step, as the share is divided by it; 12 steps make 13 points.
        const int steps = std::max(vertexCount, 1);
        lineRenderer->Positions.resize(steps + 1);
        for (int i = 0; i <= steps; i++) {
            const float share = float(i) / float(steps);
            // Halfway it is a quarter start, half bend and a quarter end, so the line leans
            // towards the bend without having to pass through it.
            lineRenderer->Positions[i] =
                glm::mix(glm::mix(start, bend, share), glm::mix(bend, end, share), share);
        }
    }

    Ref<SceneObject> point1, point2, point3;
    Ref<LineRenderer> lineRenderer;
    int vertexCount = 12;
    FIELDS(BezierCurve3PointLineRenderer, point1, point2, point3, lineRenderer, vertexCount);
};
REGISTER_CONTENT(BezierCurve3PointLineRenderer);

/// Lets other objects grow with its own.
class ScaleModifier final : public BaseRendererComponent {
    void OnCreate() override {
        for (const auto& dependent : _dependents)
            _defaultScales.push_back(dependent->Scale());
    }
    void LayerUpdate() override {
        // From the scales at creation, so that growth doesn't build on itself in each update.
        for (std::size_t i = 0; i < _defaultScales.size(); i++)
            _dependents[i]->LocalScale = _defaultScales[i] * Object().LocalScale;
    }

    std::vector<Ref<SceneObject>> _dependents;
    FIELDS(ScaleModifier, _dependents);

    std::vector<glm::vec3> _defaultScales;
};
REGISTER_CONTENT(ScaleModifier);

// Told of a power, mixes the start colour of the particle system beside it: 0 gives _minColor, 1
// gives _maxColor.
class SetParticleColorValueComponent final : public SceneComponent, public IWeaponPowerListener {
    void SetValue(float power) override {
        Ref(Object().Find<ParticleSystem>())->StartColor = Color::Lerp(_minColor, _maxColor, power);
    }

    Color _minColor, _maxColor;
    FIELDS(SetParticleColorValueComponent, _minColor, _maxColor);
};
REGISTER_CONTENT(SetParticleColorValueComponent);

} // namespace Quarvel
