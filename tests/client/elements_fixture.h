// A player, and a container from which whatever a test makes is injected.
#pragma once

#include <gmock/gmock.h>

#include "client/elements/base_element.h"
#include "client/services/locale/localization_service.h"
#include "engine/audio/mixer.h"
#include "tests/support/player.h"

namespace Tests {

class ElementsFixture : public testing::Test {
protected:
    ElementsFixture() { Services.AddInjectObject<Quarvel::ILocalizationService>(Texts); }

    /// On a canvas, injected, and with its widgets initialised.
    Engine::SceneObject& Make(std::string_view json) {
        Engine::SceneObject& object = Player.Make(json, &Canvas);
        Services.SetInjectSceneObject(object);
        Quarvel::BaseWidgetUtility::InitWidgets(object);
        return object;
    }
    template<class T>
    T& Make(std::string_view json) {
        return *Engine::Ref<T>(Make(json).Find<T>());
    }

    /// Every key is its own text, in square brackets.
    struct : Quarvel::ILocalizationService {
        std::string Get(const std::string& key) const override { return "[" + key + "]"; }
        std::string Get(Quarvel::ContentId id, bool) const override { return id.ToString(); }
    } Texts;
    std::vector<std::string> Sounds;
    Engine::Subscription Listening = Engine::MainMixer().Started.Subscribe(
        [this](const Engine::SoundEvent& sound) { Sounds.push_back(sound.Name()); });
    Quarvel::DependencyManager Services;
    Tests::Player Player;
    Engine::SceneObject& Canvas = Player.Make(R"({"Name": "Canvas", "Canvas": {}})");
};

} // namespace Tests
