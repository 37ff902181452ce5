/*
 * Fills events with parameters and hands them to the installed system. The adding methods append
 * to lists that all copies of an event share. Send delivers at once while a system is installed;
 * otherwise it keeps a copy in EventBuffer, which SetAnalyticSystem delivers in order. What is
 * added to an event after Send still shows in the copy that waits.
 */
#include "foundation/analytics/analytic_event.h"

namespace Quarvel {

AnalyticEvent& AnalyticEvent::AddParam(AnalyticDynamicParamInt key, int value) {
    Lists->ParamsInt.emplace_back(key, value);
    return *this;
}
AnalyticEvent& AnalyticEvent::AddParam(AnalyticDynamicParamFloat key, float value) {
    Lists->ParamsFloat.emplace_back(key, value);
    return *this;
}
AnalyticEvent& AnalyticEvent::AddParam(AnalyticDynamicParamBool key, bool value) {
    Lists->ParamsBool.emplace_back(key, value);
    return *this;
}
AnalyticEvent& AnalyticEvent::AddParam(AnalyticDynamicParamObject key, AnalyticObject value) {
    Lists->ParamsObject.emplace_back(key, std::move(value));
    return *this;
}
AnalyticEvent& AnalyticEvent::AddParam(AnalyticDynamicParamEntity key, int entityId) {
    Lists->ParamsEntity.emplace_back(key, entityId);
    return *this;
}

AnalyticEvent& AnalyticEvent::AddSources(AnalyticObject source, std::vector<AnalyticObject> subSources) {
    using Object = AnalyticDynamicParamObject;
    using Entity = AnalyticDynamicParamEntity;
    static constexpr std::pair<Object, Entity> SourcesMap[]{{Object::Source1, Entity::Source1},
                                                            {Object::Source2, Entity::Source2},
                                                            {Object::Source3, Entity::Source3},
                                                            {Object::Source4, Entity::Source4}};
    subSources.insert(subSources.begin(), std::move(source));
    for (std::size_t i = 0; i < subSources.size(); i++) {
        const AnalyticObject& value = subSources[i];
        Lists->SourcesConcat.push_back(value);
        // A fifth source and later ones stand only in SourcesConcat. For Match with {7}, Match
        // becomes the object Source1 and 7 the entity Source2.
        if (i >= std::size(SourcesMap)) continue;
        if (const int* entityId = value.As<int>())
            AddParam(SourcesMap[i].second, *entityId);
        else
            AddParam(SourcesMap[i].first, value);
    }
    return *this;
}

AnalyticEvent& AnalyticEvent::SetEntity(IndexEntity entity) {
    Entity = entity;
    return *this;
}

namespace {

// Owned only through the subscription that SetAnalyticSystem returns; once that is dropped, lock()
// gives null and Send buffers again.
std::weak_ptr<IAnalyticSystem* const> System;
std::vector<AnalyticEvent> EventBuffer;

} // namespace

void AnalyticHandler::Send(const AnalyticEvent& event) {
    if (auto system = System.lock())
        (*system)->SendEvent(event);
    else
        EventBuffer.push_back(event);
}

Engine::Subscription AnalyticHandler::SetAnalyticSystem(IAnalyticSystem& system) {
    auto installed = std::make_shared<IAnalyticSystem* const>(&system);
    // Set before the loop, so an event raised within SendEvent goes straight to the system and
    // EventBuffer doesn't grow while it is iterated.
    System = installed;
    for (const AnalyticEvent& event : EventBuffer)
        system.SendEvent(event);
    EventBuffer.clear();
    return installed;
}

void AnalyticHandler::DropWaiting() {
    EventBuffer.clear();
}

} // namespace Quarvel
