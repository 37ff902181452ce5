// Unlocking and wearing cosmetics. Where that is recorded is up to the design's rules for each type.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

class CosmeticsMechanic {
public:
    explicit CosmeticsMechanic(Container& rules) : _rules(rules), _static(rules.Static.CosmeticsStatic) {}

    /// Gives the default avatar and background.
    void StartSession();
    bool IsItemUnlocked(int itemId) const;
    /// Nothing happens if it is unlocked.
    void UnlockItem(int itemId, const Source& source);
    /// Nothing happens if it is locked.
    void EquipItem(int itemId);

private:
    Container& _rules;
    const Design::CosmeticsStatic& _static;
};

} // namespace Quarvel::Meta
