/*
 * Checks that analytic events sent while no system is installed wait and are handed over in order
 * once one is, and that an event's sources are also written as parameters. The waiting events
 * belong to AnalyticHandler as a whole, so what one step leaves behind reaches the next. Recorder
 * plays the system and can be told to refuse a type.
 */
#include <gmock/gmock.h>

#include "engine/json/json.h"
#include "foundation/analytics/analytic_event.h"

using namespace Quarvel;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

struct Recorder : IAnalyticSystem {
    void SendEvent(const AnalyticEvent& event) override {
        if (event.Type == Refused) throw std::runtime_error("refused");
        Events.push_back(event);
    }
    std::vector<AnalyticEventType> Take() {
        std::vector<AnalyticEventType> types;
        for (const AnalyticEvent& event : std::exchange(Events, {}))
            types.push_back(event.Type);
        return types;
    }

    std::vector<AnalyticEvent> Events;
    std::optional<AnalyticEventType> Refused;
};

} // namespace

TEST(Analytics, EventsWaitForTheirSystem) {
    using enum AnalyticEventType;
    Recorder first, second;
    AnalyticEvent start(MatchStart);
    AnalyticHandler::Send(start);
    AnalyticHandler::Send(AnalyticEvent(MatchFinish));
    start.AddParam(AnalyticDynamicParamInt::Level, 3).AddParam(AnalyticDynamicParamInt::Level, 4);

    first.Refused = MatchFinish;
    // The refusal comes out of SetAnalyticSystem after MatchStart was delivered. Such a failure
    // takes nothing from the waiting events, so second gets both of them below.
    EXPECT_THROW((void)AnalyticHandler::SetAnalyticSystem(first), std::runtime_error);
    EXPECT_THAT(first.Take(), ElementsAre(MatchStart));

    // Declared after the recorders, so it is destroyed before them. Resetting it takes the system
    // out, and events wait again.
    auto installed = AnalyticHandler::SetAnalyticSystem(second);
    ASSERT_EQ(second.Events.size(), 2u);
    EXPECT_THAT(second.Events[0].Lists->ParamsInt,
                ElementsAre(Pair(AnalyticDynamicParamInt::Level, 3), Pair(AnalyticDynamicParamInt::Level, 4)))
        << "copies share what is added";
    EXPECT_THAT(second.Take(), ElementsAre(MatchStart, MatchFinish));

    AnalyticHandler::Send(AnalyticEvent(Click));
    installed = AnalyticHandler::SetAnalyticSystem(second);
    EXPECT_THAT(second.Take(), ElementsAre(Click));
    EXPECT_THAT(first.Take(), IsEmpty());

    installed.reset();
    AnalyticHandler::Send(AnalyticEvent(Expense));
    AnalyticHandler::DropWaiting();
    AnalyticHandler::Send(AnalyticEvent(Income));
    installed = AnalyticHandler::SetAnalyticSystem(first);
    EXPECT_THAT(first.Take(), ElementsAre(Income));
    EXPECT_THAT(second.Take(), IsEmpty());
}

TEST(Analytics, TheFirstFourSourcesAreParametersToo) {
    AnalyticEvent event(AnalyticEventType::Income);
    // With Match in front these make six sources. 17 goes to ParamsEntity as Source2, which is why
    // 102 is absent below, and the empty one is written as 103 without a type. 5 and 6 come after
    // the fourth and are looked for in SourcesConcat.
    event.AddSources(AnalyticSource::Match, {17, {}, "road", 5, 6});
    std::vector<std::pair<int, std::string>> written;
    for (const auto& [key, value] : event.Lists->ParamsObject)
        written.emplace_back(int(key), value.Type ? Engine::Json::Write(*value.Type, value.Value.get()) : "");
    EXPECT_THAT(written, ElementsAre(Pair(101, "\"match\""), Pair(103, ""), Pair(104, "\"road\"")));
    EXPECT_THAT(event.Lists->ParamsEntity, ElementsAre(Pair(AnalyticDynamicParamEntity::Source2, 17)));
    ASSERT_EQ(event.Lists->SourcesConcat.size(), 6u);
    EXPECT_EQ(*event.Lists->SourcesConcat[5].As<int>(), 6);
}
