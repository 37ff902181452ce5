// What a panel shows as one line: a function with a name. Its editors follow from its signature.
//
//     tab.Add("AddCurrency", {{"id", currencies}, {"value"}}, [&](int id, int value) { ... });
#pragma once

#include <functional>

#include "engine/json/json.h"
#include "foundation/editor/editor_data_storage.h"

namespace Quarvel {

struct OperationParameter {
    std::string Name;
    /// For an id that is picked from a list. It is asked once, when the line is made.
    std::function<PickList()> Valid = {};
    const Engine::Type* Type = nullptr;
};

/// JSON. None stands for the default of the parameter's type.
using OperationArgument = std::optional<std::string>;

/// Whether a value of the type can be typed.
bool IsConvertibleFromText(const Engine::Type& type);
/// Throws unless the whole text is a value of the type.
OperationArgument ConvertArgument(const std::string& text, const Engine::Type& type);

struct Operation {
    std::string Name;
    std::vector<OperationParameter> Parameters;
    std::function<void(const std::vector<OperationArgument>&)> Call;
};

class OperationList {
public:
    template<class Function>
    void Add(std::string name, std::vector<OperationParameter> parameters, Function function) {
        AddTyped(std::move(name), std::move(parameters), std::function(std::move(function)));
    }
    void Add(std::string name, std::function<void()> function);
    /// By name, whatever its case. Of several with one name only the first is left.
    std::vector<Operation> Sorted() const;

private:
    template<class... Args>
    void AddTyped(std::string name, std::vector<OperationParameter> parameters,
                  std::function<void(Args...)> function) {
        Add({std::move(name), std::move(parameters),
             [function](const std::vector<OperationArgument>& arguments) {
                 [[maybe_unused]] auto next = arguments.begin();
                 std::apply(function,
                            std::tuple<std::decay_t<Args>...>{Read<std::decay_t<Args>>(*next++)...});
             }},
            {&Engine::TypeOf<std::decay_t<Args>>...});
    }
    template<class T>
    static T Read(const OperationArgument& argument) {
        return argument ? Engine::Json::Read<T>(*argument) : T{};
    }
    void Add(Operation operation, const std::vector<const Engine::Type*>& types);

    std::vector<Operation> _operations;
};

} // namespace Quarvel
