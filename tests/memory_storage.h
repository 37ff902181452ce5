// A storage for tests that restart something without touching the disk.
#pragma once

#include <map>

#include "foundation/storage/local_storage_provider.h"

// Keeps each text in a public map that lives as long as the object, so a test can hand the same
// storage to a second start or look into it directly.
class MemoryStorage : public Quarvel::ILocalStorageProvider {
public:
    using ILocalStorageProvider::ILocalStorageProvider;

    std::string LoadText(const std::string& name) const override {
        // An unknown name gives an empty text, the same as one saved empty. The check comes first
        // because at() would throw.
        return Texts.contains(name) ? Texts.at(name) : "";
    }
    void SaveText(std::string text, const std::string& name) override { Texts[name] = std::move(text); }
    void Remove(const std::string& name) override { Texts.erase(name); }

    std::map<std::string, std::string> Texts;
};
