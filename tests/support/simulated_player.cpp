/*
 * Plays the meta game through an account's commands, either by plan or by dice. LiveOneDay goes by
 * plan: after each match that PlayMatch makes up, Collect claims quests and roads and Spend uses
 * the gains, while the public counters record how it went. DoAnything goes by dice, one random
 * step a call. Both find trouble through Check, which asks the account for a disagreement. Choices
 * here come from one generator, so adding, removing or reordering a draw changes what a given seed
 * does.
 */
#include "tests/support/simulated_player.h"

#include "design_data/records/collections.h"
#include "design_data/runtime/cosmetics_static_extension.h"
#include "meta/accessors/roads_accessor.h"
#include "meta/commands/dispatcher.h"

namespace Tests {

using namespace Meta;

// Pass 0 comes before the first match and deals with what waits at the start, so five matches make
// six passes of collecting and spending.
void SimulatedPlayer::LiveOneDay(int matches) {
    Days++;
    std::int64_t morning = _account.Now;
    int rewardsBefore = _rewards;
    _account.Restart();
    _account.Do().StartSession();
    for (int i = 0; i <= matches; i++) {
        if (i > 0) {
            _account.Now += 300;
            _account.Apply(PlayMatch());
            Matches++;
        }
        for (const auto& [id, refresh] : _design.TimeStatic.TimeRefreshData)
            if (_account->Mechanics().Calculate(refresh.TimeFormula) <= _account.Now)
                _account.Do().ExecuteTimeRefresh(id);
        int rewards = _rewards;
        Collect();
        // The count returns to 0 in the first pass of a day, before day 4 and after a reward. A
        // streak therefore stays within one day: five matches in vain on day 4 give 5, and day 5
        // begins at 0.
        _matchesInVain = i == 0 || Days < 4 || _rewards > rewards ? 0 : _matchesInVain + 1;
        MostMatchesInVain = std::max(MostMatchesInVain, _matchesInVain);
        LookAtPerks();
        Spend();
        // resize fills only the new places, so the index is the number of heroes he had before:
        // two heroes on day 1 and a third on day 4 give {1, 1, 4}.
        DayOfHero.resize(OwnedHeroes().size(), Days);
        MatchesBeforeHero.resize(DayOfHero.size(), Matches);
        if (Upgrades > 0 && DayOfFirstUpgrade == 0) DayOfFirstUpgrade = Days;
    }
    DaysWithoutReward += _rewards == rewardsBefore;
    const auto& quests = _account->State().QuestsState->DailyCollection;
    for (int id : quests.OrderedKeys()) {
        DaysOfQuest[id]++;
        DaysWithQuestDone[id] += quests.At(id).State.Get() == QuestState::Complete;
    }
    _account->Mechanics().GetCurrentEvents();
    Check();
    // Counted from the morning, not from now, so that the 300 for each match don't push the next
    // day later and later.
    _account.Now = morning + TimeController::OneDayOffset;
}

void SimulatedPlayer::LookAtPerks() {
    if (!MatchesBeforePerk && _account->Mechanics().GetValue(Id("Counter.PerksFound")) > 0)
        MatchesBeforePerk = Matches;
    // Chips count as idle only while no owned hero has a slot above level 0 that offers a perk.
    // LiveOneDay calls this between Collect and Spend, so the amount is seen before he spends.
    bool hasUse = std::ranges::any_of(OwnedHeroes(), [&](int heroId) {
        const auto& slots = _account->State().HeroesState->HeroCollection.At(heroId).PerkSlots;
        return std::ranges::any_of(slots.OrderedKeys(), [&](int slotId) {
            return slots.At(slotId).Level.Get() > 0 && slots.At(slotId).AvailablePerkIds.Count() > 0;
        });
    });
    if (!hasUse) MostIdleChips = std::max(MostIdleChips, _account.Amount(Id("Currency.PerkChips")));
}

void SimulatedPlayer::Check() {
    std::string disagreement = _account.Disagreement();
    if (!disagreement.empty() && FirstDisagreement.empty()) FirstDisagreement = disagreement;
    Disagreements += !disagreement.empty();
}

std::vector<int> SimulatedPlayer::OwnedHeroes() const {
    std::vector<int> heroes = OrderedIds(_design.HeroesStatic.HeroCollection);
    std::erase_if(heroes, [&](int id) { return !_account->Mechanics().IsHeroUnlocked(id); });
    return heroes;
}

bool SimulatedPlayer::HasNegativeBalance() const {
    return std::ranges::any_of(_account->State().CurrenciesState->CurrencyCollection.OrderedKeys(),
                               [&](int id) { return _account.Amount(id) < 0; });
}

bool SimulatedPlayer::IsWantedByQuest(int heroId) const {
    const auto& quests = _account->State().QuestsState->DailyCollection;
    return std::ranges::any_of(quests.OrderedKeys(), [&](int id) {
        return quests.At(id).State.Get() == QuestState::Active &&
               _account->Mechanics().GetValue({EntityType::Quest, id}, Id("Counter.QuestHero")) == heroId;
    });
}

HeroesInWait SimulatedPlayer::CountHeroesInWait() const {
    HeroesInWait count;
    const Design::HeroSettings& settings = *_design.HeroesStatic.HeroUpgradeSettings;
    for (int heroId : OwnedHeroes()) {
        int level = _account->Mechanics().GetHeroLevel(heroId);
        if (level >= std::ssize(settings.HeroLevels)) continue;
        const Design::HeroLevel& step = settings.HeroLevels[level];
        int cards = _account.Amount(_design.HeroesStatic.HeroCollection.at(heroId).HeroCardsCurrency);
        // Cards are looked at first, so a hero who lacks both counts only for cards. If a step
        // takes 20 cards, 15 in hand add 1 to ForCards and 15 to IdleCards; 25 without the price
        // add 1 to ForCoins and 25 to IdleCards.
        count.ForCards += cards < step.CardsCost;
        count.ForCoins += cards >= step.CardsCost && !CanPay(*step.UpgradePrice);
        count.IdleCards += cards;
    }
    return count;
}

ResultData SimulatedPlayer::PlayMatch() {
    ResultData result = _account.NextResult(_random.Next(2) == 0);
    auto& me = result.PlayerResults[0];
    me.Eliminations = 5 + _random.Next(12);
    me.Deaths = 1 + _random.Next(5);
    if (result.Won(me.PlayerId) && _random.Next(3) == 0) result.MVPId = me.PlayerId;
    const auto& modes = _design.MatchStatic.GameModeCollection;
    result.GameModeType =
        modes.at(_design.MatchStatic.LevelConfigCollection.at(result.LevelPresetId).GameMode).Type;

    // Up to two different heroes play. The first is one that an active daily quest asks for, if he
    // owns such a hero; the second is drawn from the others he owns.
    std::vector<int> owned = OwnedHeroes(), wanted = owned;
    std::erase_if(wanted, [&](int id) { return !IsWantedByQuest(id); });
    for (int i = 0; i < 2 && !owned.empty(); i++) {
        int heroId = me.LastUsedHeroId = Pick(i == 0 && !wanted.empty() ? wanted : owned);
        std::erase(owned, heroId);
        me.UsedHeroes.push_back(heroId);
        me.HeroResultData.push_back({.HeroId = heroId});
        const std::vector<int>& abilities = _design.HeroesStatic.HeroCollection.at(heroId).Abilities;
        // The ability is a place in the hero's own list. Places 0 to 3 are used below, so a hero
        // with fewer than four abilities makes at() throw.
        auto log = [&](MatchLogType type, int ability, int target, int value) {
            result.BattleLogs.push_back({.LogType = type,
                                         .AbilityIds = {abilities.at(ability)},
                                         .OwnerId = 1,
                                         .OwnerHeroId = heroId,
                                         .TargetId = target,
                                         .Value = value});
        };
        log(MatchLogType::Damage, 0, 3, 2500 + _random.Next(5000));
        log(MatchLogType::Heal, 1, 2, _random.Next(1000));
        log(MatchLogType::ExecuteAbility, 1, 0, 2 + _random.Next(6));
        log(MatchLogType::ExecuteAbility, 2, 0, 2 + _random.Next(7));
        log(MatchLogType::ExecuteAbility, 3, 0, 1 + _random.Next(4));
        if (result.GameModeType == GameModeType::GemGrab)
            log(MatchLogType::GemCollect, 0, 0, _random.Next(16));
    }
    return result;
}

void SimulatedPlayer::Collect() {
    ClaimQuests();
    ClaimRoads();
}

void SimulatedPlayer::ClaimRoads() {
    const MetaQueries& rules = _account->Mechanics();
    for (const auto& [id, road] : _design.RoadsStatic.RoadCollection) {
        // Ready means that a level has been reached and not yet claimed. With levels at 10, 20 and
        // 30, a mark of 10 and a counter of 25, the first level above the mark comes before the
        // first above the counter, so a reward waits. The mark is looked up anew on each call,
        // since a claim moves it.
        auto isReady = [&](bool isPremium) {
            const RoadState* marks = _account->State().RoadsState->RoadCollection.Find(id);
            std::optional<int> mark;
            if (marks)
                mark = (isPremium ? marks->LastClaimedPremiumRewardPoints : marks->LastClaimedRewardPoints)
                           .Get();
            return rules.Check(road.Available) && (!isPremium || rules.Check(road.PremiumUnlocked)) &&
                   FirstLevelAbove(road, mark) < FirstLevelAbove(road, rules.GetValue(road.CounterId));
        };
        for (bool isPremium : {false, true})
            while (isReady(isPremium) && _account.Do().ClaimNextReward(id, isPremium))
                _rewards++;
    }
    const auto& finale = _design.DeltaPurposesStatic.PurposesCollection.at(Id("DeltaPurpose.SeasonFinale"));
    const Design::Road& season = _design.RoadsStatic.RoadCollection.at(finale.Road);
    // RoadLevel counts from 1, hence the step back. Day 0 stands for not yet, so the day is set
    // only once.
    if (DayOfSeasonFinished == 0 &&
        rules.GetValue(season.CounterId) >= season.Levels.at(finale.RoadLevel - 1).RequiredPoints)
        DayOfSeasonFinished = Days;
}

void SimulatedPlayer::ClaimQuests() {
    const MetaQueries& rules = _account->Mechanics();
    const QuestsState& quests = *_account->State().QuestsState;
    // additionalId says where the quest belongs: 0 for a daily one, the week for a weekly one, the
    // hero for a career quest. The state is read again after the activation, so a quest made
    // active here can be completed in the same call.
    auto claim = [&](const QuestData& quest, int additionalId) {
        auto context = ControllersContext::Of(EntityType::Quest, quest.Id, additionalId);
        const Design::QuestSettings& settings = *_design.QuestStatic.Settings;
        if (quest.State.Get() == QuestState::Available)
            _account.Do().SetCareerQuestActive(additionalId, quest.Id);
        if (quest.State.Get() == QuestState::Active && rules.Check(settings.AvailableComplete, context) &&
            rules.Calculate(_design.TasksStatic.Settings->CurrentProgress, context) >=
                rules.Calculate(settings.MaxProgress, context))
            _rewards += _account.Do().CompleteTasks(quest.Id, additionalId).has_value();
    };
    for (int id : quests.DailyCollection.OrderedKeys())
        claim(quests.DailyCollection.At(id), 0);
    for (int week : quests.Weeks.OrderedKeys())
        for (int id : quests.Weeks.At(week).QuestCollection.OrderedKeys())
            claim(quests.Weeks.At(week).QuestCollection.At(id), week);
    for (int heroId : OwnedHeroes()) {
        _account.Do().GenerateCareerQuest(heroId);
        if (auto quest = quests.CurrentCareerQuests.Share(heroId)) claim(*quest, heroId);
    }
}

// A price of any other type counts as beyond his means, whatever he owns.
bool SimulatedPlayer::CanPay(const Design::Price& price) const {
    return price.Type == PriceType::NoPrice ||
           (price.Type == PriceType::VirtualPrice && _account.Amount(price.CurrencyId) >= price.Amount);
}

// The order decides who gets at the currencies first: heroes, perks, the shop, the premium product
// and last cosmetics. Balances are read anew at each purchase, so later steps see what the earlier
// ones left.
void SimulatedPlayer::Spend() {
    RaiseHeroes();
    ChoosePerks();
    Shop();
    const auto& passes = _design.PlayerStatic.Settings->PremiumProducts;
    if (_account->Mechanics().GetValue(CounterLabelType::Vip) == 0 && !passes.empty() &&
        CanPay(*passes[0].Price))
        _account.Do().BuyPremiumProduct(0);
    int glitter = _account.Amount(_design.CosmeticsStatic.CosmeticsSettings->CosmeticsCurrency);
    for (const auto& [id, item] : _design.CosmeticsStatic.Cosmetics) {
        if (CanPay(*CosmeticsStaticExtension::GetRaritySettings(_design.CosmeticsStatic, id).Price))
            _account.Do().BuyCosmeticsItem(id);
        if (_random.Next(200) == 0) _account.Do().EquipCosmeticsItem(id);
    }
    // Judged by the balance, not by purchases: an item that costs none of this currency leaves the
    // field unset.
    if (!MatchesBeforeWardrobe &&
        _account.Amount(_design.CosmeticsStatic.CosmeticsSettings->CosmeticsCurrency) < glitter)
        MatchesBeforeWardrobe = Matches;
}

// What is free, and cards when he has ten times their price.
void SimulatedPlayer::Shop() {
    const MetaQueries& rules = _account->Mechanics();
    for (const auto& [categoryId, category] : _design.ShopStatic.Categories)
        for (int productId : category.Products) {
            if (!rules.Check(category.IsProductAvailable,
                             ControllersContext::Of(EntityType::Product, productId, categoryId)))
                continue;
            const Design::Product& offer =
                _design.ShopStatic.Products.at(rules.GetSubProductId(productId, categoryId));
            // A copy, so the design data keeps its price. Cards that cost 50 are bought only with
            // 500 or more in hand.
            Design::Price dear = *offer.Price;
            dear.Amount *= 10;
            if (dear.Type == PriceType::NoPrice ||
                (offer.Type == ProductType::HeroCardsRandomProduct && CanPay(dear)))
                _account.Do().BuyProduct(categoryId, productId);
        }
}

// The lowest first.
void SimulatedPlayer::RaiseHeroes() {
    const Design::HeroSettings& settings = *_design.HeroesStatic.HeroUpgradeSettings;
    auto levelOf = [&](int heroId) { return _account->Mechanics().GetHeroLevel(heroId); };
    std::vector<int> heroes = OwnedHeroes();
    // Heroes of equal level keep their order. Each then rises by at most one level a call.
    std::ranges::stable_sort(heroes, {}, levelOf);
    for (int heroId : heroes) {
        if (levelOf(heroId) >= std::ssize(settings.HeroLevels)) continue;
        const Design::HeroLevel& step = settings.HeroLevels[levelOf(heroId)];
        // Missing cards may be made up with ectonium, measured one for one: 15 cards of 20 need 5
        // of it. More cards than needed give a negative number, which converts nothing. The price
        // is tested before the conversion, so no ectonium goes into an upgrade he can't pay for.
        int missing = step.CardsCost -
                      _account.Amount(_design.HeroesStatic.HeroCollection.at(heroId).HeroCardsCurrency);
        if (!CanPay(*step.UpgradePrice) || missing > _account.Amount(settings.EctoniumCurrencyId)) continue;
        if (missing > 0) _account.Do().ConvertEctoniumToHeroCards(heroId);
        Upgrades += _account.Do().BuyHeroUpgrade(heroId);
    }
}

void SimulatedPlayer::ChoosePerks() {
    const auto& prices = _design.PerksStatic.PerkSettings->SlotUpgradePrices;
    for (int heroId : OwnedHeroes()) {
        const auto& slots = _account->State().HeroesState->HeroCollection.At(heroId).PerkSlots;
        for (int slotId : slots.OrderedKeys()) {
            const PerkSlotState& slot = slots.At(slotId);
            int level = slot.Level.Get();
            // Past this line the slot has a level and something to choose from, and its level is
            // the index of the next price.
            if (level == 0 || slot.AvailablePerkIds.Count() == 0) continue;
            if (!slot.SelectedPerkId.Get()) _account.Do().SelectPerk(slot.AvailablePerkIds[0]);
            if (level < std::ssize(prices) && CanPay(prices[level]))
                _account.Do().BuyPerkSlotUpgrade(heroId, slotId);
        }
    }
}

// One throw from 0 to 99 picks the step: up to 2 the clock, up to 4 a restart, up to 8 a check, up
// to 11 a match between checks, up to 13 a local match, the rest a command. While LockedSave is
// set, checks and matches drop through, so 5 to 13 all give a local match.
void SimulatedPlayer::DoAnything() {
    bool isInTutorial = _account->CommandStorage().LockedSave;
    int dice = _random.Next(100);
    if (dice < 3) {
        _account.Now += _random.Next(4 * 86400) - 86400;
    } else if (dice < 5) {
        if (_random.Next(2) == 0)
            _account->CommandStorage().TryTakeCommandsForProcessing(); // and never answered
        _account.Restart();
        _account.Do().StartSession();
    } else if (dice < 9 && !isInTutorial) {
        Check();
    } else if (dice < 12 && !isInTutorial) {
        Check();
        _account.Apply(PlayMatch());
        Check();
    } else if (dice < 14) {
        _account->ApplyLocalMatchResult(PlayMatch());
    } else {
        const CommandInfo& command = AllCommands()[_random.Next(static_cast<int>(AllCommands().size()))];
        // These two are made to be rejected, and cheats can lead anywhere, so they come seldom.
        if (command.Name == "ChangeError" || command.Name == "LogicError") return;
        // Three of four cheats are given up for a wholly new throw, which may become any kind of
        // step. The comparison takes in the groups from Cheat upwards, so the order of that enum
        // matters.
        if (command.Group >= CommandGroup::Cheat && _random.Next(4) > 0) return DoAnything();
        Arguments args;
        for (std::string_view rest = command.Parameters; !rest.empty();) {
            std::string_view parameter = rest.substr(0, rest.find(", "));
            // The last parameter has no separator after it, so min keeps the cut from running past
            // the end.
            rest.remove_prefix(std::min(parameter.size() + 2, rest.size()));
            args.push_back(RandomArgument(command.Name, parameter));
        }
        for (int times = _random.Next(8) == 0 ? 3 : 1; times > 0; times--)
            _account->Processor().Run(command.Name, args);
    }
}

Engine::JsonText SimulatedPlayer::RandomArgument(std::string_view command, std::string_view parameter) {
    if (parameter.starts_with("bool")) return {_random.Next(2) ? "true" : "false"};
    if (parameter.starts_with("const std::string"))
        return {std::array{"\"Ann\"", "\"\"", "\"Ёж\"", "\"abc\""}[_random.Next(4)]};
    if (parameter.starts_with("const std::vector")) return {"[3101,7]"};
    if (parameter.starts_with("VectorData"))
        return {Engine::Json::Write(VectorData{_random.Next(3) - 1, _random.Next(3)})};

    using enum EntityType;
    static constexpr std::pair<std::string_view, EntityType> Kinds[] = {
        {"levelPresetId", LevelConfig},
        {"heroId", Hero},
        {"cosmeticsId", CosmeticsItem},
        {"perkSlotId", AbilitySlot},
        {"perkId", Perk},
        {"socialNetworkId", SocialNetwork},
        {"categoryId", ProductCategory},
        {"productId", Product},
        {"roomId", ShipRoom},
        {"roadId", Road},
        {"id", Quest},
        {"questId", Quest},
        {"purposeId", DeltaPurpose},
        {"tutorialId", Tutorial},
        {"tutorialSlideId", TutorialSlide},
        {"refreshableId", TimeRefreshData},
        {"counterId", Counter},
        {"currencyId", Currency},
        {"careerNode", CareerNode},
        {"gameModeId", GameMode},
        {"levelId", Level},
        {"matchModifierId", MatchModifier},
        {"rewardGeneratorId", RewardGenerator},
        {"limitId", Limit},
        {"itemId", CosmeticsItem}};
    auto kind = std::ranges::find(Kinds, parameter.substr(parameter.find(' ') + 1),
                                  &std::pair<std::string_view, EntityType>::first);
    bool isAmount = parameter.ends_with("amount") || parameter.ends_with("time");
    // Names outside the table, and one in ten of those in it, get a plain number: -1 to 5, or -1
    // to 1998 for amounts and times. This is how wrong ids come in.
    if (kind == std::end(Kinds) || _random.Next(10) == 0)
        return {std::to_string(_random.Next(isAmount ? 2000 : 7) - 1)};
    // Commands that end in Element take ship items where the name alone would mean cosmetics. Pick
    // needs at least one id in the collection.
    return {std::to_string(
        Pick(Design::CollectionOf(
                 command.ends_with("Element") && kind->second == CosmeticsItem ? ShipItem : kind->second)
                 ->Ids(_design)))};
}

} // namespace Tests
