// A record of the player's state is a struct with STATE_FIELDS, whose members are StateValue, StateList,
// StateMap or StateSlice if commands change them, and plain if they don't. That one declaration gives the
// JSON, the paths in the journal and what the presentation observes, on the client and on the server alike.
//
// Each member holds two values: the logic's, which a command changes at once, and the shown one, which
// follows when the command has succeeded. Whoever has a record as const can read both and change neither.
#pragma once

#include <functional>

#include "engine/core/fields.h"
#include "meta/engine/change_data.h"

namespace Quarvel::Meta {

class ChangeStorage;

struct StateRecord {};

template<class T>
concept IsStateRecord = std::is_base_of_v<StateRecord, T>;

template<IsStateRecord T>
constexpr Engine::KeyStyle KeysOf(const T*) {
    T::template CheckStateFields<T>(); // from STATE_FIELDS
    return Engine::KeyStyle::SnakeCase;
}

/// Where something stands in the document, and who hears of its changes. Without a journal it is detached:
/// its changes are shown at once.
class Place {
public:
    using Action = std::function<void()>;

    Place() = default;
    /// The root. Changes that aren't saved are journalled, but not hashed.
    explicit Place(ChangeStorage& journal, bool save = true) : _journal(&journal), _save(save) {}

    Place operator/(std::string key) const;
    bool IsAttached() const { return _journal; }
    /// On a scratch copy, where removing what isn't there is nothing at all.
    bool IsEmulated() const;

    void Record(std::string_view structure, ChangeOperation operation, std::vector<Engine::JsonText> values,
                Action show, Action back) const;
    /// Whoever applies the journal to a document must find a collection before its first element.
    void RecordEmpty(std::string_view emptyJson, Action back) const;

private:
    struct Step {
        std::shared_ptr<const Step> Parent;
        std::string Key;
    };

    ChangeStorage* _journal = nullptr;
    std::shared_ptr<const Step> _path;
    bool _save = true;
};

/// What the walks over a record's fields need of a member that commands change.
class StateMember {
public:
    StateMember() = default;
    StateMember(const StateMember&) = delete;

    virtual void InitState(Place place) = 0;
    /// Takes the content of a freshly read member of the same type, and shows it. Nothing is journalled.
    virtual void Load(StateMember& read) = 0;
    /// Every later change is repeated on the twin, a member of the same type and content on a scratch copy.
    virtual void SetEmulate(StateMember& twin) = 0;

protected:
    ~StateMember() = default;
};

/// The walks take whatever is described as optional or wrapped for such a member.
template<class Field>
constexpr void CheckStateField() {
    constexpr Engine::Shape shape = Engine::TypeOf<Field>.Shape;
    static_assert(std::is_base_of_v<StateMember, Field> ||
                      (shape != Engine::Shape::Optional && shape != Engine::Shape::Wrapped),
                  "In a state record this stands in a StateValue.");
}

// FIELDS, with that check of each.
#define STATE_FIELDS(Type, ...)                                                                              \
    template<class Checked>                                                                                  \
    static constexpr void CheckStateFields() {                                                               \
        (void)std::initializer_list<int>{ENGINE_EACH(STATE_FIELD, Checked, __VA_ARGS__)};                    \
    }                                                                                                        \
    FIELDS(Type, __VA_ARGS__)
#define STATE_FIELD(Type, Argument)                                                                          \
    ENGINE_JOIN(STATE_FIELD_, ENGINE_SECOND(ENGINE_PROBE Argument, PLAIN, ~))(Type, Argument)
#define STATE_FIELD_PLAIN(Type, Member)                                                                      \
    (::Quarvel::Meta::CheckStateField<decltype(std::declval<Type&>().Member)>(), 0)
#define STATE_FIELD_LISTED(Type, List) ENGINE_CALL(Type, STATE_FIELD_OF, ENGINE_UNPACK List)
#define STATE_FIELD_OF(Type, Macro, Member, ...) STATE_FIELD_PLAIN(Type, Member)

namespace StateRecords {

/// Those of the record itself, in the order of its fields.
void ForEachMember(const Engine::Record& type, void* record, Engine::FunctionRef<void(StateMember&)> visit);
void InitState(const Engine::Record& type, void* record, const Place& place);
void Load(const Engine::Record& type, void* record, void* read);
void SetEmulate(const Engine::Record& type, void* record, void* twin);
/// For logs: all that isn't a default.
std::string ToString(const Engine::Type& type, const void* value);

template<class T>
std::string ToString(const T& value) {
    return ToString(Engine::TypeOf<T>, &value);
}

/// A record of its own with the same content.
template<IsStateRecord T>
std::shared_ptr<T> Copy(const T& record) {
    auto copy = std::make_shared<T>();
    Engine::Json::Read(Compact(record), Engine::TypeOf<T>, copy.get());
    return copy;
}

/// A scratch copy at `place`, which follows the record from now on.
template<IsStateRecord T>
std::shared_ptr<T> Emulate(T& record, const Place& place) {
    auto twin = Copy(record);
    InitState(T::DescribeRecord(), twin.get(), place);
    SetEmulate(T::DescribeRecord(), &record, twin.get());
    return twin;
}

} // namespace StateRecords

/// How a collection holds a plain value.
template<class T>
struct StateElement {
    using Held = T;
    using Shown = T;
    using ShownOrNone = std::optional<T>;

    static T& In(Held& held) { return held; }
    static Held Fresh() { return {}; }
    static void InitState(Held&, const Place&, const std::string&) {}
    static void SetEmulate(Held&, Held&) {}
    static Held Emulate(const Held& held, const Place&, const std::string&) { return held; }
};

/// Records are shared, since observers and appliers keep them beyond their removal.
template<IsStateRecord T>
struct StateElement<T> {
    using Held = std::shared_ptr<T>;
    using Shown = std::shared_ptr<const T>;
    using ShownOrNone = Shown;

    static T& In(Held& held) { return *held; }
    static Held Fresh() { return std::make_shared<T>(); }
    static void InitState(Held& held, const Place& collection, const std::string& key) {
        if (!held) throw std::invalid_argument("A collection of records can't hold none");
        if (collection.IsAttached())
            StateRecords::InitState(T::DescribeRecord(), held.get(), collection / key);
    }
    static void SetEmulate(Held& held, Held& twin) {
        StateRecords::SetEmulate(T::DescribeRecord(), held.get(), twin.get());
    }
    static Held Emulate(const Held& held, const Place& collection, const std::string& key) {
        return StateRecords::Emulate(*held, collection / key);
    }
};

/// How a collection is written: as null while it is absent, else as `Present` describes the same object.
template<class Collection, const Engine::Type* Present>
constexpr Engine::Type DescribeCollection() {
    return {.Shape = Engine::Shape::Optional,
            .Size = sizeof(Collection),
            .Element = Present,
            .Each =
                [](const void* holder, Engine::Type::Visitor visit) {
                    if (!static_cast<const Collection*>(holder)->IsAbsent()) visit(nullptr, holder);
                },
            .Clear = [](void* holder) { static_cast<Collection*>(holder)->BeginReading(true); },
            .Add =
                [](void* holder, Engine::Type::Filler, Engine::Type::Filler fill) {
                    static_cast<Collection*>(holder)->BeginReading(false);
                    fill(holder);
                    return true;
                }};
}

} // namespace Quarvel::Meta
