// A player before a canvas on which things are injected and initialised as those of a window are.
#pragma once

#include <gmock/gmock.h>

#include "client/elements/dependency_manager.h"
#include "client/view_components/states/state_component.h"
#include "tests/support/player.h"

class KitTest : public testing::Test, public Tests::Player {
protected:
    KitTest();
    ~KitTest() override;

    /// Objects, with commas between them, below a canvas that has a "Diary". That has the actions Note(text),
    /// NoteNumber(number) and Close.
    Engine::SceneObject& Show(const std::string& children);
    void Prepare(Engine::SceneObject& root);
    /// What the diary has heard since the last time, with spaces between.
    std::string Noted();
    bool IsIn(std::string_view path, const Quarvel::StateId& state) const;

    Quarvel::DependencyManager Services;
};
