// Explains a road: what moves the player along it, and what waits there.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class RoadEntityModel;

class RoadInfoDialogModel final : public BaseWindowModel {
public:
    void Init(const Engine::Observable<const RoadEntityModel*>& road) { Road = &road; }

    const Engine::Observable<const RoadEntityModel*>* Road = nullptr;
};

} // namespace Quarvel
