// A list in the player's state. A list of plain values journals its whole content after each change; a list
// of records journals the one element, before. A bad index throws, and changes nothing.
#pragma once

#include "engine/reactive/collections.h"
#include "meta/engine/state_record.h"

namespace Quarvel::Meta {

template<class T>
class StateList final : public StateMember {
    using Element = StateElement<T>;

public:
    using Held = typename Element::Held;
    using View = Engine::ReactiveList<typename Element::Shown>;

    const View& Shown() const { return _cell->Shown; }
    const std::vector<Held>& Items() const { return _cell->Items; }
    const T& operator[](int index) const { return Element::In(_cell->Items.at(index)); }
    int Count() const { return static_cast<int>(Items().size()); }
    bool Contains(const Held& item) const { return IndexOf(item) >= 0; }
    /// Of the first that is equal, or -1. Records are equal only to themselves.
    int IndexOf(const Held& item) const {
        auto found = std::ranges::find(Items(), item);
        return found == Items().end() ? -1 : static_cast<int>(found - Items().begin());
    }

    void Add(Held item) { Insert(Count(), std::move(item)); }
    /// The records behind it keep the paths that they have. Whoever reads the document anew, as the backend
    /// does, counts their places, and so disagrees about the path of every later change in them. Records that
    /// change belong at the end of a list, or in a StateMap.
    void Insert(int index, Held item) {
        if (index < 0 || index > Count()) throw std::out_of_range("No such place in the list");
        Element::InitState(item, _cell->Place, std::to_string(index));
        Change(
            ChangeOperation::Insert, index, &item, [=](Cell& cell) { cell.Insert(index, item); },
            [=](View& view) { view.Insert(index, item); }, [=](Cell& cell) { cell.RemoveAt(index); });
    }
    void Set(int index, Held item) {
        Held old = Items().at(index);
        Element::InitState(item, _cell->Place, std::to_string(index));
        Change(
            ChangeOperation::Set, index, &item, [=](Cell& cell) { cell.Put(index, item); },
            [=](View& view) { view.Set(index, item); }, [=](Cell& cell) { cell.Put(index, old); });
    }
    /// Journalled even if there is no such item.
    bool Remove(Held item) {
        int index = IndexOf(item);
        if (index < 0 && _cell->Place.IsEmulated()) return false;
        Change(
            ChangeOperation::Remove, index, nullptr,
            [=](Cell& cell) { index < 0 ? void() : cell.RemoveAt(index); },
            [=](View& view) { view.Remove(item); },
            [=](Cell& cell) { index < 0 ? void() : cell.Insert(index, item); });
        return index >= 0;
    }
    void Clear() {
        if (Count() == 0) return;
        Change(
            ChangeOperation::Clear, std::nullopt, nullptr, [](Cell& cell) { cell.Assign({}); },
            [](View& view) { view.Clear(); }, [old = Items()](Cell& cell) { cell.Assign(old); });
    }

    /// It has never held anything, and the document doesn't name it.
    bool IsAbsent() const { return _cell->IsAbsent; }

    void InitState(Place place) override {
        _cell->Place = std::move(place);
        for (int i = 0; i < Count(); i++)
            Element::InitState(_cell->Items[i], _cell->Place, std::to_string(i));
    }
    void Load(StateMember& read) override {
        Cell& from = *static_cast<StateList&>(read)._cell;
        _cell->IsAbsent = from.IsAbsent;
        _cell->Items = from.Items;
        InitState(_cell->Place);
        _cell->Shown.Clear();
        for (const Held& item : from.Items)
            _cell->Shown.Add(item);
    }
    void SetEmulate(StateMember& twin) override {
        auto& other = static_cast<StateList&>(twin)._cell;
        _cell->Twin = other;
        for (int i = 0; i < Count(); i++)
            Element::SetEmulate(_cell->Items[i], other->Items.at(i));
    }

    // For the reader of JSON.
    void BeginReading(bool isAbsent) {
        _cell = std::make_shared<Cell>();
        _cell->IsAbsent = isAbsent;
    }
    void ReadElement(Engine::Type::Filler fill) {
        Held item = Element::Fresh();
        fill(&Element::In(item));
        _cell->Items.push_back(item);
        _cell->Shown.Add(item);
    }

private:
    /// Shared with the journal's actions. Its operations are repeated on the twin, and nobody else hears of
    /// them.
    struct Cell {
        Meta::Place Place;
        std::vector<Held> Items;
        bool IsAbsent = true;
        View Shown;
        std::weak_ptr<Cell> Twin;

        void Insert(int index, const Held& item) {
            index = std::min<int>(index, Items.size()); // a twin may have changed by itself
            Items.insert(Items.begin() + index, item);
            if (auto twin = Twin.lock()) {
                twin->IsAbsent = false;
                twin->Insert(index, Element::Emulate(item, twin->Place, std::to_string(index)));
            }
        }
        void RemoveAt(int index) {
            if (index < std::ssize(Items)) Items.erase(Items.begin() + index);
            if (auto twin = Twin.lock()) twin->RemoveAt(index);
        }
        void Put(int index, const Held& item) {
            RemoveAt(index);
            Insert(index, item);
        }
        void Assign(const std::vector<Held>& items) {
            Items.clear();
            if (auto twin = Twin.lock()) twin->Assign({});
            for (const Held& item : items)
                Insert(static_cast<int>(Items.size()), item);
        }
    };

    void Change(ChangeOperation operation, std::optional<int> index, const Held* item,
                Engine::FunctionRef<void(Cell&)> change, std::function<void(View&)> show,
                std::function<void(Cell&)> back) {
        auto cell = _cell;
        bool wasAbsent = cell->IsAbsent;
        if (IsStateRecord<T> || operation == ChangeOperation::Insert) cell->IsAbsent = false;
        std::vector<Engine::JsonText> values;
        if constexpr (IsStateRecord<T>) {
            if (Count() == 0) cell->Place.RecordEmpty("[]", [] {});
            if (index) values.push_back({std::to_string(*index)});
            if (item) values.push_back({Compact(*item)});
        }
        change(*cell);
        if constexpr (!IsStateRecord<T>) values.push_back({Compact(Items())});
        cell->Place.Record(
            IsStateRecord<T> ? "array" : "value", IsStateRecord<T> ? operation : ChangeOperation::Set,
            std::move(values), [cell, show] { show(cell->Shown); },
            [cell, back, wasAbsent] {
                back(*cell);
                cell->IsAbsent = wasAbsent && cell->Items.empty();
            });
    }

    std::shared_ptr<Cell> _cell = std::make_shared<Cell>();
};

} // namespace Quarvel::Meta

template<class T>
struct Engine::Describe<Quarvel::Meta::StateList<T>> {
    using List = Quarvel::Meta::StateList<T>;
    static constexpr Type Present{.Shape = Shape::List,
                                  .Size = sizeof(List),
                                  .Element = &TypeOf<T>,
                                  .Each =
                                      [](const void* holder, Type::Visitor visit) {
                                          const List& list = *static_cast<const List*>(holder);
                                          for (int i = 0; i < list.Count(); i++)
                                              visit(nullptr, &list[i]);
                                      },
                                  .Clear = [](void*) {},
                                  .Add =
                                      [](void* list, Type::Filler, Type::Filler fill) {
                                          static_cast<List*>(list)->ReadElement(fill);
                                          return true;
                                      }};
    static constexpr Type Make() { return Quarvel::Meta::DescribeCollection<List, &Present>(); }
};
