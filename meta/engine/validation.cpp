/*
 * Renders the server's verdict as text, and compares the client's list of changes with the
 * server's up to the point where they agree again.
 */
#include "meta/engine/validation.h"

#include <fmt/format.h>

namespace Quarvel::Meta {

std::string ServerValidateResult::ToString() const {
    std::string text = fmt::format("Server logic result:\nValid : {0}\nChanges :\n{1}",
                                   Valid ? "True" : "False", fmt::join(ToStrings(Changes), "\n"));
    if (Error)
        text += fmt::format("\nError:\n\tMessage : {0}\n\tCommand : {1}\n\tDescriptions:\n\t\t{2}{3}",
                            Error->Message, Error->IndexCommand,
                            fmt::join(ToStrings(Error->Description), "\n\t\t"), Error->Log);
    return text;
}

// Takes the common start, then each side's own lines, then the first later client line that the
// rest of the server's also has. Client A B C D and server A X C D part at B and X and meet at C,
// which ToString prints as A, +B, -X, C; D is not listed.
ErrorChangesResult::ErrorChangesResult(std::span<const std::string> client,
                                       std::span<const std::string> server) {
    auto [clientParts, serverParts] = std::ranges::mismatch(client, server);
    auto clientMeets = std::find_first_of(clientParts, client.end(), serverParts, server.end());
    bool meet = clientMeets != client.end();
    // Without a meeting line both ends are reached, so all that is left on either side is listed.
    auto serverMeets = meet ? std::find(serverParts, server.end(), *clientMeets) : server.end();

    // Lines before the parting are shared and marked as the result; the later ones are the
    // client's alone.
    for (auto line = client.begin(); line != clientMeets; ++line)
        Changes.push_back({.Client = *line, .Result = line < clientParts});
    for (auto line = serverParts; line != serverMeets; ++line)
        Changes.push_back({.Server = *line});
    if (meet) Changes.push_back({.Client = *clientMeets, .Result = true});
}

std::string ErrorChangesResult::ToString() const {
    std::vector<std::string> lines;
    for (const Change& change : Changes)
        lines.push_back(change.Result            ? change.Client
                        : !change.Client.empty() ? "+" + change.Client
                        : !change.Server.empty() ? "-" + change.Server
                                                 : "");
    return fmt::format("ErrorChangesResult : client error changes: +, server error changes: -\n{}",
                       fmt::join(lines, "\n"));
}

} // namespace Quarvel::Meta
