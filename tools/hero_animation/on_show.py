"""Heroes in the ship and on the winners' stands: how they stand there, and what they do now and then."""
import math

from .bones import SIDES
from .rotations import from_angles, turned
from .poses import ANKLE, acted, arm, arms, feet, pelvis_at, reach, through, toe_free, wave


def stand(share):
    """The usual stance."""
    breath, sway = wave(share, 2), wave(share)
    return {"At": (0.02 * sway, 0.925 + 0.008 * breath, 0), "Pelvis": (0, 0, 1.5 * sway), "Spine": (-2, 0, -2 * sway),
            "Chest": (1.5 * breath, 3 * sway), "Head": (-1.5 * breath, -7 * sway, 3), **feet(0.2),
            **arm("Left", 8, 20 + 2 * breath, -48), **arm("Right", -8, 12, -80 - 3 * breath, -28, -52)}


def hammer(*way):
    """It is held askew."""
    return {"Weapon": turned(from_angles(55), way)}


# Head down. Without the turn his wrist would be before the shaft, and his fingers behind it.
PLANTED = {"Weapon": (*hammer(0, -1, 0)["Weapon"], 180)}
ABOVE_IT = 1.44  # so high is his hand when it stands on the floor with all its outline
# His fist closes around the crook, and the cane stands on the floor.
BY_THE_CROOK = {"ItemRight": (-180, -180, 0), "Held": (0, -1.02, -0.277), "Weapon": (0.03, -1, 0.08, -50)}
# Whose weapon stands beside him or leans away, so that nothing is before his face.
LEANING = {
    "Bulwark": PLANTED | reach("Right", (0.2, ABOVE_IT, 0.24), (1, -0.6, -0.2)) | reach("Left", (-0.26, 0.96, 0.16), (1, 0, -0.2)) | {"Shield": (-0.3, 0, 0.95)},
    "Corona": reach("Right", (0.62, 1.14, 0.24), (0.7, -0.8, -0.2)) | {"Weapon": (0.26, 0.95, -0.05)},
    "Lynx": reach("Right", (0.58, 0.98, 0.18), (0.7, -0.8, -0.2)) | {"Weapon": (0.44, 0.9, 0.04)},
    "Shrike": reach("Right", (0.56, 1.12, 0.2), (0.7, -0.8, -0.2)) | {"Weapon": (0.16, 0.98, 0)},
    "Magpie": BY_THE_CROOK | reach("Right", (0.55, 1.33, 0.2), (1, -0.6, -0.4))}


def on_show(stance, sunk=0, leaning={}):
    """The hero's stance, with the weapon up beside him, where it hides nothing, and no toe in the stand."""
    def motion(share):
        pose = stance(share) | arm("Right", -8, 12, -88 - 3 * wave(share), -38, -52) | leaning
        x, y, z = pose["At"]
        steps = {name: (pose[name][0], toe_free(pose[name][1] - sunk, pose[name][3]), *pose[name][2:])
                 for name in ("StepLeft", "StepRight")}
        return pose | {"At": (x, y - sunk, z), **steps}

    return motion


# By how much: a ghost flies below the awnings.
SUNK = {"Wisp": 0.14}

# What each does now and then as he stands there: poses at seconds.
THUMPED, RAISED = {"At": (0, 0.8, 0), "Chest": (10,), "Head": (-4,)}, {"At": (-0.05, 0.92, 0), "Chest": (-10, 0, 5), "Head": (-6, 0, -4)} | reach(
    "Right", (0.24, 1.8, 0.26), (1, -0.6, -0.2)) | reach("Left", (-0.26, 1.1, 0.2), (1, 0, -0.2))
SHINING = {"At": (0.08, 0.93, 0), "Pelvis": (0, -6, 9), "Spine": (-3, 6, -9), "Chest": (-8, 0, -5), "Head": (-8, 0, -8)} | reach("Left", (-0.64, 1.78, 0.14), (1, -0.4, 0))
WING_UP, WING_DOWN = ({"At": (0, height, 0), "Chest": (lean, 0, lean)} | reach("Left", hand, (0.8, -0.2, -0.5))
                      for height, lean, hand in ((0.84, -6, (-0.66, 1.66, 0.02)), (0.93, 6, (-0.6, 1.08, 0))))
PAW_UP = {"At": (-0.05, 0.74, 0), "Chest": (0, -24, 8)} | reach("Left", (-0.62, 1.6, 0.1), (1, -0.4, 0))
PAW_DOWN = {"At": (0.05, 0.76, 0), "Chest": (10, 26, -6), "Head": (-6, -20, 0)} | reach("Left", (0.1, 1.14, 0.5), (1, -0.4, 0))
TO_HIS_HAT = {"Head": (6, 0, 8)} | reach("Left", (-0.36, 1.74, 0.28), (1, -0.3, 0))
BOWED = {"Spine": (12,), "Chest": (14,), "Head": (-8, 0, 8)} | reach("Left", (-0.64, 1.1, 0.34), (0.6, -1, 0))
PATS = [{"At": (0.03 * side, 0.8, 0), "Chest": (-10, 0, 5 * side), "Head": (8, 0, 8 * side)} | reach("Left", hand, (1, -0.3, 0))
        for side, hand in ((1, (-0.34, 1.16, 0.66)), (-1, (-0.06, 0.98, 0.46)))]
SALUTING = {"At": (0, 0.945, 0), "Chest": (-9,), "Head": (-4, 0, 3)} | reach("Left", (-0.38, 1.74, 0.3), (1, 0, 0))
WAVES = [{"Head": (-6, 0, tilt), "Chest": (0, 0, 0.5 * tilt)} | reach("Left", hand, (1, -0.8, 0)) for tilt, hand in ((18, (-0.76, 1.34, 0.16)), (4, (-0.44, 1.94, 0.14)))]
GIGGLES = [{"At": (0, height, 0), "Chest": (8,), "Head": (4, 0, 12)} | reach("Left", (-0.1, height + 0.12, 0.36), (1, -0.4, -0.3)) for height in (0.96, 1.03)]


def again(start, beat, poses, times):
    return [(start + beat * i, poses[i % len(poses)]) for i in range(times)]


# Side by side on a page, nobody's hand is before his neighbour.
IN_LINE = {
    "Kestrel": reach("Right", (0.4, 1.08, 0.26), (0.7, -0.8, -0.2)) | {"Weapon": (0.08, 0.98, 0.1)},
    "Lynx": reach("Right", (0.36, 0.96, 0.3), (0.7, -0.8, -0.2)) | {"Weapon": (0.06, 0.98, -0.1)},
    "Magpie": TO_HIS_HAT}

HABITS = {
    "Bulwark": [(0.4, RAISED), (0.75, RAISED), (0.9, THUMPED), (1.4, RAISED), (1.75, RAISED), (1.9, THUMPED), (2.2, THUMPED)],
    "Corona": [(0.25, {"At": (-0.06, 0.83, 0), "Chest": (10,)}), (0.6, SHINING), (1.7, SHINING)],
    "Kestrel": again(0.25, 0.2, (WING_UP, WING_DOWN), 8),
    "Lynx": [(0.3, PAW_UP), (0.6, PAW_UP), (0.78, PAW_DOWN), (1.4, PAW_DOWN)],
    "Magpie": [(0.4, TO_HIS_HAT), (0.8, TO_HIS_HAT), (1.2, BOWED), (1.8, BOWED)],
    "Pangolin": again(0.35, 0.3, PATS, 7),
    "Shrike": [(0.35, SALUTING), (1.5, SALUTING)],
    "Willow": again(0.35, 0.3, WAVES, 7),
    "Wisp": again(0.4, 0.16, GIGGLES, 9)}


def with_habit(standing, breath, habit):
    """Three breaths or more of his stance, and the seconds they take. His habit comes when he has been seen for a while."""
    start, seconds = 2.4, breath * math.ceil(6.4 / breath)
    end = start + habit[-1][0] + 0.4
    moments = [breath / 8 * i for i in range(round(8 * seconds / breath) + 1)]
    calm = [(moment, standing(moment / breath % 1)) for moment in moments if not start < moment < end]
    return acted(seconds, *sorted(calm + [(start + moment, standing(0) | pose) for moment, pose in habit], key=lambda key: key[0])), seconds


def stroll(share):
    """A metre a second, when it takes 0.8 seconds."""
    swing = wave(share)
    steps = {"Step" + name: (0.15 * sign, ANKLE + 0.12 * max(sign * wave(share + 0.25), 0), 0.22 * sign * swing, 0)
             for name, sign in SIDES.items()}
    return stand(0) | {"At": (0, 0.915 - 0.035 * swing * swing, 0), "Pelvis": (0, -8 * swing), "Chest": (2, 12 * swing), **steps,
                       **arm("Left", -28 * swing, 16, -35)}


CROUCHED = pelvis_at(0.7, 0.16) | {"Spine": (18,), "Neck": (-12,)} | arms(25, 22, -95)
intro = through((0, pelvis_at(1.5) | arms(-10, 80, -40)), (0.25, CROUCHED), (0.55, stand(0) | {"Chest": (-8,)}), (1, stand(0)))
LEAPING = pelvis_at(1.3, 0.2) | {"Chest": (-10,), "Head": (-10,)} | arms(-20, 138, -12)
cheer = through((0, CROUCHED), (0.36, LEAPING), (0.5, LEAPING), (0.85, CROUCHED | pelvis_at(0.8, 0.16)), (1, CROUCHED))


def on_one_leg(side=-1, yaw=0, apart=0.2):
    """That hip is up, and the shoulder above it down."""
    return {"At": (0.1 * side, 0.905, 0), "Pelvis": (0, 8 * side, 10 * side), "Spine": (-3, -8 * side, -10 * side),
            "Chest": (-4, 0.5 * yaw, -5 * side), "Neck": (3, 0.5 * yaw, 4 * side), "Head": (-3, 0, 4 * side), "Knees": (4, 18),
            "StepLeft": (-apart, ANKLE, 0.04, 0), "StepRight": (apart + 0.02, ANKLE, 0, 0), "Weapon": (0.12, 0.95, -0.25)}


def resting(side=-1, yaw=0, apart=0.2):
    """A fist on his hip, the weapon up."""
    return (on_one_leg(side, yaw, apart) | reach("Left", (0.1 * side - 0.27, 1.02, 0.08), (1, 0, -0.4)) |
            reach("Right", (0.42 + 0.05 * side, 1.12, 0.2), (0.6, -0.8, -0.2)))


def talk():
    """The free hand underlines what he says, and his head goes along."""
    def at(hand, side, look=0, nod=0):
        return on_one_leg(side, look) | {"Chest": (nod, 0.5 * look, -4 * side), "Head": (nod, 0, 7 * side)} | reach("Left", hand, (1, -0.9, -0.2)) | reach(
            "Right", (0.42, 1.12, 0.2), (0.6, -0.8, -0.2))

    near, wide, high = (-0.26, 1.2, 0.4), (-0.62, 1.16, 0.34), (-0.42, 1.42, 0.38)
    return acted(3, (0, at(near, -0.4)), (0.3, at(wide, -0.5, -12, 6)), (0.75, at(wide, -0.5, -12)), (1, at(near, 0.2, 6, 5)), (1.25, at(high, 0.4, 8, -6)),
                 (1.5, at(near, 0.4, 8, 8)), (1.75, at(high, 0.4, 4, -6)), (2.1, at(near, 0.3, 0, 6)), (2.5, at(wide, -0.2, -8)), breaths=1)
