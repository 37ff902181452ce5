// All that cameras can see, whichever scene it stands in, and the shader values that hold for all of it.
#pragma once

#include "engine/rendering/shader_values.h"

namespace Engine {

class Camera;
class Collider;
class Projector;
class Renderer;
class Room;
class Sky;
class SortingGroup;
class SpriteMask;

/// The running components of a kind, in the order in which they were switched on.
template<class T>
class RunningComponents {
public:
    /// For OnEnable. Leaving takes no call.
    void Enter(T& component) {
        std::erase_if(_all, [&](const Entry& entry) { return entry.Address == &component; });
        _all.push_back({&component, &component});
    }
    std::vector<T*> All() {
        std::erase_if(_all,
                      [](const Entry& entry) { return !entry.Component || !entry.Address->IsRunning(); });
        std::vector<T*> all;
        all.reserve(_all.size());
        for (const Entry& entry : _all)
            all.push_back(entry.Address);
        return all;
    }

private:
    struct Entry {
        T* Address;
        Ref<T> Component;
    };
    std::vector<Entry> _all;
};

struct Stage {
    /// Every shader gets these; a material's own values hold over them.
    ShaderValues Globals;
    RunningComponents<Camera> Cameras;
    RunningComponents<Collider> Colliders;
    RunningComponents<Projector> Projectors;
    RunningComponents<Renderer> Renderers;
    RunningComponents<Room> Rooms;
    RunningComponents<Sky> Skies;
    RunningComponents<SortingGroup> SortingGroups;
    RunningComponents<SpriteMask> SpriteMasks;

    /// The middles of those whom effects may hide for a moment only.
    std::vector<glm::vec3> Figures;
};

/// There is one, as there is one loop of scenes.
Stage& MainStage();

} // namespace Engine
