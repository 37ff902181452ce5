/*
 * Fills a fixed set of rows with the figures of a hero, an ability or a perk, and swaps in the
 * numbers after an upgrade when that is played. Heroes and abilities go through SetRows, which
 * asks a Figure for the value at a level and at the two after it; perks take a path of their own,
 * because their figures are factors shown as percentages. Filling writes the visible labels at
 * once and stores what follows in NewValue and NewNextValue, which ApplyValues shows later. It
 * also replaces _isReadyForUpgrade, which Play reads, so the rows have to be filled before Play.
 */
#include "presentation/perks/match_param_component.h"

#include "design_data/storage/scriptable_storage.h"
#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/time/frame_loop.h"
#include "foundation/configs/level_storage.h"
#include "foundation/contracts/perk_param_provider.h"
#include "presentation/models/following.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/perks_model.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(MatchParamComponent);

namespace MatchParams {

Range ToIntTuple(std::pair<float, float> range) {
    return {Math::ToInt(range.first), Math::ToInt(range.second)};
}

// Works on each end by itself: from (20, 35) to (30, 50) the gain is (10, 15), which CombineValue
// writes as a range from 10 to 15.
Range SubtractValues(Range a, Range b) {
    return {a.first - b.first, a.second - b.second};
}

LocaleArgument CombineValue(Range range) {
    if (range.first == range.second) return range.first;
    return fmt::format("{0}\u2012{1}", range.first, range.second);
}

// Rounding to thousandths removes float noise: 1 - 0.9f is a little over 0.1, gives about
// 10.000002 as a percentage, and comes out as 10.
double GetViewModifierValue(float value) {
    return std::nearbyint(double(std::abs(value) * 100) * 1000) / 1000;
}

float GetDiff(float current, float next) {
    return std::abs(next - current);
}

std::vector<MatchParamData> OfAbility(const ContentService& content, const HeroModel& hero, int abilityId) {
    if (std::ranges::count(hero.ViewAbilities(), abilityId) == 0) return {};
    return content.GetParamContainer(abilityId).Values;
}

} // namespace MatchParams

namespace {

std::string PerkTechName(int perkId) {
    std::map<int, std::string> names = Packaged::Catalog().Content.AllTechNames();
    return names.contains(perkId) ? names[perkId] : std::to_string(perkId);
}

const IPerkParamProvider* PerkParams(const ContentService& content) {
    return content.LogicConfigs().GetLevelPreset<IPerkParamProvider>(content.LogicConfigs().MetaPerkPresetId);
}

/// A hero as he goes into a match.
class HeroWithPerks final : public IMatchHeroParamProvider {
public:
    /// With an ability, only its own perk counts.
    HeroWithPerks(const IMatchHeroParamProvider& hero, const HeroSlotsModel& slots,
                  std::optional<int> abilityId, const IPerkParamProvider& perks)
        : _hero(hero) {
        // Factors of one type multiply across the slots, starting from 1: perks of 1.5 and 1.2
        // give 1.8. Selection and level are read with Get, not Peek, since this runs inside
        // Following and the gain has to change with them.
        for (const SlotModel* slot : slots.OrderedSlots()) {
            const PerkModel* perk = slot->SelectedPerk.Get();
            if (!perk || (abilityId && slot->AbilityId != *abilityId)) continue;
            for (auto [type, factor] : perks.GetModifiers(perk->Static.Id, slot->Level.Get()))
                _factors.try_emplace(type, 1.0f).first->second *= factor;
        }
    }

    // Health is scaled here. The other modifiers don't touch these values, so a figure that
    // depends on one has to ask PerkFactor for it.
    float GetValue(MatchParamType type, int level, float scale) const override {
        return _hero.GetValue(
            type, level, type == MatchParamType::Hp ? scale * PerkFactor(PerkModifierType::HeroHp) : scale);
    }
    float BaseDamagePerLevel() const override { return _hero.BaseDamagePerLevel(); }
    float PerkFactor(PerkModifierType type) const override {
        auto it = _factors.find(type);
        return it == _factors.end() ? 1 : it->second;
    }

private:
    const IMatchHeroParamProvider& _hero;
    std::map<PerkModifierType, float> _factors;
};

} // namespace

void MatchParamComponent::Data::SetActive(bool isActive) const {
    if (Content) Content->Object().SetActive(isActive);
}

void MatchParamComponent::SetHeroValue(const HeroModel& hero, const Params& matchParams,
                                       bool awaitAnimation) {
    SetRows(hero, {}, matchParams, awaitAnimation, [](MatchParamType type) {
        return [type](const IMatchHeroParamProvider& from, int level) {
            float value = from.GetValue(type, level);
            return std::pair(value, value);
        };
    });
}

void MatchParamComponent::SetAbilityValue(const HeroModel& hero, int abilityId, const Params& matchParams,
                                          bool awaitAnimation) {
    TrySet(_content, abilityId);
    auto providers = Use<ContentService>()
                         .PresentationConfigs()
                         .GetConfig(abilityId)
                         .FindAll<IMatchAbilityParamProvider>();
    SetRows(hero, abilityId, matchParams, awaitAnimation, [&](MatchParamType type) {
        Figure figure;
        // With several providers of one type the last wins. With none the Figure stays empty, and
        // SetRows writes no numbers into that row. The Figure keeps a bare pointer, so the
        // provider has to outlive the row's subscription.
        for (const IMatchAbilityParamProvider* provider : providers)
            if (provider->Type() == type)
                figure = std::bind_front(&IMatchAbilityParamProvider::GetValue, provider);
        return figure;
    });
}

void MatchParamComponent::SetRows(const HeroModel& hero, std::optional<int> abilityId,
                                  const Params& matchParams, bool awaitAnimation,
                                  FunctionRef<Figure(MatchParamType)> figureOf) {
    using namespace MatchParams;
    const auto& content = Use<ContentService>();
    // Asked again when Play runs, so the hero has to live for as long as these rows may be played.
    _isReadyForUpgrade = [&hero] { return hero.UpgradeState.Peek() == HeroUpgradeState::Ready; };
    TrySet(_state, "Init");
    // Ends the gain subscriptions of the last fill, which would otherwise go on writing into rows
    // that now show something else.
    Disposables.Dispose();
    for (const Data& row : _params)
        row.SetActive(false);
    const auto* provider = content.PresentationConfigs().GetConfig(hero.Id).Find<IMatchHeroParamProvider>();
    // After an upgrade the hero already has the new level: at 5 this gives 4, so the row shows the
    // figure of 4 and stores that of 5, with the step from 5 to 6, for later. Without
    // awaitAnimation a hero at level 0 is shown as at 1.
    const int level = std::max(hero.Level.Peek(), 1) - (awaitAnimation ? 1 : 0);
    // Without a provider all rows stay hidden. With 3 rows and 5 parameters the last 2 are
    // dropped.
    for (std::size_t i = 0; provider && i < std::min(_params.size(), matchParams.size()); i++) {
        Data& row = _params[i];
        row.SetActive(true);
        if (row.Title) row.Title->Object().SetActive(true);
        TrySet(row.Content, matchParams[i].Id);
        Figure figure = figureOf(matchParams[i].Type);
        if (!figure) continue;

        const Range value = ToIntTuple(figure(*provider, level)),
                    next = ToIntTuple(figure(*provider, level + 1)),
                    after = ToIntTuple(figure(*provider, level + 2));
        row.Value->SetValue(CombineValue(value));
        // Only a fill with awaitAnimation stores numbers for later; after any other, ApplyValues
        // would write 0 over the figure.
        row.NewValue = awaitAnimation ? CombineValue(next) : 0;
        row.NewNextValue = awaitAnimation ? CombineValue(SubtractValues(after, next)) : 0;
        if (row.NextValue) {
            row.NextValue->Object().SetActive(awaitAnimation || _isReadyForUpgrade());
            row.NextValue->SetValue(CombineValue(SubtractValues(next, value)));
        }
        const IPerkParamProvider* perks = PerkParams(content);
        if (!row.PerkGain || !perks) continue;
        // The gain is the figure with perks less the figure without them, both turned into
        // integers first: 1250 against 1000 shows 250. At zero the label is hidden.
        Disposables += Following(
            [=, &slots = *Use<PerksModel>().GetHeroSlots(hero.Id)] {
                HeroWithPerks equipped(*provider, slots, abilityId, *perks);
                return SubtractValues(ToIntTuple(figure(equipped, level)), value);
            },
            [label = row.PerkGain](Range gain) {
                label->Object().SetActive(gain != Range());
                label->SetValue(CombineValue(gain));
            });
    }
}

void MatchParamComponent::SetPerkValue(const PerkModel& perk) {
    using namespace MatchParams;
    const auto& content = Use<ContentService>();
    int perkId = perk.Static.Id;
    _isReadyForUpgrade = [&slot = perk.Slot] { return slot.UpgradeState.Peek() == SlotUpgradeState::Ready; };
    TrySet(_state, "Init");
    TrySet(_content, perkId);
    const IPerkParamProvider* provider = PerkParams(content);
    if (provider == nullptr) return;

    int level = std::max(perk.Slot.Level.Peek(), 1);
    auto next = provider->GetModifiers(perkId, level + 1), after = provider->GetModifiers(perkId, level + 2);
    auto row = _params.begin();
    for (auto [type, current] : provider->GetModifiers(perkId, level)) {
        if (row == _params.end()) break;
        if (std::optional<int> paramId = content.TryGetPerkParam(perkId))
            TrySet(row->Content, *paramId);
        else
            Log::Error("No locale for {0} perk.", PerkTechName(perkId));
        // Factors become percentages: with 0.9, 0.85 and 0.8 at this level and the next two, the
        // row shows 10 with a step of 5, and stores 15 and 5 for Play.
        row->Value->SetValue(GetViewModifierValue(1 - current));
        row->NewValue = GetViewModifierValue(1 - next[type]);
        if (row->NextValue) {
            row->NextValue->Object().SetActive(_isReadyForUpgrade());
            row->NextValue->SetValue(GetViewModifierValue(GetDiff(current, next[type])));
            row->NewNextValue = GetViewModifierValue(GetDiff(next[type], after[type]));
        }
        ++row;
    }
}

void MatchParamComponent::ApplyValues(bool readyForUpgrade) {
    for (const Data& row : _params) {
        if (row.Value->Object().IsActive()) row.Value->SetValue(row.NewValue);
        if (!row.NextValue) continue;
        row.NextValue->Object().SetActive(readyForUpgrade);
        if (readyForUpgrade) row.NextValue->SetValue(row.NewNextValue);
    }
}

Task<> MatchParamComponent::Play() {
    // Readiness is asked at this moment, not at the fill, and the new figures are in place before
    // "In" starts.
    ApplyValues(_isReadyForUpgrade());
    co_await TrySetAsync(_state, "In");
    co_await TrySetAsync(_state, "Out");
    co_await MainLoop().After(_tailDelayTime);
}

} // namespace Quarvel
