// The gifts for the first wins of a day, in the lobby. After a match the lobby's state sends it MatchService,
// which holds the new win back, and then Animate, which counts it in. A box waits for a free moment.
#include "client/view_components/bars/level_bar_view.h"
#include "client/view_components/lists/container_component.h"
#include "client/view_components/states/signals.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/small_texts.h"
#include "engine/time/frame_loop.h"
#include "network/match/match_service.h"
#include "presentation/lobby/navigation/free_moment.h"
#include "presentation/lobby/roads/road_view.h"

namespace Quarvel {

using namespace Engine;

class DailyDropRoadView final : public BaseWidget, public IParamAsyncSignalHandler {
public:
    Task<> CustomSignal() override {
        if (!_model || !_model->RoadModel.Peek()) co_return;
        WonMatchesData matches = _model->MatchesData.Peek();
        if (SignalType == Quarvel::SignalType::MatchService) {
            _isReadyForAnimation = matches.IsLastWon == true;
            ShowWins(matches.WonCount);
        } else if (SignalType == Quarvel::SignalType::Animate) {
            co_await Animate();
        } else {
            throw std::out_of_range("the daily drop doesn't know the signal " + EnumText(SignalType));
        }
    }

    void ShowInfoDialog() { _model->ShowInfoDialog(); }
    ACTIONS(DailyDropRoadView, ShowInfoDialog);

private:
    using WonMatchesData = DailyDropRoadViewModel::WonMatchesData;

    void OnIniting() override {
        Disposables.Dispose();
        const auto& lastMatch = Use<MatchService>().LastMatchResult();
        _model.emplace(Use<RoadsModel>(), Use<Meta::ClientMetaFacade>(), Use<IRoadWindows>(),
                       lastMatch ? std::optional(*lastMatch) : std::nullopt);
        _isReadyForAnimation = false;
        _wasDisabled = !_model->RoadModel.Peek();
        if (_wasDisabled) _state->PlayState("Disable");

        Disposables += _model->RoadModel.Subscribe([this](const RoadEntityModel* road) {
            if (road) ShowRoad(*road);
        });
        Disposables += CountDownToEnd(*_model, *_refreshTime);
        Disposables += _model->MatchesData.Subscribe(
            [this](const WonMatchesData& matches) { ShowWins(matches.WonCount); });
        Disposables += Following(
            [&road = _model->RoadModel] { return road.Get() && road.Get()->IsCompleted.Get(); },
            [this](bool isCompleted) { _state->SetValue(isCompleted ? "Completed" : "NotCompleted"); });
    }

    void ShowRoad(const RoadEntityModel& road) {
        _state->PlayState("Enable");
        if (std::exchange(_wasDisabled, false)) _state->SetValue("FirstShowing");
        std::vector<const RoadLevelModel*> levels;
        for (const auto& element : road.RoadElements())
            if (const auto* level = dynamic_cast<const RoadLevelModel*>(element.get()))
                levels.push_back(level);
        _container->SetData(levels, [this](const RoadLevelModel* level, ItemView& view) {
            view.GetItemComponent<RoadRewardView>().Init(level->Reward, *_model);
        });
        ShowWins(_model->MatchesData.Peek().WonCount); // the pips stand in the items
    }

    void ShowWins(int count) {
        _levelBar->Init();
        _levelBar->SetData(count, _isReadyForAnimation, [this] { return _isReadyForAnimation; });
    }

    /// Takes no clicks from what lies about it: who wants to go on needn't watch.
    Task<> Animate() {
        if (std::exchange(_isReadyForAnimation, false)) {
            _levelBar->Init();
            _levelBar->Play();
        }
        if (!NextGift()) co_return;
        co_await MainLoop().After(_showRewardDelay);
        Tasks.Start(HandOutGifts());
    }

    const RoadRewardModel* NextGift() const {
        const RoadRewardModel* next = _model->RoadModel.Peek()->NextToClaimReward().Peek();
        return next && next->CurrentState.Peek() == RoadRewardState::ReadyToClaim ? next : nullptr;
    }

    /// Coins come at once, also to who looks for the next match already: after that one, which he may lose,
    /// they would seem to be for it. Who wins before Delta's tour gets his when it is over.
    Task<> HandOutGifts() {
        while (const RoadRewardModel* gift = NextGift()) {
            co_await WaitForFreeMoment(Services(), _model->OpensWindow(gift->Reward) ? Interruption::Window
                                                                                     : Interruption::Notice);
            Signal<> shown = _model->TryShowReward(_model->MatchesData.Peek());
            co_await shown.End();
            co_await MainLoop().After(_showRewardDelay);
        }
    }

    Ref<ContainerComponent> _container;
    Ref<LevelBarView> _levelBar;
    Ref<TimeComponent> _refreshTime;
    Ref<StateComponent> _state;
    float _showRewardDelay = 1;

    std::optional<DailyDropRoadViewModel> _model;
    bool _isReadyForAnimation = false, _wasDisabled = false;
    FIELDS(DailyDropRoadView, _container, _levelBar, _refreshTime, _state, _showRewardDelay);
};
REGISTER_CONTENT(DailyDropRoadView);

} // namespace Quarvel
