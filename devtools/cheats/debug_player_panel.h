// A harness that drives a further player of a match through a replication handler of his own. The level's
// cheat panel carries one, which stays idle until somebody gives it a match and a connection.
#pragma once

#include "devtools/panels/reflection_panel.h"
#include "replication/core/sync_factory.h"

namespace Quarvel {

class ClientTransportListener;
class StateComponent;

enum class MoveDirection { Left, Right, Forward, Back };
ENUM_NAMES(MoveDirection, Left, Right, Forward, Back);
enum class RotateDirection { Left, Right };
ENUM_NAMES(RotateDirection, Left, Right);

/// The input must outlive the lines.
OperationList PlayerCommands(IPresentationInput& input);

class DebugPlayerPanel final : public Engine::SceneComponent {
public:
    /// Both must outlive the panel's connection.
    struct Match {
        SyncFactory& Factory;
        ClientTransportListener& TransportListener;
        StartData Data;
        int PlayerId;
    };

    void OnConnect(const Match& match, PacketView restoreData);
    void OnDisconnect();

private:
    void OnUpdate() override;
    void OnFixedUpdate() override;

    std::unique_ptr<PresentationHandler> _handler;
    Engine::Subscription _data; ///< while it is connected

    Engine::Ref<UniversalReflectionPanel> _panel;
    Engine::Ref<StateComponent> _state;
    FIELDS(DebugPlayerPanel, _panel, _state);
};

} // namespace Quarvel
