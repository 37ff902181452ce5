// Says "wait". The player can't close it: whoever shows it hides it.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class PerformingOperationDialogModel final : public BaseWindowModel {};

} // namespace Quarvel
