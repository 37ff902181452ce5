// A list of types as a type, for code that does the same for each of them.
#pragma once

namespace Engine {

template<class... Types>
struct TypeList {};

} // namespace Engine
