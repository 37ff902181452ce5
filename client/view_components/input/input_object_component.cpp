/*
 * Enters a scene object with the input service while it is in use, and answers taps with the
 * scene's calls and then the listener.
 */
#include "client/view_components/input/input_object_component.h"

#include "client/services/input/input_service.h"
#include "engine/core/log.h"
#include "engine/scenes/authoring.h"

namespace Quarvel {

REGISTER_CONTENT_AS(InternalInputObjectComponent, "TapObject");

void InternalInputObjectComponent::InitWidget() {
    _registration = Use<InputService>().AddObject(*this);
}

void InternalInputObjectComponent::Dispose() {
    InputTapComponent::Dispose();
    _registration = {};
}

void InternalInputObjectComponent::Answer(const std::vector<Engine::Call>& calls,
                                          std::function<void()> callback) {
    Engine::Invoke(calls);
    // The listener is optional, and calling an empty std::function would throw.
    if (callback) Engine::Log::Guard(callback);
}

} // namespace Quarvel
