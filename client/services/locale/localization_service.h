// Turns keys and content ids into the texts that the player reads. design_data/storage/README.md tells how a
// text is added.
#pragma once

#include <unordered_map>

#include "design_data/storage/content_names.h"

namespace Quarvel {

struct ContentCatalog;

/// Bound under this interface: the dialog editor has one of its own, which shows texts while they are
/// changed.
class ILocalizationService {
public:
    virtual ~ILocalizationService() = default;
    /// The key itself when it has no text.
    virtual std::string Get(const std::string& localeId) const = 0;
    /// Without a text: an empty one, or with `needError` the id as a text, and an error in the log.
    virtual std::string Get(ContentId localeId, bool needError) const = 0;
};

class LocalizationService final : public ILocalizationService {
public:
    /// `isTechEn` shows the English of the authors in place of the translators'.
    LocalizationService(const ContentCatalog& storage, bool isTechEn);
    /// Over the packaged texts.
    explicit LocalizationService(bool isTechEn = false);

    std::string Get(const std::string& localeId) const override;
    std::string Get(ContentId localeId, bool needError) const override;
    void SetLocale(LocaleType type) { _localeType = type; }

private:
    struct Tables {
        std::unordered_map<std::string, std::string> Keys;
        std::map<ContentId, std::string> Entities;
    };

    std::map<LocaleType, Tables> _tables;
    LocaleType _localeType;
};

} // namespace Quarvel
