// What a box on the reward screen knows of the rewards that come out of it.
#pragma once

namespace Quarvel {

class RewardSequenceScreenModel;
class StateComponent;

/// On the root of a box's template.
class ILootBoxComponent {
public:
    /// Once the box has loaded.
    virtual void SetData(RewardSequenceScreenModel& model, StateComponent& screenState) = 0;

protected:
    ~ILootBoxComponent() = default;
};

} // namespace Quarvel
