/*
 * Fills a tab with developer commands for trying out friends and squads by hand, plus a few timing
 * and math experiments. Services are resolved while the tab is built and the handlers keep
 * references to them, so the services and the scene object must outlive the tab. Most social
 * entries call the social service, while the two friend entries named "Receive" put a command
 * straight into the command processor.
 */
#include <fmt/ranges.h>

#include "devtools/cheats/cheat_tabs.h"
#include "devtools/cheats/experiments.h"
#include "engine/core/log.h"
#include "engine/random/random.h"
#include "meta/logic/client_meta_facade.h"
#include "network/social/social_service.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr const char* TestPlayer = "test";

// Holds only a reference to the users while the search is awaited, so they must live until it
// answers.
Task<> LogFoundPlayers(UsersLogic& users) {
    Signal<PlayerIds> search = users.FindPlayers("bot");
    PlayerIds found = co_await search;
    Log::Plain("FindPlayers : \n{0}", fmt::join(found, "\n"));
}

void LogFriends(SocialService& social) {
    std::vector<std::string> lines;
    for (const std::string& id : social.Friends().Collection().Peek()) {
        // A friend whose profile is still empty is listed by the bare id.
        const auto& profile = social.Users().GetPlayer(id).Profile.Peek();
        lines.push_back(profile ? id + " " + profile->ToString() : id);
    }
    Log::Plain("GetAllFriends : \n{0}", fmt::join(lines, "\n"));
}

} // namespace

OperationList PrototypeCheats(DependencyManager& services, SceneObject& object) {
    auto& social = services.Resolve<SocialService>();
    Meta::CommandFrame& processor = services.Resolve<Meta::ClientMetaFacade>().Processor();

    OperationList tab;
    tab.Add("FindPlayers", [&] { services.Tasks.Start(LogFoundPlayers(social.Users())); });
    tab.Add("GetAllFriends", [&] { LogFriends(social); });
    tab.Add("FriendSendRequestInvite", {{"id"}},
            [&](const std::string& id) { social.Friends().SendInvite(id); });
    tab.Add("FriendSendRequestInviteWithName", [&] { social.Friends().SendInvite(TestPlayer); });
    tab.Add("FriendSendResponseInvite", {{"success"}},
            [&](bool success) { social.Friends().RespondInvite(TestPlayer, success); });
    // The counter is shared by all copies of the handler, so the first press executes with 1 and
    // the next with 2.
    tab.Add("FriendReceiveRequestInvite", [&processor, count = std::make_shared<int>()] {
        processor.Execute(++*count, "ReceiveInviteRequest",
                          Meta::MakeArguments(std::to_string(Random::Range(1000, 10000))));
    });
    tab.Add("FriendReceiveResponseInvite", {{"success"}}, [&](bool success) {
        processor.Execute(1, "ReceiveInviteResponse", Meta::MakeArguments(std::string(TestPlayer), success));
    });

    tab.Add("SquadSendInviteRequest", [&] { social.Squad().SendInvite(TestPlayer); });
    tab.Add("SquadReceiveInviteResponse", {{"accept"}},
            [&](bool accept) { social.Squad().RespondInvite(TestPlayer, accept); });
    tab.Add("KickPlayer", {{"playerId"}}, [&](const std::string& id) { social.Squad().KickPlayer(id); });
    tab.Add("SquadLeave", [&] { social.Squad().Leave(); });

    // Both timing entries share one experiment, so the look-ups run on the object that took the
    // insertions. Capturing the pointer by value keeps it alive after this function returns.
    const auto lists = std::make_shared<TimeListExperiment>();
    tab.Add("TestMath", [&] { CompareLookRotations(object); });
    tab.Add("TestPerfomance1", [lists] { lists->TimeInsertions(); });
    tab.Add("TestPerfomance2", [lists] { lists->TimeLookUps(); });
    return tab;
}

} // namespace Quarvel
