/*
 * Links explosions to the entities that cause them, passes the level's distance scales to the
 * explosions and adds switched-off timers to explosives. The source is known by network id at
 * first; once it is found, explosion and source refer to each other, and the explosion also gets
 * the owning hero if there is one.
 */
#include "simulation/abilities/linking.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/match_entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Brings explosions together with whoever explodes.
class ExplosionInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        std::unordered_map<int, Entity> sources = MapNetworkIds(Entities());
        for (auto [explosion, data] :
             Entities().Each<const ExplosionSourceInitializationData, IncludeDisabled>()) {
            auto source = sources.find(data.NetworkId);
            // An explosion whose id matches no entity keeps its initialization data and gets no
            // links.
            if (source == sources.end()) continue;
            Entities().Add(explosion, ExplosionSourceEntityData{source->second});
            Entities().Add(source->second, ExplosionEntityData{explosion});
            if (Entity owner = FindOwnerCharacter(source->second))
                Entities().Add(explosion, OwnerCharacterImmutableData{owner});
            Entities().Remove<ExplosionSourceInitializationData>(explosion);
        }
        HandOverScale<DamageScaleWithDistanceData>();
        HandOverScale<ForceScaleWithDistanceData>();
    }

    Entity FindOwnerCharacter(Entity source) const {
        // Climbs from source to master until a hero or an owner entry turns up: a consumable
        // without an owner entry leads to its master, and that one's owner is the answer. The
        // chain of masters must have an end, since a loop in it would never be left. Without a hit
        // the result is an empty entity.
        while (!Entities().Has<HeroImmutableData>(source)) {
            if (auto* owner = Entities().Find<OwnerCharacterImmutableData>(source)) return owner->Entity;
            auto* master = Entities().Find<MasterEntityData>(source);
            if (!master) return {};
            source = master->Entity;
        }
        return source;
    }

    /// How explosions fade is a rule of the level.
    template<class T>
    void HandOverScale() {
        Entity level = EnvironmentUtils::GetEnvironmentEntity(Entities());
        auto* container = Entities().Find<ComponentDataContainer<T>>(level);
        if (!container) return;
        for (Entity explosion : Entities().Each<With<ExplosionImmutableData>, IncludeDisabled>().ToList())
            Entities().Add(explosion, container->Data);
        // The container is gone after this, so a later run hands nothing to explosions created
        // since.
        Entities().Remove<ComponentDataContainer<T>>(level);
    }
};
REGISTER_SYSTEM(ExplosionInitializationSystem);

class ExplosionTimerInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        // Timers go to entities that carry the component at this moment; those that receive it
        // later get none here.
        AddTimers<AutomaticExplodableActivationImmutableData>();
        AddTimers<ExplosionDelayImmutableData>();
        AddTimers<HealingGrenadeConsumableTag>();
    }

    template<class T>
    void AddTimers() {
        CommandBuffer& commands = CreateCommandBuffer();
        for (Entity explosive : Entities().Each<With<T>, IncludeDisabled>().ToList())
            EntityCreationUtils::AddSwitchedOff<ExplosionTimerDynamicData>(commands, explosive);
    }
};
REGISTER_SYSTEM(ExplosionTimerInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
