/*
 * Keeps the names and ids of each kind findable both ways, and words the messages for names that
 * don't fit. _ids leads from a name to its id, _names leads back, and _kinds tells the type of the
 * entity that has an id. Add, Rename and Remove change them together, so the lookups agree with
 * each other. Add and Rename make all their checks before the first write, so a refused name or id
 * leaves the table as it was.
 */
#include "design_data/authoring/names.h"

#include "foundation/extensions/string_extensions.h"

namespace Quarvel::Design {

std::string Suggestion(std::string_view name, const std::vector<std::string_view>& known) {
    std::string advice;
    // Only a similarity above 0.6 counts, and a later name has to be strictly better: of 0.7, 0.9
    // and 0.9 the second is advised.
    double best = 0.6;
    for (std::string_view other : known) {
        double similarity = StringExtensions::CalculateSimilarity(name, other);
        if (similarity <= best) continue;
        best = similarity;
        advice = fmt::format("; is {0} meant?", other);
    }
    return advice;
}

std::int64_t ValueNamed(const Engine::EnumTable& names, std::string_view word) {
    if (const auto* name = names.Find(word)) return name->Value;
    std::vector<std::string_view> known;
    for (const auto& each : names.Names)
        known.push_back(each.Name);
    throw std::invalid_argument(
        fmt::format("{0} is none of {1}{2}", word, fmt::join(known, ", "), Suggestion(word, known)));
}

void CheckName(std::string_view name) {
    auto fits = [](unsigned char c) { return c < 128 && (std::isalnum(c) || c == '_'); };
    // The order matters: isdigit needs a first character, and one that isn't negative, which the
    // two tests before it ensure.
    if (name.empty() || !std::ranges::all_of(name, fits) || std::isdigit(name[0]))
        throw std::invalid_argument(
            fmt::format("\"{0}\" is no name: that is letters, digits and _, with no digit first", name));
}

void NameTable::CheckNew(LinkKind kind, const std::string& name) const {
    CheckName(name);
    if (IdOf(kind, name))
        throw std::invalid_argument(fmt::format("there is a {0} named {1} already", KindText(kind), name));
}

void NameTable::Add(LinkKind kind, std::string name, int id) {
    CheckNew(kind, name);
    if (id < 1) throw std::invalid_argument(fmt::format("{0} needs an id above 0", name));
    const auto* entity = std::get_if<EntityType>(&kind);
    // Entities share their ids, so the owner is sought under the type that has the id now. If a
    // Hero has 7, adding a Quest with 7 finds the hero's name and throws.
    LinkKind ownerKind = entity ? KindOf(id) : kind;
    if (std::string owner = NameOf(ownerKind, id); !owner.empty())
        throw std::invalid_argument(
            fmt::format("the id {0} belongs to the {1} {2} already", id, KindText(ownerKind), owner));
    if (entity) _kinds[id] = *entity;
    _ids[kind][name] = id;
    _names[{kind, id}] = std::move(name);
}

void NameTable::Rename(LinkKind kind, int id, std::string name) {
    std::string oldName = NameOf(kind, id);
    if (oldName.empty()) ThrowUnknownId(kind, id);
    // Has to come before CheckNew, which would refuse the entity's own name as taken.
    if (oldName == name) return;
    CheckNew(kind, name);
    // Built anew so that the new name takes the place of the old one; to erase and insert would
    // move it to the end of what Of gives.
    NameIds renamed;
    for (const auto& [otherName, otherId] : _ids[kind])
        renamed[otherId == id ? name : otherName] = otherId;
    _ids[kind] = std::move(renamed);
    _names[{kind, id}] = std::move(name);
}

bool NameTable::Remove(LinkKind kind, int id) {
    // The extracted node keeps the name alive, which is still needed to find the entry in _ids.
    auto name = _names.extract({kind, id});
    if (!name) return false;
    _ids[kind].erase(name.mapped());
    if (std::holds_alternative<EntityType>(kind)) _kinds.erase(id);
    return true;
}

int NameTable::IdOf(LinkKind kind, std::string_view name) const {
    const NameIds& ids = Of(kind);
    auto entry = ids.find(std::string(name));
    // 0 can stand for "none" because Add takes no id below 1.
    return entry == ids.end() ? 0 : entry->second;
}

std::string NameTable::Missing(LinkKind kind, std::string_view name) const {
    std::vector<std::string_view> known;
    for (const auto& entry : Of(kind))
        known.push_back(entry.first);
    return fmt::format("there is no {0} named {1}{2}", KindText(kind), name, Suggestion(name, known));
}

std::string NameTable::NameOf(LinkKind kind, int id) const {
    auto entry = _names.find({kind, id});
    return entry == _names.end() ? "" : entry->second;
}

EntityType NameTable::KindOf(int id) const {
    auto entry = _kinds.find(id);
    return entry == _kinds.end() ? EntityType::None : entry->second;
}

const NameIds& NameTable::Of(LinkKind kind) const {
    // Lets a kind without names have a table to refer to, without adding one to _ids.
    static const NameIds none;
    auto ids = _ids.find(kind);
    return ids == _ids.end() ? none : ids->second;
}

} // namespace Quarvel::Design
