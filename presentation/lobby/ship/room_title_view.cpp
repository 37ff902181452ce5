/*
 * Keeps a room's sign in step with the room and, if SetRoadData is called, with a road.
 * Subscriptions that last as long as the sign go into Disposables, those tied to the current road
 * into `_ofRoad`, which is emptied whenever the road changes. ShowRoad redraws the reward and the
 * values, and SetProgress fills the bar, at once or as an animation after a match.
 */
#include "presentation/lobby/ship/room_title_view.h"

#include "client/gui/scene_service.h"
#include "client/services/particles/particle_service.h"
#include "client/view_components/bars/progress_bar_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/time/frame_loop.h"
#include "network/match/match_service.h"
#include "presentation/lobby/common/reward_description_view.h"
#include "presentation/lobby/ship/camera_controller.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(RoomTitleView);

void RoomTitleView::SetData(ShipRoomComponent& room) {
    _room = &room;
    _camera = Use<SceneService>().GetSceneController<CameraController>();
    _state->SetValue("WithoutRoad");
    // The present state shows at once; later ones wait for the delay in ShowLater.
    _state->SetValue(room.RoomState().Peek());
    Disposables +=
        room.RoomState().SubscribeToChanges([this](ShipRoomState state) { Tasks.Start(ShowLater(state)); });
    Disposables += room.MarkDialogIn(_state);
    if (room.Id() == _seasonPassRoomId)
        Use<ParticleService>().BindPivot(ParticlePivotType::SeasonTokensTitle, *_particlePivotRect);
    Disposables += _camera->IsMovingWelcome.SubscribeToChanges([this](bool isMoving) {
        if (isMoving) _state->SetValue("Hidden");
    });
}

void RoomTitleView::SelectRoom() {
    Ref(_room->Object().Find<ITapObject>())->Tap();
}

Task<> RoomTitleView::ShowLater(ShipRoomState state) {
    co_await MainLoop().After(_unlockedStatePlayDelay);
    _state->SetValue(state);
}

void RoomTitleView::SetRoadData(RoadViewType roadType) {
    Disposables += OnRelease([this] {
        _ofRoad.Dispose();
        _filling.Drop();
    });
    Disposables += Use<RoadsModel>().Get(roadType).Subscribe([this](const RoadEntityModel* road) {
        // The callbacks below hold the road by raw pointer, so the old road's go first, even when
        // no new one comes.
        _ofRoad.Dispose();
        if (road == nullptr) return;
        _progressBarContent->SetValue(road->Road.CounterId);
        _ofRoad += road->PremiumUnlocked->SubscribeToChanges([this, road](bool) { ShowRoad(*road); });
        _ofRoad +=
            road->NextToClaimProgress.Subscribe([this, road](const RoadProgress&) { ShowRoad(*road); });
    });
}

void RoomTitleView::ShowRoad(const RoadEntityModel& road) {
    const RoadProgress& progress = road.NextToClaimProgress.Peek();
    if (const auto* next = dynamic_cast<const RoadLevelModel*>(progress.NextLevel)) {
        const RoadRewardModel& premium = next->PremiumReward;
        // The premium reward is shown if there is one, premium is unlocked and it is still
        // unclaimed; otherwise the level's ordinary reward is.
        bool showsPremium = premium.Reward.Type != RewardDescriptionType{} && road.PremiumUnlocked->Peek() &&
                            premium.CurrentState.Peek() != RoadRewardState::Claimed;
        _reward->Init((showsPremium ? premium : next->Reward).Reward);
    } else {
        _reward->Init({});
    }

    bool isSingle = road.ViewType() == RoadViewType::Trophies || progress.NextLevel == nullptr;
    _state->SetValue(isSingle ? "SingleValue" : "TwoValues");
    if (isSingle) _singleValue->SetValue(progress.CounterValue);
    // Kept in a member so that the release in SetRoadData can drop an animation under way.
    _filling = SetProgress(road, progress);
}

// Both arguments are read before the first wait. `road` is a reference and mustn't be used after
// it, as the road may have been replaced by then.
Task<> RoomTitleView::SetProgress(const RoadEntityModel& road, RoadProgress progress) {
    auto points = static_cast<float>(progress.CurrentLevelPoints());
    _progressBarComponent->SetMax(progress.RequiredPoints()).SetCurrent(points);
    const auto& lastMatch = Use<MatchService>().LastMatchResult();
    if (!lastMatch || road.ViewType() != RoadViewType::SeasonPass || !_camera->IsPreStarting.Peek())
        co_return;

    int gained = lastMatch->GetRewardsSum(road.Road.CounterId, Use<const Design::StaticData>(), true);
    // With 120 points now and 30 gained in the match, the bar starts at 90, stands for the delay
    // and then runs to 120.
    _progressBarComponent->SetCurrent(points - static_cast<float>(gained));
    co_await MainLoop().After(_preProgressAnimationDelay);
    co_await _progressBarComponent->SetNext(points).AnimateToNext();
}

} // namespace Quarvel
