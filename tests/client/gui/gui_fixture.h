// The packaged window container, with four windows of the tests' own.
#pragma once

#include "client/gui/gui_service.h"
#include "foundation/settings/settings_container.h"
#include "tests/client/view_components/kit_fixture.h"

struct TrialModel : Quarvel::BaseWindowModel {
    void Show() override;
    bool FailsToShow = false;
};
struct ScreenA : TrialModel {};
struct ScreenB : TrialModel {};
struct DialogA : TrialModel {};
struct DialogB : TrialModel {};

class GuiTest : public KitTest, public Quarvel::IReloader {
protected:
    GuiTest();
    void Reload() override { Reloads++; }
    /// Throws the windows away and makes the service anew, as a reload does.
    void Restart();

    std::string CurrentScreen() const;
    int OrderOf(std::string_view path) const;

    Quarvel::ServicesSettings Settings = *Quarvel::SettingsContainer::Load().Services;
    Quarvel::GuiService* Gui = nullptr;
    int Reloads = 0;
};
