// The one thing of the client that outlives a reload. It loads the boot scene and runs the init tasks; a
// reload throws away every service and scene, and does that again.
#pragma once

#include "app/startup/startup.h"

namespace Quarvel {

class ReloaderManager final : public IReloader {
public:
    /// Starts the client.
    explicit ReloaderManager(ClientOptions options);
    ~ReloaderManager() override;

    void Reload() override;
    /// Ends everything in order, with all saved.
    Engine::Task<> Quit();

    /// Fails when the client can't start and has no window to say so.
    const Engine::Signal<> Failure;
    /// Whether the first scene has been entered.
    bool IsStarted() const { return _isStarted; }
    /// Of the current run.
    DependencyManager& Services() const { return _run->Services; }

private:
    Engine::Task<> Start();
    Engine::Task<> Stop();
    Engine::Task<> Restart();

    ClientOptions _options;
    Engine::Preferences _preferences;
    std::shared_ptr<ExceptionCatcher> _errors;
    std::unique_ptr<Startup> _run;
    bool _isStarted = false;
    Engine::Task<> _starting, _reloading;
};

} // namespace Quarvel
