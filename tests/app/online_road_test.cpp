// Two clients, a backend and a dedicated server, each a process of its own, and each killed in turn.
#include <csignal>

#include <gmock/gmock.h>

#include "engine/core/text_files.h"
#include "engine/json/json.h"
#include "engine/scenes/assets.h"
#include "tests/support/meta_account.h"
#include "tests/support/process.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_backend.h"

namespace {

namespace fs = std::filesystem;
using Tests::Process;

// Starts real programs, gives them orders as lines of text and reads their answers the same way.
// RemotePlayer wraps one client with a folder and a port, and OnlineRoad prepares the content and
// runs the backend. The backend has to be up before a player is made, since its port is known only
// then. Processes are killed and started anew on the same folders, and ExpectAgreement then
// compares what a client holds with what the backend has stored.
class RemotePlayer {
public:
    RemotePlayer(fs::path folder, std::string port) : _folder(std::move(folder)), _port(std::move(port)) {
        Start();
    }

    // A new process gets the same folder and port, so it starts from what the killed one left
    // behind.
    void Start() {
        Client.emplace(std::vector<std::string>{Process::Sibling("tests_programs_client"), _folder, _port});
    }
    /// The orders are those of tests/programs/client.cpp. Gives the last one's answer.
    std::string Do(std::initializer_list<std::string> orders) {
        std::string answer;
        for (const std::string& order : orders) {
            Client->Tell(order);
            // Each order is answered before the next one is sent. The answer is what follows the
            // prefix, so callers can read a number from it directly.
            answer = Client->WaitForLine("done ");
            if (answer.starts_with("FAILED"))
                throw std::runtime_error(_folder.filename().string() + ": " + order + ": " + answer);
        }
        return answer;
    }

    std::optional<Process> Client;

private:
    fs::path _folder;
    std::string _port;
};

class OnlineRoad : public testing::Test {
protected:
    /// The program finds its content from where it lies, so the server gets a place with shorter matches.
    OnlineRoad() {
        fs::copy(Engine::Assets::Root(), Folder.Path / "content", fs::copy_options::recursive);
        // Comes after the copying, because fs::copy without an option to overwrite fails on a file
        // that is already there.
        Folder.Write(
            "content/Presets/Levels/Time.json",
            R"({"TimeLevelPreset": {"_matchTime": 60, "_battleFinishTimeout": 1, "_firstSpawnTime": 3, "_respawnTime": 5}})");
        fs::copy(Process::Sibling("quarvel"), Folder.Path);
        StartBackend();
    }

    void StartBackend() {
        Backend.emplace(std::vector<std::string>{Process::Sibling("tests_programs_backend"), Folder.Path,
                                                 Folder.Path / "quarvel", Port});
        // The first start passes "0", which lets the system choose a free port. A later start
        // passes the port announced here, so that the clients find the backend where it was.
        Port = Backend->WaitForLine("port ");
    }

    void Order(const std::string& what) {
        Backend->Tell(what);
        // Without this wait a client could act before the order is in force.
        Backend->WaitForLine("ready");
    }
    void ExpectAgreement(RemotePlayer& player) {
        std::string document = player.Do({"document"});
        auto accounts = Engine::Json::Read<std::map<std::string, Tests::TestBackend::Account>>(
            Engine::ReadText(Folder.Path / "accounts.json").value());
        EXPECT_EQ(Tests::Canonical(accounts.at(player.Do({"id"})).Document), Tests::Canonical(document));
    }

    // Declared before Backend, so it is destroyed after it and the process doesn't lose its files
    // first.
    Tests::TempFolder Folder;
    std::string Port = "0";
    std::optional<Process> Backend;
};

TEST_F(OnlineRoad, TwoFriendsPlayAMatchThoughTheBackendAndOneOfThemAreKilled) {
    RemotePlayer ada(Folder.Path / "ada", Port), ben(Folder.Path / "ben", Port);
    for (RemotePlayer* player : {&ada, &ben})
        player->Do({"click StartDialog/Agree", "online", "wait PlayButton/Play"});

    int coins = std::stoi(ada.Do({"amount Currency.Coins"}));
    // The backend dies either before it has stored the 70 coins or after that but before it says
    // so. In both cases they must count exactly once: 100 coins become 171 and then 242, and a
    // batch counted twice would give 70 more.
    for (const char* death : {"die-before-storing", "die-before-answering"}) {
        ExpectAgreement(ada);
        ExpectAgreement(ben);
        Order(death);
        ada.Do({"earn 70", "offline"});
        // 128 plus the number of the signal is the usual code of a process that a signal has
        // ended.
        ASSERT_EQ(Backend->WaitForEnd(), 128 + SIGKILL);
        ben.Do({"offline"});
        StartBackend();
        ben.Do({"online"});
        EXPECT_EQ(std::stoi(ada.Do({"online", "earn 1", "amount Currency.Coins"})), coins += 71) << death;
    }
    ExpectAgreement(ada);
    for (RemotePlayer* player : {&ada, &ben})
        player->Do({"errors"}); // of the lost connections

    // The list is built before Ada gets any of it, so Ben's id is known by the time she types it.
    ada.Do({"friends", "click FriendsScreen/SearchTab", "click Search/Field", "type " + ben.Do({"id"}),
            "click Search/Find", "click Stranger/Add"});
    ben.Do({"click Invite/Accept"});
    ada.Do({"click Second/Vacant/Add", "click Recruit/Invite", "picture online_invited"});
    ben.Do({"click Invite/Accept", "click PlayButton/Choice/Ready"});
    ada.Do({"wait Go/Choice/Ready", "picture online_squad", "click Go/Choice/Ready", "playing"});
    ben.Do({"playing"});
    // Holds the result back until "give-result", so that Ben can be killed and come back both
    // during the match and after it.
    Order("keep-result");

    ben.Client->Kill();
    ben.Start();
    ben.Do({"online", "click PlayButton/Rejoin", "playing", "picture online_rejoined"});

    // He starts the game again before the backend has the result.
    EXPECT_EQ(Backend->WaitForLine("server "), "0");
    ben.Do({"result"});
    ben.Client->Kill();
    ben.Start();
    ben.Do({"online", "earn 5"});
    Order("give-result");
    ada.Do({"result", "leave-result"});
    for (RemotePlayer* player : {&ada, &ben}) {
        player->Do({"wait PlayButton/Choice"});
        ExpectAgreement(*player);
        // Ben's client was started three times in all, yet the match counts once for him as for
        // Ada.
        EXPECT_EQ(player->Do({"amount Counter.Matches"}), "1");
        EXPECT_EQ(player->Do({"errors"}), "");
    }
    for (RemotePlayer* player : {&ada, &ben})
        EXPECT_EQ(player->Client->WaitForEnd(), 0);
    EXPECT_EQ(Backend->WaitForEnd(), 0) << "batches were refused";
}

} // namespace
