// An account whose records are kept in memory, for tests of the meta logic.
#pragma once

#include "meta/engine/command_data_storage.h"
#include "tests/memory_storage.h"

struct MemoryAccount final : MemoryStorage, Quarvel::Meta::IAuthStorage {
    int Offset = 0;

    ILocalStorageProvider& LocalStorage() override { return *this; }
    int ServerTimeOffset() const override { return Offset; }
};
