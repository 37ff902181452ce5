// How a visual state reaches the code of other components.
#pragma once

#include "client/elements/base_element.h"

namespace Quarvel {

class StateComponent;

/// For the line "signal PATH NAME". Nobody waits for it.
class ICustomSignalReceiver {
public:
    virtual void CustomSignal(const std::string& signal) = 0;

protected:
    ~ICustomSignalReceiver() = default;
};

/// For the line "await PATH". The state is reached when the task has ended.
class IAsyncSignalHandler {
public:
    virtual Engine::Task<> CustomSignal() = 0;

protected:
    ~IAsyncSignalHandler() = default;
};

enum class SignalType { None, Start, Stop, Animate = 10, HeroRoom = 21, MatchService = 100 };
ENUM_NAMES(SignalType, None, Start, Stop, Animate, HeroRoom, MatchService);

/// For the line "await PATH TYPE".
class IParamAsyncSignalHandler : public IAsyncSignalHandler {
public:
    Quarvel::SignalType SignalType = SignalType::None;

protected:
    ~IParamAsyncSignalHandler() = default;
};

/// For the line "camera STATE", which means the one in the loaded scene.
class BaseCameraController : public BaseWidget {
public:
    virtual StateComponent* State() const = 0;
};

} // namespace Quarvel
