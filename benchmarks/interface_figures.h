// What the interface costs the processor, drawing aside: 500 buttons of the kit with all that belongs to
// them, in 100 rows of a list.
#pragma once

#include "benchmarks/measure.h"
#include "client/elements/base_element.h"
#include "client/elements/bind_elements_service.h"
#include "client/services/content/content_service.h"
#include "client/services/locale/localization_service.h"
#include "engine/ui/interface.h"
#include "tests/support/player.h"

inline void MeasureInterface() {
    using namespace Engine;
    using namespace Quarvel;
    DependencyManager services;
    services.AddInjectObject<ILocalizationService>(services.Make<LocalizationService>());
    services.Make<ContentService>(services);
    services.Make<BindElementsService>();

    Tests::Player player;
    SceneObject& canvas = player.Make(
        R"({"Canvas": {}, "Children": [{"Name": "List", "Rect": "top 0 w 1000 h fit", "Column": 4}]})");
    SceneObject& list = *canvas.FindChild("List");
    // Some buttons fit their words and one grows, so a row's layout has to measure and then share
    // out what is left.
    for (int i = 0; i < 100; i++) {
        player.Make(R"({"Image": "$Strip", "Row": {"Gap": 8, "Padding": [6]}, "Children": [
            {"Template": "Gui/Kit/Button", "With": {"Words": "Play"}},
            {"Template": "Gui/Kit/Button", "With": {"Words": "A hero's name", "Tone": "$Mint"}, "Rect": "w fit"},
            {"Template": "Gui/Kit/Button", "With": {"Words": "Claim", "Glyph": "gift"}, "Rect": "grow 1"},
            {"Template": "Gui/Kit/IconButton", "With": {"Glyph": "cog"}},
            {"Template": "Gui/Kit/CloseButton"}]})",
                    &list);
    }
    // The rows have to exist by now, as the widgets are set up from the canvas down.
    services.SetInjectSceneObject(canvas);
    BaseWidgetUtility::InitWidgets(canvas);
    player.MoveTo({640, 360});
    // What the start sets off can settle first, so that the next figure is for an interface left
    // alone.
    player.Wait(1);
    Report("interface-still", Measure(20, 100, [&] { player.Frames(100); }) / 1e6, "ms");

    // Another width moves or resizes every one of them.
    float width = 1000;
    // The width goes from 1000 to 900 and back, so no call finds it as it was. Settling at once
    // puts the layout inside the measured time, without a frame around it.
    auto layOut = [&] {
        Ui::Rect::Of(list).SetSize(Ui::X, width = 1900 - width);
        Ui::MainInterface().Settle();
    };
    Report("interface-layout", Measure(100, 1, layOut) / 1e6, "ms");

    // The scene is unloaded and a frame passes while the services still exist, and only then are
    // they disposed of.
    Scenes::Unload(Scenes::Active());
    player.Frames();
    services.Dispose();
}
