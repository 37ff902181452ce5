// An account whose records are kept in memory, for tests of the meta logic.
#pragma once

#include "meta/engine/command_data_storage.h"

struct MemoryAccount final : Quarvel::ILocalStorageProvider, Quarvel::Meta::IAuthStorage {
    std::map<std::string, std::string> Texts;
    int Offset = 0;

    std::string LoadText(const std::string& name) const override {
        return Texts.contains(name) ? Texts.at(name) : "";
    }
    void SaveText(std::string text, const std::string& name) override { Texts[name] = std::move(text); }
    void Remove(const std::string& name) override { Texts.erase(name); }

    ILocalStorageProvider& LocalStorage() override { return *this; }
    int ServerTimeOffset() const override { return Offset; }
};
