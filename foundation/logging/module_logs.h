// Every module's own log: it names its categories with the values of an enum, or has a single one.
#pragma once

#include "foundation/contracts/plugin_types.h"
#include "foundation/logging/error_handler.h"
#include "foundation/logging/log_handler.h"

namespace Quarvel {

/// Without a type, a line goes to the enum's value 0.
template<class Category>
struct ModuleLog {
    // The empty braces mean value 0, whatever the enum calls it.
    static void Trace(std::string_view message, Category type = {}) {
        Log(message, LogPriority::Trace, type);
    }
    static void Info(std::string_view message, Category type = {}) { Log(message, LogPriority::Info, type); }
    static void Warning(std::string_view message, Category type = {}) {
        Log(message, LogPriority::Warning, type);
    }

    // The record is made here without a trace, so Create takes the current stack. Its code is 0,
    // which HandlerController reads as the reason Unknown.
    static void Error(std::string message, Category type = {}) {
        Error(ErrorHandler::Create(std::move(message)), type);
    }
    // The reason travels as the error's code: ReloadRequired becomes 1, and HandlerController
    // turns it back into the reason for the dialog. The category has no default here and must be
    // given.
    static void Error(std::string message, ErrorReason reason, Category type) {
        Error(ErrorHandler::Create(std::move(message), static_cast<int>(reason)), type);
    }
    // Errors go straight to ErrorHandler, past the switches of the log settings, so no setting for
    // a category silences them here.
    static void Error(const IError& error, Category type = {}) {
        ErrorHandler::HandleError(error, Engine::EnumText(type));
    }
    static void Error(const std::exception& exception, Category type = {}) {
        ErrorHandler::HandleError(exception, Engine::EnumText(type));
    }

private:
    // The value's text, not its number, is the category that LogHandler looks up. Whoever renames
    // a value must rename the category in the settings as well, or its lines fall back to the
    // default switches.
    static void Log(std::string_view message, LogPriority priority, Category type) {
        LogHandler::Log(message, priority, Engine::EnumText(type));
    }
};

// The values have gaps, so each is written out. A new one also belongs in the list of names below,
// from which its text comes.
enum class SharedLogType {
    Default = 0,
    Test = 1,
    SystemNetwork = 10105,
    SystemCache = 10112,
    NetworkUdpServer = 10113,
    NetworkUdpClient = 10114
};
ENUM_NAMES(SharedLogType, Default, Test, SystemNetwork, SystemCache, NetworkUdpServer, NetworkUdpClient);
using SharedHandlerUtility = ModuleLog<SharedLogType>;

/// By hundreds: backend connection, services, views and models, match and start-up.
enum class ClientLogType {
    // Lines without a type end up here; another value of 0 would share their category.
    Default = 0,
    TcpNetwork = 100,
    Auth = 101,
    CommandSender = 102,
    ContentService = 200,
    GuiService = 201,
    MatchService = 202,
    SceneService = 203,
    AnalyticService = 204,
    NotificationService = 207,
    TutorialService = 208,
    BindElementsService = 209,
    SocialService = 211,
    Views = 301,
    ViewModels = 302,
    SharedModels = 303,
    MatchConnection = 401,
    MatchPresentationProcessor = 402,
    LocalMetaServer = 403,
    Replay = 404,
    Initialize = 405
};
ENUM_NAMES(ClientLogType, Default, TcpNetwork, Auth, CommandSender, ContentService, GuiService, MatchService,
           SceneService, AnalyticService, NotificationService, TutorialService, BindElementsService,
           SocialService, Views, ViewModels, SharedModels, MatchConnection, MatchPresentationProcessor,
           LocalMetaServer, Replay, Initialize);
using ClientHandlerUtility = ModuleLog<ClientLogType>;

// There is no Default here: a line without a type is logged as Engine, the first value. Putting
// another value before it would move those lines to that category.
enum class TurnBasedEngineType { Engine, Client, Server, Emulate };
ENUM_NAMES(TurnBasedEngineType, Engine, Client, Server, Emulate);
using TurnBasedHandlerUtility = ModuleLog<TurnBasedEngineType>;

// The order matters only for the first value, which takes the lines without a type.
enum class ServerLogType { Default, GameLogicServer, SimpleAnalyticService };
ENUM_NAMES(ServerLogType, Default, GameLogicServer, SimpleAnalyticService);
using ServerHandlerUtility = ModuleLog<ServerLogType>;

using PluginHandlerUtility = ModuleLog<PluginType>;
using DummyPluginHandlerUtility = ModuleLog<ProviderType>;

// With a single category the type can be left out, except in an error with a reason.
enum class RealtimeLogType { Realtime };
ENUM_NAMES(RealtimeLogType, Realtime);
using RealtimeHandlerUtility = ModuleLog<RealtimeLogType>;

// Also a single category, with the value 0, so callers need not name it.
enum class InitializeLogType { InitSystem };
ENUM_NAMES(InitializeLogType, InitSystem);
using InitializeUtility = ModuleLog<InitializeLogType>;

} // namespace Quarvel
