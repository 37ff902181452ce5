// The client's side of every output component: takes its records and tells the views, at the right time.
#pragma once

#include "replication/core/field_states.h"
#include "replication/core/presentation_fields.h"

namespace Quarvel {

template<class Interface>
struct PresentationReaderBase : Interface, PresentationComponent {
    ISyncOutputComponent& Output() final { return *this; }
};

template<class Interface>
class PresentationReader final : public StatesOf<PresentationReaderBase<Interface>, PresentationState,
                                                 typename Interface::Declaration>::Type {
public:
    void Read(DatagramReader& reader) override {
        this->Each([&](auto& field) { field.Read(reader, ToViews(field)); });
    }
    void Update(const PlayoutTime& time) override {
        this->Each([&](auto& field) { field.Update(time, ToViews(field)); });
    }
    void Restore() override {
        this->Each([&](auto& field) { field.Restore(ToViews(field)); });
    }
    bool HasSamples() override {
        bool any = false;
        this->Each([&](auto& field) { any = any || field.HasSamples(); });
        return any;
    }
    void Trim(int now) override {
        this->Each([&](auto& field) { field.Trim(now); });
    }
    void ClearCacheValues() override {
        this->Each([](auto& field) { field.ClearCacheValues(); });
    }
    void SetCount(std::string_view name, int count) override {
        this->Each([&]<class State>(State& field) {
            if constexpr (State::Declared::IsMap)
                if (std::string_view(State::Declared::Key) == name) field.SetCount(count);
        });
    }

protected:
    void Subscribe(ISyncOutputComponent* view) override {
        auto* component = static_cast<Interface*>(view);
        this->Each([&]<class State>(State& field) {
            Field<State::Declared::Key> key;
            if constexpr (State::Declared::IsMap)
                field.Subscribe(component->Get(key));
            else if constexpr (State::Declared::Kind != FieldKind::Trigger)
                component->Set(key, field.Shown());
        });
    }

private:
    template<class State>
    auto ToViews(State&) {
        using Key = Field<State::Declared::Key>;
        if constexpr (State::Declared::IsMap)
            return [this](int slot, const auto& value) {
                this->EachView([&](ISyncOutputComponent* view) {
                    auto& map = static_cast<Interface*>(view)->Get(Key());
                    if (slot < map.Count()) map.SetValue(slot, value);
                });
            };
        else
            return [this](const auto& value) {
                this->EachView(
                    [&](ISyncOutputComponent* view) { static_cast<Interface*>(view)->Set(Key(), value); });
            };
    }
};

/// The reader for a type id of the declared components. Throws for another number: its record can't be
/// skipped.
std::unique_ptr<PresentationComponent> MakePresentationReader(int typeId);

} // namespace Quarvel
