#include "foundation/plugins/send_log_service.h"

#include "foundation/plugins/provider_factory.h"

namespace Quarvel {

using Engine::Log::Kind;

struct SendLogService::Shipping {
    std::mutex Lock;
    ISenderProvider* LogStream = nullptr;
    std::optional<std::string> PlayerId, SessionId;

    void HandleLog(const Engine::Log::Line& line) {
        if (line.Type == Kind::Warning) return;
        if (line.Type == Kind::Plain) return WriteLogStream(line.Text, "Log");
        std::string trace = line.StackTrace.empty() ? Engine::Log::StackTrace() : line.StackTrace;
        WriteLogStream(line.Text + "\nStackTrace: " + trace, line.Type == Kind::Error    ? "Error"
                                                             : line.Type == Kind::Assert ? "Assert"
                                                                                         : "Exception");
    }

    void WriteLogStream(std::string text, const char* logType) {
        std::lock_guard guard(Lock);
        if (!LogStream) return;
        AnalyticValues message;
        if (SessionId) message["session"] = *SessionId;
        if (PlayerId) message["player_id"] = *PlayerId;
        message["message"] = std::move(text);
        message["log_type"] = logType;
        try {
            LogStream->Send(std::move(message));
        } catch (const std::exception&) {
            // A line that can't be shipped has nowhere to be reported, and whoever logs it expects no
            // failure.
        }
    }
};

SendLogService::SendLogService() : _shipping(std::make_shared<Shipping>()) {}

void SendLogService::Init(ProviderFactory& providerFactory, LazyLogStorage& storage) {
    Dispose();
    auto& sender = providerFactory.CreateConcrete<ISenderProvider>(PluginType::Amazon);
    {
        std::lock_guard guard(_shipping->Lock);
        _shipping->LogStream = &sender;
    }
    storage.Dispose();
    _listener =
        Engine::Log::AddListener([shipping = _shipping](const auto& line) { shipping->HandleLog(line); });
    for (const Engine::Log::Line& line : storage.GetMessages())
        _shipping->HandleLog(line);
}

void SendLogService::SetClientParams(std::string playerId, std::string sessionId) {
    std::lock_guard guard(_shipping->Lock);
    _shipping->PlayerId = std::move(playerId);
    _shipping->SessionId = std::move(sessionId);
}

void SendLogService::StartSession(std::string sessionId) {
    std::lock_guard guard(_shipping->Lock);
    _shipping->SessionId = std::move(sessionId);
}

void SendLogService::StopSession() {
    std::lock_guard guard(_shipping->Lock);
    _shipping->SessionId.reset();
}

void SendLogService::Dispose() {
    if (auto listener = std::exchange(_listener, {})) Engine::Log::RemoveListener(*listener);
    std::lock_guard guard(_shipping->Lock);
    _shipping->LogStream = nullptr;
}

} // namespace Quarvel
