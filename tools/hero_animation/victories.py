"""What winners do."""
import math

from .bones import SIDES
from .rotations import from_angles, turned
from .poses import ANKLE, acted, arm, arms, feet, flowing, pelvis_at, reach, through, wave
from .on_show import LEANING, PLANTED, hammer, on_one_leg, resting


def figure(at, left, right, hands, weapon, tilt=0, **more):
    """Where the hips are; where the feet are, as (aside, above the floor, ahead, pitch); and the hands, which go along with
    the hips. However he bends, he looks at whoever watches."""
    lifted = at[1] - 0.9
    steps = {"Step" + side: (x, ANKLE + y, z, pitch) for side, (x, y, z, pitch) in (("Left", left), ("Right", right))}
    held = {"Reach" + side: (x + at[0], y + lifted, z + at[2], SIDES[side], -0.5, 0) for side, (x, y, z) in zip(SIDES, hands)}
    pose = on_one_leg(0) | {"At": at, "Knees": (0, 18), "Weapon": weapon} | steps | held | more
    bent = sum(pose[bone][0] for bone in ("Pelvis", "Spine", "Chest", "Neck"))
    return pose | {"Head": (-bent - 3, 0, tilt)}


def hop(start, low, high, landed, flight=0.5, turn=0):
    """From a crouch over the toes into the air, and down into the knees; he may turn about up there."""
    x, _, z = low["At"]
    toes = {name: (*low[name][:3], 40) for name in ("StepLeft", "StepRight")}
    end = start + 0.1 + flight
    rising, touching = high | toes | {"At": (x, 0.98, z)}, landed | {"At": (landed["At"][0], 0.9, landed["At"][2])}
    keys = (start, low, 0), (start + 0.1, rising, 0.09), (start + 0.1 + flight / 2, high, 0.52), (end, touching, 0.97), (end + 0.1, landed, 1)
    return [(moment, pose | {"Root": (0, turn * done)}) for moment, pose, done in keys]


def turned_once(*keys):
    """What he does after a turn, or he would turn back."""
    return [(moment, pose | {"Root": (0, 360)}) for moment, pose in keys]


def celebrated(seconds, *keys):
    """Like `acted`, but he flows from pose to pose, and what is above his hips gives: it is long in the air and short as he lands."""
    motion, moment = acted(seconds, *keys, breaths=3, way=flowing), 0.05

    def given(share):
        before, now, after = (motion((share + i * moment / seconds) % 1)["At"][1] for i in (-1, 0, 1))
        push = max(-14, min((before - 2 * now + after) / moment ** 2, 24))
        pose = motion(share)
        return pose | {"Rise": tuple(a - give * push for a, give in zip((*pose["Rise"], 0), (0.0026, 0.0026, 0.0012))),
                       "Head": tuple(a + b for a, b in zip((*pose["Head"], 0, 0), (0.4 * max(push, 0), 0, 0)))}

    return given


def leap():
    """Up with his jet, a fist ahead. He comes down on a knee and a fist, and hops up again to flap what wings he has."""
    crouched = figure((0, 0.62, -0.05), (-0.2, 0, 0.04, 0), (0.22, 0, 0, 0), ((-0.56, 1.14, -0.34), (0.52, 1.2, -0.3)), (0.1, 0.9, -0.4), Spine=(24,), Chest=(14,),
                      Neck=(-24,))
    flying = figure((0, 1.46, 0), (-0.16, 0.6, -0.22, 60), (0.17, 0.92, 0.2, 20), ((-0.66, 1.3, -0.2), (0.48, 1.8, 0.2)), (0.45, 0.5, 0.7), Pelvis=(-4, 12, 6),
                    Chest=(-12, -10, -8))
    knelt = figure((0.02, 0.5, -0.04), (-0.24, 0, 0.24, 0), (0.24, 0.06, -0.36, 62), ((-0.24, 0.62, 0.5), (0.6, 1.5, -0.2)), (0.25, 0.9, -0.35), Spine=(24, 0, 6),
                   Chest=(16, 14, 8), Neck=(-22,))
    coiled = knelt | {"At": (0, 0.66, 0)} | {"StepLeft": (-0.2, ANKLE, 0.06, 0), "StepRight": (0.22, ANKLE, -0.04, 20)}
    spread = figure((0, 1.2, 0), (-0.34, 0.42, -0.1, 40), (0.34, 0.42, -0.1, 40), ((-0.7, 1.62, 0.02), (0.66, 1.66, 0.06)), (0.22, 0.95, 0), Chest=(-14,))
    caught = figure((0, 0.68, 0), (-0.3, 0, 0.02, 0), (0.3, 0, 0, 0), ((-0.62, 1.02, 0), (0.56, 1.1, 0.1)), (0.25, 0.95, 0), Spine=(12,), Neck=(-10,))
    proud = resting(1, 0) | {"At": (0.1, 0.91, 0), "StepLeft": (-0.24, ANKLE, 0.1, 24), "Chest": (-10, 0, -5), "Head": (-8, 0, 10), "Weapon": (0.3, 0.9, 0)} | reach(
        "Right", (0.58, 1.66, 0.1), (1, -0.4, 0))
    flapped = proud | {"At": (0.1, 0.83, 0), "ClavicleLeft": (0, 0, -24), "ClavicleRight": (0, 0, 12), "Head": (-4, 0, 2)} | reach(
        "Left", (-0.62, 1.46, 0), (1, 0, -0.4)) | reach("Right", (0.56, 1.34, 0.16), (1, -0.5, 0)) | {"Weapon": (0.2, 0.8, 0.55)}
    flaps = ((2.1 + 0.16 * i, flapped if i % 2 else proud) for i in range(7))
    return celebrated(5.5, (0, resting()), *hop(0.2, crouched, flying, knelt, 0.6), (1.18, knelt), *hop(1.34, coiled, spread, caught, 0.36), *flaps,
                      (3.7, resting(1, 20)), (4.2, resting(-1, 30)), (4.8, resting(-1, -36)))


def triumph():
    """A tower stomps, and his hammer comes down with it. Then all of him hops, which isn't much, but the floor feels it."""
    def heavy(at, hands, weapon, left=(-0.3, 0, 0, 0), right=(0.3, 0, 0, 0), **more):
        return figure(at, left, right, hands, weapon, Knees=(0, 24), Shield=(-0.5, 0, 0.9), **more)

    over, back, ahead = (hammer(*way)["Weapon"] for way in ((0.05, 0.96, -0.2), (0.05, 0.75, 0.5), (0, 0.2, 1)))
    planted, head_up, shield = PLANTED["Weapon"], (0.3, 1.84, 0.24), (-0.52, 1.2, 0.24)
    drawn = heavy((0.08, 0.7, -0.04), (shield, (0.36, 1.5, 0.2)), back, Spine=(10, 12), Chest=(6, 16), Neck=(-12, -20))
    raised = heavy((0.12, 0.96, 0), ((-0.5, 1.3, 0.16), (0.3, 1.7, 0.24)), over, (-0.42, 0.56, 0.16, 0), Pelvis=(0, 0, -12), Chest=(-14, 0, -6))
    slammed = heavy((-0.02, 0.6, 0.04), ((-0.48, 1.44, 0.16), (0.3, 1.74, 0.4)), planted, (-0.34, 0, 0.1, 0), Pelvis=(8, -6), Spine=(6, -3), Chest=(6, -3), Neck=(-10, 6))
    swung = slammed | {"At": (0.04, 0.86, 0.02), "StepLeft": (-0.38, ANKLE + 0.3, 0.14, 0), "Weapon": ahead} | reach(
        "Right", (0.3, 1.6, 0.42), (1, -0.4, 0))
    shaken = slammed | {"At": (-0.02, 0.8, 0), "StepLeft": (-0.34, ANKLE + 0.07, 0.08, 10), "StepRight": (0.32, ANKLE + 0.07, 0, 10)}
    low = heavy((0, 0.64, -0.03), ((-0.5, 1.1, 0.3), (0.34, 1.5, 0.3)), back, Spine=(16,), Chest=(8,), Neck=(-16,))
    high = heavy((0, 1.16, 0), ((-0.52, 1.6, 0.14), (0.3, 1.5, 0.24)), over, (-0.36, 0.3, 0, 20), (0.36, 0.3, 0, 20), Chest=(-14,))
    landed = heavy((0, 0.6, 0), ((-0.48, 1.2, 0.26), (0.32, 1.7, 0.24)), over, (-0.36, 0, 0, 0), (0.36, 0, 0, 0), Spine=(10,), Neck=(-8,))
    up = heavy((0.04, 0.9, 0), (shield, head_up), over, (-0.36, 0, 0, 0), (0.36, 0, 0, 0), Chest=(-12, 0, 8), tilt=-4)
    pumped = up | {"At": (-0.04, 0.68, 0), "Chest": (0, 0, -4)} | reach("Right", (0.34, 1.36, 0.3), (1, -0.4, 0)) | reach("Left", (-0.44, 1.3, 0.32), (1, 0, 0))
    falling = up | {"At": (0.02, 0.88, 0), "Chest": (10,), "Weapon": ahead} | reach("Right", (0.28, 1.5, 0.42), (1, -0.4, 0))

    def proud(side, look, fist=(-0.26, 0.96, 0.16)):
        return on_one_leg(side, look, 0.3) | {"Knees": (0, 24)} | LEANING["Bulwark"] | reach("Left", fist, (1, -0.4, 0))

    beats = ((3.6 + 0.2 * i, proud(0, 0, (-0.52, 1.24, 0.4)) if i % 2 else proud(0, 0, (-0.26, 1.28, 0.46)) | {"Chest": (-14,)}) for i in range(5))
    return celebrated(
        5.5, (0, proud(0.6, 0)), (0.2, drawn), (0.44, raised), (0.54, raised), (0.64, swung), (0.72, slammed), (0.82, shaken), (0.92, slammed), (1.12, slammed),
        *hop(1.36, low, high, landed, 0.4), (2.06, up), (2.28, pumped), (2.48, up), (2.7, pumped), (2.9, up), (3.02, falling),
        (3.14, proud(0, 0) | {"At": (0, 0.76, 0)}), (3.4, proud(-0.4, 0)), *beats, (4.9, proud(0.6, 20)))


def dance(share):
    side = wave(share)
    steps = {"Step" + name: (0.2 * sign, ANKLE + 0.2 * max(-side * sign, 0), 0, 0) for name, sign in SIDES.items()}
    return {"At": (0.1 * side, 0.84 + 0.06 * abs(side), 0), "Pelvis": (0, 22 * side, 6 * side), "Chest": (0, -10 * side, -14 * side),
            "Head": (0, 0, 12 * side), **steps, "Weapon": (0.25 - 0.15 * side, 0.9, 0.3), **arm("Left", -30, 62 + 34 * side, -70), **arm("Right", -30, 62 - 34 * side, -70)}


def stomp(share):
    side = wave(share)
    steps = {"Step" + name: ((0.3 + 0.2 * lift) * sign, ANKLE + 0.4 * lift, 0.1 * lift, 0)
             for name, sign in SIDES.items() for lift in [max(-side * sign, 0)]}
    return {"At": (0.16 * side, 0.74 + 0.14 * abs(side), 0), "Pelvis": (0, 0, -14 * side), "Chest": (6, 0, 5 * side), **steps, "Shield": (-0.4, 0, 0.9),
            **arm("Left", -70, 40, -62 - 20 * abs(side)), **arm("Right", -70, 62, -52 - 20 * abs(side))}


def groom():
    """She springs up, turns in the air, lands on her paws and swipes at nobody. Then she licks her claws clean."""
    def at(paw, side=-1, look=0, elbow=(1, -0.5, 0), **more):
        return resting(side, look) | reach("Left", paw, elbow) | more

    hip = (-0.37, 1.02, 0.08)
    licking, licked = (at((-0.38, 1.3 + up, 0.5), -1, 0, (1, -0.8, 0), Head=(14 - 60 * up, -14, 12)) for up in (0, 0.12))
    coiled = figure((0, 0.5, -0.1), (-0.24, 0, 0.06, 0), (0.26, 0, -0.04, 0), ((-0.34, 0.84, 0.4), (0.46, 1.1, 0.2)), (0.4, 0.5, 0.7), Spine=(26, -20), Chest=(16, -26),
                    Neck=(-30, 30))
    spinning = figure((0, 1.42, 0), (-0.16, 0.7, -0.2, 50), (0.2, 0.86, 0.1, 30), ((-0.56, 1.66, 0.06), (0.56, 1.6, 0.1)), (0.3, 0.9, 0), Chest=(-8,))
    landed = figure((-0.04, 0.46, -0.04), (-0.36, 0, 0.16, 0), (0.34, 0, -0.16, 20), ((-0.26, 0.66, 0.46), (0.62, 1.6, -0.14)), (0.25, 0.9, -0.2), Spine=(26, 0, 6),
                    Chest=(14, 10, 8), Neck=(-30,))
    drawn = figure((0.12, 0.92, -0.04), (-0.3, 0.36, 0.12, 10), (0.24, 0, 0, 0), ((0.2, 1.56, 0.3), (0.5, 1.2, 0)), (0.3, 0.9, 0), Spine=(0, 18), Chest=(-4, 28, -4),
                   Neck=(0, -34))
    struck = figure((-0.18, 0.58, 0.06), (-0.46, 0, 0.1, 0), (0.38, 0, -0.04, 30), ((-0.64, 1.5, 0.3), (0.62, 1.2, -0.1)), (0.25, 0.9, -0.2), Spine=(10, -10, -6),
                    Chest=(6, -20, -6), Neck=(-14, 24), tilt=6)
    pumped = at(hip, 1, -10) | {"At": (0.06, 0.78, 0), "Weapon": (0.3, 0.75, 0.55)} | reach("Right", (0.56, 1.16, 0.24), (1, -0.5, 0))
    raised = at(hip, 1, -10) | {"Chest": (-12, 0, -6), "Weapon": (0.15, 0.95, -0.2)} | reach("Right", (0.52, 1.72, 0.1), (1, -0.4, 0))
    licks = ((moment, pose) for start in (2.6, 3.05, 3.5) for moment, pose in ((start, licking), (start + 0.22, licked)))
    later = turned_once((1.05, landed), (1.3, drawn), (1.44, drawn), (1.6, struck), (1.78, struck), (2, pumped), (2.2, raised), (2.4, at(hip, -1, 10)), *licks, (4.1, at(hip, 1, -36)),
                        (4.9, at(hip, 1, 24)), (5.5, at(hip)))
    return celebrated(5.5, (0, at(hip)), *hop(0.2, coiled, spinning, landed, 0.54, 360), *later)


def catwalk(share):
    """On the spot, all in the hips: her paws are too wide to pass each other on one line."""
    side = wave(share)
    steps = {"Step" + name: (0.21 * sign, ANKLE + 0.28 * lift, 0.16 * lift, 24 * lift)
             for name, sign in SIDES.items() for lift in [max(-side * sign, 0)]}
    return {"At": (0.13 * side, 0.86 + 0.04 * abs(side), 0), "Pelvis": (0, 16 * side, 13 * side), "Knees": (0, 8),
            "Chest": (-8, -26 * side, -19 * side), "Head": (-8, 10 * side, 6 * side), **steps,
            **arm("Left", 40 * side, 42, -20, -50), **arm("Right", -10, 14, -105), "Weapon": (0.3, 0.9, 0.2)}


def salute():
    """A turn in the air, two steps on the spot as on parade, and a salute. Then he shoulders his rifle."""
    upright, shouldered = ((0.42, 1.08, 0.16), (0.3, 0.92, 0.1)), ((0.34, 1.12, 0.3), (0.3, 0.62, -0.75))

    def at(side, look=0, held=upright):
        return resting(side, look, 0.25) | {
            "At": (0.14 * side, 0.895, 0), "Pelvis": (0, 14 * side, 15 * side), "Spine": (-3, -14 * side, -17 * side), "Chest": (-6, 0.5 * look, -7 * side),
            "Weapon": held[1], **reach("Right", held[0], (1, -0.4, -0.3))}

    def straight(height, left=(-0.11, 0, 0, 0), right=(0.11, 0, 0, 0), hand=(-0.3, 0.92, 0.02), rifle=(0.4, 1.1, 0.2), **more):
        return figure((0, height, 0), left, right, (hand, rifle), upright[1], Knees=(0, 14), **{"Chest": (-8,)} | more)

    ahead, behind = (-0.24, 1.24, 0.44), (-0.36, 0.96, -0.3)
    left_up = straight(0.97, (-0.14, 0.6, 0.26, -10), hand=behind, rifle=(0.4, 1.34, 0.34), Pelvis=(-6, 0, -6))
    left_down = straight(0.76, (-0.16, 0, 0.06, 0), hand=behind, Spine=(10,))
    right_up = straight(0.97, right=(0.14, 0.6, 0.26, -10), hand=ahead, rifle=(0.4, 1.04, 0.1), Pelvis=(-6, 0, 6))
    right_down = straight(0.76, right=(0.16, 0, 0.06, 0), hand=ahead, Spine=(10,))
    low = straight(0.62, (-0.17, 0, 0, 0), (0.17, 0, 0, 0), (-0.5, 1.1, -0.1), (0.4, 1, 0.26), Spine=(18, -16), Chest=(2, -20), Neck=(-14, 20))
    turning = straight(1.4, (-0.24, 0.6, -0.1, 40), (0.24, 0.6, -0.1, 40), (-0.4, 1.26, 0.2), (0.4, 1.08, 0.2))
    landed = straight(0.66, hand=(-0.4, 0.94, 0.1), Spine=(14,), Neck=(-10,))
    saluting = straight(0.95, hand=(-0.38, 1.7, 0.3), tilt=3)
    saluted = straight(0.87, (-0.14, 0, 0.1, 0), hand=(-0.64, 1.62, 0.34), tilt=8, Pelvis=(0, 0, 6), Spine=(-3, 0, -6))
    dipped = saluted | {"At": (0, 0.8, 0), "Weapon": (0.5, 0.8, 0.35)} | reach("Right", (0.46, 0.86, 0.26), (1, -0.4, -0.3))
    thrust = saluted | {"At": (0, 0.93, 0), "Weapon": (0.2, 0.95, -0.05)} | reach("Right", (0.5, 1.5, 0.24), (1, -0.4, -0.3))
    later = turned_once(
        (1.06, left_up), (1.14, left_up), (1.25, left_down), (1.32, left_down), (1.5, right_up), (1.58, right_up), (1.69, right_down), (1.76, right_down),
        (1.96, saluting), (2.2, saluting), (2.36, saluted), (2.5, saluted), (2.66, dipped), (2.84, thrust), (3, saluted), (3.3, at(1, -36, shouldered)), (4.1, at(1, 40, shouldered)),
        (4.8, at(-1, 24, shouldered)), (5.5, at(-1)))
    return celebrated(5.5, (0, at(-1)), *hop(0.2, low, turning, landed, 0.5, 360), *later)


def robot():
    def figure(left, right, yaw, height):
        return pelvis_at(height, 0.24) | {"Chest": (0, yaw), "Head": (0, -1.6 * yaw), "Weapon": (0.05, 1, 0)} | arm("Left", *left) | arm("Right", *right)

    up, down, ahead = (-85, 88, -80), (85, 88, -90), (0, 12, -90)
    figures = [figure(down, up, 0, 0.9), figure(ahead, ahead, 35, 0.8), figure(up, ahead, 0, 0.9), figure(ahead, ahead, -35, 0.8)]
    return through(*((i / 4 + held, pose) for i, pose in enumerate(figures) for held in (0, 0.19)), (1, figures[0]))


def greet():
    """Two hops, the second one all about, a wave on her toes, and she is shy again."""
    def at(side, height, hand, lift=0, tilt=0):
        return on_one_leg(0.5 * side) | {
            "At": (0.05 * side, height, 0), "Knees": (0, -10), "Head": (-6, 0, tilt), "StepLeft": (-0.13, ANKLE, 0, 60 * lift),
            "StepRight": (0.13, ANKLE, 0, 60 * lift), "Weapon": (0.25, -0.5, 0.8)} | reach("Left", hand, (1, -0.8, 0)) | reach(
                "Right", (0.38, 1, 0.2), (1, -0.6, 0))

    def hopping(height, left, right, lift=0, back=0, **more):
        return figure((0, height, 0), (-0.13, lift, back, -180 * back), (0.13, lift, back, -180 * back), (left, right), (0.4, 0.2, 0.8), Knees=(0, -10), **more)

    low = hopping(0.64, (-0.42, 0.9, -0.2), (0.46, 0.9, -0.1), Spine=(18,), Chest=(8,), Neck=(-20,))
    glad = hopping(1.28, (-0.6, 1.74, 0.1), (0.62, 1.5, 0.1), 0.56, -0.28, Chest=(-12,), tilt=8)
    landed = hopping(0.68, (-0.66, 1.16, 0.1), (0.6, 1.06, 0.1), Spine=(12,), Neck=(-12,))
    whirling = hopping(1.24, (-0.7, 1.4, 0), (0.66, 1.34, 0), 0.46, -0.16, Chest=(-6,))
    out, over, cheek = (-0.9, 1.2, 0.2), (-0.3, 2.04, 0.12), (-0.3, 1.5, 0.36)
    waves = ((1.66 + 0.28 * i, at(1 if i % 2 else -1, 0.97 if i % 2 else 0.87, over if i % 2 else out, i % 2, -8 if i % 2 else 18)) for i in range(5))
    later = turned_once(*waves, (3.1, at(1, 0.91, cheek, 0, -14)), (3.9, at(-1, 0.91, cheek, 0, 12)), (4.7, at(1, 0.91, cheek, 0, -14)), (5.5, at(1, 0.92, cheek)))
    return celebrated(5.5, (0, at(1, 0.92, cheek)), *hop(0.18, low, glad, landed, 0.42), *hop(0.8, landed, whirling, landed, 0.42, 360)[1:], *later)


def sway(share):
    bend, late = wave(share), wave(share - 0.1)
    return {"At": (0.12 * bend, 0.88, 0), "Pelvis": (0, 0, 4 * bend), "Spine": (0, 0, 12 * bend), "Chest": (0, 0, 12 * late),
            "Head": (0, 0, 10 * late), **feet(0.2), "Weapon": (0.3 * late, 0.9, 0.3),
            **arm("Left", -15, 104 - 30 * late, -60), **arm("Right", -15, 104 + 30 * late, -60)}


def bow():
    """She leaps like the star that she is, spins on a toe, and bows. Then there is a kiss for everybody."""
    def at(side, look=0):
        return resting(side, look) | reach("Right", (0.52, 1.14, 0.22), (1, -0.6, 0)) | {"Weapon": (0.12, 0.98, 0)}

    def star(at, left, right, hands, **more):
        return figure(at, left, right, hands, (0.12, 0.98, 0), **more)

    drawn = star((0, 0.62, -0.04), (-0.2, 0, 0, 0), (0.22, 0, 0, 0), ((-0.04, 1.06, 0.36), (0.44, 1, 0.3)), Spine=(20,), Chest=(14,), Neck=(-24,))
    shining = star((0, 1.4, 0), (-0.52, 0.72, 0, 30), (0.52, 0.72, 0, 30), ((-0.66, 1.74, 0.04), (0.6, 1.14, 0.1)), Chest=(-14,))
    landed = star((0.02, 0.64, 0), (-0.2, 0, 0.06, 0), (0.2, 0, -0.1, 20), ((-0.66, 1.2, 0.1), (0.56, 1.2, 0.16)), Spine=(12,), Neck=(-10,))
    toe, knee = (0.04, 0.06, 0, 46), (-0.22, 0.4, 0.04, 50)
    spun = star((0.03, 0.99, 0), knee, toe, ((-0.2, 1.3, 0.4), (0.44, 1.34, 0.26)), Chest=(-8,))
    done = star((0.1, 0.88, 0), (-0.3, 0, 0.1, 0), (0.2, 0, 0, 0), ((-0.72, 1.72, 0.12), (0.44, 1.6, 0.14)), Pelvis=(0, -6, 10), Spine=(-3, 6, -10), Chest=(-12, 0, -6),
                tilt=-10)
    other = done | {"At": (-0.12, 0.8, 0), "Pelvis": (0, 6, -12), "Spine": (-3, -6, 12), "Head": (4, 0, 12), "Weapon": (0.4, 0.9, 0.2)} | reach("Left", (-0.7, 1.1, 0.26), (1, -0.6, 0)) | reach(
        "Right", (0.5, 1.16, 0.26), (1, -0.6, 0))
    low = at(0) | {"At": (0.02, 0.78, -0.06), "Pelvis": (14,), "Spine": (20,), "Chest": (10,), "Neck": (-12,), "Head": (-14,),
                   "StepLeft": (0.02, ANKLE, -0.34, 40)} | reach("Right", (0.54, 1.05, 0.3), (1, -0.6, 0))
    heart, swept = reach("Left", (-0.02, 1.1, 0.44), (1, -0.4, 0)), reach("Left", (-0.66, 0.98, 0.2), (0.4, -0.6, -0.6))
    kiss = at(1, 10) | {"Head": (8, 0, 6)} | reach("Left", (-0.1, 1.5, 0.46), (1, -0.8, 0))
    blown = at(1, -24) | {"Head": (-8, 0, -6)} | reach("Left", (-0.5, 1.52, 0.4), (1, -1, 0))
    spin = ((moment, spun | {"Root": (0, yaw)}) for moment, yaw in ((1.12, 0), (1.24, 60), (1.42, 210), (1.6, 340), (1.7, 360)))
    later = turned_once((1.86, done), (2.16, other), (2.44, done), (2.7, done), (3, low | heart), (3.24, low | swept), (3.6, low | swept), (4, kiss), (4.3, kiss),
                        (4.55, blown), (5, blown), (5.5, at(-1)))
    return celebrated(5.5, (0, at(-1)), *hop(0.2, drawn, shining, landed, 0.5), *spin, *later)


def pirouette():
    """One turn on a toe. Then she shines at whoever watches, on one hip and on the other."""
    def star(at, left, right, hands, **more):
        return figure(at, left, right, hands, (0.1, 0.98, 0), **more)

    drawn = star((0.06, 0.76, 0), (-0.2, 0, -0.1, 20), (0.18, 0, 0.06, 0), ((-0.1, 1.1, 0.42), (0.52, 1.1, 0.14)), Spine=(10, 14), Chest=(4, 16), Neck=(-10, -24))
    spun = star((0.03, 0.99, 0), (-0.22, 0.42, 0.06, 50), (0.04, 0, 0, 46), ((-0.24, 1.84, 0.14), (0.46, 1.34, 0.2)), Chest=(-8,))
    landed = star((0, 0.76, 0), (-0.24, 0, 0.04, 0), (0.24, 0, 0, 0), ((-0.6, 1.1, 0.2), (0.56, 1.14, 0.16)), Spine=(8,), Neck=(-6,))
    shining = star((0.1, 0.9, 0), (-0.32, 0, 0.1, 0), (0.18, 0, 0, 0), ((-0.7, 1.76, 0.12), (0.46, 1.5, 0.14)), Pelvis=(0, -6, 10), Spine=(-3, 6, -10),
                   Chest=(-10, 0, -6), tilt=-10)
    other = star((-0.1, 0.89, 0), (-0.18, 0, 0, 0), (0.32, 0, 0.1, 0), ((-0.27, 1.02, 0.08), (0.56, 1.62, 0.14)), Pelvis=(0, 6, -10), Spine=(-3, -6, 10),
                 Chest=(-10, 0, 6), tilt=10)
    spin = ((moment, spun | {"Root": (0, yaw)}) for moment, yaw in ((0.44, 20), (0.56, 90), (0.72, 220), (0.88, 335), (0.96, 360)))
    later = turned_once((1.12, landed), (1.36, shining), (2.7, shining), (3, other), (4.2, other), (4.6, shining))
    return celebrated(4.6, (0, shining), (0.26, drawn), *spin, *later)


def flex():
    """All of him jumps, and his belly a little later. Then he stamps as wrestlers do, shows his arms, and pats what else he is proud of."""
    def at(side, height, left, right, look=0, lean=-6, elbow=(1, -0.3, 0)):
        return on_one_leg(side, look) | {"At": (0.08 * side, height, 0), "Chest": (lean, 0.5 * look), "Knees": (0, 34), "StepLeft": (-0.27, ANKLE, 0, 0),
                                         "StepRight": (0.27, ANKLE, 0, 0), "Weapon": (0.1, 0.9, 0.4)} | reach("Left", left, elbow) | reach("Right", right, elbow)

    def round_about(at, left, right, hands, **more):
        return figure(at, left, right, hands, (0.1, 0.9, 0.4), Knees=(0, 34), **more)

    low = round_about((0, 0.56, -0.04), (-0.28, 0, 0, 0), (0.28, 0, 0, 0), ((-0.6, 0.96, 0), (0.6, 1, 0.1)), Spine=(18,), Chest=(8,), Neck=(-20,))
    high = round_about((0, 1.24, 0), (-0.34, 0.52, 0, 10), (0.34, 0.52, 0, 10), ((-0.6, 1.74, 0.12), (0.6, 1.74, 0.12)), Chest=(-12,))
    landed = round_about((0, 0.5, 0), (-0.34, 0, 0, 0), (0.34, 0, 0, 0), ((-0.66, 1.2, 0.26), (0.66, 1.24, 0.26)), Spine=(8,), Neck=(-8,))
    tipped = round_about((-0.2, 0.84, 0), (-0.24, 0, 0, 0), (0.52, 0.46, 0, 0), ((-0.62, 1.06, 0.2), (0.6, 1.56, 0.12)), Pelvis=(0, 0, 18), Spine=(0, 0, -4), tilt=-10)
    stamped = round_about((0.06, 0.56, 0), (-0.3, 0, 0, 0), (0.36, 0, 0.04, 0), ((-0.62, 1.2, 0.3), (0.62, 1.2, 0.3)), Spine=(12,), Neck=(-10,))
    loose, tight = (((-out, up, 0.12), (out, up, 0.12)) for out, up in ((0.62, 1.52), (0.5, 1.66)))
    belly, tapped = ((-0.1, 1.06, ahead) for ahead in (0.6, 0.48))
    easy = (0.5, 1.06, 0.2)
    pats = ((3.1 + 0.18 * i, at(0, 0.84, tapped if i % 2 else belly, easy, 0, -12)) for i in range(6))
    return celebrated(5.5, (0, at(-0.5, 0.86, (-0.4, 1, 0.2), easy)), *hop(0.2, low, high, landed, 0.44),
                      (1.02, round_about((0, 0.78, 0), (-0.34, 0, 0, 0), (0.34, 0, 0, 0), ((-0.6, 1.2, 0.2), (0.6, 1.2, 0.2)))),
                      (1.3, tipped), (1.4, tipped), (1.56, stamped), (1.7, stamped), (1.94, at(0, 0.84, *tight, -34)), (2.25, at(0, 0.84, *tight, -34)),
                      (2.42, at(0, 0.78, *loose)), (2.6, at(0, 0.84, *tight, 34)), (2.9, at(0, 0.84, *tight, 34)), *pats, (4.4, at(0.8, 0.84, belly, easy, -30)),
                      (5, at(-0.8, 0.84, belly, easy, 26)))


def curled(height, pitch, tuck, spread):
    """The legs go by their angles, so that they turn with him."""
    legs = {bone + side: (angle * tuck,) for side in SIDES for bone, angle in (("Thigh", -100), ("Shin", 140), ("Foot", -40))}
    return {"At": (0, height, 0), "Pelvis": (pitch,), "Spine": (28 * tuck,), **legs, **arms(-20, 0.8 * spread, -55 - 40 * tuck)}


somersault = through((0, curled(0.95, 0, 0, 100)), (0.15, curled(0.8, 0, 0.55, 25)), (0.27, curled(1.5, 0, 0.4, 120)),
                     (0.6, curled(1.35, 350, 1, 25)), (0.72, curled(0.8, 360, 0.55, 40)), (0.88, curled(0.95, 360, 0, 100)),
                     (1, curled(0.95, 360, 0, 100)))


def present():
    """He clicks his heels in the air, hat in hand, kicks out a step, and bows. Then he leans on his cane, one heel out."""
    def leaning_on_it(look, tilt, lifted=0):
        return on_one_leg(1, look) | LEANING["Magpie"] | {"At": (0.1, 0.9, 0), "StepRight": (0.16, ANKLE, -0.04, 0), "StepLeft": (-0.17, ANKLE + 0.04, 0.24, -24, -14),
                                      "Head": (-3, 0, tilt), "Knees": (0, 10)} | reach("Right", (0.54, 1.33 + lifted, 0.2), (1, -0.6, -0.4)) | reach("Left", (-0.2, 1.02, 0.1), (1, 0, -0.4))

    def dancing(at, left, right, hands, cane=(0.3, 0.8, 0.5), **more):
        return figure(at, left, right, hands, cane, Knees=(0, 12), **more)

    low = dancing((0.08, 0.64, 0), (-0.14, 0, 0, 0), (0.2, 0, 0, 0), ((-0.5, 1, -0.14), (0.52, 1.06, 0)), (0.05, 0.5, 0.85), Spine=(16, 0, -8), Chest=(8,), Neck=(-16,))
    clicked = dancing((-0.04, 1.34, 0), (0.3, 0.66, 0, 30), (0.44, 0.74, 0, 30), ((-0.44, 1.86, 0.2), (0.62, 1.5, 0.1)), (0.35, 0.9, 0.1), Pelvis=(0, 0, 18),
                      Chest=(-8, 0, -10), tilt=-8)
    landed = dancing((-0.04, 0.66, 0), (-0.2, 0, 0, 0), (0.16, 0, -0.04, 10), ((-0.62, 1.3, 0.2), (0.6, 1.14, 0.16)), Spine=(12,), Neck=(-10,))
    kicked = dancing((0.08, 0.93, -0.04), (-0.28, 0.6, 0.42, -40), (0.14, 0, -0.02, 0), ((-0.6, 1.3, -0.1), (0.6, 1.44, 0.3)), (0.1, 0.5, 0.85), Pelvis=(-10,),
                     Spine=(-4, 14), tilt=8)
    other = dancing((-0.08, 0.93, -0.04), (-0.14, 0, -0.02, 0), (0.28, 0.6, 0.42, -40), ((-0.6, 1.3, 0.3), (0.6, 1.24, 0)), (0.35, 0.9, 0.1), Pelvis=(-10,),
                    Spine=(-4, -14), tilt=-8)
    between = dancing((0, 0.8, 0), (-0.16, 0, 0, 0), (0.16, 0, 0, 0), ((-0.6, 1.16, 0.16), (0.54, 1.2, 0.16)))
    hat = dancing((-0.04, 0.95, 0), (-0.14, 0, 0, 0), (0.16, 0, 0.02, 0), ((-0.36, 1.78, 0.26), (0.56, 1.42, 0.26)), Chest=(-8,), tilt=8)
    bowed = hat | {"At": (-0.06, 0.8, -0.06), "Pelvis": (12,), "Spine": (20,), "Chest": (8,), "Neck": (-12,), "Head": (-6, 0, 8),
                   "StepRight": (0.22, ANKLE, 0.28, -20)} | reach("Left", (-0.62, 1, 0.34), (0.6, -1, 0)) | reach("Right", (0.56, 1, 0.1), (1, 0, -0.5))
    taps = ((3.6 + 0.15 * i, leaning_on_it(30, -6, 0 if i % 2 else 0.16)) for i in range(6))
    return celebrated(5.5, (0, leaning_on_it(0, 6)), *hop(0.18, low, clicked, landed, 0.48), (1.04, kicked), (1.2, between), (1.36, other), (1.54, between),
                      (1.74, hat), (2.02, bowed), (2.26, bowed), (2.6, leaning_on_it(-24, 8)), (3.3, leaning_on_it(30, -6)), *taps, (4.8, leaning_on_it(-34, 12)))


def soft_shoe(share):
    side = wave(share)
    steps = {"Step" + name: ((0.12 + 0.26 * kick) * sign, ANKLE + 0.22 * kick, 0.36 * kick, -35 * kick)
             for name, sign in SIDES.items() for kick in [max(-side * sign, 0)]}
    return {"At": (0.08 * side, 0.82 + 0.11 * abs(side), 0), "Pelvis": (0, -16 * side), "Chest": (-6, 26 * side, -8 * side),
            "Head": (0, -10 * side, -8 * side), **steps, **arm("Left", -90, 104, -88), **arm("Right", -25, 42 + 25 * side, -75)}


def soar():
    """A ghost whirls up, swoops down on whoever watches, and giggles."""
    def at(height, left, right, tilt=0, yaw=0, trail=0.16, ahead=0, **more):
        return {"Root": (0, yaw), "At": (0, height, ahead), "Pelvis": (6, 0, 0.4 * tilt), "Spine": (2,), "Chest": (-6, 0, 0.4 * tilt), "Neck": (0,),
                "Head": (-6, 0, tilt), "Knees": (0, 4), "StepLeft": (-0.09, height - 0.86, ahead - trail, 40), "StepRight": (0.1, height - 0.8, ahead - trail - 0.1, 54),
                "Weapon": (0.25, 0.6, 0.7)} | reach("Left", left, (1, -0.6, 0)) | reach("Right", right, (1, -0.6, 0)) | more

    hidden, easy, up = (-0.44, 1.3, 0.34), (0.46, 1.3, 0.26), ((-0.5, 2.12, 0.1), (0.5, 2.12, 0.1))
    curled = at(0.84, (-0.16, 0.96, 0.36), (0.3, 0.98, 0.34), 0, -40, -0.1, Spine=(26,), Chest=(16,), Neck=(-20,), StepLeft=(-0.09, 0.2, -0.2, 50),
                StepRight=(0.1, 0.26, -0.26, 60))
    swooping = at(0.92, (-0.56, 1.3, 0.96), (0.54, 1.3, 0.96), 0, 720, 0.5, 0.5, Pelvis=(38,), Spine=(12,), Neck=(-40,), StepLeft=(-0.12, 0.5, -0.2, 70),
                  StepRight=(0.14, 0.6, -0.24, 76))
    drawn = at(1.36, (-0.5, 1.9, -0.06), (0.5, 1.9, -0.06), 0, 720, -0.1, -0.1, Chest=(-14,))
    giggles = ((2.1 + 0.18 * i, at(1.2 if i % 2 else 1, hidden, easy, 16 if i % 2 else 2, 720)) for i in range(8))
    return celebrated(5.5, (0, at(1.1, hidden, easy)), (0.22, curled), (0.56, at(1.36, *up, 0, 360)), (0.86, at(1.4, *up, 0, 700)), (1.1, drawn), (1.2, drawn),
                      (1.4, swooping), (1.8, swooping),
                      *giggles, (3.9, at(1.16, (-0.5, 1.72, 0.26), easy, -12, 720)), (4.7, at(1.06, (-0.56, 1.3, 0.26), easy, 12, 720)),
                      (5.5, at(1.1, hidden, easy, 0, 720)))


def boogie(share):
    side, beat = wave(share), wave(share, 2)
    return {"At": (0.14 * side, 0.86 + 0.05 * beat, 0), "Pelvis": (0, 30 * side, 8 * side), "Chest": (6, 22 * side, -12 * side),
            "Head": (0, -40 * side, 14 * side), **feet(0.18), "Weapon": (0.1 - 0.2 * side, 0.7, 0.7), **arm("Left", -70 + 18 * beat, 20, -50, 60),
            **arm("Right", -70 - 18 * beat, 20, -50)}


# Two for each hero, in the order of the design's "animation_index": the motion, its seconds, and the share of them at
# which its picture is taken.
VICTORIES = {
    "Cheer": (leap(), 5.5, 0.118), "Dance": (dance, 1, 0.68),
    "Triumph": (triumph(), 5.5, 0.43), "Stomp": (stomp, 1.6, 0.25),
    "Groom": (groom(), 5.5, 0.32), "Catwalk": (catwalk, 1.2, 0.2),
    "Salute": (salute(), 5.5, 0.45), "Robot": (robot(), 2, 0.3),
    "Greet": (greet(), 5.5, 0.36), "Sway": (sway, 2, 0.3),
    "Bow": (bow(), 5.5, 0.4), "Pirouette": (pirouette(), 4.6, 0.4),
    "Flex": (flex(), 5.5, 0.39), "Somersault": (somersault, 1.6, 0.26),
    "Present": (present(), 5.5, 0.33), "SoftShoe": (soft_shoe, 1, 0.25),
    "Soar": (soar(), 5.5, 0.2), "Boogie": (boogie, 1.2, 0.2)}
