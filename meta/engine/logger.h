// The log of one copy of the meta logic. A command or a batch opens a block; whatever is written meanwhile
// becomes a numbered line of it, indented by the depth of the rule that wrote it. Texts come as functions,
// which are called only if the listener wants them.
#pragma once

#include "engine/core/function_ref.h"
#include "meta/engine/log_listener.h"

namespace Quarvel::Meta {

/// Plus opens a sub-block after its line, Minus closes one before it.
enum class TraceSymbol { None, Plus, Minus };

class Logger {
public:
    using Text = Engine::FunctionRef<std::string()>;

    /// Takes the lines for as long as it lives. What WriteLog hasn't handed on by then is dropped.
    class Block {
    public:
        Block(Logger& logger, LogActionType action, std::string label);
        Block(const Block&) = delete;
        ~Block() { _logger._top = _below; }

    private:
        friend class Logger;
        Logger& _logger;
        Block* _below;
        LogActionType _action;
        std::string _label;
        std::string _lines;
        int _tab = 1;
        int _countLine = 0;
        bool _isError = false;
        bool _skip = false;
    };

    explicit Logger(ILogListener& listener) : _listener(listener) {}

    bool Wants(LogLogicType level) const { return _listener.LogType() >= level; }

    void Trace(Text message, TraceSymbol symbol = TraceSymbol::None);
    void Info(Text message, TraceSymbol symbol = TraceSymbol::None);
    /// `source` names the class that complains.
    void Error(std::string_view message, std::string_view source);
    /// Ends the block with a failure of a scratch copy.
    void ErrorEmulate(const std::exception& exception);
    void Exception(const std::exception& exception, std::string_view nameCommand,
                   std::span<const Engine::JsonText> args);

    // These pass the block by.
    void TraceImmediately(Text message) { Immediately(LogLogicType::Trace, message); }
    void InfoImmediately(Text message) { Immediately(LogLogicType::Info, message); }
    void ChangeImmediately(Text message) { Immediately(LogLogicType::Change, message); }
    void ErrorImmediately(Text message) { Immediately(LogLogicType::Error, message); }

    std::string CurrentMessage() const;
    bool HasError() const { return _top->_isError; }
    /// Hands the lines so far to the listener, if there are any.
    void WriteLog();
    void WriteChanges(Engine::FunctionRef<std::vector<std::string>()> changes);
    /// The next WriteChanges does nothing.
    void SkipWriteChanges() { _top->_skip = true; }
    void Clear();

private:
    void AddLine(std::string_view text, TraceSymbol symbol);
    void Immediately(LogLogicType level, Text message);

    ILogListener& _listener;
    Block* _top = nullptr;
    Block _bottom{*this, LogActionType::Client, ""};
};

} // namespace Quarvel::Meta
