// A single value of the player's state, and a slice: a record at the top of the document that may be missing.
#pragma once

#include "engine/reactive/property.h"
#include "meta/engine/state_record.h"

namespace Quarvel::Meta {

enum class Journalled {
    WhenDifferent,
    /// Every time it is set, and as {} or null whatever it holds.
    Opaquely
};

template<class T, Journalled How = Journalled::WhenDifferent>
class StateValue final : public StateMember {
public:
    const T& Get() const { return _cell->Value; }
    const Engine::Observable<T>& Shown() const { return _cell->Shown; }

    void Set(T value) {
        if (How == Journalled::WhenDifferent && value == Get()) return;
        std::string json = Compact(value);
        if (How == Journalled::Opaquely && json != "null") json = "{}";
        T old = Get();
        _cell->Put(value);
        _place.Record(
            "value", ChangeOperation::Set, {{std::move(json)}},
            [cell = _cell, value] { cell->Shown.Set(value); }, [cell = _cell, old] { cell->Put(old); });
    }
    /// Past the journal, like a load.
    void Load(T value) {
        _cell->Value = value;
        _cell->Shown.Set(std::move(value));
    }

    void InitState(Place place) override { _place = std::move(place); }
    void Load(StateMember& read) override { Load(static_cast<StateValue&>(read).Get()); }
    void SetEmulate(StateMember& twin) override { _cell->Twin = static_cast<StateValue&>(twin)._cell; }

private:
    /// Shared with the journal's actions.
    struct Cell {
        T Value{};
        Engine::Property<T> Shown;
        std::weak_ptr<Cell> Twin;

        void Put(const T& value) {
            Value = value;
            if (auto twin = Twin.lock()) twin->Put(value);
        }
    };

    Place _place;
    std::shared_ptr<Cell> _cell = std::make_shared<Cell>();
};

/// What all slices have in common. A missing one reads as empty, until TryMigrate adds it to the document.
class StateSliceBase : public StateMember {
public:
    /// False if it was there.
    bool TryMigrate();
    bool IsAbsent() const;
    void BeginReading(bool isAbsent) { _isAbsent = isAbsent; }

    void InitState(Place place) override;
    void Load(StateMember& read) override;
    void SetEmulate(StateMember& twin) override;

protected:
    StateSliceBase(const Engine::Type& type, void* record) : _type(type), _record(record) {}
    ~StateSliceBase() = default;

private:
    const Engine::Type& _type;
    void* _record;
    Place _place;
    bool _isAbsent = true;
};

template<IsStateRecord T>
class StateSlice final : public StateSliceBase {
public:
    StateSlice() : StateSliceBase(Engine::TypeOf<T>, &_record) {}

    T& operator*() { return _record; }
    const T& operator*() const { return _record; }
    T* operator->() { return &_record; }
    const T* operator->() const { return &_record; }

private:
    T _record;
};

} // namespace Quarvel::Meta

template<class T, Quarvel::Meta::Journalled How>
struct Engine::WrittenAs<Quarvel::Meta::StateValue<T, How>> {
    using Form = T;
    static const T& Save(const Quarvel::Meta::StateValue<T, How>& value) { return value.Get(); }
    static void Load(const T& form, Quarvel::Meta::StateValue<T, How>& value) { value.Load(form); }
};

template<class T>
struct Engine::Describe<Quarvel::Meta::StateSlice<T>> {
    using Slice = Quarvel::Meta::StateSlice<T>;
    static constexpr Type Present{
        .Shape = Shape::Wrapped,
        .Size = sizeof(Slice),
        .Element = &TypeOf<T>,
        .Each = [](const void* slice,
                   Type::Visitor visit) { visit(nullptr, &**static_cast<const Slice*>(slice)); },
        .Clear = [](void*) {},
        .Add =
            [](void* slice, Type::Filler, Type::Filler fill) {
                fill(&**static_cast<Slice*>(slice));
                return true;
            }};
    static constexpr Type Make() { return Quarvel::Meta::DescribeCollection<Slice, &Present>(); }
};
