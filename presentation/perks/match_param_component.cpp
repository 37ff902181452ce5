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

Range SubtractValues(Range a, Range b) {
    return {a.first - b.first, a.second - b.second};
}

LocaleArgument CombineValue(Range range) {
    if (range.first == range.second) return range.first;
    return fmt::format("{0}\u2012{1}", range.first, range.second);
}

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
    /// Only the perk of that ability counts, if there is one.
    HeroWithPerks(const IMatchHeroParamProvider& hero, const HeroSlotsModel& slots,
                  std::optional<int> abilityId, const IPerkParamProvider& perks)
        : _hero(hero) {
        for (const SlotModel* slot : slots.OrderedSlots()) {
            const PerkModel* perk = slot->SelectedPerk.Get();
            if (!perk || slot->AbilityId != abilityId.value_or(slot->AbilityId)) continue;
            for (auto [type, factor] : perks.GetModifiers(perk->Static.Id, slot->Level.Get()))
                _factors.try_emplace(type, 1.0f).first->second *= factor;
        }
    }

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

int ShownLevel(const HeroModel& hero, bool awaitAnimation) {
    return std::max(hero.Level.Peek(), 1) - (awaitAnimation ? 1 : 0);
}

} // namespace

void MatchParamComponent::Data::SetActive(bool isActive) const {
    if (Content) Content->Object().SetActive(isActive);
}

const IMatchHeroParamProvider* MatchParamComponent::Begin(const HeroModel& hero) {
    _isReadyForUpgrade = [&hero] { return hero.UpgradeState.Peek() == HeroUpgradeState::Ready; };
    TrySet(_state, "Init");
    Disposables.Dispose();
    for (const Data& row : _params)
        row.SetActive(false);
    return Use<ContentService>().PresentationConfigs().GetConfig(hero.Id).Find<IMatchHeroParamProvider>();
}

MatchParamComponent::Data& MatchParamComponent::OpenRow(std::size_t index, const MatchParamData& param) {
    Data& row = _params[index];
    row.SetActive(true);
    if (row.Title) row.Title->Object().SetActive(true);
    TrySet(row.Content, param.Id);
    return row;
}

void MatchParamComponent::Fill(Data& row, const HeroModel& hero, bool awaitAnimation,
                               const Figure& figure) const {
    int level = ShownLevel(hero, awaitAnimation);
    auto [value, gain] = figure(level);
    std::tie(row.NewValue, row.NewNextValue) =
        awaitAnimation ? figure(level + 1) : std::pair<LocaleArgument, LocaleArgument>(0, 0);
    row.Value->SetValue(value);
    if (!row.NextValue) return;
    row.NextValue->Object().SetActive(awaitAnimation || _isReadyForUpgrade());
    row.NextValue->SetValue(gain);
}

void MatchParamComponent::FollowPerks(
    const Data& row, const HeroModel& hero, std::optional<int> abilityId,
    const IMatchHeroParamProvider& provider,
    std::function<MatchParams::Range(const IMatchHeroParamProvider&)> figure) {
    const IPerkParamProvider* perks = PerkParams(Use<ContentService>());
    if (!row.PerkGain || !perks) return;
    Disposables += Following(
        [=, &provider, &slots = *Use<PerksModel>().GetHeroSlots(hero.Id)] {
            return MatchParams::SubtractValues(figure(HeroWithPerks(provider, slots, abilityId, *perks)),
                                               figure(provider));
        },
        [label = row.PerkGain](MatchParams::Range gain) {
            label->Object().SetActive(gain != MatchParams::Range());
            label->SetValue(MatchParams::CombineValue(gain));
        });
}

void MatchParamComponent::SetHeroValue(const HeroModel& hero, const Params& matchParams,
                                       bool awaitAnimation) {
    const IMatchHeroParamProvider* provider = Begin(hero);
    for (std::size_t i = 0; provider && i < std::min(_params.size(), matchParams.size()); i++) {
        MatchParamType type = matchParams[i].Type;
        Data& row = OpenRow(i, matchParams[i]);
        Fill(row, hero, awaitAnimation, [&](int level) {
            float value = provider->GetValue(type, level);
            return std::pair(value, provider->GetValue(type, level + 1) - value);
        });
        FollowPerks(row, hero, {}, *provider,
                    [type, level = ShownLevel(hero, awaitAnimation)](const IMatchHeroParamProvider& from) {
                        float value = from.GetValue(type, level);
                        return MatchParams::ToIntTuple({value, value});
                    });
    }
}

void MatchParamComponent::SetAbilityValue(const HeroModel& hero, int abilityId, const Params& matchParams,
                                          bool awaitAnimation) {
    using namespace MatchParams;
    const IMatchHeroParamProvider* heroProvider = Begin(hero);
    TrySet(_content, abilityId);
    auto providers = Use<ContentService>()
                         .PresentationConfigs()
                         .GetConfig(abilityId)
                         .FindAll<IMatchAbilityParamProvider>();
    for (std::size_t i = 0; heroProvider && i < std::min(_params.size(), matchParams.size()); i++) {
        Data& row = OpenRow(i, matchParams[i]);
        for (const IMatchAbilityParamProvider* provider : providers) {
            if (provider->Type() != matchParams[i].Type) continue;
            Fill(row, hero, awaitAnimation, [&](int level) {
                Range value = ToIntTuple(provider->GetValue(*heroProvider, level));
                Range next = ToIntTuple(provider->GetValue(*heroProvider, level + 1));
                return std::pair(CombineValue(value), CombineValue(SubtractValues(next, value)));
            });
            FollowPerks(
                row, hero, abilityId, *heroProvider,
                [provider, level = ShownLevel(hero, awaitAnimation)](const IMatchHeroParamProvider& from) {
                    return ToIntTuple(provider->GetValue(from, level));
                });
        }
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
    ApplyValues(_isReadyForUpgrade());
    co_await TrySetAsync(_state, "In");
    co_await TrySetAsync(_state, "Out");
    co_await MainLoop().After(_tailDelayTime);
}

} // namespace Quarvel
