#include "client/gui/scene_service.h"
#include "meta/logic/client_meta_facade.h"
#include "network/match/match_dependency_storage.h"
#include "presentation/transitions/scenarios.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;

namespace {

class MatchEndTest : public InLobby {
protected:
    void WaitForLobby() {
        WaitFor("PlayButton/Play");
        EXPECT_EQ(Get<SceneService>().LoadedScene().Peek(), "Lobby");
        EXPECT_FALSE(Get<MatchDependencyStorage>().MatchProcessor().Peek());
    }
};

TEST_F(MatchEndTest, AMatchLeadsThroughItsResultToTheLobbyAndTheNextIsLeftEarly) {
    EnterMatch();
    WaitUntil([&] { return TryFind("ResultScreen") && Sees("ResultScreen"); }, "the result", 600);
    Wait(1);
    Pictures("match_end_teams");
    if (Sees("ResultScreen/Continue")) Click("ResultScreen/Continue");
    WaitFor("ResultScreen/Leave");
    Wait(1);
    Pictures("match_end_rewards");
    LeaveResult();
    WaitForLobby();
    EXPECT_TRUE(Get<Meta::ClientMetaFacade>().State().MatchState->LastAppliedMatchId.Get());

    EnterMatch();
    Wait(1);
    Hit(KeyCode::Escape);
    WaitFor("SettingsScreen/Quit");
    Click("SettingsScreen/Quit");
    WaitForLobby();
}

} // namespace
