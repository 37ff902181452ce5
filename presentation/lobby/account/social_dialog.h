// The game's pages on social networks. All that it shows stands in its template.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class SocialDialogModel final : public BaseWindowModel {};

} // namespace Quarvel
