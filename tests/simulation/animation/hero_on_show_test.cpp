// The packaged hero outside a match, where the engine's animator moves him.
#include <gtest/gtest.h>

#include "simulation/animation/character_info.h"
#include "tests/support/player.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

TEST(HeroOnShow, RaisesAHandInVictoryWithoutAJerkAndComesToRest) {
    Tests::Player player;
    auto& hero = *player.Make(R"({"Template": "Animation/HeroModel"})").Find<QuarvelCharacterInfo>();
    hero.Init(CharacterStateType::Meta);
    const Engine::SceneObject& hand = *hero.RuntimeInfo()->TryGetTransform(SkeletonSlot::HandRight);
    // Lets him settle, since the height read next is the measure for the rise and for the return.
    player.Wait(0.5);
    float resting = hand.Position().y, highest = resting, widestStep = 0;

    hero.SetState(AnimationState::VictoryPose, 0);
    for (int frame = 0; frame < 60; frame++) {
        // Copied, because hand refers to the live object and moves with the next frame.
        glm::vec3 before = hand.Position();
        player.Frames();
        widestStep = std::max(widestStep, glm::distance(before, hand.Position()));
        highest = std::max(highest, hand.Position().y);
    }
    EXPECT_GT(highest, resting + 0.5f);
    EXPECT_LT(widestStep, 0.3f);

    hero.SetState(AnimationState::Intro);
    // Intro has to end in Idle by itself. The half second after that leaves time for the hand to
    // come down, as the state's name may change before the pose has settled.
    player.WaitUntil([&] { return hero.Animator->CurrentState() == "Idle"; });
    player.Wait(0.5);
    EXPECT_NEAR(hand.Position().y, resting, 0.1f);
}
