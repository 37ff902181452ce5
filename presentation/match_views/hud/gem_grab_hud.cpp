// How the race for gems stands: the teams' counts, the timer of who leads, and the marker over the source.
#include "client/services/audio/audio_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/math/numbers.h"
#include "engine/ui/image.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

/// The way to the next gem, which score and marker share: "SpawnActive" or "SpawnInactive", and "GemSpawn".
class BaseGemSpawnerView : public MatchView {
protected:
    BaseGemSpawnerView() {
        _mode.On<"NewGemProgress">([this](float progress) { SetProgress(progress); });
    }
    void Init() override { Disposables += BindTo(Facade().Helper.GemGrabSpawnerNetworkId, _mode); }

    Watch<IGemGrabModeOutputComponent> _mode;
    Ref<StateComponent> _state;

private:
    void SetProgress(float progress) {
        constexpr float spawnGemThreshold = 0.97f;
        _state->SetValue(progress <= 0 ? "SpawnInactive" : "SpawnActive");
        if (progress >= spawnGemThreshold && std::exchange(_shouldSpawnGem, false) && !IsCatchingUp())
            _state->PlayState("GemSpawn");
        if (progress > 0 && progress < spawnGemThreshold) _shouldSpawnGem = true;
        _progressBar->FillAmount = progress <= 0.02f ? 0 : progress;
    }

    Ref<Ui::Image> _progressBar;
    bool _shouldSpawnGem = false;
    FIELDS(BaseGemSpawnerView, _state, _progressBar);
};

/// Also "Enabled" while the local player lives, else "Disabled".
class GemSpawnerMarkerComponent final : public BaseGemSpawnerView {
    void Init() override {
        BaseGemSpawnerView::Init();
        _player.On<"State">([this](PlayerState state) {
            _state->SetValue(state == PlayerState::Live ? "Enabled" : "Disabled");
        });
        Disposables += BindTo(Facade().PlayerNetworkId(), _player);
    }

    Watch<IPlayerOutputComponent> _player;
};
REGISTER_CONTENT(GemSpawnerMarkerComponent);

/// Who leads is the state "LeadNeutral", "LeadAlly" or "LeadEnemy", and "OvertimeStart" or "OvertimeEnd". It
/// pops "PopAlly", "PopEnemy" and, each second of the timer, "PopTimer".
class GemGrabModeViewComponent final : public BaseGemSpawnerView {
public:
    GemGrabModeViewComponent() {
        _mode.On<"Team1Score">([this](int score) { SetTeamScore(Team::Team1, score); });
        _mode.On<"Team2Score">([this](int score) { SetTeamScore(Team::Team2, score); });
        _mode.On<"TimeToWin">([this](float seconds) { SetTimeToWin(seconds); });
        _mode.On<"DominatingTeam">([this](Team team) {
            bool isNobody = team == Team::Unknown || team == Team::Count;
            _state->SetValue(team == Team::Unknown ? "OvertimeEnd" : "OvertimeStart");
            _state->SetValue(isNobody                                ? "LeadNeutral"
                             : team == Facade().GetLocalPlayerTeam() ? "LeadAlly"
                                                                     : "LeadEnemy");
        });
    }

private:
    struct Score {
        Ref<LocaleComponent> Label;
        Ref<Ui::Image> Cells; ///< filled a tenth for each gem
        FIELDS(Score, Label, Cells);
    };

    void SetTeamScore(Team team, int score) {
        constexpr float maxGemsCount = 10;
        bool isAlly = team == Facade().GetLocalPlayerTeam();
        const Score& view = isAlly ? _ally : _enemy;
        view.Label->SetValue(score);
        view.Cells->FillAmount = score / maxGemsCount;
        if (score > 0 && !IsCatchingUp()) _state->PlayState(isAlly ? "PopAlly" : "PopEnemy");
    }

    void SetTimeToWin(float seconds) {
        int whole = std::max(Math::ToInt(std::ceil(seconds)), 0);
        _timerLabel->SetValue(whole);
        if (std::exchange(_lastTimeToWin, whole) == whole || IsCatchingUp() ||
            _mode.Last<"DominatingTeam">() == Team::Unknown)
            return;
        _tickTimerAudio->SetParameter({"PointScoreTick", 1 - whole / 25.f});
        _state->PlayState("PopTimer");
    }

    Score _ally, _enemy;
    Ref<LocaleComponent> _timerLabel;
    Ref<AudioComponent> _tickTimerAudio;
    int _lastTimeToWin = 0;
    FIELDS_OF(GemGrabModeViewComponent, BaseGemSpawnerView, _ally, _enemy, _timerLabel, _tickTimerAudio);
};
REGISTER_CONTENT(GemGrabModeViewComponent);

} // namespace Quarvel
