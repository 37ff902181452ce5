#include <gmock/gmock.h>

#include "network/backend/tcp_connection_system.h"
#include "network/match/start_data_creator.h"
#include "tests/log_lines.h"
#include "tests/support/http_server.h"
#include "tests/support/lobby_client.h"
#include "tests/support/test_backend.h"

namespace {

using namespace Quarvel;
using testing::Test, testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
using Tests::HttpServer;
using Tests::TestBackend;

struct OnlinePlayer {
    explicit OnlinePlayer(int port) : Port(port) { Start(); }

    void Start() {
        Client.emplace(Phone, Connection.emplace("127.0.0.1", Port), Host).Start(0);
        Id = Client->Id();
    }
    void Quit() {
        Client.reset();
        Connection.reset();
    }
    Meta::ClientMetaFacade& Facade() { return Client->Game->Facade; }
    FriendsLogic& Friends() { return Client->Social.Friends(); }

    int Port;
    std::string Id;
    Tests::Device Phone;
    Tests::InstantHost Host{*Phone.Settings.MatchServer};
    std::optional<TcpConnectionSystem> Connection;
    std::optional<Tests::LobbyClient> Client;
};

struct OnlineLobby : Test {
    void ExpectAgreement(OnlinePlayer& player) {
        ASSERT_TRUE(HttpServer::RunUntil([&] { return player.Client->IsInStep(); }));
        EXPECT_EQ(Backend.Accounts.at(player.Id).Document, player.Facade().State().ToJson());
        EXPECT_EQ(Backend.Refusals, 0);
    }

    LogLines Log;
    TestBackend Backend{Tests::PackagedDesign().Data()};
    OnlinePlayer Ada{Backend.Port()};
};

TEST_F(OnlineLobby, TwoPlayersBecomeFriends) {
    OnlinePlayer ben(Backend.Port());
    Ada.Friends().SendInvite(ben.Id);
    ASSERT_TRUE(HttpServer::RunUntil([&] { return ben.Friends().GetInvite(Ada.Id) != nullptr; }));
    ben.Friends().RespondInvite(Ada.Id, true);
    ASSERT_TRUE(HttpServer::RunUntil([&] { return !Ada.Friends().Collection().Peek().empty(); }));
    EXPECT_THAT(Ada.Friends().Collection().Peek(), ElementsAre(ben.Id));
    EXPECT_THAT(ben.Friends().Collection().Peek(), ElementsAre(Ada.Id));
    ExpectAgreement(Ada);
    ExpectAgreement(ben);
}

TEST_F(OnlineLobby, AnInviteWaitsForWhoIsAway) {
    OnlinePlayer ben(Backend.Port());
    ExpectAgreement(ben);
    ben.Quit();
    Ada.Friends().SendInvite(ben.Id);
    ExpectAgreement(Ada);
    ben.Start();
    ASSERT_TRUE(HttpServer::RunUntil([&] { return ben.Friends().GetInvite(Ada.Id) != nullptr; }));
    ExpectAgreement(ben);
    EXPECT_THAT(Backend.Accounts.at(ben.Id).Waiting, IsEmpty());
}

TEST_F(OnlineLobby, ABackendThatFailsInsideABatchLosesAndDoublesNothing) {
    int currency = Tests::PackagedDesign().Data().CurrenciesStatic.CurrencyCollection.begin()->first;
    for (auto crash : {TestBackend::Crash::BeforeStoring, TestBackend::Crash::BeforeAnswering}) {
        ExpectAgreement(Ada);
        Backend.NextBatch = crash;
        Ada.Facade().CommandsCheat().AddCurrency(currency, 7);
        const auto& state = Ada.Client->Network.CurrentState();
        ASSERT_TRUE(HttpServer::RunUntil([&] { return state.Peek() != NetworkState::Authed; }));
        ASSERT_TRUE(HttpServer::RunUntil([&] { return state.Peek() == NetworkState::Authed; }, 0.001));
        Ada.Facade().CommandsCheat().AddCurrency(currency, 1);
        ExpectAgreement(Ada);
    }
}

TEST_F(OnlineLobby, WhoReturnsToAMatchThatIsNeverReadyDoesntWaitForEver) {
    StartData match = StartDataCreator().CreateData(*Ada.Phone.Settings.Meta, Ada.Facade());
    Backend.On<Protocol::CheckMatchmakingRequest>([json = Engine::Json::Write(match)](auto&, auto&) {
        return Protocol::CheckMatchmakingResponse{.State = Protocol::JsonState::PotentialMatchCreated,
                                                  .PotentialMatchCreated = {{json}}};
    });
    ExpectAgreement(Ada);
    Ada.Quit();
    Ada.Phone.Settings.MatchClient->ProgressTimeout = 1;
    Ada.Start();
    const auto& state = Ada.Client->Game->Matches.State();
    ASSERT_TRUE(HttpServer::RunUntil([&] { return state.Peek() == MatchmakingState::Active; }));
    Engine::Task<MatchAddress> waiting = Ada.Client->Game->Online.WaitCreateMatch();
    ASSERT_TRUE(HttpServer::RunUntil([&] { return waiting.Done(); }, 0.001));
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("No create match")));
}

} // namespace
