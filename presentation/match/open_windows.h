// While a window lies over the match, the pointer and the keys are the window's.
#pragma once

namespace Quarvel {

class DependencyManager;

/// A screen or a dialog.
bool IsWindowOpen(const DependencyManager& services);

} // namespace Quarvel
