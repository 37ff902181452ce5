// The windows and shows that roads lead to. It is a service: Use<IRoadWindows>().
#pragma once

#include "presentation/models/road_view_model.h"

namespace Quarvel {

class DependencyManager;

class RoadWindows final : public IRoadWindows {
public:
    explicit RoadWindows(DependencyManager& services) : _services(services) {}

    void ShowRoadInfo(const Engine::Observable<const RoadEntityModel*>& road) override;
    void ShowSkipLevel(const Design::Price& price, std::function<void()> purchase) override;
    Engine::Signal<> ShowRewardSequence(int rewardGeneratorId, ClaimBox claim) override;
    void ShowRewardDialog(ClaimOne claim) override;

private:
    DependencyManager& _services;
};

RoadViewModel MakeRoadViewModel(DependencyManager& services, RoadViewType type);

} // namespace Quarvel
