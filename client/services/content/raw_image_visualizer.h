// Shows objects of the world within the interface. Each kind has a stage far from everything else, with a
// camera that draws into a texture; all images of a kind show that texture. The template is
// "RawImageVisualizer".
#pragma once

#include "engine/ui/image.h"

namespace Quarvel {

/// Which of the visualiser's cameras shows an object.
enum class RawVisualizeType { Common, Box, WeaponSkinReward, Common_1, Common_2 };
ENUM_NAMES(RawVisualizeType, Common, Box, WeaponSkinReward, Common_1, Common_2);

class RawImageVisualizer final : public Engine::SceneComponent {
public:
    void Init();
    /// These two do nothing for a kind that has no stage.
    void Set(Engine::Ui::RawImage& image, Engine::SceneObject& object, RawVisualizeType type);
    void Clear(Engine::Ui::RawImage& image, RawVisualizeType type);
    Engine::SceneObject& GetStateObject(RawVisualizeType type);

private:
    struct Shown {
        Engine::Ref<Engine::Ui::RawImage> Image;
        Engine::Ref<Engine::SceneObject> Object;
        int Layer = 0; ///< that the object had before
    };
    struct Data {
        RawVisualizeType Type{};
        Engine::Ref<Engine::SceneObject> Camera;
        Engine::Ref<Engine::SceneObject> Pivot;
        Engine::Ref<Engine::SceneObject> Container; ///< active only while something is shown
        Engine::Ref<Engine::SceneObject> State;
        FIELDS(Data, Type, Camera, Pivot, Container, State);

        void Refresh() const;

        Engine::Ref<Engine::SceneObject> Current;
        std::vector<Shown> Stack; ///< in the order in which the images were first shown
    };

    /// Of several with one kind the last. Null when there is none.
    Data* Find(RawVisualizeType type);

    std::vector<Data> _types;
    FIELDS(RawImageVisualizer, _types);
};

} // namespace Quarvel
