// The players of both teams, each with his hero, his kills and his deaths, and what the local hero can do.
#include "client/view_components/content/content_component.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/hud/hud_keys.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/perks_model.h"
#include "presentation/perks/perk_view.h"

namespace Quarvel {

using namespace Engine;

/// Its state is "LocalPlayer" or "NonLocalPlayer"; that of his hero "Choosing" or "Chosen"; that of the
/// ultimate, if it shows one, "Ready" or "NotReady"; and if it counts the seconds until he is back, "Fallen"
/// or "Standing". It has labels for what it shows.
class MatchInfoPlayerItemView final : public BaseElement {
public:
    /// It follows the player as long as what it gives is kept.
    Subscription Follow(MatchFacade& facade, int id) {
        if (_labelName) _labelName->SetValue(facade.Helper.GetPlayerName(id));
        _state->SetValue(id == facade.PlayerNetworkId() ? "LocalPlayer" : "NonLocalPlayer");
        _state->SetValue("Choosing");
        if (const int first = facade.Helper.GetFirstHero(id))
            _avatar->SetValue(facade.Helper.GetLooksId(first));
        ShowCounts(0, 0);
        _hero.On<"HeroNetworkId">([this, &facade](int hero) { SetHero(facade, hero); });
        _ultimate.On<"UltimateChargeProgress">([this](float progress) {
            _ultimateStatusImage->FillAmount = progress;
            _state->SetValue(progress < 1 ? "NotReady" : "Ready");
        });
        Disposables += facade.Bind(id, _hero);
        if (_labelSeconds) {
            _player.On<"State">([this](PlayerState) { ShowSeconds(); });
            _player.On<"RespawnTime">([this](int) { ShowSeconds(); });
            Disposables += facade.Bind(id, _player);
        }
        return OnRelease([self = Ref(this)] {
            if (self) self->Dispose();
        });
    }
    void ShowCounts(int kills, int deaths) {
        if (_labelKills) _labelKills->SetValue(kills);
        if (_labelDeaths) _labelDeaths->SetValue(deaths);
    }
    void Dispose() override {
        BaseElement::Dispose();
        _ultimateBinding.reset();
    }

private:
    void ShowSeconds() {
        const bool isOut = _player.Last<"State">() == PlayerState::Respawn;
        const int seconds = _player.Last<"RespawnTime">() + 1; // they come without their fractions
        _state->SetValue(isOut ? "Fallen" : "Standing");
        _labelSeconds->SetValue(seconds);
        // How long he was out in all isn't known to who joined or came back meanwhile: the ring tells the
        // last seconds.
        _ringSeconds->FillAmount = isOut ? std::min(static_cast<float>(seconds) / 5, 1.f) : 1;
    }

    void SetHero(MatchFacade& facade, int hero) {
        _ultimateBinding.reset();
        if (hero == 0) return; // he hasn't chosen yet
        _state->SetValue("Chosen");
        _avatar->SetValue(facade.Helper.GetLooksId(hero));
        std::optional<int> ultimate = facade.Helper.TryGetHeroUltimateId(hero);
        if (!ultimate || !_ultimateStatusImage) return;
        _ultimateStatusContent->SetValue(facade.Helper.GetAbilityId(*ultimate));
        _ultimateBinding = facade.Bind(*ultimate, _ultimate);
    }

    Ref<LocaleComponent> _labelName, _labelKills, _labelDeaths, _labelSeconds;
    Ref<ContentComponent> _avatar, _ultimateStatusContent;
    Ref<StateComponent> _state;
    Ref<Ui::Image> _ultimateStatusImage, _ringSeconds;
    Watch<ICurrentHeroOutputComponent> _hero;
    Watch<IUltimateAbilityOutputComponent> _ultimate;
    Watch<IPlayerOutputComponent> _player;
    Subscription _ultimateBinding;
    FIELDS(MatchInfoPlayerItemView, _labelName, _avatar, _labelKills, _labelDeaths, _labelSeconds,
           _ringSeconds, _state, _ultimateStatusImage, _ultimateStatusContent);
};
REGISTER_CONTENT(MatchInfoPlayerItemView);

/// Its state is "IsUltimate" or "NotUltimate".
class MatchInfoAbilityItemView final : public BaseElement {
public:
    void Show(int heroId, int abilityId, const AbilityPresentationData& data, const PerkModel* selectedPerk) {
        _hero->SetValue(heroId);
        _contentComponent->SetValue(abilityId);
        _stateComponent->SetValue(data.IsUltimateAbility ? "IsUltimate" : "NotUltimate");
        const auto button = _buttons.find(data.SlotId);
        const bool hasKey = button != _buttons.end(); // a weapon fires by itself
        _keyLabel->Object().Parent()->SetActive(hasKey);
        _key = hasKey ? ShowKey(Use<InputService>(), *_keyLabel, button->second) : Subscription();
        _perkView->Object().SetActive(selectedPerk != nullptr);
        if (selectedPerk) _perkView->SetData(*selectedPerk);
    }

private:
    Ref<ContentComponent> _contentComponent;
    Ref<ContentComponent> _hero; ///< whose it is
    Ref<StateComponent> _stateComponent;
    Ref<PerkView> _perkView;
    std::map<int, InputButtonType> _buttons; ///< by slot
    Ref<Ui::Label> _keyLabel;                ///< below the keycap
    Subscription _key;
    FIELDS(MatchInfoAbilityItemView, _contentComponent, _hero, _stateComponent, _perkView, _buttons,
           _keyLabel);
};
REGISTER_CONTENT(MatchInfoAbilityItemView);

/// One is the row at the top of the screen, the other the panel that tells the rest.
class MatchInfoViewComponent final : public MatchView {
public:
    MatchInfoViewComponent() : MatchView(Target::Environment) {
        _log.On<"Data">([this](const MatchResultLog& line) {
            if (line.LogType == MatchLogType::FinishHit)
                SetFalls(line, _falls[{line.TargetId, line.OwnerId}] + 1);
        });
        _sums.On<"Data">([this](const MatchResultLog& line) { SetFalls(line, line.Count); });
    }

private:
    void Init() override {
        _falls.clear();
        std::vector<int> allies, enemies;
        for (int id : Facade().Helper.PlayerIds()) {
            Disposables += BindTo(id, _sums);
            (Facade().IsAllied(id) ? allies : enemies).push_back(id);
        }
        std::ranges::stable_partition(allies, [&](int id) { return id == Facade().PlayerNetworkId(); });
        Fill(*_allies, allies);
        Fill(*_enemies, enemies);
        if (!_abilities) return;
        _hero.On<"HeroNetworkId">([this](int hero) { ShowAbilities(Facade().Helper.GetHeroId(hero)); });
        Disposables += BindTo(Facade().PlayerNetworkId(), _hero);
    }

    void SetFalls(const MatchResultLog& line, int count) {
        int& known = _falls[{line.TargetId, line.OwnerId}];
        known = std::max(known, count);
        for (int player : {line.TargetId, line.OwnerId}) {
            int kills = 0, deaths = 0;
            for (auto [players, times] : _falls) {
                kills += players.second == player ? times : 0;
                deaths += players.first == player ? times : 0;
            }
            if (auto& item = _items[player]) item->ShowCounts(kills, deaths);
        }
    }

    void ShowAbilities(int heroId) {
        const HeroModel* hero = Use<HeroesModel>().Get(heroId);
        if (!hero) return;
        auto* perks = TryUse<PerksModel>();
        const HeroSlotsModel* slots = perks ? perks->GetHeroSlots(heroId) : nullptr;
        _abilities->SetData(hero->ViewAbilities(), [this, heroId, slots](int abilityId, ItemView& view) {
            const AbilityPresentationData* data = Facade().Helper.TryGetAbilityData(abilityId);
            if (!data) return;
            const SlotModel* slot = slots ? slots->GetSlot(abilityId) : nullptr;
            view.GetItemComponent<MatchInfoAbilityItemView>().Show(
                heroId, abilityId, *data, slot ? slot->SelectedPerk.Peek() : nullptr);
        });
    }

    void Fill(ContainerComponent& list, const std::vector<int>& ids) {
        std::vector<std::string> squads;
        std::vector<Ref<StateComponent>> links;
        list.SetData(ids, [this](int id, ItemView& view) {
            _items[id] = &view.GetItemComponent<MatchInfoPlayerItemView>();
            Disposables += _items[id]->Follow(Facade(), id);
        });
        for (int id : ids) {
            squads.push_back(Facade().Helper.GetSquadId(id));
            links.push_back(_items[id]->Object().Find<StateComponent>());
        }
        SetLinks(squads, links);
    }

    Ref<ContainerComponent> _allies, _enemies, _abilities;
    std::map<int, Ref<MatchInfoPlayerItemView>> _items;
    std::map<std::pair<int, int>, int> _falls; ///< how often, by victim and killer
    Watch<IMatchLogOutputComponent> _log{*this};
    Watch<IMatchLogOutputComponent> _sums; ///< of all players, told when somebody comes back
    Watch<ICurrentHeroOutputComponent> _hero;
    FIELDS(MatchInfoViewComponent, _allies, _enemies, _abilities);
};
REGISTER_CONTENT(MatchInfoViewComponent);

} // namespace Quarvel
