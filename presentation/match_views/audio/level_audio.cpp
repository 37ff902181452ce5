// The sounds of the level: the point, gems, laser, wind, and what breaks.
#include "engine/math/curve.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/audio/audio_view.h"

namespace Quarvel {

using namespace Engine;

// Turns the state of the point into sounds for the local player's side or the other. Several
// reports can bear on one sound: the handlers only request the start of a capture, which
// OnLateUpdate plays, and the progress sound is worked out anew from the last values at each
// report that touches it.
class CapturePointAudioViewComponent final : public BaseAudioViewComponent {
    using enum CapturePointEventType;

public:
    CapturePointAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::CapturePoint) {
        _point.On<"IsPointActive">([this](bool isActive) {
            if (isActive) Play(Activated);
        });
        _point.On<"OwnerTeam">([this](Team team) { PlayFor(team, AllyCaptureSuccess, EnemyCaptureSuccess); });
        _point.On<"CapturingTeam">([this](Team) {
            _captureStartCheckRequest |= !IsCatchingUp();
            UpdateProgressSound();
        });
        _point.On<"Progress">([this](float progress) {
            // Has to be read before UpdateProgressSound, which overwrites _lastProgress. Progress
            // from 0 to 0.02 requests the start sound, from 0.02 to 0.04 does not.
            _captureStartCheckRequest |= progress > 0 && _lastProgress == 0 && !IsCatchingUp();
            UpdateProgressSound();
        });
        _point.On<"Team1ContestersAmount">([this](int) { UpdateContest(); });
        _point.On<"Team2ContestersAmount">([this](int) { UpdateContest(); });
        _point.On<"Team1CaptureScore">([this](int score) { Tick(score, Team::Team1); });
        _point.On<"Team2CaptureScore">([this](int score) { Tick(score, Team::Team2); });
    }

private:
    struct TeamScoreTickSettings {
        std::string AudioParameterName;
        Curve AudioPower; ///< over the score; only those between its keys tick
        FIELDS(TeamScoreTickSettings, AudioParameterName, AudioPower);
    };

    void Init() override {
        BaseAudioViewComponent::Init();
        _lastProgress = 0;
        _progressSound.reset();
    }

    void OnLateUpdate() override {
        // A new team and a first progress that come before the same late update give one sound
        // here, for the team last reported. The request is taken even when the view has not
        // started, and is then dropped.
        if (std::exchange(_captureStartCheckRequest, false) && IsStarted())
            PlayFor(_point.Last<"CapturingTeam">(), AllyCaptureStart, EnemyCaptureStart);
    }

    std::optional<CapturePointEventType> For(Team team, CapturePointEventType ally,
                                             CapturePointEventType enemy) const {
        if (team != Team::Team1 && team != Team::Team2) return {};
        return team == Facade().GetLocalPlayerTeam() ? ally : enemy;
    }
    void PlayFor(Team team, CapturePointEventType ally, CapturePointEventType enemy, bool forced = false) {
        if (auto event = For(team, ally, enemy)) Play(*event, forced);
    }

    bool IsContested() const {
        return _point.Last<"Team1ContestersAmount">() > 0 && _point.Last<"Team2ContestersAmount">() > 0;
    }
    void UpdateContest() {
        SetPlaying(Contesting, IsContested());
        // The progress sound gives way to a contest, so it has to be worked out again whenever the
        // counts change.
        UpdateProgressSound();
    }

    /// Any news but rising progress silences it, until the progress rises again.
    void UpdateProgressSound() {
        float progress = _point.Last<"Progress">();
        // The comparison stands first so that _lastProgress is kept up whatever the other tests
        // say. From 0.4 to 0.5 it rises; if a contest count then changes, progress is still 0.5,
        // not above the last value, and the sound ends until a higher one comes.
        bool isRising = progress > std::exchange(_lastProgress, progress) && progress < 1 && !IsCatchingUp();
        std::optional<CapturePointEventType> wanted;
        if (isRising && !IsContested())
            wanted = For(_point.Last<"CapturingTeam">(), AllyCaptureProgress, EnemyCaptureProgress);
        // Set before the early return, so a sound that goes on still follows the progress.
        if (wanted) SetParameter(_captureProgressParameterName, progress);
        if (wanted == _progressSound) return;
        // _progressSound names what was last started, so exactly this is stopped when the wanted
        // sound changes sides or falls away.
        if (auto last = std::exchange(_progressSound, wanted)) Stop(*last);
        if (wanted) Play(*wanted, true);
    }

    void Tick(int score, Team team) {
        const Curve& power = _teamScoreTickSettings.AudioPower;
        // The keys have to be in rising order of score. With keys from 80 to 100, a score of 79 is
        // silent, while 80 and 100 tick. The test for no keys goes first, since front and back
        // need at least one.
        if (power.Keys.empty() || score < power.Keys.front().Time || score > power.Keys.back().Time) return;
        SetParameter(_teamScoreTickSettings.AudioParameterName, power.Evaluate(score));
        PlayFor(team, AllyTeamScoreTick, EnemyTeamScoreTick, true);
    }

    TeamScoreTickSettings _teamScoreTickSettings;
    std::string _captureProgressParameterName;

    Watch<ICapturepointOutputComponent> _point{*this};
    std::optional<CapturePointEventType> _progressSound;
    float _lastProgress = 0;
    bool _captureStartCheckRequest = false;
    FIELDS_OF(CapturePointAudioViewComponent, BaseAudioViewComponent, _teamScoreTickSettings,
              _captureProgressParameterName);
};
REGISTER_CONTENT(CapturePointAudioViewComponent);

/// A gem sounds when it first appears, unless it is there from the start.
class GemAudioViewComponent final : public BaseAudioViewComponent {
public:
    GemAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::Gem) {
        _enabled.On<"IsEnabled">([this](bool isEnabled) {
            // The order matters: the first enabling is used up before the time is tested. A gem
            // enabled at 2000 stays silent, also when it is enabled again at 8000; one first
            // enabled at 8000 sounds.
            if (isEnabled && !std::exchange(_wasFirstEnable, true) &&
                Facade().CurrentTime() >= SilentMilliseconds)
                Play(GemEventType::Spawn);
        });
    }

private:
    static constexpr int SilentMilliseconds = 5000;

    void Init() override {
        BaseAudioViewComponent::Init();
        _wasFirstEnable = false;
    }

    Watch<IEnabledStateOutputComponent> _enabled{*this};
    bool _wasFirstEnable = false;
};
REGISTER_CONTENT(GemAudioViewComponent);

class LaserAudioViewComponent final : public BaseAudioViewComponent {
public:
    LaserAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::Laser) {
        _enabled.On<"IsEnabled">([this](bool isEnabled) { SetPlaying(LaserType::Laser, isEnabled); });
        _laser.On<"Progress">([this](float progress) { SetParameter(_laserPitchParameter, progress); });
        _duration.On<"RemainingDuration">([this](float seconds) {
            // With an _endTime of 3 the sound still goes on at 3.0 and stops at the first report
            // below.
            if (seconds < _endTime) Stop(LaserType::Laser);
        });
    }

private:
    float _endTime = 3; ///< it fades so many seconds before the beam does
    std::string _laserPitchParameter = "LaserPitch";

    Watch<ILaserOutputComponent> _laser{*this};
    Watch<IEnabledStateOutputComponent> _enabled{*this};
    Watch<IDurationOutputComponent> _duration{*this};
    FIELDS_OF(LaserAudioViewComponent, BaseAudioViewComponent, _endTime, _laserPitchParameter);
};
REGISTER_CONTENT(LaserAudioViewComponent);

/// It blows all the time, and with full power from shortly before a wave until the next countdown begins.
class WindModifierAudioViewComponent final : public BaseAudioViewComponent {
public:
    WindModifierAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::WindModifier) {
        _wind.On<"RemainingTime">([this](float seconds) {
            if (!_wind.Last<"IsInWave">()) CountDown(seconds);
        });
    }

private:
    void Init() override {
        BaseAudioViewComponent::Init();
        // A first time above 0 then counts as the beginning of a countdown.
        _timeToNextWind = 0;
        SetParameter(_windPowerParameter, 0);
        Play(WindModifierType::StartWind);
    }

    void CountDown(float seconds) {
        float before = std::exchange(_timeToNextWind, seconds);
        // With a warm-up of 1, going from 1.4 to 0.9 crosses the limit and sets full power, and
        // 0.9 to 0.5 does nothing more. The factor lets a time that rounding has put a hair above
        // the limit count as reached.
        if (before > _warmupTime && seconds <= _warmupTime * (1 + 1e-6f)) {
            SetParameter(_windPowerParameter, 1);
        } else if (seconds > before) {
            SetParameter(_windPowerParameter, 0);
            // A rise means a new countdown. Infinity stands above any finite limit, so with a
            // warm-up of 1 a countdown that begins at 0.8 still crosses it at its next report, say
            // 0.7.
            _timeToNextWind = std::numeric_limits<float>::infinity();
        }
    }

    std::string _windPowerParameter = "WindPower";
    float _warmupTime = 1;

    Watch<IWindOutputComponent> _wind{*this};
    float _timeToNextWind = 0;
    FIELDS_OF(WindModifierAudioViewComponent, BaseAudioViewComponent, _windPowerParameter, _warmupTime);
};
REGISTER_CONTENT(WindModifierAudioViewComponent);

/// Nothing is heard to break before the local player has spawned.
class BreakableAudioViewComponent final : public BaseAudioViewComponent {
public:
    BreakableAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::Breakable) {
        _enabled.On<"IsEnabled">([this](bool isEnabled) {
            // Until the game has started, a change of state neither starts nor stops the idle
            // sound that Init began.
            if (_soundsEnabled) SetPlaying(BreakableEventType::Idle, isEnabled);
        });
    }

private:
    void Init() override {
        BaseAudioViewComponent::Init();
        _soundsEnabled = false;
        Disposables +=
            Facade().OnGameStatus.Subscribe([this](bool isStarted) { _soundsEnabled = isStarted; });
        Play(BreakableEventType::Idle);
    }
    void OnDisable() override {
        if (_soundsEnabled) Play(BreakableEventType::Destruction);
    }

    Watch<IEnabledStateOutputComponent> _enabled{*this};
    bool _soundsEnabled = false;
};
REGISTER_CONTENT(BreakableAudioViewComponent);

/// It plays nothing itself, and ends what others have played below it.
class MatchAudioViewComponent final : public BaseAudioViewComponent {
public:
    // The base gathers the elements in Init and stops them in OnDisposing, so nothing has to be
    // added here.
    MatchAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::Match) {}
};
REGISTER_CONTENT(MatchAudioViewComponent);

} // namespace Quarvel
