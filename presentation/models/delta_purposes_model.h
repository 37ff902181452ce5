// The near goal that the lobby shows: a level of one of the roads, and how far the player has come toward it.
#pragma once

#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

class DeltaPurposeModel {
public:
    DeltaPurposeModel(const SharedModelsHelper& helper, const Design::DeltaPurpose& purpose, int index);

    /// How much of the road points that a match has just paid counted toward this.
    int ClampMatchReward(int reward) const;

    const Design::DeltaPurpose& Static;
    const Design::Road& Road;
    const int Index;
    const Engine::Computed<DeltaPurposeStatus> Status;
    const Engine::Computed<Quarvel::DeltaTipType> DeltaTipType;
    // In the road's points.
    const int AbsoluteRightBound;
    const Engine::Computed<int> AbsoluteLeftBound, AbsoluteCurrent;
    // As they are shown: on a relative road they count from the left bound.
    const Engine::Computed<int> DisplayRightBound, DisplayCurrent;

private:
    int DisplayOrigin() const {
        return Road.ScoreShowType == RoadScoreShowType::Relative ? AbsoluteLeftBound.Get() : 0;
    }
};

class DeltaPurposesModel {
public:
    explicit DeltaPurposesModel(const SharedModelsHelper& helper);

    bool AreAllCompleted() const;

    const Meta::Watched<bool> IsMechanicAvailable;
    /// Where a season has taken its purpose along, the one that the player's next command will give him.
    const Engine::Computed<const DeltaPurposeModel*> CurrentPurpose;
    /// While there is no purpose, that of the last one.
    const Engine::Observable<DeltaPurposeStatus>& CurrentPurposeStatus() const { return _status; }

private:
    const DeltaPurposeModel* Next() const;

    ModelTable<DeltaPurposeModel> _purposes;
    Engine::Property<DeltaPurposeStatus> _status;
    Engine::Subscription _onStatus;
};

} // namespace Quarvel
