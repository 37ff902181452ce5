// What the replay of a batch says about it.
#pragma once

#include "meta/engine/change_data.h"

namespace Quarvel::Meta {

enum class ErrorValidationType { Exception, Mismatch };
ENUM_NAMES(ErrorValidationType, Exception, Mismatch);

struct ErrorValidation {
    ErrorValidationType Type = ErrorValidationType::Exception;
    std::string Message;
    std::string IndexCommand;            // "2:BuyProduct(7,40)"
    std::vector<ChangeData> Description; // what the server made of that command
    std::string Log;
    FIELDS(ErrorValidation, Type, Message, IndexCommand, Description, Log);
};

struct ServerValidateResult {
    bool Valid = true;
    std::vector<ChangeData> Changes; // of the accepted commands; if all are, the last command's id follows
    std::optional<ErrorValidation> Error;

    std::string ToString() const;
};

/// Where the changes of client and server part, up to where they first meet again.
struct ErrorChangesResult {
    struct Change {
        std::string Client, Server;
        bool Result = false; // both have it
    };

    ErrorChangesResult(std::span<const std::string> client, std::span<const std::string> server);
    std::string ToString() const;

    std::vector<Change> Changes;
};

/// For whoever would rather throw a mismatch than return it.
struct StateHashMismatchException : std::runtime_error {
    StateHashMismatchException(const std::string& message, const std::vector<std::string>& changes)
        : runtime_error(message), ErrorData{{"changes", {Compact(changes)}}} {}
    void SetIndex(int index) { ErrorData["index"] = {Compact(index)}; }

    std::map<std::string, Engine::JsonText> ErrorData;
};

} // namespace Quarvel::Meta
