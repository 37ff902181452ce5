/*
 * Writes log lines to the terminal and hands them to listeners. The formatting overload, Assert
 * and Exception go through the plain text Write, which prints first and collects a stack trace
 * only if someone listens. The listener list is shared between threads under one mutex.
 */
#include "engine/core/log.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <vector>

#include <execinfo.h>

#include "engine/core/type_name.h"

namespace Engine::Log {

namespace {

std::mutex ListenersLock;
std::vector<std::pair<int, Listener>> Listeners;
int NextToken = 1;
std::atomic<bool> Terminal = true;

void Print(Kind kind, const std::string& text) {
    // Indexed by the number of the Kind, so the order must follow the enum: Warning is 1 and gets
    // "warning: ".
    static constexpr const char* Marks[] = {"", "warning: ", "error: ", "assert: ", "exception: "};
    FILE* stream = kind == Kind::Plain ? stdout : stderr;
    fmt::print(stream, "{}{}\n", Marks[static_cast<int>(kind)], text);
}

} // namespace

std::string StackTrace() {
    void* frames[32];
    int count = backtrace(frames, 32);
    std::string text;
    if (char** names = backtrace_symbols(frames, count)) {
        // Frame 0 is this function itself, so the text starts at its caller.
        for (int i = 1; i < count; i++) {
            text += names[i];
            text += '\n';
        }
        free(names);
    }
    return text;
}

void Write(Kind kind, std::string text) {
    if (Terminal) Print(kind, text);

    std::vector<std::pair<int, Listener>> listeners;
    {
        std::lock_guard lock(ListenersLock);
        // Listeners run from a copy, outside the lock, so they can write lines or add and remove
        // listeners without a deadlock. One removed meanwhile may still get this line.
        listeners = Listeners;
    }
    if (listeners.empty()) return;
    Line line{kind, std::move(text), kind == Kind::Plain ? "" : StackTrace()};
    for (auto& [token, listener] : listeners)
        listener(line);
}

void Write(Kind kind, fmt::string_view text, fmt::format_args values) {
    Write(kind, fmt::vformat(text, values));
}

int AddListener(Listener listener) {
    std::lock_guard lock(ListenersLock);
    Listeners.emplace_back(NextToken, std::move(listener));
    return NextToken++;
}

void RemoveListener(int token) {
    std::lock_guard lock(ListenersLock);
    std::erase_if(Listeners, [&](auto& entry) { return entry.first == token; });
}

void SetTerminal(bool on) {
    Terminal = on;
}

void Assert(bool condition, std::string_view text) {
    if (!condition) Write(Kind::Assert, std::string(text));
}

void Exception(const std::exception& exception) {
    Write(Kind::Exception, fmt::format("{}: {}", TypeName(typeid(exception)), exception.what()));
}

} // namespace Engine::Log
