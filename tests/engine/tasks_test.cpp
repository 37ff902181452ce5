/*
 * Checks tasks, signals, scopes, the WhenAny and WhenAll combinations and the semaphore, without a
 * loop or further threads. Completing a signal resumes the waiting tasks inside that very call, so
 * each test can look at the effects on the next line. Tasks write their steps into a trace, and a
 * local object in their frames adds an entry when it is destroyed, which makes the order and
 * number of endings visible.
 */
#include <gtest/gtest.h>

#include "engine/core/log.h"
#include "engine/tasks/semaphore.h"
#include "engine/tasks/task.h"
#include "tests/log_lines.h"

using namespace Engine;

namespace {

using Trace = std::vector<std::string>;

/// Notes when it is destroyed: a frame that is freed late, twice or never shows here (and to the sanitizers).
struct Local {
    Trace* Notes;
    std::string Name;
    Local(Trace& notes, std::string name) : Notes(&notes), Name(std::move(name)) {}
    // Takes the trace away from the moved-from object, so that only one of the two makes a note at
    // its end.
    Local(Local&& other) : Notes(std::exchange(other.Notes, nullptr)), Name(std::move(other.Name)) {}
    ~Local() {
        if (Notes) Notes->push_back("~" + Name);
    }
};

// The signal is taken by value: the copy lives in the task's frame and shares its state with the
// original, which the tests complete.
Task<int> Double(Signal<int> source) {
    co_return 2 * co_await source;
}

Task<std::string> Join(std::string first, Signal<int> source, std::string last) {
    int value = co_await Double(source);
    co_return first + std::to_string(value) + last;
}

// The trace is only referred to and must outlive the task. The local is made before the wait, so
// that dropping the task while it waits leaves a note too.
Task<> Note(Trace& notes, Signal<int> source, std::string name) {
    Local local(notes, name);
    notes.push_back(name + std::to_string(co_await source));
}

Task<> Throw(Signal<> source) {
    co_await source;
    throw std::runtime_error("broken");
}

} // namespace

// The first waiter runs to its end, destructor included, before the second is resumed. Later calls
// of Complete and Cancel change nothing, and whoever comes late gets the first value, 1, without
// waiting.
TEST(Tasks, ASignalResumesItsWaitersInlineInOrderAndOnlyOnce) {
    Trace notes;
    Signal<int> signal;
    Task<> first = Note(notes, signal, "a"), second = Note(notes, signal, "b");
    EXPECT_TRUE(notes.empty());
    signal.Complete(1);
    signal.Complete(2);
    signal.Cancel();
    EXPECT_EQ(notes, (Trace{"a1", "~a", "b1", "~b"}));
    Task<> late = Note(notes, signal, "c");
    EXPECT_TRUE(late.Done());
    EXPECT_EQ(notes[4], "c1");
}

TEST(Tasks, ResultsTravelThroughNestedTasks) {
    // Texts too long for the small-string buffer: arguments and results must be neither freed early nor
    // twice.
    std::string head(100, 'x');
    Signal<int> signal;
    // Everything is passed as an argument and nothing is captured: arguments are kept in the
    // coroutine's frame, while captures belong to the lambda object, which is gone at the end of
    // this statement. The same holds for the other lambdas here.
    Task<std::string> outer = [](std::string head, Signal<int> signal) -> Task<std::string> {
        co_return co_await Join(head + "(", signal, std::string(50, ')')) + co_await Join("", signal, head);
    }(head, signal);
    EXPECT_FALSE(outer.Done());
    signal.Complete(21);
    Trace results;
    Task<> reader = [](Task<std::string>& outer, Trace& results) -> Task<> {
        // Awaiting the task by name leaves its result in place, so it can be awaited again; the
        // second time it is moved out.
        results.push_back(co_await outer);
        results.push_back(co_await std::move(outer));
    }(outer, results);
    std::string expected = head + "(42" + std::string(50, ')') + "42" + head;
    EXPECT_EQ(results, (Trace{expected, expected}));
}

TEST(Tasks, MoveOnlyResultsAreHandedOver) {
    Signal<> signal;
    auto make = [](Signal<> signal) -> Task<std::unique_ptr<int>> {
        co_await signal;
        co_return std::make_unique<int>(5);
    };
    int value = 0;
    Task<> reader = [](auto make, Signal<> signal, int& value) -> Task<> {
        auto result = co_await make(signal);
        value = *result;
    }(make, signal, value);
    signal.Complete();
    EXPECT_EQ(value, 5);
}

// Destroying the outer task destroys the inner one it waits for, innermost first. The signal must
// forget the waiter, or completing it would resume a freed frame.
TEST(Tasks, DroppingATaskEndsItWhereItStands) {
    Trace notes;
    Signal<int> signal;
    {
        Task<> outer = [](Trace& notes, Signal<int> signal) -> Task<> {
            Local local(notes, "outer");
            co_await Note(notes, signal, "inner");
        }(notes, signal);
    }
    EXPECT_EQ(notes, (Trace{"~inner", "~outer"}));
    EXPECT_FALSE(signal.HasWaiters());
    signal.Complete(1);
    EXPECT_EQ(notes.size(), 2u);
}

// The running task destroys its own scope. The other task ends at once, although the signal was
// about to resume it; the running one goes on to its next wait and ends there, so completing later
// finds nobody.
TEST(Tasks, AResumedTaskMayDropTheOthersAndItself) {
    Trace notes;
    Signal<> signal, later;
    struct Owner {
        TaskScope Scope;
        Task<> Other;
    };
    auto owner = std::make_unique<Owner>();
    owner->Scope.Start([](Trace& notes, Signal<> signal, Signal<> later, auto& owner) -> Task<> {
        Local local(notes, "first");
        co_await signal;
        owner.reset();
        notes.push_back("still here");
        co_await later;
        notes.push_back("never");
    }(notes, signal, later, owner));
    owner->Other = [](Trace& notes, Signal<> signal) -> Task<> {
        Local local(notes, "other");
        co_await signal;
        notes.push_back("never");
    }(notes, signal);
    signal.Complete();
    later.Complete();
    EXPECT_EQ(notes, (Trace{"~other", "still here", "~first"}));
}

// The signal is complete after round 1, so rounds 2 and 3 run through inside the assignment of the
// round before. That is why they end in the order 3, 2, 1. Each assignment replaces a task while
// the call that makes it is still running.
TEST(Tasks, ReplacingATaskFromInsideIsSafe) {
    Trace notes;
    Signal<int> signal;
    Task<> task;
    struct Maker {
        static Task<> Run(Task<>& self, Trace& notes, Signal<int> signal, int round) {
            Local local(notes, std::to_string(round));
            co_await signal;
            if (round < 3) self = Run(self, notes, signal, round + 1);
        }
    };
    task = Maker::Run(task, notes, signal, 1);
    signal.Complete(0);
    EXPECT_EQ(notes, (Trace{"~3", "~2", "~1"}));
}

// Three tasks fail on one signal. The reader catches its exception, and nothing is logged for it.
// Of the other two, one is logged while the signal completes, the second when the block ends.
TEST(Tasks, FailuresReachTheWaiterOrElseTheLog) {
    LogLines log;
    Signal<> signal;
    std::string caught;
    Task<> reader = [](Signal<> signal, std::string& caught) -> Task<> {
        try {
            co_await Throw(signal);
        } catch (const std::runtime_error& error) {
            caught = error.what();
        }
    }(signal, caught);
    {
        Task<> unobserved = Throw(signal);
        TaskScope scope;
        scope.Start(Throw(signal));
        signal.Complete();
        EXPECT_EQ(caught, "broken");
        EXPECT_EQ(log.Texts, (Trace{"std.runtime_error: broken"}));
    }
    EXPECT_EQ(log.Texts.size(), 2u);

    Signal<int> cancelled;
    TaskScope scope;
    scope.Start([](Signal<int> cancelled) -> Task<> { co_await cancelled; }(cancelled));
    // A cancelled task ends without being counted as a failure, so the log stays at two lines.
    cancelled.Cancel();
    EXPECT_EQ(log.Texts.size(), 2u);
}

// The result is the index of the first to finish, here 1 for quick. The work isn't used up by this
// and can be awaited afterwards: 2 * 4 = 8.
TEST(Tasks, WhenAnyTellsWhoWasFirstAndLeavesTheOthersGoing) {
    Signal<int> slow;
    Signal<> quick;
    Task<int> work = Double(slow);
    Task<size_t> first = WhenAny(work, quick);
    quick.Complete();
    EXPECT_TRUE(first.Done());
    int result = 0;
    Task<> reader = [](Task<size_t> first, Task<int>& work, int& result) -> Task<> {
        if (co_await first == 1) result = co_await work;
    }(std::move(first), work, result);
    slow.Complete(4);
    EXPECT_EQ(result, 8);
}

// The failure of the first task is held back until good is complete too; until then nothing is
// caught.
TEST(Tasks, WhenAllWaitsForEveryEndBeforeItThrows) {
    Signal<> bad;
    Signal<int> good;
    std::string caught;
    Task<> reader = [](Signal<> bad, Signal<int> good, std::string& caught) -> Task<> {
        Task<> broken = Throw(bad);
        try {
            co_await WhenAll(broken, good, Double(good));
        } catch (const std::runtime_error& error) {
            caught = error.what();
        }
    }(bad, good, caught);
    bad.Complete();
    EXPECT_EQ(caught, "");
    good.Complete(1);
    EXPECT_EQ(caught, "broken");
}

// There is one place, given in the order of asking. With b gone from the queue, c follows a;
// dropping c while it holds the place passes it to d. The work of e is complete before its turn,
// so it enters and leaves at once, and f finds the place free.
TEST(Tasks, TheSemaphoreIsFairAndForgetsWhoLeft) {
    Trace notes;
    Semaphore semaphore;
    std::map<std::string, Signal<>> work;
    auto enter = [](Semaphore& semaphore, Trace& notes, Signal<> work, std::string name) -> Task<> {
        // The slot is held until the frame ends, whether the task finishes or is dropped.
        auto slot = co_await semaphore.Enter();
        notes.push_back(name);
        co_await work;
    };
    std::map<std::string, Task<>> tasks;
    for (std::string name : {"a", "b", "c", "d", "e"})
        tasks[name] = enter(semaphore, notes, work[name], name);
    EXPECT_EQ(notes, (Trace{"a"}));
    tasks.erase("b");
    work["a"].Complete();
    EXPECT_EQ(notes, (Trace{"a", "c"}));
    tasks.erase("c");
    EXPECT_EQ(notes, (Trace{"a", "c", "d"}));
    work["e"].Complete();
    work["d"].Complete();
    EXPECT_EQ(notes, (Trace{"a", "c", "d", "e"}));
    tasks["f"] = enter(semaphore, notes, work["f"], "f");
    EXPECT_EQ(notes.back(), "f");
}
