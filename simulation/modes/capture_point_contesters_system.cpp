/*
 * Rebuilds the contester lists and the IsNearObjective flags from the bodies that touch capture
 * points. Each touching body is traced back to a living, visible hero, who is then entered with
 * his team; a body without such a hero is dropped. The capture and overtime systems read the
 * lists.
 */
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/health.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/modes/capture_point_base_system.h"
#include "simulation/physics/touches.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Finds out each step which heroes are on a point.
class CapturePointContestersSystem : public CapturePointBaseSystem {
    void OnUpdate() override {
        // Lists and flags are cleared for everybody first, since AddContester adds and sets but
        // takes nothing back for those who left.
        for (auto [point, contesters] : Entities().Each<CapturePointContestersData, With<CapturePointData>>())
            contesters.Contesters.clear();
        for (auto [entity, player] : Entities().Each<PlayerData>())
            player.IsNearObjective = false;
        for (auto [point, body] : TouchesOf<CapturePointData>(Entities()))
            AddContester(point, body);
    }

    void AddContester(Entity point, Entity body) {
        Entity hero = FindContester(body);
        if (!hero) return;
        auto& list = Entities().Get<CapturePointContestersData>(point).Contesters;
        auto isHero = [&](const ContesterInfo& contester) { return contester.Entity == hero; };
        // A hero can touch with more than one body, such as several ragdoll parts, but must count
        // once, as the list's size speeds up the capture.
        if (std::any_of(list.begin(), list.end(), isHero)) return;
        list.Add({TeamUtils::GetTeam(Entities(), hero), hero});
        Entity player = Entities().Get<OwnerPlayerEntityData>(hero).Entity;
        Entities().Get<PlayerData>(player).IsNearObjective = true;
    }

    /// The living hero whom the body belongs to, or the null entity.
    Entity FindContester(Entity body) const {
        // A ragdoll part stands for the master of its root, but a dead root ends the search here.
        if (auto* part = Entities().Find<RagdollPartData>(body)) {
            if (HpDataUtils::IsDead(Entities(), part->Root)) return {};
            body = Entities().Get<MasterEntityData>(part->Root).Entity;
        }
        if (Entities().Has<HeroControllableEntityTag>(body)) {
            body = DynamicOwnershipUtils::TryGetEntityWithComponentOnAnyMasterEntity<HeroImmutableData>(
                Entities(), body);
        }
        bool counts = HpDataUtils::IsAlive(Entities(), body) && Entities().Has<HeroImmutableData>(body) &&
                      !Entities().Has<InvisibleTag>(body);
        return counts ? body : Entity();
    }
};
REGISTER_SYSTEM(CapturePointContestersSystem);

} // namespace Quarvel::Gameplay::Core::Logic
