// The kit's templates, and the pictures of them in build/pictures.
#include <fstream>
#include <sstream>

#include "client/view_components/input/field_component.h"
#include "client/view_components/input/slider_component.h"
#include "engine/scenes/assets.h"
#include "engine/ui/text_field.h"
#include "tests/client/view_components/kit_fixture.h"

using namespace Engine;
using namespace Quarvel;

namespace {

std::string Sheet(const std::string& name) {
    std::ostringstream text;
    text << std::ifstream("tests/client/view_components/" + name + ".json").rdbuf();
    return text.str();
}

TEST_F(KitTest, EveryTemplateLoadsAndTakesAPointer) {
    // The folder itself is the list of cases: a template added to it is covered with no change
    // here, and the trace names the file that failed.
    for (const auto& file : std::filesystem::directory_iterator(Assets::Root() / "Gui/Kit")) {
        if (file.path().extension() != ".json") continue;
        SCOPED_TRACE(file.path());
        SceneObject& root =
            Show(fmt::format(R"({{"Template": "Gui/Kit/{0}"}})", file.path().stem().string()));
        // A state that an element sets and its template lacks is an error line.
        ClickAt(root.Children().front()->Find<Ui::Rect>()->ScreenBox().Center());
        // Moving the pointer off the template makes it go through its leaving states as well as
        // those of the click.
        MoveTo({0, 0});
        // The roots of earlier passes stay in the scene, so each is hidden before the next
        // template is clicked.
        root.SetActive(false);
    }
}

TEST_F(KitTest, TheSheetShowsAllStates) {
    // An object called "Play=HoverOn" is put into that state.
    SceneObject& root = Show(Sheet("kit_sheet"));
    for (SceneObject* object : root.Tree(Inactive::Include)) {
        // In "Play=HoverOn" the mark is at 4, and the state is what follows it, "HoverOn". An
        // object with "=" in its name therefore needs a StateComponent.
        if (std::size_t mark = object->Name.find('='); mark != std::string::npos)
            object->Find<StateComponent>()->SetValue(object->Name.substr(mark + 1));
    }
    // The sliders get 70, 40 and 85 in tree order. The array ends there, so a fourth slider on the
    // sheet needs a fourth number.
    for (std::size_t i = 0; auto* slider : root.FindAllInTree<InputSliderComponent>())
        slider->Set(std::array{70, 40, 85}[i++]);
    Find<InputFieldComponent>("Typing").SetText("Пилот Marlo");
    Find<InputFieldComponent>("Named").SetText("Marlo");
    Find<InputFieldComponent>("Wrong=Error").SetText("M");
    Find<Ui::TextField>("Typing/Input").Focus();
    Wait(0.5);

    Engine::Picture picture = Picture("kit");
    // Reads one pixel, 45 to the right of the object's centre; the colour checks below hold only
    // while the face of the button reaches that far.
    auto face = [&](const std::string& key) {
        glm::ivec2 at = BoxOf(key).Center() + glm::vec2(45, 0);
        return picture.At(at.x, at.y);
    };
    EXPECT_GT(face("Play=HoverOn").B, face("Play").B + 0.1f);
    EXPECT_LT(face("Play=PressOn").G, face("Play").G);
    // Red close to blue stands for a greyed face.
    EXPECT_NEAR(face("Play=NonInteractable").R, face("Play=NonInteractable").B, 0.15f);
    // The pressed face must have sunk: its upper edge is more than 4 lower than that of the
    // resting button.
    EXPECT_GT(BoxOf("Play/Face").Max.y - BoxOf("Play=PressOn/Face").Max.y, 4);
}

TEST_F(KitTest, AScreenAndADialogEnterAndTheirKeysCloseTheirWindow) {
    Show(Sheet("kit_screen"));
    // Holds four screens of 1280 by 720. The loop fills (0, 720), (1280, 720) and (0, 0), and the
    // dialog below takes (1280, 0).
    Engine::Picture row({1280 * 2, 720 * 2});
    Find<StateComponent>("Screen").PlayState("Show");
    for (int i = 0; i < 3; i++) {
        // Two pictures are taken early in the entrance, at 0.07 and 0.14, and the third after a
        // further 0.5.
        Wait(i < 2 ? 0.07 : 0.5);
        row.Paste(Picture(), {i % 2 * 1280, (1 - i / 2) * 720});
    }
    Picture("kit_screen");
    Click("Back");
    // Noted also empties the diary, so the "close" expected at the end can only be that of the
    // dialog.
    EXPECT_EQ(Noted(), "close");

    SceneObject& dialog = *Find("Screen").FindChild("Dialog");
    dialog.SetActive(true);
    dialog.Find<StateComponent>()->PlayState("Show");
    Wait(0.3);
    row.Paste(Picture(), {1280, 0});
    row.SavePng("build/pictures/kit_motion.png");
    // While the dialog is up, the button of the screen behind it can't be clicked, and Click tells
    // so by throwing.
    EXPECT_THROW(Click("Back"), std::runtime_error);
    Click("Dialog/Close");
    EXPECT_EQ(Noted(), "close");
}

} // namespace
