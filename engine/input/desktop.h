// What the game asks of the desktop around it: the clipboard, and the browser.
#pragma once

#include <functional>
#include <string>

#include "engine/core/event.h"

namespace Engine::Desktop {

/// Without a display the clipboard is the process's own.
std::string Clipboard();
void SetClipboard(const std::string& text);

/// Opens an http, https or mailto address, never through a shell. Anything else is refused with a warning.
bool OpenUrl(const std::string& url);
/// While this is kept, the addresses that pass go here and not to the browser.
[[nodiscard]] Subscription CatchUrls(std::function<void(const std::string& url)> catcher);

} // namespace Engine::Desktop
