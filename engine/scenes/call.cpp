/*
 * Turns the text of a call into a target, an action and a JSON argument, and runs that action
 * later. Parse does the search and throws on a mistake; AsReference wraps it for the content
 * reader, which wants the mistake as a text.
 */
#include "engine/scenes/call.h"

#include "engine/core/log.h"
#include "engine/scenes/checked.h"
#include "engine/scenes/scene_object.h"

namespace Engine {

namespace {

/// The argument as JSON that the action takes: as it stands, or else as a text.
std::string FittingArgument(const Action& action, std::string_view argument) {
    // Run gets a null target here: it is called for the Json::Error that an unfitting argument
    // raises. In ShowPage(2) the 2 passes as it stands; Pressed isn't JSON and is tried again in
    // quotes. If that fails too, the error goes to the caller.
    try {
        action.Run(nullptr, argument);
        return std::string(argument);
    } catch (const Json::Error&) {
        std::string quoted = Json::Write(std::string(argument));
        action.Run(nullptr, quoted);
        return quoted;
    }
}

} // namespace

const Action* ActionTable::Find(std::string_view name) const {
    // A class's own action hides one of the same name in its base.
    for (const Action& action : Actions) {
        if (action.Name == name) return &action;
    }
    return Base ? Base->Find(name) : nullptr;
}

Call Call::Parse(std::string_view text, const SceneComponent& holder) {
    std::optional<std::string_view> argument;
    // Cut off first, so that a colon in the argument isn't taken for the end of a path. Empty
    // brackets count as an argument, which an action without one refuses.
    if (std::size_t open = text.find('('); open != text.npos && text.ends_with(')')) {
        argument = text.substr(open + 1, text.size() - open - 2);
        text = text.substr(0, open);
    }
    std::size_t colon = text.rfind(':');
    bool hasPath = colon != text.npos;
    std::string_view name = hasPath ? text.substr(colon + 1) : text;

    SceneObject* object = hasPath ? holder.Object().FindByPath(text.substr(0, colon)) : &holder.Object();
    // With a path the search stays on that object; without one it climbs to the top. The first
    // component with the action decides, even if the argument then doesn't fit.
    for (; object; object = hasPath ? nullptr : object->Parent()) {
        for (const auto& component : object->Components()) {
            const ActionTable* actions = component->TypeInfo().Actions;
            const Action* action = actions ? actions->Find(name) : nullptr;
            if (action == nullptr) continue;
            if (argument && !action->HasArgument) throw std::runtime_error("it takes no argument");
            Call call;
            call._target = component.get();
            call._action = action;
            if (argument) call._argument = FittingArgument(*action, *argument);
            return call;
        }
    }
    throw std::runtime_error("nothing there has this action");
}

void Call::Check() const {
    auto* checked = dynamic_cast<const IChecked*>(_target.Get());
    // An argument left to the caller isn't known yet, so there is nothing to judge.
    if (checked && !_argument.empty()) checked->CheckArgument(_action->Name, _argument);
}

void Call::operator()(std::string_view given) const {
    if (_target) _action->Run(_target.Get(), _argument.empty() ? given : _argument);
}

void Invoke(const std::vector<Call>& calls, std::string_view given) {
    for (const Call& call : calls)
        Log::Guard([&] { call(given); });
}

const ReferenceType Call::AsReference{
    .Target = [](const void* call) -> Referable* { return static_cast<const Call*>(call)->_target.Get(); },
    .Lead =
        [](void* call, Referable* target) {
            // Action and argument stay, so the new target must be of a type that has this action.
            return Detail::LeadTo<SceneComponent>(&static_cast<Call*>(call)->_target, target);
        },
    .TargetName = &TypeName<Call>,
    .Copy = [](const void* from, void* to) { *static_cast<Call*>(to) = *static_cast<const Call*>(from); },
    .Read = [](void* call, std::string_view text, Referable* holder) -> std::string {
        *static_cast<Call*>(call) = {};
        // The reset above makes an empty or mistaken text a call that does nothing.
        if (text.empty()) return {};
        try {
            if (holder == nullptr) throw std::runtime_error("only components can hold calls");
            *static_cast<Call*>(call) = Parse(text, static_cast<SceneComponent&>(*holder));
            return {};
        } catch (const std::exception& reason) {
            return fmt::format("the call \"{0}\" can't be made: {1}", text, reason.what());
        }
    }};

} // namespace Engine
