// What design records are made of besides plain values: ids that know what they name, records that may be
// absent, and maps that keep the order of the document.
#pragma once

#include <variant>

#include <fmt/format.h>

#include "foundation/contracts/index_entity.h"
#include "foundation/editor/editor_data_storage.h"

namespace Quarvel {

/// The three rule languages.
enum class ControllerType { Impact, Formula, Condition };
ENUM_NAMES(ControllerType, Impact, Formula, Condition);

namespace Design {

constexpr Engine::KeyStyle KeysOf(const void*) {
    return Engine::KeyStyle::SnakeCase;
}

/// What an id can name: an entity, a shared rule, or something of the client's interface.
using LinkKind = std::variant<EntityType, ControllerType, DropdownType>;
std::string KindText(LinkKind kind);

/// An id, 0 for none. It is an int to every reader; the kind lets authors write a name for it.
template<auto Kind>
struct Link {
    int Id = 0;
    constexpr operator int() const { return Id; }
    constexpr Link& operator=(int id) {
        Id = id;
        return *this;
    }
};

template<auto Kind>
struct Links : std::vector<int> {
    using std::vector<int>::vector;
};

/// What a record's KINDS says, for kinds.cpp to find.
struct KindRows {
    KindRows(const Engine::Record& (*record)(), std::string_view text);
};

[[noreturn]] void ThrowAbsent(const std::type_info& record);
[[noreturn]] void ThrowUnknownId(LinkKind kind, int id);

/// One record or none, copied with its owner. Reading an absent one throws.
template<class T>
class Box {
public:
    Box() = default;
    Box(T value) : _value(std::make_unique<T>(std::move(value))) {}
    Box(const Box& other) : _value(other ? std::make_unique<T>(*other) : nullptr) {}
    Box(Box&&) noexcept = default;
    Box& operator=(Box other) noexcept {
        _value.swap(other._value);
        return *this;
    }

    explicit operator bool() const { return _value != nullptr; }
    const T* get() const { return _value.get(); }
    T* get() { return _value.get(); }
    const T& operator*() const {
        if (!_value) ThrowAbsent(typeid(T));
        return *_value;
    }
    T& operator*() { return const_cast<T&>(*std::as_const(*this)); }
    const T* operator->() const { return &**this; }
    T* operator->() { return &**this; }

    T& emplace() { return *(_value = std::make_unique<T>()); }
    void reset() { _value.reset(); }

private:
    std::unique_ptr<T> _value;
};

/// Of two equal keys in a text the later one holds.
template<class Key, class T>
struct Map : Engine::OrderedMap<Key, T> {
    using Engine::OrderedMap<Key, T>::OrderedMap;

    /// Null when there is none.
    const T* Find(Key key) const {
        auto entry = this->find(key);
        return entry == this->end() ? nullptr : &entry->second;
    }
};

/// Records by their ids.
template<auto Kind, class T>
struct Entities : Map<int, T> {
    using Map<int, T>::Map;

    /// Throws with kind and id when there is none.
    const T& at(int id) const {
        const T* entity = this->Find(id);
        if (!entity) ThrowUnknownId(Kind, id);
        return *entity;
    }
    T& at(int id) { return const_cast<T&>(std::as_const(*this).at(id)); }
};

template<class Holder, class DescribedKey>
constexpr Engine::Type DescribeReplacingMap() {
    Engine::Type type = Engine::DescribeMap<Holder>();
    type.Key = &Engine::TypeOf<DescribedKey>;
    type.Add = [](void* holder, Engine::Type::Filler fillKey, Engine::Type::Filler fillElement) {
        typename Holder::key_type key{};
        fillKey(&key);
        auto& element = (*static_cast<Holder*>(holder))[key];
        element = {};
        fillElement(&element);
        return true;
    };
    return type;
}

} // namespace Design
} // namespace Quarvel

/// A record of several kinds stays one flat struct, and says after its FIELDS which field tells the kind and
/// which fields each kind uses. A field in no row belongs to all. See kinds.h.
///     KINDS(Type, NoPrice(), VirtualPrice(CurrencyId, Amount));
#define KINDS(...)                                                                                           \
    static inline const ::Quarvel::Design::KindRows Kinds {                                                  \
        &DescribeRecord<>, #__VA_ARGS__                                                                      \
    }

template<auto Kind>
struct Engine::Describe<Quarvel::Design::Link<Kind>> : Describe<int> {};

template<auto Kind>
struct Engine::Describe<Quarvel::Design::Links<Kind>> {
    static constexpr Type Make() {
        Type type = DescribeList<std::vector<int>, int>();
        type.Element = &TypeOf<Quarvel::Design::Link<Kind>>;
        return type;
    }
};

template<class T>
struct Engine::Describe<Quarvel::Design::Box<T>> {
    static constexpr Type Make() {
        using Holder = Quarvel::Design::Box<T>;
        return DescribeOptional<Holder, T, [] { return Holder(T{}); }>();
    }
};

template<class Key, class T>
struct Engine::Describe<Quarvel::Design::Map<Key, T>> {
    static constexpr Type Make() {
        return Quarvel::Design::DescribeReplacingMap<Quarvel::Design::Map<Key, T>, Key>();
    }
};

template<auto Kind, class T>
struct Engine::Describe<Quarvel::Design::Entities<Kind, T>> {
    static constexpr Type Make() {
        using namespace Quarvel::Design;
        return DescribeReplacingMap<Entities<Kind, T>, Link<Kind>>();
    }
};

template<auto Kind>
struct fmt::formatter<Quarvel::Design::Link<Kind>> : formatter<int> {};
