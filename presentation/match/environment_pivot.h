// The root of a level's presentation: what the level's designer says about it, and the component that drives
// the match on the screen each frame.
#pragma once

#include "engine/math/curve.h"
#include "engine/scenes/scene_object.h"
#include "foundation/contracts/match_types.h"

namespace Quarvel {

class MatchFacade;

class EnvironmentPivot final : public Engine::SceneComponent {
public:
    /// Where a team's camera looks until its player has a hero.
    struct Data {
        Quarvel::Team Team = Quarvel::Team::Unknown;
        Engine::Ref<Engine::SceneObject> Pivot;
        FIELDS(Data, Team, Pivot);
    };

    EnvironmentPivot();
    ~EnvironmentPivot() override;

    // Templates
    Engine::Ref<Engine::SceneObject> HudPivot, AimSector, CameraPivot, BreakableHudPrefab, EffectsSystem;
    int BreakableHudMaxItems = 0;
    std::vector<Data> Datas;
    Engine::Ref<Engine::SceneObject> Stands; ///< where both teams are shown at the end, as seen along its z
    // The level and its templates are the server's too, and name no views. These do.
    /// One of each for the level, and for each player.
    std::vector<Engine::Ref<Engine::SceneObject>> LevelViews, PlayerViews;
    /// For the objects of the level, by their names. A number at the end of a name doesn't count.
    std::map<std::string, Engine::Ref<Engine::SceneObject>> ObjectViews;
    /// In place of those, for some that look different. Here the number counts.
    std::map<std::string, Engine::Ref<Engine::SceneObject>> SpecialViews;
    /// For the one called "Objective", which differs from mode to mode.
    Engine::Ref<Engine::SceneObject> ObjectiveView;

    // The blend between a hero and his ragdoll
    float _transitionTime = 0.2f;
    Engine::Curve _transitionCurve{{{0, 0}, {1, 1}}};
    FIELDS(EnvironmentPivot, _transitionTime, _transitionCurve, HudPivot, AimSector, CameraPivot,
           BreakableHudPrefab, BreakableHudMaxItems, EffectsSystem, Datas, Stands, LevelViews, PlayerViews,
           ObjectViews, SpecialViews, ObjectiveView);

    /// Null for a team that has none.
    Engine::SceneObject* GetCameraTarget(Team team) const;
    /// Or that team would see only the shaded sides of walls.
    void PutSunBehind(Team team);
    /// Null where the level isn't shown, as on a server.
    MatchFacade* Facade() const { return _facade.get(); }

private:
    friend class MatchFacade;

    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnFixedUpdate() override;
    void OnDestroy() override;

    std::unique_ptr<MatchFacade> _facade;
};

} // namespace Quarvel
