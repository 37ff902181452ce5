"""What winners do."""
import math

from .bones import SIDES
from .rotations import from_angles, turned
from .poses import ANKLE, acted, arm, arms, ease, feet, pelvis_at, reach, through, wave
from .on_show import LEANING, PLANTED, hammer, on_one_leg, resting


def leap():
    """A fist and a knee go up, and then he flaps what wings he has."""
    crouched = on_one_leg() | {"At": (0, 0.68, 0), "Pelvis": (10,), "Spine": (16,), "Chest": (8,), "Neck": (-18,), "Head": (-8,),
                               **arm("Left", 34, 24, -70), **arm("Right", 20, 30, -80), "Weapon": (0.3, 0.5, 0.8)}
    flying = on_one_leg() | {"At": (0, 1.36, 0), "Pelvis": (-4, 14, 6), "Spine": (-4,), "Chest": (-10, -8, -8), "Neck": (4,), "Head": (-10, 0, 6),
                             "StepLeft": (-0.14, 0.5, -0.3, 60), "StepRight": (0.16, 0.86, 0.16, 20), "Knees": (0, 8),
                             **arm("Left", -30, 64, -96, 0, 20), **arm("Right", -30, 150, -22), "Weapon": (0.3, 0.6, 0.7)}
    flapped = resting(1, 40) | {"At": (0.1, 0.87, 0), "ClavicleLeft": (0, 0, -20), "ClavicleRight": (0, 0, 20), "Head": (-10, 0, 10)} | reach(
        "Left", (-0.52, 1.3, 0.04), (1, 0, -0.4)) | reach("Right", (0.62, 1.34, 0.14), (1, 0, -0.4))
    flaps = ((2.5 + 0.15 * i, resting(1, 40) if i % 2 else flapped) for i in range(6))
    return acted(5, (0, resting()), (0.22, crouched), (0.5, flying), (0.72, flying), (0.95, crouched), (1.35, resting(1, -34)), (2.2, resting(1, 40)),
                 *flaps, (3.6, resting(-1, 34)), (4.3, resting(-1, -40)), breaths=3)


def triumph():
    """He swings his hammer up, plants it before him, and beats his chest."""
    broad = {"Knees": (0, 24), "StepLeft": (-0.3, ANKLE, 0, 0), "StepRight": (0.3, ANKLE, 0, 0), "Shield": (-0.5, 0, 0.9)}
    up = on_one_leg(0.5) | broad | {"At": (0.05, 0.92, 0), "Chest": (-12, 0, 8), "Head": (-12, 0, -4)} | reach("Right", (0.5, 1.78, 0.1), (1, -0.4, 0)) | reach(
        "Left", (-0.52, 1.16, 0.24), (1, 0, 0)) | hammer(0.05, 0.96, -0.2)
    pumped = up | {"At": (0, 0.84, 0)} | reach("Right", (0.56, 1.52, 0.18), (1, -0.4, 0)) | reach("Left", (-0.5, 1.3, 0.3), (1, 0, 0))
    falling = up | {"At": (0.02, 0.88, 0), "Chest": (10,)} | reach("Right", (0.4, 1.5, 0.42), (1, -0.4, 0)) | hammer(0, 0.2, 1)
    struck = up | {"At": (0.06, 0.78, 0), "Spine": (8,), "Chest": (10,), "Head": (-6,)} | reach("Right", (0.46, 1.2, 0.24), (1, -0.4, 0)) | PLANTED

    def proud(side, look, fist=(-0.26, 0.96, 0.16)):
        return on_one_leg(side, look) | broad | LEANING["Bulwark"] | reach("Left", fist, (1, -0.4, 0))

    beats = ((3.5 + 0.2 * i, proud(0, 0, (-0.52, 1.24, 0.4)) if i % 2 else proud(0, 0, (-0.26, 1.28, 0.46)) | {"Chest": (-14,)}) for i in range(5))

    return acted(5.6, (0, falling), (0.3, up), (0.6, up), (0.85, pumped), (1.1, up), (1.35, pumped), (1.6, up), (1.9, up), (2.1, falling), (2.25, struck),
                 (2.7, proud(-0.6, 0)), (3.2, proud(-0.6, -20)), *beats, (4.7, proud(0.6, 30)), (5.2, proud(0.6, 0)), breaths=3)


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
    """A swipe of her claws, which she then licks clean."""
    def at(paw, side=-1, look=0, elbow=(1, -0.5, 0), **more):
        return resting(side, look) | reach("Left", paw, elbow) | more

    hip = (-0.37, 1.02, 0.08)
    licking, licked = (at((-0.38, 1.3 + up, 0.5), -1, 0, (1, -0.8, 0), Head=(14 - 60 * up, -14, 12)) for up in (0, 0.12))
    drawn = at((-0.62, 1.72, 0.05), -1, -30, At=(-0.04, 0.76, 0), Spine=(10, -14), Chest=(0, -24, 8))
    struck = at((0.16, 1.24, 0.5), 1, 36, At=(0.08, 0.78, 0), Spine=(12, 14), Chest=(2, 24, -6), Neck=(-14, -20), Head=(-10, -10))
    licks = ((moment, pose) for start in (1.7, 2.15, 2.6) for moment, pose in ((start, licking), (start + 0.22, licked)))
    return acted(5.6, (0, at(hip)), (0.24, drawn), (0.42, drawn), (0.56, struck), (0.85, struck), (1.3, at(hip, -1, 10)), *licks, (3.3, at(hip, 1, -36)),
                 (4.3, at(hip, 1, 24)), (5, at(hip)), breaths=3)


def catwalk(share):
    """On the spot, all in the hips: her paws are too wide to pass each other on one line."""
    side = wave(share)
    steps = {"Step" + name: (0.21 * sign, ANKLE + 0.28 * lift, 0.16 * lift, 24 * lift)
             for name, sign in SIDES.items() for lift in [max(-side * sign, 0)]}
    return {"At": (0.13 * side, 0.86 + 0.04 * abs(side), 0), "Pelvis": (0, 16 * side, 13 * side), "Knees": (0, 8),
            "Chest": (-8, -26 * side, -19 * side), "Head": (-8, 10 * side, 6 * side), **steps,
            **arm("Left", 40 * side, 42, -20, -50), **arm("Right", -10, 14, -105), "Weapon": (0.3, 0.9, 0.2)}


def salute():
    """He spins his rifle, clicks his heels, salutes, and shoulders it."""
    upright, shouldered = ((0.42, 1.08, 0.16), (0.3, 0.92, 0.1)), ((0.34, 1.12, 0.3), (0.3, 0.62, -0.75))

    def at(side, look=0, held=upright):
        return resting(side, look, 0.25) | {
            "At": (0.14 * side, 0.895, 0), "Pelvis": (0, 14 * side, 15 * side), "Spine": (-3, -14 * side, -17 * side), "Chest": (-6, 0.5 * look, -7 * side),
            "Weapon": held[1], **reach("Right", held[0], (1, -0.4, -0.3))}

    def spinning(turn_by):
        return at(-0.6, 16) | {"At": (-0.06, 0.86, 0), "Weapon": turned(from_angles(-turn_by), (0.1, 0.95, 0.1))} | reach(
            "Right", (0.46, 1.3, 0.44), (1, -0.6, 0))

    saluting = at(0) | {"At": (0, 0.94, 0), "Chest": (-10,), "Head": (-4, 0, 3), "Knees": (0, 14), "StepLeft": (-0.1, ANKLE, 0, 0),
                        "StepRight": (0.1, ANKLE, 0, 0)} | reach("Left", (-0.38, 1.76, 0.3), (1, 0, 0))
    spins = ((0.2 + turns * 0.55 + 0.07 * i, spinning(45 * i)) for turns in (0, 1) for i in range(8))
    return acted(6, (0, at(-1)), *spins, (1.35, spinning(0)), (1.65, at(-1) | {"StepRight": (0.4, ANKLE + 0.12, 0, 0)}), (1.85, saluting), (2.7, saluting),
                 (3.1, at(1, -36, shouldered)), (4, at(1, 40, shouldered)), (4.7, at(-1, 24, shouldered)), (5.4, at(-1)), breaths=3)


def robot():
    def figure(left, right, yaw, height):
        return pelvis_at(height, 0.24) | {"Chest": (0, yaw), "Head": (0, -1.6 * yaw), "Weapon": (0.05, 1, 0)} | arm("Left", *left) | arm("Right", *right)

    up, down, ahead = (-85, 88, -80), (85, 88, -90), (0, 12, -90)
    figures = [figure(down, up, 0, 0.9), figure(ahead, ahead, 35, 0.8), figure(up, ahead, 0, 0.9), figure(ahead, ahead, -35, 0.8)]
    return through(*((i / 4 + held, pose) for i, pose in enumerate(figures) for held in (0, 0.19)), (1, figures[0]))


def greet():
    """A hop, a wave with all of the arm, and she is shy again."""
    def at(side, height, hand, lift=0, tilt=0):
        return on_one_leg(0.5 * side) | {
            "At": (0.05 * side, height, 0), "Knees": (0, -10), "Head": (-6, 0, tilt), "StepLeft": (-0.13, ANKLE + lift, 0, 90 * lift),
            "StepRight": (0.13, ANKLE + lift, 0, 90 * lift), "Weapon": (0.25, -0.5, 0.8)} | reach("Left", hand, (1, -0.8, 0)) | reach(
                "Right", (0.38, 1 + 0.5 * lift, 0.2), (1, -0.6, 0))

    out, over, cheek = (-0.72, 1.46, 0.16), (-0.6, 1.74, 0.14), (-0.3, 1.5, 0.36)
    waves = ((0.85 + 0.22 * i, at(-1, 0.92, over if i % 2 else out, 0, 10 if i % 2 else 16)) for i in range(8))
    return acted(5.4, (0, at(1, 0.92, cheek)), (0.2, at(0, 0.74, (-0.4, 1.1, 0.2))), (0.42, at(0, 1.14, out, 0.24)), (0.52, at(0, 1.14, out, 0.24)),
                 (0.7, at(0, 0.8, out)), *waves, (3, at(1, 0.91, cheek, 0, -14)), (3.8, at(-1, 0.91, cheek, 0, 12)), (4.6, at(1, 0.91, cheek, 0, -14)), breaths=3)


def sway(share):
    bend, late = wave(share), wave(share - 0.1)
    return {"At": (0.12 * bend, 0.88, 0), "Pelvis": (0, 0, 4 * bend), "Spine": (0, 0, 12 * bend), "Chest": (0, 0, 12 * late),
            "Head": (0, 0, 10 * late), **feet(0.2), "Weapon": (0.3 * late, 0.9, 0.3),
            **arm("Left", -15, 104 - 30 * late, -60), **arm("Right", -15, 104 + 30 * late, -60)}


def bow():
    """Her lance goes up, a sweeping bow, and a kiss for everybody."""
    def at(side, look=0):
        return resting(side, look) | reach("Right", (0.52, 1.14, 0.22), (1, -0.6, 0)) | {"Weapon": (0.12, 0.98, 0)}

    high = at(0.6) | {"At": (0.05, 0.95, 0), "Chest": (-12, 0, 4), "Head": (-10, 0, -8)} | reach("Right", (0.48, 1.7, 0.12), (1, -0.4, 0)) | reach(
        "Left", (-0.56, 1.66, 0.2), (1, -0.6, 0))
    low = at(0) | {"At": (0.02, 0.78, -0.06), "Pelvis": (14,), "Spine": (20,), "Chest": (10,), "Neck": (-12,), "Head": (-14,),
                   "StepLeft": (0.02, ANKLE, -0.34, 40)} | reach("Right", (0.54, 1.05, 0.3), (1, -0.6, 0))
    heart, swept = reach("Left", (-0.02, 1.1, 0.44), (1, -0.4, 0)), reach("Left", (-0.66, 0.98, 0.2), (0.4, -0.6, -0.6))
    kiss = at(1, 10) | {"Head": (8, 0, 6)} | reach("Left", (-0.1, 1.5, 0.46), (1, -0.8, 0))
    blown = at(1, -24) | {"Head": (-8, 0, -6)} | reach("Left", (-0.5, 1.52, 0.4), (1, -1, 0))
    return acted(6, (0, at(-1)), (0.35, high), (0.9, high), (1.3, low | heart), (1.65, low | swept), (2.2, low | swept), (2.8, at(-1, 30)), (3.5, kiss),
                 (3.9, kiss), (4.2, blown), (4.8, blown), (5.4, at(-1, -20)), breaths=3)


def pirouette(share):
    rise = math.sin(math.pi * share)
    return {"Root": (0, 360 * ease(share)), "At": (0, 0.82 + 0.2 * rise, 0), "Chest": (-8 * rise,), "Head": (-10 * rise,),
            "StepRight": (0.08, ANKLE + 0.08 * rise, 0, 35 * rise), "StepLeft": (-0.12 - 0.3 * rise, ANKLE + 0.42 * rise, 0, 40 * rise),
            "Weapon": (0.05, 1, 0), **arms(-15, 50 + 65 * rise, -55)}


def flex():
    """Both arms, and then he pats what else he is proud of."""
    def at(side, height, left, right, look=0, lean=-6, elbow=(1, -0.3, 0)):
        return on_one_leg(side, look) | {"At": (0.08 * side, height, 0), "Chest": (lean, 0.5 * look), "Knees": (0, 34), "StepLeft": (-0.27, ANKLE, 0, 0),
                                         "StepRight": (0.27, ANKLE, 0, 0), "Weapon": (0.1, 0.9, 0.4)} | reach("Left", left, elbow) | reach("Right", right, elbow)

    loose, tight = (((-out, up, 0.12), (out, up, 0.12)) for out, up in ((0.62, 1.52), (0.5, 1.66)))
    belly, tapped = ((-0.1, 1.06, ahead) for ahead in (0.6, 0.48))
    easy = (0.5, 1.06, 0.2)
    pats = ((2.5 + 0.18 * i, at(0, 0.84, tapped if i % 2 else belly, easy, 0, -12)) for i in range(6))
    return acted(5.6, (0, at(-0.5, 0.86, (-0.4, 1, 0.2), easy)), (0.3, at(0, 0.76, *loose)), (0.55, at(0, 0.84, *tight, -34)), (1, at(0, 0.84, *tight, -34)),
                 (1.2, at(0, 0.78, *loose)), (1.45, at(0, 0.84, *tight, 34)), (1.9, at(0, 0.84, *tight, 34)), *pats, (3.9, at(0.8, 0.84, belly, easy, -30)),
                 (4.8, at(-0.8, 0.84, belly, easy, 26)), breaths=3)


def curled(height, pitch, tuck, spread):
    """The legs go by their angles, so that they turn with him."""
    legs = {bone + side: (angle * tuck,) for side in SIDES for bone, angle in (("Thigh", -100), ("Shin", 140), ("Foot", -40))}
    return {"At": (0, height, 0), "Pelvis": (pitch,), "Spine": (28 * tuck,), **legs, **arms(-20, 0.8 * spread, -55 - 40 * tuck)}


somersault = through((0, curled(0.95, 0, 0, 100)), (0.15, curled(0.74, 0, 0.55, 25)), (0.27, curled(1.5, 0, 0.4, 120)),
                     (0.6, curled(1.35, 350, 1, 25)), (0.72, curled(0.74, 360, 0.55, 40)), (0.88, curled(0.95, 360, 0, 100)),
                     (1, curled(0.95, 360, 0, 100)))


def present():
    """He lifts his hat a little, bows, and leans on his cane, one heel out."""
    def leaning_on_it(look, tilt, lifted=0):
        return on_one_leg(1, look) | LEANING["Magpie"] | {"At": (0.1, 0.9, 0), "StepRight": (0.16, ANKLE, -0.04, 0), "StepLeft": (-0.17, ANKLE + 0.04, 0.24, -24, -14),
                                      "Head": (-3, 0, tilt), "Knees": (0, 10)} | reach("Right", (0.54, 1.33 + lifted, 0.2), (1, -0.6, -0.4)) | reach("Left", (-0.2, 1.02, 0.1), (1, 0, -0.4))

    twirled = on_one_leg(-1) | {"Weapon": (0.3, 0.8, 0.5)} | reach("Right", (0.56, 1.42, 0.26), (1, -0.5, 0)) | reach("Left", (-0.56, 1.3, 0.24), (0.6, -1, 0))
    hat = twirled | {"Head": (8, 0, 8)} | reach("Left", (-0.36, 1.74, 0.28), (1, -0.3, 0))
    bowed = hat | {"At": (-0.06, 0.84, -0.04), "Pelvis": (12,), "Spine": (18,), "Chest": (8,), "Neck": (-12,), "Head": (-6, 0, 8),
                   "StepRight": (0.2, ANKLE, 0.24, -20)} | reach(
        "Left", (-0.6, 1.04, 0.34), (0.6, -1, 0)) | reach("Right", (0.56, 1, 0.1), (1, 0, -0.5))
    taps = ((3.6 + 0.15 * i, leaning_on_it(30, -6, 0 if i % 2 else 0.16)) for i in range(6))
    return acted(6, (0, leaning_on_it(0, 6)), (0.3, twirled), (0.6, hat), (0.95, hat), (1.35, bowed), (1.9, bowed), (2.4, leaning_on_it(-24, 8)),
                 (3.3, leaning_on_it(30, -6)), *taps, (4.9, leaning_on_it(-34, 12)), (5.5, leaning_on_it(0, 6)), breaths=3)


def soft_shoe(share):
    side = wave(share)
    steps = {"Step" + name: ((0.12 + 0.26 * kick) * sign, ANKLE + 0.22 * kick, 0.36 * kick, -35 * kick)
             for name, sign in SIDES.items() for kick in [max(-side * sign, 0)]}
    return {"At": (0.08 * side, 0.82 + 0.11 * abs(side), 0), "Pelvis": (0, -16 * side), "Chest": (-6, 26 * side, -8 * side),
            "Head": (0, -10 * side, -8 * side), **steps, **arm("Left", -90, 104, -88), **arm("Right", -25, 42 + 25 * side, -75)}


def soar():
    """A ghost whirls up, and giggles."""
    def at(height, left, right, tilt=0, yaw=0, trail=0.16):
        return {"Root": (0, yaw), "At": (0, height, 0), "Pelvis": (6, 0, 0.4 * tilt), "Spine": (2,), "Chest": (-6, 0, 0.4 * tilt), "Head": (-6, 0, tilt),
                "Knees": (0, 4), "StepLeft": (-0.09, height - 0.86, -trail, 40), "StepRight": (0.1, height - 0.8, -trail - 0.1, 54),
                "Weapon": (0.25, 0.6, 0.7)} | reach("Left", left, (1, -0.6, 0)) | reach("Right", right, (1, -0.6, 0))

    hidden, easy, up = (-0.44, 1.3, 0.34), (0.46, 1.3, 0.26), ((-0.54, 2.1, 0.1), (0.54, 2.1, 0.1))
    giggles = ((1.9 + 0.16 * i, at(1.08 + 0.05 * (i % 2), hidden, easy, 10, 360)) for i in range(8))
    return acted(5.4, (0, at(1.1, hidden, easy)), (0.3, at(0.98, (-0.34, 1.04, 0.3), (0.34, 1.04, 0.3))), (1.1, at(1.36, *up, 0, 360)),
                 (1.4, at(1.34, *up, 0, 360)), *giggles, (3.9, at(1.16, (-0.5, 1.72, 0.26), easy, -12, 360)), (4.7, at(1.06, (-0.56, 1.3, 0.26), easy, 12, 360)),
                 (5.4, at(1.1, hidden, easy, 0, 360)), breaths=2)


def boogie(share):
    side, beat = wave(share), wave(share, 2)
    return {"At": (0.14 * side, 0.86 + 0.05 * beat, 0), "Pelvis": (0, 30 * side, 8 * side), "Chest": (6, 22 * side, -12 * side),
            "Head": (0, -40 * side, 14 * side), **feet(0.18), "Weapon": (0.1 - 0.2 * side, 0.7, 0.7), **arm("Left", -70 + 18 * beat, 20, -50, 60),
            **arm("Right", -70 - 18 * beat, 20, -50)}


# Two for each hero, in the order of the design's "animation_index": the motion, its seconds, and the share of them at
# which its picture is taken.
VICTORIES = {
    "Cheer": (leap(), 5, 0.13), "Dance": (dance, 1, 0.68),
    "Triumph": (triumph(), 5.6, 0.17), "Stomp": (stomp, 1.6, 0.25),
    "Groom": (groom(), 5.6, 0.07), "Catwalk": (catwalk, 1.2, 0.2),
    "Salute": (salute(), 6, 0.4), "Robot": (robot(), 2, 0.3),
    "Greet": (greet(), 5.4, 0.2), "Sway": (sway, 2, 0.3),
    "Bow": (bow(), 6, 0.55), "Pirouette": (pirouette, 1.4, 0.22),
    "Flex": (flex(), 5.6, 0.14), "Somersault": (somersault, 1.6, 0.26),
    "Present": (present(), 6, 0.14), "SoftShoe": (soft_shoe, 1, 0.25),
    "Soar": (soar(), 5.4, 0.24), "Boogie": (boogie, 1.2, 0.2)}
