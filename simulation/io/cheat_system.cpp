#include "simulation/basics/controls.h"
#include "simulation/combat/health.h"
#include "simulation/combat/hero_stats.h"
#include "simulation/io/input_system.h"
#include "simulation/modes/tutorial_utils.h"
#include "simulation/shared/battle_timer_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What testers may do to a match. It only runs in matches that allow it, where it obeys everybody.
class CheatSystem : public InputSystem {
    void OnUpdate() override {
        if (!ChangeEnd()) return;
        SetGodModes();
        KillPlayers();
        CompleteTutorialFrames();
    }

    /// False when it is too late for that; then the other cheats of the step are void, too.
    bool ChangeEnd() {
        auto ends = Inputs<ICheatEndGameInputComponent>();
        auto times = Inputs<IAddBattleTimeInputComponent>();
        if (ends.empty() && times.empty()) return true;
        Entity timer = Entities().SingletonEntity<BattleTimerData>();
        if (Entities().Has<FinishBattleData>(timer)) return false;
        for (const ICheatEndGameInputComponent& input : ends)
            FinishGame(input.WinTeam);
        for (const IAddBattleTimeInputComponent& input : times) {
            BattleTimerData changed = Entities().Get<BattleTimerData>(timer);
            changed.TimeRemain += static_cast<float>(input.SecondsValue);
            CreateCommandBuffer().Add(timer, changed);
        }
        return true;
    }

    /// The hero regenerates all of its health at once; or as ever again.
    void SetGodModes() {
        for (const ISetGodModeInputComponent& input : Inputs<ISetGodModeInputComponent>()) {
            HealthRegenerationData godlike{.BuffableHealthPercentRegen = BuffableValue(1)};
            for (auto [hero, controls, data] :
                 Entities().Each<const ControlledHeroData, const HeroImmutableData>()) {
                if (controls.PlayerNetworkId != input.PlayerNetworkId) continue;
                CreateCommandBuffer().Add(
                    hero, input.Value ? godlike : HeroStats::GetRegeneration(data.HeroParameters));
            }
        }
    }

    void KillPlayers() {
        for (const IKillPlayerInputComponent& input : Inputs<IKillPlayerInputComponent>()) {
            for (auto [hero, hp, controls] : Entities().Each<const HpData, const ControlledHeroData>()) {
                if (controls.PlayerNetworkId == input.PlayerNetworkId)
                    HpDataUtils::AddDamage(Entities(), hero, {}, {}, Damage(hp.MaxHp), ImpactSource::None);
            }
        }
    }

    void CompleteTutorialFrames() {
        for (const ISkipFrameInputComponent& input : Inputs<ISkipFrameInputComponent>()) {
            if (auto* tutorial = TutorialUtils::TryGetPlayerData(Entities(), input.NetworkPlayerId))
                tutorial->Condition = TutorialFrameState::Complete;
        }
    }
};
REGISTER_SYSTEM(CheatSystem);

} // namespace Quarvel::Gameplay::Core::Logic
