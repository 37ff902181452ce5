/*
 * Fills a tab with technical commands: reloading, window size, memory, dialogs, notifications and
 * analytics. Short handlers stand in the tab itself, and longer jobs are helpers that get the
 * container. The client facade and the GUI service are resolved while the tab is built, most
 * others only when their command runs, so a missing one of those shows up only then.
 */
#include <malloc.h>

#include <fmt/chrono.h>

#include "client/gui/error_dialog.h"
#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "client/services/analytics/local_notification_service.h"
#include "devtools/cheats/cheat_ids.h"
#include "devtools/cheats/cheat_tabs.h"
#include "devtools/cheats/command_lines.h"
#include "devtools/cheats/id_lists.h"
#include "engine/core/log.h"
#include "engine/window/display.h"
#include "foundation/plugins/provider_factory.h"
#include "foundation/settings/about_settings.h"
#include "foundation/settings/settings_container.h"
#include "network/match/match_service.h"
#include "network/social/social_service.h"
#include "presentation/lobby/dialogs/performing_operation_dialog.h"
#include "presentation/transitions/scenarios.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr glm::ivec2 SmallestWindow{320, 240}, LargestWindow{7680, 4320};

// Clamping alters a size that is out of range on either axis, so a difference means refusal: 100
// by 240 becomes 320 by 240, and is logged as an error instead of being corrected. The limits
// themselves are accepted.
void SetResolution(DependencyManager& services, glm::ivec2 size) {
    if (size != glm::clamp(size, SmallestWindow, LargestWindow))
        return Log::Error("A window can't be {0} by {1}", size.x, size.y);
    if (auto* display = services.TryResolve<Display>())
        display->Resize(size);
    else
        MainScreen().SetSize(size);
    // Comes after the resize, so that what is loaded again meets the new size.
    services.Resolve<IReloader>().Reload();
}

Task<bool> SwitchToNewProfile(DependencyManager& services) {
    auto& client = services.Resolve<Meta::ClientMetaFacade>();
    // Made from default data, so the scenario is offered a fresh profile. It lives in this
    // coroutine's frame, which is why the choice is awaited here: the state stays valid until the
    // scenario ends.
    const Meta::OtherState other = client.GetOtherState(Meta::ClientMetaFacade::CreateDefaultData().Document);
    Task<bool> choice =
        SwitchProfileScenario(services, other, services.Resolve<SocialService>().CurrentPlatform());
    co_return co_await choice;
}

void SendTestRecord(DependencyManager& services) {
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    // Counts ticks of 100 nanoseconds since 1970, ten million to the second. Below, the quotient
    // gives the date and time and the remainder the seven digits after the point: 15,000,000 ticks
    // become 1970-01-01T00:00:01.5000000Z. Padding matters, since a remainder of 42 must read
    // 0000042.
    const std::int64_t now =
        std::chrono::duration_cast<Ticks>(std::chrono::system_clock::now().time_since_epoch()).count();
    services.Resolve<ProviderFactory>().CreateSingle<ISenderProvider>().Send(
        {{"sessionId", "test_session"},
         {"matchId", "test_match"},
         {"ver", AboutSettings::Load().Version},
         {"timestamp",
          fmt::format("{0:%FT%T}.{1:07}Z", fmt::gmtime(now / Ticks::period::den), now % Ticks::period::den)},
         {"platform", "Editor"},
         {"os", "Windows"}});
}

} // namespace

OperationList TechnicalCheats(DependencyManager& services) {
    auto& client = services.Resolve<Meta::ClientMetaFacade>();
    auto& gui = services.Resolve<GuiService>();
    const Meta::CommandsTech& commands = client.CommandsTech();

    OperationList tab;
    META_TECH_COMMANDS(ADD_COMMAND_LINE)
    tab.Add("Reload", [&] { services.Resolve<IReloader>().Reload(); });
    tab.Add("SetResolution", {{"x"}, {"y"}}, [&](int x, int y) { SetResolution(services, {x, y}); });
    tab.Add("ClearResources", [&] {
        gui.ClearCache(); // assets are shared for good; the views that wait in pools are what can go
        // Follows the clearing, so that the memory just freed can go back to the system as well.
        malloc_trim(0);
    });
    tab.Add("CloseAll", [&] { services.Tasks.Start(gui.Logic().CloseAll(false, true)); });
    tab.Add("StartLevel1",
            [&] { services.Resolve<MatchService>().StartTrainingMatch(HardCodeIds::FirstLevelId); });

    tab.Add("ShowErrorDialog", {{"errorReason"}}, [&](ErrorReason reason) {
        auto dialog = gui.Get<ErrorDialogModel>();
        // Set before the dialog is shown, so that it opens with the chosen reason.
        dialog.Model().Reason = reason;
        dialog.Show();
    });
    tab.Add("ShowPerformingOperationDialog", [&] { gui.Get<PerformingOperationDialogModel>().Show(); });
    tab.Add("ShowSwitchProfileDialog",
            [&] { services.Resolve<TransitionService>().ExecuteAsync(SwitchToNewProfile(services)); });

    // The ids on offer are asked for while the tab is built, not when the command runs.
    tab.Add("ForceScheduleNotification",
            {{"id", IdLists(client).All(EntityType::LocalNotification)}, {"timeSeconds"}},
            [&](int id, int seconds) {
                services.Resolve<LocalNotificationService>().ForceScheduleNotification(id, seconds);
            });
    tab.Add("TestEvent", [] {
        AnalyticEvent event(AnalyticEventType::TestClient);
        AnalyticHandler::Send(event.AddParam(AnalyticDynamicParamInt::Value, 200));
    });
    tab.Add("TestLogServer", [&] { SendTestRecord(services); });
    return tab;
}

} // namespace Quarvel
