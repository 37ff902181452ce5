// A block of the result screen, and the motions that the blocks are made of. Each of them jumps to its end
// when the player skips, or has skipped before.
#pragma once

#include "client/elements/base_element.h"

namespace Quarvel {

class LocaleComponent;
class ProgressBarComponent;

/// Completed when the player skips.
using SkipSignal = Engine::Signal<>;

class IMatchRewardBlock {
public:
    /// Once, after the block's Init.
    virtual Engine::Task<> Show(SkipSignal skip) = 0;

protected:
    ~IMatchRewardBlock() = default;
};

namespace Skippable {

Engine::Task<> Wait(double seconds, SkipSignal skip);
Engine::Task<> Count(Engine::Ref<LocaleComponent> label, int from, int to, float seconds, SkipSignal skip);
Engine::Task<> AnimateToNext(Engine::Ref<ProgressBarComponent> bar, SkipSignal skip);

} // namespace Skippable

} // namespace Quarvel
