// For components whose fields say more than the reader can judge: names of states, keys of texts.
#pragma once

#include <string>

#include "engine/core/function_ref.h"

namespace Engine {

class IChecked {
public:
    using Reporter = FunctionRef<void(const std::string& mistake)>;

    /// Called when the whole file has been read. What it reports or throws is logged with file and place.
    virtual void Check(Reporter report) = 0;
    /// Likewise for each authored call of one of its actions; the argument is JSON. It throws when that is
    /// wrong.
    virtual void CheckArgument(std::string_view /*action*/, std::string_view /*argument*/) const {}

protected:
    ~IChecked() = default;
};

} // namespace Engine
