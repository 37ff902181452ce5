// How an ability launches its consumables. Each has its own place, velocity and time, or all share one entry.
#include "foundation/configs/player_configs.h"
#include "simulation/abilities/launch_data.h"
#include "simulation/combat/aim_data.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/logic_config.h"
#include "simulation/physics/forces.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// In the hero's frame; times in seconds.
struct MissileLaunchSettings {
    glm::vec3 Offset{0};
    glm::vec3 Direction{0};
    glm::vec3 AngularVelocity{0};
    float LaunchDelay = 0;
    FIELDS(MissileLaunchSettings, Offset, Direction, AngularVelocity, LaunchDelay);
};

struct SmartLaunchSettings : MissileLaunchSettings {
    /// Angles, by which the throw that reaches the target is turned.
    glm::vec3 LinearVelocity() const { return Direction; }
    FIELDS_OF(SmartLaunchSettings, MissileLaunchSettings);
};

// Direction sets where the throw goes and Distance how far; the velocity is worked out from them
// while baking, so a launch has no need of a target.
struct GrenadeLaunchSettings : MissileLaunchSettings {
    static constexpr float HeroHeight = 0.9f; ///< of the point that offsets begin at, above the ground
    float Distance = 0;
    // The height of the release counts from the ground, while Offset counts from a point on the
    // hero. With Offset.y = 0.3 the throw is calculated from 0.3 + 0.9 = 1.2.
    glm::vec3 LinearVelocity() const {
        return PhysicsUtils::CalculateThrowForce(Offset.y + HeroHeight, Distance, Direction);
    }
    FIELDS_OF(GrenadeLaunchSettings, MissileLaunchSettings, Distance);
};

struct RocketLaunchSettings : MissileLaunchSettings {
    float Force = 0;
    // Direction may have whatever length, as only Force sets the speed. With Direction (0, 3, 4)
    // and Force 20 the length is 5 and the factor 4, which gives (0, 12, 16), of length 20. A
    // direction of nearly no length gives no velocity instead of a division by zero.
    glm::vec3 LinearVelocity() const {
        float length = glm::length(Direction);
        return length > 0.00001f ? Direction * (Force / length) : glm::vec3(0);
    }
    FIELDS_OF(RocketLaunchSettings, MissileLaunchSettings, Force);
};

// The part that the fixed and the smart launches share. TSettings has to offer a LinearVelocity
// method besides the missile fields; it is chosen at compile time, so the entries can lie by value
// in the vector and need no virtual call.
template<class TSettings>
struct ConsumableLaunch : Authored {
    int LaunchAmount = 0;
    bool SingleSettingsForAllConsumables = false;
    float FirstConsumableLaunchDelay = 0; ///< in place of the delay of single settings
    std::vector<TSettings> LaunchSettings;
    FIELDS(ConsumableLaunch, LaunchAmount, SingleSettingsForAllConsumables, FirstConsumableLaunchDelay,
           LaunchSettings);

    // Makes one launch entry for each consumable, in launch order. With single settings, an amount
    // of 3, a first delay of 0 and an entry delay of 0.2, the delays are 0, 0.2 and 0.2. Without
    // single settings the first consumable takes the delay of its own entry and
    // FirstConsumableLaunchDelay has no effect.
    MissileLaunchImmutableData MakeLaunchData(int amount) const {
        MissileLaunchImmutableData data;
        for (int i = 0; i < amount; i++) {
            bool isFirstOfAll = SingleSettingsForAllConsumables && i == 0;
            const TSettings& settings = SettingsOf(i);
            data.LaunchParams.Add({settings.Offset, settings.LinearVelocity(), settings.AngularVelocity,
                                   isFirstOfAll ? FirstConsumableLaunchDelay : settings.LaunchDelay});
        }
        return data;
    }

private:
    /// Consumables without an entry are launched like the last one that has one.
    const TSettings& SettingsOf(int consumable) const {
        // This must come before the index is limited: for an empty vector size() - 1 wraps round
        // to a huge number, and the limit would let the index through.
        if (LaunchSettings.empty()) throw std::logic_error("there are no launch settings");
        int index = SingleSettingsForAllConsumables ? 0 : consumable;
        // With two entries and four consumables the entries used are 0, 1, 1, 1. Surplus entries
        // are left unused.
        return LaunchSettings[std::min<std::size_t>(index, LaunchSettings.size() - 1)];
    }
};

/// Launches with the same velocity each time.
template<class TSettings>
class FixedLaunchAuthoring : public BaseLogicAuthoring, public ConsumableLaunch<TSettings> {
    void Init(const NewEntity& entity) override {
        // The limit on the amount is a setting of the ability, so AbilityConfig has to be on the
        // same object. Its absence stops the setup with an exception, unlike an amount that is too
        // high, which is corrected below.
        auto* ability = Object().template Find<AbilityConfig>();
        if (!ability) throw std::logic_error(Object().Path() + " has no AbilityConfig");
        // Members of ConsumableLaunch need this-> here, since a base that depends on a template
        // parameter isn't searched for plain names.
        int amount = this->LaunchAmount;
        int maximum = ability->MaxConsumablesAmount();
        // An amount over the limit is reported and cut, and the launch still works: 5 with a
        // maximum of 3 logs the error and gives 3 launch entries.
        if (amount > maximum) {
            Log::Error("Ability {0} consumables launch amount ({1}) is greater than max amount ({2})!",
                       Object().Name, amount, maximum);
            amount = maximum;
        }
        // The buffer starts empty; the launch data beside it doesn't depend on targets.
        entity.Add(Buffer<TargetWithDistance>());
        entity.Add(this->MakeLaunchData(amount));
    }
};

} // namespace

/// Ballistic throws to a fixed distance.
class GrenadeAbilityConsumableLaunchAuthoring : public FixedLaunchAuthoring<GrenadeLaunchSettings> {};
REGISTER_CONTENT(GrenadeAbilityConsumableLaunchAuthoring);

/// Straight launches.
class RocketAbilityConsumableLaunchAuthoring : public FixedLaunchAuthoring<RocketLaunchSettings> {};
REGISTER_CONTENT(RocketAbilityConsumableLaunchAuthoring);

/// Throws that reach a target. Their velocity is found when they are launched.
class ConsumableSmartLaunchAuthoring : public BakedAuthoring, public ConsumableLaunch<SmartLaunchSettings> {
public:
    // These defaults hold for content that doesn't set the values itself. The struct is the baked
    // component, so AddComponents can add it as it stands.
    MissileSmartLaunchData Throw{.DesiredVelocity = 10,
                                 .UseOnlyZForDesiredVelocity = true,
                                 .MinAngle = -75,
                                 .MaxAngle = 75,
                                 .AngleStep = 1,
                                 .DefaultTargetDistance = 10,
                                 .DefaultThrowFromStartPoint = true,
                                 .InheritOwnerVelocity = true};
    FIELDS_OF(ConsumableSmartLaunchAuthoring, ConsumableLaunch<SmartLaunchSettings>,
              FIELD_AS(Throw.DesiredVelocity, "_desiredVelocity"),
              FIELD_AS(Throw.UseOnlyZForDesiredVelocity, "_useOnlyZForDesiredVelocity"),
              FIELD_AS(Throw.MinAngle, "_minAngle"), FIELD_AS(Throw.MaxAngle, "_maxAngle"),
              FIELD_AS(Throw.AngleStep, "_angleStep"),
              FIELD_AS(Throw.DefaultTargetDistance, "_defaultTargetDistance"),
              FIELD_AS(Throw.DefaultThrowFromStartPoint, "_defaultThrowFromStartPoint"),
              FIELD_AS(Throw.InheritOwnerVelocity, "_inheritOwnerVelocity"));

protected:
    void AddComponents(Baker& baker) override {
        baker.Add(Throw);
        baker.AddBuffer<TargetWithDistance>();
        // The number of consumables is the number of entries here, and LaunchAmount isn't read.
        // With no entries the loop in MakeLaunchData doesn't run, so SettingsOf doesn't throw and
        // the launch data is empty. What stands as linear velocity in this data is the authored
        // Direction, unchanged.
        baker.Add(MakeLaunchData(static_cast<int>(LaunchSettings.size())));
    }
};
REGISTER_CONTENT(ConsumableSmartLaunchAuthoring);

/// Launched consumables take over some of their hero's own velocity.
class OwnerVelocityLaunchForceModifierAuthoring : public BakedAuthoring, public Authored {
public:
    // The two factors are baked as they are, one for each way along the hero's forward direction;
    // 1 is the default for both.
    float ForwardVelocityMultiplier = 1;
    float BackwardVelocityMultiplier = 1;
    FIELDS(OwnerVelocityLaunchForceModifierAuthoring, ForwardVelocityMultiplier, BackwardVelocityMultiplier);

protected:
    void AddComponents(Baker& baker) override {
        baker.Add(
            ConsumableOwnerLaunchForceModifierData{ForwardVelocityMultiplier, BackwardVelocityMultiplier});
    }
};
REGISTER_CONTENT(OwnerVelocityLaunchForceModifierAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
