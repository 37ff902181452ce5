// Remembers all that the players would be told of a match.
#pragma once

#include <map>
#include <memory>

#include "foundation/contracts/logic_handler.h"

namespace Quarvel::Gameplay::Core::Logic {

class RecordingOutput : public ILogicOutput {
public:
    struct Object : ISyncOutputObject {
        std::map<int, std::unique_ptr<ISyncOutputComponent>> Components;
        using ISyncOutputObject::GetOutput;
        ISyncOutputComponent& GetOutput(int typeId) override;
    };
    std::map<int, Object> Objects;

    ISyncOutputObject& GetSync(int networkId) override { return Objects[networkId]; }
};

} // namespace Quarvel::Gameplay::Core::Logic
