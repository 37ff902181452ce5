/*
 * Bakes the level's entity with its name, environment data and, where a SceneRootConfig is found,
 * the world's bounds, then completes it when a match is created. Init adds the network id and
 * match result and sets up the match log first; the level's presets come last and work on the same
 * entity.
 */
#include "foundation/configs/level_configs.h"
#include "simulation/basics/entity_names.h"
#include "simulation/combat/match_log.h"
#include "simulation/modes/match_result_data.h"
#include "simulation/setup/presets/logic_level_preset.h"
#include "simulation/shared/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The level's own entity, which carries the rules of the match.
class SceneRootLogicConfig : public BaseLogicConfig<SceneRootConfig::InitData> {
    void Bake(Baker& baker) override {
        BaseLogicConfig::Bake(baker);
        baker.Add(EntityNameInitializationData{"Environment"});
        baker.Add<EnvironmentData>();
        if (auto* level = Object().Find<SceneRootConfig>())
            baker.Add(WorldBoundsData{level->WorldBounds, level->VelocityDampHeight});
    }

    bool Init(const SceneRootConfig::InitData& data, const NewEntity& level,
              ILogicComponentStorage&) override {
        level.Add(NetworkData{data.NetworkId});
        level.Add(MatchResultData(data.StartData));
        MatchLogInfoUtils::Init(*level.Buffer, level.Entity);
        for (int id : level.Levels->GetConfig(data.StartData.LevelId, data.StartData.LevelPresetId)) {
            // An id without a logic preset is skipped, so the level's config may also list presets
            // of other kinds.
            if (auto* preset = level.Levels->GetLevelPreset<ILogicLevelPreset>(id)) preset->Initialize(level);
        }
        return true;
    }
};
REGISTER_CONTENT(SceneRootLogicConfig);

} // namespace Quarvel::Gameplay::Core::Logic
