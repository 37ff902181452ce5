/*
 * Puts the timings of a match on the level's entity when the level is set up. Each group of fields
 * becomes a component of its own, and the match clock is added already running. Nothing is counted
 * down here; the values are only starting points.
 */
#include "simulation/bots/skill_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/setup/presets/logic_level_preset.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// How long the match and its pauses take, in seconds.
class TimeLevelPreset : public Asset, public ILogicLevelPreset {
    float _matchTime = 0;
    float _battleFinishTimeout = 0; ///< between the decision and the end
    float _firstSpawnTime = 0;
    float _respawnTime = 0;
    float _spawnPointBusyTime = 0;
    float _aiFirstSpawnMinDelay = 3;
    float _aiMinInputDelay = 0.5f;
    float _aiMaxInputDelay = 2;
    bool _overridePlayerRespawnTime = false;
    float _playerRespawnTime = 0; ///< of human players

    void Initialize(const NewEntity& level) override {
        level.Add(SpawnPointTimers{_spawnPointBusyTime, _respawnTime, _aiFirstSpawnMinDelay});
        level.Add(RespawnData{.Time = _firstSpawnTime});
        // Without the switch the component is missing altogether, so a time of 0 with the switch
        // on still counts as an override.
        if (_overridePlayerRespawnTime) level.Add(PlayerRespawnTimeOverride{_playerRespawnTime});
        level.Add<FirstHeroesSpawnDelay>();
        level.Add(AIBlockInputInitData{_aiMinInputDelay, _aiMaxInputDelay});
        // Both times start from the same value: TimeRemain keeps its fraction, while MatchTime
        // holds the length as a whole number.
        level.Add(BattleTimerData{
            .Progress = true, .TimeRemain = _matchTime, .MatchTime = Math::ToInt(_matchTime)});
        // Only the fixed length of the pause; what is left of it is kept in a separate component
        // that isn't added here.
        level.Add(BattleFinishTimeoutImmutableData{_battleFinishTimeout});
    }

    FIELDS(TimeLevelPreset, _matchTime, _battleFinishTimeout, _firstSpawnTime, _respawnTime,
           _spawnPointBusyTime, _aiFirstSpawnMinDelay,
           FIELD_WAS(_aiMinInputDelay, "_aiFirstSpawnMinInputDelay"),
           FIELD_WAS(_aiMaxInputDelay, "_aiFirstSpawnMaxInputDelay"), _overridePlayerRespawnTime,
           _playerRespawnTime);
};
REGISTER_CONTENT(TimeLevelPreset);

} // namespace Quarvel::Gameplay::Core::Logic
