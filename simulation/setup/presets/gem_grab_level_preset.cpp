/*
 * Passes the settings of a gem match on in two parts. The first Initialize writes the game mode,
 * the gem's template id and the gem count to the start record; the second puts the remaining rules
 * on a new entity, next to a component for the state that changes. The two share no computed
 * values, and the id and the count are not repeated in the rules.
 */
#include "foundation/configs/level_storage.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/physics/collision_filter_preset.h"
#include "simulation/setup/presets/logic_level_preset.h"
#include "simulation/shared/gem_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The rules of the match for gems. Metres and seconds.
class GemGrabLevelPreset : public Asset, public ISharedLevelPreset, public ILogicLevelPreset {
    int _id = 0; ///< of the gem's template
    int _linkId = 0;
    int _gemsCount = 0;
    float FirstGemSpawnTime = 8;
    float GemSpawnPeriod = 3;
    int MinGemsToTimer = 4;
    ThrowFromCharacterStaticData ThrowFromCharacterData;
    float GemAttractionTime = 0.3f;
    float DistanceToFullyCollect = 0.25f;
    TimeBasedFloat _timeToWinBurnout;
    int MinEnemyGemsToTarget = 4;
    // A fraction, as the default of 0.33 shows, not a number up to 100.
    float MinEnemyGemsPercentToTarget = 0.33f;
    float GemInvisibilityTimeForBots = 5;
    float GroundCastRadius = 0.45f;
    Ref<CollisionFilterPreset> GemBarrierFilterPreset;
    Ref<CollisionFilterPreset> GemCollisionsFilterPreset;
    // Whole seconds here, but a float in the rules. The cast below is needed because braces don't
    // allow an int variable to narrow to float.
    int GemInBarriersDestroyTime = 1;

    void Initialize(StartData& data) override {
        data.GameModeType = GameModeType::GemGrab;
        // Replaces the whole gem record, not just single members.
        data.GemData = {_id, _gemsCount};
    }

    void Initialize(const NewEntity& level) override {
        // Designated initializers must follow the order in which GemGrabModeStaticData declares
        // its members, so a new rule has to be put in at the matching place.
        GemGrabModeStaticData rules{
            .LinkObjectId = _linkId,
            .FirstGemSpawnTime = FirstGemSpawnTime,
            .GemSpawnPeriod = GemSpawnPeriod,
            .MinGemsToTimer = MinGemsToTimer,
            .TimeToWinBurnout = TimeBasedFloatData(_timeToWinBurnout),
            .ThrowFromCharacterData = ThrowFromCharacterData,
            .GemAttractionTime = GemAttractionTime,
            .DistanceToFullyCollect = DistanceToFullyCollect,
            .MinEnemyGemsToTarget = MinEnemyGemsToTarget,
            .MinEnemyGemsPercentToTarget = MinEnemyGemsPercentToTarget,
            .GemInvisibilityTimeForBots = GemInvisibilityTimeForBots,
            .GroundCastRadius = GroundCastRadius,
            .GemBarrierFilter = CollisionFilterUtils::ToCollisionFilterOrDefault(GemBarrierFilterPreset),
            .GemCollisionsFilter =
                CollisionFilterUtils::ToCollisionFilterOrDefault(GemCollisionsFilterPreset),
            .GemInBarriersDestroyTime = static_cast<float>(GemInBarriersDestroyTime)};
        Entity mode = EntityCreationUtils::CreateEntity(level.Scene(), *level.Buffer);
        level.Buffer->Add(mode, rules);
        // Starts from its default values; nothing of the preset goes into it.
        level.Buffer->Add<GemGrabModeDynamicData>(mode);
    }

    // The strings in FIELD_WAS are not member names of this class, so they must keep their
    // spelling when members are renamed.
    FIELDS(GemGrabLevelPreset, _id, _linkId, _gemsCount, FirstGemSpawnTime, GemSpawnPeriod, MinGemsToTimer,
           ThrowFromCharacterData, GemAttractionTime, DistanceToFullyCollect, _timeToWinBurnout,
           MinEnemyGemsToTarget, MinEnemyGemsPercentToTarget, GemInvisibilityTimeForBots, GroundCastRadius,
           FIELD_WAS(GemBarrierFilterPreset, "GemBarrierFilerPreset"),
           FIELD_WAS(GemCollisionsFilterPreset, "InteractWithGemFilterPreset"), GemInBarriersDestroyTime);
};
REGISTER_CONTENT(GemGrabLevelPreset);

} // namespace Quarvel::Gameplay::Core::Logic
