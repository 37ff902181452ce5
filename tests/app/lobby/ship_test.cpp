#include <gmock/gmock.h>

#include "client/gui/gui_service.h"
#include "client/gui/scene_service.h"
#include "client/gui/transition_service.h"
#include "engine/input/input.h"
#include "engine/rendering/camera.h"
#include "presentation/lobby/ship/camera_controller.h"
#include "presentation/lobby/ship/dialog_scenarios.h"
#include "presentation/models/dialogs_model.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/quests_model.h"
#include "tests/app/lobby/in_lobby.h"

namespace {

using namespace Engine;
using namespace Quarvel;
using testing::UnorderedElementsAreArray;

class ShipTest : public InLobby {
protected:
    ILobbySceneModel& Lobby() const { return *FindLobby(Client->Services()); }
    SceneObject& Eye() const { return Find("Lobby/Camera"); }
    ShipRoomComponent& Room(RoomType type) const {
        return *Find("Lobby").FindInTree<SharedSceneContainer>(Inactive::Include)->GetRoom(type);
    }
    bool IsFramed(RoomType type) const {
        return glm::distance(Eye().Position(), Room(type).CameraPivot().Position()) < 0.01f;
    }
    /// On the room itself, beside its title.
    void ClickRoom(RoomType type) {
        ClickAt(Eye().Find<Camera>()->WorldToScreenPoint(Room(type).Object().Position()));
    }
    /// Who stands at the places of that kind.
    template<class Pivot>
    std::vector<int> Standing() const {
        std::vector<int> ids;
        for (const Pivot* pivot : Find("Lobby").FindAllInTree<Pivot>(Inactive::Include))
            if (pivot->EntityId() != 0) ids.push_back(pivot->EntityId());
        return ids;
    }
    void ExpectEveryHeroAboardOnce() {
        std::vector<int> owned, aboard = Standing<BaseShipCharacterPivotComponent>();
        for (const HeroModel* hero : Get<HeroesModel>().AllHeroes())
            if (hero->Level.Peek() > 0) owned.push_back(hero->Id);
        std::erase(aboard, Tests::Id("Npc.Delta"));
        EXPECT_THAT(aboard, UnorderedElementsAreArray(owned));
    }
};

TEST_F(ShipTest, TheMarkedRoomPlaysItsCareerDialogAndThenTheNextOneWaits) {
    Wait(1);
    Pictures("ship");
    ExpectEveryHeroAboardOnce();
    const int kestrel = Tests::Id("Hero.Kestrel");
    auto stateOfQuest = [&] {
        return Get<QuestsModel>().GetCurrentOrNextCareerQuest(kestrel)->Data->State.Get();
    };
    EXPECT_TRUE(Sees("Titles/Quests/Talk"));
    EXPECT_FALSE(Sees("Titles/Shop/Talk"));
    const glm::vec3 overview = Eye().Position();
    const ShowDialogInfo first = *Lobby().CurrentDialog.Peek();
    std::size_t lines = Get<DialogsModel>().GetDialog(first.Id).Slides.size();

    ClickRoom(RoomType::Quest);
    WaitFor("Dialog/Next");
    EXPECT_TRUE(IsFramed(RoomType::Quest));
    for (std::size_t line = 0; line < lines; line++) {
        Wait(0.3);
        std::string said = Text("Clouds");
        EXPECT_EQ(stateOfQuest(), QuestState::Available);
        EXPECT_FALSE(Sees("Clouds/Next"));
        Click("Dialog/Next"); // completes the line
        Wait(0.4);
        EXPECT_EQ(Text("Clouds"), said);
        if (line < 2) Pictures(fmt::format("ship_dialog_{0}", line));
        if (line + 1 < lines) Click("Dialog/Next");
    }
    EXPECT_EQ(stateOfQuest(), QuestState::Active);
    EXPECT_FALSE(Sees("PlayButton"));
    Wait(2);
    Pictures("ship_new_quest");
    Click("Dialog/Next");

    WaitForLobby();
    Wait(1);
    EXPECT_LT(glm::distance(Eye().Position(), overview), 0.01f);
    EXPECT_NE(Lobby().CurrentDialog.Peek().value().Id, first.Id);
    ExpectEveryHeroAboardOnce();
}

TEST_F(ShipTest, EscapeAsksBeforeQuittingAndEscapeAgainStays) {
    int quits = 0;
    Subscription quitting = MainInput().QuitRequested.Subscribe([&] { quits++; });
    Hit(KeyCode::Escape);
    Wait(1);
    Picture("exit");
    Hit(KeyCode::Escape);
    WaitUntilGone("ExitDialog");
    EXPECT_EQ(quits, 0);

    Wait(1);
    Hit(KeyCode::Escape);
    Wait(1);
    Click("ExitDialog/Quit");
    EXPECT_EQ(quits, 1);
}

} // namespace
