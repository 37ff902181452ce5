// What players call themselves is read whole wherever it stands beside others, in one size.
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "engine/ui/label.h"
#include "tests/support/player.h"

namespace {

using namespace Engine;

// Sets names of the full 16 letters in each place and counts the letters that remain after
// cutting.
TEST(PlayerNamesTest, ALongNameIsReadWhole) {
    // Place only names the case in a failure, Template is the scene to build and Label the path to
    // the text in it. Some scenes fix a width, because the part takes its room from its parent.
    const struct {
        const char *Place, *Template, *Label;
    } cases[] = {
        {"the statistics",
         R"({"Template": "Gui/MatchEnd/Team", "Children": [{"Name": "Rows", "Children": [{"Template": "Gui/MatchEnd/PlayerRow"}]}]})",
         "Who/Name"},
        {"the line-up", R"({"Template": "Gui/Loaders/LineUpCard"})", "Foot/Name"},
        {"the stands", R"({"Template": "Gui/MatchEnd/NameLabel"})", "Card/Name"},
        {"the friends", R"({"Template": "Gui/Friends/Friend", "Rect": "w 447"})", "Card/Name"},
        {"the squad", R"({"Template": "Gui/Friends/Member"})", "Card/Name"},
        {"the ship", R"({"Rect": "w 272 h 72", "Children": [{"Template": "Gui/Lobby/PlayerCard"}]})",
         "Card/Name"},
    };
    for (const auto& [place, parts, path] : cases) {
        Tests::Player player;
        // Doubled braces are literal ones for fmt; only {0} is replaced.
        player.Make(fmt::format(R"({{"Canvas": {{}}, "Children": [{0}]}})", parts));
        auto& label = player.Find<Ui::Label>(path);
        for (const std::string name : {"MagnificentMango", "WondrousWombat12", "CAPTAINTHUNDER12"}) {
            label.SetText(name);
            player.Frames(2);
            label.LetterBox(0); // cuts it
            EXPECT_EQ(label.LetterCount(), std::ssize(name)) << name << " in " << place;
        }
        // Sixteen of the widest letter can't fit, so here the label must cut. This also proves
        // that the counts above would notice a cut.
        label.SetText("WWWWWWWWWWWWWWWW");
        player.Frames(2);
        label.LetterBox(0);
        EXPECT_LT(label.LetterCount(), 16) << "it would lie over others in " << place;
    }
}

} // namespace
