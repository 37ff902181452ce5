// How each form of value is written, read, compared and blended. Codec<Form> has
//     Write(stream, value), Read(stream)
//     Equal(a, b)               whether a change from one to the other need not be sent
//     Blend(previous, next, t)  what the client shows between two samples, t from 0 to 1
#pragma once

#include "engine/math/rotation.h"
#include "foundation/contracts/match_result_log.h"
#include "foundation/contracts/output_fields.h"
#include "foundation/contracts/replicated_records.h"
#include "replication/core/bit_stream.h"

namespace Quarvel {

// Declared without a body, so a form that has no specialisation fails to compile.
template<class Form>
struct Codec;

// For values that can't be mixed: the newer sample shows at once, whatever t is.
template<class T>
struct ExactCodec {
    static bool Equal(const T& a, const T& b) { return a == b; }
    static T Blend(const T&, const T& next, float) { return next; }
};

template<int Low, int High>
struct Codec<RangeInt<Low, High>> : ExactCodec<int> {
    // Out of range values are moved to the nearer end. A range from -1 to 6 has 7 steps and takes
    // 3 bits.
    static void Write(WriteStream& stream, int value) { stream.WriteInt(value, Low, High); }
    static int Read(ReadStream& stream) { return stream.ReadInt(Low, High); }
};

// Takes 20 bits, and anything below -1 arrives as -1.
template<>
struct Codec<int> : Codec<RangeInt<-1, 1000000>> {};

/// An integer that uses all of its bits.
struct WholeInt {};
template<>
struct Codec<WholeInt> : ExactCodec<int> {
    static void Write(WriteStream& stream, int value) {
        // The cast picks the overload without a range. -1 travels as 32 set bits, and the cast in
        // Read makes it -1 again.
        stream.WriteInt(static_cast<std::uint32_t>(value), 32);
    }
    static int Read(ReadStream& stream) { return static_cast<int>(stream.ReadInt(32)); }
};

template<>
struct Codec<bool> : ExactCodec<bool> {
    static void Write(WriteStream& stream, bool value) { stream.WriteBool(value); }
    static bool Read(ReadStream& stream) { return stream.ReadBool(); }
};

template<class E>
requires std::is_enum_v<E>
struct Codec<E> : ExactCodec<E> {
    // The highest number that can travel, Count itself included. It also sets the width: 7 needs 3
    // bits but 8 needs 4, so a new enumerator can change the format, and both sides must have the
    // same enum.
    static constexpr int Last = [] {
        if constexpr (requires { E::Count; })
            return static_cast<int>(E::Count);
        else
            return 255;
    }();
    static void Write(WriteStream& stream, E value) { stream.WriteInt(static_cast<int>(value), 0, Last); }
    static E Read(ReadStream& stream) { return static_cast<E>(stream.ReadInt(0, Last)); }
};

template<int FractionBits, int Low, int High, float Tolerance>
struct Codec<RangeFloat<FractionBits, Low, High, Tolerance>> {
    // WriteFloat scales by the highest step number, which a float holds exactly up to 24 bits.
    // Codec<float> needs 7 + 11 = 18 bits, which makes steps of about 0.0076.
    static_assert(FractionBits + GetBitsCount(Low, High) < 24, "a float holds no finer steps");
    static void Write(WriteStream& stream, float value) { stream.WriteFloat(value, FractionBits, Low, High); }
    static float Read(ReadStream& stream) { return stream.ReadFloat(FractionBits, Low, High); }
    /// The ends of the range always arrive, however small the last step to them.
    static bool Equal(float a, float b) {
        // With a tolerance of 0.005, a change from 999.996 to 1000 would otherwise pass as none,
        // and the end would not be sent.
        if (a == Low || a == High || b == Low || b == High) return a == b;
        // The comparison is strict, so with a tolerance of 0 even two equal values inside the
        // range count as changed. The forms here that have 0 are parts of records, which compare
        // as a whole.
        return std::abs(a - b) < Tolerance;
    }
    static float Blend(float previous, float next, float t) { return previous + t * (next - previous); }
};

template<>
struct Codec<float> : Codec<RangeFloat<7, -1000, 1000, 0.005f>> {};

/// Each axis lies within the limit of its own.
template<class Vector, int FractionBits, float Tolerance, int... Limits>
struct VectorCodec {
    static void Write(WriteStream& stream, const Vector& value) {
        // The fold runs from left to right, so the axes meet their limits in order.
        int axis = 0;
        (stream.WriteFloat(value[axis++], FractionBits, -Limits, Limits), ...);
    }
    static Vector Read(ReadStream& stream) {
        // Braces evaluate their elements in order. In parentheses the order would be open, and
        // axes could be swapped.
        return Vector{stream.ReadFloat(FractionBits, -Limits, Limits)...};
    }
    static bool Equal(const Vector& a, const Vector& b) {
        // The tolerance holds for each axis by itself, not for the distance. The negated test
        // makes NaN count as a change.
        for (int axis = 0; axis < Vector::length(); axis++)
            if (!(std::abs(a[axis] - b[axis]) < Tolerance)) return false;
        return true;
    }
    static Vector Blend(const Vector& previous, const Vector& next, float t) {
        // Doesn't normalise: halfway from (1, 0, 0) to (0, 1, 0) lies (0.5, 0.5, 0), with a length
        // of 0.71.
        return glm::mix(previous, next, t);
    }
};

// Takes 15 + 13 + 15 = 43 bits. A height of 40 arrives as 31.
template<>
struct Codec<glm::vec3> : VectorCodec<glm::vec3, 7, 0.005f, 127, 31, 127> {}; // a place in the level
template<>
struct Codec<glm::vec2> : VectorCodec<glm::vec2, 7, 0.005f, 127, 31> {};
// Takes 7 bits for each axis, in steps of about 0.016. Zero lies between two steps and arrives as
// about 0.008, so don't test a received axis for exactly 0.
template<>
struct Codec<Direction<glm::vec3>> : VectorCodec<glm::vec3, 5, 0.05f, 1, 1, 1> {};
template<>
struct Codec<Direction<glm::vec2>> : VectorCodec<glm::vec2, 5, 0.05f, 1, 1> {};

template<>
struct Codec<glm::quat> {
    static void Write(WriteStream& stream, const glm::quat& value);
    static glm::quat Read(ReadStream& stream);
    static bool Equal(const glm::quat& a, const glm::quat& b);
    static glm::quat Blend(const glm::quat& previous, const glm::quat& next, float t) {
        return Engine::Math::Slerp(previous, next, t);
    }
};

template<int CountBits, int Low, int High>
struct Codec<IdList<CountBits, Low, High>> : ExactCodec<std::optional<std::vector<int>>> {
    /// A missing list arrives as an empty one, and of a longer list only the beginning.
    static void Write(WriteStream& stream, const std::optional<std::vector<int>>& list) {
        // This range needs exactly CountBits bits, which is why Read can take the count without a
        // range. With 3 bits, a list of 9 is sent as the count 7 and its first 7 ids.
        constexpr int maxCount = (1 << CountBits) - 1;
        int count = list ? static_cast<int>(list->size()) : 0;
        stream.WriteInt(count, 0, maxCount);
        for (int i = 0; i < std::min(count, maxCount); i++)
            stream.WriteInt((*list)[i], Low, High);
    }
    static std::optional<std::vector<int>> Read(ReadStream& stream) {
        // Any count that fits the bits is valid, so the room made here is bounded by CountBits.
        std::vector<int> list(stream.ReadInt(CountBits));
        for (int& id : list)
            id = stream.ReadInt(Low, High);
        return list;
    }
};

// Records travel as their members, one after another.
template<auto Member, class Form>
struct Part {};
// Has no body. It lets the specialisation below take members and forms apart into two packs.
template<class Record, class... Parts>
struct RecordCodec;
template<class Record, auto... Members, class... Forms>
struct RecordCodec<Record, Part<Members, Forms>...> : ExactCodec<Record> {
    // The order of the parts is the wire format. Exchanging two of them, or adding one on one side
    // alone, shifts all that follows. Equal comes from ExactCodec and uses the record's own ==,
    // not the tolerances of the forms.
    static void Write(WriteStream& stream, const Record& record) {
        (Codec<Forms>::Write(stream, record.*Members), ...);
    }
    static Record Read(ReadStream& stream) {
        // Members that have no part keep what the record's default construction gives them.
        Record record;
        ((record.*Members = Codec<Forms>::Read(stream)), ...);
        return record;
    }
};

// Takes 3 + 20 bits. An end time above 900000 arrives as 900000.
template<>
struct Codec<AbilityStackOutputData>
    : RecordCodec<AbilityStackOutputData, Part<&AbilityStackOutputData::StackCount, RangeInt<-1, 6>>,
                  Part<&AbilityStackOutputData::StackCooldownEndTime, RangeInt<0, 900000>>> {};

template<>
struct Codec<AbilityCooldownOutputData>
    : RecordCodec<AbilityCooldownOutputData,
                  Part<&AbilityCooldownOutputData::CooldownEndTime, RangeInt<0, 900000>>> {};

/// A missing list arrives as an empty one, and of a longer list only the first 50.
template<class T>
struct Codec<AnimationParametersOutputData<T>> : ExactCodec<AnimationParametersOutputData<T>> {
    using Record = AnimationParametersOutputData<T>;
    // The bodies are in codecs.cpp and are instantiated there for three record types. Another one
    // needs a line there, or it won't link.
    static void Write(WriteStream& stream, const Record& record);
    static Record Read(ReadStream& stream);
    /// Floats blend, and one that only one of the two has keeps its value.
    static Record Blend(const Record& previous, const Record& next, float t);
};

// The timer takes 14 bits, in steps of about 0.06.
template<>
struct Codec<BodyStateNetworkData>
    : RecordCodec<BodyStateNetworkData, Part<&BodyStateNetworkData::CurrentState, EBodyState>,
                  Part<&BodyStateNetworkData::StateEndTimer, RangeFloat<4, 0, 1000, 0.0f>>> {};

template<>
struct Codec<MoveData> : RecordCodec<MoveData, Part<&MoveData::MovementX, RangeFloat<5, -1, 1, 0.0f>>,
                                     Part<&MoveData::MovementY, RangeFloat<5, -1, 1, 0.0f>>> {};

template<>
struct Codec<RotateData> : RecordCodec<RotateData, Part<&RotateData::Angle, RangeFloat<5, -360, 360, 0.0f>>> {
};

template<>
struct Codec<ShotParams>
    : RecordCodec<ShotParams, Part<&ShotParams::To, glm::vec3>, Part<&ShotParams::IsCharacterHit, bool>> {};

template<>
struct Codec<PlayEffectTriggerData>
    : RecordCodec<PlayEffectTriggerData, Part<&PlayEffectTriggerData::Id, WholeInt>,
                  Part<&PlayEffectTriggerData::Prefix, WholeInt>> {};

template<>
struct Codec<StopEffectTriggerData>
    : RecordCodec<StopEffectTriggerData, Part<&StopEffectTriggerData::Id, WholeInt>,
                  Part<&StopEffectTriggerData::Prefix, WholeInt>> {};

// A place in 34 bits instead of 43, with steps of about 0.06.
struct CoarsePlace {};
template<>
struct Codec<CoarsePlace> : VectorCodec<glm::vec3, 4, 0.0f, 127, 31, 127> {};
/// All four components, not normalised.
struct CoarseRotation {};
// Without Equal and Blend this can serve as a part of a record, which calls neither, but not as
// the form of a field that is compared.
template<>
struct Codec<CoarseRotation> {
    static void Write(WriteStream& stream, const glm::quat& value);
    static glm::quat Read(ReadStream& stream);
};
// Takes 32 + 32 + 34 + 40 = 138 bits each time.
template<>
struct Codec<PlayWorldEffectTriggerData>
    : RecordCodec<PlayWorldEffectTriggerData, Part<&PlayWorldEffectTriggerData::Id, WholeInt>,
                  Part<&PlayWorldEffectTriggerData::Prefix, WholeInt>,
                  Part<&PlayWorldEffectTriggerData::Position, CoarsePlace>,
                  Part<&PlayWorldEffectTriggerData::Rotation, CoarseRotation>> {};

using Factor = RangeFloat<8, -128, 128, 0.0f>;
// Each factor takes 17 bits and arrives within about 0.001 of what it was. The seven make 119
// bits, sent whole even when one alone has changed.
template<>
struct Codec<ModifierCollection>
    : RecordCodec<ModifierCollection, Part<&ModifierCollection::AimSectorHeight, Factor>,
                  Part<&ModifierCollection::AimSectorTruncationRate, Factor>,
                  Part<&ModifierCollection::AimSectorHorizontalAngle, Factor>,
                  Part<&ModifierCollection::AimSectorVerticalAngle, Factor>,
                  Part<&ModifierCollection::DamageFraction, Factor>,
                  Part<&ModifierCollection::FireRate, Factor>,
                  Part<&ModifierCollection::CameraHeight, Factor>> {};

/// Only what the views show of a line of that type.
template<>
struct Codec<MatchResultLog> {
    static void Write(WriteStream& stream, const MatchResultLog& log);
    // Members that the type doesn't carry keep their defaults.
    static MatchResultLog Read(ReadStream& stream);
};

} // namespace Quarvel
