/*
 * Checks what heroes, profile cards and displays show when cosmetics are tried on, bought and
 * equipped. The fixture reduces a display to a short text of body, weapon and motion, which the
 * tests compare after each step. Some tests go through the screens by clicks, others give items to
 * a display directly or equip them by the account's commands. A change needs some frames to reach
 * a display, so a look is read after a wait. Several expectations build on what was equipped
 * earlier in the same test, so the order of the steps matters.
 */
#include <set>

#include "engine/motion/animator.h"
#include "engine/rendering/renderer.h"
#include "engine/ui/image.h"
#include "foundation/analytics/analytic_event.h"
#include "presentation/lobby/hero_display/hero_component.h"
#include "presentation/match_views/characters/weapon_view_settings.h"
#include "presentation/models/cosmetics_model.h"
#include "presentation/models/heroes_model.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;
using Tests::Id;

namespace {

class CustomizationTest : public InLobby {
protected:
    static int Item(const std::string& name) { return Id("CosmeticsItem." + name); }
    const CosmeticsItemModel& Model(const std::string& name) const {
        return *Get<CosmeticsModel>().Get(Item(name));
    }

    /// "Body Arms Idle": the models that a display shows, and what it does.
    static std::string Look(SceneObject& display) {
        // The animator marks the hero's body, and the weapon is sought beneath it. A display
        // without an animator gives "nobody", and a hero without a weapon has "unarmed" in the
        // middle, as in "AltBody unarmed Idle".
        auto* animator = display.FindInTree<Animator>();
        if (animator == nullptr) return "nobody";
        auto* weapon = animator->Object().FindInTree<WeaponViewSettings>();
        return fmt::format("{0} {1} {2}", animator->Object().Find<MeshRenderer>()->Model->Name(),
                           weapon ? weapon->Renderer->Model->Name() : "unarmed", animator->CurrentState());
    }
    SceneObject& Stage(RawVisualizeType type) const {
        return Get<ContentService>().GetRawImageStateObject(type);
    }
    // Two frames pass first, so that a click made just before has reached the stage. This is the
    // wardrobe's stage; the hero's own screen uses the one named Common.
    std::string Preview() {
        Frames(2);
        return Look(Stage(RawVisualizeType::Common_1));
    }
    SceneObject& Display(const std::string& kind) {
        return Get<ContentService>().Instantiate(*Assets::Load<SceneObject>("Heroes/Displays/" + kind));
    }
};

TEST_F(CustomizationTest, AHeroTriesThingsOnAndWearsWhatWasBought) {
    SetAmount("Currency.Glitter", 400);
    EnterRoom(RoomType::Heroes);
    Wait(0.6);
    Click("HeroCollectionScreen/Heroes/Hero[0]");
    Wait(0.6);
    EXPECT_EQ(Text("Customize/Bar"), "0 / 3");
    Click("Left/Customize");
    WaitFor("Pages/Skins/Item[1]");
    EXPECT_EQ(Preview(), "Body Arms Idle");
    EXPECT_TRUE(Sees("Details/Worn"));

    Click("Pages/Skins/Item[1]");
    EXPECT_EQ(Preview(), "AltBody Arms Idle");
    Wait(0.6);
    Pictures("wardrobe_skins");
    Click("Details/Buy");
    // The skin costs 240: 400 - 240 = 160. Buying doesn't equip it, which takes a click of its
    // own.
    EXPECT_EQ(Amount("Currency.Glitter"), 160);
    EXPECT_EQ(Text("Wardrobe/Count"), "Extras: 1 of 1");
    EXPECT_FALSE(Sees("Pages/Skins/Item[1]/News/Disc"));
    Wait(0.5); // or it would be a double click
    Click("Details/Equip");
    EXPECT_TRUE(Model("KestrelSkinFestive").IsEquipped->Peek());

    // This listener takes the place of the analytics for one click on a tab and keeps the values
    // of navigation events. The event is expected to name the tab that was left and then the one
    // that was entered.
    struct : IAnalyticSystem {
        void SendEvent(const AnalyticEvent& event) override {
            if (event.Type != AnalyticEventType::Navigation) return;
            for (const auto& [key, value] : event.Lists->ParamsObject)
                Tabs.push_back(*value.As<std::string>());
        }
        std::vector<std::string> Tabs;
    } analysts;
    Subscription listening = AnalyticHandler::SetAnalyticSystem(analysts);
    Click("Tabs/Weapons");
    Wait(0.4);
    EXPECT_EQ(analysts.Tabs, (std::vector<std::string>{"Skins", "Weapons"}));
    // Listening ends here, so the tabs opened later are not recorded.
    listening.reset();
    Click("Pages/Weapons/Item[1]");
    EXPECT_EQ(Preview(), "AltBody AltArms Idle");
    Wait(0.7);
    Picture("wardrobe_weapons");

    // What was only tried on is taken off with its tab, and a pose is only struck on its own.
    Click("Tabs/Poses");
    // The skin was equipped and stays, while the weapon was merely tried on and goes back to
    // "Arms". The hero strikes the pose he wears as soon as the tab opens.
    EXPECT_EQ(Preview(), "AltBody Arms Cheer");
    Wait(0.4);
    Picture("wardrobe_cheer");
    Click("Pages/Poses/Item[1]");
    EXPECT_EQ(Preview(), "AltBody Arms Dance");
    Wait(0.7);
    Picture("wardrobe_poses");
    Click("Tabs/Skins");
    EXPECT_EQ(Preview(), "AltBody Arms Idle");

    // Before the first hero comes the last, whom the player doesn't have yet.
    EXPECT_FALSE(SeesText("Not aboard yet"));
    Click("HeroCustomizationScreen/Last");
    EXPECT_TRUE(SeesText("Not aboard yet"));
    EXPECT_EQ(Text("HeroCustomizationScreen/Stage/Name"), "Wisp");
    EXPECT_EQ(Preview(), "Body Arms Idle");
    // The first purchase left 160, too little for another skin, so the amount is set to exactly
    // its price. The purchase is expected to work although the hero himself isn't unlocked.
    SetAmount("Currency.Glitter", 240);
    Wait(0.4);
    Click("Pages/Skins/Item[1]");
    Click("Details/Buy");
    Wait(0.5);
    Picture("wardrobe_locked_hero");
    EXPECT_TRUE(Model("WispSkinFestive").IsUnlocked->Peek());
    Click("Details/Equip");
    EXPECT_TRUE(Model("WispSkinFestive").IsEquipped->Peek());
    Hit(KeyCode::Escape);
    WaitFor("HeroInfoScreen/Next");
    EXPECT_EQ(Text("Left/Name"), "Wisp");
    Click("HeroInfoScreen/Next");
    EXPECT_EQ(Text("Left/Name"), "Kestrel");
    // One of Kestrel's three extras is owned now, after 0 / 3 at the start. The card and the stage
    // must show the new skin, too.
    EXPECT_EQ(Text("Customize/Bar"), "1 / 3");
    EXPECT_EQ(Find<Ui::Image>("Card/Face/Picture").Sprite->Texture->Name(), "AltBust");
    EXPECT_EQ(Look(Stage(RawVisualizeType::Common)), "AltBody Arms Cheer") << "he begins with his pose";
    // The pose comes at the start, has given way to idling after 4 seconds and is back 5 seconds
    // later, so these waits follow the rhythm of the display.
    Wait(4);
    EXPECT_EQ(Look(Stage(RawVisualizeType::Common)), "AltBody Arms Idle");
    Wait(5);
    EXPECT_EQ(Look(Stage(RawVisualizeType::Common)), "AltBody Arms Cheer");

    // A drag turns him, and the next hero faces forward again.
    auto yaw = [&] {
        return Stage(RawVisualizeType::Common).FindInTree<Animator>()->Object().LocalRotation.y;
    };
    Drag("HeroInfoScreen/Touch", {100, 0});
    EXPECT_NE(yaw(), 0);
    Click("HeroInfoScreen/Next");
    EXPECT_EQ(yaw(), 0);
}

TEST_F(CustomizationTest, TheCardShowsAnAvatarBeforeItIsWornAndNewsEndWithTheirTab) {
    Cheat().UnlockCosmeticsItemCheat(Item("AvatarComet"));
    Cheat().UnlockCosmeticsItemCheat(Item("BackgroundSunset"));
    // The view is created anew on each call, so it tells the present state of one kind of news and
    // not one remembered from before.
    auto isNew = [&](const char* kind) {
        return Get<AlertService>()
            .CreateView(RoomType::Profile, AlertType::Cosmetics, kind)
            .Data()
            .Peek()
            .IsActive();
    };
    EnterRoom(RoomType::Profile);
    Wait(1);
    Click("ProfileScreen/Tabs/Own");
    Wait(0.5);
    Click("ProfileScreen/Customize");
    WaitFor("Pages/Avatars/Item[0]");
    Wait(0.4);

    // His own first, and among those the rarer.
    EXPECT_EQ(Text("Pages/Avatars/Item[0]/Name"), "Comet");
    EXPECT_EQ(Text("Pages/Avatars/Item[1]/Name"), "Rookie");
    auto avatar = [&] { return Find<Ui::Image>("Preview/Avatar/Picture").Sprite; };
    // The picture is kept to compare with: trying an avatar on must change it, and leaving the tab
    // without equipping must bring this one back.
    auto before = avatar();
    Click("Pages/Avatars/Item[0]");
    EXPECT_NE(avatar(), before);
    Pictures("wardrobe_avatars");

    EXPECT_TRUE(isNew("IProfileAvatar"));
    Click("Tabs/Backgrounds");
    // The news lasts while its tab is open and ends when another is chosen, not when the item is
    // clicked.
    EXPECT_FALSE(isNew("IProfileAvatar"));
    EXPECT_EQ(avatar(), before);
    Wait(0.4);
    Click("Pages/Backgrounds/Item[0]");
    Click("Details/Equip");
    EXPECT_TRUE(Model("BackgroundSunset").IsEquipped->Peek());
    Wait(0.4);
    Click("Pages/Backgrounds/Item[2]");
    Picture("wardrobe_backgrounds");

    Click("Preview/Rename");
    WaitFor("ChangeNameDialog/Close");
    Click("ChangeNameDialog/Close");
    WaitFor("Preview/Rename");
    // Opening and closing the dialog for the name doesn't count as leaving the tab, so the news is
    // still there. Going back does.
    EXPECT_TRUE(isNew("IProfileCardBackground"));
    Back();
    EXPECT_FALSE(isNew("IProfileCardBackground"));
}

TEST_F(CustomizationTest, EachDisplayCompletesItsItemsInItsOwnWay) {
    Cheat().UnlockCosmeticsItemCheat(Item("LynxWeaponGilded"));
    // The gilded weapon is what Lynx wears now. A display that is given no weapon but shows one
    // falls back to it, and so "AltArms" turns up in the cases below.
    Account().Commands().EquipCosmeticsItem(Item("LynxWeaponGilded"));
    struct Case {
        std::string Kind;
        std::vector<std::string> Items;
        std::string Look;
    };
    // Items are applied in order, and a later one replaces an earlier one of its type: the squad's
    // panel gets the classic skin, then the festive one, and ends with "AltBody". The squad shows
    // no weapon at all. The reward shows the plain body when given a pose or a weapon, and the
    // result needs the classic weapon named to show "Arms".
    for (const Case& each : std::vector<Case>{
             {"Squad", {"SkinFestive"}, "AltBody unarmed Idle"},
             {"SquadPanel", {"WeaponClassic", "SkinClassic", "SkinFestive"}, "AltBody Arms Idle"},
             {"Result", {"SkinFestive", "WeaponClassic", "PoseDance"}, "AltBody Arms Catwalk"},
             {"Reward", {"SkinFestive"}, "AltBody AltArms Idle"},
             {"Reward", {"PoseDance"}, "Body AltArms Catwalk"},
             {"Reward", {"WeaponClassic"}, "Body Arms Idle"}}) {
        SceneObject& display = Display(each.Kind);
        for (const std::string& item : each.Items)
            display.Find<BaseHeroComponent>()->SetCharacterCosmetics(Item("Lynx" + item));
        Frames(2);
        EXPECT_EQ(Look(display), each.Look) << each.Kind;
    }
    auto& squad = *Display("Squad").Find<BaseHeroComponent>();
    // The two refusals differ by type: a pose is a hero's item that this display can't show, while
    // an avatar doesn't belong to a hero's look.
    EXPECT_THROW(squad.SetCharacterCosmetics(Item("LynxPoseDance")), std::logic_error);
    EXPECT_THROW(squad.SetCharacterCosmetics(Item("AvatarRookie")), std::out_of_range);

    // One that follows the wardrobe keeps its weapon when the skin under it changes.
    SceneObject& info = Display("Info");
    // From here on nobody hands this display an item. It has to notice by itself that another skin
    // was equipped.
    info.Find<AutoSetupHeroComponent>()->SetContentId(Id("Hero.Lynx"));
    Cheat().UnlockCosmeticsItemCheat(Item("LynxSkinFestive"));
    Account().Commands().EquipCosmeticsItem(Item("LynxSkinFestive"));
    Frames(2);
    EXPECT_EQ(Look(info), "AltBody AltArms Idle");
}

TEST_F(CustomizationTest, EveryPoseHasItsOwnMotionAndAPicture) {
    const ContentPrefixId<Quarvel::ContentType::Sprite> portrait{
        PrefixOf(Quarvel::ContentType::Sprite, "Portrait")};
    std::set<std::string> motions;
    // One display serves for all the poses, so it must also change the hero when the next pose
    // belongs to another.
    SceneObject& display = Display("Reward");
    for (const auto& [id, item] : Account().Static().CosmeticsStatic.Cosmetics) {
        if (item.Type != CosmeticsItemType::HeroVictoryPose) continue;
        display.Find<BaseHeroComponent>()->SetCharacterCosmetics(id);
        Frames(2);
        std::string motion = display.FindInTree<Animator>()->CurrentState();
        // The insertion fails if an earlier pose had the same motion, which finds two poses that
        // look alike.
        EXPECT_TRUE(motions.insert(motion).second) << motion;
        auto* picture = Get<ContentService>().LoadConfig<Ui::Sprite>(portrait.Create(id));
        EXPECT_NE(picture, nullptr) << motion;
    }
    // Two poses are expected for each hero, so four heroes would make eight motions. "Idle" among
    // them would mean that a pose has no motion of its own.
    EXPECT_EQ(motions.size(), 2 * Get<HeroesModel>().AllHeroes().size());
    EXPECT_FALSE(motions.contains("Idle"));
}

TEST_F(CustomizationTest, AtAMatchsEndHisHeroStandsInWhatHeWears) {
    // All three are dressed alike, so the test needn't know which of them is sent into the match.
    // Their dances differ, which is why three motions are accepted below.
    for (std::string hero : {"Kestrel", "Bulwark", "Lynx"}) {
        for (const char* item : {"SkinFestive", "WeaponGilded", "PoseDance"}) {
            Cheat().UnlockCosmeticsItemCheat(Item(hero + item));
            Account().Commands().EquipCosmeticsItem(Item(hero + item));
        }
    }
    ShortenMatches(5);
    EnterMatch();
    // The key is looked for first and asked about its visibility second, because it may not exist
    // before the match ends. The limit is long, as a whole match is played in between.
    WaitUntil([&] { return TryFind("Continue") && Sees("Continue"); }, "the result", 600);
    Wait(0.5);
    Picture("match_end_poses");
    // His is the first stand of whichever line his team has.
    EXPECT_THAT((std::vector{Look(Find("End scene/First/1")), Look(Find("End scene/Second/1"))}),
                testing::Contains(testing::MatchesRegex("AltBody AltArms (Dance|Stomp|Catwalk)")));
}

} // namespace

TEST_F(CustomizationTest, WhoChangesClothesOutOfSightKeepsHisWeaponInHand) {
    SetAmount("Currency.Glitter", 4000);
    EnterRoom(RoomType::Heroes); // the crew isn't shown meanwhile
    auto& commands = Get<Meta::ClientMetaFacade>().Commands();
    for (const char* skin : {"KestrelSkinFestive", "LynxSkinFestive", "BulwarkSkinFestive"}) {
        commands.BuyCosmeticsItem(Item(skin));
        commands.EquipCosmeticsItem(Item(skin));
    }
    Hit(KeyCode::Escape);
    Wait(2);
    Picture("crew_in_new_clothes");
    // This goes over all the heroes in the lobby, so one who missed the new skin or lost his
    // weapon while out of sight fails by himself.
    for (auto* hero : Find("Lobby").FindAllInTree<BaseHeroComponent>())
        EXPECT_EQ(Look(hero->Object()), "AltBody Arms Idle");
}
