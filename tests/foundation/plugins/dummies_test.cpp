/*
 * Runs the dummy providers through the shared fixture: a test fills in Settings, builds one
 * provider with Only, and moves time on with Pass. Answers come back through callbacks, or through
 * the static slot of TestQuestion when the provider asks a question on screen. What the dummies
 * write is read back from the temporary folder after the factory has been reset, so that the last
 * rows and lines are in the files.
 */
#include "engine/scenes/assets.h"
#include "tests/foundation/plugins/plugins_fixture.h"

namespace Quarvel {
namespace {

using namespace testing;
using Dummies = PluginsTest;

struct TestQuestion : Engine::SceneComponent, IDummyView {
    void Init(const std::string& text, std::function<void(bool)> callback) override {
        // The slot is static because the provider creates the view itself and the test has no
        // pointer to it. A new question overwrites the one before.
        Open = {text, callback};
    }
    static inline std::pair<std::string, std::function<void(bool)>> Open;
};
REGISTER_CONTENT(TestQuestion);

TEST_F(Dummies, SignInAnswersFromItsSettingsAfterItsDelay) {
    Settings.Dummy.Social.LoginDelay = 500;
    Settings.Dummy.Social.AllAuth = {{"t", "u", true, PluginType::Apple},
                                     {"t", "u", false, PluginType::Engine}};
    std::string answer;
    auto keep = [&](auto user, auto error) { answer = user ? user->Id + user->AuthToken : error->Message; };
    // The delay is in milliseconds: after 0.25 s nothing has come, after 0.75 s the answer is the
    // id "u" followed by the token "t".
    Only<ISocialProvider>(PluginType::Apple, true).Login(keep, false);
    Pass(0.25);
    EXPECT_EQ(answer, "");
    Pass(0.5);
    EXPECT_EQ(answer, "ut");
    Only<ISocialProvider>(PluginType::Engine, true).Login(keep, false);
    EXPECT_EQ(answer, "Emulate error logic Plugin = Engine");
}

TEST_F(Dummies, AdvertsAskTheDeveloperOneAfterTheOther) {
    Folder.Write("Question.json", R"({"Name": "Question", "TestQuestion": {}})");
    Settings.Dummy.Advertising = {{}, Folder.Path / "Question", true, true};
    auto& adverts = Only<IAdvertisingProvider>(PluginType::Engine, true);
    std::string heard;
    auto loaded = adverts.OnFinishLoad.Subscribe([&](const std::string& id) { heard += id + " loaded, "; });
    auto failed =
        adverts.OnError.Subscribe([&](const std::string& id, const IError&) { heard += id + " failed, "; });
    // The slot is emptied before the callback runs, since the callback may open the next question,
    // and clearing afterwards would lose it.
    auto answer = [](bool isYes) { std::exchange(TestQuestion::Open, {}).second(isYes); };
    adverts.InitItems({"a", "b", "c"});
    Pass(0.25);
    EXPECT_EQ(TestQuestion::Open.first, "Загрузить рекламу id = a");
    // No frame passes between the answers, so each one has to open the next question at once; an
    // empty slot would throw here.
    for (bool isYes : {true, false, true})
        answer(isYes);

    auto item = adverts.GetReward("a");
    item->SetGetReward(
        [&](const std::string& type, double amount) { heard += fmt::format("{} {} ", amount, type); });
    for (bool isYes : {false, true}) {
        item->Show([&](bool isWatched) { heard += isWatched ? "watched" : "closed, "; });
        answer(isYes);
    }
    Pass(0.25);
    EXPECT_EQ(heard, "a loaded, b failed, c loaded, closed, 10 test_type watched");
}

TEST_F(Dummies, EventsAreSummedIntoRowsInTheEditorAndNoneIsLostAtTheEnd) {
    Settings.Dummy.Analytic = {{}, "Tables", true, false, "M", {"P", "B", "T"}, PluginType::Amazon};
    auto& provider = Only<IAnalyticProvider>(PluginType::Amazon, true);
    provider.SendEvent("e", {{"M", "K"}, {"P", 2}, {"T", "old"}});
    provider.SendEvent("e", {{"M", "K"}, {"P", 3}, {"T", "new"}});
    // Without the property "M" this event gets no row, so its 100 appears in no sum. The two
    // before it share "K": 2 + 3 gives 5, and the later "T" wins.
    provider.SendEvent("e", {{"P", 100}});
    Pass(1.25);
    provider.SendEvent("e", {{"M", "L"}, {"P", 1}});
    // The row for "L" has had no time to be written, so destroying the provider must write it.
    Factory.reset();

    std::string all;
    for (const auto& [name, text] : Folder.Files("Tables"))
        all += text;
    EXPECT_EQ(all, "K;5;new\nL;1\n");
}

TEST_F(Dummies, TheSenderKeepsItsLastLinesAndDeletesOnlyItsOldestFile) {
    Settings.Dummy.Sender = {{}, "Logs", 1};
    for (const char* name :
         {"notes.txt", "session_2019_12_31.txt", "session_2020_01_01.txt", "session_2020_01_02.txt"})
        Folder.Write(std::string("Logs/") + name, "");
    auto& sender = Only<ISenderProvider>(PluginType::Amazon, true);
    sender.Send({{"message", "one"}});
    Pass(1.25);
    // A record without "message" leaves no line in the file.
    sender.Send({{"other", "x"}});
    sender.Send({{"message", "two"}});
    Factory.reset();

    EXPECT_THAT(Folder.Files("Logs"),
                ElementsAre(Key("notes.txt"), Key("session_2020_01_01.txt"), Key("session_2020_01_02.txt"),
                            Pair(MatchesRegex("session_[0-9]{4}(_[0-9]{2}){5}.txt"), "one\ntwo\n")));
}

} // namespace
} // namespace Quarvel
