// The client's side of every output component: takes its records and tells the views, at the right time.
#pragma once

#include "replication/core/field_states.h"
#include "replication/core/presentation_fields.h"

namespace Quarvel {

template<class F>
using PresentationState =
    std::conditional_t<F::IsMap, PresentationMapState<typename F::Nature, F::FixedCount>,
                       PlainPresentationState<typename F::Nature>>;

template<class Interface>
struct PresentationReaderBase : PresentationComponent, Interface {
    ISyncOutputComponent& Output() final { return *this; }
};

template<class Interface>
class PresentationReader final : public FieldStates<PresentationReaderBase<Interface>, PresentationState> {
public:
    void Read(DatagramReader& reader) override {
        this->Each([&](auto& state, auto field) { state.Read(reader, ToViews(field)); });
    }
    void Update(const PlayoutTime& time) override {
        this->Each([&](auto& state, auto field) { state.Update(time, ToViews(field)); });
    }
    void Restore() override {
        this->Each([&](auto& state, auto field) { state.Restore(ToViews(field)); });
    }
    bool HasSamples() override {
        bool any = false;
        this->Each([&](auto& state, auto) { any = any || state.HasSamples(); });
        return any;
    }
    void Trim(int now) override {
        this->Each([&](auto& state, auto) { state.Trim(now); });
    }
    void ClearCacheValues() override {
        this->Each([](auto& state, auto) { state.ClearCacheValues(); });
    }
    void SetCount(FieldName name, int count) override {
        this->Each([&]<class F>(auto& state, F) {
            if constexpr (F::IsMap)
                if (F::Key == name) state.SetCount(count);
        });
    }

protected:
    void Subscribe(ISyncOutputComponent* view) override {
        auto* component = static_cast<Interface*>(view);
        this->Each([&]<class F>(auto& state, F) {
            if constexpr (F::IsMap)
                state.Subscribe(component->Get(Field<F::Key>()));
            else if constexpr (F::Kind != FieldKind::Trigger)
                component->Set(Field<F::Key>(), state.Shown());
        });
    }

private:
    template<class F>
    auto ToViews(F) {
        if constexpr (F::IsMap)
            return [this](int slot, const typename F::Value& value) {
                this->EachView([&](ISyncOutputComponent* view) {
                    auto& map = static_cast<Interface*>(view)->Get(Field<F::Key>());
                    if (slot < map.Count()) map.SetValue(slot, value);
                });
            };
        else
            return [this](const typename F::Value& value) {
                this->EachView([&](ISyncOutputComponent* view) {
                    static_cast<Interface*>(view)->Set(Field<F::Key>(), value);
                });
            };
    }
};

/// The reader for a type id of the declared components. Throws for another number: its record can't be
/// skipped.
std::unique_ptr<PresentationComponent> MakePresentationReader(int typeId);

} // namespace Quarvel
