/*
 * Both providers here gather data in memory and append it to files once a second and on
 * destruction. The analytic one does so only in the editor and for a plug-in that the settings
 * choose, merging events into rows by key; otherwise it logs each event at once. The sender takes
 * lines from any thread under a lock, and its Flush takes them out before writing.
 */
#include "foundation/plugins/dummies/dummy_writers.h"

#include <fstream>
#include <set>

#include <fmt/chrono.h>

#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

namespace {

namespace fs = std::filesystem;

// Waits before the first call and never ends by itself: it runs until the owner drops the task, so
// `call` may use the owner's `this`.
Engine::Task<> EachSecond(std::function<void()> call) {
    while (true) {
        co_await Engine::MainLoop().AfterRealTime(1);
        call();
    }
}

/// A failure is reported.
bool Append(const fs::path& file, const std::string& text, ProviderType kind) {
    std::ofstream stream(file, std::ios::binary | std::ios::app);
    // The flush is part of the test, so a failure that buffering would hide until the stream
    // closes is seen here.
    if (stream << text << std::flush) return true;
    DummyPluginHandlerUtility::Error(file.string() + " can't be written", kind);
    return false;
}

/// A folder that can't be made shows when its first file is written.
fs::path MakeFolder(const PluginHost& host, const std::string& name) {
    std::error_code ignored;
    fs::create_directories(host.DataFolder / name, ignored);
    return host.DataFolder / name;
}

void RemoveOldestSession(const fs::path& folder, int maxFiles) {
    std::error_code ignored;
    std::set<fs::path> sessions; // their names sort by age
    for (const auto& entry : fs::directory_iterator(folder, ignored)) {
        std::string name = entry.path().filename();
        if (name.starts_with("session_") && name.ends_with(".txt")) sessions.insert(entry.path());
    }
    // At most one file goes per start: with a limit of 5, six sessions lose the oldest and five
    // lose none. Raising a negative limit to 0 also keeps begin() from being read on an empty set.
    if (std::ssize(sessions) > std::max(maxFiles, 0)) fs::remove(*sessions.begin(), ignored);
}

std::string TypeText(const AnalyticObject& value) {
    if (!value.Value) return "";
    switch (value.Type->Shape) {
    case Engine::Shape::Bool:
        return "Boolean";
    case Engine::Shape::Integer:
        // Size is in bytes: 4 gives "Int32", 8 gives "Int64".
        return fmt::format("Int{0}", value.Type->Size * 8);
    case Engine::Shape::Float:
        return value.Type->Size == sizeof(float) ? "Single" : "Double";
    case Engine::Shape::Text:
        return "String";
    case Engine::Shape::Record:
        return std::string(value.Type->Record().Name);
    default:
        return "Object";
    }
}

} // namespace

DummyAnalyticProvider::DummyAnalyticProvider(PluginType type, Settings settings, const PluginHost& host)
    : IAnalyticProvider(type), _settings(std::move(settings)) {
    // Leaving here keeps _writer empty, which is how SendEvent knows to log instead of filling
    // rows.
    if (!host.IsEditor || !_settings.IsWriteInFile(type)) return;
    _folder = MakeFolder(host, _settings.FilePath);
    _writer = EachSecond([this] { Flush(); });
}

void DummyAnalyticProvider::SendEvent(const std::string& eventId, const AnalyticValues& statParam) {
    if (_writer) return AddToRow(statParam);
    std::string text =
        fmt::format("For plugin = {0}, eventId = {1}\nparams:\n", Engine::EnumText(Plugin), eventId);
    for (const auto& [name, value] : statParam)
        text += fmt::format(" param id = {0}, param value = {1}, param type = {2}\n", name, ToText(value),
                            TypeText(value));
    text += "static_params:";
    for (const auto& [name, value] : _userProperties)
        text += fmt::format("\n user property id = {0} param value = {1}", name, ToText(value));
    DummyPluginHandlerUtility::Info(text, Kind);
}

void DummyAnalyticProvider::SetUserProperty(const std::string& propertyId, const AnalyticObject& value) {
    _userProperties[propertyId] = value;
}

void DummyAnalyticProvider::AddToRow(const AnalyticValues& values) {
    auto key = values.find(_settings.KeyParam);
    // An event without a value for the key parameter belongs to no row and is dropped.
    if (key == values.end() || !key->second.Value) return;
    AnalyticValues& row = _rows[ToText(key->second)];
    for (const auto& [name, value] : values) {
        // A new name starts empty, so its first value is stored as it is. After that, whole
        // numbers add up (3, then 4, gives 7), and other values replace what was kept.
        AnalyticObject& kept = row[name];
        bool isSum = value.As<int>() && kept.As<int>();
        // Adding in 64 bits avoids signed overflow; the cast back wraps, so 2147483647 + 1 is kept
        // as -2147483648.
        kept = isSum ? AnalyticObject(static_cast<int>(std::int64_t{*value.As<int>()} + *kept.As<int>()))
                     : value;
    }
}

void DummyAnalyticProvider::Flush() {
    std::string text;
    // Taking the rows out makes the sums start afresh with each flush. With both Track flags on,
    // key "a" and gold 7 give the line "a;gold;7".
    for (const auto& [key, row] : std::exchange(_rows, {})) {
        if (_settings.TrackEventId) text += key;
        for (const std::string& name : _settings.OrderParams) {
            if (!row.contains(name)) continue;
            if (_settings.TrackParamName) text += ";" + name;
            text += ";" + ToText(row.at(name));
        }
        text += '\n';
    }
    // The name counts whole seconds; a second flush within the same one appends to that file.
    if (!text.empty()) Append(_folder / fmt::format("session_{0}.csv", std::time(nullptr)), text, Kind);
}

DummySenderProvider::DummySenderProvider(PluginType type, const DummyPluginSettings::SenderSettings& settings,
                                         const PluginHost& host)
    : ISenderProvider(type) {
    if (!host.IsEditor) return;
    fs::path folder = MakeFolder(host, settings.FilePath);
    RemoveOldestSession(folder, settings.MaxFiles);
    // Fixed-width UTC fields from year to second make the order of names the order of age, which
    // RemoveOldestSession relies on.
    _file = folder / fmt::format("session_{0:%Y_%m_%d_%H_%M_%S}.txt", fmt::gmtime(std::time(nullptr)));
    _writer = EachSecond([this] { Flush(); });
}

void DummySenderProvider::Send(AnalyticValues message) {
    if (_file.empty() || !message.contains("message")) return;
    // A "message" that isn't text becomes an empty line.
    const auto* text = message.at("message").As<std::string>();
    std::lock_guard guard(_lock);
    _pending += (text ? *text : "") + '\n';
}

void DummySenderProvider::Flush() {
    std::unique_lock guard(_lock);
    // The lock covers only this exchange. Append may log an error, and the log feeds Send, which
    // takes the same lock. After a failure, text is still taken out here and dropped, so _pending
    // doesn't grow.
    std::string text = std::exchange(_pending, {});
    guard.unlock();
    // The report of a failure comes back as the next line, so it is made once.
    if (!text.empty() && !_hasFailed) _hasFailed = !Append(_file, text, Kind);
}

} // namespace Quarvel
