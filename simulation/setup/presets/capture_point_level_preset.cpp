#include "foundation/configs/level_storage.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/setup/presets/logic_level_preset.h"
#include "simulation/shared/capture_point_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The rules of a point that teams fight for. They lie on an entity of their own until the match begins; then
/// the object of the level that is the point gets them. Times in seconds.
class CapturePointLevelPresetBase : public Asset, public ISharedLevelPreset, public ILogicLevelPreset {
    float _activationTime = 0;
    float _basicCaptureTime = 0;
    float _uncaptureTime = 0;
    TimeBasedFloat _firstCaptureBoost;
    float _captureTimeDecrementPerPlayer = 0;
    float _scoreTime = 0;     ///< in which the holder wins
    float _visitTreshold = 0; ///< how recent an enemy's visit must be for overtime; below 0 there is none
    TimeBasedFloat _overtimeBurnoutTime;
    int _linkId = 0;

public:
    void Initialize(const NewEntity& level) override {
        CommandBuffer& commands = *level.Buffer;
        Entity point = EntityCreationUtils::CreateEntity(level.Scene(), commands);
        commands.Add<CapturePointActivationDynamicData>(point);
        commands.Add<CapturePointContestersData>(point);
        commands.Add(point, CapturePointData{.ActivationTime = _activationTime,
                                             .LinkObjectId = _linkId,
                                             .FirstCaptureBoost = TimeBasedFloatData(_firstCaptureBoost),
                                             .CaptureTimeDecrementPerPlayer = _captureTimeDecrementPerPlayer,
                                             .BasicCaptureTime = _basicCaptureTime,
                                             .UncaptureTime = Math::Max(_uncaptureTime, 0.01f),
                                             .ControlTimeForWin = _scoreTime,
                                             .VisitTreshold = _visitTreshold});
        commands.Add(point,
                     CapturePointScoreData{.TickDuration = _scoreTime / CapturePointScoreData::MaxScore});
        commands.Add<CapturePointOutputData>(point);
        commands.Add(
            point, CapturePointOvertimeData{.OvertimeBurnoutTime = TimeBasedFloatData(_overtimeBurnoutTime)});
    }

    FIELDS(CapturePointLevelPresetBase, _activationTime, _basicCaptureTime, _uncaptureTime,
           _firstCaptureBoost, _captureTimeDecrementPerPlayer, _scoreTime, _visitTreshold,
           _overtimeBurnoutTime, _linkId);
};

class CapturePointLevelPreset : public CapturePointLevelPresetBase {
    using CapturePointLevelPresetBase::Initialize;
    void Initialize(StartData& data) override { data.GameModeType = GameModeType::CapturePoint; }
};
REGISTER_CONTENT(CapturePointLevelPreset);

class FlashPointLevelPreset : public CapturePointLevelPresetBase {
    using CapturePointLevelPresetBase::Initialize;
    void Initialize(StartData& data) override { data.GameModeType = GameModeType::FlashPoint; }
};
REGISTER_CONTENT(FlashPointLevelPreset);

} // namespace Quarvel::Gameplay::Core::Logic
