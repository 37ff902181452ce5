// A listener for tests that look at what the meta logic logs.
#pragma once

#include "meta/engine/log_listener.h"

struct RecordingMetaLog final : Quarvel::Meta::ILogListener {
    Quarvel::LogLogicType Level = Quarvel::LogLogicType::Error;
    std::vector<std::string> Blocks; // without errors, after their labels
    std::vector<std::string> Errors; // blocks with errors
    std::vector<std::string> Lines;  // those that passed the blocks by
    std::vector<std::string> Changes;
    std::vector<std::string> Exceptions; // of failed commands

    Quarvel::LogLogicType LogType() const override { return Level; }
    void Log(const std::string& label, const std::string& message, Quarvel::Meta::LogActionType,
             bool hasError) override {
        (hasError ? Errors : Blocks).push_back(label + message);
    }
    void LogChanges(const std::string&, std::span<const std::string> changes) override {
        Changes.insert(Changes.end(), changes.begin(), changes.end());
    }
    void Exception(const std::exception& exception, std::string_view,
                   std::span<const Engine::JsonText>) override {
        Exceptions.push_back(exception.what());
    }
    void LogImmediately(const std::string& message, Quarvel::Meta::LogActionType) override {
        Lines.push_back(message);
    }
};
