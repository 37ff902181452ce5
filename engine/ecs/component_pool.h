// All components of one type. They lie in pages by the entity's place in the world's table and never move, so
// a reference dies only with its component; sanitizer builds catch one that is used after that.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/ecs/component_type.h"

namespace Engine {

class Query;

class ComponentPool {
public:
    static constexpr std::uint32_t PageSize = 64;

    struct Page {
        std::uint64_t Present = 0;
        std::uint64_t Enabled = 0;
        std::byte* Data = nullptr;
    };

    explicit ComponentPool(const ComponentType& type) : Type(type) {}
    ComponentPool(const ComponentPool&) = delete;
    ~ComponentPool();

    bool Has(std::uint32_t index) const { return Bit(index, &Page::Present); }
    bool IsEnabled(std::uint32_t index) const { return Bit(index, &Page::Enabled); }
    void SetEnabled(std::uint32_t index, bool enabled);

    /// The memory of a component that is there.
    void* At(std::uint32_t index) const {
        return _pages[index / PageSize].Data + std::size_t{index % PageSize} * Type.Size;
    }
    std::byte* PageData(std::uint32_t page) const { return _pages[page].Data; }

    /// Marks the component as there, switched on; the caller constructs it in the memory that comes back.
    void* Claim(std::uint32_t index);
    /// Destroys the component.
    void Release(std::uint32_t index);

    const ComponentType& Type;
    std::vector<Query*> Requiring; ///< queries that want this type
    /// Those of them that name it first: each query stands in one such list only.
    std::vector<Query*> Leading;
    std::vector<Query*> Excluding; ///< queries that refuse this type

private:
    bool Bit(std::uint32_t index, std::uint64_t Page::*bits) const {
        std::uint32_t page = index / PageSize;
        return page < _pages.size() && (_pages[page].*bits >> (index % PageSize) & 1) != 0;
    }

    std::vector<Page> _pages;
};

} // namespace Engine
