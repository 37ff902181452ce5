// Keeps the lines that the log gets, off the terminal.
#pragma once

#include "engine/core/log.h"

class LogLines {
public:
    LogLines() {
        Engine::Log::SetTerminal(false);
        _listener =
            Engine::Log::AddListener([this](const Engine::Log::Line& line) { _lines.push_back(line.Text); });
    }
    LogLines(const LogLines&) = delete;
    ~LogLines() {
        Engine::Log::RemoveListener(_listener);
        Engine::Log::SetTerminal(true);
    }

    std::vector<std::string> Take() { return std::exchange(_lines, {}); }

private:
    int _listener;
    std::vector<std::string> _lines;
};
