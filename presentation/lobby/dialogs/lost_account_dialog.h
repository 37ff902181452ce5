// Tells, before a new account begins, that the one of this device can't be read any more.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class LostAccountDialogModel final : public BaseWindowModel {};

} // namespace Quarvel
