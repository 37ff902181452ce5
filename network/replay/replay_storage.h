// Recordings of matches, as their client has received them, and where they are kept.
#pragma once

#include "foundation/contracts/start_data.h"
#include "foundation/storage/local_storage_provider.h"

namespace Quarvel {

/// Times are seconds of real time since the program's start. Every packet keeps its kind byte.
struct ReplayData {
    struct Received {
        float Time = 0;
        std::vector<std::uint8_t> Data;
        int Length = 0; ///< of the packet, which may be shorter than the data
        FIELDS(Received, Time, Data, Length);
    };
    /// Only for whoever inspects a recording.
    struct Sent {
        float Time = 0;
        std::vector<std::uint8_t> Data;
        int Offset = 0;
        int Length = 0;
        FIELDS(Sent, Time, Data, Offset, Length);
    };

    Quarvel::StartData StartData;
    std::vector<Received> InData;
    std::vector<Sent> OutData;
    int PlayerId = 0;      ///< inside the match
    float ConnectTime = 0; ///< when the last Connect packet went out
    FIELDS(ReplayData, StartData, InData, OutData, PlayerId, ConnectTime);
};

/// Bound in the container only while matches are to be recorded.
class IReplayWriteStorage {
public:
    virtual ~IReplayWriteStorage() = default;
    /// Takes the place of one with that id.
    virtual void SetReplayData(const std::string& id, const ReplayData& data) = 0;
};

class ReplayLocalStorage final : public IReplayWriteStorage {
public:
    explicit ReplayLocalStorage(ILocalStorageProvider& storage);

    /// The oldest first.
    const std::vector<std::string>& GetReplays() const { return _ids; }
    std::optional<ReplayData> GetReplayData(const std::string& id) const;
    void SetReplayData(const std::string& id, const ReplayData& data) override;
    void DeleteReplay(const std::string& id);

private:
    ILocalStorageProvider& _storage;
    std::vector<std::string> _ids;
};

} // namespace Quarvel
