"""Writes the assets that animation is made of."""
import json
import pathlib
import sys

from .bones import BONES, PLACES
from .rotations import number, to_angles
from .poses import rotations_of

FOLDER = pathlib.Path(__file__).resolve().parents[2] / "content" / "Animation"
FPS = 30


def compact(value):
    return json.dumps(value, separators=(",", ":"))


def save(name, text):
    path = FOLDER / (name + ".json")
    if "--check" not in sys.argv:
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_text(text)
    elif not path.exists() or path.read_text() != text:
        sys.exit(f"{path} is out of date")


def write(name, kind, lines):
    """The fields of an asset, one a line; long lists get a line for each element. Returns what refers to it."""
    texts = []
    for key, value in lines.items():
        if isinstance(value, list) and value and isinstance(value[0], (dict, list)):
            texts.append(f'{compact(key)}: [\n' + ",\n".join("  " + compact(element) for element in value) + "]")
        else:
            texts.append(f"{compact(key)}: {compact(value)}")
    save(name, f'{{"{kind}": {{\n' + ",\n".join(texts) + "\n}}\n")
    return "Animation/" + name.replace("Each/", "$Each/")


def write_clip(name, motion, seconds=1 / FPS, loops=True, fps=FPS, without=()):
    """A single pose may stand for the motion."""
    count = round(seconds * fps) + 1 if seconds > 1 / fps else 1
    frames = []
    for i in range(count):
        pose = motion(i / max(count - 1, 1)) if callable(motion) else motion
        places = PLACES | {"Pelvis": pose.get("At", PLACES["Pelvis"]), "ItemRight": pose.get("Held", PLACES["ItemRight"])} | {
            bone: (0, PLACES[bone][1] + rise, 0) for bone, rise in zip(("Spine", "Chest", "Head"), pose.get("Rise", ()))}
        bones = [[number(value) for value in (bone_id, *places[bone], *rotation, 1)]
                 for bone_id, (bone, rotation) in enumerate(rotations_of(pose).items(), 1) if bone not in without]
        frames.append({"Time": number(i / fps), "BonesData": bones})
    return write("Clips/" + name, "QuarvelAnimationClip",
                 {"FPS": fps, "Length": number(seconds), "IsLooping": loops, "Frames": frames})


def write_still(name, pose):
    """The model in one pose, for pictures in which nothing plays."""
    objects = {bone: {"Name": bone, "Rotation": to_angles(rotation)} for bone, rotation in rotations_of(pose).items()}
    objects["Pelvis"]["Position"] = [number(a) for a in pose.get("At", PLACES["Pelvis"])]
    for bone, _, parent, _ in BONES[1:]:
        objects[parent].setdefault("Children", []).append(objects[bone])
    if name.startswith("Victory/"):
        objects["Head"]["Children"] += [{"Name": "Calm", "Scale": [0.001] * 3}, {"Name": "Glad", "Scale": [1] * 3}]
    save("Stills/" + name, '{"Parameters":{"Hero":"Anybody"},"Template":"Animation/$Hero/Figure","Children":[' + compact(objects["Root"]) + "]}\n")


def write_bone_set(name, bones):
    return write(name, "QuarvelAnimationLimitedBoneSet",
                 {"Skeleton": "Animation/Skeleton",
                  "Bones": [{"Bone": i, "BoneName": bone, "isEnabled": bone in bones} for i, bone in enumerate(PLACES, 1)]})


class Controller:
    """Layers, which are written as they are added."""

    def __init__(self, parameters_name, parameters):
        self.types = dict(parameter.split(":") for parameter in parameters.split())
        self.ids = {name: i for i, name in enumerate(self.types, 1)}
        self.parameter_set = "Animation/" + parameters_name
        self.layers = []
        write(parameters_name, "QuarvelAnimationParameterSet",
              {"_nextId": len(self.ids) + 1,
               "Parameters": [{"Id": self.ids[name], "Type": kind, "Name": name} for name, kind in self.types.items()]})

    def condition(self, text):
        """ "Fire", "IsGrounded", "!IsGrounded", "StandupState=2", "ForwardSpeed>0.5" or "ForwardSpeed<0.5"."""
        for sign, equality in ((">", "Greater"), ("<", "Less")):
            name, _, value = text.partition(sign)
            if value:
                return {"Parameter": self.ids[name], "ParameterType": self.types[name], "EqualityType": equality,
                        "ValueFloat": float(value)}
        name, _, value = text.lstrip("!").partition("=")
        fields = {"Parameter": self.ids[name], "ParameterType": self.types[name]}
        if self.types[name] == "Boolean":
            fields["ValueBool"] = not text.startswith("!")
        return fields | ({"ValueInt": int(value)} if value else {})

    def transition(self, names, start, end, cue, seconds):
        """From a motion, or from "*" for any. The cue is conditions, or the share of the motion at which it is left."""
        fields = {"From": names.index(start) if start != "*" else -1, "To": names.index(end), "FixedDuration": True,
                  "TransitionDuration": seconds}
        if not isinstance(cue, str):
            return fields | {"HasExitTime": True, "ExitNormalizedTime": cue}
        return fields | {"TransitionConditions": [self.condition(text) for text in cue.split()]} | (
            {"CanTransitionToSelf": True} if cue == "Fire" else {})

    def layer(self, name, motions, transitions=(), added_to=None, **fields):
        """It starts with the first motion. An additive layer names the pose that stands for no change."""
        names = [motion.split("/")[-1] for motion in motions]
        reference = {"AdditiveReferencePose": {"Clip": added_to}} if added_to else {}
        self.layers.append(write("Layers/" + name, "QuarvelAnimationLayer", {
            "_nextClipId": len(motions), "ParameterSet": self.parameter_set, "DefaultClip": 0, **fields,
            **({"LayerType": "Additive"} if added_to else {}),
            "Clips": [{"Id": i, "Name": names[i], "Clip": motion, **reference} for i, motion in enumerate(motions)],
            "Transitions": [self.transition(names, *transition) for transition in transitions]}))

    def blend(self, name, parameter, clips, **fields):
        return write(name, "QuarvelAnimationBlendTree1D",
                     {"ParameterSet": self.parameter_set, "Parameter": self.ids[parameter], **fields,
                      "BlendlineEntries": [{"Clip": clip, "ParameterValue": value} for value, clip in clips.items()]})

    def write(self, name):
        write(name, "QuarvelAnimationController",
              {"Skeleton": "Animation/Skeleton", "ParameterSet": self.parameter_set, "Layers": self.layers})
