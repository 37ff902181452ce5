/*
 * Saves named commands in a CommandDataStorage and checks which come back as a batch and which
 * stay in the account when that batch is retried, accepted, rejected or cut off by a restart.
 * After a batch is taken, no other is handed out until it is retried or answered.
 */
#include <gmock/gmock.h>

#include "meta/engine/command_data_storage.h"
#include "tests/support/memory_account.h"

using namespace Quarvel;
using namespace Quarvel::Meta;
using namespace testing;

namespace {

std::string Names(const std::vector<CommandData>& commands) {
    std::string names;
    for (const CommandData& command : commands)
        names += command.NameCommand + " ";
    return names;
}

struct CommandQueue : Test {
    void Save(std::string name) { Queue.SaveCommand({++LastId, std::move(name)}, {ChangeData{}}, "log"); }
    std::string Stored() { return Names(*Account.LoadData<std::vector<CommandData>>("commands_Release")); }

    MetaSettings Settings;
    MemoryAccount Account;
    CommandDataStorage Queue{Settings, Account, 0, [] { return 1000; }};
    std::int64_t LastId = 0;
    int Announced = 0;
    Engine::Subscription Listening = Queue.OnCommandExecute.Subscribe([this] { Announced++; });
};

} // namespace

TEST_F(CommandQueue, ARetriedBatchGoesBackToTheFront) {
    Save("RefreshDailyQuest");
    // RefreshDailyQuest alone makes no batch; it waits until Old joins it.
    EXPECT_FALSE(Queue.TryTakeCommandsForProcessing());
    Save("Old");
    auto batch = Queue.TryTakeCommandsForProcessing();
    Save("New");
    EXPECT_FALSE(Queue.TryTakeCommandsForProcessing());
    Queue.RetryCommandsLater(*batch);
    EXPECT_EQ(Names(Queue.TryTakeCommandsForProcessing()->Commands), "RefreshDailyQuest Old New ");
    Save("Meanwhile");
    Queue.ProcessedCommandsAreValid();
    EXPECT_EQ(Stored(), "Meanwhile ");
}

TEST_F(CommandQueue, ARejectedBatchTakesTheLaterCommandsWithIt) {
    Save("Old");
    Queue.TryTakeCommandsForProcessing();
    Save("StartTutorial");
    // StartTutorial was saved after the batch was taken and is dropped all the same.
    Queue.ProcessedCommandsAreInvalid();
    EXPECT_EQ(Stored(), "");
}

TEST_F(CommandQueue, ARestartBringsBackWhatIsUnansweredAndHadEffect) {
    Save("OnItsWay");
    Queue.TryTakeCommandsForProcessing();
    Save("Waiting");
    Save("CrashedBeforeTheStateWasStored");
    // The 2 is the last command id that the stored state includes. The saved ids are 1, 2 and 3,
    // so the third command is left out.
    CommandDataStorage restarted(Settings, Account, 2);
    EXPECT_EQ(Names(restarted.TryTakeCommandsForProcessing()->Commands), "OnItsWay Waiting ");
}

TEST_F(CommandQueue, ATutorialIsStoredAtOnceAndSentAsAWhole) {
    for (std::string name : {"StartTutorial", "A", "B", "C"})
        Save(name);
    EXPECT_EQ(Stored(), "StartTutorial A B C ");
    EXPECT_EQ(Announced, 4) << "the state is stored with each";
    // Nothing is sent before CompleteTutorial closes the group, even though all four commands are
    // stored already.
    EXPECT_FALSE(Queue.TryTakeCommandsForProcessing());
    Save("CompleteTutorial");
    EXPECT_EQ(Names(Queue.TryTakeCommandsForProcessing()->Commands), "StartTutorial A B C CompleteTutorial ");
}

TEST_F(CommandQueue, KeepsTheBackendsClockItsIdAndItsCommands) {
    Account.Offset = -30;
    EXPECT_EQ(Queue.TimeNow(), 970);

    // LastId has 64 bits and counts on to 2147483648, but the id is stored as a signed 32-bit
    // number and wraps to -2147483648.
    LastId = 0x7FFFFFFF;
    Save("Late");
    EXPECT_EQ(Account.LoadText("command_id_Release"), "-2147483648");

    Account.SaveData(std::vector{Protocol::RemoteCommand{7, "ReceiveRemoveFriend"}},
                     "remote_commands_Release");
    EXPECT_EQ(Queue.TakeAndClearRemoteCommands().at(0).RemoteCommandId, 7);
    EXPECT_THAT(Queue.TakeAndClearRemoteCommands(), IsEmpty());
}
