// A whole match on the packaged arena. Tests hold the controls.
#pragma once

#include "simulation/combat/body_state.h"
#include "simulation/combat/character_movement.h"
#include "simulation/combat/health.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/controls.h"
#include "simulation/framework/ownership.h"
#include "simulation/framework/quar_transform_aspect.h"
#include "simulation/framework/teams.h"
#include "tests/log_lines.h"
#include "tests/simulation/yard_match.h"

namespace Quarvel::Gameplay::Core::Logic {

struct ArenaMatch {
    static constexpr int Arena = 5001, Kestrel = 1001, Bulwark = 1002;

    LogLines Log;
    SimulationWorld World;
    EntityManager& All = World.Entities;
    TestHandler Handler;
    Scene& Level = Scenes::Load("Arena");
    Task<> Running;

    /// One player a hero; the teams take turns.
    explicit ArenaMatch(const std::vector<int>& heroes, bool areBots = false) {
        Scenes::SetActive(Level);
        Handler.Start.LevelId = Arena;
        for (int hero : heroes) {
            int index = static_cast<int>(Handler.Start.Players.size());
            Handler.Start.Players.push_back({.PlayerMatchId = index + 1,
                                             .Team = index % 2 == 0 ? Team::Team1 : Team::Team2,
                                             .IsBot = areBots,
                                             .DamageMultiplier = 1,
                                             .Heroes = {{.Id = hero, .Level = 1}}});
        }
        Running =
            CoreLogicEntry::Instance()->Init({{0.02f, 0.1f, false},
                                              &Handler,
                                              Assets::Load<CoreConfigLogicStorage>("Data/Levels"),
                                              Assets::Load<CoreConfigPresentationStorage>("Data/Templates")});
        Step(2);
        Running.Result().ThrowIfFailed();
    }
    ~ArenaMatch() {
        (void)CoreLogicEntry::Instance()->Clear();
        Scenes::Unload(Level);
        MainLoop().Step(0);
    }

    void Step(int count = 1) {
        for (int i = 0; i < count; i++)
            MainLoop().Step(0.02);
    }
    void StepSeconds(float seconds) { Step(static_cast<int>(std::round(seconds * 50))); }

    /// In the order of the players.
    std::vector<Entity> Heroes() { return All.Each<With<HeroImmutableData>, IncludeDisabled>().ToList(); }
    Entity PlayerOf(Entity hero) { return All.Get<OwnerPlayerEntityData>(hero).Entity; }
    glm::vec3 Position(Entity entity) { return QuarTransformAspect(All, entity).WorldPosition(); }

    /// Towards the point, looking at another one.
    void Steer(Entity hero, const glm::vec3& to, const glm::vec3& lookAt) {
        auto* controls = All.Find<ControlledHeroData>(hero);
        if (!controls) return;
        glm::vec3 place = Position(hero);
        glm::vec3 look = lookAt - place;
        float yaw = glm::degrees(std::atan2(look.x, look.z));
        glm::vec3 way = glm::inverse(Math::FromEuler({0, yaw, 0})) * (to - place);
        glm::vec2 stick(way.x, way.z);
        controls->InputData = {glm::length(stick) > 0.3f ? glm::normalize(stick) : glm::vec2(0), yaw};
        auto& speed = All.Get<BuffableHeroSpeedData>(hero).RunBuffableSpeedData;
        auto& movement = All.Get<CharacterMovementDynamicData>(hero);
        movement.CurrentMovementSpeed = speed.ForwardValue.Value();
        movement.CurrentBackwardMovementSpeed = speed.BackwardValue.Value();
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
