// How a hero came aboard.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class HeroStoryDialogModel final : public BaseWindowModel {
public:
    int HeroId = 0;
};

} // namespace Quarvel
