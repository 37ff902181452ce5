// An event for those who evaluate how the game is played. Who raises one doesn't know where it goes:
//
//     AnalyticEvent event(AnalyticEventType::Income);
//     event.AddParam(AnalyticDynamicParamInt::Value, 20).AddSources(AnalyticSource::Match, {heroId});
//     AnalyticHandler::Send(event);
#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "engine/core/event.h"
#include "foundation/analytics/analytic_names.h"
#include "foundation/contracts/index_entity.h"

namespace Quarvel {

/// A value of any type that engine/core/fields.h describes, or none. Copies share it.
class AnalyticObject {
public:
    AnalyticObject() = default;
    template<class T>
    AnalyticObject(T value) : Type(&Engine::TypeOf<T>), Value(std::make_shared<const T>(std::move(value))) {}
    AnalyticObject(const char* text) : AnalyticObject(std::string(text)) {}

    /// Null when it is of another type.
    template<class T>
    const T* As() const {
        return Type == &Engine::TypeOf<T> ? static_cast<const T*>(Value.get()) : nullptr;
    }

    const Engine::Type* Type = nullptr;
    std::shared_ptr<const void> Value;
};

class AnalyticEvent {
public:
    /// In the order in which they were added; a key may come twice.
    struct Params {
        template<class Key, class Value>
        using List = std::vector<std::pair<Key, Value>>;

        List<AnalyticDynamicParamInt, int> ParamsInt;
        List<AnalyticDynamicParamFloat, float> ParamsFloat;
        List<AnalyticDynamicParamBool, bool> ParamsBool;
        List<AnalyticDynamicParamObject, AnalyticObject> ParamsObject;
        List<AnalyticDynamicParamEntity, int> ParamsEntity;
        std::vector<AnalyticObject> SourcesConcat; // an int is an entity's id
    };

    explicit AnalyticEvent(AnalyticEventType type) : Type(type) {}

    AnalyticEvent& AddParam(AnalyticDynamicParamInt key, int value);
    AnalyticEvent& AddParam(AnalyticDynamicParamFloat key, float value);
    AnalyticEvent& AddParam(AnalyticDynamicParamBool key, bool value);
    AnalyticEvent& AddParam(AnalyticDynamicParamObject key, AnalyticObject value);
    AnalyticEvent& AddParam(AnalyticDynamicParamEntity key, int entityId);
    /// Where it comes from. An int is an entity's id. The first four are parameters, too.
    AnalyticEvent& AddSources(AnalyticObject source, std::vector<AnalyticObject> subSources = {});
    /// Whom it is about.
    AnalyticEvent& SetEntity(IndexEntity entity);

    AnalyticEventType Type;
    IndexEntity Entity;
    /// Shared by all copies of the event: what is added to one is added to all.
    std::shared_ptr<Params> Lists = std::make_shared<Params>();
};

class IAnalyticSystem {
public:
    virtual ~IAnalyticSystem() = default;
    virtual void SendEvent(const AnalyticEvent& event) = 0;
};

/// The way from those who raise events to the system that evaluates them. Main thread only.
namespace AnalyticHandler {

/// Waits until there is a system.
void Send(const AnalyticEvent& event);
/// Takes the place of an earlier one, until the subscription is dropped; then events wait again. Throws what
/// the system throws for one of the events that have waited; then all of them wait on.
[[nodiscard]] Engine::Subscription SetAnalyticSystem(IAnalyticSystem& system);
/// For the end of a client's run: the waiting events point into design data that is about to go.
void DropWaiting();

} // namespace AnalyticHandler

} // namespace Quarvel
