#include "presentation/match_views/hud/objective_hints.h"

#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/hud/point_place.h"

namespace Quarvel {

using namespace Engine;

Tooltip ObjectiveHints::OfPoint(const Point& point, Tooltip last) {
    using enum Tooltip;
    if (point.Team1Score == 100 || point.Team2Score == 100) return None;
    if (!point.IsActive && point.Progress > 0) {
        if (!point.IsMultiPoints) return CaptureCenterZone;
        return point.Team1Points + point.Team2Points < 1 ? CaptureZone : MoveToNextZone;
    }
    if (point.IsOvertime) {
        if (last != Overtime) _overtimeTeam = point.Owner; // who takes the point ends it a moment later
        return Overtime;
    }
    if (last == Overtime && point.Owner == _overtimeTeam) return None;
    if (point.Owner == Team::Unknown) return point.IsActive ? Active : None;

    const bool isAlly = point.Owner == AllyTeam, isFirst = point.Owner == Team::Team1;
    if ((isFirst ? point.Team1Score : point.Team2Score) < CloseToVictoryThreshold)
        return isAlly ? CaptureByAllies : CaptureByEnemies;
    if (point.IsMultiPoints && (isFirst ? point.Team1Points : point.Team2Points) != PointsToMatchPoint)
        return None;
    return isAlly ? CloseToVictoryAllies : CloseToVictoryEnemies;
}

Tooltip ObjectiveHints::OfGems(Team dominating, float timeToWin) {
    using enum Tooltip;
    _curMaxTimeToWin = dominating == Team::Unknown ? 0 : std::max(_curMaxTimeToWin, timeToWin);
    if (dominating == Team::Unknown) return None;
    if (timeToWin < GemTimerToCloseToVictory && _curMaxTimeToWin + 0.5f >= GemMinTimerToShowCloseToVictory)
        return dominating == AllyTeam ? CloseToVictoryAllies : CloseToVictoryEnemies;
    return dominating == AllyTeam ? AllyGemTimerStarted : EnemyGemTimerStarted;
}

/// The line that shows them. Its state is the hint, and it plays "Show" or "ShowAtOnce" for each new one, and
/// "Hide" when nobody has the gems any more.
class TooltipsComponent final : public MatchView {
public:
    TooltipsComponent() {
        auto onPoint = [this](auto) { _hasPointChanged = true; };
        _point.On<"IsPointActive">(onPoint);
        _point.On<"OwnerTeam">(onPoint);
        _point.On<"Progress">(onPoint);
        _point.On<"Team1CaptureScore">(onPoint);
        _point.On<"Team2CaptureScore">(onPoint);
        _point.On<"IsOvertimeActive">(onPoint);
        _gems.On<"SpawnActivated">([this](bool isOn) { _hasSpawnBegun = isOn; });
    }

private:
    void Init() override {
        _hints.AllyTeam = Facade().GetLocalPlayerTeam();
        Disposables += BindTo(Facade().Helper.GemGrabSpawnerNetworkId, _gems);
        Disposables += BindTo(Facade().PlayerNetworkId(), _player);
        Join(UpdateGroup::Hud, [this] {
            const Team team = _gems.Last<"DominatingTeam">();
            const Tooltip ofGems = _hints.OfGems(team, _gems.Last<"TimeToWin">());
            // Who is out can't follow it. When he is back, he hears what holds by then.
            if (_player.Last<"State">() != PlayerState::Live) return;
            // By now all of it is known: half of the news could mean something else.
            if (std::exchange(_hasPointChanged, false)) TryShowCapturePointTooltip();
            const Team before = std::exchange(_lastDominatingTeam, team);
            const bool isNewLead = before == Team::Unknown;
            if (team == Team::Unknown && !isNewLead) _state->PlayState("Hide");
            // Who comes back to a match with a leader hears of him, not of the beginning that he has missed.
            const bool hasBegun = std::exchange(_hasSpawnBegun, false) && team == Team::Unknown;
            ShowTooltip(hasBegun ? Tooltip::CollectGems : ofGems, isNewLead);
        });
    }

    void TryShowCapturePointTooltip() {
        ShowTooltip(_hints.OfPoint({_point.Last<"IsPointActive">(), _point.Last<"OwnerTeam">(),
                                    _point.Last<"Progress">(), _point.Last<"Team1CaptureScore">(),
                                    _point.Last<"Team2CaptureScore">(), _point.Last<"IsOvertimeActive">(),
                                    _point.Last<"IsMultiPoints">(), _point.Last<"Team1CapturedPoints">(),
                                    _point.Last<"Team2CapturedPoints">()},
                                   _lastTooltip));
    }

    void ShowTooltip(Tooltip tooltip, bool evenIfSame = false) {
        if (tooltip == Tooltip::None || !Object().IsActive()) return;
        if (std::exchange(_lastTooltip, tooltip) == tooltip && !evenIfSame) return;
        _state->SetValue(tooltip);
        const PointPlace* place = PointPlace::Current(Facade());
        if (place && (tooltip == Tooltip::CaptureZone || tooltip == Tooltip::MoveToNextZone))
            _text->SetLocaleKey(place->Call);
        // The score itself tells the overtime, for as long as it lasts.
        _state->PlayState(tooltip == Tooltip::Overtime ? "Hide"
                          : tooltip == Tooltip::Active ? "ShowAtOnce" // no other news come with it
                                                       : "Show");
    }

    Ref<StateComponent> _state;
    Ref<LocaleComponent> _text;
    ObjectiveHints _hints;
    FIELDS(TooltipsComponent, _state, _text,
           FIELD_AS(_hints.CloseToVictoryThreshold, "_closeToVictoryThreshold"),
           FIELD_AS(_hints.PointsToMatchPoint, "_pointsToMatchPoint"),
           FIELD_AS(_hints.GemTimerToCloseToVictory, "_gemGrabTimerToCloseToVictory"),
           FIELD_AS(_hints.GemMinTimerToShowCloseToVictory, "_gemGrabMinTimerToShowCloseToVictory"));

    Watch<ICapturepointOutputComponent> _point{*this};
    Watch<IGemGrabModeOutputComponent> _gems;
    Watch<IPlayerOutputComponent> _player;
    Tooltip _lastTooltip = Tooltip::None;
    Team _lastDominatingTeam = Team::Unknown;
    bool _hasPointChanged = false, _hasSpawnBegun = false;
};
REGISTER_CONTENT(TooltipsComponent);

} // namespace Quarvel
