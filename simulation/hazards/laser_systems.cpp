// The laser that burns its way over a level in waves.
#include <unordered_set>

#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/combat/invincibility.h"
#include "simulation/combat/ragdoll_utils.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/physics/forces.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/level_data.h"
#include "simulation/shared/match_modifier_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A wave begins near somebody, but not on him, and follows whoever is nearest. Points are x and z.
class LaserSystem : public QuarvelSystemBase {
    using Points = std::vector<glm::vec2>;

    // Runs the wave only while the settings, the state and the physics world exist and no
    // FirstHeroesSpawnDelay is left. Otherwise the laser is switched off and its state isn't
    // touched, so the clock stands still and goes on later from the same value.
    void OnUpdate() override {
        auto* settings = Entities().FindSingleton<LaserStaticData>();
        auto* state = Entities().FindSingleton<LaserDynamicData>();
        bool isActive = settings && state && Entities().FindSingleton<PhysicsWorldSingleton>() &&
                        !Entities().SingletonEntity<FirstHeroesSpawnDelay>();
        Points players = isActive ? GetPlayers() : Points();
        // Disabled lasers have to be included: the laser is switched off between waves, and
        // without this it would never be found again to begin the next one.
        for (auto [laser, data] : Entities().Each<const LaserData, IncludeDisabled>()) {
            if (isActive)
                UpdateWave(laser, data, *settings, *state, players);
            else
                SetEntityEnabled(laser, false);
        }
    }

    /// Where the living are, and what stands for them.
    Points GetPlayers() {
        Points players;
        for (auto [entity, hp] : Entities().Each<const HpData, With<LocalTransform, LocalToWorld>>()) {
            if (HpDataUtils::IsAlive(hp) && IsPlayer(entity)) players.push_back(GetPoint(entity));
        }
        return players;
    }

    // The order matters: invincibility rules out everything, even a controllable entity. A ragdoll
    // part with a master counts without regard to the tags below, which are tested only for
    // characters themselves.
    bool IsPlayer(Entity entity) const {
        if (Entities().Has<InvincibilityData>(entity)) return false;
        if (Entities().Has<HeroControllableEntityTag>(entity)) return true;
        if (Entities().Has<RagdollPartData>(entity) && Entities().Has<MasterEntityData>(entity)) return true;
        return Entities().Has<CharacterTag>(entity) && !Entities().Has<NoPhysicalHeroTag>(entity) &&
               !Entities().Has<IncapacitatedTag>(entity);
    }

    glm::vec2 GetPoint(Entity entity) const { return MathUtils::OnGround(PositionOf(entity)); }

    // Steps through calm and wave by RemainingTime and IsInWave. With a FirstSpawnTime of 10, a
    // Duration of 15 and a Cooldown of 20, the default state first gives 10 seconds of calm, then
    // a wave of 15, then 20 of calm, and so on. Time overrun at the end of a phase isn't carried
    // into the next.
    void UpdateWave(Entity laser, const LaserData& data, const LaserStaticData& settings,
                    LaserDynamicData& state, const Points& players) {
        if (state.RemainingTime > 0) {
            state.RemainingTime -= DeltaTime();
            if (!state.IsInWave) return;
            glm::vec2 point = GetPoint(laser);
            glm::vec2 target = GetNearestPosition(players, point);
            // At a speed of 3 and a step of 0.02 it moves at most 0.06 metres. With no players the
            // target is its own point, so it stays where it is.
            Show(laser, MathUtils::MoveTowards(point, target, settings.Speed * DeltaTime()), settings, state);
        } else if (state.IsInWave) {
            state.IsInWave = false;
            // WasFirstWave must be read before it is set below, or the first calm would last for
            // Cooldown instead of FirstSpawnTime.
            state.RemainingTime = state.WasFirstWave ? settings.Cooldown : settings.FirstSpawnTime;
            state.WasFirstWave = true;
            SetEntityEnabled(laser, false);
        } else if (auto start = TryGeneratePoint(data, settings, players)) {
            state.IsInWave = true;
            state.HasNoPlace = false;
            state.StartPosition = *start;
            state.RemainingTime = settings.Duration;
            Show(laser, *start, settings, state);
        } else if (!std::exchange(state.HasNoPlace, true)) {
            Log::Plain("{0} not found", data.Fields.empty() ? "Laser first point" : "Line");
        }
    }

    /// The point itself when there is nobody.
    static glm::vec2 GetNearestPosition(const Points& positions, const glm::vec2& point) {
        // Squared distances give the same order as real ones and spare the root.
        auto isNearer = [&](const glm::vec2& a, const glm::vec2& b) {
            return GetSquaredDistance(a, point) < GetSquaredDistance(b, point);
        };
        auto nearest = std::min_element(positions.begin(), positions.end(), isNearer);
        return nearest != positions.end() ? *nearest : point;
    }
    static float GetSquaredDistance(const glm::vec2& a, const glm::vec2& b) { return glm::dot(a - b, a - b); }

    // Moves the laser before switching it on, so that a new wave doesn't show up where the last
    // one ended. The normal is kept in the state along with it.
    void Show(Entity laser, const glm::vec2& point, const LaserStaticData& settings,
              LaserDynamicData& state) {
        auto [position, normal] = GetLaserWorldPosition(point, settings);
        QuarTransformAspect(Entities(), laser).SetWorldPosition(position);
        state.SurfaceNormal = normal;
        SetEntityEnabled(laser, true);
    }

    struct GroundPoint {
        glm::vec3 Position;
        glm::vec3 Normal;
    };
    /// On the highest ground there. The walls around the world are no ground.
    GroundPoint GetLaserWorldPosition(const glm::vec2& point, const LaserStaticData& settings) const {
        // Ground is looked for between these heights. If nothing is hit, the laser stands at
        // Bottom with its normal straight up.
        constexpr float Top = 50, Bottom = -5;
        GroundPoint ground{{point.x, Bottom, point.y}, Math::Up};
        for (const CastHit& hit : Physics().CastAll({.From = {point.x, Top, point.y},
                                  .To = {point.x, Bottom, point.y},
                                  .Filter = settings.GroundFilter,
                                  .Radius = settings.RaycastGroundRadius})) {
            // The radius of the cast is taken off the height of the hit: 2.5 with a radius of 0.5
            // gives ground at 2.
            float height = hit.Position.y - settings.RaycastGroundRadius;
            // Only a higher hit replaces the current one, so the order of the hits doesn't matter,
            // and position and normal come from the same hit.
            if (height <= ground.Position.y || Entities().Has<WorldBorderTag>(hit.Entity)) continue;
            ground.Position.y = height;
            ground.Normal = hit.Normal;
        }
        return ground;
    }

    // Draws up to 64 points and takes the first that fits; empty when none does, when there are no
    // fields or when nobody is there. The test for fields in the loop also protects
    // GetRandomField, which needs at least one.
    static std::optional<glm::vec2> TryGeneratePoint(const LaserData& laser, const LaserStaticData& settings,
                                                     const Points& players) {
        for (int attempt = 0; attempt < 64 && !laser.Fields.empty(); attempt++) {
            glm::vec2 point = GetRandomField(laser).GetWorldRandomIn();
            float nearest = GetSquaredDistance(GetNearestPosition(players, point), point);
            // Testing the nearest player is enough to keep away from all of them. With radii of 4
            // and 10, squared 16 and 100, a distance of 5 gives 25 and fits, 3 gives 9 and is too
            // near, and 12 gives 144 and is too far. Both limits themselves are allowed.
            bool isBanned = nearest < settings.BanRadiusAroundPlayers * settings.BanRadiusAroundPlayers;
            bool isNear = nearest <= settings.MaxRadiusAroundPlayers * settings.MaxRadiusAroundPlayers;
            if (!players.empty() && !isBanned && isNear) return point;
        }
        return {};
    }

    /// Larger fields are drawn more often.
    static const LaserField& GetRandomField(const LaserData& laser) {
        float total = 0;
        for (const LaserField& field : laser.Fields)
            total += field.GetArea();
        // Areas of 10 and 30 give a total of 40. A draw of 25 leaves 15 after the first field and
        // falls below zero in the second, which is thus taken three times out of four.
        float rest = Random::Range(0.0f, total);
        for (const LaserField& field : laser.Fields) {
            rest -= field.GetArea();
            if (rest <= 0) return field;
        }
        // Rounding may leave a tiny rest after the last field; then the first one is used.
        return laser.Fields[0];
    }
};
REGISTER_SYSTEM(LaserSystem);

/// Burns what is in the laser, and pushes loose things.
class LaserAffectSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        auto* settings = Entities().FindSingleton<LaserStaticData>();
        auto* state = Entities().FindSingleton<LaserDynamicData>();
        if (!settings || !state || !Entities().FindSingleton<CommonMatchModifiersData>()) return;
        for (auto [laser, stimuli] :
             Entities().Each<const Buffer<DetectionTriggerStimulus>, With<LaserData>>()) {
            for (const DetectionTriggerStimulus& found : stimuli) {
                Entity receiver = RagdollUtils::GetCharacter(Entities(), found.Entity);
                // Several parts of one ragdoll lead to the same character, and the insertion fails
                // from the second part on, so he is burnt once in a step however many parts are in
                // the laser.
                if (receiver != found.Entity && !_ragdollOwners.insert(receiver).second) continue;
                if (Entities().Has<HpData>(receiver)) Burn(receiver, *settings, *state);
                // Characters and controllable entities are burnt, but not pushed.
                if (!Entities().Has<CharacterTag>(receiver) &&
                    !Entities().Has<HeroControllableEntityTag>(receiver))
                    Push(laser, receiver, *settings);
            }
        }
        // Without this, a ragdoll's owner would be skipped in all later steps.
        _ragdollOwners.clear();
    }

    /// What is less than a point of damage is left for the next one in the laser.
    void Burn(Entity receiver, const LaserStaticData& settings, LaserDynamicData& state) {
        // At 60 points per second and a step of 0.02 the total is 1.2: 1 is dealt and 0.2 kept, so
        // the next total is 1.4. The remainder is one for all receivers, not one for each.
        float total = static_cast<float>(settings.BaseDamagePerSecond) * DeltaTime() + state.DamageRemainder;
        int damage = Math::ToInt(total);
        state.DamageRemainder = total - static_cast<float>(damage);
        HpDataUtils::AddDamage(Entities(), receiver, {}, {}, Damage(damage, true), ImpactSource::None);
    }

    // Bodies without velocity or mass are left alone. DeltaTime is part of the push, so Force and
    // Acceleration are rates per second and don't depend on the length of the step.
    void Push(Entity laser, Entity body, const LaserStaticData& settings) {
        auto* velocity = Entities().Find<PhysicsVelocity>(body);
        auto* mass = Entities().Find<PhysicsMass>(body);
        if (!velocity || !mass) return;
        LocalTransform place = QuarTransformAspect(Entities(), body).WorldTransform();
        glm::vec3 center = PositionOf(laser);
        // The point lies on the laser's vertical axis at the body's height, so the downward push
        // acts on the side where the laser is.
        glm::vec3 direction = -Math::Up, point(center.x, place.Position.y, center.z);
        if (settings.ForceType == LaserForceType::AwayFormLaser) {
            // Both have the same height, so the direction is level: a laser at (0, 0, 0) and a
            // body at (3, 2, 4) give (0.6, 0, 0.8).
            direction = MathUtils::Normalize(place.Position - point);
            point = place.Position;
        }
        glm::vec3 push = direction * DeltaTime() *
                         PhysicsForceUtils::CollectForceMultipliers(Entities(), body, ImpactSource::None);
        // As an impulse, the same force moves a heavy body less. The other branch changes the
        // velocity directly, so mass and point play no part: an acceleration of 10 over 0.02
        // seconds adds 0.2, before multipliers.
        if (settings.IsMassDepended)
            PhysicsForceUtils::AddImpulse(*velocity, *mass, place, push * settings.Force, point);
        else
            velocity->Linear += push * settings.Acceleration;
    }

    std::unordered_set<Entity> _ragdollOwners; ///< who was burnt in this step already
};
REGISTER_SYSTEM(LaserAffectSystem);

} // namespace Quarvel::Gameplay::Core::Logic
