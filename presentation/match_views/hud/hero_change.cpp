// While he waits to spawn, the local player may take another of his heroes.
#include "client/view_components/content/content_component.h"
#include "client/view_components/context_element.h"
#include "client/view_components/input/selection.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/texts/locale_component.h"
#include "design_data/records/static_data.h"
#include "engine/ui/canvas.h"
#include "meta/logic/client_meta_facade.h"
#include "network/match/match_service.h"
#include "network/social/social_service.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/hud/hud_keys.h"
#include "presentation/models/cosmetics_model.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/perks_model.h"
#include "presentation/models/quests_model.h"
#include "presentation/perks/perk_view.h"

namespace Quarvel {

using namespace Engine;

// One entry of the list of heroes: his looks, level and perks, and the name of another player who
// has taken him.
class HeroHudItemView final : public BaseElement {
public:
    void SetHeroLevel(int level) { _heroLevel->SetValue(level); }
    void SetPlayerName(const std::string& name) { _playerName->SetValue(name); }
    /// A perk's view without a perk is "Empty", or "None" while its slot is locked.
    void SetData(int looksId, const std::vector<const SlotModel*>& slots) {
        _content->SetValue(looksId);
        // Goes by the views, not the slots. With four views and two slots, the last two views
        // count as locked and show "None".
        for (std::size_t i = 0; i < _perks.size(); i++) {
            bool isUnlocked = i < slots.size() && slots[i]->IsUnlocked.Peek();
            if (const PerkModel* perk = isUnlocked ? slots[i]->SelectedPerk.Peek() : nullptr)
                _perks[i]->SetData(*perk);
            else
                Ref(_perks[i]->Object().Find<StateComponent>())->SetValue(isUnlocked ? "Empty" : "None");
        }
    }

    Ref<SelectionComponent> Selection;

private:
    Ref<ContentComponent> _content;
    Ref<LocaleComponent> _playerName, _heroLevel;
    std::vector<Ref<PerkView>> _perks;
    FIELDS(HeroHudItemView, _content, FIELD_AS(Selection, "_selectionComponent"), _playerName, _heroLevel,
           _perks);
};
REGISTER_CONTENT(HeroHudItemView);

/// Whose icon stands for the reward: of several things, the first.
int PictureOf(const Design::RewardDescription& reward, const Design::StaticData& design) {
    // Only a link leads on to a collection of rewards; other rewards carry their own id.
    if (reward.Type != RewardDescriptionType::LinkRewardDescription) return reward.GetRewardId();
    // Both lookups throw if the link is unknown or its collection is empty.
    const Design::RewardItem& first =
        design.RewardGeneratorsStatic.RewardCollection.at(reward.RewardId).Values.at(0);
    // Which field holds the id depends on the item's type, currency or counter.
    return first.Type == RewardItemType::RewardCurrencyItem ? int(first.CurrencyId) : int(first.CounterId);
}

/// What to do, how far he has come, and a picture of what it brings.
class QuestItemViewHud final : public BaseContextElement {
public:
    void SetQuestModel(const QuestModel& quest) {
        _content->SetValue(quest.TaskStatic.Id);
        _reward->SetValue(PictureOf(quest.Reward(), Use<const Design::StaticData>()));
        _progress->SetValues(WholeValue(quest.CurrentProgress().Peek()), WholeValue(quest.MaxProgress));
        SetData(quest.Data.get());
    }

private:
    Ref<ContentComponent> _content, _reward;
    Ref<LocaleComponent> _progress;
    FIELDS_OF(QuestItemViewHud, BaseContextElement, _content, _reward, _progress);
};
REGISTER_CONTENT(QuestItemViewHud);

/// Its state is "ChangeHeroLocked" for a player with one hero, else "ChangeHeroUnlocked". Each entry is
/// "Locked" or "Unlocked", "HasQuests" or "HasNoQuests", "Free" or "Occupied", "Available" or "Unavailable".
class HeroChangeViewComponent final : public MatchView, public ILoadObjectHandler {
public:
    HeroChangeViewComponent() : MatchView(Target::LocalPlayer) {
        // No list means that nobody has taken a hero, and is treated as an empty one.
        _available.On<"UsedHeroNetworkIds">([this](const std::optional<std::vector<int>>& heroes) {
            SetUsedHeroes(heroes.value_or(std::vector<int>()));
        });
        // The selection follows the hero that the match reports. Choose only writes the input and
        // leaves _selected alone, so a wish that isn't granted doesn't show as chosen here.
        _current.On<"HeroNetworkId">([this](int hero) {
            _selected.Set(hero);
            ShowQuests(hero);
            Facade().Events.SetHero(EntityNetworkId(), Facade().Helper.GetHeroId(hero));
        });
    }

    /// To the next hero that can be had on that side, for a game pad.
    void Step(int direction) {
        // Signed on purpose, as `direction` may be negative.
        auto count = std::ssize(_choices);
        auto from = std::ranges::find(_choices, _selected.Peek()) - _choices.begin();
        // Stops one short of a full round, so the hero he started from isn't tried again. With one
        // choice or none nothing happens.
        for (int step = 1; step < count; step++) {
            // Adding the count keeps the dividend positive for a direction of -1, as a negative
            // remainder would be no valid index. From index 0 of three, one step back gives (0 + 3
            // - 1) % 3 = 2.
            int hero = _choices[(from + count + step * direction) % count];
            if (IsFree(_heroPlayers[Facade().Helper.GetHeroId(hero)].Peek())) return Choose(hero);
        }
    }
    ACTIONS(HeroChangeViewComponent, Step);

private:
    static constexpr int Nobody = -1; ///< as the hero of an unknown entity

    void Init() override {
        // From the id of a hero to his network id in this match.
        std::map<int, int> matchHeroes;
        for (int networkId : Facade().Helper.GetPlayerHeroes(EntityNetworkId()))
            matchHeroes[Facade().Helper.GetHeroId(networkId)] = networkId;
        _state->SetValue(matchHeroes.size() == 1 ? "ChangeHeroLocked" : "ChangeHeroUnlocked");
        // With a single hero there is nothing to choose, so neither the entries nor the update are
        // set up.
        if (matchHeroes.size() == 1) return;
        // Lists every hero of the model, not only those brought along. For the others the lookup
        // in the map gives 0, which SetUpEntry takes as absent; it may insert that entry, hence
        // the lambda's own, mutable copy.
        _heroes->SetData(Use<HeroesModel>().OrderedHeroes(),
                         [this, matchHeroes](const HeroModel* hero, ItemView& view) mutable {
                             SetUpEntry(*hero, matchHeroes[hero->Id], view);
                         });
        Join(UpdateGroup::Hud, [this] {
            // Waits until the panel is at least half visible, because Choose ignores anything
            // earlier. The exchange is reached only then, so the usual hero is tried once and not
            // on each update.
            if (_alphaGroup->Alpha >= 0.5f && !std::exchange(_hasBegun, true)) TakeUsualHero();
            // The figure needs less than a choice does: it is there as soon as the panel begins to
            // fade in.
            const bool isOpen = _alphaGroup->Alpha > 0 && Object().IsActive();
            ShowFigure(isOpen ? Facade().Helper.GetHeroId(_selected.Peek()) : Nobody);
        });
    }
    /// Who has chosen nobody begins with the hero he has played last, or else with his first.
    void TakeUsualHero() {
        // 0 means that no hero has been chosen yet.
        if (_selected.Peek() != 0) return;
        const auto* account = TryUse<Meta::ClientMetaFacade>();
        // Without an account this is 0, and the heroes are then tried in their listed order unless
        // one has that id.
        const auto last = account ? account->Mechanics().GetValue(CounterLabelType::LastPlayedHero) : 0;
        std::vector<int> heroes = _choices;
        // Brings the last played hero to the front and keeps the order of the rest: 4, 7, 9 with 9
        // played last become 9, 4, 7. If another player holds 9, the search below goes on to 4.
        std::ranges::stable_partition(heroes,
                                      [&](int hero) { return Facade().Helper.GetHeroId(hero) == last; });
        auto isFree = [&](int hero) { return IsFree(_heroPlayers[Facade().Helper.GetHeroId(hero)].Peek()); };
        auto usual = std::ranges::find_if(heroes, isFree);
        if (usual != heroes.end()) Choose(*usual);
    }
    void OnDisposing() override {
        // SetUpEntry appends to _choices, so without this a later Init would list the same heroes
        // twice, and no usual hero would be taken.
        _hasBegun = false;
        _choices.clear();
        _cachedHeroQuests.clear();
    }

    /// `networkId` is 0 for a hero that he hasn't brought along.
    void SetUpEntry(const HeroModel& hero, int networkId, ItemView& view) {
        auto& item = view.GetItemComponent<HeroHudItemView>();
        auto& state = view.GetItemComponent<StateComponent>();
        // A level of 0 stands for a hero he doesn't own.
        const bool isUnlocked = hero.Level.Peek() > 0;
        item.SetHeroLevel(hero.Level.Peek());
        // A hero who isn't in the match has no chosen looks there, so his own id is used.
        item.SetData(networkId != 0 ? Facade().Helper.GetLooksId(networkId) : hero.Id,
                     Use<PerksModel>().GetHeroSlots(hero.Id)->OrderedSlots());
        state.SetValue(isUnlocked ? "Unlocked" : "Locked");

        std::vector<QuestPtr> quests = QuestsOf(hero.Id);
        state.SetValue(quests.empty() ? "HasNoQuests" : "HasQuests");
        const bool isAtHand = isUnlocked && networkId != 0;
        // The first use of the key creates the property, empty and thus free; SetUsedHeroes
        // updates only heroes that have one. The handler holds references to the entry's
        // components, so the entry must outlive the subscription in Disposables.
        Disposables += _heroPlayers[hero.Id].Subscribe([=, this, &item, &state](std::optional<int> player) {
            state.SetValue(IsFree(player) ? "Free" : "Occupied");
            // Being free isn't enough: a locked hero, or one not brought along, stays
            // "Unavailable".
            state.SetValue(isAtHand && IsFree(player) ? "Available" : "Unavailable");
            item.SetPlayerName(IsFree(player) ? "" : Facade().Helper.GetPlayerName(*player));
        });

        // Who isn't in the match ends here, without a tap, a key or a place among the choices.
        if (networkId == 0) return item.Selection->SetData(false, true);
        item.Selection->SetData(networkId, _selected);
        view.GetItemComponent<InputTapComponent>().SetTapListener([this, networkId] { Choose(networkId); });
        // Reads the size before the hero is added: the first gets Digit1, the ninth Digit9, and
        // later ones have no key. Adding him first would shift every key by one.
        if (_choices.size() < 9)
            view.GetItemComponent<HudKey>().SetKeys(
                {KeyCode(static_cast<int>(KeyCode::Digit1) + _choices.size())});
        _choices.push_back(networkId);
        // Moved away last, since the state above still needed to know whether the list was empty.
        _cachedHeroQuests[networkId] = std::move(quests);
    }

    std::vector<QuestPtr> QuestsOf(int heroId) const {
        constexpr std::size_t most = 3;
        auto* social = TryUse<SocialService>();
        // A squad of one is no squad, so its quests are left out as well.
        const bool isInSquad = social && social->Squad().CurrentSquad().Peek().size() > 1;
        const auto* match = TryUse<MatchService>();
        // Practice counts no deeds of a match, only its end.
        const bool isPractice = match && match->IsPractice();
        std::vector<QuestPtr> quests = Use<QuestsModel>().GetActiveMatchQuestsByHero(heroId);
        // Filtered before the cut to three, so that a quest which can't count now doesn't take the
        // place of one that can. Of five quests with three for squads, a lone player sees two.
        std::erase_if(quests, [&](const QuestPtr& quest) {
            return (quest->IsSquad() && !isInSquad) ||
                   (isPractice && quest->TaskStatic.CheckType == TaskCheckType::MatchLog);
        });
        // The minimum keeps a shorter list from being padded with empty pointers.
        quests.resize(std::min(quests.size(), most));
        return quests;
    }

    // A hero that the local player holds himself is free to him, so his own entry shows neither
    // "Occupied" nor his name.
    bool IsFree(std::optional<int> player) const { return !player || player == EntityNetworkId(); }

    void Choose(int heroNetworkId) const {
        // Taps, keys or steps while the panel is less than half visible change nothing.
        if (_alphaGroup->Alpha >= 0.5f) Facade().Input().SetValue<IChangeHeroInputComponent>(heroNetworkId);
    }

    void SetUsedHeroes(const std::vector<int>& networkIds) {
        std::map<int, std::optional<int>> players;
        for (int id : networkIds)
            players[Facade().Helper.GetHeroId(id)] = Facade().Helper.TryGetOwnerPlayerNetworkId(id, true);
        // The lookup gives no player for a hero missing from the new list, so one who has been
        // given up becomes free again.
        for (auto& [heroId, player] : _heroPlayers)
            player.Set(players[heroId]);
    }

    /// The figure wears what he wears in this match.
    void OnLoad(SceneObject& figure) override {
        // Goes by the hero selected when the figure arrives, and offers each item of his outfit to
        // every listener in the figure.
        for (int itemId : Facade().Helper.GetOutfit(_selected.Peek()))
            for (IContentIdListener* listener : figure.FindAll<IContentIdListener>())
                listener->SetContentId(itemId);
    }

    /// The chosen one. He has a stage of his own, and leaves it when nobody looks.
    void ShowFigure(int heroId) {
        // Called on each update, so the exchange lets only a change through. The new id is noted
        // even when there is no cosmetics model.
        if (std::exchange(_shownHero, heroId) == heroId || !TryUse<CosmeticsModel>()) return;
        _figure->Object().SetActive(heroId != Nobody);
        // Without a hero the content is disposed of, not merely hidden.
        heroId != Nobody ? _figure->SetValue(heroId) : _figure->Dispose();
    }

    void ShowQuests(int heroNetworkId) {
        auto quests = _cachedHeroQuests.find(heroNetworkId);
        // Only heroes with an entry that can be chosen are in the cache; for another, or one
        // without quests, the whole list is hidden.
        const bool hasSome = quests != _cachedHeroQuests.end() && !quests->second.empty();
        _quests->Object().SetActive(hasSome);
        if (!hasSome) return;
        _quests->SetData(quests->second, [](const QuestPtr& quest, ItemView& view) {
            view.GetItemComponent<QuestItemViewHud>().SetQuestModel(*quest);
        });
    }

    Ref<Ui::CanvasGroup> _alphaGroup;
    Ref<ContainerComponent> _heroes, _quests;
    Ref<StateComponent> _state;
    Ref<ContentComponent> _figure;
    FIELDS(HeroChangeViewComponent, _alphaGroup, _heroes, _quests, _state, _figure);

    Watch<IAvailableHeroOutputComponent> _available{*this};
    Watch<ICurrentHeroOutputComponent> _current{*this};
    std::map<int, Property<std::optional<int>>> _heroPlayers; ///< who plays each kind of hero
    // A network id, not a hero's id; 0 until one is reported.
    Property<int> _selected;
    bool _hasBegun = false;
    int _shownHero = Nobody;
    std::vector<int> _choices; ///< the network ids of his heroes, as they are listed
    std::map<int, std::vector<QuestPtr>> _cachedHeroQuests;
};
REGISTER_CONTENT(HeroChangeViewComponent);

} // namespace Quarvel
