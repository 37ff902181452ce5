/*
 * Finds the name under which an entity is shown and shortens texts to fit fixed-size name
 * components. Both lookups fall back from a name component to the entity manager's own name, but
 * each asks for a different component. The conversions measure a text in characters first, so that
 * a cut falls between two of them.
 */
#include "simulation/basics/entity_names.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// Reckons with two bytes a unit.
template<std::size_t Size>
FixedString<Size> Convert(std::string_view value) {
    constexpr std::size_t room = FixedString<Size>::Capacity / 2;
    bool fits = EntityUtils::FirstCharacters(value, room).size() == value.size();
    // A text of exactly room units stays whole, while a longer one is cut to room - 1, not to
    // room.
    return fits ? value : EntityUtils::FirstCharacters(value, room - 1);
}

} // namespace

std::string EntityUtils::GetDebugName(const EntityManager& entities, Entity entity) {
    if (auto* name = entities.Find<EntityNameData>(entity)) return name->Value.ToString();
    // The mark bit is masked out so that the plain version number is printed.
    return fmt::format("{0} ({1}:{2})", entities.Name(entity), entity.Index,
                       entity.Version & ~Entity::VersionMark);
}

std::string_view EntityUtils::FirstCharacters(std::string_view text, std::size_t count) {
    std::size_t at = 0;
    while (at < text.size()) {
        auto lead = static_cast<unsigned char>(text[at]);
        std::size_t length = lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
        std::size_t needed = length == 4 ? 2 : 1;
        // With a count of 3, an "a", a two-byte letter and an emoji end after 3 bytes: the emoji
        // needs 2 units and only 1 is left.
        if (needed > count) break;
        count -= needed;
        at += length;
    }
    // A sequence that breaks off at the end of the text can carry at past its size; substr clamps
    // that.
    return text.substr(0, at);
}

FixedString64 EntityUtils::ConvertToString64Bytes(std::string_view value) {
    return Convert<64>(value);
}

FixedString128 EntityUtils::ConvertToString128Bytes(std::string_view value) {
    return Convert<128>(value);
}

std::string NameUtils::GetNameForEntity(const EntityManager& entities, Entity entity) {
    if (!entity) return fmt::format("noname{0}", entity.Index);
    if (auto* name = entities.Find<EntityNameInitializationData>(entity)) return name->Value.ToString();
    return entities.Name(entity).ToString();
}

} // namespace Quarvel::Gameplay::Core::Logic
