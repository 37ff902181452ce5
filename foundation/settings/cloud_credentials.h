// The access key of a cloud account. It is never logged, and what is packaged with the program leaves it
// empty.
#pragma once

#include <string>

namespace Quarvel {

struct CloudCredentials {
    std::string AccessId;  // 20 upper-case letters and digits
    std::string AccessKey; // the secret, 40 characters

    /// Services without credentials stay switched off.
    bool IsConfigured() const { return !AccessId.empty() && !AccessKey.empty(); }
};

constexpr std::string_view CloudRegion = "us-east-1";

} // namespace Quarvel
