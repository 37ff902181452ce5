// Where the player types his name: gui.Get<ChangeNameDialogModel>().Show().
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class ChangeNameDialogModel final : public BaseWindowModel {
public:
    /// As it was when the dialog was asked for.
    const std::string& Name() const { return _name; }
    void ChangeName(const std::string& newName) const;

private:
    void OnInject() override;

    std::string _name;
};

} // namespace Quarvel
