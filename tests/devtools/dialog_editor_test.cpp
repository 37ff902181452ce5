/*
 * Walks through the dialog editor as a writer would, by clicks and typing alone, from an empty
 * dialog to its preview and deletion. The scene edits a temporary copy of the content, so the
 * files it writes can be read back and compared. Texts on the screen are checked along the way,
 * and three pictures record the menu, the slides and the preview.
 */
#include <gmock/gmock.h>

#include "devtools/dialog_editor/dialog_editor_root.h"
#include "engine/scenes/scene.h"
#include "tests/support/packaged_paths.h"
#include "tests/support/player.h"
#include "tests/support/temp_folder.h"

namespace Quarvel {
namespace {

using namespace testing;

TEST(DialogEditor, AWriterMakesOrdersAndPreviewsADialog) {
    Tests::TempFolder folder;
    Tests::CopyContentToEdit(folder.Path);
    Tests::Player player;
    // The folder is set before the first frame, so that the editor starts on the copy and not on
    // the packaged content.
    Engine::Scenes::Load("DialogEditor").Top.FindInTree<DialogEditorRoot>()->ContentFolder = folder.Path;
    player.Frames(3);
    player.Click("NewName");
    player.Type("Aha");
    player.Click("Create");
    player.Picture("dialog_editor_menu");
    player.Click("Dialog[0]/Open");
    player.Click("Preview");
    EXPECT_TRUE(player.SeesText("There is no slide"));

    const char* lines[] = {"Who is there?", "Go away.", "Only me."};
    for (int i = 0; i < 3; i++) {
        player.Click("Add");
        player.Find<InputFieldComponent>(fmt::format("Slide[{0}]/Text", i)).SetText(lines[i]);
    }
    player.Click("Slide[2]/Speaker/Key");
    player.Picture("dialog_editor_slides");
    // The third slide gets its speaker while it is still in third place. After moving up it has to
    // keep him and be numbered "2" in the saved file.
    player.Click("Option[2]");
    player.Click("Slide[2]/Up");
    EXPECT_THAT(
        folder.Files()["Entities/Dialogs.json"],
        HasSubstr(R"("Values": "Only me.", "Meta": {"dialog": "Aha", "replic": "2", "hero": "Lynx"})"));

    auto click = [&](const char* key) {
        player.Wait(0.6); // or it would be a double click on the key whose place it takes
        player.Click(key);
    };
    click("Preview");
    // A line stands after the name of its speaker: Delta says the first one, Lynx the second.
    EXPECT_THAT(player.Texts("Play/Sheet"), ElementsAre("Delta", "Who is there?", "Lynx"));
    click("Next");
    EXPECT_THAT(player.Texts("Play/Sheet"), ElementsAre("Delta", "Lynx", "Only me."));
    player.Picture("dialog_editor_preview");
    // The first step shows the last of the three slides and the second runs past it, where the key
    // Again appears.
    click("Next");
    click("Next");
    click("Again");
    EXPECT_TRUE(player.SeesText("Who is there?"));

    click("Back");
    click("Back");
    click("Dialog[0]/Delete");
    EXPECT_THAT(folder.Files()["Design/Dialog.jsonc"], Not(HasSubstr("Aha")));
}

} // namespace
} // namespace Quarvel
