/*
 * Looks up texts by string key or content id in the tables of the current locale. They are filled
 * at construction, so SetLocale only changes which are read, and no locale falls back on another.
 */
#include "client/services/locale/localization_service.h"

#include "design_data/storage/content_catalog.h"
#include "engine/core/log.h"

namespace Quarvel {

LocalizationService::LocalizationService(const ContentCatalog& storage, bool isTechEn)
    : _localeType(isTechEn ? LocaleType::SourceEn : LocaleType::En) {
    // A locale outside this list has no tables, and both forms of Get then give back what they
    // were asked for.
    for (LocaleType type : {LocaleType::SourceEn, LocaleType::Ru, LocaleType::En})
        _tables[type] = {storage.Locales.GetLocales(type), storage.Content.GetEntityLocales(type)};
}

LocalizationService::LocalizationService(bool isTechEn)
    : LocalizationService(Packaged::Catalog(), isTechEn) {}

std::string LocalizationService::Get(const std::string& localeId) const {
    auto tables = _tables.find(_localeType);
    if (localeId.empty() || tables == _tables.end()) return localeId;
    auto text = tables->second.Keys.find(localeId);
    return text == tables->second.Keys.end() ? localeId : text->second;
}

std::string LocalizationService::Get(ContentId localeId, bool needError) const {
    auto tables = _tables.find(_localeType);
    // Here needError isn't looked at, and nothing is logged.
    if (tables == _tables.end()) return localeId.ToString();
    if (auto text = tables->second.Entities.find(localeId); text != tables->second.Entities.end())
        return text->second;
    if (!needError) return "";
    Engine::Log::Error("no locale key = {0}", localeId.ToString());
    return localeId.ToString();
}

} // namespace Quarvel
