/*
 * Draws the contents of a box and, separately, computes the range of currency amounts that a
 * generator can give. A draw walks the generator tree recursively: leaves append to one result
 * list, composites and multipliers descend into their elements. All steps of a walk share one
 * random sequence and one set of used generator ids, so reordering draws changes the contents for
 * the same seed. The range calculation walks the same tree without drawing and combines the
 * amounts per currency on the way up.
 */
#include "meta/mechanics/reward_generation.h"

#include <numeric>
#include <set>

#include "design_data/runtime/cosmetics_static_extension.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

using Element = Design::CompositeRewardGeneratorElement;

const Design::RewardGenerator& GeneratorOf(const Design::StaticData& design, const Element& element) {
    if (element.Type == CompositeRewardGeneratorElementType::InlineCompositeRewardGeneratorElement)
        return *element.RewardGenerator;
    if (element.Type == CompositeRewardGeneratorElementType::LinkCompositeRewardGeneratorElement)
        return design.RewardGeneratorsStatic.RewardGeneratorCollection.at(element.RewardGeneratorLink);
    throw std::runtime_error("Unknown CompositeRewardGeneratorElement");
}

// For a collection of 1, 2, 3 and a list of 2, Whitelist gives 2, Blacklist 1 and 3, and Any all
// three. A whitelist is returned as it stands, not checked against the collection. The other two
// follow the collection's order, on which later draws by position depend.
template<class Collection>
std::vector<int> Allowed(RewardChoosingStrategy strategy, const Collection& collection,
                         const std::vector<int>& listed) {
    if (strategy == RewardChoosingStrategy::Whitelist) return listed;
    if (strategy != RewardChoosingStrategy::Any && strategy != RewardChoosingStrategy::Blacklist)
        throw std::runtime_error("Unknown RewardChoosingStrategy " + Engine::EnumText(strategy));
    std::vector<int> ids;
    for (const auto& entry : collection)
        if (strategy == RewardChoosingStrategy::Any || !std::ranges::count(listed, entry.first))
            ids.push_back(entry.first);
    return ids;
}

std::vector<int> Where(std::vector<int> ids, Engine::FunctionRef<bool(int)> holds) {
    std::erase_if(ids, [&](int id) { return !holds(id); });
    return ids;
}

class Generation {
public:
    Generation(Accessors& meta, const CosmeticsMechanic& cosmetics, LogicRandom& random)
        : _meta(meta), _cosmetics(cosmetics), _random(random),
          _settings(*meta.Static.RewardGeneratorsStatic.Settings) {}

    void Generate(const Design::RewardGenerator& generator) {
        Budget::Nested nested(_meta.Budget);
        switch (generator.Type) {
        case RewardGeneratorType::CurrencyRewardGenerator:
            return Rewards.push_back(CurrencyRewardResult{
                generator.Currency, _random.GenerateInteger(*generator.AmountDistribution)});
        case RewardGeneratorType::HeroRewardGenerator:
            return Rewards.push_back(HeroRewardResult{PickHero(generator)});
        case RewardGeneratorType::PerkRewardGenerator:
            return Rewards.push_back(PerkRewardResult{PickPerk(generator)});
        case RewardGeneratorType::CosmeticsRewardGenerator:
            return Rewards.push_back(CosmeticsRewardResult{PickCosmeticsItem(generator)});
        case RewardGeneratorType::HeroCurrencyRewardGenerator:
            return SplitCards(generator);
        case RewardGeneratorType::CompositeRewardGenerator:
            return generator.UseAllGenerators ? GenerateAll(generator) : GenerateSome(generator);
        case RewardGeneratorType::MultiplierRewardGenerator:
            // The element is generated anew in each round, with its own draws, rather than one
            // result being multiplied. Neither its condition nor its one-use flag is checked here,
            // so a multiplier of 3 gives three rounds even for a one-use element.
            for (int i = 0; i < generator.Multiplier; i++, _meta.Budget.Pass())
                Generate(*generator.Element);
            return;
        default:
            throw std::runtime_error("Not implemented generation for " + Engine::EnumText(generator.Type));
        }
    }

    std::vector<RewardResult> Rewards;

private:
    void Generate(const Element& element) {
        const Design::RewardGenerator& generator = GeneratorOf(_meta.Static, element);
        // Recorded before descending, so a one-use element deeper in the tree that leads back to
        // this generator is already ruled out. The root does not pass through here and is not
        // recorded.
        _usedRewardGeneratorIds.insert(generator.Id);
        Generate(generator);
    }

    bool IsEligible(const Element& element) {
        if (element.MaxOneUsePerGeneration &&
            _usedRewardGeneratorIds.contains(GeneratorOf(_meta.Static, element).Id))
            return false;
        return _meta.Condition.Check(element.CustomEnable);
    }

    void GenerateAll(const Design::RewardGenerator& generator) {
        // Eligibility is checked right before each element, so what an earlier one used can rule
        // out a later one.
        for (const Element& element : generator.RewardGenerators)
            if (IsEligible(element)) Generate(element);
    }

    void GenerateSome(const Design::RewardGenerator& generator) {
        std::vector<int> weights;
        // Ineligible elements keep their place with weight 0, because the drawn indexes must match
        // positions in RewardGenerators. Here the whole list is judged before the draw, unlike in
        // GenerateAll.
        for (const Element& element : generator.RewardGenerators)
            weights.push_back(IsEligible(element) ? element.Weight : 0);
        for (int index : _random.TakeRandomWeighted(weights, generator.CountOfGeneratorsToUse))
            Generate(generator.RewardGenerators[index]);
    }

    /// The first things are found in the order of a list, without a draw.
    std::optional<int> FirstOf(int listId, Engine::FunctionRef<bool(int)> isWanted) {
        for (int id : _meta.Entities.GetConstantEntityCollection(listId).Entities)
            if (isWanted(id)) return id;
        return std::nullopt;
    }

    std::vector<int> AllowedHeroes(const Design::RewardGenerator& generator) {
        return Allowed(generator.ChoosingStrategy, _meta.Static.HeroesStatic.HeroCollection,
                       generator.Heroes);
    }

    // With heroes 1, 2, 3 allowed, 1 unlocked and a roster of 3, 2, the pick is 3 without a draw.
    // Once the roster has no lacking hero, a random lacking one is picked, and when none is
    // lacking, any allowed one, which is then a duplicate.
    int PickHero(const Design::RewardGenerator& generator) {
        std::vector<int> allowed = AllowedHeroes(generator);
        std::vector<int> lacking = Where(allowed, [&](int id) { return !_meta.Heroes.IsHeroUnlocked(id); });
        auto next = FirstOf(_settings.StartingHeroesRoster,
                            [&](int id) { return std::ranges::count(lacking, id) > 0; });
        return next ? *next : _random.PickRandom(lacking.empty() ? allowed : lacking);
    }

    int PickPerk(const Design::RewardGenerator& generator) {
        const auto& perks = _meta.Static.PerksStatic.PerkCollection;
        // Perks of locked heroes are dropped first, so even the starting order cannot give one.
        std::vector<int> allowed =
            Where(Allowed(generator.ChoosingStrategy, perks, generator.Perks),
                  [&](int id) { return _meta.Heroes.IsHeroUnlocked(perks.at(id).HeroId); });
        auto withStatus = [&](PerkDropStatus status) {
            return Where(allowed, [&](int id) { return _meta.Heroes.GetPerkDropStatus(id) == status; });
        };
        std::vector<int> ready = withStatus(PerkDropStatus::ReadyToDrop);
        if (auto next = FirstOf(_settings.StartingPerksOrder,
                                [&](int id) { return std::ranges::count(ready, id) > 0; }))
            return *next;
        std::vector<int> owned = withStatus(PerkDropStatus::AlreadyUnlocked);
        // Falls back step by step: a perk that is ready, then one already owned, then any allowed
        // perk, for when all of them have some other status.
        return _random.PickRandom(!ready.empty() ? ready : !owned.empty() ? owned : allowed);
    }

    int PickCosmeticsItem(const Design::RewardGenerator& generator) {
        // The starting order comes before the generator's own distributions and ignores them.
        // After it, type, rarity and item are drawn in turn, and the item may be one that the
        // player already has.
        if (auto next = FirstOf(_settings.StartingCosmeticsOrder,
                                [&](int id) { return !_cosmetics.IsItemUnlocked(id); }))
            return *next;
        const auto& type = _random.PickRandomWeighted(generator.CosmeticsTypeDistribution);
        int rarity = _random.PickRandomWeighted(type.RarityDistribution).Rarity;
        return _random.PickRandom(CosmeticsStaticExtension::GetCommonCosmeticsItemIds(
            _meta.Static.CosmeticsStatic, type.Type, rarity));
    }

    /// Among some of the player's heroes; the last one gets the rest.
    void SplitCards(const Design::RewardGenerator& generator) {
        std::vector<int> owned =
            Where(AllowedHeroes(generator), [&](int id) { return _meta.Heroes.IsHeroUnlocked(id); });
        std::vector<int> heroes = _random.TakeRandom(owned, generator.HeroesCount);
        int left = generator.CurrencyAmount;
        for (std::size_t i = 0; i < heroes.size() && left >= 1; i++) {
            int part = left;
            if (i + 1 < heroes.size()) {
                double coefficient =
                    _random.GenerateDecimal(*_settings.HeroCardsSplitCoefficientDistribution);
                // For 100 cards, HeroesCount 3 and coefficients 1.2 and 0.9, the first hero gets
                // 1.2 / 3 * 100 = 40, the second 0.9 / 3 * 60 = 18 and the last 42. A large
                // coefficient is cut to what is left, so the total is not exceeded.
                part = std::min(RoundHalfToEven(coefficient / generator.HeroesCount * left), left);
            }
            // A part rounded to 0 makes no reward; its cards stay in the rest for the next heroes.
            if (part >= 1)
                Rewards.push_back(CurrencyRewardResult{
                    _meta.Static.HeroesStatic.HeroCollection.at(heroes[i]).HeroCardsCurrency, part});
            left = WrappingSubtract(left, part);
        }
    }

    Accessors& _meta;
    const CosmeticsMechanic& _cosmetics;
    LogicRandom& _random;
    const Design::RewardGeneratorSettings& _settings;
    std::set<int> _usedRewardGeneratorIds;
};

} // namespace

std::vector<RewardResult> GenerateRewards(Accessors& meta, const CosmeticsMechanic& cosmetics,
                                          int rewardGeneratorId) {
    // One sequence, asked for by the root's id, serves the whole tree.
    LogicRandom random = meta.Random.GetLogicRandom(rewardGeneratorId);
    Generation generation(meta, cosmetics, random);
    generation.Generate(meta.Static.RewardGeneratorsStatic.RewardGeneratorCollection.at(rewardGeneratorId));
    return std::move(generation.Rewards);
}

std::map<int, int> FindCurrenciesBoundaries(Container& rules, const Design::RewardGenerator& generator,
                                            Boundary boundary) {
    Budget::Nested nested(rules.Budget);
    auto extreme = [&](double a, double b) {
        return Truncate(boundary == Boundary::Least ? std::min(a, b) : std::max(a, b));
    };
    auto ofElement = [&](const Element& element) {
        return FindCurrenciesBoundaries(rules, GeneratorOf(rules.Static, element), boundary);
    };
    std::map<int, int> amounts;
    if (generator.Type == RewardGeneratorType::CurrencyRewardGenerator) {
        for (const Design::IntegerDistributionRange& range : generator.AmountDistribution->Ranges) {
            // Starts from a real range value, not from 0, which would otherwise win as the least.
            // Ranges 5 to 10 and 20 to 30 give 5 for Least and 30 for Most.
            int& amount = amounts.try_emplace(generator.Currency, range.MinValue).first->second;
            amount = extreme(amount, extreme(range.MinValue, range.MaxValue));
        }
    } else if (generator.Type == RewardGeneratorType::MultiplierRewardGenerator) {
        for (auto [currencyId, amount] : ofElement(*generator.Element))
            amounts[currencyId] = Truncate(static_cast<double>(amount) * generator.Multiplier);
    } else if (generator.Type == RewardGeneratorType::CompositeRewardGenerator) {
        std::map<int, std::vector<int>> byCurrency;
        for (const Element& element : generator.RewardGenerators)
            for (auto [currencyId, amount] : ofElement(element))
                byCurrency[currencyId].push_back(amount);
        for (auto& [currencyId, values] : byCurrency) {
            // After sorting, the least total is the sum of the first amounts and the most that of
            // the last: 10, 20, 50 with two used give 30 and 70. The clamp keeps the count within
            // the list, and summing as double avoids integer overflow.
            std::ranges::sort(values);
            int used = static_cast<int>(values.size());
            if (!generator.UseAllGenerators) used = std::clamp(generator.CountOfGeneratorsToUse, 0, used);
            amounts[currencyId] = extreme(std::accumulate(values.begin(), values.begin() + used, 0.0),
                                          std::accumulate(values.end() - used, values.end(), 0.0));
        }
    }
    // Types without a branch above, hero cards among them, add no entry, so callers must expect a
    // currency to be absent.
    return amounts;
}

} // namespace Quarvel::Meta
