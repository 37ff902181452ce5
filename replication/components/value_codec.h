// A field's codec as data, so that the code that keeps a field is made once for each type of value, whatever
// its form on the wire.
#pragma once

#include "replication/core/codecs.h"

namespace Quarvel {

template<class T>
struct ValueCodec {
    void (*Write)(WriteStream& stream, const T& value);
    T (*Read)(ReadStream& stream);
    // Null for events
    bool (*Equal)(const T& a, const T& b) = nullptr;
    T (*Blend)(const T& previous, const T& next, float t) = nullptr; // null also for what is shown in steps
};

/// `F` is the nature of a field.
template<class F>
inline constexpr ValueCodec<typename F::Value> CodecOf = [] {
    using T = typename F::Value;
    using Form = Codec<typename F::Form>;
    ValueCodec<T> codec{[](WriteStream& stream, const T& value) { Form::Write(stream, value); }, &Form::Read};
    if constexpr (F::Kind != FieldKind::Trigger)
        codec.Equal = [](const T& a, const T& b) { return Form::Equal(a, b); };
    if constexpr (F::Kind == FieldKind::Interpolated)
        codec.Blend = [](const T& previous, const T& next, float t) {
            return Form::Blend(previous, next, t);
        };
    return codec;
}();

} // namespace Quarvel
