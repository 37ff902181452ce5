// How the packaged design treats players over three months, whether the server ever disagrees with the
// client, and what a command costs. With an argument, it also tells how one player stands at the end of each
// week.
#include <fmt/format.h>

#include "benchmarks/measure.h"
#include "meta/commands/command_table.h"
#include "meta/logic/meta_logic.h"
#include "tests/support/simulated_player.h"

using namespace Quarvel;
using namespace Tests;

namespace {

// RandomSteps is the total for all random players: main shares it among 20 seeds, 5000 steps each.
constexpr int Players = 12, Days = 90, RandomSteps = 100'000;

struct Totals {
    int Disagreements = 0, NegativeBalances = 0, Errors = 0;
    // The key holds both name and unit, as in "first-upgrade day", and main splits it at the first
    // space. A name therefore has to use hyphens and not spaces.
    std::map<std::string, std::vector<int>> Figures;

    void Add(const SimulatedPlayer& player) {
        Disagreements += player.Disagreements;
        if (player.Disagreements) fmt::print(stderr, "{0}\n", player.FirstDisagreement);
    }
};

// Prints one line: the day, level and rating, then the level of each owned hero, then the amount
// of each regular currency.
void PrintStanding(const MetaAccount& account, const SimulatedPlayer& player) {
    fmt::print("day {0}: level {1}, rating {2}, heroes", player.Days, account->Mechanics().GetLevel(),
               account->Mechanics().GetValue(CounterLabelType::Rating));
    for (int heroId : player.OwnedHeroes())
        fmt::print(" {0}", account->Mechanics().GetHeroLevel(heroId));
    for (const auto& [id, currency] : account->Static().CurrenciesStatic.CurrencyCollection)
        if (currency.Type == CurrencyType::RegularCurrency)
            fmt::print(", {0} {1}", account.Amount(id), PackagedNames().NameOf(EntityType::Currency, id));
    fmt::print("\n");
}

/// Gives the document at the end.
std::string LiveSensibly(int seed, bool tells, Totals& totals) {
    // The id follows from the seed, so each player has an account of its own and a repeated run
    // meets the same ones.
    MetaAccount account(nullptr, fmt::format("player-{0}", seed * 7919));
    account.Now += seed * 86400 + 3600 * 10; // on each day of the week
    SimulatedPlayer player(account, seed);
    for (int day = 1; day <= Days; day++) {
        player.LiveOneDay();
        // Adds one for each day that ends with a negative balance, not one for each player.
        totals.NegativeBalances += player.HasNegativeBalance();
        // Tells day 1, then days 7, 14 and so on up to 84, the last multiple of 7 within the 90
        // days.
        if (tells && (day == 1 || day % 7 == 0)) PrintStanding(account, player);
    }
    totals.Add(player);
    for (const auto* lines : {&account.Log.Errors, &account.Log.Lines, &account.Log.Exceptions}) {
        totals.Errors += lines->size();
        if (!lines->empty()) fmt::print(stderr, "{0}\n", lines->front());
    }
    // A day of 0 means that it never happened. It becomes 91, one past the last day, so that it
    // sorts behind every real day and shows up as the worst.
    auto orNever = [](int day) { return day ? day : Days + 1; };
    // The count starts at 1, so the fourth hero is at index 3. A player with fewer heroes gives 0,
    // which orNever turns into 91 for the figures in days.
    auto ofHero = [](const std::vector<int>& values, std::size_t count) {
        return values.size() < count ? 0 : values[count - 1];
    };
    totals.Figures["first-upgrade day"].push_back(orNever(player.DayOfFirstUpgrade));
    totals.Figures["fourth-hero matches"].push_back(ofHero(player.MatchesBeforeHero, 4));
    totals.Figures["fourth-hero day"].push_back(orNever(ofHero(player.DayOfHero, 4)));
    totals.Figures["ninth-hero day"].push_back(orNever(ofHero(player.DayOfHero, 9)));
    totals.Figures["season-finished day"].push_back(orNever(player.DayOfSeasonFinished));
    totals.Figures["without-reward days"].push_back(player.DaysWithoutReward);
    for (const char* currency : {"Essence", "Glitter"}) // nothing should pile up
        totals.Figures[fmt::format("unspent-{0} units", currency)].push_back(
            account.Amount(Id(fmt::format("Currency.{0}", currency))));
    return account.Document();
}

/// The first week of players who play little, some and much.
void MeasureFirstWeek() {
    constexpr int Accounts = 70, IdleChips = 20;
    std::map<std::string, std::vector<int>> figures;
    std::map<int, std::pair<int, int>> quests; // dealt and done by those who play little
    int accountsWithIdleChips = 0;
    // Three habits of 70 accounts each give 210 values for most figures.
    for (int matches : {3, 8, 20})
        for (int seed = 1; seed <= Accounts; seed++) {
            MetaAccount account(nullptr, fmt::format("newcomer-{0}", seed * 104729 + matches));
            account.Now += seed * 86400 + 3600 * 10;
            // The matches are all below 31, so no two of these players share a seed.
            SimulatedPlayer player(account, seed * 31 + matches);
            for (int day = 1; day <= 7; day++)
                player.LiveOneDay(matches);
            // Someone who got none within the week counts with all matches played, which is the
            // least it can have taken; leaving such players out would make the figure look better
            // than it is.
            figures["first-perk matches"].push_back(player.MatchesBeforePerk.value_or(player.Matches));
            figures["first-wardrobe matches"].push_back(
                player.MatchesBeforeWardrobe.value_or(player.Matches));
            accountsWithIdleChips += player.MostIdleChips >= IdleChips;
            HeroesInWait wait = player.CountHeroesInWait();
            figures["wait-for-cards heroes"].push_back(wait.ForCards);
            figures["wait-for-coins heroes"].push_back(wait.ForCoins);
            figures["idle-cards units"].push_back(wait.IdleCards);
            figures["idle-coins units"].push_back(account.Amount(Id("Currency.Coins")));
            if (matches == 20) figures["in-vain matches"].push_back(player.MostMatchesInVain);
            // Days are summed over the 70 accounts, so that each quest gets one share of days done
            // out of days dealt.
            if (matches == 3)
                for (auto [id, days] : player.DaysOfQuest) {
                    quests[id].first += days;
                    quests[id].second += player.DaysWithQuestDone[id];
                }
        }
    for (auto& [figure, values] : figures) {
        // Sorted so that values can be read by rank: of 210 values, index 105 is the median, and
        // index 189 is where the highest tenth begins.
        std::ranges::sort(values);
        std::string name = figure.substr(0, figure.find(' ')), unit = figure.substr(name.size() + 1);
        fmt::print("{0} {1} {3}\n{0}-tenth {2} {3}\n", name, values[values.size() / 2],
                   values[values.size() * 9 / 10], unit);
    }
    fmt::print("idle-chips {0:.1f} %\n", accountsWithIdleChips * 100.0 / (3 * Accounts));
    // The division is between integers and drops the fraction: 2 days done of 3 print as 66.
    for (auto [id, counts] : quests)
        fmt::print("{0} {1} %\n", PackagedNames().NameOf(EntityType::Quest, id),
                   counts.second * 100 / counts.first);
}

// Sends whatever a player could into the account, sensible or not, and checks the balance after
// each step, so one that stays negative is counted again at every step.
void LiveAtRandom(int seed, int steps, Totals& totals) {
    MetaAccount account(nullptr, fmt::format("monkey-{0}", seed));
    SimulatedPlayer player(account, seed);
    account.Do().StartSession();
    for (int step = 0; step < steps; step++) {
        player.DoAnything();
        totals.NegativeBalances += player.HasNegativeBalance();
    }
    totals.Add(player);
    // Rejections beyond the disagreements already added are put on top, so the player adds the
    // greater of the two numbers: 3 disagreements and 5 rejections add 3 and then 2, while 5 and 3
    // add just 5.
    totals.Disagreements += std::max(account.Rejections - player.Disagreements, 0);
}

// Times the same purchase in two ways: on a bare MetaLogic, then through the account. It works on
// the document of a player who has lived through all the days, so the state has a realistic size.
void MeasurePurchase(const std::string& document) {
    constexpr int Purchases = 200;
    int category = Id("ProductCategory.Boxes"), product = Id("Product.ToyBox");
    MetaAccount account;
    account.Replace(document);
    account.Cheat().AddCurrency(Id("Currency.Crystals"), 1'000'000);
    // Sent before the document is copied into the logic below, so both measurements start from the
    // state with the added currency.
    account.Send();

    Meta::MetaLogic logic(account.Static.Data(), account.Log);
    logic.Load(*Meta::StateData::Parse(account.Document()));
    // Measure gives nanoseconds a unit; counting each purchase as a million units turns that into
    // milliseconds. A run of 400 ms is 4e8 ns over 2e8 units, so 2 ms. The logic isn't reset
    // between the five runs, so purchases pile up in it.
    Report("command",
           Measure(5, Purchases * 1e6,
                   [&] {
                       for (int i = 0; i < Purchases; i++) {
                           logic.BeginCommand(account.Now);
                           Meta::ShopModule::BuyProduct(logic.Game, category, product);
                           logic.Journal.GetHashChanges();
                           logic.Journal.Commit();
                           logic.Journal.ApplyChanges();
                       }
                   }),
           "ms");

    double sum = 0;
    // Sending stands in the loop's last clause, outside the timed body, so its cost stays out of
    // the figure. Each purchase is timed alone and the mean is reported, not the best.
    for (int i = 0; i < Purchases; i++, account.Send())
        sum += Measure(1, 1e6, [&] { account.Do().BuyProduct(category, product).value(); });
    Report("saved-command", sum / Purchases, "ms");
    Report("document", document.size() / 1000.0, "kB");
}

} // namespace

int main(int argumentCount, char**) {
    Totals totals;
    std::string document;
    // Each player overwrites the document, so the last one's is left for MeasurePurchase. Only the
    // first player is told week by week, and only if an argument is given.
    for (int seed = 1; seed <= Players; seed++)
        document = LiveSensibly(seed, argumentCount > 1 && seed == 1, totals);
    for (auto& [figure, values] : totals.Figures) {
        std::ranges::sort(values);
        std::string name = figure.substr(0, figure.find(' ')), unit = figure.substr(name.size() + 1);
        // Of 12 sorted values the one at index 6 stands for the middle, and the last is the worst,
        // since in these figures a higher number is the less welcome one.
        fmt::print("{0} {1} {3}\n{0}-worst {2} {3}\n", name, values[values.size() / 2], values.back(), unit);
    }
    fmt::print("errors {0} lines\n", totals.Errors);
    MeasureFirstWeek();
    MeasurePurchase(document);

    for (int seed = 1; seed <= 20; seed++)
        LiveAtRandom(seed, RandomSteps / 20, totals);
    // Printed last because the random players add to both totals. Negative balances mix two
    // measures: days of the sensible players and steps of the random ones.
    fmt::print("disagreements {0} batches\nnegative-balances {1} times\n", totals.Disagreements,
               totals.NegativeBalances);
}
