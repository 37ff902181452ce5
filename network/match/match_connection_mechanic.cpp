/*
 * Binds a client to a match and keeps it in step across lost connections. BindConnection repeats
 * Connect until a snapshot arrives, FirstConnect applies it, and Reconnect later goes through the
 * same Connect. OnRestore and OnDisconnect complete the attempt that Connect waits for, an empty
 * snapshot meaning failure. _binding changes when a binding ends, so code that resumes after a
 * wait can tell that it has been overtaken.
 */
#include "network/match/match_connection_mechanic.h"

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"
#include "foundation/contracts/result_data.h"
#include "foundation/logging/module_logs.h"
#include "foundation/storage/json_serializator.h"

namespace Quarvel {

using Engine::MainLoop;
using Engine::Task;

namespace {

// Seconds of game time, which doesn't run on while this machine stands still.
constexpr double RetryPause = 1;
constexpr double AnswerTimeout = 10;

constexpr double DisconnectTimeout = 2; // seconds; a replay's transport never says that it has disconnected

void Trace(std::string_view text) {
    ClientHandlerUtility::Trace(text, ClientLogType::MatchConnection);
}

} // namespace

Task<bool> MatchConnectionMechanic::BindConnection(std::string address, int port, int tryReconnect) {
    Trace(fmt::format("Bind Connection {0}:{1}", address, port));
    _transportListener = std::make_unique<ClientTransportListener>(*_transport, address, port);
    ClientTransportListener& listener = *_transportListener;
    _subscriptions = {
        _transport->OnNetworkLatencyUpdate.Subscribe([this](int ping) { _calculator.AddMeasure(ping); }),
        listener.OnConnect.Subscribe([this](PacketView snapshot) { OnRestore(snapshot); }),
        listener.OnDisconnect.Subscribe([this] { OnDisconnect(); }),
        listener.OnFinishMatch.Subscribe([this](PacketView json) {
            // Copied into a string, because FinishMatch reads it a frame later, when the packet
            // may be gone.
            _results.Start(FinishMatch({json.begin(), json.end()}));
        })};
    SetStatus(ConnectStatus::Wait);

    _initData = {};
    int binding = ++_binding; // until ClearBind
    // With a tryReconnect of 2 there are at most three attempts: retries is 2, 1 and 0, and the
    // last failure leaves before the pause.
    for (int retries = tryReconnect; binding == _binding; retries--) {
        _initData = co_await Connect();
        if (!_initData.empty() || retries <= 0 || binding != _binding) break;
        co_await MainLoop().After(RetryPause);
    }
    if (binding != _binding || _initData.empty()) co_return false;
    _isBound = true;
    // OnRestore skips this call while nothing is bound, so the first snapshot needs it here.
    OnConnect();
    co_return true;
}

Task<MatchConnectionMechanic::Snapshot> MatchConnectionMechanic::Connect() {
    // One attempt at a time, since they share the _attempt member. The listener may be gone by the
    // time the slot is free.
    Engine::Semaphore::Slot slot = co_await _connecting.Enter();
    if (!_transportListener) co_return Snapshot();
    SetStatus(ConnectStatus::Wait);
    Trace("Connect. Start");
    // The new signal must stand before the connection is opened, as the events of that connection
    // complete it. The local copy stays with this attempt.
    Engine::Signal<Snapshot> attempt = _attempt = {};
    _transportListener->Connect(_playerId);
    auto late = MainLoop().After(AnswerTimeout);
    co_await WhenAny(attempt, late);
    // The connection stands, but the request or the snapshot was damaged on the way.
    if (!attempt.Done()) _transportListener->Disconnect();
    // After a timeout this waits for the disconnect event, whose handler completes the attempt
    // with an empty snapshot.
    Snapshot snapshot = co_await attempt;
    Trace("Connect. End");
    co_return snapshot;
}

void MatchConnectionMechanic::Apply(const Snapshot& snapshot) {
    Engine::Log::Guard([&] {
        if (_syncManager.Connect(snapshot)) OnRestored();
    });
}

void MatchConnectionMechanic::FirstConnect() {
    Apply(_initData);
}

void MatchConnectionMechanic::Reconnect() {
    _reconnects.Start(ReconnectOnce());
}

Task<> MatchConnectionMechanic::ReconnectOnce() {
    Trace("Reconnect. Start");
    Snapshot snapshot = co_await Connect();
    // A failed attempt isn't repeated here; the Disconnect status lets others ask for the next.
    if (!snapshot.empty()) Apply(snapshot);
    Trace("Reconnect. Finish");
}

void MatchConnectionMechanic::OnRestore(PacketView snapshot) {
    const bool isAwaited = !_attempt.Done();
    // The sync manager has to be initialised before the snapshot reaches it, either through the
    // waiting attempt or directly below.
    if (_isBound) OnConnect();
    if (isAwaited)
        _attempt.Complete(snapshot.begin(), snapshot.end());
    else
        Apply({snapshot.begin(), snapshot.end()}); // a recorded match comes to where it had reconnected
}

void MatchConnectionMechanic::OnConnect() {
    Trace("Change status connect");
    SetStatus(ConnectStatus::Connect);
    _syncManager.Init(*this);
    _data = _transportListener->OnDataReceived.Subscribe(
        [this](PacketView datagram) { _syncManager.Receive(datagram); });
}

void MatchConnectionMechanic::OnDisconnect() {
    bool wasBound = _isBound;
    if (wasBound) {
        Trace("Change status disconnect");
        _data.reset();
        _syncManager.Disconnect();
    }
    // Completed before the status goes out, or the fresh attempt of a handler that reconnects at
    // once could be ended here.
    _attempt.Complete();
    if (wasBound) SetStatus(ConnectStatus::Disconnect); // whoever hears it may start the next attempt
}

Task<> MatchConnectionMechanic::ClearBind() {
    Trace("Clear Bind Connection. Start");
    // Dropped before the waits below, so that no running reconnect opens the connection again
    // meanwhile.
    _reconnects = {};
    _binding++;
    if (_transportListener && _transportListener->Disconnect()) {
        double latest = MainLoop().Clock.RealTime + DisconnectTimeout;
        _transport->GetReserveEvents();
        // The event is fetched by polling, so this polls once a frame until it has come or the
        // time is up.
        while (_transportListener->IsConnected() && MainLoop().Clock.RealTime < latest) {
            co_await MainLoop().NextFrame();
            _transport->GetReserveEvents();
        }
    }
    // Stands in for the event when the transport stays silent; the status shows whether it was
    // already handled.
    if (_isBound && _status != ConnectStatus::Disconnect) OnDisconnect();
    _subscriptions.clear();
    _isBound = false;
    _transportListener.reset();
    // With the subscriptions gone no event can complete an open attempt, so its waiter is released
    // here.
    _attempt.Complete();
    _syncManager.Disconnect();
    Trace("Clear Bind Connection. Finish");
}

// Not inside the transport's poll: whoever hears the result may dispose of the match.
Task<> MatchConnectionMechanic::FinishMatch(std::string json) {
    co_await MainLoop().NextFrame();
    std::optional<ResultData> result;
    try {
        result = JsonSerializator(Engine::Json::Defaults::LeaveOut).Deserialize<ResultData>(json);
    } catch (const std::exception& error) {
        ClientHandlerUtility::Error(error, ClientLogType::TcpNetwork);
    }
    if (!result) { // damaged on the way; the server stays for a while
        // Compared after the pause, by when ClearBind may have ended this binding. Join then asks
        // for the result again over the same connection.
        const int binding = _binding;
        co_await MainLoop().After(RetryPause);
        if (binding == _binding && _transportListener && _transportListener->IsConnected())
            _transportListener->Join();
        co_return;
    }
    // A result can come in place of the first snapshot. The attempt then ends empty, and the
    // raised number makes BindConnection return false instead of trying again. The signal is
    // copied because whoever hears the result may dispose of this object.
    const Engine::Signal<Snapshot> joining = _isBound ? Engine::Signal<Snapshot>() : _attempt;
    if (!_isBound) _binding++; // there is nothing to join any more
    Engine::Log::Guard([&] { _syncManager.SetResult(*result); });
    joining.Complete();
}

void MatchConnectionMechanic::SetStatus(ConnectStatus status) {
    // Stored before the event, so a handler may set another status; setting the same one again
    // raises nothing.
    if (std::exchange(_status, status) != status) OnStatus(status);
}

// While waiting the sync manager isn't stepped, so the transport is polled here for the answer to
// arrive.
void MatchConnectionMechanic::Update() {
    if (_status == ConnectStatus::Connect)
        _syncManager.Update();
    else if (_status == ConnectStatus::Wait)
        GetReserveEvents();
}

void MatchConnectionMechanic::FixedUpdate() {
    if (_status == ConnectStatus::Connect) _syncManager.UpdateFixed();
}

void MatchConnectionMechanic::GetReserveEvents() {
    if (_transportListener) _transport->GetReserveEvents();
}

void MatchConnectionMechanic::Send(Datagram datagram) {
    if (_transportListener) _transportListener->SendData(datagram);
}

void MatchConnectionMechanic::ForceDisconnect() {
    if (_status != ConnectStatus::Connect) return;
    _data.reset();
    // Wait keeps Update polling until the disconnect event arrives, and OnDisconnect then moves on
    // to Disconnect.
    SetStatus(ConnectStatus::Wait);
    _transportListener->Disconnect();
}

void MatchConnectionMechanic::PlayDataInTime(int presentationTime, int offsetTime, int medianDelay) {
    OnServerTimeDelay(offsetTime, medianDelay);
    OnPlayData(presentationTime);
}

} // namespace Quarvel
