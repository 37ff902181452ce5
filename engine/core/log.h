// The engine's log: five kinds of line, written to the terminal and handed to whoever listens.
#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>

#include <fmt/format.h>

namespace Engine::Log {

enum class Kind { Plain, Warning, Error, Assert, Exception };

struct Line {
    Kind Type;
    std::string Text;
    std::string StackTrace;
};

void Write(Kind kind, std::string text);
void Write(Kind kind, fmt::string_view text, fmt::format_args values);
/// The caller's stack, one frame a line.
std::string StackTrace();

/// Listeners are called on the thread that writes, with no lock held; they may write lines themselves.
using Listener = std::function<void(const Line&)>;
int AddListener(Listener listener);
void RemoveListener(int token);

/// Silences the terminal (listeners still hear every line).
void SetTerminal(bool on);

template<class... Args>
void Plain(fmt::format_string<Args...> text, Args&&... args) {
    Write(Kind::Plain, text, fmt::make_format_args(args...));
}
template<class... Args>
void Warning(fmt::format_string<Args...> text, Args&&... args) {
    Write(Kind::Warning, text, fmt::make_format_args(args...));
}
template<class... Args>
void Error(fmt::format_string<Args...> text, Args&&... args) {
    Write(Kind::Error, text, fmt::make_format_args(args...));
}
void Assert(bool condition, std::string_view text);
void Exception(const std::exception& exception);

/// Runs the body; an exception that leaves it is written as a line, and the caller goes on.
template<class Body>
bool Guard(Body&& body) {
    try {
        body();
        return true;
    } catch (const std::exception& exception) {
        Exception(exception);
    }
    return false;
}

} // namespace Engine::Log
