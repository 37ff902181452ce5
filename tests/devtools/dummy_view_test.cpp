#include <gtest/gtest.h>

#include "devtools/controls/dummy_view.h"
#include "engine/scenes/assets.h"
#include "foundation/plugins/providers.h"
#include "tests/support/player.h"

TEST(DummyView, TheDeveloperAnswersWithAClick) {
    Tests::Player player;
    // Stays empty until the callback has run, so a click that does nothing cannot be taken for a
    // no.
    std::optional<bool> answer;
    Engine::Instantiate(*Engine::Ref(Engine::Assets::Load<Engine::SceneObject>("Debug/DummyAdvertising")))
        .Find<Quarvel::IDummyView>()
        ->Init("Has it been watched?", [&](bool isYes) { answer = isYes; });
    player.WaitForText("Has it been watched?");
    player.Click("DummyAdvertising/Yes");
    EXPECT_EQ(answer, true);
}

TEST(DummyView, EachOfSeveralAnswersHasItsKey) {
    Tests::Player player;
    std::string answer;
    Engine::Instantiate(*Engine::Ref(Engine::Assets::Load<Quarvel::DummyCustomView>("Debug/DummyChoice")))
        .Init("Which?", {{"Left", [&] { answer = "left"; }}, {"Right", [&] { answer = "right"; }}});
    // Clicks the second key, since a view that wired every key to the first answer would give
    // "left".
    player.WaitForText("Right");
    player.Click("DummyChoice/Right");
    EXPECT_EQ(answer, "right");
}
