// Ships records to a delivery stream in the cloud. Callers only queue them; once a second the waiting ones
// leave as one batch, which is tried again after failures that pass. What doesn't fit the buffer is dropped.
#pragma once

#include <deque>
#include <mutex>

#include "engine/net/http.h"
#include "foundation/analytics/analytic_values.h"
#include "foundation/settings/plugin_settings.h"

namespace Quarvel {

class RecordStream {
public:
    using Settings = RemotePluginSettings::AmazonSettings;

    /// The settings outlive it.
    RecordStream(const Settings::CommonSettings& common, const Settings::SenderSettings& settings,
                 std::string version);

    /// Records that came before wait for this.
    void Start() { _loop = Ship(); }
    /// From any thread, and without logging. Throws when the message has one of the members that are added
    /// here.
    void AddBaseAndSend(AnalyticValues message);
    bool HasUnsent() const;

private:
    enum class SendResult {
        Success,
        BadRequest,
        TemporalFailure,
        TemporalSendFailure, ///< the records never left, so it costs them no retry
    };
    struct RetryableRecord {
        std::string Data;
        int RemainingRetries = 0;
    };

    Engine::Task<> Ship();
    Engine::Task<> Pass();
    void ProcessMessages();
    void ProcessSendResult(SendResult result);
    Engine::Http::Request MakeBatch();
    static SendResult ParseResponse(const Engine::Http::Response& response);

    const Settings::CommonSettings& _common;
    const Settings::SenderSettings& _settings;
    const std::string _version, _os, _model;

    mutable std::mutex _lock; ///< of the messages alone
    std::deque<std::string> _messages;
    std::deque<RetryableRecord> _waitingRecords;
    std::vector<RetryableRecord> _inProcessRecords;
    std::optional<SendResult> _sendResult;
    int _backOffTimeout;
    std::optional<double> _backOffEnd;
    Engine::Task<> _loop;
};

} // namespace Quarvel
