// A borrowed callable, for parameters that are only called before the function returns. Never store one.
#pragma once

#include <memory>
#include <type_traits>
#include <utility>

namespace Engine {

template<class Signature>
class FunctionRef;

template<class Result, class... Args>
class FunctionRef<Result(Args...)> {
public:
    template<class Callable>
    requires(!std::is_same_v<std::remove_cvref_t<Callable>, FunctionRef> &&
             std::is_invocable_r_v<Result, Callable&, Args...>) FunctionRef(Callable&& callable)
        : _callable(const_cast<void*>(static_cast<const void*>(std::addressof(callable)))),
          _call([](void* target, Args... args) -> Result {
              return (*static_cast<std::remove_reference_t<Callable>*>(target))(std::forward<Args>(args)...);
          }) {}

    Result operator()(Args... args) const { return _call(_callable, std::forward<Args>(args)...); }

private:
    void* _callable;
    Result (*_call)(void*, Args...);
};

} // namespace Engine
