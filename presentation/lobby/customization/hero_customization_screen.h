// A hero's wardrobe: skins, weapon skins and victory poses, tried on by the hero himself.
#pragma once

#include "presentation/lobby/customization/customization_screen.h"

namespace Quarvel {

class HeroCustomizationScreenModel final : public BaseCustomizationScreenModel {
public:
    /// To another hero.
    void MakeOffset(int value);
    std::vector<CosmeticsTypeData> GetCosmeticTypes() const override;

private:
    void Init() override;
    std::vector<std::string> AlertRoot() const override;

    std::vector<int> _allHeroes;
};

} // namespace Quarvel
