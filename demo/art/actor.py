"""Makes the universal actor: one body that records dress, colour and shape. `blender -b -P actor.py` writes
assets/Models/People/BaseMeshF.glb and BaseMeshM.glb (`-- f`: only her). Heads, hair and clothes come from the same functions as those of the six people."""
import math
import os
import sys
import time

import numpy as np

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
import face  # noqa: E402
import hair as styles  # noqa: E402
import paint  # noqa: E402
import people  # noqa: E402
from face import Head, on_body  # noqa: E402
from files import SHOWN_AS, File, baked, shaded  # noqa: E402
from kit import MODELS, Mesh, joined, smooth, to_gltf, tube  # noqa: E402
from people import Body, weigh  # noqa: E402
from wardrobe import HAIR, OUTFITS, hat  # noqa: E402

# --- who they are at rest ---------------------------------------------------------------------------------------------

plain = dict(blush=0, lip_tint=(1, 1, 1))            # textures paint what differs
BASE = {"f": dict(plain, sex="f", jaw=.93, lashes=.0038, wing=.0036, lips=1.22, brow_size=.86, brow_arch=1.18),
        "m": dict(plain, sex="m", jaw=1.05, chin=.001, lashes=.0027, lips=.98, brow_size=1.12, brow_arch=.95, nose=1.06, nose_width=1.08)}

# --- 68 shapes for faces: the first 17 are those of the six people, in their order --------------------------------------

L, R = 1, -1
FACES = {name: (controls, 0) for name, controls in face.SHAPES.items()}
FACES.update({
    "SmileLeft": (dict(smile=1, cheek=.8, low=.2), L), "SmileRight": (dict(smile=1, cheek=.8, low=.2), R),
    "FrownLeft": (dict(smile=-1), L), "FrownRight": (dict(smile=-1), R),
    "SquintLeft": (dict(low=.7, lid=.12, cheek=.5), L), "SquintRight": (dict(low=.7, lid=.12, cheek=.5), R),
    "WideLeft": (dict(lid=-.38, low=-.12), L), "WideRight": (dict(lid=-.38, low=-.12), R),
    "BrowUpLeft": (dict(inner=1, outer=1, lid=-.06), L), "BrowUpRight": (dict(inner=1, outer=1, lid=-.06), R),
    "BrowDownLeft": (dict(inner=-.8, outer=-.5, knit=.6, lid=.08), L), "BrowDownRight": (dict(inner=-.8, outer=-.5, knit=.6, lid=.08), R),
    "BrowInnerUp": (dict(inner=1.2, outer=-.2), 0), "BrowOuterUpLeft": (dict(outer=1.1), L), "BrowOuterUpRight": (dict(outer=1.1), R),
    "LidsDown": (dict(lid=.42, low=-.1), 0), "LidsUp": (dict(lid=-.16, low=.15), 0), "Sleepy": (dict(lid=.58, low=.1, outer=-.4), 0),
    "JawOpen": (dict(jaw=1, open=.95), 0), "JawForward": (dict(jut=1), 0), "JawLeft": (dict(aside=1), 0), "JawRight": (dict(aside=-1), 0),
    "LipsPucker": (dict(wide=-.50, push=1.2, pout=.2), 0), "LipsFunnel": (dict(wide=-.42, push=1, open=.42, jaw=.2), 0), "LipsPress": (dict(press=1.1, wide=.05), 0),
    "LipsLeft": (dict(slide=1), 0), "LipsRight": (dict(slide=-1), 0), "LipsPart": (dict(open=.16), 0), "LipsPout": (dict(pout=1, push=.4), 0),
    "LipsStretch": (dict(wide=.20, smile=-.15), 0), "LipsBite": (dict(bite=1.1, press=.2), 0),
    "CheekPuff": (dict(puff=1, wide=-.06, press=.3), 0), "CheekLeft": (dict(cheek=1.2, low=.35), L), "CheekRight": (dict(cheek=1.2, low=.35), R),
    "NoseSneerLeft": (dict(sneer=1, inner=-.35, low=.2), L), "NoseSneerRight": (dict(sneer=1, inner=-.35, low=.2), R), "TongueOut": (dict(jaw=.45, open=.62, lick=1), 0),
    "Grin": (dict(smile=1.25, open=.22, teeth=1, wide=.10, cheek=1, low=.35), 0), "Laugh": (dict(smile=1.2, open=.70, teeth=1, jaw=.45, cheek=1.2, low=.75, lid=.30, brow=.5), 0),
    "Smirk": (dict(smile=1.1, cheek=.7, low=.25, outer=.5), L), "Kiss": (dict(wide=-.52, push=1.3, lid=.35), 0),
    "Disgust": (dict(smile=-.8, sneer=1, low=.5, lid=.2, inner=-.7, pout=.6), 0), "Fear": (dict(inner=1.2, outer=.3, lid=-.32, open=.30, jaw=.15, wide=.12, smile=-.4), 0),
    "Doubt": (dict(inner=-.5, outer=.7, smile=-.45, lid=.12, pout=.3, slide=.4), 0), "Think": (dict(inner=-.3, outer=.4, slide=.7, press=.5, low=.2), 0),
    "Worry": (dict(inner=1.1, outer=-.3, smile=-.35, press=.3), 0), "Wince": (dict(lid=.55, low=.75, inner=-.6, wide=.16, open=.14, smile=-.3), 0),
    "Proud": (dict(smile=.75, lid=.26, brow=.55, press=.2), 0), "Bored": (dict(lid=.40, smile=-.28, outer=-.3), 0),
    "Shy": (dict(smile=.62, lid=.25, inner=.6, press=.4, cheek=.5), 0), "Relief": (dict(smile=.55, inner=.75, open=.22, lid=.22, jaw=.10), 0)})
assert len(FACES) == 68 and not any("mouth" in n.lower() or "blink" in n.lower() for n in list(FACES)[17:])   # the app searches names for these

# --- shapes of whole people ---------------------------------------------------------------------------------------------
# head: other measures for Head; body: for Body; down: how much lower neck and head stand; grow: how much larger the head is
SHAPES = {
    "round": dict(head=dict(jaw=1.20, cheeks=1.09, chin=.004, nose_width=1.12), body=dict(heavy=2.3, belly=.085)),
    "slim": dict(head=dict(jaw=.88, cheeks=.945, nose_width=.94), body=dict(heavy=-.55, belly=-.006)),
    "old": dict(head=dict(nose=1.32, nose_width=1.18, lips=.72, jaw=1.06, slant=-.0030, eyes=.95, brow_height=-.0015, chin=.002), body=dict(heavy=.15, belly=.022)),
    "child": dict(head=dict(nose=.56, nose_width=.86, mouth=.84, jaw=.95, cheeks=1.045, chin=-.004, brow_size=.72, brow_height=.003, lips=1.0), body=dict(heavy=-.35, belly=.012), down=.022, grow=.13),
    "longface": dict(head=dict(jaw=.95, cheeks=.98), body={}),
    "broad": dict(head=dict(jaw=1.13, cheeks=1.03, nose_width=1.16, chin=.003, mouth=1.07), body=dict(heavy=.5)),
    "almond": dict(head=dict(slant=.0046, eyes=.93, nose=.84, nose_width=1.05, brow_arch=.75), body={}),
    "bignose": dict(head=dict(nose=1.55, nose_width=1.22), body={}), "smallnose": dict(head=dict(nose=.66, nose_width=.86), body={}),
    "fulllips": dict(head=dict(lips=1.62, mouth=1.05), body={}), "thinlips": dict(head=dict(lips=.66), body={}),
    "moustache": dict(), "beard": dict(), "glasses": dict()}        # these three hide inside the head until asked for


def bump(P, x0, z0, sx, sz):
    return np.exp(-((np.abs(P[:, 0]) - x0) / sx) ** 2 - ((P[:, 2] - z0) / sz) ** 2) * smooth(-.02, -.06, P[:, 1])


def warped(name, P):
    """What the measures of a head can't say."""
    P = P.copy()
    z = P[:, 2].copy()
    if name == "longface":
        P[:, 2] += .16 * np.minimum(z + .040, 0) * smooth(-.24, -.17, z) + .10 * np.maximum(z - .025, 0)
    if name == "child":                               # a short lower face under a high forehead
        P[:, 2] -= .13 * np.minimum(z + .040, 0) * smooth(-.24, -.17, z)
        P[:, 0] *= 1 - .16 * smooth(-.14, -.20, z)
    if name == "old":                                 # cheeks sag, the skin under the chin too
        P[:, 1] += .0050 * bump(P, .064, -.060, .016, .022) - .0035 * bump(P, .052, -.108, .018, .016)
        P[:, 2] -= .0050 * bump(P, .070, -.095, .022, .022)
        P[:, 0] *= 1 - .035 * smooth(.022, .05, z) * smooth(.105, .07, z)
        P[:, 0] *= 1 - .06 * smooth(-.15, -.19, z)
    if name == "broad":
        P[:, 0] *= 1 + .10 * smooth(-.12, -.17, z)
    if name == "round":                               # a soft second chin
        P[:, 1] -= .010 * np.exp(-((z + .158) / .022) ** 2) * smooth(.02, -.05, P[:, 1])
        P[:, 0] *= 1 + .12 * smooth(-.13, -.17, z)
    return P


def extra(P, c):
    """What a few more controls do to the skin."""
    P = P.copy()
    x, y, z = P.T.copy()
    front = smooth(.02, -.05, y)
    if c.get("jut"):
        P[:, 1] -= .010 * front * smooth(-.080, -.105, z) * smooth(-.185, -.150, z)
    if c.get("aside"):
        P[:, 0] += .011 * c["aside"] * front * smooth(-.070, -.110, z) * smooth(-.185, -.150, z)
    if c.get("slide"):
        P[:, 0] += .011 * c["slide"] * np.exp(-(x / .045) ** 4 - ((z + .088) / .022) ** 2) * front
    if c.get("puff"):
        P += (P / np.maximum(np.linalg.norm(P, axis=1, keepdims=True), 1e-6)) * (.013 * c["puff"] * bump(P, .060, -.082, .024, .024))[:, None]
    if c.get("sneer"):
        near = np.exp(-((np.abs(x) - .015) / .012) ** 2 - ((z + .050) / .014) ** 2) * front
        P[:, 2] += .0055 * c["sneer"] * near
    return P


HEAD = np.array([0, .008, 1.435])                     # its joint, as in people.py


def grown(name, P):
    """A child's head is large for the body: points of the body, scaled about the joint of the head."""
    return P + SHAPES[name].get("grow", 0) * (P - HEAD)


def follow(P, rest, moved, near=.010):
    """How far the points P go when the skin under them goes from `rest` to `moved`."""
    out = np.zeros_like(P)
    D = moved - rest
    for i in range(0, len(P), 400):
        d = ((P[i:i + 400, None] - rest[None]) ** 2).sum(2)
        w = 1 / (d + near ** 2) ** 3
        out[i:i + 400] = (w @ D) / w.sum(1, keepdims=True)
    return out


# --- bones ----------------------------------------------------------------------------------------------------------------

HAIR_BONE = np.array([0, .006, .010])                 # places in the head's own measures
UPPER_JAW, TEETH, JAW, TONGUE = (0, -.060, -.070), (0, -.085, -.082), (0, -.020, -.085), (0, -.070, -.101)


def skeleton():
    """That of the six people, with a face of its own."""
    b = people.skeleton()
    b["FacialBone"] = ("Head", on_body((0, -.040, -.030)))
    for side in ("Left", "Right"):
        b[side + "Eye"] = ("FacialBone", b.pop(side + "Eye")[1])
    for name, up, at in (("UpperJaw", "FacialBone", UPPER_JAW), ("UpperTeeth", "UpperJaw", TEETH), ("Jaw", "FacialBone", JAW), ("Tongue", "Jaw", TONGUE), ("HairBone", "Head", HAIR_BONE)):
        b[name] = (up, on_body(at))
    order, left = {}, dict(b)
    while left:                                        # parents first
        for name in [n for n, (up, _) in left.items() if up is None or up in order]:
            order[name] = left.pop(name)
    return order


def joints(name, bones):
    """The skeleton of a shape: where neck, head and face belong when it is full. [(joint, parent, place)]"""
    down = np.array([0, 0, -SHAPES[name].get("down", 0)])
    at = {n: np.array(p, float) for n, (_, p) in bones.items()}
    low = lambda P: on_body(warped(name, np.array([P], float))[0]) - on_body(np.array(P, float))     # longer and shorter jaws
    for n in ("FacialBone", "RightEye", "LeftEye", "UpperJaw", "UpperTeeth", "Jaw", "Tongue"):
        at[n] = grown(name, at[n])
    chain = [("root", None, at["Root"]), ("pelvis", "root", at["Hips"]), ("spine_01", "pelvis", at["Spine"]), ("spine_02", "spine_01", (at["Spine"] + at["Chest"]) / 2),
             ("spine_03", "spine_02", at["Chest"]), ("neck_01", "spine_03", at["Neck"] + down), ("head", "neck_01", at["Head"] + down),
             ("CC_Base_FacialBone", "head", at["FacialBone"] + down), ("CC_Base_R_Eye", "CC_Base_FacialBone", at["RightEye"] + down),
             ("CC_Base_L_Eye", "CC_Base_FacialBone", at["LeftEye"] + down), ("CC_Base_UpperJaw", "CC_Base_FacialBone", at["UpperJaw"] + down),
             ("CC_Base_Teeth01", "CC_Base_UpperJaw", at["UpperTeeth"] + down + low(TEETH)), ("CC_Base_JawRoot", "CC_Base_FacialBone", at["Jaw"] + down + low(JAW)),
             ("CC_Base_Tongue01", "CC_Base_JawRoot", at["Tongue"] + down + low(TONGUE))]
    return chain


# --- the head ---------------------------------------------------------------------------------------------------------------

def head_of(p, shapes=None):
    """A Head with other blend shapes than those in face.py."""
    kept, face.SHAPES = face.SHAPES, shapes or {}
    try:
        return Head(p)
    finally:
        face.SHAPES = kept


class Faces:
    """The skin of a sex and all that lies on it, in the head's own measures, with every shape."""

    def __init__(self, sex):
        p = BASE[sex]
        self.p, self.head = p, head_of(p, {n: c for n, (c, _) in FACES.items()})
        self.rest = self.head.skin.P
        self.moved = {}
        for n, (c, side) in FACES.items():
            P = extra(self.head.shapes[n].P, c)
            if side:                                  # one half only
                P = self.rest + (P - self.rest) * smooth(-.010, .010, side * self.rest[:, 0])[:, None]
            if n.startswith("Blink"):                 # a child's eyes are larger and must shut as well
                P = self.rest + (P - self.rest) * 1.04
            self.moved[n] = P
        self.others = {}
        for n, s in SHAPES.items():
            other = head_of(dict(p, **{k: v * p.get(k, 1) if k in ("jaw", "nose", "nose_width", "lips", "brow_size") else v for k, v in s["head"].items()})) if s.get("head") else self.head
            self.others[n] = other
            self.moved[n] = warped(n, other.skin.P)

    def lips(self):
        """1 on the lips, of the skin's points."""
        red = head_of(dict(self.p, lip_tint=(0, 0, 0))).skin.C[:, 0]
        return np.clip((1 - red - .08) / .92, 0, 1)

    def riding(self, m, hidden=None, shape=None):
        """`m` gets all shapes by following the skin. With `hidden` places it only comes out in its own `shape`."""
        full = m.P
        m.K = {n: full + follow(full, self.rest, P) for n, P in self.moved.items()}
        if hidden is not None:
            m.K = {n: hidden + (K - full) for n, K in m.K.items()}
            m.K[shape] = full
            m.P = hidden
        return m

    def parts(self):
        """Everything that belongs to the mesh Body above the collar: {part: mesh}."""
        h, skin = self.head, self.head.skin.copy()
        skin.K = dict(self.moved)
        skin.M = [("Face", q) if n == "Skin" else (n, q) for n, q in skin.M]
        brows = []
        for side in (1, -1):
            b = h.brows({}, side)
            b.K = {}
            for n in self.moved:
                if n in FACES:
                    c, half = FACES[n]
                    b.K[n] = h.brows(c, side).P if half in (0, side) else b.P
                else:
                    b.K[n] = warped(n, self.others[n].brows({}, side).P)
            b.M = [("Brow", q) for _, q in b.M]
            brows.append(b)
        controls = {n: c for n, (c, _) in FACES.items()}
        teeth, tongue = h.teeth(controls), h.tongue(controls)
        for n, c in controls.items():
            tongue.K[n] = tongue.K[n] + (.6 * .011 * c.get("aside", 0), -.034 * c.get("lick", 0), .010 * c.get("lick", 0))
        out = {"Skin": skin, "Brows": joined(*brows), "Teeth": teeth, "Tongue": tongue}
        inside = lambda m, to, size: np.array(to) + (m.P - m.P.mean(0)) * size
        m = joined(*[self.moustache(s) for s in (1, -1)])
        out["Moustache"] = self.riding(m, inside(m, (0, -.040, -.040), .6), "moustache")
        out["Beard"] = self.beard()
        m = styles.glasses(h, "Glasses", thick=.0023)
        m = self.riding(m, inside(m, (0, .0, .010), .35), "glasses")
        for n in FACES:
            m.K[n] = m.P
        out["Glasses"] = m
        ears = styles.ears(h, "Ear")
        out["Ears"] = self.riding(ears)
        for n in FACES:
            ears.K[n] = ears.P
        big = ears.P * (1, 1, 0) + (0, 0, 1) * (-.020 + (ears.P[:, 2:] + .020) * 1.16)
        ears.K["old"] = ears.K["old"] + (big - ears.P)
        return out

    def moustache(self, side):
        h = self.head
        t = np.linspace(0, 1, 6)
        x, z = .0015 + .040 * t, -.0712 + .003 * np.sin(t * 3) - .016 * t ** 2
        m = tube(np.stack([side * x, h.surface(x, z) - .0038, z], 1), [(.0074 * r, .0104 * r) for r in (.70, 1, 1, .85, .55, .12)], "Moustache", n=6)
        m.C = m.C * (.92 + .10 * np.cos(m.P[:, :1] * 900))
        return m

    def beard(self):
        """A short full beard out of the skin's own faces, so it follows every shape to the point."""
        m = self.head.skin
        x, y, z = np.abs(m.P[:, 0]), m.P[:, 1], m.P[:, 2]
        cheek = np.interp(x, [0, .03, .05, .085, .10, .115], [-.060, -.062, -.080, -.058, -.026, -.012])
        mask = smooth(cheek + .002, cheek - .012, z) * smooth(.030, .008, y) * smooth(-.168, -.154, z)
        mask = mask * smooth(.96, 1.16, np.hypot(x / .0345, (z + .0895) / .0132))
        grow = (mask * .0088 - .0022)[:, None]
        keep = [f for f, (n, _) in zip(m.F, m.M) if n == "Skin" and max(mask[list(f)]) > .01]
        full = lambda P: P + m.normals(P) * grow
        inside = -m.normals() * .045                      # where it waits, behind the mouth
        b = Mesh(full(m.P) + inside, keep, "Beard", C=np.repeat((.80 + .22 * mask)[:, None], 3, 1), K={n: full(P) + inside for n, P in self.moved.items()})
        b.K["beard"] = full(m.P)
        return b.without(set())


# --- the rest of the body -----------------------------------------------------------------------------------------------------

def shaped(make, sex):
    """A part of body or clothes with the shapes of whole people; `make` gets a Body."""
    p = BASE[sex]
    m = make(Body(p))
    if not m.W:
        weigh(m)
    for n, s in SHAPES.items():
        m.K[n] = whole(n, make(Body(dict(p, **s["body"]))).P if s.get("body") else m.P, m)
    return m


ARM = [s + b for s in ("Left", "Right") for b in ("UpperArm", "LowerArm", "Hand", "Thumb", "Index1", "Index2", "Fingers1", "Fingers2")]


def whole(name, P, m):
    """Narrower shoulders, lower ones ... less what the bones do by themselves."""
    P = P.copy()
    share = lambda bones: np.broadcast_to(np.asarray(sum(m.W.get(b, 0) for b in bones), float), len(P))
    arm = share(ARM)
    if name == "child":
        down = SHAPES[name]["down"]
        P[:, 0] *= 1 - .15 * (1 - arm) * smooth(.85, 1.05, P[:, 2])
        P[:, 2] -= down * smooth(1.00, 1.33, P[:, 2]) * (1 - arm)        # arms stay with their bones, else gestures would tear them
        P[:, 2] += down * share(("Neck", "Head"))
    if name == "broad":
        P[:, 0] *= 1 + .05 * (1 - arm) * smooth(.95, 1.20, P[:, 2])
    return P


def limbs(sex):
    """Arms with hands, and shins for skirts."""
    size = 1.14 if sex == "m" else 1.06
    def make(body):
        m = people.hands(body, start=.16, size=size)
        if sex == "f":
            m = joined(m, weigh(people.leg_skin(body)))
        m.M = [("Limb", q) for _, q in m.M]
        return m
    return shaped(make, sex)


def on_head(m, bone="Head"):
    m = m.copy()
    m.P, m.K = on_body(m.P), {k: on_body(v) for k, v in m.K.items()}
    m.W = {bone: np.ones(len(m.P))}
    return m


def body(sex, faces):
    """{part: mesh} of the mesh Body, in the body's place."""
    out = {}
    for n, m in faces.parts().items():
        m = on_head(m, {"Teeth": "UpperTeeth", "Tongue": "Tongue"}.get(n, "Head"))
        if n == "Skin":
            z = m.P[:, 2]
            neck, chest = 1 - smooth(1.375, 1.425, z), 1 - smooth(1.33, 1.37, z)
            m.W = {"Head": 1 - neck, "Neck": neck * (1 - chest), "Chest": neck * chest}
            down = SHAPES["child"]["down"]                # the chest stays, so its skin must come down by itself
            m.K["child"] = m.K["child"] - np.outer(m.W["Chest"], (0, 0, down))
        for k in SHAPES:
            if SHAPES[k].get("grow") and "Head" in m.W:
                m.K[k] = m.K[k] + m.W["Head"][:, None] * (grown(k, m.K[k]) - m.K[k])
        if n in ("Teeth", "Tongue"):                      # these go with their bones
            for k in SHAPES:
                m.K[k] = m.P
        out[n] = m
    out["Limbs"] = limbs(sex)
    return out


def eyes(head):
    """Materials in the order the scene player counts on: 1 and 3 are the irises."""
    m = head.eyes()
    left = m.W["LeftEye"] > .5
    for side, here in ((1, left), (-1, ~left)):           # highlights lie close on the ball: a lid halfway down must cover them
        k = sorted({v for f, (n, _) in zip(m.F, m.M) if n == "Shine" and here[f[0]] for v in f})
        middle = on_body(head.eye_place(side))
        away = m.P[k] - middle
        m.P[k] = middle + away / np.linalg.norm(away, axis=1, keepdims=True) * (face.BALL * face.SCALE + .00012)
    m.M = [(n + ("Left" if left[f[0]] else "Right") if n in ("White", "Iris") else "Pupil" if n == "Detail" else n, q) for f, (n, q) in zip(m.F, m.M)]
    return m


def hairdo(kind, sex, faces):
    m = HAIR[kind](faces.head, sex)
    full, m.K = m.P, {}
    for n in SHAPES:
        m.K[n] = full + follow(full, faces.rest, faces.moved[n], .03)
    z = m.P[:, 2]
    m.P, m.K = on_body(m.P), {k: on_body(v) for k, v in m.K.items()}
    low = smooth(-.150, -.300, z)                          # what lies on the shoulders stays there when the head turns
    m.W = {"HairBone": 1 - low, "Chest": low}
    for k in SHAPES:
        if SHAPES[k].get("grow"):
            m.K[k] = m.K[k] + (1 - low)[:, None] * (grown(k, m.K[k]) - m.K[k])
    m.K["child"] = m.K["child"] - np.outer(low, (0, 0, SHAPES["child"]["down"]))
    return m


# --- the file ---------------------------------------------------------------------------------------------------------------

def clothes(make, sex, plain=False):
    """An outfit with shoes, its shapes and weights."""
    m = shaped(make, sex)
    shoes = people.shoes(*["PlainShoes", "PlainSole"] if plain else [])
    for n in SHAPES:
        shoes.K[n] = shoes.P
    m = joined(m, shoes)
    if "bpy" not in sys.modules:
        return m
    legs = {i for i, q in enumerate(m.M) if q[0] in ("Bottom", "Jeans")}      # what a jacket hides of them can go
    above = m.without(legs)
    return joined(above, people.bare([m.without(set(range(len(m.F))) - legs), above])[0]) if legs else m


def write(sex, path):
    faces = Faces(sex)
    parts = body(sex, faces)
    outfit, other = (clothes(make, sex, plain) for plain, make in enumerate(OUTFITS[sex]))
    bones = skeleton()
    skin, limbs = parts["Skin"], parts["Limbs"]
    inner = skin.copy()
    shaded(skin, [parts["Ears"], outfit])
    shaded(parts["Ears"], [inner])
    shaded(limbs, [])
    shaded(outfit, [inner])
    shaded(other, [inner])
    person = joined(*parts.values())
    above = joined(*[m for n, m in parts.items() if n != "Limbs"])
    bake = {"face": baked(above, np.concatenate([faces.lips(), np.zeros(len(above.P) - len(skin.P))])), "body": baked(limbs), "outfit": baked(outfit)}
    paint.keep(sex, bake)
    pictures = paint.first(sex, bake)

    g = File()
    top = g.node("BaseMesh" + sex.upper(), scale=[{"f": .965, "m": 1}[sex]] * 3)
    s, at = g.skeleton(bones, top)
    names = list(bones)
    every = [*FACES, *SHAPES]
    g.node("Body", top, skin=s, mesh=g.part("Body", person, ["Face", "Body", "Skin", "Detail", "Teeth", "Mouth"], names, every, {"Face": pictures["face"], "Body": pictures["body"]}))
    g.node("Eyes", top, skin=s, mesh=g.part("Eyes", eyes(faces.head), ["WhiteLeft", "IrisLeft", "WhiteRight", "IrisRight", "Pupil", "Shine"], names))
    for kind in HAIR:
        m = shaded(hairdo(kind, sex, faces), [inner, parts["Ears"]])
        g.node("Hair" + kind, top, skin=s, mesh=g.part("Hair" + kind, m, ["Hair"], names, list(SHAPES), least=4e-4, turning=False))
    g.node("Outfit", top, skin=s, mesh=g.part("Outfit", outfit, ["Outfit"], names, list(SHAPES), {"Outfit": pictures["outfit"]}, least=4e-4))
    g.node("OutfitAlternative", top, skin=s, mesh=g.part("OutfitAlternative", other, [m for m in dict.fromkeys(q[0] for q in other.M)], names, list(SHAPES), least=4e-4))
    # the hat hangs on the head and isn't skinned, so that its scale and place count; x of its parent goes up
    m = hat(faces.head)
    m.P = on_body(m.P)
    shaded(m, [inner])
    pivot, head = on_body(np.array([0, .006, .060])), np.array(bones["Head"][1])
    up, ahead = pivot[2] - head[2], -(pivot[1] - head[1])
    h = math.sqrt(.5)
    mount = g.node("HatMount", at["Head"], rotation=[0, 0, -h, h])
    g.node("Hat", mount, translation=[round(-float(up), 5), 0, round(float(ahead), 5)], rotation=[0, 0, h, h], mesh=g.part("Hat", m, ["Hat", "HatBall"], move=pivot))
    for n in SHAPES:                                  # where the bones belong when a shape is full
        nodes, places = {}, {}
        for joint, parent, place in joints(n, bones):
            offset = place - (places[parent] if parent else 0)
            nodes[joint] = g.node(n + joint, nodes[parent] if parent else top, translation=[round(float(x), 5) for x in to_gltf(offset)])
            places[joint] = place
    for material in g.json["materials"]:
        material["name"] = SHOWN_AS.get(material["name"], material["name"])
    g.save(path)
    count = lambda m: len(m.triangles()[0])
    print(f"{sex}: body {count(person)} triangles, outfit {count(outfit)}, other {count(other)}", flush=True)


if __name__ == "__main__":
    wanted = sys.argv[sys.argv.index("--") + 1:] if "--" in sys.argv else []
    for sex in [w for w in wanted if w in BASE] or BASE:
        start = time.time()
        path = os.path.join(MODELS, "People", f"BaseMesh{sex.upper()}.glb")
        write(sex, path)
        print(f"{path}: {os.path.getsize(path) // 1024} KB, {time.time() - start:.0f} s", flush=True)
