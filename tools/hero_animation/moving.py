"""How heroes run, turn, fall and get up."""
import math
import typing

from .bones import SIDES
from .rotations import from_angles, pointed, turned, undone
from .poses import ANKLE, AT_EASE, arm, ease, feet, flowing, held_at, hung, leaning, reach, toe_free, wave
from .assets import FPS

# A foot on the floor moves back just as fast as the hero runs. Heroes run at 4 to 7 metres a second: there are clips for
# either end, and what lies between is a blend that keeps the beat, so that feet don't slide at any speed.
RUN_SPEED = 7
JOG_SPEED = 4.55


class Stride(typing.NamedTuple):
    """How heavy somebody is, and how he moves that. His feet may be on the floor for less time than he likes: his legs are
    only so long."""
    frames: int = 16  # of both steps
    on_floor: float = 0.31  # each foot's share of the time
    reach: float = 0.47  # metres ahead of him, at most
    lift: float = 0.42  # how high a foot goes up behind him
    knee: float = 0  # and how much higher than that before him
    trail: float = 1.7  # how far it stays behind
    springs: float = 0  # how much he goes by his toes
    height: float = 0.84  # of his hips
    bounce: float = 0.08
    landing: float = 0.03  # when he is lowest: after a foot has been below him
    drop: float = 10  # degrees by which his hips sink on the side of the free leg
    shoulders: float = 7  # and his shoulders on the other one
    twist: float = 18
    lean: float = 14  # of his trunk, from the hips, at full speed
    sway: float = 1  # how much he makes of it straight ahead, where one sees him from behind and nothing of how far he steps

    @property
    def seconds(self):
        return self.frames / FPS


HEAVY = Stride(frames=13, on_floor=0.48, reach=0.53, lift=0.13, trail=0.5, height=0.77, bounce=0.045, landing=-0.1, drop=15, shoulders=15, twist=22, knee=0.12, sway=0.4)
LIGHT = Stride(frames=14, on_floor=0.3, lift=0.46, knee=0.32, trail=1.6, springs=0.7, height=0.86, bounce=0.09, drop=6, shoulders=5)
HURRIED = Stride(frames=12, on_floor=0.3, lift=0.5, knee=0.32, trail=1.5, springs=0.5, height=0.82, bounce=0.05, drop=7, twist=24)
PRIM = Stride(frames=13, on_floor=0.34, reach=0.47, lift=0.32, knee=0.4, trail=1.2, springs=0.5, height=0.88, bounce=0.05, drop=6, shoulders=5, twist=18, sway=1.2)
LOW = Stride(frames=15, on_floor=0.36, reach=0.56, lift=0.22, knee=0.3, trail=1.2, height=0.71, bounce=0.025, drop=4, shoulders=2, twist=10)
GRAND = Stride(frames=15, on_floor=0.28, reach=0.5, lift=0.3, knee=0.36, trail=1.1, springs=0.6, height=0.87, bounce=0.09, drop=13, shoulders=10, twist=26)

# Who isn't named does as Kestrel does.
STRIDES = {"Heavy": (HEAVY, ("Bulwark", "Pangolin")), "Light": (LIGHT, ("Lynx", "Willow", "Wisp")), "Prim": (PRIM, ("Magpie",)),
           "Low": (LOW, ("Shrike",)), "Grand": (GRAND, ("Corona",)), "Hurried": (HURRIED, ("Each",))}


def step(share, speed, on_floor, stride, lift):
    """How far ahead and how high a foot is, and its pitch. It is under the body at 0, and on the floor for a share of the
    time. Then it stays behind him for a while, where a skirt or coat doesn't hide it."""
    reach = speed * stride.seconds * on_floor / 2
    effort = speed / RUN_SPEED
    share = (share + on_floor / 2) % 1
    heel = 22 * stride.springs  # he comes down on his toes, and goes off by them
    if share <= on_floor:
        ahead = 1 - 2 * share / on_floor
        pitch = heel * ahead * ahead - 18 * ahead * abs(ahead)
        return reach * ahead, max(0.05 * ahead * ahead, toe_free(0, pitch) - ANKLE), pitch
    flown = (share - on_floor) / (1 - on_floor)
    follow_through = stride.trail * effort * flown * (1 - flown) * (2 * flown - 1)
    high = lift * math.sin(math.pi * flown ** 0.7) * (1 - 0.6 * flown) + stride.knee * math.sin(math.pi * flown ** 2.2)
    high *= ease(min(3.5 * flown, 3.5 * (1 - flown), 1))  # or both feet would be high up between two steps, and he would float
    pitch = heel + 18 - 36 * flown + 45 * min(lift / 0.4, 1) * math.sin(math.pi * flown) * (1 - flown)
    return (reach * (2 * ease(flown) ** 2 - 1) + follow_through,
            max(0.05, toe_free(0, heel + 18 - 36 * flown) - ANKLE) + effort * high, pitch)


def pumping(forward):
    """The free arm: from behind, one sees the fist beside the head, and then the elbow out and the fist at the hip."""
    upper, lower = (-0.85, 0.1 * forward - 0.3, 0.55 * forward), (-0.35 - 0.15 * forward, 0.1 + 0.8 * forward, 0.45)
    shoulder = pointed(*upper)
    return {"ShoulderLeft": shoulder, "ElbowLeft": pointed(*turned(undone(from_angles(*shoulder)), lower))}


def run(heading, speed=RUN_SPEED, curve=0, stride=HURRIED):
    """Towards a heading: 0 is forward, 90 right. The hips turn into the run, or away from it when he runs backward; the
    spine turns back to the aim. In a curve to the left (-1) or right (1) he leans into it."""
    right, forward = math.sin(math.radians(heading)), math.cos(math.radians(heading))
    effort = speed / RUN_SPEED
    way = 1 if forward > -0.1 else -1  # the legs run forward or backward
    hips, knees = (50 * right, 78 * right) if way > 0 else (-38 * right, -45 * right)
    on_floor = min(stride.on_floor / effort ** 0.6, 2 * stride.reach / (speed * stride.seconds)) * (1 - 0.1 * abs(right))
    sways = stride.sway * max(forward, 0) ** 2
    lift = stride.lift * (1 if way > 0 else 0.6) + 0.12 * sways
    apart = 0.18 - 0.08 * abs(right)  # from the middle to either foot, so that no shoe hides the other
    drop, shoulders, twist = stride.drop + 8 * sways, stride.shoulders + 5 * sways, stride.twist + 8 * sways
    bounce = stride.bounce + 0.03 * sways

    def motion(share):
        # Down at once, and longer up. Chest and head come down a little later.
        sunk, late = (effort * (math.cos(beat) + 0.25 * math.cos(2 * beat))
                      for beat in (4 * math.pi * (share - stride.landing - delay) for delay in (0, 0.08)))
        # 1 on the left foot, -1 on the right
        weight, follow_weight, nod = (math.cos(2 * math.pi * (share - delay)) for delay in (0.03, 0.09, 0.16))
        swing, follow = (effort ** 0.5 * wave(share - delay) * way for delay in (0, 0.04))
        yaw = hips - twist * swing
        lean = stride.lean * effort ** 0.5 * (1 if way > 0 else 0.5)
        bow = 16 * effort * max(-forward, 0)  # of the hips alone, or a skirt would hide his legs
        pitch, roll = leaning(lean, heading, yaw)
        roll -= 10 * curve
        level_pitch, level_roll = leaning(drop * weight, -90, -yaw)  # undoes what the hips do
        # A raised weapon brings its own chest and neck. Spine and head are always the run's: the head undoes how the
        # spine turns and rolls, and only bows with it.
        pose = {"At": (0.01 * right + 0.06 * curve - (0.055 + 0.035 * sways) * weight, stride.height - bounce * sunk, 0.07 * forward),
                "Pelvis": (pitch + bow, yaw, roll - drop * weight), "Rise": (0, -0.016 * late, -0.02 * late),
                "Knees": (knees, 0),
                "Spine": (1.5 * sunk + 3 * forward - lean * min(forward, 0) + level_pitch - bow, 14 * follow - yaw,
                          4 * right - 8 * curve + level_roll + 1.3 * drop * weight + shoulders * follow_weight),  # the shoulders tilt against the hips
                "Chest": (9 * forward + 3 * late, 16 * follow + 10 * right, -5 * right),
                "Neck": (-7 * forward - 3 * late, -16 * follow - 10 * right, 6 * right),
                "Head": (5 * sways * late, 10 * curve - 14 * follow,
                         8 * curve - (10 + 1.3 * (drop - stride.drop)) * weight - shoulders * follow_weight + 12 * sways * nod),
                "Jetpack": (9 * late, 0, -7 * follow_weight),
                **pumping(follow)}
        # Far enough from his shoulder that no elbow flips over
        hand = 0.48 + 0.05 * right + 0.15 * curve, stride.height + 0.28 - 0.04 * late, 0.24 + 0.06 * forward
        pose |= held_at(hand, pose)
        for side, sign in SIDES.items():
            # Who runs backward does so like a film that runs backward.
            ahead, high, foot_pitch = step(way * (share + (sign + 1) / 4), speed, on_floor, stride, lift)
            x, _, z = turned(from_angles(0, knees), (apart * sign, 0, 0))
            pose["Step" + side] = (x + ahead * way * right, ANKLE + high, z + ahead * way * forward, foot_pitch)
        return pose

    return motion


TURN_SPEED = 240  # degrees a second


def turn_about(stance, way, seconds):
    """On the spot, in the time of a stride. Slower turns are blends with standing, in which feet don't slide either. The
    head goes before, the hips behind."""
    reach = TURN_SPEED * seconds / 4

    def motion(share):
        pose = stance(0)
        for bone, yaw in (("Pelvis", -10), ("Spine", 16), ("Neck", 22)):
            pitch, before, roll = (*pose[bone], 0, 0)[:3]
            pose[bone] = pitch, before + way * yaw, roll
        for side, sign in SIDES.items():
            x, y, z, pitch = pose["Step" + side]
            if y > 2 * ANKLE:  # he hovers
                continue
            beat = (share + (sign + 1) / 4) % 1 * 2
            ahead, lift = (1 - 2 * beat, 0) if beat <= 1 else (2 * ease(beat - 1) - 1, math.sin(math.pi * (beat - 1)))
            yaw = way * reach * ahead
            x, _, z = turned(from_angles(0, yaw), (x, 0, z))
            pose["Step" + side] = (x, y + 0.13 * lift, z, pitch + 12 * lift, yaw)
        return pose

    return motion


def fall(share):
    """One knee high, the other leg behind him, his arms paddling."""
    paddle, late = 12 * wave(share), 12 * wave(share - 0.25)
    return {"Pelvis": (6,), "Spine": (6, 0, 0.3 * paddle), "Neck": (-8,), "Chest": (0, 0, 0.3 * late),
            "ShoulderLeft": (late, 0, -112 - paddle), "ShoulderRight": (-late, 0, 96 - paddle),
            "ElbowLeft": (-30,), "ElbowRight": (-45,),
            "ThighLeft": (-62 + paddle, 0, -12), "ShinLeft": (78 - late,), "FootLeft": (20,),
            "ThighRight": (4 - paddle, 0, 14), "ShinRight": (58 + late,), "FootRight": (30,)}


def dash(share):
    """Flat into the wind, which tugs at his arms."""
    tug = 7 * wave(share)
    return {"At": (0, 0.86, 0), "Pelvis": (42, 0, 0.3 * tug), "Spine": (6,), "Neck": (-40, 0, -0.3 * tug), "ThighLeft": (-78, 0, -8),
            "ShinLeft": (92 + tug,), "ThighRight": (4, 0, 8), "ShinRight": (34 - tug,), "FootRight": (30,),
            **arm("Left", 52, 46 + tug, -22), **arm("Right", 46, 42 - tug, -30)}


RISING = 1.2  # seconds


def stand_up(way):
    """How a match has him get up, with his left hand on the floor; `rising` has what is seen. His hips stay where they are: the
    match puts him there. Until he kneels or squats it moves what collides into this pose, and a limb in the floor would throw
    him into the air."""
    out = 1, 0.3, 0
    sits = {"At": (0, 0.13, 0), "Pelvis": (-22,), "Spine": (16,), "Chest": (12,), "Neck": (-2,), "Knees": (0, 20), "StepLeft": (-0.14, 0.07, 0.42, 0),
            "StepRight": (0.14, 0.07, 0.5, 0), **reach("Left", (-0.45, 0.14, -0.2), out)}
    tucks = {"At": (0, 0.17, 0), "Pelvis": (4,), "Spine": (24,), "Chest": (16,), "Neck": (-20,), "Knees": (0, 22), "StepLeft": (-0.15, 0.14, 0.26, 6),
             "StepRight": (0.15, 0.07, 0.42, 0), **reach("Left", (-0.45, 0.14, -0.04), out)}
    squats = {"At": (0, 0.36, 0), "Pelvis": (30,), "Spine": (22,), "Chest": (14,), "Neck": (-34,), "Knees": (0, 24), "StepLeft": (-0.15, 0.07, 0.04, 0),
              "StepRight": (0.15, 0.12, 0.24, 6), **reach("Left", (-0.43, 0.16, 0.12), out)}
    pushes = {"At": (0, 0.66, 0), "Pelvis": (34,), "Spine": (12,), "Chest": (8,), "Neck": (-28,), "Knees": (0, 18), "StepLeft": (-0.15, ANKLE, 0, 0),
              "StepRight": (0.15, ANKLE, 0.06, 0), **reach("Left", (-0.4, 0.42, 0.3), out)}
    stands = {"At": (0, 0.94, 0), "Knees": (0, 10), **feet(), **AT_EASE}
    stands |= reach("Left", hung(stands, "HandLeft")[0], out)
    straightens = stands | {"At": (0, 0.955, 0), "Pelvis": (-2,), "Spine": (-3,), "Chest": (-6,), "Neck": (3,)}
    ending = (0.68, pushes), (0.86, straightens), (1, stands)
    if way == "FaceDown":
        lies = {"At": (0, 0.18, 0), "Pelvis": (90,), "Knees": (0, 20), "StepLeft": (-0.14, 0.16, -0.885, 80),
                "StepRight": (0.14, 0.16, -0.885, 80), **reach("Left", (-0.5, 0.14, 0.35), out)}
        crawls = {"At": (0, 0.4, 0), "Pelvis": (76,), "Neck": (-30,), "Knees": (0, 80), "StepLeft": (-0.2, 0.16, -0.74, 60),
                  "StepRight": (0.3, 0.16, -0.5, 60), **reach("Left", (-0.36, 0.13, 0.45), out)}
        kneels = {"At": (0, 0.54, 0), "Pelvis": (56,), "Spine": (16,), "Chest": (12,), "Neck": (-46,), "Knees": (0, 10), "StepLeft": (-0.13, 0.16, -0.45, 60),
                  "StepRight": (0.15, 0.08, 0.28, 0), **reach("Left", (-0.32, 0.13, 0.45), out)}
        steps = pushes | {"StepLeft": (-0.14, 0.14, -0.2, 30), "StepRight": (0.15, ANKLE, 0.16, 0)}
        return flowing((0, lies), (0.26, crawls), (0.46, kneels), (0.66, steps), (0.86, straightens), (1, stands))
    lies = {"At": (0, 0.18, 0), "Pelvis": (-90,), "Knees": (0, 20), "StepLeft": (-0.14, 0.16, 0.885, -80),
            "StepRight": (0.14, 0.16, 0.885, -80), **reach("Left", (-0.5, 0.14, -0.35), out)}
    rises = lies | {"At": (0, 0.14, 0), "Pelvis": (-62,), "Spine": (22,), "Chest": (12,), "Neck": (-26,),  # his head last
                    "StepLeft": (-0.14, 0.12, 0.6, -20), "StepRight": (0.14, 0.12, 0.68, -20), **reach("Left", (-0.48, 0.14, -0.3), out)}
    return flowing((0, lies), (0.2, rises), (0.37, sits), (0.47, tucks), (0.57, squats), *ending)
