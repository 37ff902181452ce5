// What the commands have in common.
#pragma once

#include <fstream>

#include "engine/tasks/task.h"
#include "engine/time/frame_loop.h"
#include "foundation/contracts/result_data.h"
#include "foundation/contracts/start_data.h"
#include "foundation/settings/settings_container.h"

namespace Quarvel {

/// Warnings and errors go to the terminal, everything to the file, if there is one. For the whole process.
void StartLog(const std::string& file);
/// Throws when it can't be written. Without a name it stays closed.
std::ofstream OpenFile(const std::string& file);

/// Throws when the program has come without what a match needs.
SettingsContainer LoadSettings();

void Say(const std::string& line);
/// Who fights whom.
void TellStart(const StartData& data);
/// For people; and as JSON into the file, if it is open.
void TellResult(const ResultData& result, std::ofstream file = {});

/// Runs the main loop until the task has ended; throws what it throws.
template<class T>
T RunUntilEnd(Engine::Task<T> work, bool realTime = true) {
    static auto finish = [](Engine::Task<T>& work, std::optional<T>& result) -> Engine::Task<> {
        co_await work.Result().End();
        Engine::MainLoop().Stop();
        result = co_await work;
    };
    std::optional<T> result;
    Engine::Task<> finishing = finish(work, result);
    if (!finishing.Done()) Engine::MainLoop().Run(realTime);
    finishing.Result().ThrowIfFailed();
    return std::move(*result);
}

} // namespace Quarvel
