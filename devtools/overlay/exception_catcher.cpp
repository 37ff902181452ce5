/*
 * Gathers errors and exceptions from the log and keeps an index to the one on display. Each access
 * takes the same lock, because lines are added while another thread may be reading.
 */
#include "devtools/overlay/exception_catcher.h"

namespace Quarvel {

using Engine::Log::Kind;

std::shared_ptr<ExceptionCatcher> ExceptionCatcher::Listening() {
    // Another thread may still be in the listener when it is removed.
    auto catcher = std::make_shared<ExceptionCatcher>();
    // The listener owns a share of the catcher, and so does the deleter below. Dropping the last
    // returned pointer only removes the listener; the catcher itself goes once no share is left.
    int token =
        Engine::Log::AddListener([catcher](const Engine::Log::Line& line) { catcher->CatchLog(line); });
    return {catcher.get(), [catcher, token](auto*) { Engine::Log::RemoveListener(token); }};
}

void ExceptionCatcher::CatchLog(const Engine::Log::Line& line) {
    if (line.Type != Kind::Error && line.Type != Kind::Exception) return;
    std::lock_guard lock(_lock);
    _errorMessages.push_back(line.Text + "\nStackTrace:\n" + line.StackTrace);
}

int ExceptionCatcher::ErrorsAmount() const {
    std::lock_guard lock(_lock);
    return static_cast<int>(_errorMessages.size());
}

ExceptionCatcher::Page ExceptionCatcher::Current() const {
    std::lock_guard lock(_lock);
    return {_currentErrorIndex, static_cast<int>(_errorMessages.size()),
            _errorMessages.empty() ? "ERROR" : _errorMessages[_currentErrorIndex]};
}

void ExceptionCatcher::Turn(int pages) {
    std::lock_guard lock(_lock);
    // Adding the amount keeps the remainder from going negative: from index 0 of 3, one page back
    // is (0 - 1 + 3) % 3 = 2.
    if (const int amount = static_cast<int>(_errorMessages.size()))
        _currentErrorIndex = (_currentErrorIndex + pages + amount) % amount;
}

void ExceptionCatcher::ClearCurrentMessage() {
    std::lock_guard lock(_lock);
    // The next newer message moves into the same index. After the last one is erased the index
    // starts again at 0.
    if (!_errorMessages.empty()) _errorMessages.erase(_errorMessages.begin() + _currentErrorIndex);
    if (_currentErrorIndex >= std::ssize(_errorMessages)) _currentErrorIndex = 0;
}

void ExceptionCatcher::ClearAllMessages() {
    std::lock_guard lock(_lock);
    _errorMessages.clear();
    _currentErrorIndex = 0;
}

} // namespace Quarvel
