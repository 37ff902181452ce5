// Keeps what the player's controls have set until it is on the server.
#pragma once

#include "foundation/contracts/presentation_handler.h"
#include "replication/core/inputs.h"

namespace Quarvel {

class PresentationInput final : public IPresentationInput {
public:
    void Write(DatagramWriter& writer, const FrameWidths& widths, int packageId, int time) {
        _inputs.Each([&](auto& input) { input.Write(writer, widths, packageId, time); });
        writer.Write(Frame::Type, EndOfList);
    }
    /// The server has a datagram, and with it every event that waited then.
    void Confirm(int packageId) {
        _inputs.Each([&](auto& input) { input.Confirm(packageId); });
    }

protected:
    void Send(const ISyncInputComponent& value, int typeId) override {
        _inputs.Find(typeId, [&](auto& input) { input.Set(value); });
    }

private:
    InputStates<InputWriter> _inputs;
};

} // namespace Quarvel
