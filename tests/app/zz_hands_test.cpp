// Scratch: never committed. Plays what stdin says.
#include <iostream>
#include <sstream>
#include "client/gui/tutorial_service.h"
#include "engine/input/simulated_input.h"
#include "engine/ui/interface.h"
#include "network/match/match_service.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "tests/app/lobby/in_lobby.h"
using namespace Engine;
using namespace Quarvel;
namespace zz {
// Turns a line of text into an action on the running client. The first word picks the action and
// the rest are its arguments. State that must outlive a line, the pad and the fingers' places, is
// kept in members.
class Driver : public RunningClient {
protected:
    MatchFacade& Match() const { return *Find<EnvironmentPivot>("Environment").Facade(); }
    // Goes through the player's heroes and returns the first whose object is active. It gives null
    // when none is, for instance while he is out, so a caller has to check or be sure that he
    // stands.
    const SceneObject* Body() const {
        for (int hero : Match().Helper.GetPlayerHeroes(Match().PlayerNetworkId()))
            if (const SceneObject& body = Match().CurrentTarget.GetTarget(hero)->Object(); body.IsActive()) return &body;
        return nullptr;
    }
    // Turns the player towards a point on the ground and returns how far away it still is, which
    // lets the walking loops turn and measure in one call. It needs a body. atan2 takes x before
    // z, so yaw 0 looks along +z: from (0, 0) to (3, 3) gives 45 degrees and a distance of about
    // 4.24.
    float Face(float x, float z) {
        glm::vec2 way(x - Body()->Position().x, z - Body()->Position().z);
        Match().InputProvider.ResetRotation(glm::degrees(std::atan2(way.x, way.y)));
        return glm::length(way);
    }
    void PrintBodies() { std::cout << "captured " << MainInput().IsPointerCaptured() << " device " << int(MainInput().LastDevice()) << std::endl; }
    // Empty until "pad" fills it and again after "nopad". The verbs that press, tilt or read the
    // pad use it unchecked, so "pad" has to come first.
    std::optional<Simulate::GamePad> pad;
    // Where each finger was last put by "down" or "move". "move" and "fling" start from here and
    // "up" lifts the finger here, so a drag can be spread over several lines. "at" and "walkfin"
    // use fingers 0 and 5 without noting them.
    std::map<int, glm::vec2> fingers;
    // Verbs that touch input mostly step a few frames before they return, so the client has taken
    // it in by the next line. "move" goes in ten steps of a frame each: from x 100 to 200 it
    // passes 110, 120 and so on, a drag and not a jump. The walking verbs turn anew each frame and
    // stop within 0.7 of the goal or after 1200 frames, so a blocked way can't hang the run.
    void Do(const std::string& line) {
        std::istringstream in(line);
        // Arguments that may hold spaces are read with getline after std::ws and take the rest of
        // the line; those read with >> end at the next space. If "key" gets no duration, the
        // stream is already at its end and s keeps its 0.05.
        std::string verb; in >> verb;
        // Adjust is set before Launch, so that the change to the settings is in place when the
        // client starts.
        if (verb == "launch") { int tut; in >> tut; Adjust = [tut](SettingsContainer& s) { s.Cheats->LastTutorialBlockToSkip = tut; }; Launch(); }
        else if (verb == "quit") Quit();
        else if (verb == "tap") { std::string p; std::getline(in >> std::ws, p); Tap(p); Frames(2); }
        else if (verb == "click") { std::string p; std::getline(in >> std::ws, p); Click(p); }
        else if (verb == "at") { glm::vec2 p; in >> p.x >> p.y; Simulate::FingerDown(0, p); Frames(3); Simulate::FingerUp(0, p); Frames(3); }
        else if (verb == "down") { int f; glm::vec2 p; in >> f >> p.x >> p.y; Simulate::FingerDown(f, fingers[f] = p); Frames(); }
        else if (verb == "move") { int f; glm::vec2 p; in >> f >> p.x >> p.y; glm::vec2 a = fingers[f]; for (int i = 1; i <= 10; i++) { Simulate::FingerMove(f, a + (p - a) * (i / 10.f)); Frames(); } fingers[f] = p; }
        else if (verb == "up") { int f; in >> f; Simulate::FingerUp(f, fingers[f]); Frames(3); }
        else if (verb == "wait") { double s; in >> s; Wait(s); }
        else if (verb == "for") { std::string p; std::getline(in >> std::ws, p); WaitFor(p); }
        else if (verb == "until") { std::string p; std::getline(in >> std::ws, p); WaitUntil([&] { return SeesText(p); }, p, 700); }
        else if (verb == "shot") { std::string p; in >> p; Picture("hands_" + p); }
        else if (verb == "texts") { for (auto& t : Texts()) std::cout << "| " << t << std::endl; }
        else if (verb == "type") { std::string p; std::getline(in >> std::ws, p); Type(p); }
        else if (verb == "key") { std::string p; in >> p; double s = 0.05; in >> s; Hold(KeyNamed(p), s); }
        else if (verb == "pad") { pad.emplace(); Frames(3); }
        else if (verb == "nopad") { pad.reset(); Frames(3); }
        else if (verb == "btn") { std::string p; in >> p; pad->Hold(KeyNamed(p)); Frames(3); pad->Hold(KeyNamed(p), false); Frames(3); }
        else if (verb == "tilt") { std::string s; glm::vec2 p; in >> s >> p.x >> p.y; pad->Tilt(s == "L" ? Stick::Left : Stick::Right, p); Frames(); }
        else if (verb == "face") { float x, z; in >> x >> z; std::cout << "far " << Face(x, z) << std::endl; Frames(); }
        else if (verb == "walk") { float x, z; in >> x >> z; for (int i = 0; i < 1200 && Face(x, z) > 0.7f; i++) Frames(); }
        else if (verb == "place") { if (Body()) { auto p = Body()->Position(); auto f = Body()->Rotation() * glm::vec3(0, 0, 1); std::cout << p.x << " " << p.z << " yaw " << glm::degrees(std::atan2(f.x, f.z)) << std::endl; } else std::cout << "nobody" << std::endl; }
        else if (verb == "hit") { glm::vec2 p; in >> p.x >> p.y; auto* o = Ui::MainInterface().ObjectAt(p); std::cout << (o ? o->Path() : "nothing") << std::endl; }
        else if (verb == "box") { std::string p; std::getline(in >> std::ws, p); auto b = BoxOf(p); std::cout << b.Min.x << " " << b.Min.y << " " << b.Max.x << " " << b.Max.y << std::endl; }
        else if (verb == "size") { glm::ivec2 p; in >> p.x >> p.y; Display().Resize(p); Frames(3); }
        else if (verb == "short") { int s; in >> s; ShortenMatches(s); }
        else if (verb == "errors") { for (auto& e : TakeErrors()) std::cout << "E " << e << std::endl; }
        else if (verb == "focus") { int f; in >> f; Simulate::Focus(f); Frames(3); }
        else if (verb == "unlock") { Get<Meta::ClientMetaFacade>().CommandsCheat().Playtest(); Frames(); }
        else if (verb == "days") { int d; in >> d; SkippedSeconds += d * 86400LL; Wait(1.1); }
        else if (verb == "hold") { std::string p; in >> p; Simulate::Press(KeyNamed(p)); Frames(3); }
        else if (verb == "chan") { std::string p; std::getline(in >> std::ws, p); std::cout << (TryFind(p) ? "there" : "not there") << std::endl; }
        else if (verb == "walkpad") { float x, z; in >> x >> z; pad->Tilt(Stick::Left, {0, 1}); int i = 0; for (; i < 1200 && Body() && Face(x, z) > 0.7f; i++) Frames(); pad->Tilt(Stick::Left, {0, 0}); Frames(3); std::cout << "steps " << i << std::endl; }
        else if (verb == "walkfin") { float x, z; in >> x >> z; Simulate::FingerDown(5, {150, 150}); Frames(2); Simulate::FingerMove(5, {150, 320}); int i = 0; for (; i < 1200 && Body() && Face(x, z) > 0.7f; i++) Frames(); Simulate::FingerUp(5, {150, 320}); Frames(3); std::cout << "steps " << i << std::endl; }
        else if (verb == "row") { std::string p; int n; double s; in >> p >> n >> s; for (int i = 0; i < n; i++) { Picture("hands_" + p + std::to_string(i)); Wait(s); } }
        else if (verb == "hp") { PrintBodies(); }
        else if (verb == "rumble") std::cout << pad->Rumble() << std::endl;
        else if (verb == "hold1") { std::string p; int h; in >> p >> h; pad->Hold(KeyNamed(p), h); Frames(3); }
        else if (verb == "fling") { int f; glm::vec2 p; in >> f >> p.x >> p.y; glm::vec2 a = fingers[f]; for (int i = 1; i <= 5; i++) { Simulate::FingerMove(f, a + (p - a) * (i / 5.f)); Frames(); } Simulate::FingerUp(f, p); Frames(2); }
        else if (verb == "mouse") { glm::vec2 p; in >> p.x >> p.y; Simulate::MoveMouse(p); Frames(2); }
        else if (verb == "train") { int l; in >> l; Get<MatchService>().StartTrainingMatch(l); }
        else if (verb == "sleep") { double s; in >> s; MainLoop().Step(s); }
        else std::cout << "? " << line << std::endl;
    }
    // Finds a key by its printed name, which has to match exactly, case included. An unknown name
    // throws, and Plays answers that line with the message instead of pressing nothing.
    static KeyCode KeyNamed(const std::string& name) {
        for (int i = 0; i < int(KeyCode::Count); i++) if (EnumText(KeyCode(i)) == name) return KeyCode(i);
        throw std::runtime_error("no key " + name);
    }
};
// Reads until "end" or until the input runs out. Empty lines are skipped without an answer.
TEST_F(Driver, Plays) {
    Display();
    for (std::string line; std::getline(std::cin, line);) {
        if (line.empty()) continue;
        if (line == "end") break;
        // "@ " comes after the action is done, so whoever feeds the lines can wait for it before
        // sending the next. An exception gives "! " with its text and the loop goes on. An unknown
        // verb doesn't throw: it prints "? " and then "@ " as well. std::endl flushes, so answers
        // don't linger in a buffer when the output is a pipe.
        try { Do(line); std::cout << "@ " << line << std::endl; }
        catch (const std::exception& e) { std::cout << "! " << line << ": " << e.what() << std::endl; }
    }
}
} // namespace zz
