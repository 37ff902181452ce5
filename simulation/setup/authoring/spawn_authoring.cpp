// Where heroes come into play, and where they are safe.
#include "simulation/combat/respawn_data.h"
#include "simulation/setup/authoring/detection_trigger_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

class RespawnPointAuthoring : public BaseLogicAuthoring {
    Team _team = Team::Unknown;

    void Init(const NewEntity& point) override {
        point.Add<SpawnPointData>();
        point.Add(TeamData{_team});
    }

    FIELDS(RespawnPointAuthoring, _team);
};
REGISTER_CONTENT(RespawnPointAuthoring);

/// It needs a shape that raises trigger events.
class SafeZoneAuthoring : public BaseLogicAuthoring {
    float _invincibilityTime = 1; ///< seconds after somebody has left
    Team _ownerTeam = Team::Unknown;
    TargetingRulesData _targetingRules;

    void Bake(Baker& baker) override {
        baker.Use(Placement::WorldSpace);
        baker.Add(SafeZoneData{_invincibilityTime});
        baker.Add(_targetingRules);
        baker.Add(TeamData{_ownerTeam});
    }
    void Init(const NewEntity& zone) override { AddDetection(zone, true); }

    FIELDS(SafeZoneAuthoring, _invincibilityTime, _ownerTeam, _targetingRules);
};
REGISTER_CONTENT(SafeZoneAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
