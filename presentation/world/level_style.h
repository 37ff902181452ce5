// How the blocks of a level look, as its mood in content/Looks/Moods says.
#pragma once

#include <map>

#include "engine/rendering/models/model.h"
#include "presentation/world/level_blocks.h"

namespace Quarvel {

/// How a block that can sink moves all the time.
struct BlockMotion {
    float Turn = 0; ///< degrees a second, about its middle
    float Rise = 0; ///< metres up and down
    float Rock = 0; ///< degrees by which its front rises before it
    float Time = 4; ///< seconds for up and down
    FIELDS(BlockMotion, Turn, Rise, Rock, Time);
};

/// What the tiles of a floor are like up close.
struct TileRelief {
    float Side = 2;          ///< of a tile, in metres
    bool IsDiagonal = false; ///< they stand on their corners
    float Depth = 0;         ///< of the seams, up to 1
    float Tones = 0;         ///< how much they differ
    FIELDS(TileRelief, Side, IsDiagonal, Depth, Tones);
};

/// A part of the floors whose tiles have a colour of their own.
struct FloorArea {
    glm::vec2 From{0}, To{0}; ///< x and z
    std::string Color;
    float Above = -1; ///< lower floors there aren't part of it
    FIELDS(FloorArea, From, To, Color, Above);
};

/// A pool of light on the floors, or what comes through a window.
struct FloorLamp {
    glm::vec2 Place{0}; ///< x and z
    glm::vec2 Size{0};  ///< of a window's pane, whose edge is as soft as the light reaches
    float Turn = 0;     ///< of the pane, in degrees
    float Reach = 0;
    glm::vec3 Light{0.2f, 0.02f, -0.16f}; ///< how much of each colour it adds to its middle, as a share
    FIELDS(FloorLamp, Place, Size, Turn, Reach, Light);
};

/// How the blocks of a level look.
struct LevelStyle {
    /// The folder of the small parts: Post, StoneCap, Bunting, Panel, Trim, Lamps, Pennant and Flowers.
    std::string Kit = "Models/Park";
    float PanelsAbove = 1.2f; ///< metres of height up to which a wall is plain
    int PanelEvery = 2;       ///< along borders; with 1 no place between is plain
    /// What stands in place of a block, by how its name begins; of several the longest.
    std::map<std::string, Engine::Ref<Engine::Model>> Looks;
    std::map<std::string, BlockMotion> Motions; ///< by how names begin, too
    /// What is painted on platforms, around their middle and along them; by how names begin, too.
    std::map<std::string, Engine::Ref<Engine::Model>> Rugs;
    /// Places in the world. Each opens with the nearest block, as nothing of the scenery does.
    std::vector<Engine::ModelShape> Fixtures;
    TileRelief GroundTiles, DeckTiles;
    Engine::Ref<Engine::Model> Runner; ///< a piece of what lies on ramps; all slopes have lines without
    std::vector<FloorArea> Areas;
    std::vector<FloorLamp> Lamplight;
    bool LightsWalls = false; ///< lamplight falls on walls, too, and on heroes from its side
    /// A PNG file with all of the ground, north above, whose colours are multiplied with it. Grey (#808080)
    /// leaves it as it is. Where that is clear, a grainy floor has the grain of sand.
    std::string GroundPicture;
    std::string DeckPicture; ///< the same for platforms
    /// For all. "cap" is that of the half, or "rim" on what is walked on, if there is one; "border", with
    /// "borderFoot", may be there in place of "wall"; "borderCap" in place of a border's "cap".
    /// With "stepEdge" steps have tops between walls that brighten to that colour at their edge, and with
    /// "edge" platforms have stones of that one wherever they end, with a "seam" around each if there is one.
    /// With "slopePanel" ramps have panels at their sides, and with "piping" lines along their rails.
    Engine::Palette Colors;
    std::map<std::string, float> Finishes; ///< what all that has one of these colours is made of, see Model
    FIELDS(LevelStyle, Kit, PanelsAbove, PanelEvery, Looks, Motions, Rugs, Fixtures, GroundTiles, DeckTiles,
           Runner, Areas, Lamplight, LightsWalls, GroundPicture, DeckPicture, Colors, Finishes);

    /// Null if its own shape is dressed.
    Engine::Model* LookOf(const LevelBlock& block) const;
    BlockMotion MotionOf(const LevelBlock& block) const;
    Engine::Model* RugOn(const LevelBlock& block) const;
    /// Null where tiles have their usual colours.
    const FloorArea* AreaAt(const glm::vec3& place) const;
    /// How large it is to the eye.
    LevelBlock Seen(const LevelBlock& block) const;
};

} // namespace Quarvel
