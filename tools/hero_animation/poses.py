"""Poses, and motions through them.

A pose gives bones their (pitch, yaw, roll). "At" is the place of the pelvis. "StepLeft" and "StepRight" put an
ankle at (x, y, z) with the foot at a pitch, and the leg follows; a fifth number turns it about. "Knees" is where knees
and feet point: a yaw, and how far each side turns out from it; without it they follow the pelvis. "Rise" lifts
spine, chest and head. "ReachLeft" and "ReachRight" put a hand at (x, y, z), with the elbow on the side of (x, y, z), and
"Weapon" is where the weapon points, whatever the body does; a fourth number turns a hammer about its shaft, and the hand
with it. "Shield" is where a shield on the left forearm faces. "Elbows" is how broad he is for whom it is drawn: his hands
are as much further apart. A motion is a pose for each share of its time.
"""
import math

from .bones import PARENTS, PLACES, SIDES
from .rotations import from_angles, pointed, swung, then, to_angles, turn, turned, undone

ANKLE = 0.06  # above the floor
LEG = 0.42  # both the thigh and the shin
HEEL = 0.2  # behind the ankle
HAMMER = 0, -math.cos(math.radians(55)), math.sin(math.radians(55))  # the way of its shaft from the hand


def hung(pose, bone):
    """Where a bone is in a pose, and how that turns what it hangs on."""
    parent = PARENTS[bone]
    if not parent:
        return (0, 0, 0), (0, 0, 0, 1)
    place, rotation = hung(pose, parent)
    rotation = then(rotation, from_angles(*pose.get(parent, ())))
    offset = turned(rotation, pose.get("At", PLACES[bone]) if bone == "Pelvis" else PLACES[bone])
    return tuple(a + b for a, b in zip(place, offset)), rotation


def reaching(side, place, body, down=(0.3, -0.8, -0.5), aimed=None):
    """The arm that has its hand at a place. The elbow hangs down, and gives way."""
    aimed = aimed or pointed
    shoulder, chest = hung(body, "Shoulder" + side)
    upper, lower = (-PLACES[bone][1] for bone in ("ElbowRight", "HandRight"))
    aside = SIDES[side] * body.get("Elbows", 0)
    spread = from_angles(roll=math.degrees(math.atan2(aside, upper)))
    upper = math.hypot(upper, aside)
    x, _, z = turned(chest, (aside, 0, 0))  # level, so that what stands on the floor stays there when he droops
    reach = [a + b - c for a, b, c in zip(place, (x, 0, z), shoulder)]
    length = max(min(math.hypot(*reach), 0.99 * (upper + lower)), 1.01 * (upper - lower))
    way = [a / math.hypot(*reach) for a in reach]
    along = (upper ** 2 + length ** 2 - lower ** 2) / (2 * length)
    shared = sum(a * b for a, b in zip(down, way))
    across = [a - b * shared for a, b in zip(down, way)]
    bend = math.sqrt(upper ** 2 - along ** 2) / math.hypot(*across)
    elbow = [a * along + b * bend for a, b in zip(way, across)]

    upper_arm = aimed(*turned(undone(chest), elbow))
    if aside:
        upper_arm = to_angles(then(from_angles(*upper_arm), undone(spread)))
    held = then(chest, from_angles(*upper_arm))
    forearm = aimed(*turned(undone(held), [a * length - b for a, b in zip(way, elbow)]))
    return {"Shoulder" + side: upper_arm, "Elbow" + side: forearm}


def rotations_of(pose):
    for side in SIDES:
        if wanted := pose.get("Reach" + side):
            pose = pose | reaching(side, wanted[:3], pose, wanted[3:], swung)
    rotations = {name: from_angles(*pose.get(name, ())) for name in PLACES}
    pelvis = rotations["Pelvis"]
    hips = (*pose.get("Pelvis", ()), 0, 0)[1]
    middle, turned_out = pose.get("Knees", (hips, 0))
    for side, sign in SIDES.items():
        if "Step" + side not in pose:
            continue
        *ankle, foot_pitch, leg_yaw = (*pose["Step" + side], 0)[:5]
        knees = middle + turned_out * sign + leg_yaw
        from_pelvis = turned(undone(pelvis), [a - b for a, b in zip(ankle, pose.get("At", PLACES["Pelvis"]))])
        knee = from_angles(0, knees - hips)
        x, y, z = turned(undone(knee), [a - b for a, b in zip(from_pelvis, PLACES["Thigh" + side])])
        bend = math.degrees(math.acos(min(math.hypot(x, y, z) / (2 * LEG), 1)))
        thigh = then(knee, from_angles(roll=math.degrees(math.atan2(x, -y))),
                     from_angles(-math.degrees(math.atan2(z, math.hypot(x, y))) - bend))
        shin = from_angles(2 * bend)
        foot = from_angles(foot_pitch, knees + 7 * sign)
        rotations |= {"Thigh" + side: thigh, "Shin" + side: shin,
                      "Foot" + side: then(undone(then(pelvis, thigh, shin)), foot)}
    if "Shield" in pose:
        x, _, z = turned(undone(hung(pose, "HandLeft")[1]), pose["Shield"])
        rotations["ElbowLeft"] = then(rotations["ElbowLeft"], turn((0, 1, 0), math.degrees(math.atan2(z, -x))))
    if "Weapon" in pose:
        shaft = (0, -1, 0) if "Held" in pose else HAMMER
        rotations["HandRight"] = then(undone(hung(pose, "HandRight")[1]), from_angles(*pointed(*pose["Weapon"][:3])),
                                      turn(shaft, (*pose["Weapon"], 0)[3]))
    return rotations


def ease(share):
    return share * share * (3 - 2 * share)


def wave(share, times=1):
    return math.sin(2 * math.pi * share * times)


RESTS = {"At": PLACES["Pelvis"], "Held": PLACES["ItemRight"]}
SIZES = {"Step": 4, "Reach": 6, "Knees": 2, "Weapon": 4}


def padded(pose, name):
    return (*pose.get(name, RESTS.get(name, ())), 0, 0, 0, 0)[:SIZES.get(name.removesuffix("Left").removesuffix("Right"), 3)]


def through(*keys):
    """The motion through poses at shares of its time."""
    def motion(share):
        (start, before), (end, after) = next(pair for pair in zip(keys, keys[1:]) if share <= pair[1][0])
        done = ease((share - start) / (end - start))
        return {name: tuple(a + (b - a) * done for a, b in zip(padded(before, name), padded(after, name)))
                for name in before | after}

    return motion


def flowing(*keys):
    """The same, but he doesn't stop at a pose on his way. Nor does he swing beyond it."""
    moments, poses = zip(*keys)

    def at(share, angles):
        slopes = [(b - a) / (end - start) for a, b, start, end in zip(angles, angles[1:], moments, moments[1:])]
        speeds = [0, *(2 * a * b / (a + b) if a * b > 0 else 0 for a, b in zip(slopes, slopes[1:])), 0]
        i = next(i for i, end in enumerate(moments[1:]) if share <= end)
        seconds = moments[i + 1] - moments[i]
        done = (share - moments[i]) / seconds
        return (angles[i] + (angles[i + 1] - angles[i]) * ease(done)
                + seconds * done * (1 - done) * (speeds[i] * (1 - done) - speeds[i + 1] * done))

    return lambda share: {name: tuple(at(share, angles) for angles in zip(*(padded(pose, name) for pose in poses)))
                          for name in dict.fromkeys(name for pose in poses for name in pose)}


def toe_free(ankle, pitch):
    """The height of an ankle whose toe isn't in the floor."""
    return max(ankle, ANKLE + 0.0034 * min(pitch, 52))


def on_a_stand(pose, toes):
    """A foot near the floor tips no further than its boot, which reaches so far ahead of the ankle, has room for. And a hand stays
    where it is as he breathes, or what it holds would go up and down with his chest."""
    def steepest(ankle, length):
        return max(0, math.degrees(math.asin(min(ankle / math.hypot(length, ANKLE), 1)) - math.atan2(ANKLE, length)))

    settled, risen = dict(pose), sum(pose.get("Rise", ())[:2])
    for side in SIDES:
        if hand := pose.get("Reach" + side):
            settled["Reach" + side] = hand[0], hand[1] - risen, *hand[2:]
        if step := pose.get("Step" + side):
            x, ankle, z, pitch, *turned_out = step
            settled["Step" + side] = x, ankle, z, max(-steepest(ankle, HEEL), min(pitch, steepest(ankle, toes))), *turned_out
    return settled


def acted(seconds, *keys, breaths=2, way=through):
    """Poses at moments of a loop, played by a body with weight: it swings into each a little late and beyond, most of all the
    arms. Feet are lifted on their way. He breathes all the time."""
    for side in SIDES:
        if any("Reach" + side in pose for _, pose in keys):
            keys = tuple((moment, reach(side, hung(pose, "Hand" + side)[0]) | pose) for moment, pose in keys)
    if keys[-1][0] < seconds:
        keys = (*keys, (seconds, keys[0][1]))
    wanted = way(*((moment / seconds, pose) for moment, pose in keys))
    steps, speeds, places, loop = round(60 * seconds), {}, {}, []
    for i in range(3 * steps):  # until the end leads into the beginning
        share = i % steps / steps
        breath, late = wave(share, breaths), wave(share - 0.1 / breaths, breaths)
        pose = wanted(share)
        for bone, angles in (("Chest", (-2 * breath,)), ("Neck", (1.5 * late,)), ("ShoulderLeft", (0, 0, -1.5 * late)),
                             ("ShoulderRight", (0, 0, 1.5 * late))):
            pose[bone] = tuple(a + b for a, b in zip(pose.get(bone, (0, 0, 0)), (*angles, 0, 0)))
        before = wanted((i - 1) % steps / steps)
        for bone, angles in pose.items():
            if bone.startswith("Step"):
                x, y, z, pitch = angles
                pose[bone] = x, toe_free(y, pitch) + min(3 * math.hypot(x - before[bone][0], z - before[bone][2]), 0.1), z, pitch
            if bone.startswith(("Step", "Knees", "Root")):
                continue
            pull = 22 if bone in ("At", "Pelvis", "Weapon") else 17 if bone in ("Spine", "Chest") else 14
            place, speed = places.get(bone, angles), speeds.get(bone, (0,) * 6)
            speeds[bone] = speed = tuple(v + (pull * pull * (a - b) - 1.15 * pull * v) / 60 for a, b, v in zip(angles, place, speed))
            places[bone] = pose[bone] = tuple(a + v / 60 for a, v in zip(place, speed))
        loop.append(pose | {"Rise": (0, 0.014 * breath)})
    loop = loop[-steps:]
    return lambda share: loop[round(share * steps) % steps]


def arm(side, pitch, out, elbow, wrist=0, inwards=0):
    return {"Shoulder" + side: (pitch, -inwards * SIDES[side], out * SIDES[side]), "Elbow" + side: (elbow,),
            "Hand" + side: (wrist,)}


def reach(side, place, elbow=(0.3, -0.8, -0.5)):
    return {"Reach" + side: (*place, elbow[0] * SIDES[side], *elbow[1:])}


def arms(*angles):
    return arm("Left", *angles) | arm("Right", *angles)


def feet(apart=0.14, lift=0, pitch=0):
    return {"Step" + side: (apart * sign, ANKLE + lift, 0, pitch) for side, sign in SIDES.items()}


def pelvis_at(height, apart=0.14):
    """Above standing height the feet leave the floor."""
    lift = max(height - 0.94, 0)
    return {"At": (0, height, 0)} | feet(apart, 1.5 * lift, min(120 * lift, 30))


def carry(lift=0):
    """The weapon at the ready: the elbow stands out, so that the barrel shows beside the back."""
    return arm("Right", -17, 36, -88 - lift, -4, -24)


AT_EASE = arm("Left", 0, 14, -38) | carry()


def leaning(degrees, heading, yaw=0):
    """The pitch and roll that lean a bone towards a heading while it faces another way."""
    aside = math.radians(heading - yaw)
    return degrees * math.cos(aside), -degrees * math.sin(aside)


def held_at(place, body):
    """The arm that keeps the weapon at a place and at the ready."""
    arm_angles = reaching("Right", place, body, aimed=swung)
    held = hung(body | arm_angles, "HandRight")[1]
    weapon = then(*(from_angles(*carry()[bone]) for bone in ("ShoulderRight", "ElbowRight", "HandRight")))
    return arm_angles | {"HandRight": to_angles(then(undone(held), weapon))}
