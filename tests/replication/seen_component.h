// Remembers what any component was told: as a view what a client showed, beside the simulation what it should
// show.
#pragma once

#include "engine/random/random.h"
#include "replication/core/codecs.h"
#include "replication/core/field_states.h"

namespace Quarvel {

/// Any value that can travel. Rotations differ by 15 degrees at least.
template<class F>
typename F::Value RandomValue(Engine::Random::Generator& random) {
    if constexpr (std::is_same_v<typename F::Value, glm::quat>)
        return Engine::Math::FromEuler({0, random.Next(24) * 15.0f, 0});
    for (;;) {
        std::array<std::uint8_t, 400> bytes;
        for (std::uint8_t& byte : bytes)
            byte = static_cast<std::uint8_t>(random.Next(256));
        try {
            ReadStream stream(bytes);
            return Codec<typename F::Form>::Read(stream);
        } catch (const std::out_of_range&) {
        }
    }
}

/// What arrives at the other side.
template<class F>
typename F::Value Travelled(const typename F::Value& value) {
    WriteStream stream;
    Codec<typename F::Form>::Write(stream, value);
    ReadStream reader(stream.Bytes());
    return Codec<typename F::Form>::Read(reader);
}

template<class F>
struct SeenPlain {
    using Declared = F;
    SeenPlain() = default;
    explicit SeenPlain(ISyncOutputComponent&) {}

    void Set(const typename F::Value& value) {
        Value = value;
        All.push_back(value);
    }
    typename F::Value Value{};
    std::vector<typename F::Value> All;
};

template<class F>
struct SeenMap final : ISyncMapData<typename F::Value> {
    using Declared = F;
    explicit SeenMap(ISyncOutputComponent&) : Slots(F::FixedCount) {}

    int Count() const override { return static_cast<int>(Slots.size()); }
    void SetCount(int count) override { Slots.resize(count); }
    void SetValue(int index, const typename F::Value& value) override { Slots.at(index).Set(value); }
    std::vector<SeenPlain<F>> Slots;
};

template<class F>
using SeenState = std::conditional_t<F::IsMap, SeenMap<F>, SeenPlain<F>>;

template<class Interface>
struct SeenBase : Interface {};
template<class Interface>
struct Seen final : FieldStates<SeenBase<Interface>, SeenState> {};

/// Equal texts stand for values that can't be told apart after travelling.
template<class F>
std::string ToText(const typename F::Value& value) {
    if constexpr (std::is_same_v<typename F::Value, glm::quat>)
        return std::to_string(std::lround(Engine::Math::ToEuler(value).y / 15) % 24);
    WriteStream stream;
    Codec<typename F::Form>::Write(stream, value);
    return {stream.Bytes().begin(), stream.Bytes().end()};
}

} // namespace Quarvel
