/*
 * Keeps an event's handlers as weak pointers in a shared list, which is copied before a change
 * while a raise still walks it, and turns plain calls into subscriptions.
 */
#include "engine/core/event.h"

#include <algorithm>

#include "engine/core/log.h"

namespace Engine {

// A use count of 0, before the first subscription, leads to a new list too.
Subscription Subscribers::Add(Subscription handler) {
    std::lock_guard lock(_lock);
    // A list that is being walked stays as it is.
    if (_list.use_count() != 1) _list = std::make_shared<List>(_list ? *_list : List());
    std::erase_if(*_list, [](const auto& other) { return other.expired(); });
    _list->push_back(handler);
    return handler;
}

std::shared_ptr<const Subscribers::List> Subscribers::Now() const {
    std::lock_guard lock(_lock);
    return _list;
}

bool Subscribers::Any() const {
    std::lock_guard lock(_lock);
    return _list && std::ranges::any_of(*_list, [](const auto& handler) { return !handler.expired(); });
}

Subscription OnRelease(std::function<void()> call) {
    static const char held = 0;
    // The deleter does the work; `held` only makes the pointer test as true.
    return Subscription(&held, [call = std::move(call)](const void*) { Log::Guard(call); });
}

void DisposableList::Dispose() {
    // The member is emptied first, so a release that adds to this list doesn't disturb the loop.
    for (Subscription& subscription : std::exchange(_subscriptions, {}))
        subscription.reset();
}

} // namespace Engine
