// The blocks of the result screen that count: rating, season tokens and doublers. The models that they are
// given stay until the screen closes.
#pragma once

#include "presentation/match_end/result/reward_block.h"
#include "presentation/match_end/result/reward_block_models.h"

namespace Quarvel {

class AudioComponent;
class ContainerComponent;
class ContentComponent;
class StateComponent;

/// What a reward was for, and how much it is.
class RewardElementView final : public BaseElement {
public:
    void Init(const MatchResult::Reward& reward);
    Engine::Task<> Show(bool force, SkipSignal skip);

    MatchResult::Reward Reward;

private:
    Engine::Ref<ContentComponent> _type;
    Engine::Ref<LocaleComponent> _value;
    Engine::Ref<StateComponent> _state;
    float _countTime = 0; ///< in which the number counts up; 0 to have it there at once
    FIELDS(RewardElementView, _type, _value, _state, _countTime);
};

class RewardElementContainerView final : public BaseElement {
public:
    using Companion = std::function<Engine::Task<>(const MatchResult::Reward&)>;

    void Init(const MatchRewards& rewards);
    /// One after another, each together with the companion's motion.
    Engine::Task<> Show(SkipSignal skip, Companion companion = {});

private:
    Engine::Ref<ContainerComponent> _container;
    bool _showElementsImmediately = false;
    FIELDS(RewardElementContainerView, _container, _showElementsImmediately);

    std::vector<Engine::Ref<RewardElementView>> _elementViews;
};

class RatingView final : public BaseElement, public IMatchRewardBlock {
public:
    enum class Direction { Current, Next, Previous };
    friend ENUM_NAMES(Direction, Current, Next, Previous);

    void Init(const RatingViewModel& model);
    Engine::Task<> Show(SkipSignal skip) override;

private:
    void Draw(const RatingViewModel::RatingChange& segment, Direction direction);

    Engine::Ref<RewardElementContainerView> _container;
    Engine::Ref<ProgressBarComponent> _progressBar;
    Engine::Ref<ContentComponent> _oldLeagueContent, _newLeagueContent;
    Engine::Ref<ContentComponent> _goalContent; ///< the league at the end of the bar
    Engine::Ref<StateComponent> _state;
    FIELDS(RatingView, _container, _progressBar, _oldLeagueContent, _newLeagueContent, _goalContent, _state);

    const RatingViewModel* _model = nullptr;
};

class SeasonTokensView final : public BaseElement, public IMatchRewardBlock {
public:
    void Init(const SeasonTokensViewModel& model);
    Engine::Task<> Show(SkipSignal skip) override;
    /// Counts on by what the doublers have added.
    Engine::Task<> ShowDoublers(SkipSignal skip);

private:
    Engine::Task<> UpdateCounter(int from, int to, SkipSignal skip);

    Engine::Ref<RewardElementContainerView> _container;
    Engine::Ref<RewardElementView> _doubled;
    Engine::Ref<LocaleComponent> _earnedRelics;
    Engine::Ref<StateComponent> _state;
    float _animationDelay = 0, _animationDuration = 0;
    Engine::Ref<AudioComponent> _audio;
    FIELDS(SeasonTokensView, _container, _doubled, _earnedRelics, _state, _animationDelay, _animationDuration,
           _audio);

    const SeasonTokensViewModel* _model = nullptr;
};

class DoubleSeasonTokenView final : public BaseElement, public IMatchRewardBlock {
public:
    void Init(const SeasonTokensViewModel& model);
    Engine::Task<> Show(SkipSignal skip) override;

private:
    Engine::Ref<LocaleComponent> _remainingDoublers;
    Engine::Ref<StateComponent> _state;
    float _animationDelay = 0, _animationDuration = 0;
    FIELDS(DoubleSeasonTokenView, _remainingDoublers, _state, _animationDelay, _animationDuration);

    const SeasonTokensViewModel* _model = nullptr;
};

} // namespace Quarvel
