/*
 * Follows conditions from their registration to their answers, as windows, dialogue, controls and
 * scenes change. A condition is either asked once through Check or watched through a reactive
 * observer, whose refresh type names the kind of change it follows. The one test goes through the
 * four kinds in turn on the same services.
 */
#include "client/gui/interface_rules.h"
#include "engine/json/json.h"
#include "foundation/logging/handler_settings.h"
#include "tests/client/gui/gui_fixture.h"
#include "tests/log_lines.h"
#include "tests/support/meta_account.h"

using namespace Quarvel;

TEST_F(GuiTest, RulesFollowWindowsScenesDialogsAndControls) {
    Tests::MetaAccount account;
    Meta::MetaQueries& mechanics = account->Mechanics();
    SceneService scenes(Services, Settings, {});
    TransitionService transitions(Services);
    Meta::LogicObserverCreator reactive(*account.Client);
    // The results of both registrations are kept in locals, so that they last to the end of the
    // test.
    auto rules = RegisterInterfaceRules(mechanics, reactive, Gui->Logic(),
                                        Services.Resolve<BindElementsService>(), scenes, transitions);
    auto dialogs =
        mechanics.RegisterProvider(ConditionTemplate::ConditionDialogShown, DialogChecker(transitions));
    using Root = Design::Box<Design::ConditionRoot>;
    using enum ConditionTemplate;
    auto rootOf = [](Design::ConditionNode node, RefreshType type) {
        return Root(Design::ConditionRoot{std::move(node), {{0, {.Type = type}}}});
    };

    Root second = rootOf({.TemplateId = ConditionWindow, .WindowId = {2}}, RefreshType::Window);
    // The observers' lines looked for below are logged at this level. The setting is global, so
    // the defaults are put back once the lines have been read.
    LogHandler::SetSettings(
        Engine::Json::Read<HandlerSettings>(R"({"_types": [{"Type": "SharedModels", "Level": 1}]})"));
    LogLines lines;
    auto isNinth = reactive.GetReactiveCondition(second, {.Params = {7, 9}}, true);
    EXPECT_FALSE(isNinth->Get());
    // Drops what was logged while the observer was made, so that the lines found later come from
    // showing the window.
    lines.Take();
    EXPECT_TRUE(mechanics.Check(second, {.Params = {7, 0}}));
    Gui->Get<ScreenA>().Show();
    Wait(1);
    EXPECT_TRUE(isNinth->Get());
    EXPECT_THAT(lines.Texts, testing::IsSupersetOf({testing::HasSubstr("UpdateData ConditionWindowObserver"),
                                                    testing::HasSubstr("Update ConditionWindowObserver")}));
    LogHandler::SetSettings(HandlerSettings());
    // The parameters decide: with {7, 0} the condition held before a window was shown, with {7, 9}
    // it holds once ScreenA is up, and with none it fails even now.
    EXPECT_FALSE(mechanics.Check(second));

    Root quiet = rootOf({.TemplateId = ConditionDialogShown}, RefreshType::Dialog);
    auto isQuiet = reactive.GetReactiveCondition(quiet);
    EXPECT_TRUE(isQuiet->Get());
    transitions.ChangeWhere([](Whereabouts& where) { where.IsTalking = true; });
    // No frame passes in between: the observer has its new answer as soon as ChangeWhere returns.
    EXPECT_FALSE(isQuiet->Get());

    Root control = rootOf({.TemplateId = ConditionControl, .ControlId = {7}}, RefreshType::None);
    EXPECT_FALSE(mechanics.Check(control));
    Engine::SceneObject& shown = Show(R"({"Name": "A", "Template": "Gui/Kit/Sky", "ControlId": {"_id": 7}})");
    EXPECT_TRUE(mechanics.Check(control));
    // The control still exists but is inactive, and that is enough for the condition to fail.
    shown.SetActive(false);
    EXPECT_FALSE(mechanics.Check(control));

    const std::string there = "../../tests/client/gui/There";
    Root scene = rootOf({.TemplateId = ConditionScene, .SceneId = there}, RefreshType::Scene);
    auto isThere = reactive.GetReactiveCondition(scene);
    EXPECT_FALSE(isThere->Get());
    scenes.LoadScene(there);
    Frames(5);
    EXPECT_TRUE(isThere->Get());
}
