/*
 * Turns the names that settings, templates and code use into ids, by way of the packaged name
 * table and catalog. The loaders at the end serve fields read from JSON, while code calls the two
 * lookups itself; a name that isn't found ends in an exception.
 */
#include "design_data/storage/content_names.h"

#include "design_data/storage/content_catalog.h"
#include "design_data/storage/entity_files.h"
#include "engine/core/parse_number.h"

namespace Quarvel {

int PrefixOf(ContentType type, std::string_view name) {
    if (const auto* definition = Packaged::Catalog().Types.FindDefinition(type, name))
        return definition->Type;
    throw std::runtime_error(fmt::format("there is no {0} definition {1} in {2}", Engine::EnumText(type),
                                         name, EntityTypesStorage::File));
}

int IdOf(std::string_view entity) {
    return EntityIdOf(entity, Packaged::Names());
}

int Detail::ReadPrefix(ContentType type, const Engine::JsonText& json) {
    // The form is raw JSON, so a name still has its quotes: 12 is taken as the id, "Icon" is
    // unquoted and looked up.
    auto number = Engine::ParseNumber<int>(json.Text);
    return number ? *number : PrefixOf(type, Engine::Json::Read<std::string>(json.Text));
}

} // namespace Quarvel

namespace Engine {

void WrittenAs<Quarvel::LocaleKey>::Load(const Form& form, Quarvel::LocaleKey& key) {
    // Checked before the assignment, so a failed load leaves the key as it was.
    if (!form.empty() && !Quarvel::Packaged::Catalog().Locales.Items.contains(form))
        throw std::runtime_error(fmt::format("there is no text {0} in the folder Texts", form));
    key.Value = form;
}

void WrittenAs<Quarvel::NamedId>::Load(const Form& form, Quarvel::NamedId& id) {
    auto number = Engine::ParseNumber<int>(form.Text);
    id.Id = number ? *number : Quarvel::IdOf(Json::Read<std::string>(form.Text));
}

} // namespace Engine
