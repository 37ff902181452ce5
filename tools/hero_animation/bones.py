"""The heroes' bones, and what hangs on them. They stand upright at rest: their angles say all."""

# name, slot, parent, place in the parent's frame (+x right, +y up, +z forward). Ids are the places in this list from 1.
BONES = [
    ("Root", "None", None, (0, 0, 0)),
    ("Pelvis", "Pelvis", "Root", (0, 0.95, 0)),
    ("Belt", "Belt", "Pelvis", (0, 0, 0.1)),
    ("Spine", "Spine", "Pelvis", (0, 0.12, 0)),
    ("Chest", "Chest", "Spine", (0, 0.18, 0)),
    ("Jetpack", "Jetpack", "Chest", (0, 0.05, -0.18)),
    ("Neck", "Neck", "Chest", (0, 0.24, 0)),
    ("Head", "Head", "Neck", (0, 0.08, 0)),
    ("Hair", "Hair", "Head", (0, 0.18, 0)),
    ("ClavicleLeft", "None", "Chest", (-0.05, 0.18, 0)),
    ("ShoulderLeft", "ShoulderLeft", "ClavicleLeft", (-0.13, 0, 0)),
    ("ElbowLeft", "ElbowLeft", "ShoulderLeft", (0, -0.28, 0)),
    ("HandLeft", "HandLeft", "ElbowLeft", (0, -0.25, 0)),
    ("ItemLeft", "ItemLeft", "HandLeft", (0, -0.08, 0)),
    ("ClavicleRight", "None", "Chest", (0.05, 0.18, 0)),
    ("ShoulderRight", "ShoulderRight", "ClavicleRight", (0.13, 0, 0)),
    ("ElbowRight", "ElbowRight", "ShoulderRight", (0, -0.28, 0)),
    ("HandRight", "HandRight", "ElbowRight", (0, -0.25, 0)),
    ("ItemRight", "ItemRight", "HandRight", (0, -0.08, 0)),
    ("LaunchPoint", "LaunchPoint", "ItemRight", (0, -0.3, 0)),
    ("GloveBase", "GloveBase", "HandLeft", (0, -0.04, 0)),
    ("ThighLeft", "ThighLeft", "Pelvis", (-0.1, -0.05, 0)),
    ("ShinLeft", "ShinLeft", "ThighLeft", (0, -0.42, 0)),
    ("FootLeft", "FootLeft", "ShinLeft", (0, -0.42, 0)),
    ("ToeLeft", "None", "FootLeft", (0, -0.05, 0.12)),
    ("ThighRight", "ThighRight", "Pelvis", (0.1, -0.05, 0)),
    ("ShinRight", "ShinRight", "ThighRight", (0, -0.42, 0)),
    ("FootRight", "FootRight", "ShinRight", (0, -0.42, 0)),
    ("ToeRight", "None", "FootRight", (0, -0.05, 0.12)),
]
# How far beside the shoulder each hero's elbow is: the broader he is, the further. No clip says so, since all share them.
ELBOWS = {"Kestrel": 0.135, "Bulwark": 0.325, "Lynx": 0.105, "Shrike": 0.115, "Willow": 0.115, "Corona": 0.125, "Pangolin": 0.235,
          "Magpie": 0.115, "Wisp": 0.115}
# How far ahead of his ankle each hero's boot or paw touches the floor.
TOES = {"Kestrel": 0.43, "Bulwark": 0.36, "Lynx": 0.36, "Shrike": 0.32, "Willow": 0.26, "Corona": 0.32, "Pangolin": 0.36, "Magpie": 0.31, "Wisp": 0.25}
# His faces: one of them shows, and the others are too small to be seen.
FACES = {"Calm": 1, "Glad": 0.001, "Hurt": 0.001}
# What hangs on the bones of a hero who is seen. It has their frames, and no clip moves it: it swings by itself.
HANGING = {"Head": ["EarLeft", "EarRight", *FACES], "Jetpack": ["WingLeft", "WingRight", "Cape"], "Chest": ["PlateLeft", "PlateRight"],
           "Pelvis": ["Skirt", "Tail", "TailLeft", "TailRight"], "ItemLeft": ["Lantern"],
           "Hair": ["HairEnd"], "Cape": ["CapeMiddle"], "CapeMiddle": ["CapeHem"]}
# What lies over two bones, and turns partly with the chest: it hangs there, in the frame of the other one.
OVERLYING = {"Pangolin": {"BackPlate": "Spine", "RumpPlate": "Pelvis"}}
RAGDOLL = ["Pelvis", "Chest", "Head", "ShoulderLeft", "ElbowLeft", "ShoulderRight", "ElbowRight", "ThighLeft", "ShinLeft",
           "ThighRight", "ShinRight"]
# The match simulates a bone only where it simulates its parent too.
SIMULATED = RAGDOLL + ["Root", "Spine", "Neck", "ClavicleLeft", "ClavicleRight", "HandLeft", "HandRight", "FootLeft",
                       "FootRight"]
UPPER_BODY = {"Chest", "Jetpack", "Neck", "Head", "Hair"} | {
    name for name, *_ in BONES if name.startswith(("Clavicle", "Shoulder", "Elbow", "Hand", "Item", "Launch", "Glove"))}

# The game's parameters in the order of their ids.
PARAMETERS = """ForwardSpeed:Float StrafeSpeed:Float TurnSpeed:Float AimVertical:Float AimHorizontal:Float
IsAiming:Boolean IsGrounded:Boolean Fire:Trigger Melee:Trigger MeleeAlt:Trigger Standup:Trigger StandupState:Integer
Land:Trigger Hit:Trigger Ability1:Trigger Ability1Start:Trigger Ability1End:Trigger Ability2:Trigger AbilityUlt:Trigger
Victory:Trigger Reset:Trigger AimWeight:Float PistolWeight:Float Ability1Loop:Boolean StandupLoop:Trigger
IsFiring:Boolean IsDashing:Boolean IsRolling:Boolean AbilityUltInstance:Trigger Ability1Cancel:Trigger Taunt:Trigger
TauntIndex:Integer TauntCancel:Trigger"""

PLACES = {name: place for name, _, _, place in BONES}
PARENTS = {name: parent for name, _, parent, _ in BONES}
SIDES = {"Left": -1, "Right": 1}
