// One change of the account document. Its JSON is hashed and compared with the backend's, so keys, order and
// what is left out are a contract.
#pragma once

#include <span>

#include "engine/json/json.h"

namespace Quarvel::Meta {

enum class ChangeOperation { Set, Add, Clear, Insert, Remove };

/// The form in which the meta writes documents, changes and batches: without the members that hold defaults.
template<class T>
std::string Compact(const T& value) {
    return Engine::Json::Write(value, Engine::Json::Defaults::LeaveOut);
}

struct ChangeData {
    static constexpr std::string_view LastCommandIdName = "last_command_id";

    std::string Struct;    // "value", "array" or "map"
    std::string Operation; // a ChangeOperation, in lower case
    std::vector<std::string> Path;
    std::vector<Engine::JsonText> Values; // as they were when the change was made

    static std::string CreateNameOperation(ChangeOperation operation);
    std::string ToString() const;

    bool operator==(const ChangeData&) const = default;
    FIELDS(ChangeData, Struct, Operation, Path, Values);
};

std::vector<std::string> ToStrings(std::span<const ChangeData> changes);

} // namespace Quarvel::Meta
