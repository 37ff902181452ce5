/*
 * Reaches the clipboard and the browser through SDL, with substitutes inside the process: a string
 * while SDL's video isn't running, and a catcher that takes accepted addresses in the browser's
 * place.
 */
#include "engine/input/desktop.h"

#include <algorithm>

#include <SDL.h>

#include "engine/core/log.h"

namespace Engine::Desktop {
namespace {

using Catcher = std::function<void(const std::string&)>;

std::string ownClipboard;
std::weak_ptr<Catcher> urlCatcher;

bool IsHarmless(const std::string& url) {
    auto startsWith = [&](std::string_view scheme) {
        return url.size() > scheme.size() && SDL_strncasecmp(url.c_str(), scheme.data(), scheme.size()) == 0;
    };
    return (startsWith("http://") || startsWith("https://") || startsWith("mailto:")) &&
           std::ranges::none_of(url, [](unsigned char letter) { return letter < ' '; });
}

} // namespace

std::string Clipboard() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return ownClipboard;
    std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), &SDL_free);
    return text ? text.get() : "";
}

void SetClipboard(const std::string& text) {
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetClipboardText(text.c_str());
    else
        ownClipboard = text;
}

bool OpenUrl(const std::string& url) {
    if (!IsHarmless(url)) {
        Log::Warning("The address \"{}\" is not opened: only http, https and mailto are", url);
        return false;
    }
    // The lock keeps the catcher alive through its call, even if it lets go of its own
    // subscription.
    if (auto catcher = urlCatcher.lock()) {
        (*catcher)(url);
        return true;
    }
    if (SDL_OpenURL(url.c_str()) == 0) return true;
    Log::Warning("The address \"{}\" can't be opened: {}", url, SDL_GetError());
    return false;
}

Subscription CatchUrls(Catcher catcher) {
    auto kept = std::make_shared<Catcher>(std::move(catcher));
    // Only a weak pointer is stored, so dropping the subscription ends the catching. A later
    // catcher replaces an earlier one, which doesn't come back.
    urlCatcher = kept;
    return kept;
}

} // namespace Engine::Desktop
