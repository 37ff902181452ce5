// Matches with all their views. Any error line fails these tests; the pictures are for people to look at.
#include "tests/app/match_on_screen.h"

#include <map>

#include <gtest/gtest.h>

#include "engine/ecs/world.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/renderer.h"
#include "engine/rendering/stage.h"
#include "foundation/characters/character.h"
#include "presentation/world/contact_shades.h"
#include "replication/core/presentation_output.h"
#include "simulation/shared/ability_data.h"
#include "tests/support/authoring.h"

using namespace Engine;
using namespace Quarvel;
using Tests::MatchOnScreen;

namespace {

// Takes the second material of the first main renderer, where the outline of a body sits. The
// lookups with at() throw when the player has no hero yet or the body has a single material, so
// call it only after the spawn.
std::string OutlineOf(const MatchFacade& facade, int player) {
    const BaseEntityView& hero = *facade.CurrentTarget.GetTarget(facade.Helper.GetPlayerHeroes(player).at(0));
    return hero.RuntimeInfo()->MainRenderers().at(0)->Materials.at(1)->Name();
}

TEST(MatchOnTheScreen, TheKeysMoveTheHeroAndCameraAndConeFollow) {
    {
        // The match lives in a block of its own, so that its destructor has run before the last
        // check of the test. The shader values belong to the stage, which outlives it.
        MatchOnScreen match(MatchOnScreen::Record("Arena", 3101));
        match.Player.Wait(1);
        match.Player.Picture("match_waiting");
        EXPECT_EQ(MainStage().Globals.GetFloat("AimConeEnabled"), 0);
        match.WaitForSpawn();
        const glm::vec3 start = match.Hero().Object().Position();
        match.Player.Hold(KeyCode::W, 0.5);
        match.Player.Wait(0.5);
        const glm::vec3 place = match.Hero().Object().Position();
        // W takes him towards positive x here. The camera has to come along, which keeps him at
        // half the width of the picture, and the cone lies more than two metres further on in the
        // same direction.
        EXPECT_GT(place.x, start.x + 2);
        EXPECT_NEAR(Camera::Main()->WorldToViewportPoint(place).x, 0.5f, 0.02f);
        EXPECT_EQ(MainStage().Globals.GetFloat("AimConeEnabled"), 1);
        EXPECT_GT(MainStage().Globals.GetVector("AimConePosition").x, place.x + 2);

        // These checks count on the order of the ids: the local player first, a friend second and
        // an enemy last.
        const std::vector<int> players = match.Facade().Helper.PlayerIds();
        EXPECT_EQ(OutlineOf(match.Facade(), players[0]), "OwnInk");
        EXPECT_EQ(OutlineOf(match.Facade(), players[1]), "AllyOutline");
        EXPECT_EQ(OutlineOf(match.Facade(), players.back()), "EnemyOutline");
        match.Player.Picture("match_spawn");

        ShaderValues& globals = MainStage().Globals;
        EXPECT_LT(glm::distance(glm::vec3(globals.GetVector("LocalCharacterPos")), place), 2);
        // A camera of a higher order takes over the picture. The position must then be absent, not
        // merely zero, which is why Has is asked after two frames.
        match.Player.Make(R"({"Name": "Other", "Camera": {"Order": 9}})");
        match.Player.Frames(2);
        EXPECT_FALSE(globals.Has("LocalCharacterPos")) << "in this picture walls needn't open for him";
    }
    // The match turned the cone on, so its end has to turn it off again, or the next picture would
    // inherit it.
    EXPECT_EQ(MainStage().Globals.GetFloat("AimConeEnabled"), 0);
}

TEST(MatchOnTheScreen, ThingsOfALevelHaveLooksOfTheirOwn) {
    MatchOnScreen match(MatchOnScreen::Record("GemGrab", 3101));
    match.WaitForSpawn();
    std::map<std::string, int> seen;
    // Counts renderers by the path of their model. Those without a model are passed over, because
    // the path is read through the pointer.
    for (const auto* renderer : match.Hero().Object().Scene()->Top.FindAllInTree<MeshRenderer>())
        if (renderer->Model) seen[renderer->Model->Path]++;
    EXPECT_EQ(seen["Models/JewelCase/GiftBox"], 4) << "crates";
    EXPECT_EQ(seen["Models/JewelCase/Casket"], 2);
    EXPECT_EQ(seen["Models/JewelCase/HatBox"], 2);
    EXPECT_EQ(seen["Models/JewelCase/Chest"], 2);
    // The index operator makes a zero for a path that was not met, so this also holds when no such
    // key exists.
    EXPECT_EQ(seen["Models/Props/Chest"], 0);
}

TEST(MatchOnTheScreen, ThingsDarkenTheFloorBelowThem) {
    MatchOnScreen match(MatchOnScreen::Record("GemGrab", 3101));
    match.WaitForSpawn();
    // The bounds of the shades must reach beyond z = 17, where only a thing of the level can be
    // the cause.
    const auto& shades = *match.Hero().Object().Scene()->Top.FindInTree<ContactShades>();
    EXPECT_GT(shades.WorldBounds().Max.z, 17) << "a chest stands there, and no hero";
}

TEST(MatchOnTheScreen, TheMirrorOfTheJewelCaseShowsTheLevelAndWhatIsNearIt) {
    MatchOnScreen match(MatchOnScreen::Record("GemGrab", 3101));
    match.WaitForSpawn();
    SceneObject& mirror = match.Player.Find("Mirror_1"); // of the level
    // An image counts when its bounds contain the place and their diagonal is within half of the
    // expected size. For a hero that is 1.5 to 4.5 metres, for the level 35 to 105, so one can't
    // pass for the other.
    auto shows = [&](const glm::vec3& place, float size) {
        return std::ranges::any_of(mirror.FindAllInTree<Renderer>(), [&](const Renderer* renderer) {
            const Bounds seen = renderer->WorldBounds();
            return renderer->Object().Name == "Image" && seen.Contains(place) &&
                   std::abs(glm::length(seen.Size()) - size) < size / 2;
        });
    };
    constexpr float hero = 3, level = 70; // metres across
    const glm::vec3 chest = match.Hero().Object().Position() + glm::vec3(0, 1, 0);
    // What stands 40 metres before the mirror appears 40 metres behind it, hence 80 metres from
    // the hero's chest. At that distance only the level is reflected.
    mirror.SetPosition({0, 0, chest.z + 40});
    match.Player.Frames(2);
    EXPECT_TRUE(shows(chest + glm::vec3(0, 0, 80), level));
    EXPECT_FALSE(shows(chest + glm::vec3(0, 0, 80), hero)) << "nobody is near";
    // At 5 metres the hero is near enough for an image of his own, which lies twice as far away,
    // at 10.
    mirror.SetPosition({0, 0, chest.z + 5}); // his friends may stand behind it, or before it like him
    match.Player.Frames(2);
    EXPECT_TRUE(shows(chest + glm::vec3(0, 0, 10), hero));
    const SceneObject& room = *mirror.FindByPath("Room");
    EXPECT_TRUE(room.IsActive());
    // The mirror is now on the other side of the camera, so the room behind the glass has to be
    // switched off. The reference was taken while it was active and is still good for asking.
    mirror.SetPosition({0, 0, -50});
    match.Player.Frames(2);
    EXPECT_FALSE(room.IsActive()) << "it is seen from behind";
}

/// Points are taken and won within seconds, and a few gems are enough. Time ends what is still open then.
DisposableList ShortMatches() {
    // The list holds what undoes the changes, so the caller must keep it for as long as the short
    // times should apply.
    DisposableList changes;
    // One name gives both the path and the type: "Time" becomes Presets/Levels/Time and
    // TimeLevelPreset.
    auto author = [&](const std::string& preset, std::string_view fields) {
        changes += Tests::Author("Presets/Levels/" + preset, preset + "LevelPreset", fields);
    };
    author("Time", R"({"_matchTime": 45, "_firstSpawnTime": 3, "_battleFinishTimeout": 1})");
    author("CapturePoint", R"({"_basicCaptureTime": 5, "_scoreTime": 24})");
    author("FlashPoint", R"({"_activationTime": 2, "_basicCaptureTime": 4, "_scoreTime": 3})");
    author("GemGrab", R"({"GemSpawnPeriod": 2, "MinGemsToTimer": 4,
                          "_timeToWinBurnout": {"Values": [{"Time": 0, "Value": 20}]}})");
    return changes;
}

std::vector<std::string> WhatIsWatched(const MatchFacade& facade) {
    // The cast is to a reference, so an output of another kind throws here instead of giving an
    // empty list that would look like success.
    auto& output = dynamic_cast<PresentationOutput&>(facade.Output());
    std::vector<std::string> watched;
    // Asks each pair of an output type and an entity id whether a view is still bound to it. The
    // last type is included.
    for (int type = 0; type <= SharedMatchSettings::CountTypes; type++) {
        // The test of the type stands in the condition, so a type that isn't put out ends the
        // inner loop before its first turn. Ids start at 1 and end below the power of two: with 10
        // bits they would run from 1 to 1023.
        for (int id = 1; IsOutputType(type) && id < 1 << SharedMatchSettings().EntityBits; id++)
            if (output.Entity(id).Component(type).HasViews())
                watched.push_back(fmt::format("component {0} of entity {1}", type, id));
    }
    return watched;
}

// One fight: the packaged record, the local hero and a modifier. None leaves the modifier of the
// record as it is.
struct Pairing {
    const char* Record;
    int Hero;
    MatchModifierType Modifier = MatchModifierType::None;
};

struct FightOnTheScreen : testing::TestWithParam<Pairing> {};

TEST_P(FightOnTheScreen, ShowsBlowsAndAbilitiesToItsEndAndLeavesNothingBound) {
    // Made before the match and therefore destroyed after it, so the short times apply from its
    // loading to its end.
    const DisposableList shortened = ShortMatches();
    const Pairing& pairing = GetParam();
    StartData data = MatchOnScreen::Record(pairing.Record, pairing.Hero);
    if (pairing.Modifier != MatchModifierType::None) data.ModifierData.Type = pairing.Modifier;
    StartHeroData& hero = data.Players[0].Heroes[0];
    // Hero 3101 gets skin 21012 and weapon skin 21014, hero 3109 gets 21092 and 21094.
    hero.SkinId = 21002 + 10 * (hero.Id - 3100); // the second ones
    hero.WeaponSkinId = hero.SkinId + 2;
    MatchOnScreen match(data);
    int blows = 0, abilities = 0;
    DisposableList hearing;
    // Listens to each player, not only to the local one, since the blows and abilities of bots
    // have to be reported to the views as well.
    for (int player : match.Facade().Helper.PlayerIds()) {
        hearing +=
            match.Facade().Events.Of(player).Hit.Subscribe([&](int, int, const glm::vec3&) { blows++; });
        hearing += match.Facade().Events.Of(player).AbilityUse.Subscribe([&](int) { abilities++; });
    }
    int frame = 0;
    std::map<int, int> pictureFrames; // by the id of his own ability, a moment after its first use
    hearing +=
        match.Facade().Events.Of(match.Facade().PlayerNetworkId()).AbilityUse.Subscribe([&](int ability) {
            // The first use decides, as emplace leaves an existing entry alone. An ability first
            // used in frame 100 has its picture in frame 118; a second use in frame 110 changes
            // nothing.
            pictureFrames.emplace(match.Facade().Helper.GetAbilityId(ability), frame + 18);
        });
    match.WaitForSpawn();
    for (; match.Facade().Match().State().Peek() != MatchState::Finished; frame++) {
        // Two minutes at sixty frames a second. The shortened matches last 45 seconds, so reaching
        // this limit means that the state never became Finished.
        ASSERT_LT(frame, 60 * 120) << "it doesn't end";
        // Fills the ultimates at the start and then every ten seconds, so that they are used
        // within a short match.
        if (frame % (60 * 10) == 0) {
            for (auto [ability, charge] :
                 match.Entities().Each<Gameplay::Core::Logic::UltimateAbilityDynamicData>())
                charge.ChargeProgress = 1;
        }
        match.Fight();
        if (frame == 60 * 7) match.Player.Picture(fmt::format("fight_{0}", pairing.Hero));
        for (auto [ability, due] : pictureFrames)
            if (frame == due) match.Player.Picture(fmt::format("ability_{0}", ability));
    }
    EXPECT_GT(blows, 0);
    EXPECT_GT(abilities, 0);

    match.Facade().Match().ShowFinishScreen();
    match.Player.Wait(0.5);
    // Something must be bound before the end, or the empty list below would prove nothing.
    EXPECT_FALSE(WhatIsWatched(match.Facade()).empty());
    // Disposed by hand, before the destructor of the match, because the output has to be there
    // still when it is searched for bindings.
    match.Facade().Dispose();
    EXPECT_EQ(WhatIsWatched(match.Facade()), std::vector<std::string>());
}

// Each of the nine heroes fights once. Six of them cover the records of different modes, the last
// three share the arena and differ in its modifier.
INSTANTIATE_TEST_SUITE_P(HeroesModesAndModifiers, FightOnTheScreen,
                         testing::Values(Pairing{"Barrels", 3101}, Pairing{"FlashPoint", 3102},
                                         Pairing{"GemGrab", 3103}, Pairing{"MovingPoint", 3104},
                                         Pairing{"LastWords", 3105}, Pairing{"Ultimates", 3106},
                                         Pairing{"Arena", 3107, MatchModifierType::Laser},
                                         Pairing{"Arena", 3108, MatchModifierType::Winds},
                                         Pairing{"Arena", 3109, MatchModifierType::MedKits}));

} // namespace
