// The graphics driver leaks a few kilobytes. The leak checker is told to pass over those, and no others.
#pragma once

namespace Engine {

/// Kept while the driver starts. Without the sanitizer it does nothing.
class DriverStart {
public:
    DriverStart();
    ~DriverStart();
};

} // namespace Engine
