/*
 * Builds the tab of cheats for a running match. Most lines go through SendCheat, which looks up
 * the match when the line is run and writes a value into its input; the last two act on the
 * match's connection instead. No line holds on to a match, so the tab can be built before there is
 * one and also serves the next.
 */
#include "devtools/cheats/cheat_tabs.h"
#include "engine/scenes/scene.h"
#include "foundation/contracts/team_helper.h"
#include "foundation/extensions/scene_extensions.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

namespace {

MatchFacade& CurrentMatch() {
    // Both the pivot and its facade may be missing, as in a scene that isn't a level; throwing
    // here spares each line a check of its own.
    auto* level = SceneExtensions::GetComponentInRoot<EnvironmentPivot>(Engine::Scenes::Active());
    if (level == nullptr || level->Facade() == nullptr) throw std::runtime_error("There is no match");
    return *level->Facade();
}

template<class Input, class... Values>
void SendCheat(Values... values) {
    CurrentMatch().Input().SetValue<Input>(values...);
}

} // namespace

OperationList CoreCheats() {
    OperationList tab;
    tab.Add("WinMatch", [] { SendCheat<ICheatEndGameInputComponent>(CurrentMatch().GetLocalPlayerTeam()); });
    tab.Add("LoseMatch", [] {
        SendCheat<ICheatEndGameInputComponent>(TeamHelper::GetEnemyTeam(CurrentMatch().GetLocalPlayerTeam()));
    });
    tab.Add("EndTimeMatch", [] { SendCheat<ICheatEndGameInputComponent>(Team::Unknown); });
    // Passed as a function with int spelled out, so that the line's one argument has a definite
    // type.
    tab.Add("AddBattleTime", {{"seconds"}}, SendCheat<IAddBattleTimeInputComponent, int>);
    tab.Add("AddBattleTimeHour", [] { SendCheat<IAddBattleTimeInputComponent>(3600); });
    tab.Add("KillMyPlayer", [] { SendCheat<IKillPlayerInputComponent>(CurrentMatch().PlayerNetworkId()); });
    tab.Add("SetGodMode",
            [] { SendCheat<ISetGodModeInputComponent>(true, CurrentMatch().PlayerNetworkId()); });
    tab.Add("SkipStepTutorial", [] { SendCheat<ISkipFrameInputComponent>(0); });

    for (bool isOn : {true, false}) {
        const std::string verb = isOn ? "Enable" : "Disable";
        // isOn is copied, as the loop's variable is gone by the time the line runs. The two rounds
        // add four lines, from EnableSystem to DisableGroupSystem.
        tab.Add(verb + "System", {{"type"}},
                [isOn](EcsSystemType type) { SendCheat<IChangeSystemInputComponent>(isOn, type); });
        tab.Add(verb + "GroupSystem", {{"type"}},
                [isOn](EcsSystemGroupType type) { SendCheat<IChangeSystemGroupInputComponent>(isOn, type); });
    }

    tab.Add("Disconnect", [] { CurrentMatch().Match().Connection().TransportConnection().Disconnect(); });
    tab.Add("Reconnect", [] { CurrentMatch().Match().Connection().Reconnect(); });
    return tab;
}

} // namespace Quarvel
