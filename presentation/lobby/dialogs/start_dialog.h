// The welcome at the first start, where the player agrees to what the game keeps of him.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class StartDialogModel final : public BaseWindowModel {
public:
    /// The dialog can't be left in any other way.
    Engine::Signal<> Agreed;
    void Agree() const { Agreed.Complete(); }
};

} // namespace Quarvel
