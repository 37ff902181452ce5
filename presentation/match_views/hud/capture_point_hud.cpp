// How the fight for the point stands: the score at the top, the marker over the point, the bar of one's own
// capture.
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/hud/hud_arithmetic.h"
#include "presentation/match_views/hud/point_place.h"

namespace Quarvel {

using namespace Engine;

/// The ring, the point's letter and the changes of sides, which score and marker share.
class BaseCapturePointView : public MatchView {
protected:
    // The reported changes drive the state switches here, while Draw reads the latest values of
    // the same watch on each update and paints them.
    BaseCapturePointView() : MatchView(Target::Environment) {
        _point.On<"IsPointActive">(
            [this](bool isActive) { _state->SetValue(isActive ? "SwitchActive" : "SwitchInactive"); });
        _point.On<"OwnerTeam">([this](Team owner) { SetOwner(owner); });
    }

    void Init() override {
        _allyTeam = Facade().GetLocalPlayerTeam();
        // Team::Count marks that no owner has been reported since Init. Team::Unknown wouldn't do,
        // because SetOwner takes it for a neutral point and adds "First" to the next switch.
        _ownerTeam = Team::Count;
        // Without a capture point in the match Draw is not joined at all. Draw is virtual, so the
        // one joined here is the derived view's.
        if (Facade().Helper.CapturePointNetworkId != 0) Join(UpdateGroup::Hud, [this] { Draw(); });
    }

    virtual void Draw() {
        auto ring = CaptureRing::Of(_point.Last<"IsPointActive">(), _point.Last<"OwnerTeam">(),
                                    _point.Last<"CapturingTeam">(), _allyTeam, _point.Last<"Progress">());
        // Front and Back are cast to indices into this array, so its order must stay that of their
        // enumeration: inactive, active, ally, enemy.
        const Color paints[] = {_inactiveColor, _activeColor, _allyColor, _enemyColor};
        _fillCircle->Color = paints[static_cast<int>(ring.Front)];
        _fillCircle->FillAmount = ring.FrontFill;
        _backCircle->Color = paints[static_cast<int>(ring.Back)];
        _backCircle->FillAmount = ring.BackFill;

        int last = static_cast<int>(_pointsLabels.size()) - 1;
        // The points that both teams have captured count up to the one now fought for: with one
        // each, the label at index 2 is current. The cap at the last label holds it there once
        // every point is taken. Without labels both values are at most -1 and the loop doesn't
        // run.
        int current =
            std::min(_point.Last<"Team1CapturedPoints">() + _point.Last<"Team2CapturedPoints">(), last);
        const PointPlace* place = PointPlace::Current(Facade());
        for (int i = 0; i <= last; i++)
            _pointsLabels[i]->SetActive(i == current && !place);
        // The emblem is set once for each new place, not on each update. Without a place the
        // exchange isn't reached, so _place keeps the last one.
        if (!place || std::exchange(_place, place) == place) return;
        _emblem->Sprite = place->Emblem;
        _emblem->Object().SetActive(true);
    }

    Watch<ICapturepointOutputComponent> _point{*this};
    Ref<StateComponent> _state;
    Team _allyTeam = Team::Unknown;

private:
    // Turns a change of owner into one switch. From Unknown to the local player's team it is
    // "SwitchAllyFirst", from the other team to his "SwitchAlly".
    void SetOwner(Team owner) {
        // The owner is stored before any return, so a change that comes while catching up is
        // remembered without being played, and the next one is compared with the right team.
        Team before = std::exchange(_ownerTeam, owner);
        // A point that falls back to nobody plays nothing here, since only the two real teams
        // pass.
        if (IsCatchingUp() || owner == before || (owner != Team::Team1 && owner != Team::Team2)) return;
        _state->SetValue("ResetSwitchGroup");
        _state->SetValue(fmt::format("Switch{0}{1}", owner == _allyTeam ? "Ally" : "Enemy",
                                     before == Team::Unknown ? "First" : ""));
    }

    Ref<Ui::Image> _backCircle, _fillCircle;
    Ref<Ui::Image> _emblem; ///< of the place, over a letter's
    const PointPlace* _place = nullptr;
    Color _inactiveColor, _activeColor, _allyColor, _enemyColor;
    std::vector<Ref<SceneObject>> _pointsLabels; ///< in the order in which the points are fought for
    Team _ownerTeam = Team::Count;
    FIELDS(BaseCapturePointView, _state, _backCircle, _fillCircle, _emblem, _inactiveColor, _activeColor,
           _allyColor, _enemyColor, _pointsLabels);
};

// Scores arrive as events, because each may set off a pop; all else is read anew and set on each
// Draw.
class CapturePointScoreViewComponent final : public BaseCapturePointView {
public:
    CapturePointScoreViewComponent() {
        _point.On<"Team1CaptureScore">([this](int score) { SetScore(Team::Team1, score); });
        _point.On<"Team2CaptureScore">([this](int score) { SetScore(Team::Team2, score); });
    }

private:
    struct Side {
        Ref<LocaleComponent> Score, Contesters;
        Ref<StateComponent> ContestersState; ///< "Active" or "Inactive"
        Ref<Ui::Image> Progress;             ///< on the whole way to victory
        std::vector<Ref<SceneObject>> CapturedPoints;
        FIELDS(Side, Score, Contesters, ContestersState, Progress, CapturedPoints);
    };

    // Every team but the local player's counts as the enemy. The answer depends on _allyTeam,
    // which the base's Init sets.
    const Side& SideOf(Team team) const { return team == _allyTeam ? _ally : _enemy; }

    void SetScore(Team team, int score) {
        TrySet(SideOf(team).Score, score);
        // The threshold itself doesn't pop: with 85, a score of 86 is the first that does. Scores
        // replayed while catching up change the number without a pop.
        if (score > _scoreThresholdToPop && !IsCatchingUp())
            _state->PlayState(team == _allyTeam ? "PopAlly" : "PopEnemy");
    }

    void Draw() override {
        BaseCapturePointView::Draw();
        _state->SetValue(_point.Last<"IsOvertimeActive">() ? "OvertimeStarted" : "OvertimeFinished");
        Team owner = _point.Last<"OwnerTeam">();
        _state->SetValue(owner == Team::Unknown ? "NobodyHolds" : owner == _allyTeam ? "WeHold" : "TheyHold");
        if (_overtimeBar) _overtimeBar->FillAmount = _point.Last<"OvertimeProgress">();

        bool isActive = _point.Last<"IsPointActive">();
        int first = _point.Last<"Team1ContestersAmount">(), second = _point.Last<"Team2ContestersAmount">();
        _state->SetValue(isActive && first > 0 && second > 0 ? "ContestStarted" : "ContestFinished");
        // A team that doesn't own the point must have someone on it. If Team1 owns it and stands
        // there alone, this is false and both sides get 0 contesters; once one of Team2 joins two
        // of Team1, the sides get 2 and 1. On a neutral point anyone is enough.
        bool isChallenged =
            isActive && ((first > 0 && owner != Team::Team1) || (second > 0 && owner != Team::Team2));
        DrawSide(SideOf(Team::Team1), isChallenged ? first : 0, _point.Last<"Team1CaptureScore">(),
                 _point.Last<"Team1CapturedPoints">());
        DrawSide(SideOf(Team::Team2), isChallenged ? second : 0, _point.Last<"Team2CaptureScore">(),
                 _point.Last<"Team2CapturedPoints">());
    }

    void DrawSide(const Side& side, int contesters, int score, int capturedPoints) const {
        const bool isOneOfMany = _point.Last<"IsMultiPoints">();
        // With many points the length of CapturedPoints is the number needed to win and the
        // divisor below, so the list must not be empty then.
        const auto pointsToWin = isOneOfMany ? static_cast<float>(side.CapturedPoints.size()) : 1;
        // The score is a percentage of the point under way, added to the points already won. With
        // three to win, one captured and a score of 50, the fill is (1 + 0.5) / 3 = 0.5.
        side.Progress->FillAmount =
            (static_cast<float>(capturedPoints) + static_cast<float>(score) / 100) / pointsToWin;
        side.ContestersState->SetValue(contesters > 0 ? "Active" : "Inactive");
        // At zero the label keeps its last number, and only the state tells that nobody is there.
        if (contesters > 0) side.Contesters->SetValue(contesters);
        for (int i = 0; i < std::ssize(side.CapturedPoints); i++)
            side.CapturedPoints[i]->SetActive(i < capturedPoints);
    }

    Side _ally, _enemy;
    int _scoreThresholdToPop = 85;
    Ref<Ui::Image> _overtimeBar;
    FIELDS_OF(CapturePointScoreViewComponent, BaseCapturePointView, _ally, _enemy, _scoreThresholdToPop,
              _overtimeBar);
};
REGISTER_CONTENT(CapturePointScoreViewComponent);

/// Also "Attack" or "Defend", and "Enabled" while the local player lives, else "Disabled".
class CapturePointMarkerComponent final : public BaseCapturePointView {
    void Init() override {
        // The base goes first: it finds the local player's team, which Draw compares with the
        // owner.
        BaseCapturePointView::Init();
        _state->SetValue("Disabled");
        _player.On<"State">([this](PlayerState state) {
            _state->SetValue(state == PlayerState::Live ? "Enabled" : "Disabled");
        });
        // The view itself belongs to the environment, so this watch, unlike _point, is bound by
        // hand to the local player's id.
        Disposables += BindTo(Facade().PlayerNetworkId(), _player);
    }
    void Draw() override {
        BaseCapturePointView::Draw();
        // A neutral point is also one to "Attack".
        _state->SetValue(_point.Last<"OwnerTeam">() == _allyTeam ? "Defend" : "Attack");
    }

    Watch<IPlayerOutputComponent> _player;
};
REGISTER_CONTENT(CapturePointMarkerComponent);

/// Seen only near a point that the own team is taking unopposed.
class CapturePointProgressComponent final : public MatchView {
public:
    CapturePointProgressComponent() : MatchView(Target::LocalPlayer) {}

private:
    void Init() override {
        Join(UpdateGroup::Hud, [this] {
            Team ally = Facade().GetLocalPlayerTeam();
            int allies = _point.Last<"Team1ContestersAmount">(),
                enemies = _point.Last<"Team2ContestersAmount">();
            // The counts come by team number. For a player of Team2 the swap makes the first count
            // that of his own side.
            if (ally != Team::Team1) std::swap(allies, enemies);
            // A single enemy on the point, or a point that his team already owns, hides the bar.
            bool isTaking = _point.Last<"OwnerTeam">() != ally && _point.Last<"CapturingTeam">() == ally &&
                            allies > 0 && enemies == 0;
            // The condition becomes an alpha of 0 or 1. The fill below is set even while hidden,
            // so the bar is right when it appears.
            _alphaGroup->Alpha = isTaking && _player.Last<"IsNearObjective">();
            _captureProgress->FillAmount = _point.Last<"Progress">();
        });
    }

    Ref<Ui::CanvasGroup> _alphaGroup;
    Ref<Ui::Image> _captureProgress;
    Watch<ICapturepointOutputComponent> _point{*this};
    Watch<IPlayerOutputComponent> _player{*this};
    FIELDS(CapturePointProgressComponent, _alphaGroup, _captureProgress);
};
REGISTER_CONTENT(CapturePointProgressComponent);

} // namespace Quarvel
