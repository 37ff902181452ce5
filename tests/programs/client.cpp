// The whole client with the settings "Online", in real time, played by whoever writes to its input.
//
//     tests_programs_client FOLDER PORT
//
// Each line is an order, and is answered with "done WHAT" or "done FAILED: WHY".
#include <unistd.h>

#include <fmt/ranges.h>

#include "app/program.h"
#include "engine/core/log.h"
#include "network/backend/command_sender.h"
#include "tests/support/client_player.h"
#include "tests/support/meta_account.h"
#include "tests/support/process.h"

namespace {

using namespace Quarvel;

class Puppet : public Tests::ClientPlayer {
public:
    // All settings have to be in place before Launch, which starts the client with them. The port
    // is captured by value, because Adjust outlives this constructor's arguments.
    Puppet(const std::filesystem::path& folder, int port) : ClientPlayer(folder) {
        IsInRealTime = true;
        SettingsName = "Online";
        Adjust = [port](SettingsContainer& settings) {
            settings.Meta->Port = port;
            settings.Cheats->EnableCheats = true;
            settings.Cheats->LastTutorialBlockToSkip = 1;
        };
        Launch();
    }

    // The first four orders answer with a value at once. The others act, wait for what they name
    // and return an empty text; so does an unknown verb. Whatever fails comes out as an exception,
    // which main turns into an answer.
    std::string Obey(const std::string& verb, const std::string& rest) {
        if (verb == "id") return Account().State().TechnicalState.Id;
        if (verb == "amount") return std::to_string(Amount(rest));
        if (verb == "errors") return fmt::format("{0}", fmt::join(TakeErrors(), " | "));
        if (verb == "document") return SettledDocument();

        if (verb == "wait" || verb == "click") WaitFor(rest);
        if (verb == "click") ClickAtRest(rest);
        if (verb == "type") Type(rest);
        if (verb == "read") WaitForText(rest);
        if (verb == "friends") EnterRoom(RoomType::Friends);
        if (verb == "leave-result") LeaveResult();
        if (verb == "escape") Hit(Engine::KeyCode::Escape);
        if (verb == "picture") Picture(rest);
        if (verb == "earn")
            Account().CommandsCheat().AddCurrency(Tests::Id("Currency.Coins"), std::stoi(rest));
        if (verb == "offline") WaitUntil([&] { return !IsSignedIn(); }, "the loss of the backend");
        // The client may have to start anew after a loss, so being signed in is not enough.
        if (verb == "online")
            WaitUntil([&] { return Client->IsStarted() && IsSignedIn(); }, "the backend", 300);
        if (verb == "playing") WaitUntil([&] { return IsInMatch(); }, "the match", 120);
        // Waits for the account to count a match, so it is met at once if an earlier match is
        // already counted.
        if (verb == "result") WaitUntil([&] { return Amount("Counter.Matches") > 0; }, "the result", 300);
        return "";
    }

private:
    /// In real time a moving control could be gone between the press and the release.
    void ClickAtRest(const std::string& path) {
        Wait(0.6);
        // The control could have gone or been replaced during the pause, so it is waited for once
        // more.
        WaitFor(path);
        Click(path);
    }
    Meta::ClientMetaFacade& Account() const { return Get<Meta::ClientMetaFacade>(); }
    bool IsSignedIn() const {
        return Get<TcpNetworkProvider>().CurrentState().Peek() == NetworkState::Authed;
    }
    std::string SettledDocument() {
        // Waits until no commands are being synchronised, so that the document is not read between
        // a command and its answer.
        WaitUntil([&] { return IsSignedIn() && !Get<CommandSender>().IsProcessSync().Peek(); }, "the answer");
        return Account().State().ToJson();
    }
};

} // namespace

int main(int, char** words) {
    Engine::Log::SetTerminal(false);
    Puppet puppet(words[1], std::stoi(words[2]));
    // A frame runs after every pass, also after one without an order, so the client lives on while
    // nobody writes.
    for (Tests::LineReader orders(STDIN_FILENO); !orders.IsClosed(); puppet.Frames()) {
        std::optional<std::string> line = orders.Next();
        if (!line) continue;
        // "amount Currency.Coins" splits at 6 into "amount" and "Currency.Coins". For "id" there
        // is no space: end becomes 2, the size, and the rest starts there and is empty.
        std::size_t end = std::min(line->find(' '), line->size());
        std::string answer;
        try {
            answer = puppet.Obey(line->substr(0, end), line->substr(std::min(end + 1, line->size())));
        } catch (const std::exception& failure) {
            answer = fmt::format("FAILED: {0}; errors: {1}", failure.what(), puppet.Obey("errors", ""));
        }
        // Errors and documents can have several lines, but whoever reads the answers expects one
        // line for each order.
        std::ranges::replace(answer, '\n', ' ');
        Say("done " + answer);
    }
}
