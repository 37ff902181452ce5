// The block of the result screen that lists the quests which the match has moved on. It has pages, and each
// plays when it is first seen.
#pragma once

#include "presentation/match_end/result/reward_block.h"
#include "presentation/match_end/result/reward_block_models.h"

namespace Engine::Ui {
class Grid;
}

namespace Quarvel {

class ContainerComponent;
class QuestItemViewMatchResult;
class ScrollPaginator;
class StateComponent;

class QuestsProgressChangesView final : public BaseElement, public IMatchRewardBlock {
public:
    /// The model stays until the screen closes.
    void Init(const QuestsProgressViewModel& model);
    /// Before it comes into sight, but once it is active. While a tutorial leads the player, it stays empty.
    void Fill();
    Engine::Task<> Show(SkipSignal skip) override;
    void Dispose() override;

private:
    bool IsFreePlay() const;
    Engine::Task<> AnimatePage(int page, SkipSignal skip);

    Engine::Ref<StateComponent> _state;
    Engine::Ref<ContainerComponent> _container;
    Engine::Ref<ScrollPaginator> _paginator;
    Engine::Ref<Engine::Ui::Grid> _grid;
    bool _useCustomShowChangeDelay = false; ///< the rows overlap, so far apart
    float _showChangeDelay = 0;
    FIELDS(QuestsProgressChangesView, _state, _container, _paginator, _grid, _useCustomShowChangeDelay,
           _showChangeDelay);

    const QuestsProgressViewModel* _model = nullptr;
    std::vector<Engine::Ref<QuestItemViewMatchResult>> _rows; ///< in the order in which they play
};

} // namespace Quarvel
