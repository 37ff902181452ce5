// What the sheet of a match says of each ability in a few words is read at a glance, on one line.
#include <gtest/gtest.h>

#include <fstream>
#include <regex>

#include "engine/core/event.h"
#include "engine/ui/label.h"
#include "tests/support/player.h"

namespace {

using namespace Engine;

TEST(AbilityLinesTest, EachStandsOnOneLine) {
    Tests::Player player;
    const std::string card = R"({"Template": "Views/Hud/AbilityLine"})";
    player.Make(R"({"Canvas": {}, "Children": [{"Template": "Views/Hud/Info", "Children": [
        {"Name": "./Panel/Content/Abilities", "Children": [)" +
                card + "," + card + "," + card + "," + card + "]}]}]}");
    auto& label = player.Find<Ui::Label>("Abilities/Ability/About");

    const std::regex entry(R"re("Ability/.*"Line": "([^"]*)")re");
    std::ifstream entities("content/Entities/Abilities.json");
    int checked = 0;
    for (std::string line; std::getline(entities, line);) {
        std::smatch words;
        if (!std::regex_search(line, words, entry)) continue;
        label.SetText(words[1]);
        player.Frames(2);
        EXPECT_EQ(label.LetterBox(0).Min.y, label.LetterBox(label.LetterCount() - 1).Min.y) << words[1];
        checked++;
    }
    EXPECT_GT(checked, 30);
}

} // namespace
