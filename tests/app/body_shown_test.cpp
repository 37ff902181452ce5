// What the bodies of heroes do in a match, from one picture to the next.
#include "engine/input/simulated_input.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/renderer.h"
#include "engine/rendering/stage.h"
#include "foundation/characters/character.h"
#include "presentation/match_views/characters/weapon_view_settings.h"
#include "presentation/world/level_dressing.h"
#include "simulation/modes/gem_utils.h"
#include "simulation/shared/gem_data.h"
#include "tests/app/staged_match.h"

using namespace Engine;
using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using Tests::Me;

namespace {

TEST(BodyShown, WhoTakesAGemCatchesItWithHisFreeHand) {
    constexpr int lynx = 3103;
    Tests::StagedMatch match("GemGrab", lynx);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.Put(Me, {0, -9});
    player.Wait(0.5);

    const BaseEntityView& hero = match.Hero();
    const glm::vec3 place = hero.Object().Position();
    // The throw is recorded first and takes place when the commands are played.
    CommandBuffer commands(match.Entities());
    GemUtils::Throw(match.Entities(), commands, match.The<GemGrabModeStaticData>().AllGems[0],
                    place + glm::vec3(1, -0.7f, 1), {});
    commands.Play();
    const SceneObject* found = nullptr;
    player.WaitUntil(
        [&] {
            // Other gems may be shown, so the name isn't enough: it has to be within 2 metres of
            // the hero.
            for (const Renderer* body : MainStage().Renderers.All())
                if (body->Object().Name == "Gem" && glm::distance(body->Object().Position(), place) < 2)
                    found = &body->Object();
            return found;
        },
        "the gem", 1);
    const SceneObject& gem = *found;
    const SceneObject& hand = *hero.RuntimeInfo()->TryGetTransform(SkeletonSlot::HandLeft);
    float last = 0, furthest = 0;
    // Runs until the gem is no longer shown. What is left in last is its distance from the hand in
    // the last picture with it, while furthest is its longest step.
    for (glm::vec3 before = gem.Position(); gem.IsActive(); player.Frames()) {
        furthest = std::max(furthest, glm::distance(std::exchange(before, gem.Position()), gem.Position()));
        last = glm::distance(gem.Position(), hand.Position());
    }
    EXPECT_LT(last, 0.5f) << "from his hand";
    // A gem that jumped into the hand at the end would pass the first check but not this one.
    EXPECT_LT(furthest, 0.3f) << "between two pictures";
}

TEST(BodyShown, WhoIsThrownDownLiesOnTheFloorAndGetsUpWithoutASpin) {
    Tests::StagedMatch match("Arena", Tests::Corona);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    // A known direction to begin with, for the check of the spin at the end.
    match.Facade().InputProvider.ResetRotation(180);
    player.Wait(1);
    match.KnockDown(Me, 1.5f);
    player.Wait(1.5);
    // Asked for anew at each call and not kept from before the fall.
    auto hips = [&] { return match.Hero().RuntimeInfo()->TryGetTransform(SkeletonSlot::Pelvis)->Rotation(); };
    // The hips lean more than 60 degrees from upright, as the cosine of 60 degrees is 0.5.
    EXPECT_LT((hips() * Math::Up).y, 0.5f);
    EXPECT_TRUE(player.SeesText("Stunned"));

    player.WaitUntil([&] { return !match.Hero().RuntimeInfo()->IsRagdoll; }, "his feet", 3);
    // He looks along negative z, so the forward axis of his hips has a z of about -1 when he
    // stands. Turning round on the way up would bring it above 0.3.
    for (int frame = 0; frame < 30; frame++, player.Frames())
        EXPECT_LT((hips() * Math::Forward).z, 0.3f) << frame;
}

TEST(BodyShown, StarsGoRoundForAsLongAsAHeroIsSaidToBeStunned) {
    Tests::StagedMatch match("Arena", Tests::Corona);
    match.WaitForSpawn();
    match.Put(Me, {0, -9});
    match.Player.Wait(1);
    // The effect may stay in the stage when it is over, so it counts only while it emits.
    auto hasStars = [] {
        return std::ranges::any_of(MainStage().Renderers.All(), [](const Renderer* shown) {
            const auto* stars = dynamic_cast<const ParticleSystem*>(shown);
            return stars && stars->Object().Name == "Dizzy" && stars->IsEmitting();
        });
    };
    // Without this, stars that are always there could pass for those of the fall.
    EXPECT_FALSE(hasStars());
    match.KnockDown(Me, 0.5f);
    int stunned = 0, differs = 0; // pictures
    for (int frame = 0; frame < 180; frame++, match.Player.Frames()) {
        const bool isSaid = match.Player.SeesText("Stunned");
        stunned += isSaid;
        // Counts the pictures in which the word and the stars disagree, whichever of them is
        // missing.
        differs += isSaid != hasStars();
    }
    // The word must have been there for a good while and have gone before the 180 pictures were
    // over; otherwise the comparison would say little.
    EXPECT_GT(stunned, 60);
    EXPECT_LT(stunned, 150);
    EXPECT_LT(differs, 8) << "of " << stunned;
}

TEST(BodyShown, WhoIsUnderSteadyFireAsHeGetsUpIsStillSomewhere) {
    Tests::StagedMatch match("Arena", Tests::Corona);
    match.WaitForSpawn();
    match.CalmBots();
    match.LookAtTheMiddle();
    match.Hold(Tests::Enemy, {3, 0});
    match.Player.Wait(1);
    match.KnockDown(Tests::Enemy, 0.3f);
    for (int frame = 0; frame < 100; frame++, match.Player.Frames()) {
        // Hits him in pictures 0, 6, 12 and so on to 96, which makes 17 hits of 10 while he lies
        // and rises.
        if (frame % 6 == 0) match.Hurt(match.HeroOf(Tests::Enemy), Me, 10);
        const BaseEntityView* body = match.Facade().CurrentTarget.GetTarget(match.HeroOf(Tests::Enemy));
        const glm::vec3 head = body->RuntimeInfo()->TryGetTransform(SkeletonSlot::Head)->Position();
        // The head has to stay near the place of its hero. The first picture without that ends the
        // test.
        ASSERT_LT(glm::distance(head, body->Object().Position()), 3) << frame;
    }
}

TEST(BodyShown, WhoGetsUpBeginsAsHeLiesAndLooksElsewhereLater) {
    constexpr int pangolin = 3107; // has a tail
    Tests::StagedMatch match("Arena", pangolin);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.Put(Me, {0, -12});
    match.Face({0, 0});
    player.Wait(1);
    match.KnockDown(Me, 1.5f);
    player.Wait(1.2f);
    // He looks towards negative x while he still lies, so body and view disagree as he begins to
    // rise.
    match.Face({-10, -12});

    const auto& floors = *match.Hero().Object().Scene()->Top.FindInTree<LevelDressing>();
    auto body = [&] { return match.Facade().CurrentTarget.GetTarget(match.HeroOf(Me))->RuntimeInfo(); };
    glm::quat before = body()->MainBone->Rotation();
    float fastest = 0, deepest = 0;
    for (int frame = 0; frame < 90; frame++) {
        player.Frames();
        const glm::quat turn = body()->MainBone->Rotation();
        // The exchange keeps this turn for the next picture, so each angle is between two
        // neighbours.
        fastest = std::max(fastest, Math::Angle(std::exchange(before, turn), turn));
        const auto& renderer = dynamic_cast<const MeshRenderer&>(*body()->MainRenderers().at(0));
        const std::vector<glm::mat4> bones = renderer.BoneMatrices();
        // Places each corner of the model by the one bone it hangs on, as the body is in this
        // picture.
        for (const MeshVertex& vertex : renderer.Model->Triangles().Vertices) {
            const glm::vec3 point = bones.at(vertex.Index) * glm::vec4(vertex.Position, 1);
            // The floor is looked for from one metre above the point, so that it is found even if
            // the point has sunk into it. A point 0.1 below the floor gives 0.1, one above it a
            // negative number that max ignores.
            deepest = std::max(deepest, floors.FloorBelow(point + Math::Up).value() - point.y);
        }
    }
    EXPECT_FALSE(body()->IsRagdoll);
    // By the end he has turned to where he looks, give or take 45 degrees.
    EXPECT_LT((before * Math::Forward).x, -0.7f);
    // A body that took the new direction at once would turn much further than this in a single
    // picture.
    EXPECT_LT(fastest, 10) << "degrees between two pictures";
    EXPECT_LT(deepest, 0.16f) << "of his tail, too";
}

TEST(BodyShown, WhoIsFarAwayByTheTimeHeGetsUpIsSeenThere) {
    Tests::StagedMatch match("Barrels");
    match.WaitForSpawn();
    match.CalmBots();
    match.Hold(Me, {1, 7});
    match.Face({30, 7});
    match.Player.Wait(1);
    match.KnockDown(Me, 2);
    match.Player.Wait(0.5);
    // Moves him about 15 metres while he lies, so the body has to rise far from where it fell.
    match.Hold(Me, {6, -7});
    // With the half second before, this is longer than the 2 seconds he is down.
    match.Player.Wait(3);
    const BaseEntityView& hero = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Me));
    // The bones are compared with the place of the hero, which would be far apart if the body had
    // stayed behind.
    EXPECT_LT(glm::distance(hero.RuntimeInfo()->MainBone->Position(), hero.Object().Position()), 1.5f);
}

TEST(BodyShown, WhoRunsAndLooksRoundAsSoonAsHeIsUpIsNeverSeenToJump) {
    Tests::StagedMatch match("Arena", Tests::Corona);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.Put(Me, {0, -12});
    player.Wait(1);
    match.KnockDown(Me, 0.5f);
    // As long as he is down, so the pictures below begin about when he gets up.
    player.Wait(0.5);
    auto hips = [&]() -> const SceneObject& {
        return *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Me))->RuntimeInfo()->MainBone;
    };
    Simulate::Press(KeyCode::W);
    glm::vec3 before = hips().Position();
    glm::quat turnBefore = hips().Rotation();
    float furthest = 0, fastest = 0;
    for (int frame = 0; frame < 120; frame++) {
        // Turns the view by 8 degrees a picture. The remainder keeps the angle within half a turn
        // either way: picture 30 gives 240, which becomes -120.
        match.Facade().InputProvider.ResetRotation(std::remainder(8.f * static_cast<float>(frame), 360.f));
        player.Frames();
        const glm::vec3 place = hips().Position();
        const glm::quat turn = hips().Rotation();
        furthest = std::max(furthest, glm::distance(std::exchange(before, place), place));
        fastest = std::max(fastest, Math::Angle(std::exchange(turnBefore, turn), turn));
    }
    // The key is simulated for the whole program and must not stay down for the next test.
    Simulate::Release(KeyCode::W);
    EXPECT_LT(furthest, 0.3f) << "metres between two pictures";
    // Well above the 8 degrees of the view, but far below the half turn of a body that flips.
    EXPECT_LT(fastest, 45) << "degrees between two pictures";
}

TEST(BodyShown, WhoIsToGetUpInTheAirHitsTheFloorFirst) {
    constexpr int magpie = 3108;
    Tests::StagedMatch match("Arena", magpie);
    match.WaitForSpawn();
    match.Put(Me, {0, -9});
    match.Player.Wait(1);
    match.KnockDown(Me, 1);
    match.Player.Wait(0.1f);
    // Thrown up so hard that his second on the ground is over while he is still in the air.
    match.Blow(Me, {0, 14, 0});
    const auto& floors = *match.Hero().Object().Scene()->Top.FindInTree<LevelDressing>();
    auto hips = [&]() -> const SceneObject& {
        return *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Me))->RuntimeInfo()->MainBone;
    };
    // The height of the hips over the floor. The search begins a little above them, in case they
    // lie close to it, and without a floor the height is counted from 0.
    auto height = [&] {
        const glm::vec3 place = hips().Position();
        return place.y - floors.FloorBelow(place + 0.3f * Math::Up).value_or(0);
    };
    // The three waits have to come true in this order: up in the air, down on the floor, then on
    // his feet.
    match.Player.WaitUntil([&] { return height() > 2; }, "the air", 2);
    match.Player.WaitUntil([&] { return height() < 0.45f; }, "the floor", 3);
    // If he had been set upright in the air, he would arrive at the floor standing.
    EXPECT_LT((hips().Rotation() * Math::Up).y, 0.5f) << "as he lies";
    match.Player.WaitUntil([&] { return height() > 0.7f && (hips().Rotation() * Math::Up).y > 0.9f; },
                           "his feet", 1);
}

TEST(BodyShown, WhoIsKnockedDownAgainInTheAirFallsOnAsLimp) {
    // Two speeds, so that the second fall finds him at different heights and in different motion.
    for (float speed : {8, 16}) { // upwards
        Tests::StagedMatch match("Arena", Tests::Corona);
        match.WaitForSpawn();
        match.Put(Me, {0, -9});
        match.Player.Wait(1);
        match.KnockDown(Me, 0.3f);
        match.Player.Wait(0.06f);
        match.Blow(Me, {0, speed, 0});
        // The first fall lasts 0.3 seconds, so its time is over when he is knocked down again.
        match.Player.Wait(0.8f);
        auto spread = [&] { // his arms, in metres
            const auto* body = match.Facade().CurrentTarget.GetTarget(match.HeroOf(Me))->RuntimeInfo();
            return glm::distance(body->TryGetTransform(SkeletonSlot::HandLeft)->Position(),
                                 body->TryGetTransform(SkeletonSlot::HandRight)->Position());
        };
        // The arms must be apart before the second blow, or the smallest spread below would say
        // nothing about it.
        EXPECT_GT(spread(), 1.1f) << "so far";
        match.KnockDown(Me, 1.5f);
        // More than arms can reach, so the first picture replaces it.
        float least = 10;
        for (int frame = 0; frame < 60; frame++, match.Player.Frames())
            least = std::min(least, spread());
        EXPECT_GT(least, 1.1f) << speed;
    }
}

TEST(BodyShown, WhoIsThrownIsSeenWithHisHeadUpAndAllHisLimbsApart) {
    using enum SkeletonSlot;
    // Three heroes, since each has a body of his own that may fold up differently.
    for (int hero : {Tests::Kestrel, Tests::Lynx, Tests::Wisp}) {
        Tests::StagedMatch match("Arena", hero);
        match.WaitForSpawn();
        match.Put(Me, {0, -9});
        match.Player.Wait(1);
        match.KnockDown(Me, 1.5f);
        match.Player.Wait(0.06f);
        match.Blow(Me, {3, 9, 2});
        match.Player.Wait(0.1f);
        float nearest = 10, head = 10; // metres in the picture
        for (int frame = 0; frame < 45; frame++, match.Player.Frames()) {
            const auto* body = match.Facade().CurrentTarget.GetTarget(match.HeroOf(Me))->RuntimeInfo();
            // Undoes the turn of the camera, so that x and y lie in the picture. Storing the
            // result as a vec2 drops the depth, and limbs that hide each other come out close
            // together.
            const glm::quat eye = glm::inverse(Camera::Main()->Object().Rotation());
            std::array<glm::vec2, 5> ends;
            for (int i = 0; i < 5; i++)
                ends[i] =
                    eye *
                    (body->TryGetTransform(std::array{Head, HandLeft, HandRight, FootLeft, FootRight}[i])
                         ->Position() -
                     body->MainBone->Position());
            // The head is the first of the five ends, measured from the main bone: its y says how
            // far it is above the hips in the picture.
            head = std::min(head, ends[0].y);
            // Each pair of the five ends once, 10 in all.
            for (int i = 0; i < 5; i++)
                for (int j = 0; j < i; j++)
                    nearest = std::min(nearest, glm::distance(ends[i], ends[j]));
        }
        EXPECT_GT(nearest, 0.3f) << hero;
        EXPECT_GT(head, 0.2f) << hero;
    }
}

TEST(BodyShown, WhoRunsBackUnderFireHasHisHeadAboveHisBackInThePicture) {
    Tests::StagedMatch match("Arena", Tests::Kestrel);
    match.WaitForSpawn();
    match.Put(Me, {0, 0});
    // He faces the middle of the far side, so S makes him run backwards.
    match.Face({0, 10});
    match.Player.Wait(1);
    Simulate::Press(KeyCode::S);
    float least = 10; // metres
    for (int frame = 0; frame < 60; frame++, match.Player.Frames()) {
        // Hits in pictures 0, 20 and 40, so that he flinches again and again as he runs.
        if (frame % 20 == 0) match.Hurt(match.HeroOf(Me), Tests::Enemy, 250);
        const CharacterRuntimeInfo& body = *match.Hero().RuntimeInfo();
        const glm::vec3 back =
            body.TryGetTransform(SkeletonSlot::Head)->Position() - body.MainBone->Position();
        // Measured along the upright of the picture and not of the world: a head bent towards the
        // camera or away from it can look sunk though it is high up.
        least = std::min(least, (glm::inverse(Camera::Main()->Object().Rotation()) * back).y);
    }
    Simulate::Release(KeyCode::S);
    EXPECT_GT(least, 0.38f);
}

TEST(BodyShown, BulwarkGetsUpOnHisHammer) {
    constexpr int bulwark = 3102;
    Tests::StagedMatch match("Arena", bulwark);
    match.WaitForSpawn();
    match.Put(Me, {0, -12});
    match.Player.Wait(1);
    match.KnockDown(Me, 1.5f);
    match.Player.Wait(1.5f);
    auto body = [&] { return match.Facade().CurrentTarget.GetTarget(match.HeroOf(Me))->RuntimeInfo(); };
    // Taken where he lies and used for the whole rise, during which he stays about there.
    const float floor = *match.Hero().Object().Scene()->Top.FindInTree<LevelDressing>()->FloorBelow(
        body()->MainBone->Position());
    // Far from any hammer, so the first picture can't count as one in which it rests. Otherwise
    // the whole height of the chest would be added, as chestBefore is still 0.
    glm::vec3 before(100);
    float chestBefore = 0, pressed = 0; // metres
    for (int frame = 0; frame < 75; frame++, match.Player.Frames()) {
        const SceneObject& item = *body()->TryGetTransform(SkeletonSlot::ItemRight);
        const glm::vec3 hammer = item.FindInTree<WeaponViewSettings>()->BulletStartPoint->Position();
        const float chest = body()->TryGetTransform(SkeletonSlot::Chest)->Position().y;
        // The hammer rests if it moved less than 2 centimetres since the last picture and is near
        // the floor. Only then does the rise of the chest count, and a chest that sinks adds
        // nothing.
        if (glm::distance(hammer, before) < 0.02f && hammer.y - floor < 0.35f)
            pressed += std::max(chest - chestBefore, 0.f);
        before = hammer;
        chestBefore = chest;
    }
    EXPECT_GT(pressed, 0.1f) << "by which his chest rises while its head stays on the floor";
}

TEST(BodyShown, WhoIsKnockedOutLiesWithHisWeaponOnTheFloor) {
    constexpr int bulwark = 3102;
    Tests::StagedMatch match("Arena", bulwark);
    match.WaitForSpawn();
    match.Put(Me, {-4, -1}); // the top of the stage is level
    match.Player.Wait(0.5);
    match.Kill(Me, Tests::Enemy);
    match.Player.Wait(1);

    const BaseEntityView& hero = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Me));
    const CharacterRuntimeInfo& body = *hero.RuntimeInfo();
    const auto& weapon = *body.TryGetTransform(SkeletonSlot::ItemRight)->FindInTree<WeaponViewSettings>();
    const glm::mat4 place = weapon.Renderer->Object().WorldMatrix();
    float lowest = INFINITY;
    // The shape itself is measured and not the place of its object, which may be anywhere within
    // the weapon.
    for (const MeshVertex& vertex : weapon.Renderer->Model->Triangles().Vertices)
        lowest = std::min(lowest, (place * glm::vec4(vertex.Position, 1)).y);
    const float floor =
        *hero.Object().Scene()->Top.FindInTree<LevelDressing>()->FloorBelow(body.MainBone->Position());
    // Within 5 centimetres either way: the weapon neither hangs in the air nor sinks into the
    // floor.
    EXPECT_NEAR(lowest, floor, 0.05f);
}

TEST(BodyShown, WhomAnAbilityTearsAwayGathersWayFirst) {
    constexpr int magpie = 3108;
    Tests::StagedMatch match("Arena", magpie);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.Put(Me, {0, -8});
    match.Face({0, 0});
    player.Wait(1);

    const SceneObject& hips = *match.Hero().RuntimeInfo()->TryGetTransform(SkeletonSlot::Pelvis);
    const glm::vec3 start = hips.Position();
    player.Hit(KeyCode::E);
    glm::vec3 before = hips.Position(), moved{0};
    float hardest = 0;
    for (int frame = 0; frame < 20; frame++) {
        player.Frames();
        // The way of this picture, from the last place to the present one.
        const glm::vec3 now = hips.Position() - std::exchange(before, hips.Position());
        // Compares that way with the one before, so it measures how suddenly the speed changes.
        // Ways of 0, 0.1 and 0.3 give changes of 0.1 and 0.2.
        hardest = std::max(hardest, glm::distance(now, std::exchange(moved, now)));
    }
    // He must really have been carried off, or a hero who stands still would pass the next check.
    EXPECT_GT(glm::distance(hips.Position(), start), 2);
    EXPECT_LT(hardest, 0.25f);
}

TEST(BodyShown, ShoesAreOnTheFeetWhateverAbilitiesHangOnABody) {
    Tests::StagedMatch match("Arena", Tests::Shrike);
    match.WaitForSpawn();
    int shoes = 0;
    // The heroes of the whole match are looked at, not just the player's own.
    for (int player = 0; player < 6; player++) {
        const CharacterRuntimeInfo& body =
            *match.Facade().CurrentTarget.GetTarget(match.HeroOf(player))->RuntimeInfo();
        for (const Ref<Renderer>& renderer : body.MainRenderers()) {
            const auto* shapes = dynamic_cast<const MeshRenderer*>(renderer.Get());
            // Renderers of other kinds have no model with bones to compare.
            if (!shapes) continue;
            // The matrices come in the order of the bones of the model, so one index serves both.
            const std::vector<glm::mat4> bones = renderer->Place({}).Bones;
            for (std::size_t i = 0; i < bones.size(); i++) {
                if (shapes->Model->Bones()[i].Name != "FootRight") continue;
                const glm::vec3 foot = body.TryGetTransform(SkeletonSlot::FootRight)->Position();
                // The fourth column of a matrix is its place. The bone the shoe hangs on must be
                // where the foot of the body is.
                EXPECT_LT(glm::distance(glm::vec3(bones[i][3]), foot), 0.01f) << shapes->Model->Path;
                shoes++;
            }
        }
    }
    // One right foot for each of the six; without this the test could pass with nothing compared.
    EXPECT_EQ(shoes, 6);
}

TEST(BodyShown, AJetBurnsAndCarriesItsHeroUntilHeLandsAndHidesHisSoles) {
    Tests::StagedMatch match("Arena", Tests::Shrike);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.Put(Me, {-10, 0});
    match.Face({0, 0});
    player.Wait(1);

    const CharacterRuntimeInfo& body = *match.Hero().RuntimeInfo();
    const SceneObject& place = match.Hero().Object();
    // Counts a jet only while it emits, wherever it hangs on the hero.
    auto burns = [&] {
        return std::ranges::any_of(match.Hero().Object().FindAllInTree<ParticleSystem>(), [](auto* system) {
            return system->Object().Name == "Jet" && system->IsEmitting();
        });
    };
    const float floor = place.Position().y;
    float highest = 0, soles = 0, lean = 0, before = 0;
    int unlit = 0;
    EXPECT_FALSE(burns());
    Simulate::Press(KeyCode::W);
    player.Hit(KeyCode::E);
    for (int frame = 0; frame < 90; frame++) {
        player.Frames();
        const float height = place.Position().y - floor;
        highest = std::max(highest, height);
        // In the air means above 1 metre and still rising or falling, so standing on something
        // high doesn't count. The height before is replaced only above 1 metre, since the first
        // condition is tested first.
        const bool isInAir = height > 1 && std::abs(height - std::exchange(before, height)) > 0.05f;
        unlit += isInAir && !burns();
        // He starts at x = -10 and flies towards the middle, so leaning that way gives the hips'
        // up axis a positive x.
        lean = std::max(lean, (body.TryGetTransform(SkeletonSlot::Pelvis)->Rotation() * Math::Up).x);
        for (SkeletonSlot slot : {SkeletonSlot::FootLeft, SkeletonSlot::FootRight}) {
            const SceneObject& foot = *body.TryGetTransform(slot);
            const glm::vec3 toEye = Camera::Main()->Object().Position() - foot.Position();
            // The cosine between the way the sole points and the way to the camera: 1 would show
            // the sole in full, 0 from the side.
            soles = std::max(soles, glm::dot(foot.Rotation() * glm::vec3(0, -1, 0), glm::normalize(toEye)));
        }
    }
    Simulate::Release(KeyCode::W);
    // Time to land, so that the jet has to be out by the next check.
    player.Wait(1);
    EXPECT_FALSE(burns());
    EXPECT_LT(unlit, 6) << "pictures: the floor catches him softly";
    EXPECT_GT(highest, 2);
    EXPECT_GT(lean, 0.5f) << "towards the middle, where he flies";
    EXPECT_LT(soles, 0.3f) << "towards the eye";
}

TEST(BodyShown, WhoIsTooFastToBeHitIsSeenAllTheWayAndStaysInTheMiddle) {
    Tests::StagedMatch match("Arena", Tests::Lynx);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.Put(Me, {-10, 0});
    match.Face({0, 0});
    player.Wait(1);

    // He is recognized by his material, whichever renderer shows him while the ability lasts.
    const Material* skin = match.Hero().RuntimeInfo()->MainRenderers().at(0)->SharedMaterial();
    auto place = [&]() -> std::optional<glm::vec3> {
        for (const Renderer* body : MainStage().Renderers.All())
            if (body->SharedMaterial() == skin && body->IsVisible()) return body->WorldBounds().Center();
        // Nothing visible with that material means he can't be seen, which the loop below doesn't
        // allow.
        return {};
    };
    // The height in the picture, as a share of it and not in metres.
    auto height = [](const glm::vec3& place) { return Camera::Main()->WorldToViewportPoint(place).y; };
    const glm::vec3 start = place().value();
    const float usual = height(start);
    glm::vec3 before = start;
    player.Hit(KeyCode::Q);
    for (int frame = 0; frame < 20; frame++) {
        player.Frames();
        const std::optional<glm::vec3> now = place();
        ASSERT_TRUE(now) << "in picture " << frame;
        // Longer steps than in the other tests are allowed, as he is meant to be fast, but not a
        // single leap to the end.
        EXPECT_LT(glm::distance(*now, std::exchange(before, *now)), 2.5f) << "in picture " << frame;
        // The camera has to keep up with him: he stays within a tenth of his usual height in the
        // picture.
        EXPECT_NEAR(height(*now), usual, 0.1f) << "in picture " << frame;
    }
    // Shows that the ability carried him; without it the checks above would be easy to pass.
    EXPECT_GT(glm::distance(before, start), 5);
}

} // namespace
