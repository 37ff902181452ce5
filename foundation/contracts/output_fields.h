// The words in which output_components.h declares the replicated types, and the interface that a declaration
// gives to the simulation, which sets values, and to the match views, which receive them:
//
//     output.Set<"Hp">(70);                              a system sets a value
//     output.Get<"Bones">().SetValue(bone, rotation);    or one slot of a map
//     watch.On<"Hp">([](int hp) { ... });                a view receives it (watch.h)
//
// A declaration makes no code: a component is a list of field objects, which each side makes in one place
// (component_table.h).
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

#include "engine/core/ref.h"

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

class ISyncField {
public:
    virtual ~ISyncField() = default;
};

template<class T>
class ISyncValue : public ISyncField {
public:
    virtual void Set(const T& value) = 0;
};

/// A map-valued field: a fixed number of slots, addressed by index.
template<class T>
class ISyncMapData : public ISyncField {
public:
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

/// Who has the component. The view of an ability hears the health of its hero beside the ability's own state.
enum class OutputOwner { Anything, Hero, Player, CapturePoint };

/// One component of one entity, on either side, or a view of it.
class ISyncOutputComponent : public Engine::Referable {
public:
    ISyncOutputComponent(int typeId, OutputOwner owner);
    ~ISyncOutputComponent() override;

    const int Type;
    const OutputOwner Owner;
    std::vector<std::unique_ptr<ISyncField>> Fields; // in the declared order
};

template<FieldName Name, int Place, class... Fields>
struct FieldNamed;
template<FieldName Name, int Place, class First, class... Rest>
struct FieldNamed<Name, Place, First, Rest...> : FieldNamed<Name, Place + 1, Rest...> {};
template<FieldName Name, int Place, class First, class... Rest>
requires(First::Key == Name) struct FieldNamed<Name, Place, First, Rest...> : First {
    static constexpr int Index = Place;
};

/// `Id` opens a component's record on the wire; the fields follow in the order in which they stand here.
template<int Id, class... Declared>
struct OutputComponent : ISyncOutputComponent {
    static constexpr int TypeId = Id;
    template<FieldName Name>
    using Named = FieldNamed<Name, 0, Declared...>;

    explicit OutputComponent(OutputOwner owner = OutputOwner::Anything) : ISyncOutputComponent(Id, owner) {}

    template<FieldName Name>
    void Set(const typename Named<Name>::Value& value) {
        static_assert(!Named<Name>::IsMap);
        static_cast<ISyncValue<typename Named<Name>::Value>&>(*Fields[Named<Name>::Index]).Set(value);
    }
    template<FieldName Name>
    auto& Get() {
        static_assert(Named<Name>::IsMap);
        return static_cast<ISyncMapData<typename Named<Name>::Value>&>(*Fields[Named<Name>::Index]);
    }
};

template<OutputOwner Whose, int Id, class... Declared>
struct OwnedComponent : OutputComponent<Id, Declared...> {
    OwnedComponent() : OutputComponent<Id, Declared...>(Whose) {}
};
/// Some of them things have too, such as health.
template<int Id, class... Declared>
using OfHero = OwnedComponent<OutputOwner::Hero, Id, Declared...>;
template<int Id, class... Declared>
using OfPlayer = OwnedComponent<OutputOwner::Player, Id, Declared...>;
template<int Id, class... Declared>
using OfCapturePoint = OwnedComponent<OutputOwner::CapturePoint, Id, Declared...>;

} // namespace Quarvel
