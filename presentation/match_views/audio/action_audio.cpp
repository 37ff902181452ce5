// The sounds of what heroes do: weapons, abilities, what they throw, and explosions.
#include "engine/time/frame_loop.h"
#include "foundation/extensions/collection_extensions.h"
#include "presentation/match_views/audio/audio_view.h"

namespace Quarvel {

using namespace Engine;
using CollectionExtensions::FindLast;

class AbilityAudioViewComponent final : public BaseAudioViewComponent {
public:
    AbilityAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::Ability, Target::Ability) {
        _usage.On<"UsageTrigger">([this](int trigger) { Apply(EAbilityUsageTrigger(trigger)); });
    }

private:
    struct AbilityTriggerAudioRule {
        EAbilityUsageTrigger Trigger = EAbilityUsageTrigger::None;
        std::vector<AbilityEventType> StartEvents, StopEvents;
        FIELDS(AbilityTriggerAudioRule, Trigger, StartEvents, StopEvents);
    };

    // Only one rule is looked up, and a trigger without a rule is silent.
    void Apply(EAbilityUsageTrigger trigger) {
        const auto* rule = FindLast(_triggerRules, trigger, &AbilityTriggerAudioRule::Trigger);
        if (!rule) return;
        // Stops come first, for Stop leaves a mark that makes the next Play start anew. The
        // default rule for Activated has the same event in both lists, so a second activation
        // starts the sound again; in the other order it would only be cut off.
        for (AbilityEventType event : rule->StopEvents)
            Stop(event);
        for (AbilityEventType event : rule->StartEvents)
            Play(event);
    }

    /// Unless content says otherwise, each trigger plays the event of its name.
    std::vector<AbilityTriggerAudioRule> _triggerRules{
        {EAbilityUsageTrigger::Activated, {AbilityEventType::Activated}, {AbilityEventType::Activated}},
        {EAbilityUsageTrigger::Deactivated, {AbilityEventType::Deactivated}},
        {EAbilityUsageTrigger::Triggered, {AbilityEventType::Triggered}}};
    Watch<IAbilityUsageStateOutputComponent> _usage{*this};
    FIELDS_OF(AbilityAudioViewComponent, BaseAudioViewComponent, _triggerRules);
};
REGISTER_CONTENT(AbilityAudioViewComponent);

// Keeps one sound going through a burst. Each shot calls Play, which leaves a running sound alone
// unless _isOneShot forces it, and moves the deadline on; the update in the audio group stops the
// sound once no shot has come for FramesOfSilence frames.
class HitscanWeaponAudioViewComponent final : public BaseAudioViewComponent {
public:
    HitscanWeaponAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::Weapon, Target::Ability) {
        _fire.On<"Shot">([this](const ShotParams&) { Shot(); });
        _modifier.On<"WeaponModifierEnablePercent">(
            [this](float share) { SetParameter(_fireRateAudioParameterName, share); });
    }

private:
    static constexpr int FramesOfSilence = 10;

    void Init() override {
        BaseAudioViewComponent::Init();
        Join(UpdateGroup::Audio, [this] {
            // TakeIfDue stands first so that a deadline that has come is cleared even where
            // _isStopable is off and the sound is left alone.
            if (_end.TakeIfDue() && _isStopable) Stop(WeaponEventType::Shot);
        });
    }
    void OnDisable() override { Stop(WeaponEventType::Shot); }

    void Shot() {
        std::int64_t frame = MainLoop().Clock.Frame;
        // The exchange notes the frame of this shot while it compares it with the last one. With
        // _isOneInstancePerFrame, of three shots in frame 200 the first plays and the others
        // return here; the deadline loses nothing, as they would set it to the same frame.
        if (!IsRunning() || (std::exchange(_activeFrame, frame) == frame && _isOneInstancePerFrame)) return;
        // A shot in frame 200 sets the end to 210, and another in 206 moves it to 216, so gaps
        // shorter than ten frames do not break the sound.
        _end.SetIn(FramesOfSilence);
        Play(WeaponEventType::Shot, _isOneShot);
    }

    bool _isOneShot = false; ///< each shot starts it anew
    bool _isOneInstancePerFrame = false;
    bool _isStopable = true; ///< it ends soon after the last shot
    std::string _fireRateAudioParameterName;

    Watch<IWeaponFireOutputComponent> _fire{*this};
    Watch<IWeaponModifierEnablePercentOutputComponent> _modifier{*this};
    std::int64_t _activeFrame = -1;
    FrameDeadline _end;
    FIELDS_OF(HitscanWeaponAudioViewComponent, BaseAudioViewComponent, _isOneShot,
              _fireRateAudioParameterName, _isOneInstancePerFrame, _isStopable);
};
REGISTER_CONTENT(HitscanWeaponAudioViewComponent);

/// It sounds as long as the beam has targets.
class LaserWeaponAudioViewComponent final : public BaseAudioViewComponent {
public:
    LaserWeaponAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::Weapon, Target::Ability) {
        _modifier.On<"WeaponModifierEnablePercent">(
            [this](float share) { SetParameter(_laserPowerParameterName, share); });
        // A missing list counts like an empty one. Only the change between some targets and none
        // starts or stops the sound, so it runs on while the beam goes from one target to the
        // next.
        _targets.On<"TargetNetworkIds">([this](const auto& targets) {
            bool hasTargets = targets && !targets->empty();
            if (std::exchange(_isPlaying, hasTargets) != hasTargets)
                SetPlaying(WeaponEventType::Shot, hasTargets);
        });
    }

private:
    void Init() override {
        BaseAudioViewComponent::Init();
        // Begins from silence, so that the first list with targets counts as a change and starts
        // the sound.
        _isPlaying = false;
    }

    std::string _laserPowerParameterName;
    Watch<IWeaponModifierEnablePercentOutputComponent> _modifier{*this};
    Watch<ICurrentTargetsOutputComponent> _targets{*this};
    bool _isPlaying = false;
    FIELDS_OF(LaserWeaponAudioViewComponent, BaseAudioViewComponent, _laserPowerParameterName);
};
REGISTER_CONTENT(LaserWeaponAudioViewComponent);

/// It sounds when a swing hits.
class MeleeWeaponAudioViewComponent final : public BaseAudioViewComponent {
public:
    MeleeWeaponAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::Weapon, Target::Ability) {
        _hit.On<"Position">([this](const glm::vec3&) { Play(WeaponEventType::Shot); });
    }

private:
    void OnDisable() override { Stop(WeaponEventType::Shot); }

    Watch<IHitOutputComponent> _hit{*this};
};
REGISTER_CONTENT(MeleeWeaponAudioViewComponent);

// Plays what the rules give for each trigger. The state is heeded only while the view catches up,
// when CatchUp turns it into the triggers that would have led there; at other times the triggers
// themselves do the work.
class ConsumableAudioViewComponent final : public BaseAudioViewComponent {
public:
    ConsumableAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::Consumable) {
        _state.On<"StateTrigger">([this](EConsumableTrigger trigger) { Apply(trigger); });
        _state.On<"State">([this](EConsumableState state) {
            if (IsCatchingUp()) CatchUp(state);
        });
    }

private:
    struct StartRule {
        ConsumableEventType Event = ConsumableEventType::Launching;
        /// A trigger that comes again after more than this starts it anew while it sounds; below 0, none
        /// does.
        float ForcedFlagCooldown = -1;
        FIELDS(StartRule, Event, ForcedFlagCooldown);
    };
    struct ConsumableTriggerAudioRule {
        EConsumableTrigger Trigger = EConsumableTrigger::None;
        std::vector<StartRule> StartRules;
        std::vector<ConsumableEventType> StopRules;
        FIELDS(ConsumableTriggerAudioRule, Trigger, StartRules, StopRules);
    };

    void OnEnable() override {
        if (_isLaunchedByAppearing && IsStarted()) Apply(EConsumableTrigger::Launch);
    }
    /// It may be taken away without a Destroy, as when its owner changes his hero.
    void OnDisable() override {
        Stop(ConsumableEventType::Launching);
        Stop(ConsumableEventType::Activated);
    }

    /// Of what has begun meanwhile, that sounds which lasts.
    void CatchUp(EConsumableState state) {
        // No state is taken as the end, which by the default rules stops the launch and activation
        // sounds.
        if (state == EConsumableState::None) return Apply(EConsumableTrigger::Destroy);
        Apply(EConsumableTrigger::Launch);
        // Past WaitingForActivation both triggers are applied in their order, so a rule of
        // Activate can still stop what Launch began.
        if (state != EConsumableState::WaitingForActivation) Apply(EConsumableTrigger::Activate);
    }

    void Apply(EConsumableTrigger trigger) {
        const auto* rule = FindLast(_triggerRules, trigger, &ConsumableTriggerAudioRule::Trigger);
        if (!rule) return;
        double now = MainLoop().Clock.Time;
        // The first time a trigger comes there is no last one, and nothing is forced. The time is
        // noted whether or not a sound starts anew, so the cooldown runs from the trigger before
        // and not from the last restart.
        std::optional<double> last = std::exchange(_triggerTimers[trigger], now);
        for (ConsumableEventType event : rule->StopRules)
            Stop(event);
        // With the 0.3 of Trigger, triggers at times 10.0, 10.2 and 10.6 give two unforced Plays
        // and a forced one: a gap of 0.2 is too short, 0.4 is enough. After a stop rule the first
        // Play starts anew whatever its cooldown, through the mark that Stop leaves.
        for (auto [event, cooldown] : rule->StartRules)
            Play(event, cooldown >= 0 && last && now > *last + cooldown);
    }

    /// Unless content says otherwise, each trigger plays its own event, and the end silences what has lasted.
    std::vector<ConsumableTriggerAudioRule> _triggerRules{
        {EConsumableTrigger::Launch, {{ConsumableEventType::Launching}}},
        {EConsumableTrigger::Activate, {{ConsumableEventType::Activated}}},
        {EConsumableTrigger::Trigger, {{ConsumableEventType::Triggered, 0.3f}}},
        {EConsumableTrigger::Destroy,
         {{ConsumableEventType::Destroyed, 0}},
         {ConsumableEventType::Launching, ConsumableEventType::Activated}}};
    bool _isLaunchedByAppearing = false; ///< the match raises no Launch for plain rockets and shells
    Watch<IConsumableStateOutputComponent> _state{*this};
    std::map<EConsumableTrigger, std::optional<double>> _triggerTimers;
    FIELDS_OF(ConsumableAudioViewComponent, BaseAudioViewComponent, _triggerRules, _isLaunchedByAppearing);
};
REGISTER_CONTENT(ConsumableAudioViewComponent);

/// It is heard from where its elements are, so they stand below the effect.
class ExplosionAudioViewComponent final : public BaseAudioViewComponent {
public:
    ExplosionAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::Explosion) {
        // Forced, so that a new position starts the sound again even while the last one is still
        // heard.
        _explosion.On<"ExplosionPosition">(
            [this](const glm::vec3&) { Play(ExplosionEventType::Activate, true); });
    }

private:
    Watch<IExplosionOutputComponent> _explosion{*this};
};
REGISTER_CONTENT(ExplosionAudioViewComponent);

} // namespace Quarvel
