/*
 * Runs edits on journalled lists, maps and values of a state record and compares the journal text,
 * the record's JSON and often the JSON after a rollback. Side places a record in a ChangeStorage,
 * fills it from a document and opens a command; the edits that follow are what the tests look at.
 * List and map edits sit in a table that is replayed for client, server and emulated copy, while
 * the later tests use the full StateData for observers, migration and written values.
 */
#include <fmt/format.h>
#include <gmock/gmock.h>

#include "meta/engine/change_storage.h"
#include "meta/state/state_data.h"
#include "tests/support/recording_meta_log.h"

using namespace Quarvel;
using namespace Quarvel::Meta;
using namespace testing;

namespace {

struct Sample : StateRecord {
    StateList<int> Numbers;
    StateList<CounterState> Rows;
    StateMap<int> Seeds;
    StateMap<CounterState> Counters;
    StateMap<std::string, std::string> Texts;
    StateMap<bool, QuestType> Flags;
    STATE_FIELDS(Sample, Numbers, Rows, Seeds, Counters, Texts, Flags);
};

// The record is filled before it belongs to a journal, so its value travels inside the insert or
// set entry, as {"value":7} for Counter(7). Counter(0) holds the default and is written {}.
std::shared_ptr<CounterState> Counter(int value) {
    auto counter = std::make_shared<CounterState>();
    counter->Value.Set(value);
    return counter;
}

template<class State>
struct Side {
    // The document goes in before PreCommand opens the command, which keeps the starting content
    // out of the expected journals.
    explicit Side(std::string_view document, LogicData data = {}) : Data(data) {
        StateRecords::InitState(State::DescribeRecord(), &Record, Place(Journal));
        Load(document);
        Journal.PreCommand();
    }
    // Parses into a separate State first, so a document that fails to parse throws before Record
    // is touched.
    void Load(std::string_view document) {
        State read;
        Engine::Json::Read(document, Engine::TypeOf<State>, &read);
        StateRecords::Load(State::DescribeRecord(), &Record, &read);
    }
    std::string Changes() { return fmt::to_string(fmt::join(ToStrings(Journal.GetResultChange()), " ")); }

    // The declaration order matters: Log refers to Listener, Journal refers to Data and Log, and
    // Record is placed in Journal, so each is built after what it uses and destroyed before it.
    RecordingMetaLog Listener;
    Logger Log{Listener};
    LogicData Data;
    ChangeStorage Journal{Data, Log};
    State Record;
};

// Before is also the expected text after the rollback, so it must be spelled exactly as Compact
// prints it, key order included.
struct Operation {
    std::string Before;
    std::function<void(Sample&)> Run;
    std::string Journal, After;
};

// Integer lists are journalled whole, record lists by index. Adding to an absent collection of
// records or to an absent map first journals it as empty. Setting a seed to the value it has adds
// no entry, yet setting a number does. Rows are removed by identity: a fresh Counter(0) gives
// index -1 though an equal row exists. A row keeps the path it came with, so after an insert at 0
// the old first row still writes rows.0.value. A new map key takes the place of a removed one: 3,1
// without 3 and with 9 prints 9,1.
const std::vector<Operation> Operations = {
    {"{}", [](Sample& s) { s.Numbers.Add(5); }, "[numbers]:[value]:[set]:[[5]]", R"({"numbers":[5]})"},
    {R"({"numbers":[5,3]})", [](Sample& s) { s.Numbers.Add(5), s.Numbers.Remove(5); },
     "[numbers]:[value]:[set]:[[5,3,5]] [numbers]:[value]:[set]:[[3,5]]", R"({"numbers":[3,5]})"},
    {R"({"numbers":[4]})", [](Sample& s) { s.Numbers.Insert(0, 2), s.Numbers.Set(1, 4), s.Numbers.Clear(); },
     "[numbers]:[value]:[set]:[[2,4]] [numbers]:[value]:[set]:[[2,4]] [numbers]:[value]:[set]:[[]]",
     R"({"numbers":[]})"},
    {"{}", [](Sample& s) { s.Numbers.Remove(9); }, "[numbers]:[value]:[set]:[[]]", "{}"},
    {"{}", [](Sample& s) { s.Numbers.Clear(), s.Rows.Clear(), s.Seeds.Clear(), s.Counters.Clear(); }, "",
     "{}"},

    {"{}", [](Sample& s) { s.Rows.Add(Counter(7)), s.Rows.Items()[0]->Value.Set(8); },
     R"([rows]:[value]:[set]:[[]] [rows]:[array]:[insert]:[0, {"value":7}] [rows.0.value]:[value]:[set]:[8])",
     R"({"rows":[{"value":8}]})"},
    {R"({"rows":[{"value":1}]})",
     [](Sample& s) { s.Rows.Insert(0, Counter(0)), s.Rows.Items()[1]->Value.Set(2); },
     "[rows]:[array]:[insert]:[0, {}] [rows.0.value]:[value]:[set]:[2]", R"({"rows":[{},{"value":2}]})"},
    {R"({"rows":[{}]})", [](Sample& s) { s.Rows.Remove(Counter(0)), s.Rows.Remove(s.Rows.Items()[0]); },
     "[rows]:[array]:[remove]:[-1] [rows]:[array]:[remove]:[0]", R"({"rows":[]})"},
    {R"({"rows":[{}]})", [](Sample& s) { s.Rows.Set(0, Counter(3)), s.Rows.Clear(); },
     R"([rows]:[array]:[set]:[0, {"value":3}] [rows]:[array]:[clear]:[])", R"({"rows":[]})"},

    {"{}", [](Sample& s) { s.Seeds.Set(4, 10), s.Seeds.Set(5, 0), s.Seeds.Set(5, 0), s.Seeds.Set(4, 1); },
     "[seeds]:[value]:[set]:[{}] [seeds]:[map]:[set]:[4, 10] [seeds]:[map]:[set]:[5, 0] "
     "[seeds]:[map]:[set]:[4, 1]",
     R"({"seeds":{"4":1,"5":0}})"},
    {R"({"seeds":{"3":1,"1":1}})", [](Sample& s) { s.Seeds.Remove(3), s.Seeds.Set(9, 2); },
     "[seeds]:[map]:[remove]:[3] [seeds]:[map]:[set]:[9, 2]", R"({"seeds":{"9":2,"1":1}})"},
    {R"({"seeds":{"3":1,"1":1}})", [](Sample& s) { s.Seeds.Clear(), s.Seeds.Set(-1, 2); },
     "[seeds]:[map]:[clear]:[] [seeds]:[value]:[set]:[{}] [seeds]:[map]:[set]:[-1, 2]",
     R"({"seeds":{"-1":2}})"},
    {"{}", [](Sample& s) { s.Texts.Set("", "x"), s.Flags.Set(QuestType::Weekly, false); },
     R"([texts]:[value]:[set]:[{}] [texts]:[map]:[set]:["", "x"] [flags]:[value]:[set]:[{}] )"
     "[flags]:[map]:[set]:[2, false]",
     R"({"texts":{"":"x"},"flags":{"2":false}})"},

    {"{}", [](Sample& s) { s.Counters.Ensure(12).Value.Set(7); },
     "[counters]:[value]:[set]:[{}] [counters]:[map]:[set]:[12, {}] [counters.12.value]:[value]:[set]:[7]",
     R"({"counters":{"12":{"value":7}}})"},
    {R"({"counters":{"1":{"value":1}}})",
     [](Sample& s) { s.Counters.Set(1, Counter(1)), s.Counters.Remove(2); },
     R"([counters]:[map]:[set]:[1, {"value":1}] [counters]:[map]:[remove]:[2])",
     R"({"counters":{"1":{"value":1}}})"},
    {"{}", [](Sample& s) { s.Counters.Remove(7); },
     "[counters]:[value]:[set]:[{}] [counters]:[map]:[remove]:[7]", R"({"counters":{}})"},
};

} // namespace

TEST(StateCollections, JournalTheSameOnBothSidesAndCanBeTakenBack) {
    for (const Operation& operation : Operations) {
        // One expected journal serves both values of IsServer, so an entry that differed between
        // the sides would fail here.
        for (bool isServer : {false, true}) {
            Side<Sample> side(operation.Before, {.IsServer = isServer});
            operation.Run(side.Record);
            EXPECT_EQ(side.Changes(), operation.Journal);
            EXPECT_EQ(Compact(side.Record), operation.After) << operation.Journal;
            // Rolling back has to restore the order of the keys as well: with 3 removed and 9
            // added, the map must print 3 before 1 again.
            side.Journal.BackState();
            EXPECT_EQ(Compact(side.Record), operation.Before) << operation.Journal;
        }
    }
}

TEST(StateCollections, AScratchCopyJournalsNothingAndCanBeTakenBack) {
    for (const Operation& operation : Operations) {
        Side<Sample> twin(operation.Before, {.IsEmulate = true});
        operation.Run(twin.Record);
        // An emulated storage reports no changes although the edits ran, but it must still
        // remember how to undo them for BackState.
        EXPECT_FALSE(twin.Journal.HasChanges());
        twin.Journal.BackState();
        EXPECT_EQ(Compact(twin.Record), operation.Before) << operation.Journal;
    }
}

TEST(StateCollections, AScratchCopyKeepsWhatItMirrors) {
    Side<Sample> client(R"({"numbers":[5],"rows":[{"value":1}],"counters":{"1":{}}})");
    Side<Sample> scratch("{}", {.IsEmulate = true});
    // The twin lives in the scratch journal and mirrors the client's record. Its own seed 1 and
    // counter 3 must be gone after BackState, while what the client changed in the meantime must
    // be there.
    auto twin = StateRecords::Emulate(client.Record, Place(scratch.Journal));

    twin->Seeds.Set(1, 1);
    twin->Counters.Ensure(3);
    client.Record.Numbers.Add(4);
    client.Record.Rows.Add(Counter(2));
    client.Record.Rows.Remove(client.Record.Rows.Items()[0]);
    client.Record.Counters.At(1).Value.Set(6);
    client.Record.Counters.Ensure(2).Value.Set(7);
    scratch.Journal.BackState();
    EXPECT_EQ(Compact(*twin), Compact(client.Record));
    // The contents are equal but the records are separate objects, so an edit of the twin's
    // counter 2 cannot reach the client's.
    EXPECT_NE(twin->Counters.Find(2), client.Record.Counters.Find(2));
}

TEST(StateCollections, AMissingKeyOrPlaceThrowsAndChangesNothing) {
    Side<Sample> side(R"({"numbers":[1]})");
    EXPECT_THROW(side.Record.Numbers.Insert(2, 0), std::out_of_range);
    EXPECT_THROW(side.Record.Numbers.Set(-1, 0), std::out_of_range);
    EXPECT_THROW(side.Record.Counters.At(1), std::out_of_range);
    // The key 12a is no integer. The valid numbers come earlier in the same document, so finding
    // [1] afterwards shows that nothing was loaded halfway.
    EXPECT_THROW(side.Load(R"({"numbers":[2],"seeds":{"12a":1}})"), Engine::Json::Error);
    EXPECT_EQ(side.Changes(), "");
    EXPECT_EQ(Compact(side.Record), R"({"numbers":[1]})");

    // Spaces and a plus sign around an integer key are accepted and dropped, the largest int fits,
    // and a null record becomes an empty one. Numbers vanish because a load replaces the whole
    // content. The JSON keeps the order of the document, whereas OrderedKeys sorts.
    side.Load(R"({"seeds":{" 12 ":1,"+5":2,"2147483647":3},"counters":{"1":null}})");
    EXPECT_EQ(Compact(side.Record), R"({"seeds":{"12":1,"5":2,"2147483647":3},"counters":{"1":{}}})");
    EXPECT_THAT(side.Record.Seeds.OrderedKeys(), ElementsAre(5, 12, 2147483647));
}

TEST(StateDocument, ObserversHearOfAChangeAfterItsCommand) {
    Side<StateData> side("{}");
    auto& seeds = side.Record.TechnicalState.RandomSeeds;
    std::vector<std::optional<int>> heard;
    // Subscribing reports the current value at once, here nullopt for the missing key. The 10 is
    // heard only after ApplyAndClear, but the two loads report 11 and nullopt without one.
    auto watching = seeds.GetProperty(4).Subscribe([&](std::optional<int> seed) { heard.push_back(seed); });

    seeds.Set(4, 10);
    EXPECT_EQ(fmt::format("{:02x}", fmt::join(side.Journal.GetHashChanges(), "")),
              "1041acc25cfcf57b62dc4289bcbfe80bebd580902bde0cf10a1831cad30bea96");
    EXPECT_TRUE(seeds.Shown().empty());
    EXPECT_EQ(heard.size(), 1u);
    side.Journal.ApplyAndClear();
    EXPECT_EQ(seeds.Shown().At(4), 10);

    side.Load(R"({"random_seeds":{"4":11}})");
    side.Load("{}");
    EXPECT_THAT(heard, ElementsAre(std::nullopt, 10, 11, std::nullopt));
}

TEST(StateDocument, ARemovedRecordStillShowsItsLastChange) {
    // The key contains U+0441, a Cyrillic letter that looks like a Latin c; the path expected
    // below holds its UTF-8 bytes D1 81. An ASCII c in either place would no longer match.
    Side<StateData> side(R"({"quests_state":{"daily_\u0441ollection":{"101":{"id":101}}}})");
    auto& daily = side.Record.QuestsState->DailyCollection;
    // This pointer keeps the quest alive after Clear, so that its shown state can be read once the
    // changes are applied.
    auto quest = daily.GetProperty(101).Get();
    daily.At(101).State.Set(QuestState::Expired);
    daily.Clear();
    EXPECT_THAT(side.Changes(),
                StartsWith("[quests_state.daily_\xD1\x81ollection.101.state]:[value]:[set]:[3]"));
    side.Journal.ApplyAndClear();
    EXPECT_EQ(quest->State.Shown().Get(), QuestState::Expired);
    EXPECT_EQ(daily.GetProperty(101).Get(), nullptr);
}

TEST(StateDocument, MigrationAddsTheMissingSlicesInOrder) {
    Side<StateData> side(CreateDefaultData("abc"));
    EXPECT_THAT(side.Record.ToJson(),
                MatchesRegex(R"(\{"player_state":\{"name":"Player[0-9]{4}"\},"player_id":"abc",)"
                             R"("random_seeds":\{\},"server":\{"technical_server_state":\{\}\}\})"));
    // The second call must add nothing, or names would appear twice in the text below.
    side.Record.TryMigrate();
    side.Record.TryMigrate();
    std::string paths;
    // Cuts the six characters of "_state" off the first path segment and appends the value, so
    // cheat_state set to {} gives "cheat{}". The player slice is not among them because the
    // default data already has it.
    for (const ChangeData& change : side.Journal.GetResultChange())
        paths += change.Path.at(0).substr(0, change.Path[0].size() - 6) + change.Values.at(0).Text;
    EXPECT_EQ(paths, "cheat{}counters{}currencies{}friends{}heroes{}match{}quests{}roads{}ship{}shop{}"
                     "social_networks{}technical_server{}tutorial{}");
}

TEST(StateDocument, ValuesAreJournalledAsTheBackendExpects) {
    Side<StateData> side(R"({"ship_state":{"customize_items":{"5":{"id":5}}},"player_state":{}})");
    auto& active = side.Record.ShipState->CustomizeItems.At(5).Active;
    active.Set(nullptr);
    // The journal writes this value as {} despite its contents; ToJson does show them, leaving out
    // the zero in the position.
    active.Set(std::make_shared<ShipItemActiveData>(ShipItemActiveData{.RoomId = 2, .Position = {0, 3}}));
    side.Record.PlayerState->Name.Set("");
    // Setting null where there is null already adds no entry here: the expected text goes from the
    // name straight to the result object. The null for Active above is journalled.
    side.Record.LastMatchResult().Set(nullptr);
    side.Record.LastMatchResult().Set(std::make_shared<ResultData>());
    EXPECT_THAT(side.Changes(),
                StartsWith("[ship_state.customize_items.5.active]:[value]:[set]:[null] "
                           "[ship_state.customize_items.5.active]:[value]:[set]:[{}] "
                           "[player_state.name]:[value]:[set]:[\"\"] "
                           "[server.technical_server_state.last_match_result]:[value]:[set]:[{"));
    EXPECT_THAT(side.Record.ToJson(), HasSubstr(R"({"id":5,"active":{"room_id":2,"position":{"y":3}}})"));
}

TEST(StateDocument, ARecordsTextLeavesItsDefaultsOut) {
    // The empty rows are left out, though Compact would print them as []. A counter without a
    // value stays as {}, since its key still counts, and the numbers are written without brackets.
    Side<Sample> side(R"({"numbers":[1,2],"rows":[],"counters":{"4":{"value":5},"2":{}},"texts":{"a":"b"}})");
    EXPECT_EQ(StateRecords::ToString(side.Record),
              R"({"numbers" : 1,2,"counters" : {"4":{"value" : 5},"2":{}},"texts" : {"a":"b"}})");
}
