"""How those take it who have lost."""
import math

from .poses import ANKLE, acted, arm, feet, padded, reach, wave
from .on_show import LEANING, PLANTED


def beaten(side=0, deep=1, look=0):
    """Shoulders and head hang; the weight may be on one leg."""
    return {"At": (0.07 * side, 0.905 - 0.025 * deep, 0), "Pelvis": (-4, 0, 7 * side), "Spine": (11 * deep, 0, -7 * side),
            "Chest": (13 * deep, 0.3 * look, -3 * side), "Neck": (3 * deep, 0.5 * look, 2 * side),
            "Head": (4 * deep, 0.5 * look, 2 * side), "ClavicleLeft": (0, 14 * deep, 15 * deep),
            "ClavicleRight": (0, -14 * deep, -15 * deep), "Knees": (0, 12), **feet(0.17),
            **arm("Left", -20, 8, -14), **arm("Right", -20, 16, -20), "Weapon": (0.35, -0.75, 0.5)}


def kicks_the_floor():
    def at(deep=1, look=0, foot=(-0.17, ANKLE, 0, 0)):
        return beaten(1, deep, look) | {"Root": (0, -36), "StepLeft": foot}

    drawn, kicked, let_go = at(0.9, 0, (-0.17, ANKLE + 0.22, -0.38, 55)), at(1, 0, (-0.14, ANKLE + 0.24, 0.5, -30)), at(1, 0, (-0.14, ANKLE + 0.14, 0.42, -20))
    return acted(6.4, (0, at()), (0.9, at()), (1.3, drawn), (1.5, kicked), (1.9, let_go), (2.4, at(1.1)), (3.3, at(1.1)), (3.7, at(0.4, 62)),
                 (4.6, at(0.4, 62)), (5.2, at(1.4)), breaths=3)


def falls_on_a_knee():
    """He holds on to his hammer, and his shield drags him down."""
    def at(look, deep=1, height=0.53):
        return beaten(-0.3, deep, look) | PLANTED | {
            "At": (-0.04, height, -0.06), "Knees": (0, 22), "StepLeft": (-0.3, ANKLE, 0.22, 0), "StepRight": (0.3, ANKLE + 0.1, -0.4, 62), "Shield": (-0.5, 0.2, 0.85),
            **reach("Right", (0.42, 1.365, 0.14), (1, -0.6, -0.2)), **reach("Left", (-0.56, 0.5, 0.3), (1, -0.2, 0))}

    return acted(7, (0, at(0)), (1.4, at(0)), (1.8, at(-34)), (2.3, at(32)), (2.8, at(-28)), (3.3, at(16)), (3.8, at(0)), (4.4, at(0, 0.3, 0.62)),
                 (4.9, at(0, 0.3, 0.62)), (5.3, at(0, 1.2, 0.48)), breaths=3)


def sulks():
    def at(look, deep=0.8, toe=0):
        return beaten(-1, deep, look) | {"Root": (0, 34), "StepRight": (0.2, ANKLE, 0.12, -toe), **arm("Left", -24, 8, -84, 0, 42)}

    away, glance = at(12), at(-82, 0.3)
    return acted(6, (0, away), (0.5, at(12, 0.8, 24)), (0.75, away), (1, at(12, 0.8, 24)), (1.25, away), (2, away), (2.3, glance), (3.3, glance),
                 (3.5, at(36, 0.6)), (4.4, at(32, 0.6)), (5.2, away), breaths=3)


def runs_down():
    """As a machine does, in notches; it starts once more, and fails."""
    def at(deep, look=0):
        return beaten(0, deep, look) | {**arm("Left", -22 * deep, 12, -8), **arm("Right", -22 * deep, 22, -24), "Weapon": (-0.42, -0.5, 0.5)}

    notches = ((0, 0.1, 0), (0.9, 0.6, 0), (1.4, 1, 0), (1.9, 1.5, 0), (4.2, 0.9, 0), (4.5, 1.1, 26), (4.8, 0.7, -20), (5.1, 0.1, 0))
    return acted(6, *((moment + after, at(deep, look)) for moment, deep, look in notches for after in (0, 0.22)), breaths=1)


def hides_under_the_hat():
    """On her knees, she pulls it over her eyes."""
    def at(deep, pull=0, sob=0):
        return beaten(0, deep) | {
            "At": (0, 0.42, -0.04), "Pelvis": (-6,), "Head": (4 + 7 * pull,), "Knees": (0, 26), "StepLeft": (-0.2, 0.13, -0.36, 75),
            "StepRight": (0.2, 0.13, -0.36, 75),
            "ClavicleLeft": (0, 14, -15 * sob), "ClavicleRight": (0, -14, 15 * sob), "Weapon": (0.4, -0.4, 0.6),
            **reach("Right", (0.48, 0.44, 0.2), (1, -0.2, -0.4)), **reach("Left", (-0.34, 1.12 - 0.06 * pull, 0.32), (1, -0.5, 0))}

    sobs = ((1 + 0.2 * i, at(1.3, 1, 1) if i % 2 else at(1.5, 1)) for i in range(7))
    return acted(6, (0, at(1.5, 1)), *sobs, (3, at(1.5, 1)), (3.5, at(0.6)), (4.4, at(0.6)), (4.8, at(1.5, 1)), breaths=2)


def despairs():
    """The back of a hand on her brow, and her lance trails on the floor."""
    def at(side, height, tilt, look=0):
        return beaten(side, 0.5, look) | {
            "At": (0.14 * side, height, 0), "Pelvis": (-6, 0, 20 * side), "Spine": (6, 0, -24 * side), "Chest": (10, 0, -18 * side), "Head": (8, 0, -tilt),
            "Knees": (0, -16), "StepLeft": (-0.2, ANKLE, 0, 0), "StepRight": (0.2, ANKLE, 0.02, 0), "Weapon": (0.35, -0.5, 0.65),
            **reach("Right", (0.5, 0.9, 0.2), (1, -0.4, -0.4)), **reach("Left", (0.25 * side - 0.27, height + 0.95, 0.34), (1, 0.2, 0))}

    return acted(7, (0, at(1, 0.7, 12)), (1.4, at(1, 0.66, 16)), (2.2, at(1, 0.66, 16)), (2.7, at(-0.6, 0.72, 8, 30)), (3.8, at(-0.6, 0.7, 8, 30)),
                 (4.5, at(1, 0.64, 16)), (6, at(1, 0.64, 16)), breaths=3)


def curls_up():
    def at(height, deep, look=0):
        return beaten(0, deep, look) | {"At": (0, height, -0.04), "Knees": (0, 30), **feet(0.24), **arm("Left", -34, 18, -20),
                                        **arm("Right", -20, 26, -30)}

    return acted(6.6, (0, at(0.66, 1.5)), (1.6, at(0.64, 1.5)), (2.1, at(0.76, 0.4, -38)), (2.7, at(0.76, 0.4, -38)), (3, at(0.76, 0.4, 34)),
                 (3.6, at(0.76, 0.4, 34)), (3.9, at(0.62, 1.7)), (5, at(0.66, 1.5)), breaths=3)


def shows_an_empty_hand():
    """He leans on his cane."""
    def at(deep, look=0, **more):
        return beaten(1, deep, look) | LEANING["Magpie"] | {"StepLeft": (-0.14, ANKLE, 0.1, 0)} | reach("Right", (0.55, 1.33, 0.26), (1, -0.6, -0.4)) | more

    def asking(look):
        return at(0.3, look, ClavicleLeft=(0, 0, -20)) | reach("Left", (-0.56, 1.24, 0.26), (0.2, -1, 0)) | {"HandLeft": (0, 0, -50)}

    return acted(6, (0, at(1)), (0.9, at(1)), (1.3, asking(-24)), (2.2, asking(20)), (2.7, at(1.2)), (3.4, at(1.2)), (3.7, at(1, -28)), (4.1, at(1, 26)),
                 (4.5, at(1, -18)), (4.9, at(1)), breaths=2)


def sinks():
    def at(height, deep, look=0):
        return beaten(0, deep, look) | {"At": (0, height, 0), "StepLeft": (-0.08, height - 0.72, -0.16, 50),
                                        "StepRight": (0.08, height - 0.66, -0.26, 62), **arm("Left", -34, 10, -10), **arm("Right", -34, 12, -14)}

    return acted(6, (0, at(0.84, 1.5)), (1.8, at(0.84, 1.6)), (2.8, at(1, 0.6, 26)), (3.4, at(1, 0.6, -22)), (4.6, at(0.84, 1.5)), breaths=2)


def seen(motion, seconds):
    """The body may turn away, but hardly the face: those before the stands want to see it. However still he is, he sighs:
    his chest and shoulders go up, and fall."""
    def at(share):
        sigh, late = (1 - wave(share - delay / seconds, round(seconds / 2.1)) for delay in (0, 0.2))
        pose = dict(motion(share))
        for bone, change in (("At", (0, 0.018 * sigh)), ("Spine", (-5 * sigh,)), ("Chest", (-5 * late,)), ("Neck", (2 * late,)),
                             ("ClavicleLeft", (0, 0, -13 * sigh)), ("ClavicleRight", (0, 0, 13 * sigh))):
            pose[bone] = tuple(a + b for a, b in zip(padded(pose, bone), (*change, 0, 0)))
        turns = {bone: (*pose.get(bone, ()), 0, 0, 0)[:3] for bone in ("Root", "Pelvis", "Spine", "Chest", "Neck", "Head")}
        yaw = sum(turn[1] for turn in turns.values())
        back = 14 * math.tanh(yaw / 14) - yaw
        return pose | {bone: (turns[bone][0], turns[bone][1] + back / 2, turns[bone][2]) for bone in ("Neck", "Head")}

    return at


# How a hero takes it, and the seconds. Who isn't named does as everybody does.
DEFEATS = {"Bulwark": (falls_on_a_knee, 7), "Lynx": (sulks, 6), "Shrike": (runs_down, 6), "Willow": (hides_under_the_hat, 6),
           "Corona": (despairs, 7), "Pangolin": (curls_up, 6.6), "Magpie": (shows_an_empty_hand, 6), "Wisp": (sinks, 6), "Each": (kicks_the_floor, 6.4)}
