/*
 * Checks which log lines pass the settings, how they are worded, and where errors go. Settings and
 * controllers are set globally through LogHandler and ErrorHandler, while the fixture's storage
 * collects the lines that reach the engine log. Tests install what they need, log through the
 * module utilities and compare the collected lines. The fixture puts the global handlers back
 * afterwards.
 */
#include <thread>

#include <gmock/gmock.h>

#include "engine/json/json.h"
#include "foundation/logging/handler_controller.h"
#include "foundation/logging/handler_settings.h"
#include "foundation/logging/lazy_log_storage.h"
#include "foundation/logging/module_logs.h"

using namespace Quarvel;
using Engine::Log::Kind;
using testing::ElementsAre;
using testing::Pair;

namespace {

struct Logging : testing::Test {
    LazyLogStorage Storage;

    ~Logging() override {
        // These outlive the fixture, so leaving them set would change the results of the next
        // test.
        LogHandler::SetController(nullptr);
        LogHandler::SetSettings(HandlerSettings());
        ErrorHandler::Init(nullptr);
    }
    std::vector<std::pair<Kind, std::string>> Lines() const {
        std::vector<std::pair<Kind, std::string>> lines;
        for (auto& line : Storage.GetMessages())
            lines.emplace_back(line.Type, line.Text);
        return lines;
    }
};

HandlerSettings Settings(std::string_view json) {
    return Engine::Json::Read<HandlerSettings>(json);
}

} // namespace

TEST_F(Logging, ACategoryDecidesBeforeTheDefaults) {
    using enum LogPriority;
    // Without settings Auth stays silent even for warnings.
    EXPECT_FALSE(LogHandler::IsEnable("Auth", Warning));
    EXPECT_TRUE(LogHandler::IsEnable("", Trace));

    // Levels are bit masks: 1 for Trace, 2 for Info, 4 for Warning, so 6 is Info and Warning. The
    // second Auth entry replaces the first, and its 9 leaves only Trace. Quiet's 8 holds none of
    // the three, and it doesn't fall back to the defaults.
    LogHandler::SetSettings(
        Settings(R"({"_defaultTypes":6,"_types":[{"Type":"Auth","Level":6},{"Type":"Auth","Level":9},
                                        {"Type":"Quiet","Level":8}]})"));
    std::tuple<const char*, LogPriority, bool> cases[] = {
        {"Auth", Trace, true},   {"Auth", Info, false},  {"Auth", Warning, false},
        {"Quiet", Trace, false}, {"Quiet", Info, false}, {"Quiet", Warning, false},
        {"Other", Trace, false}, {"Other", Info, true},  {"Other", Warning, true}};
    for (auto [type, priority, expected] : cases)
        EXPECT_EQ(LogHandler::IsEnable(type, priority), expected) << type << Engine::EnumText(priority);

    struct InfoOnly : ILogSettings {
        std::map<std::string, PrioritySwitches, std::less<>> LogTypes() const override {
            // Only Info is decided for Auth. Other priorities fall back to the defaults, and
            // Trace, which is in neither, is off.
            return {{"Auth", {{Info, false}}}};
        }
        PrioritySwitches LogDefaultTypes() const override { return {{Info, true}, {Warning, true}}; }
    };
    LogHandler::SetSettings(InfoOnly());
    EXPECT_FALSE(LogHandler::IsEnable("Auth", Info));
    EXPECT_TRUE(LogHandler::IsEnable("Auth", Warning));
    EXPECT_FALSE(LogHandler::IsEnable("Auth", Trace));
}

TEST_F(Logging, LinesOfTheSimpleAndOfTheInstalledController) {
    LogHandler::SetSettings(Settings(R"({"_defaultTypes":7})"));
    ClientHandlerUtility::Info("x", ClientLogType::Auth);
    // A category without a name shows its number, and the placeholder in the text stays as
    // written.
    ClientHandlerUtility::Warning("{0}", ClientLogType(7));
    LogHandler::SetController(std::make_shared<HandlerController>());
    RealtimeHandlerUtility::Trace("x");
    RealtimeHandlerUtility::Warning("y");
    // The first two lines come from the simple controller, which marks Info; the installed one
    // writes the category alone. Trace and Info are both plain lines.
    EXPECT_THAT(Lines(),
                ElementsAre(Pair(Kind::Plain, "[Info] [Auth]: x"), Pair(Kind::Warning, "[7]: {0}"),
                            Pair(Kind::Plain, "[Realtime]: x"), Pair(Kind::Warning, "[Realtime]: y")));
}

TEST_F(Logging, CodedErrorsReachTheDialogAndExceptionsDont) {
    // No controller is set yet, so the error goes to the log with all its details.
    ErrorHandler::HandleError(ErrorHandler::Create("early", -5, "SimpleError", ""), "MatchService");

    auto controller = std::make_shared<HandlerController>();
    std::vector<ErrorReason> shown;
    ErrorHandler::Init(controller);
    // Logged as Unknown, but not kept for the dialog that is bound afterwards.
    SharedHandlerUtility::Error("no dialog yet");
    auto bound = controller->BindErrorController([&](ErrorReason reason) { shown.push_back(reason); });
    ClientHandlerUtility::Error("m", ErrorReason::MatchConnectionFailed, ClientLogType::MatchService);
    // Only the low 32 bits of the code survive as the reason: 2^32 + 77 becomes 77, which has no
    // name and is logged as a number.
    ErrorHandler::HandleError({.Code = (1ll << 32) + 77, .Message = "m"}, "Auth");
    ClientHandlerUtility::Error(std::runtime_error("thrown"), ClientLogType::Auth);

    EXPECT_THAT(Lines(),
                ElementsAre(Pair(Kind::Error,
                                 "Error code = -5, name = SimpleError, message = early, stackTrace = \n"),
                            Pair(Kind::Error, "[Default]: (Unknown) no dialog yet"),
                            Pair(Kind::Error, "[MatchService]: (MatchConnectionFailed) m"),
                            Pair(Kind::Error, "[Auth]: (77) m"),
                            Pair(Kind::Exception, "std.runtime_error: thrown")));
    EXPECT_THAT(shown, ElementsAre(ErrorReason::MatchConnectionFailed, ErrorReason(77)));
    // Without a given stack trace Create takes one itself; the early error passed its own.
    EXPECT_NE(ErrorHandler::Create("m").StackTrace, "");
}

TEST_F(Logging, EarlyLinesOfAllThreadsAreKept) {
    Engine::Log::SetTerminal(false);
    {
        // The threads join at the end of this block, so all 4 * 200 lines are written before
        // Dispose.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; i++)
            threads.emplace_back([] {
                for (int line = 0; line < 200; line++)
                    Engine::Log::Plain("{0}", line);
            });
    }
    Engine::Log::SetTerminal(true);
    // Ends the collecting but keeps the messages, so the line after it isn't counted.
    Storage.Dispose();
    Engine::Log::Plain("too late");
    EXPECT_EQ(Storage.GetMessages().size(), 800u);
}
