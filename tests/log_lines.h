// For tests that look at what is logged.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/core/log.h"

/// The lines that are logged while it lives. The terminal doesn't get them.
class LogLines {
public:
    LogLines() { Engine::Log::SetTerminal(false); }
    LogLines(const LogLines&) = delete;
    ~LogLines() {
        Engine::Log::RemoveListener(_listener);
        Engine::Log::SetTerminal(true);
    }

    std::vector<std::string> Take() { return std::exchange(Texts, {}); }

    std::vector<std::string> Texts;

private:
    int _listener =
        Engine::Log::AddListener([this](const Engine::Log::Line& line) { Texts.push_back(line.Text); });
};
