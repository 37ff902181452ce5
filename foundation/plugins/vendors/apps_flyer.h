// Which campaign brought the player here. The attribution service tells it some time after its start.
#pragma once

#include <string>

namespace Quarvel {

struct ConversionData {
    std::string Campaign;
    std::string MediaSource;
    bool IsOrganic = false;
};

/// Called by the service's library, under these names.
class AppsFlyerHookHandler {
public:
    void onConversionDataSuccess(const std::string& conversionData);
    void onConversionDataFail(const std::string& error);
    void onAppOpenAttribution(const std::string& attributionData);
    void onAppOpenAttributionFailure(const std::string& error);

    ConversionData Conversion;
};

} // namespace Quarvel
