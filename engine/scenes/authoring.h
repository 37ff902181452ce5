// What a component may do to spare those who write content.
#pragma once

#include "engine/scenes/content_type.h"

namespace Engine {

/// A component that is no use without another one on its object. Content needn't name that one.
class INeedsCompanion {
public:
    virtual const ContentType& Companion() const = 0;

protected:
    ~INeedsCompanion() = default;
};

namespace ContentTypes {

bool Add(const ContentType& type, std::string_view shortName);

} // namespace ContentTypes

/// In place of REGISTER_CONTENT, for a class with a long name that content uses all the time. Both names
/// serve.
#define REGISTER_CONTENT_AS(Class, ShortName)                                                                \
    REGISTER_CONTENT(Class);                                                                                 \
    [[maybe_unused]] static const bool Class##HasShortName =                                                 \
        ::Engine::ContentTypes::Add(::Engine::ContentTypeOf<Class>(), ShortName)

} // namespace Engine
