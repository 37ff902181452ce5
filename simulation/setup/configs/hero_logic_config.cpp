/*
 * Sets up hero entities and answers questions about their health and damage. Bake places a hero at
 * a waiting spot and adds its tags; Init takes the level, perks and damage multiplier from the
 * match data and derives the starting stats. GetValue computes from the same authored parameters
 * without needing an entity.
 */
#include "engine/ecs/transform.h"
#include "foundation/configs/player_configs.h"
#include "foundation/contracts/match_params.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/actions_block.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/hero_stats.h"
#include "simulation/framework/logic_config.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Heroes are there from the start of the match and wait, switched off, until a player brings them into play.
class HeroLogicConfig : public BaseLogicConfig<HeroConfig::InitData>, public IMatchHeroParamProvider {
public:
    // Scales the base value before rounding and leaves the gain per level unscaled: a base of 1000
    // with a scale of 1.5 goes into GetRoundedValue as 1500. Types other than Hp and Damage give
    // 0.
    float GetValue(MatchParamType type, int level, float scale) const override {
        const auto& [health, movement, combat] = _heroParams;
        auto rounded = [&](float base, float perLevel) {
            return static_cast<float>(HeroUtils::GetRoundedValue(base * scale, perLevel, level));
        };
        if (type == MatchParamType::Hp) return rounded(health.BaseHealth, health.BaseHealthPerLevel);
        if (type == MatchParamType::Damage) return rounded(combat.BaseDamage, combat.BaseDamagePerLevel);
        return 0;
    }
    float BaseDamagePerLevel() const override { return _heroParams.Combat.BaseDamagePerLevel; }

    void Bake(Baker& baker) override {
        BaseLogicConfig::Bake(baker);
        baker.Use(Placement::Dynamic);
        // Only the rotation comes from the authored object; its own position is ignored in favour
        // of WaitingPlace, and the scale is 1.
        LocalTransform place{WaitingPlace, 1, Object().Rotation()};
        baker.Add(place);
        // Built from the same transform, so that both components agree from the start.
        baker.Add(LocalToWorld{place.ToMatrix()});
        baker.Add<UltimateDamageAccumulationData>();
        baker.Add<ActionsBlockData>();
        baker.Add<ActiveHeroTag>();
        EntityCreationUtils::AddSwitchedOff<EnabledStateTag>(baker.Entities, baker.Self());
        baker.Add<SyncPositionTag>();
        baker.Add<SyncRotationTag>();
        baker.Add<SyncEnabledStateTag>();
    }

protected:
    bool Init(const HeroConfig::InitData& data, const NewEntity& hero, ILogicComponentStorage&) override {
        int level = data.StartData.Level;
        // The multiplier applies to the base damage only: 100 with a multiplier of 1.5 becomes
        // 150, while the gain per level stays as authored. The copy of _heroParams at the end
        // still holds the unmultiplied base.
        HeroImmutableData immutable{data.PlayerNetworkId,
                                    data.StartData.Id,
                                    level,
                                    _heroParams.Combat.BaseDamage * data.DamageMultiplier,
                                    _heroParams.Combat.BaseDamagePerLevel,
                                    _heroParams};
        HeroBattleStatsData stats{.Id = data.StartData.Id, .Level = level};
        for (const Perk& perk : data.StartData.PerkLevels)
            stats.Perks.Add(perk.Id);

        hero.Add(NetworkData{data.NetworkId});
        hero.Add<SyncAllAbilitiesTag>();
        hero.Add(_heroParams);
        hero.Add(immutable);
        hero.Add(stats);
        // Bake added this tag, so only its state changes here: the hero starts out inactive.
        hero.Buffer->SetEnabled<ActiveHeroTag>(hero.Entity, false);
        // Takes the immutable data and not _heroParams, because only the former holds the
        // multiplied base damage.
        hero.Add(HeroStats::GetDamage(immutable));
        hero.Add(HeroStats::GetSpeed(_heroParams, level));
        hero.Add(HeroStats::GetHealth(_heroParams, level));
        hero.Add(EntityUtils::InitialName(Object().Name));
        hero.Add(HeroStats::GetRegeneration(_heroParams));
        hero.Add(EntityTypeData{EGameplayEntityType::Unit});
        // A hero counts as its own affector, and persistently so.
        hero.Add(AffectionData{.Affector = hero.Entity, .IsPersistent = true});
        return true;
    }

private:
    static constexpr glm::vec3 WaitingPlace{0, 10, 0};

    HeroParams _heroParams;
    FIELDS(HeroLogicConfig, _heroParams);
};
REGISTER_CONTENT(HeroLogicConfig);

} // namespace Quarvel::Gameplay::Core::Logic
