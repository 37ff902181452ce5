// For tests that look at what is logged.
#pragma once

#include <string>
#include <vector>

#include "engine/core/log.h"

/// The lines that are logged while it lives.
struct LogLines {
    std::vector<std::string> Texts;
    int Token =
        Engine::Log::AddListener([this](const Engine::Log::Line& line) { Texts.push_back(line.Text); });
    ~LogLines() { Engine::Log::RemoveListener(Token); }
};
