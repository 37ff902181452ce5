// Who the player is, to others and to analytics.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

class PlayerAccessor {
public:
    explicit PlayerAccessor(Container& rules);

    /// Any name is accepted.
    void ChangeName(const std::string& newName);
    /// The name as others search for it.
    void UpdateSearchName();

    int GetLevel() const;
    int GetAvatar() const { return GetEquipped(CosmeticsType::ProfileAvatar); }
    int GetCardBackground() const { return GetEquipped(CosmeticsType::ProfileCardBackground); }

private:
    int GetEquipped(CosmeticsType type) const;

    Container& _rules;
    PlayerState& _state;
};

} // namespace Quarvel::Meta
