/*
 * Holds the health of the player's hero at or above an authored share, and does the same for parts
 * with health of their own that name this hero as their master. The player, his network id and the
 * settings are looked up until a player is found and then kept until cleanup. When his data says
 * Completed, the ordinary systems, the bots' respawning and empty gem buffers are restored. This
 * system stays on, so the health rule outlives the tutorial.
 */
#include "simulation/combat/health.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/modes/system_switches.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/player_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Keeps the player's hero from losing all of its health, for the whole match, and makes the match an
/// ordinary one when he has completed the tutorial.
class TutorialLogicSystem : public QuarvelSystemBase {
    // Clearing the player is enough: the next update then looks up his id and the settings again.
    void CleanupInternal() override { _player = {}; }

    void OnUpdate() override {
        if (!_player && !FindPlayer()) return;
        for (auto [hero, hp] : Entities().Each<HpData, With<HeroImmutableData>>())
            KeepHealth(hero, hp);
        // A part is measured by its own health, but its master decides whose it is.
        for (auto [part, master, hp] : Entities().Each<const MasterHpData, HpData>())
            KeepHealth(master.MasterHpEntity, hp);
        auto* tutorial = Entities().Find<TutorialPlayerData>(_player);
        if (tutorial && tutorial->Completed) EndTutorial();
    }

    /// False when the level has no entity of its own.
    bool FindPlayer() {
        for (auto [player, network] :
             Entities().Each<const NetworkData, With<PlayerData, TutorialPlayerData>>()) {
            _player = player;
            _playerNetworkId = network.Id;
        }
        Entity environment = EnvironmentUtils::GetEnvironmentEntity(Entities());
        if (!environment) {
            Log::Error("Gameplay tutorial initialization failed: no environment entity found");
            return false;
        }
        _initData = Entities().Get<TutorialInitData>(environment);
        return true;
    }

    void KeepHealth(Entity hero, HpData& hp) {
        if (Entities().Get<HeroImmutableData>(hero).PlayerNetworkId != _playerNetworkId || hp.MaxHp == 0)
            return;
        // With a share of 0.25, a hero at 120 of 1000 is raised to 250, and so is one at 0. A
        // share of 0 raises nobody.
        if (_initData.MinPlayerFactorHp > HpDataUtils::GetShare(hp))
            hp.Hp = Math::ToInt(_initData.MinPlayerFactorHp * static_cast<float>(hp.MaxHp));
    }

    void EndTutorial() {
        // The last argument leaves out the systems marked IsMatch, which stay off for the rest of
        // the match.
        SystemUtils::ProcessSystems(World(), _initData.Systems, true, true);
        const TutorialDisableSystemData systems[] = {
            {"TutorialActiveSystem"}, {"TutorialInputSystem"}, {"TutorialOutputSystem"}};
        SystemUtils::ProcessSystems(World(), systems, false);
        for (auto [bot] : Entities().Each<With<PlayerData, BotPlayer>>())
            Entities().Remove<BlockRespawnTag>(bot);
        // This also keeps EndTutorial from running again. FindPlayer couldn't find him without
        // this component, so _player must stay set for KeepHealth to go on.
        Entities().Remove<TutorialPlayerData>(_player);
        for (auto [hero, gems] : Entities().Each<Buffer<CharacterGem>, IncludeDisabled>())
            gems.clear(); // they were part of the lesson
    }

    Entity _player;
    int _playerNetworkId = NetworkData::NO_NETWORK_ID;
    TutorialInitData _initData;
};
REGISTER_SYSTEM(TutorialLogicSystem);

} // namespace Quarvel::Gameplay::Core::Logic
