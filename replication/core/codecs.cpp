/*
 * Packs rotations, animation parameters and lines of the match log into the bit stream, and
 * restores them. Nothing in the stream says what comes next, so a Write and its Read must agree on
 * order and ranges. What varies is announced in front: the index of the component left out, the
 * count of a list, the type of a log line.
 */
#include "replication/core/codecs.h"

namespace Quarvel {

namespace {

// Stretches components within 0.7071 to the full range from -1 to 1, so that no steps are wasted.
constexpr float Root2 = 1.4142135f;

using Quad = std::array<float, 4>; // x, y, z, w

} // namespace

// The largest component follows from the other three, which lie within 1 / root 2 then. Its sign is made
// positive: a rotation and its negation are the same.
void Codec<glm::quat>::Write(WriteStream& stream, const glm::quat& value) {
    // A length of zero or NaN fails the test below, and the identity is sent instead.
    float length = std::sqrt(glm::dot(value, value));
    glm::quat rotation = length > 0 ? value / length : Engine::Math::Identity;
    Quad quad{rotation.x, rotation.y, rotation.z, rotation.w};
    int largest = 0;
    for (int i = 1; i < 4; i++)
        if (std::abs(quad[i]) > std::abs(quad[largest])) largest = i;
    float sign = quad[largest] < 0 ? -1 : 1;
    // Takes 2 bits, and the three others 11 each, 35 in all. For (0, -0.8, 0, 0.6) the index is 1
    // and the sign -1, so 0, 0 and -0.6 * 1.414 = -0.849 follow.
    stream.WriteInt(largest, 0, 3);
    for (int i = 0; i < 4; i++)
        if (i != largest) stream.WriteFloat(sign * quad[i] * Root2, 9, -1, 1);
}

glm::quat Codec<glm::quat>::Read(ReadStream& stream) {
    int largest = stream.ReadInt(0, 3);
    Quad quad{};
    float rest = 1;
    for (int i = 0; i < 4; i++) {
        if (i == largest) continue;
        quad[i] = stream.ReadFloat(9, -1, 1) / Root2;
        rest -= quad[i] * quad[i];
    }
    // With -0.6 read for w, 1 - 0.36 leaves 0.64, so y is 0.8. Three large components can add up
    // to more than 1, and the root of a negative rest would be NaN.
    quad[largest] = std::sqrt(std::max(rest, 0.0f));
    // The constructor of glm takes w first.
    return glm::quat(quad[3], quad[0], quad[1], quad[2]);
}

bool Codec<glm::quat>::Equal(const glm::quat& a, const glm::quat& b) {
    // For unit rotations this is the cosine of half the angle between them. Without the absolute
    // value a rotation and its negation would differ, and above 1 acos gives NaN. The limit below
    // lets turns of up to about 0.16 degrees pass as no change.
    float dot = std::min(std::abs(glm::dot(a, b)), 1.0f);
    return dot > 0.99999899f || 2 * std::acos(dot) * Engine::Math::RadiansToDegrees < 0.0001f;
}

void Codec<CoarseRotation>::Write(WriteStream& stream, const glm::quat& value) {
    for (float component : {value.x, value.y, value.z, value.w})
        stream.WriteFloat(component, 8, -1, 1);
}

glm::quat Codec<CoarseRotation>::Read(ReadStream& stream) {
    Quad quad;
    for (float& component : quad)
        component = stream.ReadFloat(8, -1, 1);
    return glm::quat(quad[3], quad[0], quad[1], quad[2]);
}

namespace {

constexpr int MaxParameters = 50, MaxParameterId = 255;

template<class T>
using ParameterCodec = Codec<std::conditional_t<
    std::is_same_v<T, bool>, bool,
    std::conditional_t<std::is_same_v<T, int>, RangeInt<-100, 100>, RangeFloat<7, -100, 100, 0.0f>>>>;

} // namespace

template<class T>
void Codec<AnimationParametersOutputData<T>>::Write(WriteStream& stream, const Record& record) {
    int count = record.Parameters ? static_cast<int>(record.Parameters->size()) : 0;
    stream.WriteInt(count, 0, MaxParameters);
    // WriteInt has cut the count to 50 on the wire, so the loop must stop there too, or the reader
    // would take the surplus for the next field.
    for (int i = 0; i < std::min(count, MaxParameters); i++) {
        stream.WriteInt((*record.Parameters)[i].ParameterId, -1, MaxParameterId);
        ParameterCodec<T>::Write(stream, (*record.Parameters)[i].Value);
    }
}

template<class T>
auto Codec<AnimationParametersOutputData<T>>::Read(ReadStream& stream) -> Record {
    Record record;
    // A count above 50 throws before any room is made. The braces guarantee that the id is read
    // before the value.
    for (auto& parameter : record.Parameters.emplace(stream.ReadInt(0, MaxParameters)))
        parameter = {stream.ReadInt(-1, MaxParameterId), ParameterCodec<T>::Read(stream)};
    return record;
}

template<class T>
auto Codec<AnimationParametersOutputData<T>>::Blend(const Record& previous, const Record& next, float t)
    -> Record {
    if (!std::is_floating_point_v<T> || !previous.Parameters) return next;
    if (!next.Parameters) return previous;
    // Halfway from {1: 0, 2: 5} to {1: 1, 3: 7} this gives {1: 0.5, 2: 5, 3: 7}.
    auto merged = *previous.Parameters;
    for (const auto& newer : *next.Parameters) {
        auto older =
            std::ranges::find(merged, newer.ParameterId, &Record::AnimationParameterData::ParameterId);
        if (older == merged.end())
            merged.push_back(newer);
        else
            older->Value = ParameterCodec<T>::Blend(older->Value, newer.Value, t);
    }
    return {merged};
}

template struct Codec<AnimationBoolParametersOutputData>;
template struct Codec<AnimationIntParametersOutputData>;
template struct Codec<AnimationFloatParametersOutputData>;

namespace {

/// Calls `visit` with each number that a line of this type carries behind the type, and its highest value.
template<class Log, class Visit>
void EachNumber(Log& log, Visit visit) {
    constexpr int maxDamage = 1000, maxEliminations = 32;
    visit(log.OwnerId, MaxNetworkId);
    visit(log.TargetId, MaxNetworkId);
    // The order of the visits is the order on the wire, for both directions. A type without a case
    // carries just the two ids above.
    switch (log.LogType) {
    case MatchLogType::Damage:
    case MatchLogType::Heal:
        visit(log.Value, maxDamage);
        visit(log.IsFinalHit, 1);
        break;
    case MatchLogType::FinishHit:
        visit(log.OwnerHeroNetworkId, MaxNetworkId);
        visit(log.TargetHeroNetworkId, MaxNetworkId);
        visit(log.Count, maxEliminations);
        break;
    case MatchLogType::Elimination:
    case MatchLogType::EliminationCombo:
        visit(log.Count, maxEliminations);
        break;
    default:
        break;
    }
}

} // namespace

void Codec<MatchResultLog>::Write(WriteStream& stream, const MatchResultLog& log) {
    // The numbers are capped before WriteInt sees them, so a huge one arrives as the highest
    // without being noted as a misfit.
    Codec<MatchLogType>::Write(stream, log.LogType);
    // A blow that kills whatever it hits is as large as an integer can be.
    EachNumber(log, [&](int number, int highest) { stream.WriteInt(std::min(number, highest), 0, highest); });
}

MatchResultLog Codec<MatchResultLog>::Read(ReadStream& stream) {
    MatchResultLog log;
    // Must be known before EachNumber, which chooses the members by it.
    log.LogType = Codec<MatchLogType>::Read(stream);
    EachNumber(log, [&](auto& number, int highest) { number = stream.ReadInt(0, highest); });
    return log;
}

} // namespace Quarvel
