// Keeps what the player's controls have set until it is on the server.
#pragma once

#include "foundation/contracts/presentation_handler.h"
#include "replication/core/datagram.h"

namespace Quarvel {

class PresentationInput final : public IPresentationInput {
public:
    PresentationInput();
    ~PresentationInput() override;

    void Write(DatagramWriter& writer, const FrameWidths& widths, int packageId, int time);
    /// The server has a datagram, and with it every event that waited then.
    void Confirm(int packageId);

protected:
    void Send(const ISyncInputComponent& value, int typeId) override;

private:
    struct Writers;
    std::unique_ptr<Writers> _inputs;
    MisfitLog _misfits;
};

} // namespace Quarvel
