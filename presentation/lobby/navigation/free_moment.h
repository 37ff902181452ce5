// May something open by itself now? Whatever does so asks here: the box for a win, a tip, an invitation, the
// news that a season has ended.
#pragma once

#include "engine/tasks/task.h"

namespace Quarvel {

class DependencyManager;

enum class Interruption {
    Notice, ///< lies beside what the player does, on any screen
    Window, ///< takes him away from it, so he must be looking at his ship, with no match in sight
};

bool MayOpenByItself(const DependencyManager& services, Interruption what);
/// Whoever has waited opens it at once, so that nothing else gets in between.
Engine::Task<> WaitForFreeMoment(const DependencyManager& services, Interruption what);

/// A click that comes sooner was on its way to what lay there before.
inline constexpr double GraceTime = 0.7;

} // namespace Quarvel
