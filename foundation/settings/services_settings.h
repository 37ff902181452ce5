// Settings of the client's services: windows, texts, input, sound, social.
#pragma once

#include "engine/scenes/scene_object.h"
#include "foundation/settings/authored.h"

namespace Quarvel {

enum class ScreenType { Window, World };
ENUM_NAMES(ScreenType, Window, World);

/// When a window is made, and whether it is kept.
enum class GuiCacheType { None, Preload, Lazy };
ENUM_NAMES(GuiCacheType, None, Preload, Lazy);

struct ServicesSettings : Authored {
    struct ViewModelSettings : Authored {
        std::string StringType;                                       // the view model's class
        Quarvel::ScreenType ScreenType = Quarvel::ScreenType::Window; // nobody reads this and the next two
        GuiCacheType ViewModelCacheType = GuiCacheType::None;
        GuiCacheType ViewCacheType = GuiCacheType::None;
        bool IsSingle = false;
        FIELDS(ViewModelSettings, StringType, ScreenType, ViewModelCacheType, ViewCacheType, IsSingle);
    };

    int LoginTimeout = 1000; // milliseconds
    bool IsTechEn = false;

    bool IsMouseInput = false;
    float TouchSensitivity = 15;
    float MouseSensitivity = 15;
    float LongTouchTime = 0.5f; // seconds
    float MotionScreenBoard = 0.5f;
    float SwipeThreshold = 0.1f;
    float PixelSensitivity = 3;

    float AudioVolumeFactor = 0;
    std::vector<ViewModelSettings> ViewModels;
    Engine::Ref<Engine::SceneObject> CacheContainer; // nobody reads it
    Engine::Ref<Engine::SceneObject> WindowContainer;
    Engine::Ref<Engine::SceneObject> TutorialViewPrefab;
    int TitleLocaleType = 0; // of notifications
    int TextLocaleType = 0;
    std::string LobbySceneName;
    int UserCacheTime = 900;    // seconds
    float InviteDeltaTime = 20; // seconds that an invite waits for its answer

    FIELDS(ServicesSettings, LoginTimeout, IsTechEn, IsMouseInput,
           FIELD_AS(TouchSensitivity, "_lookStickSensitivity"),
           FIELD_AS(MouseSensitivity, "_lookMouseSensitivity"), LongTouchTime, MotionScreenBoard,
           SwipeThreshold, PixelSensitivity, AudioVolumeFactor, CacheContainer, WindowContainer,
           TutorialViewPrefab, FIELD_AS(ViewModels, "_viewModelSettings"), TitleLocaleType, TextLocaleType,
           LobbySceneName, UserCacheTime, InviteDeltaTime);
};

} // namespace Quarvel
