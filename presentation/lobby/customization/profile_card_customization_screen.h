// The wardrobe of the player's card: avatars and backgrounds. Its context is 0.
#pragma once

#include "presentation/lobby/customization/customization_screen.h"

namespace Quarvel {

class ProfileCardCustomizationScreenModel final : public BaseCustomizationScreenModel {
public:
    std::vector<CosmeticsTypeData> GetCosmeticTypes() const override;

private:
    std::vector<std::string> AlertRoot() const override;
};

} // namespace Quarvel
