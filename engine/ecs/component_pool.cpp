/*
 * Stores components in pages of 64 slots, with one bit per slot for presence and one for being
 * enabled. Claim creates a page on first use and marks the slot, the caller constructs the
 * component, and Release destroys it. Pages are freed only with the pool. Under the address
 * sanitizer, unoccupied slots are poisoned.
 */
#include "engine/ecs/component_pool.h"

#if defined(__SANITIZE_ADDRESS__)
#include <sanitizer/asan_interface.h>
#else
#define ASAN_POISON_MEMORY_REGION(address, size) ((void)(address), (void)(size))
#define ASAN_UNPOISON_MEMORY_REGION(address, size) ((void)(address), (void)(size))
#endif

namespace Engine {

ComponentPool::~ComponentPool() {
    for (std::uint32_t page = 0; page < _pages.size(); page++) {
        if (_pages[page].Data == nullptr) continue;
        for (std::uint32_t i = 0; i < PageSize; i++) {
            if (_pages[page].Present >> i & 1) Type.Destroy(At(page * PageSize + i));
        }
        ASAN_UNPOISON_MEMORY_REGION(_pages[page].Data, PageSize * Type.Size);
        ::operator delete (_pages[page].Data, std::align_val_t{Type.Align});
    }
}

void ComponentPool::SetEnabled(std::uint32_t index, bool enabled) {
    // Index 130 is bit 2 of page 2. The page must already exist, as nothing here checks the range.
    std::uint64_t bit = std::uint64_t{1} << (index % PageSize);
    std::uint64_t& bits = _pages[index / PageSize].Enabled;
    bits = enabled ? bits | bit : bits & ~bit;
}

void* ComponentPool::Claim(std::uint32_t index) {
    std::uint32_t number = index / PageSize;
    // This may move the Page records but not the memory that they point to, so components stay
    // where they are.
    if (number >= _pages.size()) _pages.resize(number + 1);
    Page& page = _pages[number];
    if (page.Data == nullptr) {
        page.Data =
            static_cast<std::byte*>(::operator new (PageSize* Type.Size, std::align_val_t{Type.Align}));
        ASAN_POISON_MEMORY_REGION(page.Data, PageSize * Type.Size);
    }
    std::uint64_t bit = std::uint64_t{1} << (index % PageSize);
    page.Present |= bit;
    page.Enabled |= bit;
    void* memory = At(index);
    ASAN_UNPOISON_MEMORY_REGION(memory, Type.Size);
    return memory;
}

void ComponentPool::Release(std::uint32_t index) {
    void* memory = At(index);
    // The destructor still needs the memory, so poisoning comes after it.
    Type.Destroy(memory);
    ASAN_POISON_MEMORY_REGION(memory, Type.Size);
    Page& page = _pages[index / PageSize];
    std::uint64_t bit = std::uint64_t{1} << (index % PageSize);
    page.Present &= ~bit;
    page.Enabled &= ~bit;
}

} // namespace Engine
