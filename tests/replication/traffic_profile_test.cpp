/*
 * Checks that the traffic profiler reports the bits of changed records once, even when a step is
 * split over several datagrams. The server calls the host back for each datagram; the host asks
 * for the debug package at that moment and collects what it gets, and the test adds up the
 * collected values.
 */
#include <gmock/gmock.h>

#include "foundation/contracts/result_data.h"
#include "replication/core/codecs.h"
#include "replication/core/network_logic_handler.h"

using namespace Quarvel;

namespace {

/// Asks as a host does: behind every datagram.
struct ProfilingHost : ILogicSyncListener {
    ProfilingHost() { Server.Init(*this); }

    void Send(int, Quarvel::Datagram) override {
        Datagrams++;
        if (auto package = Server.GetDebug()) Packages.push_back(*package);
    }
    void Finish(const ResultData&) override {}
    void GetReceive() override {}
    void ForceDisconnect(int) override {}

    // Declared before Server, whose initializer takes it.
    SharedMatchSettings Settings = [] {
        SharedMatchSettings settings;
        settings.PackageBits = settings.TimeBits = 24;
        settings.EnableTrafficProfiler = true;
        return settings;
    }();
    NetworkLogicHandler Server{Settings, {}};
    int Datagrams = 0;
    std::vector<DebugPackageInfo> Packages;
};

TEST(TrafficProfile, CountsEachRecordOnceHoweverManyDatagramsAStepTakes) {
    constexpr int entities = 500, recordBits = 7 + 1 + 2; // the type, whether there is a team, and which
    ProfilingHost host;
    LogicHandler& server = host.Server;
    server.Creator().Storage().BindPlayerId(0, 1000);
    server.Connect(0);
    server.Process().EndCycle();
    EXPECT_EQ(host.Datagrams, 1);
    EXPECT_TRUE(host.Packages.empty()) << "nothing has changed";

    for (int entity = 1; entity <= entities; entity++)
        server.Output().GetSync(entity).GetOutput<ITeamOutputComponent>().Set<"CurrentTeam">(Team::Team1);
    server.Process().EndCycle();
    // One datagram came from the first step, so more than 2 means that this step took at least
    // two.
    EXPECT_GT(host.Datagrams, 2);
    int bits = 0;
    for (const DebugPackageInfo& package : host.Packages)
        for (const DebugPackageInfo::Data& data : package.All)
            bits += data.Value;
    // 500 records of 10 bits make 5000; a package given out again behind the next datagram would
    // raise the sum.
    EXPECT_EQ(bits, entities * recordBits);
}

} // namespace
