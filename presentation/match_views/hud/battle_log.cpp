// Who has finished whom: the feed, the callouts of the own takedowns, and who has finished the local player.
#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "foundation/extensions/collection_extensions.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

/// Shows the lines of the match's log that are of its types. The same line within a second shows once.
class BattleLogViewBase : public MatchView {
protected:
    BattleLogViewBase() : MatchView(Target::Environment) {
        _log.On<"Data">([this](const MatchResultLog& line) {
            const auto* filter =
                CollectionExtensions::FindLast(_logFilters, line.LogType, &FilterElement::LogType);
            if (!filter || !CheckCanShow(line)) return;
            if (!_showOnlyIfKillerIsLocal || line.OwnerId == Facade().PlayerNetworkId())
                ShowLog(line, filter->ShowCount ? line.Count : 0);
        });
    }
    virtual void ShowLog(const MatchResultLog& line, int count) = 0;

private:
    struct FilterElement {
        MatchLogType LogType = MatchLogType::FinishHit;
        bool ShowCount = false;
        FIELDS(FilterElement, LogType, ShowCount);
    };

    bool CheckCanShow(const MatchResultLog& line) {
        double now = MainLoop().Clock.Time;
        std::erase_if(_recent, [&](const auto& entry) { return entry.second <= now; });
        if (std::ranges::none_of(_recent, [&](const auto& entry) { return entry.first == line; })) {
            _recent.emplace_back(line, now + 1);
            return true;
        }
        Log::Warning("Prevented battle log display: {0} killed {1}",
                     Facade().Helper.GetPlayerName(line.OwnerId),
                     Facade().Helper.GetPlayerName(line.TargetId));
        return false;
    }

    std::vector<FilterElement> _logFilters = std::vector<FilterElement>(1);
    bool _showOnlyIfKillerIsLocal = false;
    Watch<IMatchLogOutputComponent> _log{*this};
    std::vector<std::pair<MatchResultLog, double>> _recent; ///< each with the time at which it may show again
    FIELDS(BattleLogViewBase, _logFilters, _showOnlyIfKillerIsLocal);
};

/// One line of the feed. It is in use until its states "Show" and "Hide" have both been played. It plays
/// "MakeRoom" when a newer one has come above it, and is in "ByPlayer" or "ByNobody", and in "Mine" or
/// "Others".
class BattleLogItem final : public SceneComponent {
public:
    struct Element {
        Ref<StateComponent> State; ///< on its root: "Ally" or "Enemy", "ShowFX" or "HideFX"
        Ref<ContentComponent> Content;
        Ref<LocaleComponent> Name;
        FIELDS(Element, State, Content, Name);

        void Show(const MatchFacade& facade, int player, int hero, bool useFX) const {
            State->Object().SetActive(player != 0);
            if (player == 0) return;
            Name->SetValue(facade.Helper.GetPlayerName(player));
            TrySet(Content, facade.Helper.GetLooksId(hero));
            State->SetValue(facade.IsAllied(player) ? "Ally" : "Enemy");
            State->SetValue(useFX ? "ShowFX" : "HideFX");
        }
    };

    Task<> Show(const MatchFacade& facade, const MatchResultLog& line, int count) {
        Object().SetActive(true);
        Object().SetAsFirstSibling();
        _killer.Show(facade, line.OwnerId, line.OwnerHeroNetworkId, count > 4);
        _victim.Show(facade, line.TargetId, line.TargetHeroNetworkId, false);
        _state->SetValue(line.OwnerId != 0 ? "ByPlayer" : "ByNobody");
        const int me = facade.PlayerNetworkId();
        _state->SetValue(line.OwnerId == me || line.TargetId == me ? "Mine" : "Others");
        co_await _state->SetValueAsync("Show");
        co_await MainLoop().After(_lifeTime);
        co_await _state->SetValueAsync("Hide");
        Object().SetActive(false);
    }
    void MakeRoom() const { _state->PlayState("MakeRoom"); }

private:
    Element _killer, _victim;
    Ref<StateComponent> _state;
    float _lifeTime = 4;
    FIELDS(BattleLogItem, _killer, _victim, _state, _lifeTime);
};
REGISTER_CONTENT(BattleLogItem);

/// Its object's layout places the lines, the newest first.
class BattleLogViewComponent final : public BattleLogViewBase {
    void Create() override {
        for (int i = 0; i < _initialItemsPoolSize; i++)
            CreateItem();
    }

    BattleLogItem& CreateItem() {
        SceneObject& item = Facade().Entities.Instantiate(*_logItemPrefab, Object());
        item.SetActive(false);
        return *item.Find<BattleLogItem>();
    }

    void ShowLog(const MatchResultLog& line, int count) override {
        BattleLogItem* idle = nullptr;
        for (const auto& child : Object().Children()) {
            if (auto* item = child->Find<BattleLogItem>(); child->IsActiveSelf())
                item->MakeRoom();
            else
                idle = item;
        }
        if (!idle) {
            Log::Warning("Battle log has insufficient capacity ({0}). Creating new item...",
                         Object().Children().size());
            idle = &CreateItem();
        }
        Tasks.Start(idle->Show(Facade(), line, count));
    }

    Ref<SceneObject> _logItemPrefab;
    int _initialItemsPoolSize = 0;
    FIELDS_OF(BattleLogViewComponent, BattleLogViewBase, _logItemPrefab, _initialItemsPoolSize);
};
REGISTER_CONTENT(BattleLogViewComponent);

/// Its states are "Clear", "DoubleKill" and "TeamKill", and "Pop" when the one that shows comes again.
class ComboKillLogView final : public BattleLogViewBase {
    void Init() override { _state->SetValue(_lastState = "Clear"); }
    void ShowLog(const MatchResultLog&, int count) override {
        Tasks.Clear();
        Tasks.Start(Play(count < 2 ? "Clear" : count == 2 ? "DoubleKill" : "TeamKill"));
    }
    Task<> Play(std::string state) {
        _state->PlayState(state == _lastState ? "Pop" : state);
        _lastState = state;
        co_await MainLoop().After(_showTime);
        Init();
    }

    Ref<StateComponent> _state;
    float _showTime = 1;
    std::string _lastState;
    FIELDS_OF(ComboKillLogView, BattleLogViewBase, _state, _showTime);
};
REGISTER_CONTENT(ComboKillLogView);

/// Its states are "Show" and "Hide", "First" or "InARow", and "ShowFX" from five on, else "HideFX". Beside
/// the first is the face of the beaten; a row has that of whose it is.
class KillStreakLogView final : public BattleLogViewBase {
    void ShowLog(const MatchResultLog& line, int count) override {
        _state->SetValue(count >= 5 ? "ShowFX" : "HideFX");
        if (count < 1) return;
        Tasks.Clear();
        const int hero = count == 1 ? line.TargetHeroNetworkId : line.OwnerHeroNetworkId;
        Tasks.Start(Play(Facade().Helper.GetLooksId(hero), count));
    }
    Task<> Play(int looks, int count) {
        co_await MainLoop().After(_delay);
        _face->SetValue(looks);
        _state->SetValue(count == 1 ? "First" : "InARow");
        _locale->SetValue(count);
        _state->PlayState("Show");
        co_await MainLoop().After(_lifeTime);
        _state->PlayState("Hide");
    }

    Ref<StateComponent> _state;
    Ref<LocaleComponent> _locale;
    Ref<ContentComponent> _face;
    float _delay = 0, _lifeTime = 2;
    FIELDS_OF(KillStreakLogView, BattleLogViewBase, _state, _locale, _face, _delay, _lifeTime);
};
REGISTER_CONTENT(KillStreakLogView);

/// Who has finished the local player last, or what. Its state is "ByPlayer" or the match's modifier, since
/// hardly anything else kills without a player's help.
class DefeatLogView final : public BattleLogViewBase {
    void Init() override {
        _missed.On<"Data">([this](const MatchResultLog& line) { ShowLog(line, 0); });
        Disposables += BindTo(Facade().PlayerNetworkId(), _missed);
    }
    void ShowLog(const MatchResultLog& line, int) override {
        if (line.TargetId != Facade().PlayerNetworkId()) return;
        const bool isByPlayer = line.OwnerId != 0 && line.OwnerId != line.TargetId;
        _killer.Show(Facade(), isByPlayer ? line.OwnerId : 0, line.OwnerHeroNetworkId, false);
        _killer.State->Object().SetActive(true);
        isByPlayer ? _killer.State->SetValue("ByPlayer")
                   : _killer.State->SetValue(Facade().Helper.MatchModifier);
    }

    BattleLogItem::Element _killer;
    Watch<IMatchLogOutputComponent> _missed; ///< told when somebody comes back
    FIELDS_OF(DefeatLogView, BattleLogViewBase, _killer);
};
REGISTER_CONTENT(DefeatLogView);

} // namespace Quarvel
