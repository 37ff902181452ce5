// The cone on the ground in which the local player's weapon finds its targets. Its shader draws it
// from global values; the projector keeps its size and colour, and may throw it too.
#include "engine/math/curve.h"
#include "engine/math/steering.h"
#include "engine/rendering/projector.h"
#include "engine/rendering/stage.h"
#include "engine/time/frame_loop.h"
#include "foundation/characters/character_settings.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/character_view.h"

namespace Quarvel {

using namespace Engine;

class AimSectorViewComponent final : public MatchView {
public:
    AimSectorViewComponent() : MatchView(Target::LocalHero) {
        _ball.On<"IsActivated">([this](bool) { UpdateDisplay(true); });
        _body.On<"CurrentBodyState">([this](const BodyStateNetworkData&) { UpdateDisplay(true); });
    }

private:
    static constexpr const char* SHADER_PARAM_SHADOW_TEX = "_ShadowTex";

    void Create() override {
        _aimConeProjector = _aimConeInstance->FindInTree<Projector>(Inactive::Include);
        _aimConeMaterial = _aimConeProjector->Material->Copy();
        _aimConeProjector->Material = _aimConeMaterial.get();
        _aimConeHandler = _aimConeInstance->Children().at(0).get();
    }
    void Init() override {
        Disposables += Facade().InputProvider.OnRotate.Subscribe([this](float angle, bool force) {
            if (force) Object().SetRotation(Math::FromEuler({0, angle - 180, 0}));
            _viewYaw = angle;
        });
        Disposables +=
            Facade().Events.Of(PlayerNetworkId).Damage.Subscribe([this](int damage, int, SceneObject&, bool) {
                _shakeTimer = 0;
                _shakePower = _shakePowerFromDamage.Evaluate(static_cast<float>(damage));
            });
        Join(UpdateGroup::Camera, [this] {
            if (const CameraTarget* hero = Facade().CurrentTarget.GetCameraTarget(EntityNetworkId()))
                Object().SetPosition(hero->CameraFollowPosition() +
                                     ShownBehind(Facade().CurrentTarget.GetTarget(EntityNetworkId())));
            UpdateDisplay(false);
        });
        UpdateDisplay(true);
    }
    void OnChangeEntityId(int, int) override { UpdateDisplay(true); }
    void OnDisposing() override { UpdateDisplay(true); }

    /// Not while he can't aim.
    bool ShouldDisplay() const {
        return IsStarted() && !_ball.Last<"IsActivated">() && EntityNetworkId() >= 1 &&
               _hp.Last<"Hp">() > 0 && _body.Last<"CurrentBodyState">().CurrentState != EBodyState::Ragdoll &&
               !Facade().Match().GetResult();
    }

    void UpdateDisplay(bool isImmediate) {
        _aimConeInstance->SetActive(ShouldDisplay() && _showProjector);
        MainStage().Globals.SetFloat("AimConeEnabled", ShouldDisplay());
        UpdateCone(isImmediate);
    }

    void UpdateCone(bool isImmediate) {
        if (!ShouldDisplay()) return;
        float blend = isImmediate ? 1 : Math::Clamp01(_sizeChangeSpeed);
        float reach = _aim.Last<"Height">(), width = _aim.Last<"HorizontalAngle">() / 30;

        float yaw = Math::SmoothDampAngle(Math::ToEuler(Object().Rotation()).y, _viewYaw + 180,
                                          _directionVelocity, _rotationConfig->DirectionSmoothTime,
                                          _rotationConfig->DirectionMaxSpeed, RealFrameTime());
        Object().SetRotation(Math::FromEuler({0, yaw, 0}));

        float& size = _aimConeProjector->OrthographicSize;
        size = glm::mix(size, reach / 2, blend);
        float shake = AdvanceShake();
        glm::vec3& centre = _aimConeHandler->LocalPosition;
        centre = glm::mix(centre, glm::vec3(shake, centre.y, shake - size), blend);

        ShaderValues& values = _aimConeMaterial->Values;
        float scale = width == 0 ? 0 : 1 / width;
        values.SetTextureScale(SHADER_PARAM_SHADOW_TEX,
                               glm::mix(values.GetTextureScale(SHADER_PARAM_SHADOW_TEX), {scale, 1}, blend));
        values.SetTextureOffset(
            SHADER_PARAM_SHADOW_TEX,
            glm::mix(values.GetTextureOffset(SHADER_PARAM_SHADOW_TEX), {(1 - scale) / 2, 0}, blend));

        const auto& targets = _targets.Last<"TargetNetworkIds">();
        Color goal = targets && !targets->empty() ? _aimConeFireColor : _aimConeNormalColor;
        _aimConeMaterial->SetMainColor(
            Color::Lerp(_aimConeMaterial->MainColor(), goal, Math::Clamp01(_colorChangeSpeed)));

        ShaderValues& globals = MainStage().Globals;
        globals.SetVector("AimConeSize",
                          glm::mix(globals.GetVector("AimConeSize"), {reach * width, reach, 0, 0}, blend));
        globals.SetVector("AimConePosition", {_aimConeHandler->Position(), 0});
        globals.SetFloat("AimConeBeyond", reach - ReachToTarget(reach));
        globals.SetFloat("AimConeRotation", Math::ToEuler(_aimConeHandler->Rotation()).y);
        globals.SetColor("AimConeColor", _aimConeMaterial->MainColor());
    }

    /// To the feet of the nearest one.
    float ReachToTarget(float reach) const {
        constexpr float toRing = 1.1f; // metres: of the mark around him
        const auto& targets = _targets.Last<"TargetNetworkIds">();
        if (!targets) return reach;
        for (const int id : *targets)
            if (const BaseEntityView* target = Facade().CurrentTarget.GetTarget(id)) {
                const glm::vec3 way = target->Object().Position() - Object().Position();
                reach = std::min(reach, std::max(std::hypot(way.x, way.z) - toRing, 0.f));
            }
        return reach;
    }

    /// How far the cone swings after the player has dealt damage.
    float AdvanceShake() {
        if (_shakeTimer >= _shakeTime) return 0;
        _shakeTimer += FrameTime();
        float progress = _shakeTimer / _shakeTime;
        return _shakeAmplitude * std::sin(progress * _shakePeriod) * (1 - progress) * _shakePower;
    }

    bool _showProjector = false;
    Color _aimConeNormalColor, _aimConeFireColor;
    Ref<SceneObject> _aimConeInstance; ///< its first child carries the cone's centre
    Ref<SmoothRotationConfig> _rotationConfig;
    float _sizeChangeSpeed = 0.1f, _colorChangeSpeed = 0.1f; ///< a frame
    Curve _shakePowerFromDamage;
    float _shakeAmplitude = 0, _shakePeriod = 0, _shakeTime = 0.2f;

    Watch<IAimDataChangedOutputComponent> _aim{*this};
    Watch<ICurrentTargetsOutputComponent> _targets{*this};
    Watch<IHpOutputComponent> _hp{*this};
    Watch<IBallAbilityOutputComponent> _ball{*this};
    Watch<IBodyStateOutputComponent> _body{*this};
    Ref<Projector> _aimConeProjector;
    Ref<SceneObject> _aimConeHandler;
    std::unique_ptr<Material> _aimConeMaterial;
    float _viewYaw = 0, _directionVelocity = 0, _shakeTimer = 0, _shakePower = 0;

    FIELDS(AimSectorViewComponent, _showProjector, _aimConeNormalColor, _aimConeFireColor, _aimConeInstance,
           _rotationConfig, _sizeChangeSpeed, _colorChangeSpeed, _shakePowerFromDamage, _shakeAmplitude,
           _shakePeriod, _shakeTime);
};
REGISTER_CONTENT(AimSectorViewComponent);

} // namespace Quarvel
