"""What the upper body does while the legs go on: it aims, is hit, and uses abilities."""
import math

from .bones import SIDES
from .rotations import from_angles, pointed, then, to_angles, turn, turned, undone
from .poses import AT_EASE, arm, arms, through, wave


def aim(up):
    """The weapon beside his cheek, turned up by so many degrees, and both elbows out, so that arms and weapon show from
    behind. He breathes, but the weapon keeps its direction."""
    def motion(share):
        breath, late = wave(share), wave(share - 0.15)
        pose = {"Rise": (0, 0.014 * breath), "Chest": (-up * 0.4, 16, 1.6 * late), "Neck": (-up * 0.3 + 2 * late, -16)}
        for side, upper, lower in (("Right", (0.85, -0.5, 0), (-0.25, 0.2, 0.9)),
                                   ("Left", (-0.85, -0.5 + 0.05 * breath, 0.25), (0.6, 0.1, 0.75))):
            raised = from_angles(-up * 0.6)
            shoulder = pointed(*turned(raised, upper))
            elbow = pointed(*turned(undone(from_angles(*shoulder)), turned(raised, lower)))
            pose |= {"Shoulder" + side: shoulder, "Elbow" + side: elbow}
        # Turned about itself, so that a shield there faces ahead
        pose["ElbowLeft"] = to_angles(then(from_angles(*pose["ElbowLeft"]), turn((0, 1, 0), -80)))
        held = then(*(from_angles(*pose[bone]) for bone in ("Chest", "ShoulderRight", "ElbowRight")))
        return pose | {"HandRight": to_angles(then(undone(held), from_angles(-90 - up)))}

    return motion


def aim_aside(degrees):
    return {"Spine": (0, 0.4 * degrees), "Chest": (0, 0.6 * degrees)}


# ---- what is added to the pose below


def jolt(pose, peak):
    """He swings back a little beyond where he was."""
    beyond = {bone: tuple(-0.15 * angle for angle in angles) for bone, angles in pose.items() if bone != "At"}
    return through((0, {}), (peak, pose), (0.5 + peak / 2, beyond), (1, {}))


shoot = through((0, {}), (0.18, {"Chest": (-13, 18), "Neck": (9, -14), "ShoulderRight": (20,), "HandRight": (-34,), "ShoulderLeft": (-10, 0, -16)}),
                (1, {}))
# Only the views play it, and they move his back by themselves: by the weight of the blow, and away from it.
flinch = jolt({"Head": (-6, 0, 8), "ShoulderLeft": (0, 0, -25), "ShoulderRight": (0, 0, 15)}, 0.2)
land = jolt({"At": (0, 0.72, 0), "Spine": (16,), "Neck": (-8,), **arms(0, 22, 0),
             **{bone + side: (pitch,) for side in SIDES for bone, pitch in (("Thigh", -43), ("Shin", 86), ("Foot", -43))}},
            0.25)

stop = jolt({"At": (0, 0.88, 0), "Spine": (-22, 8), "Neck": (14, -8),
             **{bone + side: (pitch,) for side in SIDES for bone, pitch in (("Thigh", -24), ("Shin", 48), ("Foot", -24))}},
            0.25)


def tremble(share):
    return {"Chest": (1.2 * wave(share, 2), 1.2 * wave(share)), "ElbowRight": (2.5 * wave(share, 2),)}


# ---- what the upper body does in place of it


def action(*keys):
    return through((0, AT_EASE), *((share, AT_EASE | pose) for share, pose in keys), (1, AT_EASE))


STRUCK = {"Chest": (30, -26), "Neck": (-18, 18), **arm("Right", -70, 0, -8, 42, 10), **arm("Left", 30, 25, -50)}
WOUND_UP = {"Chest": (-16, 32), "Neck": (8, -26), **arm("Right", -150, 10, -45), **arm("Left", -55, 15, -40)}

# The match lands its blow after a third of it.
swing = action((0.17, WOUND_UP), (0.36, STRUCK), (0.7, STRUCK))


# Each hero's two abilities, no two of the same shape: an arm, or both, goes up, ahead, down or out. His hips go along: as he
# gathers himself, and as he does it, their turn (forward, to the right, over to the left) and their shift; and how much further
# apart his feet are, and the left one ahead.
def casting(gathered, done, hips):
    wind_up, strike, apart = hips
    settling = {bone: tuple(0.6 * angle for angle in angles) for bone, angles in done.items()}
    return action((0.22, gathered), (0.4, done), (0.5, done), (0.74, settling)), {
        name: {"Turn": turn_by, "Shift": shift, "Feet": apart} for name, (turn_by, shift) in (("WindUp", wind_up), ("Strike", strike))}


LOB = casting({"Chest": (-10, -34), "Neck": (6, 28), **arm("Left", -165, 20, -60)},
              {"Chest": (14, 30), "Neck": (-8, -24), **arm("Left", -70, 5, -5)},
              (((-14, -32, 16), (-0.1, -0.16, -0.14)), ((24, 36, -12), (0.08, -0.12, 0.22)), (0.1, -0.3)))
# A new magazine: he slaps it in from below, and shows the barrel to the sky.
RELOAD = casting({"Chest": (22, 20), "Neck": (8, -12), **arm("Left", 34, 30, -40), **arm("Right", -48, 6, -80, 0, 20)},
                 {"Chest": (-14, -22, 5), "Neck": (4, 16), **arm("Left", -78, 4, -88, 0, 36), **arm("Right", -62, 40, -104, -20)},
                 (((24, 18, 0), (0, -0.2, 0.02)), ((-20, -16, 6), (0, -0.02, -0.06)), (0.1, 0.1)))
# An uppercut
UPPERCUT = casting({"Chest": (16, -34, -8), "Neck": (-8, 26), **arm("Left", 44, 22, -80), **arm("Right", -130, 60, -30)},
                   {"Chest": (-14, 28, 12), "Neck": (-2, -22), **arm("Left", -164, 14, -14), **arm("Right", 34, 50, -50)},
                   (((26, -34, -10), (0, -0.3, -0.05)), ((-18, 30, 10), (0.05, 0.05, 0.1)), (0.2, 0.2)))
# He rams his hammer into the floor.
RAM = casting({"Chest": (-18,), "Neck": (8,), **arm("Right", -148, 26, -50, 0, 10), **arm("Left", -140, 26, -60, 0, 10)},
              {"Chest": (10,), "Neck": (-14,), **arm("Right", -62, 12, -20, -36, 20), **arm("Left", -50, 10, -40, 0, 30)},
              (((-17, 0, 0), (0, 0.04, -0.08)), ((27, 0, 0), (0, -0.3, 0.12)), (0.3, 0.1)))
# From the hip, with the back of the hand
BACKHAND = casting({"Chest": (8, 44, 6), "Neck": (-4, -34), **arm("Left", -66, -10, -96, 0, 50), **arm("Right", 34, 40, -40)},
                   {"Chest": (4, -34, -8), "Neck": (-4, 28), **arm("Left", -30, 98, -4), **arm("Right", -30, 20, -90)},
                   (((-15, 40, 14), (0.12, -0.2, -0.08)), ((24, -36, -14), (-0.14, -0.16, 0.12)), (0.2, 0.2)))
# She holds it up to the sun.
OFFER = casting({"Chest": (24,), "Neck": (10,), **arms(-34, -6, -110, 0, 30)},
                {"Chest": (-12, 0, 5), "Neck": (-12, 0, 5), **arm("Left", -152, 16, -8), **arm("Right", -30, 108, -20)},
                (((26, 0, 0), (0, -0.26, 0)), ((-17, 0, 6), (0, 0.05, 0.02)), (0, 0)))
# From far behind her and low over the ground
SOW = casting({"Chest": (14, -40, -8), "Neck": (-10, 32), **arm("Left", 66, 26, -6), **arm("Right", -40, 40, -70)},
              {"Chest": (22, 34, 8), "Neck": (-20, -26), **arm("Left", -64, 34, 0), **arm("Right", 46, 44, -20)},
              (((-15, -40, -10), (-0.05, -0.2, -0.2)), ((34, 34, 10), (0.05, -0.32, 0.26)), (0.1, -0.35)))
SHOVE = casting({"Chest": (-8, -16, 5), "Neck": (0, 14), **arm("Left", 30, 26, -122), **arm("Right", 12, 34, -105)},
                {"Chest": (16, 14, -5), "Neck": (-12, -12), **arm("Left", -98, 56, -4), **arm("Right", -62, 66, -30)},
                (((-20, -20, 8), (0, -0.26, -0.16)), ((26, 16, -6), (0, -0.12, 0.24)), (0.2, 0.3)))
# A star: all of her rays at once
BURST = casting({"Chest": (30, 10), "Neck": (16, -6), **arms(-66, -12, -125, 0, 40)},
                {"Chest": (-16, 0, -4), "Neck": (-2,), **arm("Left", 4, 112, 0), **arm("Right", 4, 96, 0)},
                (((32, 10, 0), (0, -0.32, 0)), ((-17, 0, 0), (0, 0.05, 0)), (0.3, 0)))
# A hand scoops the air up from the floor, and she turns with it.
SCOOP = casting({"Chest": (26, 38, 10), "Neck": (-10, -28), **arm("Left", -34, 4, -10, 0, 20), **arm("Right", 30, 50, -30)},
                {"Chest": (-10, -38, -10), "Neck": (-4, 30), **arm("Left", -60, 142, -10), **arm("Right", -20, 36, -70)},
                (((26, 46, 12), (0.08, -0.28, 0.04)), ((-17, -46, -12), (-0.08, 0.03, 0)), (0.1, 0.1)))
# Like a sack, with both arms from beside his hip
HEAVE = casting({"Chest": (18, 42, 8), "Neck": (-10, -32), **arm("Left", -40, -14, -30, 0, 40), **arm("Right", 36, 30, -50)},
                {"Chest": (-8, -16, -4), "Neck": (0, 12), **arm("Left", -112, 22, -12), **arm("Right", -104, 26, -24)},
                (((26, 44, 10), (0.1, -0.3, -0.02)), ((-18, -14, -4), (0, 0.02, 0.14)), (0.3, 0.1)))
# A fencer, whose other arm is high behind him
LUNGE = casting({"Chest": (-6, 36), "Neck": (0, -30), **arm("Left", -50, 10, -120), **arm("Right", -30, 50, -80)},
                {"Chest": (10, 52, 4), "Neck": (-8, -44), **arm("Left", -92, 44, 0), **arm("Right", 20, 118, -50)},
                (((-16, 20, 0), (0, -0.2, -0.2)), ((22, 30, 0), (0, -0.3, 0.4)), (0, 0.6)))
# Wide open, and then all sleeves
SHROUD = casting({"Chest": (-16, -20), "Neck": (0, 16), **arms(0, 108, -10)},
                 {"Chest": (24, 26), "Neck": (10, -10), **arm("Left", -104, -22, -84, 0, 30), **arm("Right", -88, -18, -90, 0, 30)},
                 (((-17, -30, 0), (0, 0.04, 0)), ((26, 44, 0), (0, -0.22, 0)), (0, 0)))

# Who isn't named does as Kestrel does.
CASTS = {"Ability1": {"Bulwark": UPPERCUT, "Corona": BURST, "Shrike": SHOVE, "Willow": OFFER, "Wisp": SHROUD, "Each": LOB},
         "Ability2": {"Bulwark": RAM, "Corona": SCOOP, "Lynx": BACKHAND, "Magpie": LUNGE, "Pangolin": HEAVE, "Willow": SOW, "Each": RELOAD}}


# Each hero's ultimate: he gathers himself, does it with all his might, and comes to rest a little beyond.
def unleashing(gathered, done, settled):
    return action((0.16, gathered), (0.34, done), (0.48, settled), (0.76, settled))


def talons():
    """A bird of prey: his wings go up, and he stoops."""
    return unleashing({"Chest": (-14, -16, 6), "Neck": (2, 12), **arm("Left", -20, 150, -10), **arm("Right", -20, 128, -20)},
                      {"Chest": (24, 16, -10), "Neck": (-18, -12), **arm("Left", 52, 88, 0), **arm("Right", 44, 64, 0)},
                      {"Chest": (17, 12, -7), "Neck": (-14, -10), **arm("Left", 38, 96, -8), **arm("Right", 34, 70, -8)})


def maelstrom():
    """He whirls his hammer above his head."""
    def whirl(way):
        turned_by = math.radians(way)
        aside, ahead = math.sin(turned_by), math.cos(turned_by)
        return {"Chest": (8 * ahead, 20 * aside, -8 * aside), "Neck": (-6 * ahead, -14 * aside),
                **arm("Right", -150 - 14 * ahead, 12 + 16 * aside, -30, 50 * ahead), **arm("Left", -20, 74 - 12 * aside, -50)}

    return action(*((0.14 + 0.08 * i, whirl(-120 + 90 * i)) for i in range(9)))


def frenzy():
    """Claws out, chest out: she roars."""
    return unleashing({"Chest": (30, -18), "Neck": (14, 12), **arm("Left", -70, 0, -115, 0, 40), **arm("Right", -60, 4, -110, 0, 30)},
                      {"Chest": (-20, 14, 9), "Neck": (-16, -10), **arm("Left", 24, 102, -34, 30), **arm("Right", 30, 78, -30, 10)},
                      {"Chest": (-14, 10, 6), "Neck": (-12, -8), **arm("Left", 18, 90, -48, 30), **arm("Right", 24, 70, -42, 10)})


def hailstorm():
    """He raises a hand for the battery, and lets it fall."""
    up = {"Chest": (-8, -18, 8), "Neck": (0, 16), **arm("Left", -12, 156, -4), **arm("Right", 14, 44, -50)}
    return action((0.2, up), (0.46, up | {"Chest": (-10, -20, 10)}),
                  (0.6, {"Chest": (12, 22, -8), "Neck": (-8, -18), **arm("Left", -24, 82, 0), **arm("Right", 26, 52, -40)}),
                  (0.8, {"Chest": (8, 18, -5), "Neck": (-6, -14), **arm("Left", -20, 72, -10), **arm("Right", 20, 46, -50)}))


def bloom():
    """A bud, and then a flower."""
    return action((0.18, {"Chest": (28,), "Neck": (18,), **arms(-60, -8, -125, 0, 30)}),
                  (0.4, {"Chest": (-12, 10, -7), "Neck": (-8, -8, -6), **arm("Left", -20, 158, -12), **arm("Right", -20, 122, -26)}),
                  (0.6, {"Chest": (-10, -6, 7), "Neck": (-8, 6, 6), **arm("Left", -20, 124, -26), **arm("Right", -20, 152, -12)}),
                  (0.8, {"Chest": (-8, 0, -3), "Neck": (-6,), **arm("Left", -16, 120, -16), **arm("Right", -16, 108, -20)}))


def firework():
    """She lights it, her torch at the sky and a hand on her hip."""
    return unleashing({"Chest": (16, 26, 8), "Neck": (-4, -20), **arm("Left", 22, 62, -105, 0, 30), **arm("Right", 40, 40, -60)},
                      {"Chest": (-8, -18, 12), "Neck": (-8, 14, -6), **arm("Left", 26, 70, -105, 0, 30), **arm("Right", -30, 152, 0, -10)},
                      {"Chest": (-6, -14, 9), "Neck": (-6, 10, -5), **arm("Left", 22, 64, -105, 0, 30), **arm("Right", -26, 144, -8, -8)})


def shockwave():
    """Both fists go up, and down onto the floor."""
    up = {"Chest": (-18, 0, 5), "Neck": (4,), **arm("Left", -24, 148, -12), **arm("Right", -24, 132, -20)}
    return action((0.16, up), (0.24, up), (0.38, {"Chest": (42, 0, -6), "Neck": (-28,), **arms(-20, 62, 0)}),
                  (0.6, {"Chest": (34, 0, -4), "Neck": (-22,), **arms(-16, 68, -10)}), (0.82, {"Chest": (6, 0, 5), "Neck": (-6,), **arms(4, 48, -50)}))


def roundup():
    """His arms sweep them all up, and clap together."""
    return action((0.2, {"Chest": (-8, -8, -6), "Neck": (-2, 6), **arm("Left", 14, 108, 0, 20), **arm("Right", 20, 98, 0)}),
                  (0.4, {"Chest": (-12, 10, 8), "Neck": (-2, -8), **arm("Left", 24, 100, 0, 30), **arm("Right", 10, 118, 0)}),
                  (0.54, {"Chest": (22, 10), "Neck": (-14, -8), **arms(-88, -14, -20)}), (0.66, {"Chest": (18, 6), "Neck": (-12, -6), **arms(-82, -8, -30)}),
                  (0.84, {"Chest": (-4, -10, 5), "Neck": (0, 8), **arm("Left", -24, 70, -80, 24), **arm("Right", 0, 40, -70)}))


def poltergeist():
    """Boo! His hands dangle from his sleeves, one up and one down."""
    def haunts(side, lean):
        return {"Chest": (lean, 8 * side, 8 * side), "Neck": (-lean, -8 * side, 6 * side),
                **arm("Left", -138 - 22 * side, 52, -28, 70), **arm("Right", -138 + 22 * side, 52, -28, 70)}

    return action((0.16, {"Chest": (26,), "Neck": (10,), **arms(10, 12, -110)}), (0.36, haunts(1, -8)), (0.52, haunts(-1, 4)), (0.66, haunts(1, 4)),
                  (0.8, haunts(-1, 0)))


# Who isn't named does as Kestrel does.
ULTIMATES = {"Bulwark": maelstrom, "Corona": firework, "Lynx": frenzy, "Magpie": roundup, "Pangolin": shockwave, "Shrike": hailstorm,
             "Willow": bloom, "Wisp": poltergeist, "Each": talons}


def hold_up(share):
    return AT_EASE | {"Chest": (-4, 16), "Neck": (0, -16), **arm("Left", -112 + 3 * wave(share), 0, -12, -30)}


def taunt(share):
    return AT_EASE | {"Chest": (-5, 0, 6 * wave(share, 2)), "Head": (-6, 0, 12 * wave(share, 2)),
                      **arm("Left", -20, 128 + 22 * wave(share, 4), -25)}
