// Says which entity, or which item of a list, the parts that name it are about.
#pragma once

#include "engine/reactive/property.h"

namespace Quarvel {

class IContext {
public:
    virtual ~IContext() = default;
    /// 0 while there is none.
    virtual const Engine::Observable<int>& ContextId() const = 0;
};

} // namespace Quarvel
