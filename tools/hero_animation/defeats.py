"""How those take it who have lost."""
import math

from .bones import SIDES
from .poses import ANKLE, acted, arm, feet, padded, reach, wave
from .on_show import ABOVE_IT, LEANING, PLANTED


def beaten(side=0, deep=1, look=0):
    """Shoulders and head hang; the weight may be on one leg."""
    return {"At": (0.07 * side, 0.905 - 0.025 * deep, 0), "Pelvis": (-4, 0, 7 * side), "Spine": (11 * deep, 0, -7 * side),
            "Chest": (13 * deep, 0.3 * look, -3 * side), "Neck": (3 * deep, 0.5 * look, 2 * side),
            "Head": (4 * deep, 0.5 * look, 2 * side), "ClavicleLeft": (0, 14 * deep, 15 * deep),
            "ClavicleRight": (0, -14 * deep, -15 * deep), "Knees": (0, 12), **feet(0.17),
            **arm("Left", -20, 8, -14), **arm("Right", -20, 16, -20), "Weapon": (0.35, -0.75, 0.5)}


def struck(height=0.98, back=1, heels=26, hop=0.0):
    """The news hits: on his toes or off them, his chest and his head back, his shoulders at his ears."""
    return beaten(0, 0) | {"At": (0, height + 1.5 * hop, -0.03), "Pelvis": (-3,), "Spine": (-6 * back,), "Chest": (-13 * back,), "Head": (-8 * back,),
                           "ClavicleLeft": (0, 0, -18 * back), "ClavicleRight": (0, 0, 18 * back), **feet(0.17, hop, heels), "Weapon": (0.3, 0.35, 0.8)}


def stubs_his_toe():
    """He kicks at the floor, which is harder than he."""
    def at(deep, height, look=0, foot=(-0.17, ANKLE, 0, 0), turned=-34, **more):
        return beaten(0.6, deep, look) | {"Root": (0, turned), "At": (0.05, height, 0), "StepLeft": foot} | more

    def hopping(up, look):
        return at(2, 0.78 + 1.2 * up, look, (-0.1, 0.6 + 1.2 * up, 0.36, -20), StepRight=(0.1, ANKLE + up, 0, 120 * up), Knees=(0, 24),
                  Weapon=(0.4, -0.7, 0.3)) | reach("Left", (-0.34, 0.74 + 1.2 * up, 0.58), (1, 0, 0)) | reach("Right", (0.54, 0.88 + up, 0.16), (1, -0.4, -0.4))

    flung = struck(hop=0.18) | reach("Left", (-0.5, 1.92, 0.1), (1, -0.4, 0)) | reach("Right", (0.54, 1.66, 0.16), (1, -0.4, 0))
    drawn, kicked = at(0.6, 0.86, 0, (-0.17, ANKLE + 0.34, -0.5, 60)), at(-0.3, 0.92, 0, (-0.1, ANKLE + 0.2, 0.62, -20))
    hops = ((1.5 + 0.19 * i, hopping((0.22 - 0.015 * i) * (i % 2), 20 if i % 4 < 2 else -20)) for i in range(10))
    return acted(5.4, (0, struck(0.82, 0, 0)), (0.22, flung), (0.48, at(1.9, 0.68, 0, turned=0)), (0.75, at(1.5, 0.76)), (1.05, drawn), (1.2, kicked), *hops,
                 (3.45, at(1.3, 0.82)), (3.9, at(1.3, 0.8, -20)), (4.3, at(1.5, 0.8, 16)), (4.9, at(0.8, 0.86)), breaths=3)


def falls_on_a_knee():
    """His hammer comes down, and he with it; then his brow sinks against the fist that holds it."""
    def at(deep, height, look=0, tilt=0, lifted=0.0):
        return beaten(-0.3, deep, look) | PLANTED | {
            "At": (0.1 * tilt - 0.04, height, -0.06), "Spine": (11 * deep, 0, -12 * tilt), "Chest": (13 * deep, 0, -8 * tilt),
            "Head": (4 * deep, 0.5 * look, -16 * tilt), "Knees": (0, 22), "StepLeft": (-0.3, ANKLE, 0.22, 0), "StepRight": (0.3, ANKLE + 0.1, -0.4, 62),
            "Shield": (-0.5, 0.2, 0.85), **reach("Right", (0.42, ABOVE_IT + lifted, 0.14), (1, -0.6, -0.2)),
            **reach("Left", (-0.56, height, 0.3), (1, -0.2, 0))}

    def upright(lifted, height, back):
        return at(0, height, 0, 0, lifted) | feet(0.3) | {"Spine": (-6 * back,), "Chest": (-12 * back,), "Head": (-8 * back,)}

    return acted(6, (0, upright(0.1, 0.86, 0)), (0.25, upright(0.4, 0.92, 1)), (0.5, at(1.6, 0.46)), (0.8, at(0.9, 0.55)),
                 (1.15, at(-0.3, 0.62, -14)), (1.6, at(2.2, 0.5, 0, 1)), (3.8, at(2, 0.5, 0, 1)),
                 (4.2, at(1, 0.56, -16)), (4.6, at(1, 0.56, 16)), (5.4, at(1.4, 0.6)), breaths=3)


def sulks():
    """She strikes at the air, stamps, and wants to see nobody."""
    def at(deep, height, look=0, turned=0, paw=(-0.38, 1, 0.06), side=-1):
        return beaten(side, deep, look) | reach("Left", paw, (1, -0.4, -0.2)) | {
            "Root": (0, turned), "At": (0.07 * side, height, 0), "StepRight": (0.2, ANKLE, 0.12, 0)}

    arched = struck(1, hop=0.2) | reach("Left", (-0.5, 1.88, 0.02), (1, -0.2, 0)) | reach("Right", (0.52, 1.5, 0.1), (1, -0.4, 0))
    clawed = at(1.8, 0.62, 0, 0, (0.06, 0.7, 0.5)) | {"Knees": (0, 26), "StepLeft": (-0.28, ANKLE, 0, 0), "Weapon": (0.4, -0.3, 0.8)}
    lifted = at(-0.4, 0.94, 0, -10, (-0.64, 1.36, 0.1), 1) | {"Knees": (0, 30), "StepLeft": (-0.3, ANKLE + 0.5, 0.24, 10)}
    stamped = at(1.3, 0.72, 0, 8, (-0.56, 0.78, 0)) | {"Knees": (0, 24), "StepLeft": (-0.3, ANKLE, 0.14, 0)}
    waved, away = at(0, 0.92, 40, 24, (-0.66, 1.5, 0.3)), at(1, 0.9, -100, 34)
    return acted(5.6, (0, struck(0.76, 0, 0)), (0.22, arched), (0.48, clawed), (0.75, clawed), (1.08, lifted), (1.15, lifted), (1.28, stamped),
                 (1.4, stamped), (1.6, waved), (1.85, away), (3, away), (3.3, at(0.9, 0.9, 10, 34)), (3.9, at(0.9, 0.9, 10, 34)),
                 (4.2, away), (5, away), breaths=3)


def runs_down():
    """As a machine does, in notches; it starts once more, and fails."""
    def at(deep, look=0):
        return beaten(0, deep, look) | {"At": (0, 0.93 - 0.13 * deep, 0), "Weapon": (0.34, -0.6, 0.5), **arm("Left", -26 * deep, 26, -8),
                                        **arm("Right", -22 * deep, 26, -24)}

    def jolted(out, look=0):
        return struck(0.96, 1, 0) | {"Head": (-8, look), "Weapon": (0.12, 0.3, 0.9), **arm("Left", -10, out, -20), **arm("Right", -10, out, -40)}

    def notches(*keys):
        return [(moment + after, at(*pose)) for moment, *pose in keys for after in (0, 0.08)]

    return acted(5, (0, at(-0.3)), (0.2, jolted(60)), *notches((0.36, 0.5), (0.5, 1.1), (0.64, 2), (1, 1.1)), (1.16, jolted(46, 34)), (1.28, jolted(46, -34)),
                 (1.4, jolted(46, 34)), (1.48, jolted(46, 34)),
                 *notches((1.6, 0.9), (1.74, 2.2), (3.6, 1.3), (3.8, 1.5, 26), (4, 1.2, -20), (4.4, 0.6)), breaths=1)


def weeps():
    """Her knees give. It's so unfair! And she weeps into her sleeve."""
    def at(deep, height, sleeve=0, look=0, sob=0):
        return beaten(0, deep, look) | {
            "At": (0, height, -0.06), "Pelvis": (6,), "Knees": (0, -14), "Weapon": (0.4, -0.4, 0.6),
            "ClavicleLeft": (0, 14, 15 - 30 * sob), "ClavicleRight": (0, -14, 30 * sob - 15), **reach("Right", (0.46, height + 0.1, 0.2), (1, -0.2, -0.4)),
            **reach("Left", (0.16 * sleeve - 0.4, height + 0.1 + 0.55 * sleeve, 0.3 + 0.1 * sleeve), (1, -0.5, 0))}

    def wailing(hands, *how):
        return struck(*how) | {"Knees": (0, -14)} | reach("Left", (-0.5, hands, 0.2), (1, -0.6, 0)) | reach("Right", (0.54, hands - 0.2, 0.2), (1, -0.6, 0))

    gasping, unfair = wailing(1.8, 1, 1, 30, 0.16), wailing(1.1, 0.9, 1, 0)
    sobs = ((1.62 + 0.22 * i, at(1.7 - 0.8 * (i % 2), 0.56 + 0.08 * (i % 2), 1, 0, i % 2)) for i in range(8))
    return acted(5.4, (0, struck(0.82, 0, 0)), (0.22, gasping), (0.5, at(1.8, 0.5)), (0.8, at(1.2, 0.6)), (1.1, unfair), (1.3, unfair), *sobs,
                 (3.5, at(0.3, 0.7, 0.5, -24)), (4, at(0.3, 0.7, 0.5, 24)), (4.5, at(1.4, 0.6, 1)), breaths=2)


def despairs():
    """The back of a hand on her brow, she swoons; why her? And she fades."""
    def at(side, height, deep=0.5, tilt=12, hand=(-0.3, 0.95, 0.3)):
        return beaten(side, deep) | {
            "At": (0.14 * side, height, 0), "Pelvis": (-6, 0, 20 * side), "Spine": (12 * deep, 0, -24 * side),
            "Chest": (20 * deep, 0, -18 * side), "Head": (16 * deep, 0, -tilt), "Knees": (0, -16), **feet(0.2), "Weapon": (0.28, -0.5, 0.7),
            **reach("Right", (0.5, 0.9, 0.2), (1, -0.4, -0.4)), **reach("Left", (hand[0], height + hand[1], hand[2]), (1, 0.2, 0))}

    brow, limp = (-0.1, 0.95, 0.34), (-0.42, 0.1, 0.2)
    swooning = struck(0.97) | {"Weapon": (0.15, 0.35, 0.9), "Spine": (-10, 0, 8), "Chest": (-16, 0, 8), "Head": (-10, 0, 12)} | reach(
        "Left", (-0.3, 1.84, 0.26), (1, 0.2, 0)) | reach("Right", (0.56, 1.3, 0.2), (1, -0.4, 0))
    why = at(0.5, 0.9, -0.6, 0, (-0.74, 0.88, 0.2))
    return acted(6, (0, struck(0.93, 0.3, 0)), (0.25, swooning), (0.55, at(1, 0.62, 0.6, 16, brow)), (1, at(1, 0.68, 0.5, 12, brow)),
                 (1.2, at(0.6, 0.66, 0.8, 8, (-0.1, 0.5, 0.4))), (1.4, why), (1.62, why), (1.88, at(-0.8, 0.64, 1.3, -14, limp)),
                 (3.4, at(-0.8, 0.66, 1.2, -14, limp)), (4, at(1, 0.66, 0.5, 16, brow)), (5.2, at(1, 0.68, 0.5, 12, brow)), breaths=3)


def curls_up():
    """He sits down harder than he meant to, rocks back, and hides behind a paw."""
    def at(height, deep, look=0, paw=(-0.5, 0.3, 0.3), feet_up=0.0):
        return beaten(0, deep, look) | {"At": (0, height, -0.1), "Pelvis": (-4 - 60 * feet_up,), "Knees": (0, 34), "Weapon": (0.25, -0.45, 0.6)} | {
            "Step" + side: (0.32 * sign, ANKLE + feet_up, 0.4, -20) for side, sign in SIDES.items()} | reach(
                "Left", (paw[0], height + paw[1], paw[2]), (1, -0.2, 0)) | reach("Right", (0.56, height + 0.3, 0.24), (1, -0.2, 0))

    hopping = struck(1, 1, 30, 0.12) | reach("Left", (-0.68, 1.5, 0.1), (1, -0.4, 0)) | reach("Right", (0.6, 1.36, 0.16), (1, -0.4, 0))
    face, aside = (-0.24, 0.8, 0.36), (-0.4, 0.5, 0.4)
    rocked, hidden = at(0.34, 0, 0, (-0.72, 0.75, 0.1), 0.42), at(0.3, 1.7, 0, face)
    return acted(5.6, (0, struck(0.76, 0, 0)), (0.22, hopping), (0.5, at(0.24, 0.9)), (0.66, at(0.38, 0.2)), (0.84, at(0.28, 0.8)),
                 (1.05, at(0.28, 0.8)), (1.35, rocked), (1.48, rocked), (1.7, at(0.24, 1.9, 0, face)), (1.95, hidden), (2.8, hidden),
                 (3.1, at(0.32, 0.8, -26, aside)), (3.6, at(0.32, 0.8, 26, aside)), (3.9, hidden), (4.6, hidden), breaths=3)


def shows_an_empty_hand():
    """He hangs on his cane, and throws up the other hand: what could a gentleman do?"""
    def at(deep, height, look=0, tilt=0, hand=(-0.5, 0.66, 0.1), side=1):
        return beaten(side, deep, look) | LEANING["Magpie"] | {
            "At": (0.1 * side, height, 0), "Head": (4 * deep, 0.5 * look, tilt), "Knees": (0, 30),
            "StepLeft": (-0.24, ANKLE, 0.06, 0), "StepRight": (0.2, ANKLE, 0, 0), **reach("Right", (0.55, 1.33, 0.26), (1, -0.6, -0.4)),
            **reach("Left", hand, (1, -0.6, 0))}

    startled = at(-0.8, 1.08, 0, 0, (-0.6, 1.72, 0.2), 0) | {"ClavicleLeft": (0, 0, -20), "ClavicleRight": (0, 0, 20), **feet(0.17, 0.1, 28)}
    drawn = at(1.4, 0.68, 20, -8, (0, 1, 0.42))
    thrown = at(-0.8, 0.95, 20, 16, (-0.7, 1.8, 0.2), -0.6) | {"HandLeft": (0, 0, -50)}
    slapped = at(1.7, 0.7, 0, 0, (-0.36, 0.66, 0.3))
    return acted(5.4, (0, at(0.3, 0.82)), (0.22, startled), (0.5, at(2.2, 0.58)), (0.85, at(1.6, 0.68)), (1.12, drawn), (1.35, thrown),
                 (1.6, thrown), (1.8, slapped), (2.15, at(1.4, 0.74, -36)), (2.45, at(1.4, 0.74, 34)), (2.75, at(1.4, 0.74, -24)),
                 (3.1, slapped), (4.5, slapped), breaths=2)


def sinks():
    """A ghost goes limp as a wet sheet. Once more it wants to rise."""
    def at(height, deep, look=0, out=0):
        return beaten(0, deep, look) | {
            "At": (0, height, 0), "StepLeft": (-0.08, max(height - 0.72, 0.1), -0.16, 50), "StepRight": (0.08, max(height - 0.66, 0.12), -0.26, 62),
            **arm("Left", -24, 26 + out, -10), **arm("Right", -24, 28 + out, -14), "Weapon": (0.45, -0.7, 0.3)}

    risen = at(1.1, -1, 0, 74) | {"Weapon": (0.3, 0.4, 0.8)}
    straining = at(0.98, 0, 16, 36)
    return acted(5.4, (0, at(1, -0.2)), (0.22, risen), (0.6, at(0.6, 2)), (0.9, at(0.7, 1.5)), (1.12, at(0.64, 1.7)), (1.4, straining),
                 (1.52, at(0.94, 0, -16, 30)), (1.64, straining), (1.92, at(0.58, 2)), (3.4, at(0.66, 1.6)),
                 (3.8, at(0.72, 0.8, -26)), (4.3, at(0.72, 0.8, 26)), (4.8, at(0.74, 1.2)), breaths=2)


def seen(motion, seconds):
    """The body may turn away and bow, but hardly the face: those before the stands want to see it. However still he is, he sighs:
    his chest and shoulders go up, and fall. After a match something sweeps over the picture, and he waits until it has passed."""
    hidden = 0.2 / seconds

    def at(share):
        sigh, late = (1 - wave(share - delay / seconds, round(seconds / 2.1)) for delay in (0, 0.2))
        pose = dict(motion((share - hidden) % 1))
        for bone, change in (("At", (0, 0.018 * sigh)), ("Spine", (-5 * sigh,)), ("Chest", (-5 * late,)), ("Neck", (2 * late,)),
                             ("ClavicleLeft", (0, 0, -13 * sigh)), ("ClavicleRight", (0, 0, 13 * sigh))):
            pose[bone] = tuple(a + b for a, b in zip(padded(pose, bone), (*change, 0, 0)))
        turns = {bone: padded(pose, bone) for bone in ("Root", "Pelvis", "Spine", "Chest", "Neck", "Head")}
        pitch, yaw, _ = map(sum, zip(*turns.values()))
        # From 4 to 34 degrees down, and at most 34 aside
        down = 10 + (24 if pitch > 10 else 6) * math.tanh((pitch - 10) / 24) - pitch
        aside = 34 * math.tanh(yaw / 34) - yaw
        return pose | {bone: (turns[bone][0] + down / 2, turns[bone][1] + aside / 2, turns[bone][2]) for bone in ("Neck", "Head")}

    return at


# How a hero takes it, and the seconds. Who isn't named does as everybody does.
DEFEATS = {"Bulwark": (falls_on_a_knee, 6), "Lynx": (sulks, 5.6), "Shrike": (runs_down, 5), "Willow": (weeps, 5.4), "Corona": (despairs, 6),
           "Pangolin": (curls_up, 5.6), "Magpie": (shows_an_empty_hand, 5.4), "Wisp": (sinks, 5.4), "Each": (stubs_his_toe, 5.4)}
