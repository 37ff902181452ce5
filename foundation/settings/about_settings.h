// What the program says of itself: content/Settings/Client/AboutSettings.json.
#pragma once

#include "engine/core/fields.h"

namespace Quarvel {

struct AboutSettings {
    /// Empty texts when the file is missing.
    static AboutSettings Load();

    std::string Version, SupportUrl, PrivacyPolicyUrl, TermsUrl;
    FIELDS(AboutSettings, Version, SupportUrl, PrivacyPolicyUrl, TermsUrl);
};

} // namespace Quarvel
