// The friends room's screen: the player's squad on one side; his friends, their requests and the search on
// the other.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class FriendsPanelModel;
class SquadPanelModel;

class FriendsScreenModel final : public BaseWindowModel {
public:
    /// What others search for.
    std::string PlayerId() const;
    /// New ones for each showing; null while the screen is hidden.
    std::shared_ptr<FriendsPanelModel> FriendsModel;
    std::shared_ptr<SquadPanelModel> SquadModel;

    void Show() override;
    void Dispose() override;
};

} // namespace Quarvel
