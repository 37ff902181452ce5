"""How heroes get up after a blow: each in his own manner, out of a few poses that all go through."""
import typing

from .poses import ANKLE, AT_EASE, arm, feet, flowing, toe_free
from .stances import STANCES


class Rise(typing.NamedTuple):
    """How heavy somebody is, and how he bears that."""
    weight: float = 0.4  # a heavy one strains longer on his knee, and comes up later
    apart: float = 0.16  # from the middle to either foot
    hop: float = 0  # metres by which he springs up, instead of kneeling
    pride: float = 1  # how far he throws his chest out once he is up


RISES = {"Bulwark": Rise(1, 0.27), "Corona": Rise(0.5, pride=2.2), "Kestrel": Rise(0.1, pride=1.4), "Lynx": Rise(hop=0.34, apart=0.22),
         "Magpie": Rise(hop=0.12, apart=0.12, pride=1.6), "Pangolin": Rise(0.9, 0.25, pride=0.5), "Shrike": Rise(0.4, pride=0.8),
         "Willow": Rise(hop=0.24), "Wisp": Rise(hop=0.3, apart=0.12)}


def steps(left, right):
    """Each foot's place and pitch, and its toe isn't in the floor."""
    return {"Step" + side: (x, toe_free(y, pitch), z, pitch) for side, (x, y, z, pitch) in (("Left", left), ("Right", right))}


def moving(*keys):
    return flowing(*((moment, AT_EASE | pose) for moment, pose in keys))


def get_up(hero, way):
    """His head and chest come first, over the hand that presses on the floor, then his hips, and his feet go below him. The
    hand itself, and the pose in which he really lies, are up to whoever shows it."""
    rise = RISES[hero]
    stands = STANCES[hero][0](0)
    x, wide = rise.apart, {"Knees": (0, 14 + 60 * max(rise.apart - 0.16, 0))}
    if way == "FaceUp":
        curls = {"At": (0, 0.15, 0), "Pelvis": (-76,), "Spine": (22,), "Chest": (18, -10, 6), "Neck": (14,), "Head": (8,), **wide,
                 **steps((-x, 0.1, 0.7, -30), (x, ANKLE, 0.5, 0))}
        props = {"At": (0.03, 0.19, 0), "Pelvis": (-34, -14, 22), "Spine": (14, 0, 12), "Chest": (12, -8, 8), "Neck": (-4, 16, -20), **wide,
                 **steps((-x, ANKLE, 0.46, 0), (x + 0.04, ANKLE, 0.34, 0))}
    else:
        curls = {"At": (0, 0.17, 0), "Pelvis": (84,), "Spine": (-16,), "Chest": (-20,), "Neck": (-26,), "Head": (-10,), **wide,
                 **steps((-x, 0.14, -0.85, 70), (x, 0.14, -0.8, 70))}
        props = {"At": (0, 0.3, -0.05), "Pelvis": (62, 10, 8), "Spine": (-10,), "Chest": (-12, 10, 6), "Neck": (-34,), "Knees": (0, 40),
                 **steps((-x, 0.14, -0.62, 60), (x + 0.06, 0.14, -0.3, 50))}
    if way == "Sitting":  # or on his knees
        curls = props = {"At": (0, 0.34, -0.04), "Pelvis": (14, 0, 8), "Spine": (18,), "Chest": (16, 0, 6), "Neck": (-8,), "Knees": (0, 22),
                         **steps((-x, 0.14, -0.2, 50), (x + 0.03, ANKLE, 0.3, 0))}
    if rise.hop:
        return moving((0, curls), (0.09, curls), *spring(rise, way, props, stands), (1, stands))
    kneels = {"At": (-0.02, 0.42, 0.02), "Pelvis": (42, 8, 14), "Spine": (20, 0, 8), "Chest": (14, 0, 6), "Neck": (-30, 0, -12), **wide,
              **steps((-x, 0.14, -0.42, 62), (x + 0.03, ANKLE, 0.3, 0))}
    strains = kneels | {"At": (0, 0.42 + 0.08 * (1 - rise.weight), 0.06), "Pelvis": (44, 4, 8), "Neck": (-16,)}
    heaves = {"At": (0.02, 0.7, 0.1), "Pelvis": (40, -4, -4), "Spine": (14,), "Chest": (10,), "Neck": (-30,), **wide,
              **steps((-x, 0.12, -0.2, 34), (x, ANKLE, 0.16, 0))}
    tall = {"At": (0, 0.96, 0), "Pelvis": (-3 * rise.pride,), "Spine": (-5 * rise.pride,), "Chest": (-8 * rise.pride,),
            "Neck": (5 * rise.pride,), "Knees": stands["Knees"], **feet(x)}
    late = 0.07 * rise.weight
    return moving((0, curls), (0.13 + late, curls), (0.28 + late, props), (0.43 + late, kneels), (0.52 + late, strains), (0.65 + late, heaves),
                   (0.82 + late / 2, tall), (1, stands))


def spring(rise, way, props, stands):
    """Both feet at once below him, and off the floor."""
    x = rise.apart
    tucks = {"At": (0, 0.3, 0), "Pelvis": (22,), "Spine": (26,), "Chest": (18,), "Neck": (-34,), "Knees": (0, 26), **steps((-x, 0.08, 0.1, 12), (x, 0.08, 0.16, 12))}
    pushes = {"At": (0, 0.62, 0.02), "Pelvis": (20,), "Spine": (14,), "Chest": (8,), "Neck": (-24,), "Knees": (0, 20), **steps((-x, 0.06, 0, 8), (x, 0.06, 0.04, 8))}
    leaps = {"At": (0, 0.93, 0), "Pelvis": (4,), "Spine": (-8,), "Chest": (-10,), "Neck": (4,), "Knees": (0, 12),
             **steps((-x, 0.06, -0.08, 46), (x, 0.06, -0.04, 46))}
    hangs = {"At": (0, 0.92 + rise.hop, 0), "Pelvis": (8,), "Spine": (4,), "Neck": (-10,), "Knees": (0, 24),
             **steps((-x, 0.44 + rise.hop, -0.14, 50), (x, 0.56 + rise.hop, 0.1, 20))}
    lands = {"At": (0, stands["At"][1] - 0.24, 0), "Pelvis": (20,), "Spine": (12,), "Chest": (6,), "Neck": (-24,), "Knees": (0, 24), **feet(x)}
    if way == "FaceUp":  # he rolls back onto his shoulders first
        rolls = {"At": (0, 0.4, -0.12), "Pelvis": (-128,), "Spine": (34,), "Chest": (30,), "Neck": (30,), "Knees": (0, 12),
                 "StepLeft": (-x, 0.82, 0.1, -90), "StepRight": (x, 0.86, 0.0, -90)}
        props = {"At": (0, 0.18, 0), "Pelvis": (-24,), "Spine": (26,), "Chest": (18,), "Neck": (-6,), "Knees": (0, 18),
                 **steps((-x, 0.16, 0.34, 0), (x, 0.16, 0.38, 0))}
        yield 0.19, rolls
    yield 0.29, props
    yield 0.37, tucks
    yield 0.45, pushes
    yield 0.53, leaps
    yield 0.63, hangs
    if stands["At"][1] < 1:  # or he hovers
        yield 0.76, lands
