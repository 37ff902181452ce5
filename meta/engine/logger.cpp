/*
 * Collects lines in the topmost block and hands them to the listener as one message. Each call
 * first checks whether the listener wants its level, so unwanted texts are never built. Lines,
 * depth, numbering and the error mark belong to the block, so a nested block leaves those of the
 * one below untouched.
 */
#include "meta/engine/logger.h"

#include <fmt/format.h>

namespace Quarvel::Meta {

// Links itself on top of the current block, which the destructor puts back; blocks must therefore
// end in the reverse order of their creation.
Logger::Block::Block(Logger& logger, LogActionType action, std::string label)
    : _logger(logger), _below(std::exchange(logger._top, this)), _action(action), _label(std::move(label)) {}

void Logger::Trace(Text message, TraceSymbol symbol) {
    if (Wants(LogLogicType::Trace)) AddLine(message(), symbol);
}

void Logger::Info(Text message, TraceSymbol symbol) {
    if (Wants(LogLogicType::Info)) AddLine(message(), symbol);
}

void Logger::Error(std::string_view message, std::string_view source) {
    if (!Wants(LogLogicType::Error)) return;
    // Marked even if the message is empty and adds no line.
    _top->_isError = true;
    if (!message.empty())
        AddLine(fmt::format("!!!!!!!!!ERROR!!!      message: {0} object type = {1}", message, source),
                TraceSymbol::None);
}

void Logger::ErrorEmulate(const std::exception& exception) {
    if (Wants(LogLogicType::Error)) {
        _top->_isError = true;
        _top->_lines += fmt::format("Emulation error message = {0} stackTrace =\n", exception.what());
    }
    WriteLog();
    Clear();
}

void Logger::Exception(const std::exception& exception, std::string_view nameCommand,
                       std::span<const Engine::JsonText> args) {
    _listener.Exception(exception, nameCommand, args);
}

void Logger::Immediately(LogLogicType level, Text message) {
    if (Wants(level)) _listener.LogImmediately(message(), _top->_action);
}

// Fresh block: A with Plus gives 0 for A and 1 for the opening brace; B gives 2, one step deeper;
// C with Minus gives 3 for the end, the closing brace one step back, then 4 for C. An empty text
// changes neither depth nor numbering.
void Logger::AddLine(std::string_view text, TraceSymbol symbol) {
    if (text.empty()) return;
    Block& block = *_top;
    auto add = [&](std::string_view line) {
        block._lines.append(std::max(block._tab, 0) * 2, ' ').append(line) += '\n';
    };
    if (symbol == TraceSymbol::Minus) {
        add(fmt::format(R"("{0}":"end")", block._countLine++));
        block._tab--;
        add("},");
    }
    add(fmt::format(R"("{0}":"{1}",)", block._countLine++, text));
    if (symbol == TraceSymbol::Plus) {
        add(fmt::format(R"("{0}": {{)", block._countLine++));
        block._tab++;
    }
}

std::string Logger::CurrentMessage() const {
    return "{\n" + _top->_lines + "\nend\n}";
}

void Logger::WriteLog() {
    if (_top->_lines.empty()) return;
    std::string message = CurrentMessage();
    bool isError = _top->_isError;
    // Cleared before the listener is called, but the error mark is put back, so HasError still
    // answers afterwards.
    Clear();
    _top->_isError = isError;
    _listener.Log(_top->_label, message, _top->_action, isError);
}

void Logger::WriteChanges(Engine::FunctionRef<std::vector<std::string>()> changes) {
    // The skip is used up first, even if changes aren't wanted.
    if (std::exchange(_top->_skip, false) || !Wants(LogLogicType::Change)) return;
    if (auto lines = changes(); !lines.empty()) _listener.LogChanges(_top->_label, lines);
}

void Logger::Clear() {
    _top->_lines.clear();
    _top->_isError = false;
    _top->_tab = 1;
    _top->_countLine = 0;
}

} // namespace Quarvel::Meta
