// Asks twice before the account is deleted.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class DeleteAccountDialogModel final : public BaseWindowModel {
public:
    /// Behind a dialog that says so. It goes on without this window.
    void DeleteAccount() const;
};

} // namespace Quarvel
