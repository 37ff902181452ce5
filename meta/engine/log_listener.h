// Who receives the log of the meta logic, and says how much of it is wanted.
#pragma once

#include <span>

#include "foundation/logging/handler_settings.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel::Meta {

/// Where a block of the log comes from.
enum class LogActionType { Command, Logic, Query, Client };

class ILogListener {
public:
    virtual ~ILogListener() = default;
    virtual LogLogicType LogType() const = 0;
    virtual void Log(const std::string& label, const std::string& message, LogActionType action,
                     bool hasError) = 0;
    virtual void LogChanges(const std::string& label, std::span<const std::string> changes) = 0;
    /// A command has failed, and changed nothing.
    virtual void Exception(const std::exception& exception, std::string_view nameCommand,
                           std::span<const Engine::JsonText> args) = 0;
    virtual void LogImmediately(const std::string& message, LogActionType action) = 0;
};

/// Writes to the game's log, and reports errors to its error handler.
class ClientLogListener final : public ILogListener {
public:
    ClientLogListener(TurnBasedEngineType type, LogLogicType logType) : _type(type), _logType(logType) {}

    LogLogicType LogType() const override { return _logType; }
    void Log(const std::string& label, const std::string& message, LogActionType, bool hasError) override;
    void LogChanges(const std::string& label, std::span<const std::string> changes) override;
    void Exception(const std::exception& exception, std::string_view,
                   std::span<const Engine::JsonText>) override;
    void LogImmediately(const std::string& message, LogActionType) override;

private:
    TurnBasedEngineType _type;
    LogLogicType _logType;
};

/// Drops everything.
class DefaultLogController : public ILogListener {
public:
    LogLogicType LogType() const override { return LogLogicType::Change; }
    void Log(const std::string&, const std::string&, LogActionType, bool) override {}
    void LogChanges(const std::string&, std::span<const std::string>) override {}
    void Exception(const std::exception&, std::string_view, std::span<const Engine::JsonText>) override {}
    void LogImmediately(const std::string&, LogActionType) override {}
};

} // namespace Quarvel::Meta
