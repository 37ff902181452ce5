/*
 * Drives the client through its developer tools the way a person would, with clicks, keys and
 * typed text. Start() replaces any client that still runs; the waits then tell when login, lobby
 * or a reload is reached. Cheat() builds on the rest: it opens the window through Tool(), narrows
 * the list with Fill(), and sets each argument with Pick() or Fill() before it sends.
 */
#include "tests/app/devtools/developer.h"

#include "devtools/controls/combo_box.h"
#include "engine/input/simulated_input.h"
#include "engine/ui/text_field.h"
#include "tests/udp_socket.h"

using namespace Engine;
using namespace Quarvel;

void Developer::Start(const std::string& scene, const std::string& settings) {
    Quit();
    Client.emplace(ClientOptions{.DataFolder = Folder,
                                 .Settings = settings,
                                 .Scene = scene,
                                 .AdjustSettings = [this](SettingsContainer& changed) {
                                     // Comes before Adjust, so that a test's own changes have the
                                     // last word.
                                     changed.MatchShared->LocalPort = UdpSocket().Port;
                                     if (Adjust) Adjust(changed);
                                 }});
}

void Developer::LogIn(const std::string& key) {
    WaitFor("LoginPanel/" + key);
    Click("LoginPanel/" + key);
    WaitForLobby();
}

void Developer::WaitForLobby() {
    WaitForStart();
    WaitFor("PlayButton/Play");
}

void Developer::WaitForReload() {
    // Without this first wait the second would succeed at once, on the old client that hasn't
    // stopped yet.
    WaitUntil([&] { return !Client->IsStarted(); }, "the reload", 2);
    WaitUntil([&] { return Client->IsStarted(); }, "the next start");
}

void Developer::Tool(const std::string& name) {
    Simulate::Press(KeyCode::LeftControl);
    Frames(2);
    Click("DebugPanel/" + name);
    Simulate::Release(KeyCode::LeftControl);
    Frames(2);
}

void Developer::Pick(const std::string& list, const std::string& entry) {
    Click(list + "/Key");
    Frames(2);
    const auto labels = Find(list + "/Popup").FindAllInTree<Ui::Label>();
    // Options are addressed by number, so the place of the label gives the path: the third label
    // is Option[2].
    const std::string option = fmt::format(
        "{0}/Popup/Option[{1}]", list, std::ranges::find(labels, entry, &Ui::Label::Text) - labels.begin());
    // A click needs the option inside the visible part. Screen y grows upwards, so an option above
    // the upper edge scrolls one way and any other the opposite way. A hundred turns are the
    // limit.
    for (int turns = 0; turns < 100 && !BoxOf(list + "/Popup/View").Contains(BoxOf(option).Center()); turns++)
        Scroll(list + "/Popup/View", BoxOf(option).Center().y > BoxOf(list + "/Popup/View").Max.y ? 2 : -2);
    Wait(0.5); // or it would be a double click on the key
    Click(option);
}

void Developer::Fill(const std::string& field, const std::string& text) {
    Find<Ui::TextField>(field + "/Input").SetText("");
    Click(field + "/Input");
    Type(text);
    Hit(KeyCode::Return);
}

void Developer::Cheat(const std::string& tab, const std::string& line,
                      const std::vector<std::string>& values) {
    if (!TryFind("Cheats/Tabs")) Tool("ShowCheats");
    Click("Cheats/Tabs/" + tab);
    Frames(2);
    Fill("Cheats/Search", line);
    Frames(2);
    const std::string path = "Cheats/List/" + line;
    const auto& editors = Find(path + "/Args").Children();
    for (std::size_t i = 0; i < values.size(); i++) {
        // With {"", "abc"} the first editor keeps its value and the second gets the text.
        if (values[i].empty()) continue;
        const std::string editor = path + "/Args/" + editors.at(i)->Name;
        editors[i]->FindInTree<ComboBox>() ? Pick(editor, values[i]) : Fill(editor, values[i]);
    }
    Click(path + "/Send");
}
