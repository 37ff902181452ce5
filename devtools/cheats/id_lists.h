// The ids that a cheat's line offers, under the names that the designers have given them.
#pragma once

#include <functional>

#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

class IdLists {
public:
    using Getter = std::function<PickList()>;

    explicit IdLists(const Meta::ClientMetaFacade& client) : _client(client) {}

    /// All of the design's entities of a kind.
    Getter All(EntityType kind) const;
    /// The daily and weekly ones.
    Getter ActiveQuests() const;
    Getter AvailableCareerQuests() const;
    static PickList Weeks() { return {{"1", 1}, {"2", 2}, {"3", 3}, {"4", 4}}; }

    /// The number, for an id that has none.
    static std::string NameOf(int id);

private:
    static PickList Named(const std::vector<int>& ids);

    const Meta::ClientMetaFacade& _client;
};

} // namespace Quarvel
