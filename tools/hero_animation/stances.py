"""How each hero stands: seen from behind, his outline says who he is."""
from .poses import ANKLE, arm, carry, ease, leaning, wave


def idle(share):
    """The weight is on the left leg. The legs keep still: he breathes with chest, head and arms."""
    breath, late = wave(share), wave(share - 0.12)
    pitch, roll = leaning(4, 90, 16)
    return {"At": (-0.03, 0.92, 0), "Pelvis": (pitch, 16, roll), "Spine": (0, -16, 4), "Knees": (10, 14),
            "Rise": (0, 0.02 * breath), "Chest": (1 - 4 * breath, 6, 1), "Neck": (-2 + 4 * late, -6, 1),
            "StepLeft": (-0.17, ANKLE, 0.05, 0), "StepRight": (0.23, ANKLE, -0.07, 0),
            **arm("Left", -4 + 2 * late, 20 + 3 * breath, -48 - 4 * late, 0, 12), **carry(3.5 * late)}


def bulwark(share):
    """A tower on broad feet."""
    breath, late = wave(share), wave(share - 0.12)
    return idle(share) | {
        "At": (0, 0.87 + 0.006 * breath, 0), "Pelvis": (4,), "Spine": (1,), "Knees": (0, 24), "Chest": (2 - 4 * breath, -8),
        "Neck": (-4 + 4 * late, 8), "StepLeft": (-0.3, ANKLE, 0.06, 0), "StepRight": (0.3, ANKLE, -0.06, 0),
        **arm("Left", -22 + 2 * late, 36 + 3 * breath, -58 - 3 * late, 0, 10), **arm("Right", 10, 40, -90 - 2 * late, 20, -70)}


def corona(share):
    """A star: one hip out, a hand on it."""
    sway = wave(share)
    return idle(share) | {
        "At": (-0.08 - 0.015 * sway, 0.91, 0), "Pelvis": (0, 8, -9 - 2 * sway), "Spine": (-3, -8, 9 + 2 * sway), "Knees": (6, 16),
        "Chest": (-4, 0, 4 + sway), "Neck": (0, 0, -6 - 3 * sway), "StepLeft": (-0.12, ANKLE, 0, 0),
        "StepRight": (0.26, ANKLE, 0.04, 0), **arm("Left", 22, 52 + sway, -105, 0, 30)}


def kestrel(share):
    """A bird: light on his feet, his head turning in jerks."""
    hop, look = wave(share, 2), max(-1, min(3 * wave(share - 0.1), 1))
    return idle(share) | {
        "At": (0, 0.885 + 0.014 * hop, 0), "Pelvis": (8, 14), "Spine": (2, -14), "Knees": (10, 12), "Chest": (4, -4),
        "Neck": (-12, 13 * look, 5 * look), "StepLeft": (-0.16, ANKLE, 0.12, 0), "StepRight": (0.18, ANKLE + 0.03, -0.14, 14),
        **arm("Left", 16, 34 + 5 * hop, -50, 0, 0)}


def lynx(share):
    """Ready to pounce."""
    side, breath = wave(share), wave(share, 2)
    return idle(share) | {
        "At": (0.05 * side, 0.78 + 0.012 * breath, -0.02), "Pelvis": (14, 22, 3 * side), "Spine": (6, -22, -3 * side),
        "Knees": (12, 20), "Chest": (6, 0, -4 * side), "Neck": (-20, 0, 5 * side), "StepLeft": (-0.24, ANKLE, 0.16, 0),
        "StepRight": (0.26, ANKLE + 0.04, -0.18, 18), **arm("Left", -30 + 4 * side, 34, -75 - 5 * breath, 25, 0)}


def magpie(share):
    """A gentleman: one foot back with its heel up, the great glove playing."""
    play, sway = wave(share, 2), wave(share)
    return idle(share) | {
        "At": (-0.07, 0.93, 0), "Pelvis": (0, 6, -5 - 2 * sway), "Spine": (-3, -6, 6 + 4 * sway), "Knees": (4, 6),
        "Chest": (-3, 0, 4 * sway), "Neck": (2, 0, -5 - 5 * sway),
        "StepLeft": (-0.16, ANKLE, 0, 0), "StepRight": (0.12, ANKLE + 0.075, -0.16, 16),
        **arm("Left", -24, 44 + 6 * sway, -88 - 12 * play, 24 * play, -10)}


def pangolin(share):
    """Leans back against his shell, knees wide."""
    breath, rock = wave(share), wave(share - 0.2)
    return idle(share) | {
        "At": (0, 0.8 + 0.01 * breath, 0.04), "Pelvis": (-6,), "Spine": (-2 - 2 * breath, 0, 5 * rock),
        "Knees": (0, 38), "Chest": (4 - 3 * breath, 5 * rock), "Neck": (6 + 5 * breath, -5 * rock, -6 * rock),
        "StepLeft": (-0.27, ANKLE, 0, 0), "StepRight": (0.27, ANKLE, 0, 0),
        **arm("Left", 4, 42 + 6 * breath, -70 - 5 * rock, 0, 15)}


def shrike(share):
    """A marksman: upright, half turned, one foot ahead."""
    breath = wave(share)
    return idle(share) | {
        "At": (0, 0.925 + 0.008 * breath, 0), "Pelvis": (-2, 30), "Spine": (0, -30), "Knees": (28, 10),
        "Chest": (-4 - 4 * breath, 14), "Neck": (4 + 4 * breath, -14),
        "StepLeft": (-0.12, ANKLE, 0.14, 0), "StepRight": (0.15, ANKLE, -0.12, 0),
        **arm("Left", 10, 22 + 6 * breath, -20 - 6 * breath)}


def willow(share):
    """Toes together, swaying like a reed."""
    bend, late = wave(share), wave(share - 0.12)
    return idle(share) | {
        "At": (0.035 * bend, 0.93, 0), "Pelvis": (0, 0, 3 * bend), "Spine": (0, 0, 6 * bend), "Knees": (0, -12),
        "Chest": (0, 0, 6 * late), "Neck": (0, 0, 7 * late), "StepLeft": (-0.14, ANKLE, 0, 0), "StepRight": (0.14, ANKLE, 0, 0),
        **arm("Left", 2, 56 - 9 * late, -12, -20)}


def wisp(share):
    """A ghost has no use for the floor."""
    drift, late = wave(share), wave(share - 0.2)
    return idle(share) | {
        "At": (0, 1.12 + 0.045 * drift, 0), "Pelvis": (7, 0, 2 * late), "Spine": (2,), "Knees": (0, 4), "Chest": (-3, 0, -2 * late),
        "Neck": (-6 + 2 * late,), "StepLeft": (-0.09, ANKLE + 0.2 + 0.055 * late, -0.1, 34),
        "StepRight": (0.1, ANKLE + 0.27 + 0.05 * late, -0.2, 46), **arm("Left", -30 + 4 * late, 48 + 5 * drift, -36, 20)}


def waiting(stance, breaths, aside, *looks):
    """He stands for so many breaths. For a while his weight goes so many metres to the other leg, and now and then he looks
    about: from and until a share of the time, by so many degrees. A raised weapon turns his head back."""
    def motion(share):
        def between(start, end):
            return ease(max(0, min((share - start) / 0.08, (end - share) / 0.08, 1)))

        pose = stance(share * breaths)
        shift, look = aside * between(0.35, 0.85), sum(degrees * between(start, end) for start, end, degrees in looks)
        moved = {"At": (shift, 0, 0), "Pelvis": (0, 0, 60 * shift), "Spine": (0, 0, -110 * shift),
                 "Neck": (0, look, 50 * shift - 0.2 * look)}
        return pose | {name: tuple(a + b for a, b in zip((*pose[name], 0, 0), change)) for name, change in moved.items()}

    return motion


# The stance, the seconds of a breath, and how he waits in it. Who isn't named has the usual one.
STANCES = {
    "Bulwark": (bulwark, 2.8, (3, 0.1, (0.08, 0.28, -32), (0.55, 0.75, 26))),
    "Corona": (corona, 2.4, (3, 0.16, (0.12, 0.3, 30), (0.5, 0.66, -34))),
    "Kestrel": (kestrel, 1.6, (4, 0.1, (0.1, 0.26, 38), (0.26, 0.42, -40), (0.7, 0.9, 30))),
    "Lynx": (lynx, 2, (4, 0.08, (0.15, 0.32, -42), (0.55, 0.8, 36))),
    "Magpie": (magpie, 2.4, (3, 0.04, (0.1, 0.3, 34), (0.6, 0.8, -36))),
    "Pangolin": (pangolin, 3, (3, 0.06, (0.2, 0.36, -34), (0.62, 0.8, 34))),
    "Shrike": (shrike, 2.6, (3, 0.07, (0.08, 0.4, -34), (0.4, 0.8, 32))),
    "Willow": (willow, 2.8, (3, 0.06, (0.15, 0.35, 32), (0.6, 0.8, -32))),
    "Wisp": (wisp, 2.4, (3, 0.08, (0.12, 0.32, -36), (0.55, 0.75, 36)))}
USUAL_STANCE = idle, 2, (4, 0.09, (0.12, 0.28, -34), (0.6, 0.8, 32))
