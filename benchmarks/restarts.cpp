// Kills the client at random moments while it buys and plays, and asks at each new start what it has kept.
//
//     ./bench restarts [KILLS]
#include <random>
#include <thread>

#include "app/program.h"
#include "benchmarks/measure.h"
#include "engine/core/log.h"
#include "tests/support/client_player.h"
#include "tests/support/meta_account.h"
#include "tests/support/process.h"
#include "tests/support/temp_folder.h"

namespace {

using Quarvel::Say;

/// All that the victim does changes just one of these by one.
struct Tally {
    int Purchases = 0, Matches = 0;
    bool operator==(const Tally&) const = default;
};

/// Says "at P M" for what it shows, and "next P M" for what it is about to bring about.
class Victim : Tests::ClientPlayer {
public:
    explicit Victim(const std::filesystem::path& folder) : ClientPlayer(folder) {
        ShortenMatches(5);
        Launch();
        WaitForStart();
        if (Amount("Currency.Crystals") < 100'000)
            Account().CommandsCheat().AddCurrency(Tests::Id("Currency.Crystals"), 1'000'000);
        Wait(1); // the backend has answered what was left in the queue
        Tell("at", Count());
    }

    [[noreturn]] void Play() {
        for (;; Reload()) {
            Buy(3);
            Tally before = Count();
            Tell("next", {before.Purchases, before.Matches + 1});
            EnterMatch();
            WaitUntil([&] { return Count() != before; }, "the result");
            Frames();
            Tell("at", Count());
            Buy(3);
        }
    }

private:
    Quarvel::Meta::ClientMetaFacade& Account() const { return Get<Quarvel::Meta::ClientMetaFacade>(); }
    // The purse can't tell the purchases: a start may hand out crystals.
    Tally Count() const { return {Amount("Counter.Purchases"), Amount("Counter.Matches")}; }
    void Tell(const char* word, Tally tally) {
        Say(fmt::format("{0} {1} {2}", word, tally.Purchases, tally.Matches));
    }

    void Buy(int times) {
        while (times-- > 0) {
            Tell("next", {Count().Purchases + 1, Count().Matches});
            Account().Commands().BuyProduct(Tests::Id("ProductCategory.Coins"),
                                            Tests::Id("Product.CoinPouch"));
            Frames();
            Tell("at", Count());
            Frames(times * 2);
        }
    }
};

/// Follows the victims' lines from one life to the next.
struct Witness {
    std::optional<Tally> Shown, Next;
    int Broken = 0;

    /// True for a line that shows something.
    bool Hear(const std::string& line) {
        Tally tally;
        if (std::sscanf(line.c_str(), "next %d %d", &tally.Purchases, &tally.Matches) == 2) {
            Next = tally;
            return false;
        }
        bool isShown = std::sscanf(line.c_str(), "at %d %d", &tally.Purchases, &tally.Matches) == 2;
        if (!isShown || (Shown && tally != Shown && tally != Next)) Blame(line);
        if (isShown) Shown = Next = tally;
        return isShown;
    }

    void Blame(const std::string& what) {
        Broken++;
        fmt::print(stderr, "{0} (shown before: {1} {2})\n", what, Shown.value_or(Tally()).Purchases,
                   Shown.value_or(Tally()).Matches);
    }
};

} // namespace

int main(int count, char** words) {
    Engine::Log::SetTerminal(false);
    if (count == 3) {
        Engine::Log::AddListener([](const Engine::Log::Line& line) {
            if (line.Type != Engine::Log::Kind::Plain && line.Type != Engine::Log::Kind::Warning)
                Say("error: " + line.Text.substr(0, std::min(line.Text.find('\n'), std::size_t(300))));
        });
        Victim(words[2]).Play();
    }

    using Clock = std::chrono::steady_clock;
    using Seconds = std::chrono::duration<double>;
    const int kills = count == 2 ? std::stoi(words[1]) : 200;
    Tests::TempFolder folder;
    Witness witness;
    std::mt19937 dice(1);
    double startTime = 0, roundTime = 0;
    // The first life is a whole round, which tells how long one takes; the last one only starts.
    for (int life = 0; life <= kills + 1; life++) {
        Tests::Process victim({Tests::Process::Sibling("benchmarks_restarts"), "victim", folder.Path});
        auto age = [birth = Clock::now()] { return Seconds(Clock::now() - birth).count(); };
        // Every tenth dies while it starts. Every third dies soon after a line, where the disk is busy.
        double lifetime = life % 10 == 1 ? std::uniform_real_distribution(0.0, startTime)(dice)
                                         : std::uniform_real_distribution(startTime, roundTime)(dice);
        int linesLeft = life % 3 == 2 ? 2 + dice() % 12 : -1;
        if (life == 0) linesLeft = 15;
        if (life > kills) linesLeft = 1;
        if (linesLeft > 0) lifetime = 600;
        while (linesLeft != 0 && age() < lifetime && !victim.Output().IsClosed()) {
            std::optional<std::string> line = victim.Output().Next(lifetime - age());
            if (!line) continue;
            if (witness.Hear(*line) && life == 0 && startTime == 0) startTime = age();
            linesLeft--;
        }
        if (life == 0) roundTime = age();
        if (victim.Output().IsClosed()) witness.Blame("the client has ended by itself");
        std::this_thread::sleep_for(std::chrono::microseconds(dice() % 8000));
        victim.Kill();
        while (std::optional<std::string> line = victim.Output().Next(1))
            witness.Hear(*line);
    }
    Report("purchases", witness.Shown->Purchases, "times");
    Report("matches", witness.Shown->Matches, "times");
    Report("broken", witness.Broken, "times");
}
