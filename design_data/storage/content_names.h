// Fields with which templates and settings name a text, an entity or a definition. A name that the packaged
// content doesn't have is reported when their file is loaded.
#pragma once

#include "design_data/storage/content_id.h"

namespace Quarvel {

/// The key of an interface text: "shop_title". Empty for none.
struct LocaleKey {
    std::string Value;
    bool operator==(const LocaleKey&) const = default;
};

/// The id of an entity: "Currency/Coins", or its number.
struct NamedId {
    int Id = 0;
    operator int() const { return Id; }
};

/// The id of a definition of content: "Icon", or its number.
template<ContentType Type>
struct ContentPrefixId {
    int Prefix = 0;

    ContentId Create(int id) const { return {id, Prefix}; }
};

// The same for code. Both throw for a name that doesn't exist.
int PrefixOf(ContentType type, std::string_view name);
int IdOf(std::string_view entity);

namespace Detail {
int ReadPrefix(ContentType type, const Engine::JsonText& json);
}

} // namespace Quarvel

template<>
struct Engine::WrittenAs<Quarvel::LocaleKey> {
    using Form = std::string;
    static const Form& Save(const Quarvel::LocaleKey& key) { return key.Value; }
    static void Load(const Form& form, Quarvel::LocaleKey& key);
};

template<>
struct Engine::WrittenAs<Quarvel::NamedId> {
    using Form = JsonText;
    static Form Save(const Quarvel::NamedId& id) { return {std::to_string(id.Id)}; }
    static void Load(const Form& form, Quarvel::NamedId& id);
};

template<Quarvel::ContentType Kind>
struct Engine::WrittenAs<Quarvel::ContentPrefixId<Kind>> {
    using Form = JsonText;
    static Form Save(const Quarvel::ContentPrefixId<Kind>& id) { return {std::to_string(id.Prefix)}; }
    static void Load(const Form& form, Quarvel::ContentPrefixId<Kind>& id) {
        id.Prefix = Quarvel::Detail::ReadPrefix(Kind, form);
    }
};
