/*
 * Turns messages into JSON text and moves them through three containers: AddBaseAndSend fills
 * _messages, ProcessMessages shifts them to _waitingRecords, and MakeBatch moves up to 500 of
 * those to _inProcessRecords for the request. The answer is kept in _sendResult, and the next pass
 * of the loop acts on it, either letting the batch go or putting its records back among the
 * waiting ones. Passes run one after another, so there is at most one request on its way. Only
 * _messages is filled by callers; the other containers are changed by the loop.
 */
#include "foundation/plugins/vendors/record_stream.h"

#include <fmt/chrono.h>

#include "engine/json/json.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "foundation/plugins/device.h"

namespace Quarvel {

namespace {

/// The service refuses more.
constexpr std::size_t MaxBatchRecords = 500;

// The body of the request. The member names become its keys, so they have to stay as the service
// spells them.
struct PutRecordBatch {
    struct Record {
        std::vector<std::uint8_t> Data;
        FIELDS(Record, Data);
    };
    std::string DeliveryStreamName;
    std::vector<Record> Records;
    FIELDS(PutRecordBatch, DeliveryStreamName, Records);
};

// Counts ticks of 100 nanoseconds since the epoch and splits them into whole seconds and a
// remainder padded to seven digits. For example, 15,000,042 ticks give
// 1970-01-01T00:00:01.5000042Z.
std::string Timestamp() {
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    auto ticks = std::chrono::floor<Ticks>(std::chrono::system_clock::now().time_since_epoch()).count();
    return fmt::format("{0:%FT%T}.{1:07}Z", fmt::gmtime(ticks / Ticks::period::den),
                       ticks % Ticks::period::den);
}

/// As a warning: the log is shipped without them, or a failure would bring on the next record.
void TellFailure(std::string_view reason) {
    PluginHandlerUtility::Warning(reason, PluginType::Amazon);
}

} // namespace

// The system and the model are asked for once here, so AddBaseAndSend needs nothing from the
// device on whatever thread it runs.
RecordStream::RecordStream(const Settings::CommonSettings& common, const Settings::SenderSettings& settings,
                           std::string version)
    : _common(common), _settings(settings), _version(std::move(version)), _os(Device::OperatingSystem()),
      _model(Device::Model()), _backOffTimeout(settings.DefaultBackOffTimeout) {}

void RecordStream::AddBaseAndSend(AnalyticValues message) {
    std::lock_guard guard(_lock);
    // A message that is dropped here is not checked for clashing members, so it doesn't throw
    // either.
    if (std::ssize(_messages) > _settings.MaxBufferSize) return;
    const std::pair<std::string, std::string> base[] = {
        {"ver", _version},
        {"timestamp", Timestamp()},
        {"platform", Engine::EnumText(Engine::RunningPlatform)},
        {"os", _os},
        {"model", _model}};
    for (const auto& [name, value] : base) {
        // Throws before anything is queued. The message is the function's own copy, so the
        // caller's stays as it was.
        if (message.contains(name))
            throw std::invalid_argument("The message has a member " + name + " already");
        message[name] = value;
    }
    _messages.push_back(ToJson(message));
}

bool RecordStream::HasUnsent() const {
    std::lock_guard guard(_lock);
    // An empty _sendResult is unequal to Success, so a batch still waiting for its answer counts
    // as unsent. A failed one counts until the next pass has dealt with it.
    bool isInFlight = !_inProcessRecords.empty() && _sendResult != SendResult::Success;
    return !_messages.empty() || !_waitingRecords.empty() || isInFlight;
}

Engine::Task<> RecordStream::Ship() {
    while (true) {
        // The second is counted from the end of the last pass, so a slow answer delays the next
        // batch instead of overlapping with it.
        co_await Engine::MainLoop().AfterRealTime(1);
        try {
            co_await Pass();
        } catch (const std::exception& exception) {
            // An exception that got out would end the loop and with it all sending. As a
            // BadRequest, the batch in process is given up in the next pass rather than repeated.
            TellFailure(exception.what());
            _sendResult = SendResult::BadRequest;
        }
    }
}

Engine::Task<> RecordStream::Pass() {
    ProcessMessages();
    // Taken out of the member so that it is handled once. This has to come before MakeBatch, which
    // appends to _inProcessRecords and relies on the last batch having left it.
    if (auto result = std::exchange(_sendResult, {})) ProcessSendResult(*result);
    if (_backOffEnd) {
        // The pass that ends the pause sends nothing; the next one does.
        if (Engine::MainLoop().Clock.RealTime >= *_backOffEnd) _backOffEnd.reset();
    } else if (!_waitingRecords.empty()) {
        Engine::Task<Engine::Http::Response> sending = Engine::Http::Send(MakeBatch());
        Engine::Http::Response response = co_await sending;
        if (response.Failure != Engine::Http::Failure::None) TellFailure(response.Error);
        _sendResult = ParseResponse(response);
    }
}

void RecordStream::ProcessMessages() {
    std::lock_guard guard(_lock);
    while (!_messages.empty()) {
        std::string message = std::move(_messages.front());
        _messages.pop_front();
        // Records in process count too, because a failure may bring them back to the waiting ones.
        if (std::ssize(_waitingRecords) + std::ssize(_inProcessRecords) >= _settings.MaxBufferSize) break;
        _waitingRecords.push_back({std::move(message), _settings.MaxRetries});
    }
}

void RecordStream::ProcessSendResult(SendResult result) {
    std::vector<RetryableRecord> records = std::exchange(_inProcessRecords, {});
    // In both cases the records are finished with and go away with the local vector: they have
    // arrived, or were refused in a way that repeating wouldn't change.
    if (result == SendResult::Success || result == SendResult::BadRequest) {
        _backOffTimeout = _settings.DefaultBackOffTimeout;
        return;
    }
    for (RetryableRecord& record : records) {
        // With MaxRetries at 3, a record that keeps meeting TemporalFailure goes back with 2, 1
        // and 0 left and is dropped after the fourth sending.
        if (record.RemainingRetries < 1) continue;
        if (result == SendResult::TemporalFailure) record.RemainingRetries--;
        // Returned records go behind those already waiting, so the order of sending is not the
        // order of arrival.
        _waitingRecords.push_back(std::move(record));
    }
    // Doubled before it is used: with a default of 5 and a maximum of 60, failures in a row pause
    // for 10, 20, 40, 60 and 60 seconds. A success or a refusal starts the row anew.
    _backOffTimeout = std::min(2 * _backOffTimeout, _settings.MaxBackOffTimeout);
    _backOffEnd = Engine::MainLoop().Clock.RealTime + _backOffTimeout;
}

Engine::Http::Request RecordStream::MakeBatch() {
    PutRecordBatch batch{_settings.LogsStreamName};
    for (; !_waitingRecords.empty() && batch.Records.size() < MaxBatchRecords; _waitingRecords.pop_front()) {
        // The text stays in _inProcessRecords for a possible retry, and the batch gets a copy. The
        // reference holds only until the next emplace_back, which may move the vector's elements.
        const std::string& data = _inProcessRecords.emplace_back(std::move(_waitingRecords.front())).Data;
        batch.Records.push_back({{data.begin(), data.end()}});
    }
    std::string address = _common.Address;
    // A configured address takes the place of the public one for the region; the signing stays the
    // same.
    if (address.empty()) address = fmt::format("firehose.{0}.amazonaws.com", CloudRegion);
    return {.Method = "POST",
            .Url = fmt::format("{0}://{1}/", _common.UseHttp ? "http" : "https", address),
            .Headers = {{"Content-Type", "application/x-amz-json-1.1"},
                        {"X-Amz-Target", "Firehose_20150804.PutRecordBatch"}},
            .Body = Engine::Json::Write(batch),
            .Timeout = _common.TimeoutSeconds,
            .Signing = Engine::Http::Signing{std::string(CloudRegion), "firehose",
                                             _common.Credentials.AccessId, _common.Credentials.AccessKey}};
}

// Sorts answers by whether trying again may help: 503 is a TemporalFailure, 400 a BadRequest.
RecordStream::SendResult RecordStream::ParseResponse(const Engine::Http::Response& response) {
    using enum Engine::Http::Failure;
    switch (response.Failure) {
    case None:
        if (response.Status == 200) return SendResult::Success;
        return response.Status >= 500 ? SendResult::TemporalFailure : SendResult::BadRequest;
    // The request didn't get through, so these keep the records' retries as they are.
    case Resolve:
    case Connect:
    case Handshake:
    case Send:
        return SendResult::TemporalSendFailure;
    // The service may have taken the records before the answer was lost. The repetition costs a
    // retry, and it can deliver a record twice.
    case Receive:
    case Timeout:
        return SendResult::TemporalFailure;
    default:
        return SendResult::BadRequest;
    }
}

} // namespace Quarvel
