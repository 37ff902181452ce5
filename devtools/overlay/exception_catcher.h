// Keeps the errors and exceptions of the log, of which one is on display. It outlives a reload, since the
// error that has forced it is the one to read. Lines come from any thread, so nothing here logs.
#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "engine/core/log.h"

namespace Quarvel {

class ExceptionCatcher {
public:
    struct Page {
        int Index = 0, Amount = 0;
        std::string Message; ///< "ERROR" when there is none
    };

    /// One that hears the log for as long as it is kept.
    static std::shared_ptr<ExceptionCatcher> Listening();

    void CatchLog(const Engine::Log::Line& line);
    int ErrorsAmount() const;
    Page Current() const;

    // They wrap around.
    void NextMessage() { Turn(1); }
    void PreviousMessage() { Turn(-1); }
    void ClearCurrentMessage();
    void ClearAllMessages();

private:
    void Turn(int pages);

    mutable std::mutex _lock;
    std::vector<std::string> _errorMessages; ///< the oldest first
    int _currentErrorIndex = 0;              ///< 0 too while there are none
};

} // namespace Quarvel
