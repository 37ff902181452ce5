/*
 * Brings the gems of the pool into play one at a time. SpawnedCount is both the number of gems
 * already out and the index of the next one in AllGems, so no entry is taken twice. A gem starts
 * at a random place over the spawner, without velocity.
 */
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/gem_utils.h"
#include "simulation/shared/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// One gem after the other comes out of the spawner, until the pool is empty.
class GemGrabSpawnSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        Entity spawner = Entities().SingletonEntity<GemSpawnerStaticData>();
        auto* rules = Entities().FindSingleton<GemGrabModeStaticData>();
        auto* mode = Entities().FindSingleton<GemGrabModeDynamicData>();
        if (spawner && rules && mode && !Entities().SingletonEntity<FirstHeroesSpawnDelay>())
            TrySpawn(spawner, *rules, *mode);
    }

    void TrySpawn(Entity spawner, const GemGrabModeStaticData& rules, GemGrabModeDynamicData& mode) {
        if (mode.SpawnedCount >= static_cast<int>(rules.AllGems.size())) return;
        // The clock stands still while FirstHeroesSpawnDelay exists and once the pool is used up.
        mode.TimeFromLastSpawn += DeltaTime();
        if (mode.TimeFromLastSpawn <
            (mode.SpawnedCount == 0 ? rules.FirstGemSpawnTime : rules.GemSpawnPeriod))
            return;
        Entity gem = rules.AllGems[mode.SpawnedCount++];
        // What exceeds the period is dropped: with a period of 2 s and steps of 0.3 s, gems come
        // every 2.1 s.
        mode.TimeFromLastSpawn = 0;
        glm::vec3 position = DrawPosition(spawner);
        // GemInBarrierTriggerSystem puts the gem back here when it has lain in a barrier for too
        // long.
        Entities().Get<GemData>(gem).SpawnPosition = position;
        GemUtils::Throw(Entities(), CreateCommandBuffer(), gem, position, {});
    }

    /// Anywhere above the spawner's disc, each place as likely as the others.
    glm::vec3 DrawPosition(Entity spawner) {
        auto& disc = Entities().Get<GemSpawnerStaticData>(spawner);
        float angle = 2 * glm::pi<float>() * Random::Range(0.0f, 1.0f);
        // Without the root, places would crowd at the centre. A draw of 0.25 gives half the
        // radius, and that inner circle is a quarter of the area.
        float distance = disc.MaxSpawnRadius * std::sqrt(Random::Range(0.0f, 1.0f));
        return PositionOf(spawner) +
               glm::vec3(distance * std::cos(angle), disc.SpawnHeight, distance * std::sin(angle));
    }
};
REGISTER_SYSTEM(GemGrabSpawnSystem);

/// Gems in play grow older.
class GemLifeTimeSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [gem, data] : Entities().Each<GemData>())
            data.LifeTime += DeltaTime();
    }
};
REGISTER_SYSTEM(GemLifeTimeSystem);

} // namespace Quarvel::Gameplay::Core::Logic
