// A whole match on the packaged arena, with the network protocol's server behind it and nobody connected.
// Tests hold the controls of human players.
#pragma once

#include <optional>

#include "replication/core/sync_factory.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/controls.h"
#include "simulation/framework/ownership.h"
#include "simulation/framework/quar_transform_aspect.h"
#include "simulation/framework/teams.h"
#include "simulation/setup/ragdoll_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/yard_match.h"

namespace Quarvel::Gameplay::Core::Logic {

// The constructor returns with a running match, so a test may use the heroes at once, though they
// are still disabled until they spawn. The object is also the server's listener, and therefore
// must stay where it is while the match lives.
struct ArenaMatch : ILogicSyncListener {
    static constexpr int Arena = 5001, TutorialArena = 5005, Kestrel = 1001, Bulwark = 1002, Lynx = 1003,
                         Shrike = 1004, Willow = 1005;

    // Declared first, so it is there before the world is built and goes after everything else.
    // Lines from start and end are caught too.
    LogLines Log;
    SimulationWorld World;
    EntityManager& All = World.Entities;
    SharedMatchSettings Settings = *Assets::Read<SharedMatchSettings>("Settings/Match/SharedMatchSettings");
    // Built from Settings, so it has to stay below it.
    SyncFactory Factory{Settings};
    std::unique_ptr<Quarvel::LogicHandler> Handler;
    Scene& Level;
    Task<> Start;
    // Empty until the server reports the end, which makes it the sign to stop for tests that play
    // a whole match.
    std::optional<ResultData> Result;

    struct Player {
        std::vector<int> Heroes; ///< who has several must choose one
        // Both constructors convert implicitly, so a list of plain ids such as {Kestrel, Bulwark}
        // becomes two players with one hero each.
        Player(int hero) : Heroes{hero} {}
        Player(const std::vector<int>& heroes) : Heroes(heroes) {}
    };
    /// The teams take turns. A tutorial is for the first player, the others are bots.
    explicit ArenaMatch(const std::vector<Player>& players, bool areBots = false,
                        const std::vector<Perk>& perks = {},
                        MatchModifierType modifier = MatchModifierType::None, bool isTutorial = false)
        : Level(Scenes::Load(isTutorial ? "TutorialArena" : "Arena")) {
        StartData data{.LevelId = isTutorial ? TutorialArena : Arena, .ModifierData = {.Type = modifier}};
        for (const Player& player : players) {
            // Taken before the push: index 0 becomes player 1 of Team1, index 1 player 2 of Team2,
            // index 2 player 3 of Team1 again.
            int index = static_cast<int>(data.Players.size());
            data.Players.push_back({.PlayerMatchId = index + 1,
                                    .PlayerId = std::to_string(index + 1),
                                    .Team = index % 2 == 0 ? Team::Team1 : Team::Team2,
                                    .IsBot = areBots || (isTutorial && index > 0),
                                    .DamageMultiplier = 1});
            for (int hero : player.Heroes)
                data.Players.back().Heroes.push_back({.Id = hero, .Level = 1, .PerkLevels = perks});
        }
        if (isTutorial) data.SetTutorial(1);
        Handler = Factory.CreateLogic(false, data);
        Handler->Init(*this);
        Scenes::SetActive(Level);
        // Init returns a task. One step of the loop lets it go on before its result is read, and a
        // failed start throws here instead of showing up later in a test.
        Start =
            CoreLogicEntry::Instance()->Init({{0.02f, 0.1f, false},
                                              Handler.get(),
                                              Assets::Load<CoreConfigLogicStorage>("Data/Levels"),
                                              Assets::Load<CoreConfigPresentationStorage>("Data/Templates")});
        Step();
        Start.Result().ThrowIfFailed();
        Handler->SetRunning(true); // once the players are there, as on a server
        // Bots play for whoever isn't there.
        auto& bots = dynamic_cast<IConnectHandlerSystem&>(*World.FindSystem("AIManagmentAgentSystem"));
        // Players who aren't bots are reported as connected, or the AI would take their controls
        // and overwrite what Steer sets.
        for (const StartPlayerData& player : data.Players)
            bots.SetStatus(player.PlayerMatchId, !player.IsBot);
    }
    // The body runs before the members go, so Handler and World still exist while the logic is
    // cleared. The last step lasts no time and just gives the loop a pass after the unloading.
    ~ArenaMatch() override {
        (void)CoreLogicEntry::Instance()->Clear();
        Scenes::Unload(Level);
        MainLoop().Step(0);
    }

    // Nobody is connected, so what the server sends is dropped.
    void Send(int, Datagram) override {}
    void Finish(const ResultData& result) override { Result = result; }
    void GetReceive() override {}
    void ForceDisconnect(int) override {}

    // One step is 0.02 seconds, the same as the tick given to Init, hence 50 steps a second.
    void Step(int count = 1) {
        for (int i = 0; i < count; i++)
            MainLoop().Step(0.02);
    }
    // Rounded, so that a product just under a whole number doesn't lose a step: 3.2 seconds are
    // 160 steps.
    void StepSeconds(float seconds) { Step(static_cast<int>(std::round(seconds * 50))); }

    /// In the order of the players.
    std::vector<Entity> Heroes() { return All.Each<With<HeroImmutableData>, IncludeDisabled>().ToList(); }
    Entity PlayerOf(Entity hero) { return All.Get<OwnerPlayerEntityData>(hero).Entity; }
    /// Of its ragdoll while it lies.
    glm::vec3 Position(Entity hero) {
        // Not every hero need have a ragdoll; without one his own transform counts.
        auto* ragdoll = All.Find<RagdollEntityData>(hero);
        bool isLying = ragdoll && All.Get<BodyStateData>(hero).CurrentState == EBodyState::Ragdoll;
        return QuarTransformAspect(All, isLying ? ragdoll->Entity : hero).WorldPosition();
    }

    /// The hero's player wants to go to one point and looks at another.
    void Steer(Entity hero, const glm::vec3& to, const glm::vec3& lookAt) {
        glm::vec3 place = Position(hero);
        // Yaw is 0 along +z and 90 along +x, hence x before z in atan2.
        float yaw = glm::degrees(std::atan2(lookAt.x - place.x, lookAt.z - place.z));
        // The stick is relative to the view, so the way is turned back by the yaw. Looking along
        // +x with the goal there too gives (0, 1), straight ahead.
        glm::vec3 way = glm::inverse(Math::FromEuler({0, yaw, 0})) * (to - place);
        glm::vec2 stick(way.x, way.z);
        // Replaces the whole input. Within 0.3 of the goal the stick is released, or he would
        // tremble around it; farther off it is pushed fully.
        All.Get<PlayerInputData>(PlayerOf(hero)) = {
            .Movement = glm::length(stick) > 0.3f ? glm::normalize(stick) : glm::vec2(0),
            .Rotation = yaw,
            .Active = true};
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
