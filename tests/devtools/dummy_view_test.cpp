#include <gtest/gtest.h>

#include "engine/scenes/assets.h"
#include "foundation/plugins/providers.h"
#include "tests/support/player.h"

TEST(DummyView, TheDeveloperAnswersWithAClick) {
    Tests::Player player;
    std::optional<bool> answer;
    Engine::Instantiate(*Engine::Ref(Engine::Assets::Load<Engine::SceneObject>("Debug/DummyAdvertising")))
        .Find<Quarvel::IDummyView>()
        ->Init("Has it been watched?", [&](bool isYes) { answer = isYes; });
    player.WaitForText("Has it been watched?");
    player.Click("DummyAdvertising/Yes");
    EXPECT_EQ(answer, true);
}
