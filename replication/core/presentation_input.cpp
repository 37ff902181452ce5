/*
 * Passes each call on to the writers, one for each input type: Send stores a value in the writer
 * with its type id, Write and Confirm go through them all.
 */
#include "replication/core/presentation_input.h"

#include "replication/core/inputs.h"

namespace Quarvel {

struct PresentationInput::Writers : InputStates<InputWriter> {};

PresentationInput::PresentationInput() : _inputs(std::make_unique<Writers>()) {}
// Stands here because the unique_ptr can delete Writers only where the type is complete.
PresentationInput::~PresentationInput() = default;

void PresentationInput::Write(DatagramWriter& writer, const FrameWidths& widths, int packageId, int time) {
    _inputs->Each([&]<class Input>(InputWriter<Input>& input) {
        input.Write(writer, widths, packageId, time);
        _misfits.Check(writer, typeid(Input), 0);
    });
    writer.Write(Frame::Type, EndOfList);
}

void PresentationInput::Confirm(int packageId) {
    _inputs->Each([&](auto& input) { input.Confirm(packageId); });
}

void PresentationInput::Send(const ISyncInputComponent& value, int typeId) {
    _inputs->Find(typeId, [&](auto& input) { input.Set(value); });
}

} // namespace Quarvel
