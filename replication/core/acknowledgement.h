// Both sides confirm to each other what arrived. Nothing is sent twice: what wasn't confirmed is written into
// the next datagram again.
#pragma once

#include "foundation/logging/repeats.h"
#include "replication/core/datagram.h"
#include "replication/core/number_filter.h"

namespace Quarvel {

/// What one side has received from the other, and still has to confirm.
class ReceivedDatagrams {
public:
    explicit ReceivedDatagrams(const FrameWidths& widths)
        : _filter(std::int64_t(1) << widths.PackageId.Bits) {}

    /// False for a datagram that came before.
    bool TryStartReceive(int id) { return _filter.Accept(id).has_value(); }
    void Add(int id) {
        if (_unconfirmed.size() == MaxUnconfirmed) _unconfirmed.erase(_unconfirmed.begin());
        _unconfirmed.push_back(id);
    }
    std::size_t Unconfirmed() const { return _unconfirmed.size(); }
    /// Gives the one that came last.
    std::optional<int> Take() {
        if (_unconfirmed.empty()) return std::nullopt;
        int id = _unconfirmed.back();
        _unconfirmed.pop_back();
        return id;
    }
    void Clear() { _unconfirmed.clear(); }

    Repeats Floods; // of datagrams to confirm

private:
    static constexpr std::size_t MaxUnconfirmed = 300; // the other side has forgotten older ones

    NumberFilter _filter;
    std::vector<int> _unconfirmed;
};

/// The most bits of a datagram of records and confirmations.
inline int MaxBitsInPackage(const SharedMatchSettings& settings) {
    return settings.DataBufferSize * 8 - 2 * settings.PackageBits - settings.TimeBits;
}

inline void WriteConfirmation(DatagramWriter& writer, const FrameWidths& widths, int id) {
    writer.Write(WritePacketType::Confirmation);
    writer.Write(widths.PackageId, id);
}

} // namespace Quarvel
