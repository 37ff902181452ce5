// The whole client with the developers' settings, and a developer before it.
#pragma once

#include "meta/logic/client_meta_facade.h"
#include "tests/app/running_client.h"

class Developer : public RunningClient {
protected:
    /// As `--settings Development` does, or with other words; in a level, if one is named.
    void Start(const std::string& scene = {}, const std::string& settings = "Development");
    /// Through the login panel as it stands, into the lobby.
    void LogIn(const std::string& key = "Dev/Continue");
    void WaitForLobby();
    /// For one that has been asked for, and has no login panel.
    void WaitForReload();
    /// Clicks a key of the debug panel, with the key held that frees the pointer in a match.
    void Tool(const std::string& name);
    void Pick(const std::string& list, const std::string& entry);
    /// Finds the line in its tab, fills its editors from left to right, and sends it. An empty value leaves
    /// the editor as it is.
    void Cheat(const std::string& tab, const std::string& line, const std::vector<std::string>& values = {});

    Quarvel::Meta::ClientMetaFacade& Account() const { return Get<Quarvel::Meta::ClientMetaFacade>(); }

private:
    void Fill(const std::string& field, const std::string& text);
};
