// The names that designers write in place of ids. A name is unique within its kind.
#pragma once

#include "design_data/records/link.h"

namespace Quarvel::Design {

/// Ends the message about a name that isn't known: "; is Win meant?", or nothing when none is like it.
std::string Suggestion(std::string_view name, const std::vector<std::string_view>& known);
/// Throws for a word that is none of the names, and lists them.
std::int64_t ValueNamed(const Engine::EnumTable& names, std::string_view word);

/// Throws for what is no identifier.
void CheckName(std::string_view name);

class NameTable {
public:
    /// Throws for a name that is no identifier or is taken, and for an id that is taken or not positive. All
    /// entities share one space of ids; each other kind has its own.
    void Add(LinkKind kind, std::string name, int id);
    /// Throws for a name that Add wouldn't take.
    void CheckNew(LinkKind kind, const std::string& name) const;
    /// Throws as Add does, and for an unknown id.
    void Rename(LinkKind kind, int id, std::string name);
    bool Remove(LinkKind kind, int id);

    /// 0 when there is none.
    int IdOf(LinkKind kind, std::string_view name) const;
    /// The message for a name of which IdOf gives 0.
    std::string Missing(LinkKind kind, std::string_view name) const;
    /// Empty when there is none.
    std::string NameOf(LinkKind kind, int id) const;
    /// None when no entity has this id.
    EntityType KindOf(int id) const;
    /// In the order in which they were added.
    const NameIds& Of(LinkKind kind) const;

private:
    std::map<LinkKind, NameIds> _ids;
    std::map<std::pair<LinkKind, int>, std::string> _names;
    std::unordered_map<int, EntityType> _kinds;
};

} // namespace Quarvel::Design
