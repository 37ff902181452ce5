// Whatever the game's design data knows under a number: a hero, a perk, a quest.
#pragma once

namespace Quarvel {

class IIndexEntity {
public:
    virtual ~IIndexEntity() = default;
    virtual int Id() const = 0;
};

} // namespace Quarvel
