// What the interface costs the processor, drawing aside: 500 controls, each a figure or a text on an object
// of its own, as 100 rows of a list.
#pragma once

#include "benchmarks/measure.h"
#include "engine/ui/interface.h"
#include "tests/support/player.h"

inline void MeasureInterface() {
    using namespace Engine;
    Tests::Player player;
    SceneObject& list =
        *player
             .Make(
                 R"({"Canvas": {}, "Children": [{"Name": "List", "Rect": "top 0 w 600 h fit", "Column": 4}]})")
             .FindChild("List");
    for (int i = 0; i < 100; i++) {
        player.Make(R"({"Image": "$Strip", "Row": {"Gap": 8, "Padding": [6]}, "Children": [
            {"Rect": "size 44", "Image": "$Disc"},
            {"Label": {"Style": "$Strong", "Text": "A hero's name"}},
            {"Rect": "grow 1", "Label": {"Style": "$Sentence", "Text": "Some words about the hero, which are too many for one line"}},
            {"Rect": "w 80 h 40", "Image": {"Style": "$Key $Mint"}}]})",
                    &list);
    }
    player.MoveTo({640, 360});
    player.Frames(3);
    Report("interface-still", Measure(20, 100, [&] { player.Frames(100); }) / 1e6, "ms");

    // Another width moves or resizes every one of them, and breaks the sentences anew.
    float width = 600;
    auto layOut = [&] {
        Ui::Rect::Of(list).SetSize(Ui::X, width = 1100 - width);
        Ui::MainInterface().Settle();
    };
    Report("interface-layout", Measure(100, 1, layOut) / 1e6, "ms");
}
