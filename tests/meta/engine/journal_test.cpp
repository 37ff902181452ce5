/*
 * Exercises the change journal, the nested log and the comparison of two lists of changes. The
 * fixture's changes append their key to Applied or Undone when they run, so the order of the calls
 * can be read from two strings. Changes are collected between PreCommand and ApplyAndClear, and an
 * applier may itself open a further command.
 */
#include <gmock/gmock.h>

#include "engine/core/base64.h"
#include "meta/engine/change_storage.h"
#include "meta/engine/validation.h"
#include "tests/support/recording_meta_log.h"

using namespace Quarvel;
using namespace Quarvel::Meta;
using namespace testing;

namespace {

struct Journal : Test {
    void Add(bool save, const std::string& key, const std::string& value) {
        Changes.AddChange(
            save, {"value", "set", {key}, {{value}}}, [=, this] { Applied += key; },
            [=, this] { Undone += key; });
    }

    RecordingMetaLog Listener;
    Logger Log{Listener};
    LogicData Data;
    ChangeStorage Changes{Data, Log};
    std::string Applied, Undone;
};

} // namespace

TEST_F(Journal, OnlySavedChangesAreHashed) {
    Changes.PreCommand();
    Add(false, "a", "1");
    EXPECT_TRUE(Changes.HasChanges());
    // The unsaved change counts for HasChanges and for the result, but the hash stays that of an
    // empty journal. The two saved changes below then alter it.
    EXPECT_EQ(Engine::ToBase64(Changes.GetHashChanges()), "47DEQpj8HBSa+/TImW+5JCeuQeRkm5NMpJWZG3hSuFU=");

    Changes.AddChange(true, {"value", "set", {"player_state", "name"}, {{"\"Ann\""}}}, nullptr, nullptr);
    Changes.AddChange(true, {"value", "set", {"search_name"}, {{"\"ann\""}}}, nullptr, nullptr);
    EXPECT_EQ(Engine::ToBase64(Changes.GetHashChanges()), "s5r424F1Sg0FfmYPNIdKRRVAYKa5nkuyksUwwxwPxR4=");
    EXPECT_EQ(Changes.GetResultChange().size(), 3u);
}

TEST_F(Journal, AChangeOutsideACommandIsRefusedButCanBeTakenBack) {
    Add(true, "a", "1");
    Add(true, "b", "2");
    EXPECT_FALSE(Changes.HasChanges());
    EXPECT_THAT(Listener.Lines, Contains("add change = [a]:[value]:[set]:[1] no progressCommand"));
    // Changes refused for want of a command are still undone, last one first, which gives "ba".
    // Nothing is left for ApplyAndClear to apply.
    Changes.BackState();
    Changes.ApplyAndClear();
    EXPECT_EQ(Undone, "ba");
    EXPECT_EQ(Applied, "");
}

TEST_F(Journal, ACommandOfAnObserverIsShownAfterTheOneThatItObserves) {
    Changes.PreCommand();
    Changes.AddChange(
        true, {}, [] { throw std::runtime_error("boom"); }, nullptr);
    // Runs while the outer command is being applied. The journal must already look empty then, so
    // that a new command can be opened; its change waits until "outer," has been applied, though
    // that one comes later in the queue. The exception thrown before it is logged and stops none
    // of this.
    auto observer = [&] {
        EXPECT_FALSE(Changes.HasChanges());
        Changes.PreCommand();
        Add(true, "inner", "1");
        Changes.ApplyAndClear();
    };
    Changes.AddChange(true, {}, observer, nullptr);
    Add(true, "outer,", "1");
    Changes.AddServerChange();
    Changes.ApplyAndClear();
    EXPECT_EQ(Applied, "outer,inner");
    EXPECT_THAT(Listener.Lines, ElementsAre(StartsWith("Error apply change boom")));
}

TEST_F(Journal, BatchesHoldAppliersBackUntilTheyAreCalled) {
    Changes.PreCommand();
    Changes.SetMode(ApplyMode::Manual);
    Add(true, "a", "1");
    auto first = Changes.Batch([] { return "first"; });
    Add(true, "b", "1");
    auto second = Changes.Batch([] { return "second"; });
    Add(true, "c", "1");
    Changes.AddServerChange();
    // Batch takes what was added since the last one, so "a" and "b" wait for their callers and
    // only "c" is applied here. second() then applies "b" once; its repeat just logs index 1,
    // counted from zero. Clearing drops "a", which leaves first() nothing to do.
    EXPECT_TRUE(Changes.ApplyAndClear());
    EXPECT_FALSE(Changes.ApplyAndClear());
    EXPECT_FALSE(Changes.IsManual());
    EXPECT_THAT(Listener.Errors, ElementsAre(HasSubstr("Apply Mode need Auto")));

    second();
    second();
    EXPECT_THAT(Log.CurrentMessage(), HasSubstr("Calling an already applied change index = 1"));
    Changes.ClearAllNoApplyChanges();
    first();
    EXPECT_EQ(Applied, "cb");
    EXPECT_THAT(Listener.Lines, ElementsAre("No apply batch description first"));
}

TEST_F(Journal, TheLogNestsItsLinesInTheInnermostBlock) {
    Listener.Level = LogLogicType::Trace;
    {
        // Plus opens a nested block after its line and Minus closes it with "end" before its own.
        // The empty text uses up no number: A is 0, the block 1, B 2, "end" 3 and D 4. Text that
        // is added after WriteLog goes away with the block.
        Logger::Block block(Log, LogActionType::Command, "label");
        Log.WriteLog();
        Log.Trace([] { return "A"; }, TraceSymbol::Plus);
        Log.Info([] { return "B"; });
        Log.Trace([] { return ""; });
        Log.Trace([] { return "D"; }, TraceSymbol::Minus);
        Log.WriteLog();
        Log.Info([] { return "dropped with its block"; });
    }
    Log.WriteLog();
    EXPECT_THAT(Listener.Blocks, ElementsAre("label{\n  \"0\":\"A\",\n  \"1\": {\n    \"2\":\"B\",\n"
                                             "    \"3\":\"end\"\n  },\n  \"4\":\"D\",\n\nend\n}"));

    // Skips just the next write, so "written" gets through.
    Log.SkipWriteChanges();
    for (std::string change : {"skipped", "written"})
        Log.WriteChanges([&] { return std::vector{change}; });
    EXPECT_THAT(Listener.Changes, ElementsAre("written"));

    Listener.Level = LogLogicType::None;
    // With the level at None the text is never built, otherwise this would throw.
    Log.Info([]() -> std::string { throw std::logic_error("nobody wants this text"); });
    Log.Error("unheard", "Test");
    EXPECT_FALSE(Log.HasError());
}

TEST(ErrorChanges, AreComparedUpToWhereTheyMeetAgain) {
    using Lines = std::vector<std::string>;
    // Client lines get a plus, server lines a minus. The output ends at the first common line
    // after a difference: in the first case that is B, so C and D are not listed.
    for (const auto& [client, server, expected] : std::vector<std::tuple<Lines, Lines, std::string>>{
             {{"A", "X", "B", "C"}, {"A", "Y", "B", "D"}, "A\n+X\n-Y\nB"},
             {{"A", "X"}, {"A", "Y"}, "A\n+X\n-Y"},
             {{"A"}, {"A", "Y", "Z"}, "A\n-Y\n-Z"},
             {{"A", "B"}, {"A", "B"}, "A\nB"}})
        EXPECT_THAT(ErrorChangesResult(client, server).ToString(), EndsWith("changes: -\n" + expected));
}
