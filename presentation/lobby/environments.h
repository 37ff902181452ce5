// The windows that lie under all others: the lobby's own controls, and those of a match. Each answers Escape.
#pragma once

#include "client/gui/window_model.h"
#include "network/match/match_meta_provider.h"

namespace Quarvel {

class LobbyEnvironmentModel final : public BaseWindowModel {
public:
    /// Before it is shown; null when no match has just ended.
    void SetMatchResult(const ResultContainer* resultContainer);
    /// Leads into the match that has been found. Whoever shows the lobby sets it.
    std::function<void()> OnMatchFound;

    std::shared_ptr<const Quarvel::MatchResult> MatchResult;
    /// When the view has shown how the last match went, or that there was none.
    Engine::Signal<> MatchResultShown;
    const Engine::Observable<bool>& IsFreePlay() const;

    void StartTraining(int levelId) const;
    void Back() const;
    void SetInputActive(bool isActive) const;

    void Show() override;

private:
    void OnInject() override;
};

class MatchEnvironmentModel final : public BaseWindowModel {
public:
    /// Before it is shown. `showSettings` is for Escape while no window is open.
    void Init(ConnectType type, std::function<void()> showSettings);
    ConnectType Type = ConnectType::Local;

    void Show() override;
    void Dispose() override;

private:
    std::function<void()> _showSettings;
};

} // namespace Quarvel
