/*
 * Plays the backend for a client under test: requests pile up in one queue, and the test answers
 * the oldest or breaks the connection, which fails all that wait. The sign-in helpers start or
 * step the client until its request waits there, then answer it with the current time, and Pass
 * runs the frames in between.
 */
#include "tests/network/backend/scripted_backend.h"

#include "engine/time/frame_loop.h"

namespace Tests {

using namespace Quarvel;

Engine::Signal<MaybeError> ScriptedConnection::Connect(DisconnectCallback disconnectCallback) {
    _disconnectCallback = std::move(disconnectCallback);
    Attempts++;
    Engine::Signal<MaybeError> attempt;
    _isConnected = IsUp;
    if (IsUp) attempt.Complete();
    return attempt;
}

void ScriptedConnection::Disconnect(const MaybeError& error) {
    _isConnected = false;
    // The owner hears of the loss before its requests fail, when the connection already counts as
    // closed.
    if (_disconnectCallback) _disconnectCallback(error);
    while (!_waiting.empty())
        Finish({.Error = error});
}

int ScriptedConnection::Send(Protocol::Message request, ResponseCallback callback) {
    _waiting.emplace_back(std::move(request), std::move(callback));
    return _requestId++;
}

std::string ScriptedConnection::Asked() const {
    return std::string(_waiting.empty() ? "" : Protocol::HeaderMapping::NameOf(_waiting.front().first));
}

void ScriptedConnection::Finish(AnyResult result) {
    // The entry leaves the queue before its callback runs, so the callback may send a new request.
    ResponseCallback callback = std::move(_waiting.front().second);
    _waiting.pop_front();
    callback(std::move(result));
}

void ScriptedBackend::SignIn(const std::string& state) {
    Machine.Init();
    Backend.Answer<Protocol::RegisterAccountRequest>(
        {{"me", "secret", state, static_cast<int>(Meta::SystemUtcNow())}});
}

void ScriptedBackend::SignInAgain(Protocol::AuthenticateAccountResponse response) {
    for (int i = 0; i < 1000 && Backend.Asked().empty(); i++)
        Pass(0.05);
    response.UnixNow = static_cast<int>(Meta::SystemUtcNow());
    Backend.Answer<Protocol::AuthenticateAccountRequest>(std::move(response));
}

void Pass(double seconds) {
    // Rounds to whole frames but runs at least one: 0.1 gives 2 frames, and 0.01 rounds to 0 and
    // still gives 1.
    for (long frames = std::max(1L, std::lround(seconds / 0.05)); frames > 0; frames--)
        Engine::MainLoop().Step(0.05);
}

} // namespace Tests
