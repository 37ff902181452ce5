// A player's bar can also hang over one of the tutorial's dummies, which is no player.
#pragma once

#include <string>

namespace Quarvel {

class IBotBar {
public:
    virtual ~IBotBar() = default;
    /// After it was started for the dummy. From now on it shows this name, and the hits on that entity.
    virtual void ShowBot(const std::string& name) = 0;
};

} // namespace Quarvel
