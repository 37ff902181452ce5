"""Rotations as (x, y, z, w), and as the angles that a pose gives a bone."""
import math


def number(value):
    """As it is written: without needless digits."""
    value = round(value, 5)
    return int(value) if value == int(value) else value


def turn(axis, degrees):
    half = math.radians(degrees) / 2
    return tuple(a * math.sin(half) for a in axis) + (math.cos(half),)


def then(a, b, *more):
    """The turn b in the frame of a."""
    (ax, ay, az, aw), (bx, by, bz, bw) = a, b
    both = (aw * bx + ax * bw + ay * bz - az * by, aw * by - ax * bz + ay * bw + az * bx,
            aw * bz + ax * by - ay * bx + az * bw, aw * bw - ax * bx - ay * by - az * bz)
    return then(both, *more) if more else both


def undone(rotation):
    return tuple(-a for a in rotation[:3]) + rotation[3:]


def turned(rotation, vector):
    return then(rotation, (*vector, 0), undone(rotation))[:3]


def from_angles(pitch=0, yaw=0, roll=0):
    """Pitch turns what points down to the back; roll turns it to the right; yaw turns the front to the right."""
    return then(turn((0, 1, 0), yaw), turn((1, 0, 0), pitch), turn((0, 0, 1), roll))


def to_angles(rotation):
    right, up, forward = (turned(rotation, axis) for axis in ((1, 0, 0), (0, 1, 0), (0, 0, 1)))
    return [number(round(math.degrees(angle), 1)) for angle in (
        math.asin(max(-1, min(1, -forward[1]))), math.atan2(forward[0], forward[2]), math.atan2(right[1], up[1]))]


def pointed(*way):
    """The angles that turn what points down into a direction."""
    x, y, z = (a / math.hypot(*way) for a in way)
    return math.degrees(math.atan2(-z, -y)), 0, math.degrees(math.asin(x))


def swung(*way):
    """The same without a twist, which stays steady when it points aside."""
    x, y, z = (a / math.hypot(*way) for a in way)
    length = math.hypot(z, x, 1 - y)
    return to_angles((-z / length, 0, x / length, (1 - y) / length))
