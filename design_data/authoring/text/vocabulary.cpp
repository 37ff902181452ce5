/*
 * Looks names up in the table and throws a mistake placed at the name when it is unknown; Attempt
 * catches such mistakes into Mistakes, so that one reading can report several.
 */
#include "design_data/authoring/text/vocabulary.h"

namespace Quarvel::Design {

int Vocabulary::Id(LinkKind kind, std::string_view name) {
    int id = Names.IdOf(kind, name);
    if (id == 0) Fail(name, Names.Missing(kind, name));
    Mentions.push_back({name, kind, id});
    return id;
}

bool Vocabulary::Attempt(Engine::FunctionRef<void()> read) {
    try {
        read();
        return true;
    } catch (const SourceError& mistake) {
        Mistakes.emplace_back(mistake.what());
    }
    return false;
}

EntityType Vocabulary::KindNamed(std::string_view name) const {
    const Engine::EnumName* kind = DescribeEnum(EntityType{}).Find(name);
    // An entry with the value 0 is refused like an unknown name.
    if (!kind || kind->Value == 0) Fail(name, fmt::format("{0} is no kind of entity", name));
    return static_cast<EntityType>(kind->Value);
}

} // namespace Quarvel::Design
