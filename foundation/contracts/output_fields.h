// The words in which output_components.h declares the replicated types, and the interface that a declaration
// gives to the simulation, which sets values, and to the match views, which receive them:
//
//     output.Set<"Hp">(70);                              a system sets a value
//     output.Get<"Bones">().SetValue(bone, rotation);    or one slot of a map
//     void Set(Field<"Hp">, int value) override;         a view receives it
#pragma once

#include <cstdint>
#include <optional>
#include <tuple>
#include <type_traits>
#include <vector>

namespace Quarvel {

/// A text as a template argument. It is kept as its hash, or the compiler would drown in long names.
struct FieldName {
    std::uint64_t Hash = 14695981039346656037u;
    consteval FieldName(const char* text) {
        for (; *text; text++)
            Hash = (Hash ^ static_cast<unsigned char>(*text)) * 1099511628211u;
    }
    bool operator==(const FieldName&) const = default;
};
template<FieldName Name>
struct Field {};

/// A map-valued field: a fixed number of slots, addressed by index.
template<class T>
class ISyncMapData {
public:
    virtual ~ISyncMapData() = default;
    virtual int Count() const = 0;
    virtual void SetCount(int count) = 0;
    virtual void SetValue(int index, const T& value) = 0;
};

// How a value travels. A plain type (bool, int, Team, ShotParams) travels in its usual form; these say
// something else. What lies outside a range is clamped.
template<int Low, int High>
struct RangeInt {
    using Value = int;
};
/// The step is about (High - Low) / 2^(FractionBits + bits of the range). Values nearer to each other than
/// the tolerance count as equal.
template<int FractionBits, int Low, int High, float Tolerance>
struct RangeFloat {
    using Value = float;
};
/// Two- or three-dimensional, every axis -1 to 1.
template<class Vector>
struct Direction {
    using Value = Vector;
};
/// Network ids. Without a value is not the same as empty.
template<int CountBits, int Low, int High>
struct IdList {
    using Value = std::optional<std::vector<int>>;
};
inline constexpr int MaxNetworkId = 2046;
using NetworkId = RangeInt<-1, MaxNetworkId>; // 0 and below: none
using NetworkIds = IdList<4, -1, MaxNetworkId>;

template<class Form>
struct ValueOfForm {
    using Type = Form;
};
template<class Form>
requires requires {
    typename Form::Value;
}
struct ValueOfForm<Form> {
    using Type = typename Form::Value;
};

// The kinds of field.
enum class FieldKind { Stepped, Interpolated, Trigger };

/// What a field does, whatever its name. The code behind it is made once for all fields that do the same.
template<class ItsForm, FieldKind ItsKind, bool PerPlayer>
struct FieldNature {
    static constexpr FieldKind Kind = ItsKind;
    static constexpr bool IsPerPlayer = PerPlayer;
    using Form = ItsForm;
    using Value = typename ValueOfForm<Form>::Type;
    using Argument = std::conditional_t<std::is_scalar_v<Value>, Value, const Value&>;
};

template<FieldName Name, class Form, FieldKind Kind, bool PerPlayer = false>
struct OutputField : FieldNature<Form, Kind, PerPlayer> {
    using Nature = FieldNature<Form, Kind, PerPlayer>;
    static constexpr FieldName Key = Name;
    static constexpr bool IsMap = false;
    static constexpr int FixedCount = 0;
};

/// The client shows the newest value that its playout has reached.
template<FieldName Name, class Form>
struct Stepped : OutputField<Name, Form, FieldKind::Stepped> {};
/// The client blends between the values around its playout time.
template<FieldName Name, class Form>
struct Interpolated : OutputField<Name, Form, FieldKind::Interpolated> {};
/// Every assignment is an event of its own, which every connected player sees once.
template<FieldName Name, class Form>
struct Trigger : OutputField<Name, Form, FieldKind::Trigger> {};
/// A trigger that only reaches players whom the value's Check(player network id) accepts.
template<FieldName Name, class Form>
struct TriggerForConcerned : OutputField<Name, Form, FieldKind::Trigger, true> {};

/// Maps have Count slots, or, with 0, as many as SetCount says at run time.
template<class Slot, int Count>
struct MapField : Slot {
    static constexpr bool IsMap = true;
    static constexpr int FixedCount = Count;
};
template<FieldName Name, class Form, int Count = 0>
struct SteppedMap : MapField<Stepped<Name, Form>, Count> {};
template<FieldName Name, class Form, int Count = 0>
struct InterpolatedMap : MapField<Interpolated<Name, Form>, Count> {};
template<FieldName Name, class Form, int Count = 0>
struct TriggerMap : MapField<Trigger<Name, Form>, Count> {};

class ISyncOutputComponent {
public:
    virtual ~ISyncOutputComponent() = default;
};

template<class... Fields>
struct OutputInterface : ISyncOutputComponent {
    void Set() = delete;
    void Get() = delete;
};
template<class First, class... Rest>
requires(!First::IsMap) struct OutputInterface<First, Rest...> : OutputInterface<Rest...> {
    using OutputInterface<Rest...>::Set;
    virtual void Set(Field<First::Key>, typename First::Argument value) = 0;
};
template<class First, class... Rest>
requires(First::IsMap) struct OutputInterface<First, Rest...> : OutputInterface<Rest...> {
    using OutputInterface<Rest...>::Get;
    virtual ISyncMapData<typename First::Value>& Get(Field<First::Key>) = 0;
};

template<FieldName Name, class... Fields>
struct FieldNamed;
template<FieldName Name, class First, class... Rest>
struct FieldNamed<Name, First, Rest...> : FieldNamed<Name, Rest...> {};
template<FieldName Name, class First, class... Rest>
requires(First::Key == Name) struct FieldNamed<Name, First, Rest...> : First {
};

/// `Id` opens a component's record on the wire; the fields follow in the order in which they stand here.
template<int Id, class... Fields>
struct OutputComponent : OutputInterface<Fields...> {
    static constexpr int TypeId = Id;
    static constexpr int FieldCount = sizeof...(Fields);
    template<int Index>
    using FieldAt = std::tuple_element_t<Index, std::tuple<Fields...>>;

    using OutputInterface<Fields...>::Set;
    using OutputInterface<Fields...>::Get;
    template<FieldName Name>
    void Set(typename FieldNamed<Name, Fields...>::Argument value) {
        Set(Field<Name>{}, value);
    }
    template<FieldName Name>
    auto& Get() {
        return Get(Field<Name>{});
    }
};

} // namespace Quarvel
