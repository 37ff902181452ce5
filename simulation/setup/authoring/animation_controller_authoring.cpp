/*
 * Turns a hero's authored animation settings into the components that its animation runs on. Init
 * adds the settings and the dynamic state together, or logs an error and carries on without both.
 * The runtime storage depends on the controller alone, while the sync tag and the request buffers
 * are added in any case. ToData tidies the aim limits on the way, so the simulation gets no
 * negative ones.
 */
#include "foundation/characters/character_settings.h"
#include "simulation/animation/runtime_storage.h"
#include "simulation/framework/logic_config.h"
#include "simulation/heroes/character_animation.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A hero that the simulation animates.
class AnimationControllerAuthoring : public BaseLogicAuthoring, public Authored, public IAnimatedCharacter {
public:
    Ref<BaseAnimationController> AnimationController;
    Ref<QuarvelAnimationGameplaySettingsPreset> AnimationGameplaySettingsPreset;
    FIELDS(AnimationControllerAuthoring, AnimationController, AnimationGameplaySettingsPreset);

    BaseAnimationController* Controller() const override { return AnimationController.Get(); }

    void Init(const NewEntity& hero) override {
        if (AnimationGameplaySettingsPreset) {
            hero.Add(ToData(*AnimationGameplaySettingsPreset));
            // A new hero starts with a reset already requested.
            hero.Add(AnimationDynamicData{.IsResetRequested = true});
        } else {
            // This doesn't stop the setup: the hero is still built, but has neither
            // AnimationImmutableData nor AnimationDynamicData, so systems that ask for them will
            // pass it by.
            Log::Error("{0} has no gameplay animation settings assigned!", Object().Name);
        }
        hero.Add(SyncAnimationParametersTag{});
        // Create is called anew for each hero that is set up. Without a controller there is no
        // storage component at all, which code that looks for it must allow for.
        if (AnimationController) hero.Add(QuarvelAnimationRuntimeStorage{AnimationController->Create()});
        // One buffer for each kind of parameter, there from the start, so that requests can be
        // appended without adding a buffer first.
        hero.Add(Buffer<AnimationTriggerParameterChangeRequest>());
        hero.Add(Buffer<AnimationBoolParameterChangeRequest>());
        hero.Add(Buffer<AnimationIntParameterChangeRequest>());
        hero.Add(Buffer<AnimationFloatParameterChangeRequest>());
    }

private:
    static AnimationImmutableData ToData(const QuarvelAnimationGameplaySettingsPreset& preset) {
        const AimAngleSettings& aim = preset.AimAngles;
        // The sign is dropped and the angle capped at 90: -45 becomes 45 and -120 becomes 90. The
        // parameter limits below lose their sign too, but have no cap.
        auto maxAngle = [](const AimAngleData& data) { return Math::Min(std::abs(data.MaxAngle), 90); };
        return {.ForwardMovementSpeed = preset.MovementSpeed.Forward,
                .BackMovementSpeed = preset.MovementSpeed.Backward,
                .SideMovementSpeed = preset.MovementSpeed.Strafe,
                .TurnSpeed = preset.MovementSpeed.Turn,
                .HorizontalAimMaxAngle = maxAngle(aim.Horizontal),
                .HorizontalAimMaxParameterValue = std::abs(aim.Horizontal.ParameterMaxValue),
                .AimStartPointOffset = aim.AimStartPointOffset,
                .VerticalAimMaxAngle = maxAngle(aim.Vertical),
                .VerticalAimMaxParameterValue = std::abs(aim.Vertical.ParameterMaxValue),
                .StandupFaceUpState = preset.Standup.FaceUpState,
                .StandupFaceDownState = preset.Standup.FaceDownState,
                .GroundingTriggerVerticalVelocityTreshold = preset.GroundingVerticalVelocityTreshold,
                .DefaultAnimationParameters =
                    AnimationParameterSettingsHelper::ToAnimationData(preset.DefaultAnimationParameters)};
    }
};
REGISTER_CONTENT(AnimationControllerAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
