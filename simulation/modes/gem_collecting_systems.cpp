/*
 * Brings gems from the ground into a hero's buffer in two stages. The first system pairs a touched
 * gem with a hero: the gem gets AttractionHeroTarget and an arrival time, the hero gets
 * AttractionGemEntity. The second moves paired gems each step and, once the time has come, clears
 * both links and stores the gem in the buffer. Without GemGrabModeStaticData neither does
 * anything.
 */
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/health.h"
#include "simulation/combat/match_log.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/physics/touches.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A gem that a hero touches begins to fly to him. He draws in one at a time.
class CharacterCollectGemSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        auto* rules = Entities().FindSingleton<GemGrabModeStaticData>();
        if (!rules) return;
        double arrival = World().Time.ElapsedTime + rules->GemAttractionTime;
        for (auto [gem, body] : TouchesOf<GemData>(Entities()))
            TryAttract(gem, body, arrival);
    }

    void TryAttract(Entity gem, Entity body, double arrival) {
        auto& data = Entities().Get<GemData>(gem);
        // The link is written at once, so when two heroes touch a gem in the same step, the first
        // pair handled gets it.
        if (data.AttractionHeroTarget || !IsEntityEnabled(gem)) return;
        Entity hero = FindCollector(body);
        auto* heroGems = Entities().Find<HeroGemsData>(hero);
        // The buffer is asked for here because Collect later takes it with Get and makes no check
        // of its own.
        if (!heroGems || heroGems->AttractionGemEntity || !Entities().Has<Buffer<CharacterGem>>(hero) ||
            Entities().Has<InvisibleTag>(hero) || Entities().IsEnabled<HeroInBarriers>(hero))
            return;
        data.TargetFullyAttractionTime = arrival;
        data.AttractionHeroTarget = hero;
        heroGems->AttractionGemEntity = gem;
    }

    /// Whom the body collects for; the null entity when that one is dead.
    Entity FindCollector(Entity body) const {
        auto* owner = Entities().Find<OwnerCharacterImmutableData>(body);
        if (owner && Entities().Has<HeroControllableEntityTag>(body)) return owner->Entity;
        if (auto* part = Entities().Find<RagdollPartData>(body)) {
            // Who comes back to life still lies there for a moment.
            if (HpDataUtils::IsDead(Entities(), part->Root)) return {};
            auto* master = Entities().Find<MasterEntityData>(part->Root);
            if (master && HpDataUtils::IsAlive(Entities(), master->Entity)) return master->Entity;
        }
        // Bodies that are no ragdoll part collect for themselves. A part whose master is missing
        // or dead ends here too.
        return HpDataUtils::IsDead(Entities(), body) ? Entity() : body;
    }
};
REGISTER_SYSTEM(CharacterCollectGemSystem);

/// Moves gems to the heroes who draw them in. With the time that this takes, the hero has the gem.
class GemAttractionSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        auto* rules = Entities().FindSingleton<GemGrabModeStaticData>();
        if (!rules) return;
        for (auto [gem, data] : Entities().Each<GemData>()) {
            if (!data.AttractionHeroTarget) continue;
            float remainingTime =
                static_cast<float>(data.TargetFullyAttractionTime - World().Time.ElapsedTime);
            Attract(gem, data.AttractionHeroTarget, rules->DistanceToFullyCollect, remainingTime);
            if (World().Time.ElapsedTime >= data.TargetFullyAttractionTime) Collect(gem, data);
        }
        // Nothing else moves a gem that is on its way.
        for (auto [gem, data] : Entities().Each<const GemData, With<PhysicsVelocity>>()) {
            // GemUtils::Throw adds the component again when the gem comes back into play.
            if (data.AttractionHeroTarget) Entities().Remove<PhysicsVelocity>(gem);
        }
    }

    void Attract(Entity gem, Entity hero, float distance, float remainingTime) {
        QuarTransformAspect place(Entities(), gem);
        glm::vec3 from = place.WorldPosition();
        // The goal is not the hero's centre but the point at this distance from him on the line to
        // the gem.
        glm::vec3 to = MathUtils::MoveTowards(PositionOf(hero), from, distance);
        // Spreads what is left of the way evenly over the time left. With steps of 0.1 s and 0.3 s
        // remaining the gem covers 0.1 / 0.4, a quarter; in the next step 0.1 / 0.3 of the other
        // three quarters, a quarter again. At 0 remaining the ratio is 1 and the gem arrives, even
        // if the hero has moved meanwhile.
        float step = glm::distance(to, from) * DeltaTime() / (DeltaTime() + remainingTime);
        place.SetWorldPosition(MathUtils::MoveTowards(from, to, step));
    }

    void Collect(Entity gem, GemData& data) {
        // Both ends of the link have to go: as long as the hero's AttractionGemEntity is set,
        // TryAttract gives him no other gem.
        Entity hero = std::exchange(data.AttractionHeroTarget, {});
        LogCollectGem(hero);
        Entities().Get<HeroGemsData>(hero).AttractionGemEntity = {};
        Entities().Get<Buffer<CharacterGem>>(hero).push_back({gem});
        SetEntityEnabled(gem, false);
    }

    void LogCollectGem(Entity hero) {
        MatchLogInfoUtils::AddGemCollectRecord(Entities(), EnvironmentUtils::GetEnvironmentEntity(Entities()),
                                               hero);
    }
};
REGISTER_SYSTEM(GemAttractionSystem);

} // namespace Quarvel::Gameplay::Core::Logic
