/*
 * Makes heroes drop the gems they carry, and the one they are attracting, when they enter a
 * barrier, die or turn invisible. Each step first records where visible heroes are, then lets
 * blinks set a place on the ground and mark the hero as in a barrier, and then runs three loops
 * that throw. A throw empties the hero's gems, so one who meets two conditions in a step throws
 * them once. Without GemGrabModeStaticData nothing happens.
 */
#include "simulation/basics/ownership.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/gem_utils.h"
#include "simulation/movement/blink.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Heroes who die, vanish or come into a barrier lose their gems. These scatter around them.
class CharacterThrowGemsSystem : public QuarvelSystemBase {
    /// How much of a blink the gems are ahead of the hero.
    static constexpr float BlinkLead = 0.15f;
    /// From how far above a blinking hero the ground is looked for, and how far above it gems start.
    static constexpr float GroundCastHeight = 20, HeightAboveGround = 0.35f;

    void OnUpdate() override {
        auto* rules = Entities().FindSingleton<GemGrabModeStaticData>();
        if (!rules) return;
        CommandBuffer& commands = CreateCommandBuffer();
        auto throwGems = [&](Buffer<CharacterGem>& carried, HeroGemsData& hero, const glm::vec3& position) {
            ThrowGems(commands, carried, hero, *rules, position);
        };
        // The order matters: the ground place found for a blinking hero must overwrite the
        // position that FollowHeroes has just stored.
        FollowHeroes();
        BlinkTowardBarriers(*rules);
        for (auto [hero, gems, carried] :
             Entities().Each<HeroGemsData, Buffer<CharacterGem>, With<HeroInBarriers>>())
            throwGems(carried, gems, gems.ValidPositionToThrow);
        // Disabled entities are included, so a dead hero who has been disabled still loses his
        // gems.
        for (auto [hero, gems, carried, hp] :
             Entities().Each<HeroGemsData, Buffer<CharacterGem>, const HpData, IncludeDisabled>()) {
            if (!HpDataUtils::IsAlive(hp)) throwGems(carried, gems, gems.ValidPositionToThrow);
        }
        for (auto [hero, gems, carried] :
             Entities()
                 .Each<HeroGemsData, Buffer<CharacterGem>, With<InvisibleTag>, Without<NoPhysicalHeroTag>>())
            throwGems(carried, gems, PositionOf(hero));
    }

    /// Where a hero was seen last his gems will fall.
    void FollowHeroes() {
        for (auto [hero, gems] : Entities().Each<HeroGemsData, Without<InvisibleTag>>()) {
            auto* ragdoll = Entities().Find<RagdollEntityData>(hero);
            // An incapacitated hero is followed by his ragdoll, whose position can differ from
            // that of the hero entity.
            bool isLying = ragdoll && Entities().Has<IncapacitatedTag>(hero);
            gems.ValidPositionToThrow = PositionOf(isLying ? ragdoll->Entity : hero);
        }
    }

    /// Who blinks has no body that could touch a barrier. From here on he counts as inside until he is back.
    void BlinkTowardBarriers(const GemGrabModeStaticData& rules) {
        for (auto [ability, blink, owner] :
             Entities().Each<const BlinkAbilityDynamicData, const OwnerCharacterImmutableData>()) {
            Entity hero = owner.Entity;
            auto* gems = Entities().Find<HeroGemsData>(hero);
            // With a ThrowGemsProgress of 0.6 this acts from a progress of 0.45 on. The last test
            // stops a second search for the place while the hero is still marked.
            if (!blink.IsActive || !blink.ThrowGemsProgress || !gems ||
                *blink.ThrowGemsProgress > blink.Progress + BlinkLead ||
                Entities().IsEnabled<HeroInBarriers>(hero))
                continue;
            gems->ValidPositionToThrow = FindGround(PositionOf(hero), rules);
            Entities().SetEnabled<HeroInBarriers>(hero, true);
        }
    }

    glm::vec3 FindGround(const glm::vec3& position, const GemGrabModeStaticData& rules) const {
        // The cast goes straight down and ends at the hero's own height; if it hits nothing, his
        // position is kept.
        auto ground = CastGem(position + GroundCastHeight * Math::Up, position, rules);
        return ground ? ground->Position + HeightAboveGround * Math::Up : position;
    }

    std::optional<CastHit> CastGem(const glm::vec3& from, const glm::vec3& to,
                                   const GemGrabModeStaticData& rules) const {
        return Physics().Cast({.From = from,
                               .To = to,
                               .Filter = rules.GemCollisionsFilter,
                               .TriggerParts = Triggers::Ignored,
                               .Radius = rules.GroundCastRadius});
    }

    void ThrowGems(CommandBuffer& commands, Buffer<CharacterGem>& carried, HeroGemsData& hero,
                   const GemGrabModeStaticData& rules, const glm::vec3& position) {
        // Nobody could take a gem that began its fall inside a wall.
        auto throwGem = [&](Entity gem, const glm::vec3& start, const glm::vec3& velocity) {
            // The cast from the middle to the start place finds a wall between them. Fraction then
            // shortens the way to the hit, so a wall halfway puts the gem halfway.
            auto wall = CastGem(position, start, rules);
            GemUtils::Throw(Entities(), commands, gem,
                            wall ? glm::mix(position, start, wall->Fraction) : start, velocity);
        };
        const ThrowFromCharacterStaticData& fall = rules.ThrowFromCharacterData;
        // One random turn serves the whole ring; the gems keep equal gaps, four of them starting
        // 90 degrees apart.
        float first = carried.empty() ? 0 : Random::Range(0.0f, 2 * glm::pi<float>());
        for (std::size_t i = 0; i < carried.size(); i++) {
            float angle =
                first + static_cast<float>(i) * 2 * glm::pi<float>() / static_cast<float>(carried.size());
            auto along = [&](float outward, float upward) {
                return glm::vec3(outward * std::cos(angle), upward, outward * std::sin(angle));
            };
            throwGem(carried[i].Gem,
                     position + along(fall.HorizontalStartDistance, fall.VerticalStartDistance),
                     along(fall.HorizontalForce, fall.VerticalForce));
        }
        carried.clear();
        // The exchange empties the field, so this gem is thrown once. It starts where it is,
        // without speed, unless a wall stands between it and the middle.
        if (Entity gem = std::exchange(hero.AttractionGemEntity, {})) throwGem(gem, PositionOf(gem), {});
    }
};
REGISTER_SYSTEM(CharacterThrowGemsSystem);

} // namespace Quarvel::Gameplay::Core::Logic
