// How fields.h sees the types that a field can have.
#pragma once

#include <algorithm>

#include "engine/core/fields.h"
#include "engine/core/ordered_map.h"

namespace Engine {

// The null pointer only selects an overload. KeysOf is looked up in the namespace of T, where a
// version for a base pointer is preferred to one for const void*, and both to the general one with
// the ellipsis.
template<class T>
KeyStyle KeysFor() {
    return KeysOf(static_cast<const T*>(nullptr));
}

template<class T, class Base>
Record::BaseRecord BaseOf() {
    static_assert(std::is_base_of_v<Base, T>);
    // No object is needed to see how far the base lies inside: any aligned address shows it.
    constexpr std::uintptr_t address = 1 << 16;
    // The cast moves the pointer by the base's distance: for a base 8 bytes in, 65536 becomes
    // 65544 and 8 is returned. A null pointer wouldn't do, since it stays null in such a cast.
    auto* base = static_cast<Base*>(reinterpret_cast<T*>(address));
    return {&Base::DescribeRecord(), reinterpret_cast<std::uintptr_t>(base) - address};
}

// A derived type inherits RecordType from its base. Comparing it with T keeps one without FIELDS
// of its own from passing as a record and losing its added members.
template<class T>
concept IsRecord = std::is_same_v<typename T::RecordType, T>;

// The general WrittenAs is only declared, so Form exists just for types with a specialisation.
template<class T>
concept IsWrittenAs = requires {
    typename WrittenAs<T>::Form;
};

// The order of the cases matters: WrittenAs comes first and so overrides what an enum or a record
// would get, and bool comes before the integers, since it counts as one of them.
template<class T>
struct Describe {
    static constexpr Type Make() {
        constexpr std::uint32_t size = sizeof(T);
        if constexpr (IsWrittenAs<T>) {
            using Form = typename WrittenAs<T>::Form;
            return {.Shape = Shape::Wrapped,
                    .Size = size,
                    .Element = &TypeOf<Form>,
                    .Each =
                        [](const void* holder, Type::Visitor visit) {
                            // If Save returns a new value, the reference keeps it alive until the
                            // visitor is done.
                            const Form& form = WrittenAs<T>::Save(*static_cast<const T*>(holder));
                            visit(nullptr, &form);
                        },
                    .Clear = [](void*) {},
                    .Add =
                        [](void* holder, Type::Filler, Type::Filler fillElement) {
                            // The form is filled completely before Load sees it. Clear does
                            // nothing for these types, so the old value stays until Load replaces
                            // it, or when filling throws.
                            Form form{};
                            fillElement(&form);
                            WrittenAs<T>::Load(form, *static_cast<T*>(holder));
                            return true;
                        }};
        } else if constexpr (std::is_same_v<T, bool>) {
            return {.Shape = Shape::Bool, .Size = size};
        } else if constexpr (std::is_integral_v<T>) {
            return {.Shape = Shape::Integer, .Signed = std::is_signed_v<T>, .Size = size};
        } else if constexpr (std::is_floating_point_v<T>) {
            // Shuts out a long double that is larger than a double.
            static_assert(size <= 8);
            return {.Shape = Shape::Float, .Size = size};
        } else if constexpr (std::is_enum_v<T>) {
            Type type{
                .Shape = Shape::Enum, .Signed = std::is_signed_v<std::underlying_type_t<T>>, .Size = size};
            // Enum stays null for an enum without names. The T{} inside only selects the overload.
            if constexpr (requires(T value) { DescribeEnum(value); })
                type.Enum = []() -> const EnumTable& { return DescribeEnum(T{}); };
            return type;
        } else if constexpr (std::is_same_v<T, std::string>) {
            return {.Shape = Shape::Text, .Size = size};
        } else if constexpr (std::is_same_v<T, std::vector<std::uint8_t>>) {
            return {.Shape = Shape::Bytes, .Size = size};
        } else if constexpr (std::is_same_v<T, JsonText>) {
            return {.Shape = Shape::AnyJson, .Size = size};
        } else {
            static_assert(IsRecord<T>, "This type needs FIELDS (or FIELDS_OF) or a WrittenAs.");
            // Holds the function and not its result, so describing a type doesn't yet build its
            // table.
            return {.Shape = Shape::Record, .Size = size, .Record = &T::template DescribeRecord<>};
        }
    }
};

// ---- lists

/// For every list with size(), begin() and emplace_back().
template<class List, class Element>
constexpr Type DescribeList() {
    return {.Shape = Shape::List,
            .Size = sizeof(List),
            .Element = &TypeOf<Element>,
            .Each =
                [](const void* holder, Type::Visitor visit) {
                    for (const Element& element : *static_cast<const List*>(holder))
                        visit(nullptr, &element);
                },
            .Clear = [](void* holder) { static_cast<List*>(holder)->clear(); },
            .Add =
                [](void* holder, Type::Filler, Type::Filler fillElement) {
                    auto& list = *static_cast<List*>(holder);
                    // The bits of a std::vector<bool> have no address to hand to the filler, so a
                    // bool is filled and then added.
                    if constexpr (std::is_same_v<List, std::vector<bool>>) {
                        bool element = false;
                        fillElement(&element);
                        list.push_back(element);
                    } else if constexpr (requires { list.emplace_back(); }) {
                        // The element is filled where it lies in the list. If the filler throws,
                        // the unfinished element remains there.
                        fillElement(&list.emplace_back());
                    }
                    return true;
                }};
}

// Byte vectors are left to the general Describe, which makes them Bytes and not a list of
// integers.
template<class T, class Allocator>
requires(!std::is_same_v<T, std::uint8_t>) struct Describe<std::vector<T, Allocator>> {
    static constexpr Type Make() { return DescribeList<std::vector<T, Allocator>, T>(); }
};

/// For types that always have N elements, reached by [].
template<class Fixed, class Element, std::uint32_t N>
constexpr Type DescribeFixed() {
    return {.Shape = Shape::List,
            .Size = sizeof(Fixed),
            .FixedCount = N,
            .Element = &TypeOf<Element>,
            .Each =
                [](const void* holder, Type::Visitor visit) {
                    // All N elements are visited, whatever they hold. As Clear does nothing here,
                    // elements that aren't added again keep their old values.
                    for (std::uint32_t i = 0; i < N; i++)
                        visit(nullptr, &(*static_cast<const Fixed*>(holder))[i]);
                },
            .Clear = [](void*) {},
            .Add =
                [](void* holder, Type::Filler fillIndex, Type::Filler fillElement) {
                    // The caller tells the position through the key filler, as a std::uint32_t.
                    // For a glm::vec3 the indices 0 to 2 are filled; 3 returns false and the
                    // element filler isn't called.
                    std::uint32_t index = 0;
                    fillIndex(&index);
                    if (index >= N) return false;
                    fillElement(&(*static_cast<Fixed*>(holder))[index]);
                    return true;
                }};
}

template<class T, std::size_t N>
struct Describe<std::array<T, N>> {
    static constexpr Type Make() { return DescribeFixed<std::array<T, N>, T, N>(); }
};
template<glm::length_t N, class T, glm::qualifier Q>
struct Describe<glm::vec<N, T, Q>> {
    static constexpr Type Make() { return DescribeFixed<glm::vec<N, T, Q>, T, N>(); }
};
template<class T, glm::qualifier Q>
struct Describe<glm::qua<T, Q>> {
    static constexpr Type Make() { return DescribeFixed<glm::qua<T, Q>, T, 4>(); } // x, y, z, w
};

// ---- maps

template<class Map>
constexpr Type DescribeMap() {
    using Key = typename Map::key_type;
    return {.Shape = Shape::Map,
            .Size = sizeof(Map),
            .Key = &TypeOf<Key>,
            .Element = &TypeOf<typename Map::mapped_type>,
            .Each =
                [](const void* holder, Type::Visitor visit) {
                    const auto& map = *static_cast<const Map*>(holder);
                    // Only the hash maps have a `hasher`; other maps are visited in the order they
                    // keep themselves.
                    if constexpr (requires { typename Map::hasher; }) {
                        // The order of a hash map differs from machine to machine; the text must not.
                        std::vector<const typename Map::value_type*> entries;
                        for (const auto& entry : map)
                            entries.push_back(&entry);
                        // Pointers are sorted, so no entry is copied. The keys need a < for this,
                        // even though the hash map itself doesn't.
                        std::sort(entries.begin(), entries.end(),
                                  [](auto* a, auto* b) { return a->first < b->first; });
                        for (auto* entry : entries)
                            visit(&entry->first, &entry->second);
                    } else {
                        for (const auto& [key, value] : map)
                            visit(&key, &value);
                    }
                },
            .Clear = [](void* holder) { static_cast<Map*>(holder)->clear(); },
            .Add =
                [](void* holder, Type::Filler fillKey, Type::Filler fillElement) {
                    // The key must be complete before the entry is looked up. In the standard maps
                    // a key that comes twice leads to the same entry, whose element is then filled
                    // over the earlier one.
                    Key key{};
                    fillKey(&key);
                    fillElement(&(*static_cast<Map*>(holder))[key]);
                    return true;
                }};
}

template<class K, class V, class... Rest>
struct Describe<std::map<K, V, Rest...>> {
    static constexpr Type Make() { return DescribeMap<std::map<K, V, Rest...>>(); }
};
template<class K, class V, class... Rest>
struct Describe<std::unordered_map<K, V, Rest...>> {
    static constexpr Type Make() { return DescribeMap<std::unordered_map<K, V, Rest...>>(); }
};
template<class K, class V>
struct Describe<OrderedMap<K, V>> {
    static constexpr Type Make() { return DescribeMap<OrderedMap<K, V>>(); }
};

// ---- one or none

/// For std::optional and the owning pointers.
template<class Holder, class Element, auto Fresh>
constexpr Type DescribeOptional() {
    return {.Shape = Shape::Optional,
            .Size = sizeof(Holder),
            .Element = &TypeOf<Element>,
            .Each =
                [](const void* holder, Type::Visitor visit) {
                    // An empty holder gets no visit, so a copy made by clearing and adding stays
                    // empty as well.
                    const auto& value = *static_cast<const Holder*>(holder);
                    if (value) visit(nullptr, std::addressof(*value));
                },
            .Clear = [](void* holder) { static_cast<Holder*>(holder)->reset(); },
            .Add =
                [](void* holder, Type::Filler, Type::Filler fillElement) {
                    auto& value = *static_cast<Holder*>(holder);
                    // There must be a value before it can be filled. A second Add replaces the
                    // first value instead of filling it again.
                    value = Fresh();
                    fillElement(std::addressof(*value));
                    return true;
                }};
}

template<class T>
struct Describe<std::optional<T>> {
    static constexpr Type Make() {
        // std::in_place makes an optional that holds a default T; a plain std::optional<T>() would
        // be empty, with nothing to fill.
        return DescribeOptional<std::optional<T>, T, [] { return std::optional<T>(std::in_place); }>();
    }
};
template<class T>
struct Describe<std::unique_ptr<T>> {
    static constexpr Type Make() {
        return DescribeOptional<std::unique_ptr<T>, T, [] { return std::make_unique<T>(); }>();
    }
};
// Each holder is visited and filled on its own: two pointers to one object become two objects in a
// copy. Add makes a new object, so others that share the old one don't see the change.
template<class T>
struct Describe<std::shared_ptr<T>> {
    static constexpr Type Make() {
        return DescribeOptional<std::shared_ptr<T>, T, [] { return std::make_shared<T>(); }>();
    }
};

} // namespace Engine
