// What the tests of plug-ins share: settings to fill in, and the factory that is built of them.
#pragma once

#include <gmock/gmock.h>

#include "engine/preferences/preferences.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "foundation/plugins/provider_factory.h"
#include "tests/log_lines.h"
#include "tests/support/http_server.h"
#include "tests/support/temp_folder.h"

namespace Quarvel {

struct PluginsTest : testing::Test {
    void Use(ProviderType kind, std::vector<PluginType> plugins, bool isDummy = false) {
        Settings.Providers.emplace_back().Provider = kind;
        for (PluginType plugin : plugins)
            Settings.Providers.back().Plugins.push_back({{}, plugin, {}, isDummy});
    }
    void Build() {
        Factory.reset();
        Building = Factory.emplace(Settings, Host).Build();
    }
    template<class T>
    T& Only(PluginType plugin, bool isDummy = false) {
        Use(T::Kind, {plugin}, isDummy);
        Build();
        return Factory->CreateSingle<T>();
    }
    /// The network gets its frames after each quarter of a second, while the clock stands still.
    static void Pass(double seconds) {
        for (; seconds > 0; seconds -= 0.25) {
            Engine::MainLoop().Step(0.25);
            int frames = 0;
            Tests::HttpServer::RunUntil([&] { return ++frames > 6; });
        }
    }
    bool IsLogged(const std::string& part) const {
        return testing::Value(Log.Texts, testing::Contains(testing::HasSubstr(part)));
    }

    LogLines Log;
    Tests::TempFolder Folder;
    Engine::Preferences Preferences{Folder.Path / "preferences"};
    PluginSettings Settings;
    PluginHost Host{
        .IsEditor = true, .Version = "1.2", .DataFolder = Folder.Path, .Preferences = &Preferences};
    std::optional<ProviderFactory> Factory;
    Engine::Task<> Building;
};

} // namespace Quarvel
