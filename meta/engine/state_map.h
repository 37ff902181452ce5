// A map in the player's state, of plain values or of records. The logic walks it by ascending key; it is
// saved in the order of its slots, where a new key takes the one that was vacated last.
//
// A record that a command removes or replaces lives until the command is over, so a reference to it is safe
// for that long, although it may no longer be the map's.
#pragma once

#include "engine/reactive/collections.h"
#include "meta/engine/state_record.h"

namespace Quarvel::Meta {

template<class V, class K = int>
class StateMap final : public StateMember {
    using Element = StateElement<V>;

public:
    using Held = typename Element::Held;
    using View = Engine::ReactiveMap<K, typename Element::Shown>;
    /// A pointer to a record, or an optional value.
    using ShownOrNone = typename Element::ShownOrNone;
    /// Enums are written as numbers, even as keys.
    using WrittenKey = std::conditional_t<std::is_enum_v<K>, int, K>;

    const View& Shown() const { return _cell->Shown; }
    /// The same one each time, whether or not there is such a key.
    const Engine::Observable<ShownOrNone>& GetProperty(const K& key) const { return _cell->Properties[key]; }

    int Count() const { return static_cast<int>(_cell->Entries.size()); }
    bool ContainsKey(const K& key) const { return _cell->Entries.contains(key); }
    const V* Find(const K& key) const { return Lookup(key); }
    V* Find(const K& key) requires IsStateRecord<V> { return Lookup(key); }
    /// Throws when there is none.
    const V& At(const K& key) const { return Require(key); }
    V& At(const K& key) requires IsStateRecord<V> { return Require(key); }
    /// For whoever keeps it: the logic's element, which is ahead of the shown one while changes are applied.
    ShownOrNone Share(const K& key) const {
        return ContainsKey(key) ? ShownOrNone(_cell->Entries.at(key).Value) : ShownOrNone();
    }
    /// A copy, so the map may change during the walk.
    std::vector<K> OrderedKeys() const {
        std::vector<K> keys;
        for (const auto& entry : _cell->Entries)
            keys.push_back(entry.first);
        return keys;
    }
    std::vector<K> SlotKeys() const {
        std::vector<K> keys = OrderedKeys();
        std::ranges::sort(keys, {}, [&](const K& key) { return _cell->Entries.at(key).Slot; });
        return keys;
    }

    /// A record is always journalled, a plain value only if it differs.
    void Set(const K& key, Held value) {
        std::optional<Held> old = HeldUnder(key);
        if (!IsStateRecord<V> && old == value) return;
        Element::InitState(value, _cell->Place, KeyText(key));
        RecordIfEmpty();
        _cell->Put(key, value);
        _cell->Place.Record(
            "map", ChangeOperation::Set, {KeyJson(key), {Compact(value)}},
            [cell = _cell, key, value] { cell->Show(key, value); },
            [cell = _cell, key, old] { old ? cell->Put(key, *old) : cell->Erase(key); });
    }
    /// The record under the key. A missing one is first stored empty.
    V& Ensure(const K& key) requires IsStateRecord<V> {
        if (!ContainsKey(key)) Set(key, Element::Fresh());
        return At(key);
    }
    /// Journalled even if there is no such key.
    bool Remove(const K& key) {
        std::optional<Held> old = HeldUnder(key);
        if (!old && _cell->Place.IsEmulated()) return false;
        RecordIfEmpty();
        _cell->Erase(key);
        _cell->Place.Record(
            "map", ChangeOperation::Remove, {KeyJson(key)}, [cell = _cell, key] { cell->Hide(key); },
            [cell = _cell, key, old] { old ? cell->Put(key, *old) : void(); });
        return old.has_value();
    }
    void Clear() {
        if (Count() == 0) return;
        Slots old = *_cell;
        _cell->Assign({});
        _cell->Place.Record(
            "map", ChangeOperation::Clear, {}, [cell = _cell] { cell->HideAll(); },
            [cell = _cell, old] { cell->Assign(old); });
    }

    /// It has never been changed, and the document doesn't name it.
    bool IsAbsent() const { return _cell->IsAbsent; }

    void InitState(Place place) override {
        _cell->Place = std::move(place);
        for (auto& [key, entry] : _cell->Entries)
            Element::InitState(entry.Value, _cell->Place, KeyText(key));
    }
    void Load(StateMember& read) override {
        auto& from = static_cast<StateMap&>(read);
        _cell->IsAbsent = from.IsAbsent();
        static_cast<Slots&>(*_cell) = *from._cell;
        InitState(_cell->Place);
        if (IsAbsent()) return _cell->HideAll();
        auto shownBefore = Shown().Items();
        for (const K& key : from.SlotKeys())
            _cell->Show(key, *from.HeldUnder(key));
        for (const auto& entry : shownBefore)
            if (!from.ContainsKey(entry.first)) _cell->Hide(entry.first);
    }
    void SetEmulate(StateMember& twin) override {
        auto& other = static_cast<StateMap&>(twin)._cell;
        _cell->Twin = other;
        for (auto& [key, entry] : _cell->Entries)
            if (other->Entries.contains(key)) Element::SetEmulate(entry.Value, other->Entries.at(key).Value);
    }

    // For the reader of JSON.
    void BeginReading(bool isAbsent) {
        _cell = std::make_shared<Cell>();
        _cell->IsAbsent = isAbsent;
    }
    void ReadElement(Engine::Type::Filler fillKey, Engine::Type::Filler fill) {
        WrittenKey key{};
        fillKey(&key);
        Held value = Element::Fresh();
        fill(&Element::In(value));
        _cell->Put(static_cast<K>(key), value);
        _cell->Show(static_cast<K>(key), value);
    }

private:
    struct Entry {
        Held Value{};
        int Slot = 0;
    };
    struct Slots {
        std::map<K, Entry> Entries;
        std::vector<int> Vacated;
    };

    /// Shared with the journal's actions. Put, Erase and Assign are repeated on the twin, and nobody else
    /// hears of them.
    struct Cell : Slots {
        Meta::Place Place;
        bool IsAbsent = true;
        View Shown;
        std::map<K, Engine::Property<ShownOrNone>> Properties;
        std::weak_ptr<Cell> Twin;

        void Put(const K& key, const Held& value) {
            auto [entry, isNew] = this->Entries.try_emplace(key);
            entry->second.Value = value;
            if (isNew && this->Vacated.empty()) {
                entry->second.Slot = static_cast<int>(this->Entries.size()) - 1;
            } else if (isNew) {
                entry->second.Slot = this->Vacated.back();
                this->Vacated.pop_back();
            }
            Mirror(key, value);
        }
        void Erase(const K& key) {
            if (auto erased = this->Entries.extract(key)) this->Vacated.push_back(erased.mapped().Slot);
            if (auto twin = Twin.lock()) twin->Erase(key);
        }
        void Assign(const Slots& slots) {
            static_cast<Slots&>(*this) = slots;
            if (auto twin = Twin.lock()) twin->Assign({});
            for (const auto& [key, entry] : slots.Entries)
                Mirror(key, entry.Value);
        }
        void Mirror(const K& key, const Held& value) {
            auto twin = Twin.lock();
            if (!twin) return;
            twin->IsAbsent = false;
            twin->Put(key, Element::Emulate(value, twin->Place, KeyText(key)));
        }

        void Show(const K& key, const Held& value) {
            Properties[key].Set(value);
            Shown.Set(key, value);
        }
        void Hide(const K& key) {
            Properties[key].Set({});
            Shown.Remove(key);
        }
        void HideAll() {
            if (!IsStateRecord<V>) Shown.Clear();
            for (auto& entry : Properties)
                entry.second.Set({});
            if (IsStateRecord<V>) Shown.Clear();
        }
    };

    static Engine::JsonText KeyJson(const K& key) { return {Compact(static_cast<WrittenKey>(key))}; }
    static std::string KeyText(const K& key) {
        if constexpr (std::is_same_v<K, std::string>)
            return key;
        else
            return std::to_string(static_cast<WrittenKey>(key));
    }

    V* Lookup(const K& key) const {
        auto found = _cell->Entries.find(key);
        return found == _cell->Entries.end() ? nullptr : &Element::In(found->second.Value);
    }
    V& Require(const K& key) const {
        if (V* value = Lookup(key)) return *value;
        throw std::out_of_range("The key " + KeyText(key) + " is not in the state's map");
    }
    std::optional<Held> HeldUnder(const K& key) const {
        return ContainsKey(key) ? std::optional(_cell->Entries.at(key).Value) : std::nullopt;
    }
    void RecordIfEmpty() {
        if (Count() > 0) return;
        _cell->Place.RecordEmpty("{}", [cell = _cell, wasAbsent = std::exchange(_cell->IsAbsent, false)] {
            cell->IsAbsent = wasAbsent && cell->Entries.empty();
        });
    }

    std::shared_ptr<Cell> _cell = std::make_shared<Cell>();
};

} // namespace Quarvel::Meta

template<class V, class K>
struct Engine::Describe<Quarvel::Meta::StateMap<V, K>> {
    using Map = Quarvel::Meta::StateMap<V, K>;
    static constexpr Type Present{.Shape = Shape::Map,
                                  .Size = sizeof(Map),
                                  .Key = &TypeOf<typename Map::WrittenKey>,
                                  .Element = &TypeOf<V>,
                                  .Each =
                                      [](const void* holder, Type::Visitor visit) {
                                          const Map& map = *static_cast<const Map*>(holder);
                                          for (const K& key : map.SlotKeys()) {
                                              auto written = static_cast<typename Map::WrittenKey>(key);
                                              visit(&written, map.Find(key));
                                          }
                                      },
                                  .Clear = [](void*) {},
                                  .Add =
                                      [](void* map, Type::Filler fillKey, Type::Filler fill) {
                                          static_cast<Map*>(map)->ReadElement(fillKey, fill);
                                          return true;
                                      }};
    static constexpr Type Make() { return Quarvel::Meta::DescribeCollection<Map, &Present>(); }
};
