// Decides when the camera shakes, and how hard: when the hero is knocked down, when things blow up near him,
// and when he lands a heavy blow.
#include "presentation/match/match_facade.h"
#include "presentation/match_views/camera/game_camera.h"

namespace Quarvel {

using namespace Engine;

enum class ShakeSource { None, Knockout };
ENUM_NAMES(ShakeSource, None, Knockout);

/// On something that explodes.
class BaseScreenShakeViewComponent : public MatchView {
public:
    virtual ShakePower GetShakePower(std::optional<EConsumableTrigger>) const { return _defaultShakePower; }

protected:
    ShakePower _defaultShakePower = ShakePower::None;
    FIELDS(BaseScreenShakeViewComponent, _defaultShakePower);
};
REGISTER_CONTENT(BaseScreenShakeViewComponent);

/// On a consumable: it shakes at the first of the events that it lists.
class ConsumableScreenShakeViewComponent final : public BaseScreenShakeViewComponent {
public:
    ShakePower GetShakePower(std::optional<EConsumableTrigger> trigger) const override {
        return !_shakeTriggers.empty() && trigger == _shakeTriggers.front() ? _defaultShakePower
                                                                            : ShakePower::None;
    }

private:
    std::vector<EConsumableTrigger> _shakeTriggers;
    FIELDS_OF(ConsumableScreenShakeViewComponent, BaseScreenShakeViewComponent, _shakeTriggers);
};
REGISTER_CONTENT(ConsumableScreenShakeViewComponent);

class CameraShakeComponent final : public MatchView {
public:
    CameraShakeComponent() : MatchView(Target::LocalHero) {
        _body.On<"CurrentBodyState">([this](const BodyStateNetworkData& body) {
            bool isNew = std::exchange(_currentBodyState, body.CurrentState) != body.CurrentState;
            BaseEntityView* hero = Facade().CurrentTarget.GetTarget(EntityNetworkId());
            if (isNew && hero && body.CurrentState == EBodyState::Ragdoll)
                ShakeCamera(GetShakePower(ShakeSource::Knockout), hero->Object().Position());
        });
    }

private:
    void Init() override {
        Disposables +=
            Facade().Events.ExplosionEvent.Subscribe([this](int networkId, const glm::vec3& position) {
                if (auto* source = SourceOf<BaseScreenShakeViewComponent>(networkId))
                    ShakeCamera(source->GetShakePower({}), position);
            });
        Disposables += Facade().Events.ConsumableTriggerEvent.Subscribe(
            [this](int networkId, EConsumableTrigger trigger) {
                if (auto* source = SourceOf<ConsumableScreenShakeViewComponent>(networkId))
                    ShakeCamera(source->GetShakePower(trigger), source->Object().Position());
            });
        Disposables += Facade()
                           .Events.Of(Facade().PlayerNetworkId())
                           .Damage.Subscribe([this](int damage, int, SceneObject& enemy, bool isLast) {
                               constexpr int heavy = 250; // many small ones would never let it rest
                               if (isLast || damage >= heavy) ShakeCamera(ShakePower::Low, enemy.Position());
                           });
    }

    template<class Source>
    Source* SourceOf(int networkId) const {
        BaseEntityView* view = Facade().CurrentTarget.GetTarget(networkId);
        return view ? view->Object().Find<Source>() : nullptr;
    }
    ShakePower GetShakePower(ShakeSource source) const {
        return _shakeSettings.contains(source) ? _shakeSettings.at(source) : ShakePower::Normal;
    }
    void ShakeCamera(ShakePower power, const glm::vec3& position) const {
        if (power != ShakePower::None && _cameraView && _cameraView->IsFollowing())
            _cameraView->Shake(position, power);
    }

    std::map<ShakeSource, ShakePower> _shakeSettings;
    Ref<GameCameraViewComponent> _cameraView;
    Watch<IBodyStateOutputComponent> _body{*this};
    EBodyState _currentBodyState = EBodyState::None;

    FIELDS(CameraShakeComponent, _shakeSettings, _cameraView);
};
REGISTER_CONTENT(CameraShakeComponent);

} // namespace Quarvel
