// SDL hears when the keyboard's layouts are set up anew on X11, but not when the player switches between
// them.
#pragma once

union SDL_Event;

namespace Engine {

/// To be told of every event. `group` is the layout in use, as this has last seen it.
void NoticeLayoutSwitch(const SDL_Event& event, unsigned& group);

} // namespace Engine
