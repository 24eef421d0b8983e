"""Makes the movements. `blender -b -P clips.py` writes assets/Models/People/Clips.glb: every clip for the one skeleton all people share.

A clip is a table of channels with keys; hands and feet are places (the joints follow by inverse kinematics), the rest are turns
in degrees about x (forward), y (to the left side) and z (to the left). Pelvis first, then chest, head, arms, hands: each channel lags a
little more, which is what makes the movement soft.
"""
import math
import os
import sys

import numpy as np

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from kit import Glb, curve, place_of, quaternion_to_gltf, smooth, to_gltf  # noqa: E402
from people import ALONG, BACK, FORE, LOWER, UPPER, skeleton  # noqa: E402

FPS = 30
BONES = skeleton()
AT = {b: np.array(p, float) for b, (_, p) in BONES.items()}
UP = {b: u for b, (u, _) in BONES.items()}
LAG = {"hips": -.02, "pelvis": -.02, "spine": .0, "chest": .02, "neck": .05, "head": .06, "at": .03, "elbow": .03, "point": .08, "palm": .07, "curl": .09}

REST = {"hips": (0, 0, -.010), "pelvis": (0, 0, 0), "spine": (0, 0, 0), "chest": (0, 0, 0), "neck": (2, 0, 0), "head": (-1, 0, 0), "move": (0, 0, 0),
        "at": (.243, -.045, .878), "elbow": (.55, 1, 0), "point": (.05, -.10, -1), "palm": (-1, .12, 0), "curl": (16, 24, 12),
        "foot": (.100, -.005, .085, 7, 0, 0)}             # place of the ankle, turned out, heel up, toes bent


def turn(x=0, y=0, z=0):
    x, y, z = np.radians([x, y, z])
    X = np.array([[1, 0, 0], [0, math.cos(x), -math.sin(x)], [0, math.sin(x), math.cos(x)]])
    Y = np.array([[math.cos(y), 0, math.sin(y)], [0, 1, 0], [-math.sin(y), 0, math.cos(y)]])
    Z = np.array([[math.cos(z), -math.sin(z), 0], [math.sin(z), math.cos(z), 0], [0, 0, 1]])
    return Z @ Y @ X


def about(axis, degrees):
    a = np.asarray(axis, float) / np.linalg.norm(axis)
    t = math.radians(degrees)
    K = np.array([[0, -a[2], a[1]], [a[2], 0, -a[0]], [-a[1], a[0], 0]])
    return np.eye(3) + math.sin(t) * K + (1 - math.cos(t)) * K @ K


def frame(d, p):
    """Columns: along d, p made square to it, and their cross."""
    d = np.asarray(d, float) / np.linalg.norm(d)
    p = np.asarray(p, float) - d * (np.asarray(p, float) @ d)
    p /= np.linalg.norm(p)
    return np.stack([d, p, np.cross(d, p)], 1)


def two_bones(start, goal, a, b, pole, soft=0.0):
    """Where the middle joint goes; the goal comes closer when it's out of reach. `soft` (a share of the length) eases into the
    stretched limb, which would snap otherwise."""
    d = goal - start
    far = np.linalg.norm(d)
    reach, full = min(far, (a + b) * .9985), (a + b) * .9985
    if soft and far > full * (1 - soft):
        reach = full * (1 - soft * math.exp(-(far - full * (1 - soft)) / (full * soft)))
    d = d / far
    along = (a * a - b * b + reach * reach) / (2 * reach)
    high = math.sqrt(max(a * a - along * along, 0))
    side = frame(d, pole)[:, 1]
    return start + d * along + side * high, start + d * reach


def quaternion(m):
    t = np.trace(m)
    if t > 0:
        s = math.sqrt(t + 1) * 2
        q = [(m[2, 1] - m[1, 2]) / s, (m[0, 2] - m[2, 0]) / s, (m[1, 0] - m[0, 1]) / s, s / 4]
    else:
        i = int(np.argmax(np.diag(m)))
        j, k = (i + 1) % 3, (i + 2) % 3
        s = math.sqrt(max(1 + m[i, i] - m[j, j] - m[k, k], 1e-12)) * 2
        q = [0, 0, 0, (m[k, j] - m[j, k]) / s]
        q[i], q[j], q[k] = s / 4, (m[j, i] + m[i, j]) / s, (m[k, i] + m[i, k]) / s
    return np.array(q) / np.linalg.norm(q)


MIRROR = np.diag([-1.0, 1, 1])


def pose(v):
    """{bone: local turn}, with the places of Root and Hips, from one moment's values."""
    R, W, P = {}, {}, {}
    x, y, z = v["move"]
    W["Root"], P["Root"] = turn(0, 0, z), np.array([x, y, 0])
    P["Hips"] = AT["Hips"] + v["hips"]            # in the root's space from here on
    W["Hips"] = turn(*v["pelvis"])
    for b, up, ch in (("Spine", "Hips", "spine"), ("Chest", "Spine", "chest"), ("Neck", "Chest", "neck"), ("Head", "Neck", "head")):
        P[b] = P[up] + W[up] @ (AT[b] - AT[up])
        R[b] = turn(*v[ch])
        W[b] = W[up] @ R[b]
    for side, flip in (("Left", np.eye(3)), ("Right", MIRROR)):
        s = side[0]
        # the arm, worked out as a left one
        chest = flip @ W["Chest"] @ flip
        base = flip @ P["Chest"]
        carried = base + chest @ (np.array(v[s + ".at"]) - AT["Chest"])
        raised = smooth(1.20, 1.55, v[s + ".at"][2]) * 14 + smooth(.50, .66, np.linalg.norm(np.array(v[s + ".at"])[:2])) * 4
        clavicle = chest @ about((0, 1, 0), -raised)
        shoulder = base + chest @ (AT["LeftShoulder"] - AT["Chest"])
        shoulder = shoulder + clavicle @ (AT["LeftUpperArm"] - AT["LeftShoulder"])
        elbow, wrist = two_bones(shoulder, carried, UPPER, LOWER, chest @ np.array(v[s + ".elbow"], float), .05)
        upper, lower = elbow - shoulder, wrist - elbow
        fore = lower / np.linalg.norm(lower) - upper / np.linalg.norm(upper)     # the way the elbow bends
        if np.linalg.norm(fore) < 1e-3:
            fore = -np.array(v[s + ".elbow"], float)
        rest = frame(ALONG, FORE)
        up_turn = frame(upper, fore) @ rest.T
        low_turn = frame(lower, np.cross(up_turn @ rest[:, 2], lower)) @ rest.T
        hand = frame(chest @ np.array(v[s + ".point"], float), -(chest @ np.array(v[s + ".palm"], float))) @ frame(ALONG, BACK).T
        local = low_turn.T @ hand
        q = quaternion(local)
        twist = math.degrees(2 * math.atan2(q[:3] @ ALONG, q[3]))
        twist = (twist + 180) % 360 - 180
        low_turn = low_turn @ about(ALONG, .55 * twist)
        index, fingers, thumb = v[s + ".curl"]
        locals_ = {"Shoulder": chest.T @ clavicle, "UpperArm": clavicle.T @ up_turn, "LowerArm": up_turn.T @ low_turn, "Hand": low_turn.T @ hand,
                   "Index1": turn(0, index, 0), "Index2": turn(0, index * 1.15, 0), "Fingers1": turn(0, fingers, 0), "Fingers2": turn(0, fingers * 1.15, 0),
                   "Thumb": about(ALONG, -thumb * .9) @ about(BACK, thumb * .55)}
        for b, m in locals_.items():
            R[side + b] = flip @ m @ flip
        # the leg
        fx, fy, fz, out, heel, toes = v[s + ".foot"]
        ankle = np.array([fx, fy, fz])
        pelvis = flip @ W["Hips"] @ flip
        hip = flip @ P["Hips"] + pelvis @ (AT["LeftUpperLeg"] - AT["Hips"])
        thigh, shin = AT["LeftLowerLeg"] - AT["LeftUpperLeg"], AT["LeftFoot"] - AT["LeftLowerLeg"]
        ahead = turn(0, 0, out * .8) @ np.array([.05, -1, 0])
        knee, ankle = two_bones(hip, ankle, np.linalg.norm(thigh), np.linalg.norm(shin), ahead)
        a = frame(knee - hip, ahead) @ frame(thigh, (0, -1, 0)).T
        b = frame(ankle - knee, ahead) @ frame(shin, (0, -1, 0)).T
        c = turn(0, 0, out) @ turn(heel, 0, 0)
        for name, m in (("UpperLeg", pelvis.T @ a), ("LowerLeg", a.T @ b), ("Foot", b.T @ c), ("Toes", turn(-toes, 0, 0))):
            R[side + name] = flip @ m @ flip
    R["Hips"], R["Root"] = W["Hips"], W["Root"]
    return R, P["Root"], P["Hips"]


# --- tables of keys --------------------------------------------------------------------------------------------------

def channel(keys, loop, length):
    """A smooth function of time through [(t, value...)], easing at every extreme."""
    if callable(keys):
        return keys
    keys = [(t, np.atleast_1d(np.array(v, float))) for t, v in keys]
    if len(keys) == 1:
        return lambda t: keys[0][1]
    if loop:
        t, v = [k[0] for k in keys], [k[1] for k in keys]
        if t[-1] < length - 1e-6:
            t.append(length)
            v.append(v[0])
        t = [x - length for x in t[:-1]] + t + [x + length for x in t[1:]]
        v = v[:-1] + v + v[1:]
    else:
        t, v = [k[0] for k in keys], [k[1] for k in keys]
        t, v = [-1] + t + [length + 1], [v[0]] + v + [v[-1]]
    parts = [curve(*zip(t, [x[i] for x in v])) for i in range(len(v[0]))]
    return lambda s: np.array([float(p(s)) for p in parts])


CLIPS = {}


def clip(name, length, loop=False, breathe=1.0, **channels):
    CLIPS[name] = (length, loop, breathe, {k.replace("_", "."): v for k, v in channels.items()})


def frames(name):
    length, loop, breathe, table = CLIPS[name]
    n = int(round(length * FPS))
    got = {}
    for ch in ("hips", "pelvis", "spine", "chest", "neck", "head", "move"):
        got[ch] = channel(table.get(ch, [(0, REST[ch])]), loop, length)
    for s in "LR":
        for ch in ("at", "elbow", "point", "palm", "curl", "foot"):
            got[s + "." + ch] = channel(table.get(s + "." + ch, table.get(ch, [(0, REST[ch])])), loop, length)
    out = []
    for f in range(n + 1):
        t = f / FPS
        v = {}
        for ch, fn in got.items():
            lag = LAG.get(ch.split(".")[-1], 0)
            when = t - lag
            if not loop and not callable(table.get(ch)):
                when = t - lag * smooth(0, .15, t) * (1 - smooth(length - .2, length, t))
            v[ch] = np.array(fn(when), float)
        # breath and a little life in everybody who stands
        ph = 2 * math.pi * t / length * max(1, round(length / 3.2))
        b = breathe * math.sin(ph)
        v["chest"] = v["chest"] + (-.9 * b, 0, 0)
        v["neck"] = v["neck"] + (.7 * breathe * math.sin(ph - .5), 0, 0)
        v["hips"] = v["hips"] + (0, 0, .0012 * b)
        for s in "LR":
            v[s + ".at"], v[s + ".point"] = beside(v[s + ".at"], v[s + ".point"])
            v[s + ".at"] = v[s + ".at"] + (.0035 * breathe * math.sin(ph - .4), 0, .003 * breathe * math.sin(ph - .4))
        out.append(pose(v))
    return out


def beside(at, point):
    """Hands that come forward stay before the body: whoever talks is seen from near, on screens that are higher than wide."""
    ahead = float(smooth(-.10, -.28, at[1]))
    near = min(at[0], .190 + .18 * max(at[0] - .190, 0))
    return np.array([at[0] + (near - at[0]) * ahead, *at[1:]]), np.array([point[0] * (1 - .6 * ahead * (point[0] > 0) * (point[1] < -.5)), *point[1:]])


H, E = REST["at"], REST["elbow"]
DOWN, INWARD, LOOSE = REST["point"], REST["palm"], REST["curl"]
FLAT, FIST = (4, 5, 0), (95, 95, 40)

# standing: weight goes from one leg to the other, the chest counters, the head stays calm
clip("Idle", 6.4, True,
     hips=[(0, (.014, 0, -.012)), (2.6, (.018, .002, -.013)), (3.4, (-.012, 0, -.012)), (5.8, (-.016, .002, -.013))],
     pelvis=[(0, (0, 2.0, 2)), (2.6, (0, 2.6, 1)), (3.4, (0, -1.8, -2)), (5.8, (0, -2.4, -1))],
     spine=[(0, (0, -1.4, -1)), (2.6, (0, -2.0, 0)), (3.4, (0, 1.2, 1)), (5.8, (0, 1.8, 0))],
     chest=[(0, (0, -1.2, -1)), (2.7, (0, -1.4, -1)), (3.6, (0, 1.0, 1)), (5.9, (0, 1.2, 1))],
     head=[(0, (-1, .5, 3)), (1.4, (0, 1.5, 5)), (2.8, (-1, .5, -2)), (4.4, (1, -1.5, -6)), (5.6, (-1, 0, 0))],
     L_curl=[(0, (14, 22, 12)), (3, (20, 28, 14))], R_curl=[(0, (20, 28, 12)), (3.4, (13, 20, 10))],
     L_foot=[(0, (.105, -.020, .085, 10, 0, 0))], R_foot=[(0, (.105, .010, .085, 12, 0, 0))])

# walking: 1.0 s for two steps; a standing foot goes back exactly as fast as the body goes on
CYCLE, STRIDE, STANCE, TOUCH = 1.0, 1.16, .58, -.285
SPEED = STRIDE / CYCLE


def rolled(y, heel):
    """The ankle's place when a foot flat at y is rolled up over its ball (heel > 0) or its heel (heel < 0)."""
    a = math.radians(abs(heel))
    if heel > 0:
        back, up = .117 * math.cos(a) - .055 * math.sin(a), .117 * math.sin(a) + .055 * math.cos(a)
        return y - .117 + back, .030 + up
    fore, up = .050 * math.cos(a) - .085 * math.sin(a), .085 * math.cos(a) + .050 * math.sin(a)
    return y + .050 - fore, up


def step(phase):
    """A left foot; phase 0: the heel touches down."""
    u = phase % 1.0
    if u < STANCE:
        k = u / STANCE
        heel = -18 * (1 - float(smooth(0, .18, k))) + 50 * float(smooth(.50, 1.06, k)) ** 1.4
        y, z = rolled(TOUCH + SPEED * CYCLE * u, heel)
        toes = max(heel, 0) * .8
    else:
        k = (u - STANCE) / (1 - STANCE)
        off = 50 * float(smooth(.50, 1.06, 1)) ** 1.4
        y0, z0 = rolled(TOUCH + SPEED * CYCLE * STANCE, off)
        y1, z1 = rolled(TOUCH, -18)
        e = .25 * k + .75 * k * k * (3 - 2 * k)
        heel = off * (1 - float(smooth(.05, .60, k))) - 18 * float(smooth(.50, 1, k))
        y, z = y0 + (y1 - y0) * e, z0 + (z1 - z0) * float(smooth(0, .8, k)) + .038 * math.sin(math.pi * k) ** 1.5
        toes = off * .8 * (1 - float(smooth(0, .35, k)))
    return (.082, y, z, 5, heel, toes)


def walk(ch):
    w = 2 * math.pi / CYCLE
    return {
        "hips": lambda t: (.018 * math.cos(w * t - .75), -.004, -.018 - .013 * math.cos(2 * w * t - .50)),
        "pelvis": lambda t: (3, -3.2 * math.cos(w * t - 1.0), -7 * math.cos(w * t)),
        "spine": lambda t: (3, 1.8 * math.cos(w * t - 1.0), 5 * math.cos(w * t - .1)),
        "chest": lambda t: (3 + .8 * math.cos(2 * w * t), 1.6 * math.cos(w * t - 1.0), 8 * math.cos(w * t - .2)),
        "head": lambda t: (-6 - .9 * math.cos(2 * w * t - .6), -.6 * math.cos(w * t - 1), -5.5 * math.cos(w * t - .25)),
        "move": lambda t: (0, -SPEED * t, 0),
        "L.foot": lambda t: step(t / CYCLE), "R.foot": lambda t: step(t / CYCLE + .5),
        "L.at": lambda t: arm(w * t), "R.at": lambda t: arm(w * t + math.pi),
        "L.curl": lambda t: (24, 32, 16), "R.curl": lambda t: (24, 32, 16),
        "L.elbow": lambda t: (.45, 1, 0), "R.elbow": lambda t: (.45, 1, 0),
        "L.point": lambda t: aim(w * t), "R.point": lambda t: aim(w * t + math.pi),
        "L.palm": lambda t: (-1, .1, -.05), "R.palm": lambda t: (-1, .1, -.05),
    }[ch]


def arm(p):
    """The wrist swings against the leg, higher in front than behind."""
    s = math.cos(p - .12)                                # +1: behind (the same side's heel touches down in front)
    front = max(-s, 0)
    return (.240 - .028 * front, -.030 + .165 * s, .880 + .040 * front ** 1.6 + .018 * max(s, 0))


def aim(p):
    s = math.cos(p - .55)
    return (-.03, -.14 + .32 * s, -1)


CLIPS["Walk"] = (CYCLE, True, 0, {c: walk(c) for c in ("hips", "pelvis", "spine", "chest", "head", "move", "L.foot", "R.foot", "L.at", "R.at", "L.curl", "R.curl",
                                                       "L.elbow", "R.elbow", "L.point", "R.point", "L.palm", "R.palm")})


def turning(side):
    """A quarter turn on the spot in two steps; the head goes first."""
    T = 1.1
    yaw = curve((-.5, 0), (.12, 0), (.85, 90 * side), (2, 90 * side))

    def foot(which):
        lift = (.20, .58) if which == (1 if side > 0 else -1) else (.50, .92)

        def at(t):
            k = float(smooth(*lift, t))
            world = 90 * side * k
            x0, y0 = REST["foot"][0] * which, REST["foot"][1]
            body = float(yaw(t))
            a = math.radians(world - body)
            x, y = x0 * math.cos(a) - y0 * math.sin(a), x0 * math.sin(a) + y0 * math.cos(a)
            up = math.sin(math.pi * min(max((t - lift[0]) / (lift[1] - lift[0]), 0), 1))
            return (x * which, y, .085 + .045 * up, REST["foot"][3] + (world - body) * which, 14 * up, 10 * up)
        return at
    ahead = curve((-.5, 0), (.02, 0), (.35, 1), (.75, .35), (1.0, 0), (2, 0))
    lean = lambda t: math.sin(math.pi * min(max(t / 1.0, 0), 1))
    CLIPS["TurnLeft" if side > 0 else "TurnRight"] = (T, False, 0, {
        "move": lambda t: (0, 0, float(yaw(t))), "L.foot": foot(1), "R.foot": foot(-1),
        "hips": lambda t: (.012 * side * math.sin(2 * math.pi * min(t, 1)), 0, -.012 - .012 * lean(t)),
        "head": lambda t: (-1 + 2 * lean(t), 3 * side * float(ahead(t)), 32 * side * float(ahead(t))),
        "chest": lambda t: (1.5 * lean(t), 0, 12 * side * float(ahead(t))),
        "L.at": lambda t: (.243 + .018 * lean(t), -.045 - .03 * side * math.sin(2 * math.pi * min(t, 1)), .880),
        "R.at": lambda t: (.243 + .018 * lean(t), -.045 + .03 * side * math.sin(2 * math.pi * min(t, 1)), .880)})


turning(1)
turning(-1)

# sitting on a seat 0.46 m high; the body moves back over it
SEAT = (0, .24, -.335)
KNEES = (.105, -.215, .085, 6, 0, 0)
LAP = (.135, -.235, .985)
clip("Sit", 5.6, True, hips=[(0, SEAT)], pelvis=[(0, (-6, 0, 0)), (2.8, (-5, 1.5, 0))], spine=[(0, (5, 0, 0)), (2.8, (5, -1, 1))], chest=[(0, (4, 0, 0)), (3, (4, -1, 0))],
     head=[(0, (-3, 0, 2)), (1.6, (-1, 2, 8)), (3.2, (-3, 0, -3)), (4.6, (-2, -1, -7))], foot=[(0, KNEES)], at=[(0, (.150, -.250, 1.010))], elbow=[(0, (1, .75, -.2))],
     point=[(0, (-.35, -1, -.18))], palm=[(0, (-.05, .1, -1))], curl=[(0, (16, 20, 8)), (3, (20, 25, 10))])


def sitting(name, backwards):
    """SitDown, and the same path back with its own timing."""
    T = 1.4 if not backwards else 1.3
    go = curve((-1, 0), (.10, 0), (1.15, 1), (3, 1)) if not backwards else curve((-1, 1), (.18, 1), (1.05, 0), (3, 0))
    a = lambda x, y, k: tuple(np.array(x, float) * (1 - k) + np.array(y, float) * k)

    def hips(t):
        k = float(go(t))
        back = smooth(0, .8, k)
        return (0, SEAT[1] * back, REST["hips"][2] + (SEAT[2] - REST["hips"][2]) * smooth(.05, 1, k))
    bow = lambda k: max(math.sin(math.pi * k), 0) ** 1.2
    CLIPS[name] = (T, False, 0, {
        "hips": hips, "pelvis": lambda t: (-6 * float(go(t)) + 24 * bow(float(go(t))), 0, 0), "spine": lambda t: (5 * float(go(t)) + 12 * bow(float(go(t))), 0, 0),
        "chest": lambda t: (4 * float(go(t)) + 8 * bow(float(go(t))), 0, 0), "head": lambda t: (-1 - 2 * float(go(t)) - 20 * bow(float(go(t))), 0, 2 * float(go(t))),
        "L.foot": lambda t: a(REST["foot"], KNEES, float(smooth(0, .4, go(t)))), "R.foot": lambda t: a(REST["foot"], KNEES, float(smooth(.15, .55, go(t)))),
        **{s + ".at": lambda t: a(REST["at"], (.150, -.250, 1.010), float(go(t - .05))) for s in "LR"},
        **{s + ".elbow": lambda t: a(REST["elbow"], (1, .75, -.2), float(go(t))) for s in "LR"},
        **{s + ".point": lambda t: a(REST["point"], (-.35, -1, -.18), float(go(t - .05))) for s in "LR"},
        **{s + ".palm": lambda t: a(REST["palm"], (-.05, .1, -1), float(go(t - .05))) for s in "LR"}})


sitting("SitDown", False)
sitting("StandUp", True)

OPEN_R = (.300, -.300, 1.130)
clip("Talk1", 4.4, True,                  # explains with one open hand, then with both
     R_at=[(0, H), (.30, (.255, -.13, .95)), (.62, (.235, -.330, 1.165)), (1.05, (.335, -.330, 1.120)), (1.50, (.300, -.300, 1.135)), (2.05, (.215, -.325, 1.175)),
           (2.60, (.330, -.320, 1.125)), (3.10, (.300, -.290, 1.110)), (3.85, (.250, -.09, .90))],
     R_elbow=[(0, E), (.6, (.45, .6, -1)), (3.1, (.45, .6, -1)), (4.0, E)],
     R_point=[(0, DOWN), (.62, (-.45, -1, .35)), (1.05, (.25, -1, .10)), (1.5, (.10, -1, .20)), (2.05, (-.45, -1, .40)), (2.6, (.25, -1, .12)), (3.1, (.1, -1, .0)), (3.9, (.05, -.3, -1))],
     R_palm=[(0, INWARD), (.62, (-.8, -.1, .55)), (1.05, (-.25, -.25, 1)), (2.05, (-.8, -.1, .5)), (2.6, (-.2, -.25, 1)), (3.1, (-.4, -.1, .8)), (3.9, INWARD)],
     R_curl=[(0, LOOSE), (.62, (12, 22, 5)), (1.05, (4, 12, 0)), (2.05, (14, 24, 8)), (2.6, (3, 10, 0)), (3.9, LOOSE)],
     L_at=[(0, H), (1.55, H), (2.05, (.225, -.305, 1.120)), (2.60, (.320, -.300, 1.085)), (3.10, (.290, -.27, 1.07)), (3.90, H)],
     L_elbow=[(0, E), (1.6, E), (2.1, (.45, .6, -1)), (3.1, (.45, .6, -1)), (4.0, E)],
     L_point=[(0, DOWN), (1.55, DOWN), (2.05, (-.4, -1, .25)), (2.6, (.25, -1, .05)), (3.1, (.1, -1, -.1)), (3.95, DOWN)],
     L_palm=[(0, INWARD), (1.55, INWARD), (2.05, (-.8, -.1, .5)), (2.6, (-.2, -.25, 1)), (3.1, (-.4, 0, .8)), (3.95, INWARD)],
     L_curl=[(0, LOOSE), (1.6, LOOSE), (2.6, (4, 12, 0)), (3.9, LOOSE)],
     head=[(0, (-1, 0, 0)), (.55, (3, 3, 3)), (1.05, (-2, -2, -4)), (1.6, (3, 0, -2)), (2.1, (0, 3, 4)), (2.6, (5, -1, 0)), (3.1, (-2, -3, -3)), (3.8, (1, 0, 1))],
     chest=[(0, (0, 0, 0)), (.6, (2, 0, 5)), (1.05, (0, 0, -4)), (2.05, (3, 0, 2)), (2.6, (-1, 0, -1)), (3.7, (0, 0, 0))],
     hips=[(0, (.006, 0, -.012)), (1.1, (-.012, -.004, -.014)), (2.6, (.012, -.006, -.012))], pelvis=[(0, (0, 1, 0)), (1.1, (0, -2, -2)), (2.6, (0, 2, 1))],
     foot=[(0, (.105, -.005, .085, 9, 0, 0))])

clip("Talk2", 4.0, True,                  # counts and weighs, the other hand leads
     L_at=[(0, H), (.30, (.25, -.14, .96)), (.60, (.190, -.300, 1.200)), (.90, (.200, -.340, 1.150)), (1.25, (.205, -.300, 1.215)), (1.55, (.215, -.345, 1.155)), (2.0, (.320, -.310, 1.170)),
           (2.5, (.330, -.300, 1.140)), (3.35, (.250, -.08, .90))],
     L_elbow=[(0, E), (.6, (.5, .5, -1)), (2.5, (.45, .6, -1)), (3.4, E)],
     L_point=[(0, DOWN), (.6, (-.5, -.75, .8)), (.9, (-.45, -1, .25)), (1.25, (-.5, -.75, .8)), (1.55, (-.4, -1, .25)), (2.0, (.3, -1, .35)), (2.5, (.25, -1, .15)), (3.4, DOWN)],
     L_palm=[(0, INWARD), (.6, (-.9, .2, .1)), (1.55, (-.9, .2, .1)), (2.0, (-.1, -.35, 1)), (2.5, (-.2, -.2, 1)), (3.4, INWARD)],
     L_curl=[(0, LOOSE), (.55, (38, 46, 26)), (1.55, (38, 46, 26)), (2.0, (4, 14, 0)), (3.4, LOOSE)],
     R_at=[(0, H), (1.7, (.246, -.06, .885)), (2.15, (.270, -.235, 1.060)), (2.6, (.275, -.225, 1.040)), (3.4, H)],
     R_elbow=[(0, E), (1.7, E), (2.2, (.45, .6, -1)), (3.4, E)], R_point=[(0, DOWN), (1.7, DOWN), (2.15, (.1, -1, -.05)), (2.6, (.1, -1, -.15)), (3.4, DOWN)],
     R_palm=[(0, INWARD), (1.7, INWARD), (2.15, (-.25, 0, 1)), (2.6, (-.3, 0, 1)), (3.4, INWARD)],
     head=[(0, (-1, 0, 0)), (.6, (-2, -3, 4)), (.9, (5, -2, 3)), (1.25, (-1, -3, 4)), (1.55, (6, -2, 2)), (2.0, (-3, 4, -4)), (2.7, (1, 5, -3)), (3.4, (0, 0, 0))],
     chest=[(0, (0, 0, 0)), (.6, (1, 0, -4)), (.9, (3, 0, -4)), (1.25, (1, 0, -4)), (1.55, (3, 0, -3)), (2.1, (-2, 0, 3)), (3.3, (0, 0, 0))],
     hips=[(0, (-.008, 0, -.012)), (1.2, (.012, -.004, -.014)), (2.4, (-.014, 0, -.012))], pelvis=[(0, (0, -1, 0)), (1.2, (0, 2, 1)), (2.4, (0, -2, -2))],
     foot=[(0, (.105, -.005, .085, 9, 0, 0))])

clip("Wave", 2.5,                         # beside the face, where narrow screens still show it
     R_at=[(0, H), (.28, (.275, -.21, 1.06)), (.55, (.262, -.225, 1.400)), (.80, (.296, -.220, 1.392)), (1.05, (.244, -.225, 1.400)), (1.30, (.296, -.220, 1.392)), (1.55, (.246, -.225, 1.400)),
           (1.75, (.280, -.22, 1.385)), (2.25, (.250, -.06, .90)), (2.4, H)],
     R_elbow=[(0, E), (.5, (.75, .45, -1)), (1.75, (.75, .45, -1)), (2.3, E)],
     R_point=[(0, DOWN), (.28, (.3, -.9, -.2)), (.55, (-.05, -.15, 1)), (.80, (.48, -.1, 1)), (1.05, (-.42, -.1, 1)), (1.30, (.48, -.1, 1)), (1.55, (-.42, -.1, 1)), (1.78, (.2, -.3, 1)), (2.1, (.2, -.8, -.5)), (2.35, DOWN)],
     R_palm=[(0, INWARD), (.5, (-.1, -1, -.1)), (1.8, (-.1, -1, -.1)), (2.3, INWARD)], R_curl=[(0, LOOSE), (.5, (2, 4, -8)), (1.8, (4, 8, -4)), (2.3, LOOSE)],
     head=[(0, (-1, 0, 0)), (.5, (-3, -6, -3)), (1.1, (-1, -7, -2)), (1.7, (-3, -5, -2)), (2.2, (-1, 0, 0))], chest=[(0, (0, 0, 0)), (.55, (-2, 4, 4)), (1.7, (-2, 4, 3)), (2.2, (0, 0, 0))],
     hips=[(0, REST["hips"]), (.6, (.016, 0, -.010)), (1.7, (.016, 0, -.010)), (2.3, REST["hips"])], pelvis=[(0, (0, 0, 0)), (.6, (0, 2, 0)), (1.7, (0, 2, 0)), (2.3, (0, 0, 0))])


def mirrored(name, new_name):
    """With the other hand: hands and feet are measured outwards on both sides, all else from the middle."""
    length, loop, breathe, table = CLIPS[name]
    signs = {"hips": (-1, 1, 1)}
    channels = {}
    for ch, keys in table.items():
        if ch[:2] in ("L.", "R."):
            channels[{"L": "R_", "R": "L_"}[ch[0]] + ch[2:]] = keys
        else:
            channels[ch] = [(t, tuple(s * x for s, x in zip(signs.get(ch, (1, -1, -1)), v))) for t, v in keys]
    clip(new_name, length, loop, breathe, **channels)


mirrored("Wave", "WaveLeft")

clip("Nod", 1.3, head=[(0, (-1, 0, 0)), (.12, (-4, 0, 0)), (.34, (14, 0, 0)), (.56, (-1, 0, 0)), (.78, (10, 0, 0)), (1.05, (-1, 0, 0))],
     neck=[(0, (2, 0, 0)), (.34, (7, 0, 0)), (.56, (2, 0, 0)), (.78, (5, 0, 0)), (1.05, (2, 0, 0))], chest=[(0, (0, 0, 0)), (.36, (1.5, 0, 0)), (1.0, (0, 0, 0))])

clip("ShakeHead", 1.6, head=[(0, (-1, 0, 0)), (.20, (2, 0, 17)), (.46, (2, 2, -19)), (.72, (2, -1, 15)), (.96, (2, 1, -10)), (1.25, (-1, 0, 0))],
     neck=[(0, (2, 0, 0)), (.22, (3, 0, 6)), (.48, (3, 0, -7)), (.74, (3, 0, 5)), (1.2, (2, 0, 0))], chest=[(0, (0, 0, 0)), (.3, (0, 0, 2)), (.6, (0, 0, -2)), (1.1, (0, 0, 0))])

clip("ThumbsUp", 2.1,
     R_at=[(0, H), (.22, (.255, -.12, .93)), (.50, (.215, -.385, 1.245)), (.64, (.215, -.400, 1.215)), (1.35, (.215, -.398, 1.220)), (1.85, (.25, -.08, .895)), (2.0, H)],
     R_elbow=[(0, E), (.5, (.5, .45, -1)), (1.4, (.5, .45, -1)), (1.9, E)], R_point=[(0, DOWN), (.30, (-.2, -1, -.2)), (.5, (-.55, -1, .06)), (1.4, (-.55, -1, .06)), (1.9, DOWN)],
     R_palm=[(0, INWARD), (.45, (-1, .55, 0)), (1.4, (-1, .55, 0)), (1.9, INWARD)], R_curl=[(0, LOOSE), (.35, (95, 95, -30)), (1.45, (95, 95, -30)), (1.85, LOOSE)],
     head=[(0, (-1, 0, 0)), (.3, (-4, 0, 0)), (.55, (6, -4, 0)), (.85, (0, -4, 0)), (1.5, (0, -3, 0)), (1.9, (-1, 0, 0))], chest=[(0, (0, 0, 0)), (.3, (-2, 0, -2)), (.55, (2, 0, 5)), (1.4, (1, 0, 4)), (1.9, (0, 0, 0))],
     hips=[(0, REST["hips"]), (.55, (0, -.010, -.016)), (1.4, (0, -.008, -.013)), (2, REST["hips"])])

clip("Point", 2.2,
     R_at=[(0, H), (.25, (.27, -.16, 1.00)), (.55, (.300, -.330, 1.300)), (.70, (.295, -.320, 1.285)), (1.45, (.298, -.322, 1.283)), (1.95, (.255, -.07, .90)), (2.1, H)],
     R_elbow=[(0, E), (.5, (.5, .2, -1)), (1.45, (.5, .2, -1)), (1.95, E)], R_point=[(0, DOWN), (.3, (.1, -1, -.3)), (.55, (.38, -1, .10)), (1.45, (.38, -1, .07)), (1.95, DOWN)],
     R_palm=[(0, INWARD), (.5, (-.65, -.1, -.75)), (1.45, (-.65, -.1, -.75)), (1.95, INWARD)], R_curl=[(0, LOOSE), (.42, (0, 92, 45)), (1.5, (0, 92, 45)), (1.9, LOOSE)],
     head=[(0, (-1, 0, 0)), (.25, (0, 0, -14)), (1.1, (0, 0, -16)), (1.45, (0, 0, 0)), (1.95, (-1, 0, 0))], chest=[(0, (0, 0, 0)), (.28, (0, 0, 3)), (.58, (1, 0, -11)), (1.45, (0, 0, -9)), (1.95, (0, 0, 0))],
     hips=[(0, REST["hips"]), (.55, (-.014, -.006, -.012)), (1.45, (-.014, -.004, -.012)), (2.1, REST["hips"])])

WAIST = (.235, .035, 1.035)
clip("Angry", 3.0,                        # hands on the hips, leans in, a sharp shake of the head, a foot taps
     at=[(0, H), (.22, (.33, -.05, .94)), (.50, WAIST), (2.35, WAIST), (2.65, (.30, -.03, .93)), (2.9, H)], elbow=[(0, E), (.5, (.8, .75, 0)), (2.35, (.8, .75, 0)), (2.85, E)],
     point=[(0, DOWN), (.5, (-.6, -.75, -.45)), (2.35, (-.6, -.75, -.45)), (2.85, DOWN)], palm=[(0, INWARD), (.5, (-.85, .55, .1)), (2.35, (-.85, .55, .1)), (2.85, INWARD)],
     curl=[(0, LOOSE), (.5, (35, 40, 5)), (2.4, (35, 40, 5)), (2.8, LOOSE)],
     head=[(0, (-1, 0, 0)), (.45, (5, 0, 0)), (1.0, (8, 0, 0)), (1.15, (8, 2, 9)), (1.32, (8, -2, -9)), (1.5, (8, 0, 7)), (1.7, (7, 0, 0)), (2.4, (6, 0, 0)), (2.8, (-1, 0, 0))],
     neck=[(0, (2, 0, 0)), (.5, (9, 0, 0)), (2.4, (9, 0, 0)), (2.8, (2, 0, 0))], chest=[(0, (0, 0, 0)), (.3, (-4, 0, 0)), (.6, (5, 0, 0)), (2.3, (5, 0, 0)), (2.8, (0, 0, 0))],
     hips=[(0, REST["hips"]), (.5, (.022, .006, -.012)), (2.4, (.022, .006, -.012)), (2.9, REST["hips"])], pelvis=[(0, (0, 0, 0)), (.5, (0, 4, 0)), (2.4, (0, 4, 0)), (2.9, (0, 0, 0))],
     R_foot=[(0, REST["foot"]), (.4, (.125, -.045, .085, 18, 0, 0)), (1.0, (.125, -.045, .085, 18, 0, 0)), (1.15, (.125, -.045, .090, 18, -16, 0)), (1.30, (.125, -.045, .085, 18, 0, 0)),
             (1.45, (.125, -.045, .090, 18, -16, 0)), (1.6, (.125, -.045, .085, 18, 0, 0)), (1.75, (.125, -.045, .090, 18, -16, 0)), (1.9, (.125, -.045, .085, 18, 0, 0)),
             (2.5, (.125, -.045, .085, 18, 0, 0)), (2.85, REST["foot"])])

clip("Happy", 2.4,                        # a small dip, both fists up, two bounces
     at=[(0, H), (.25, (.275, .02, .92)), (.55, (.290, -.300, 1.420)), (.75, (.300, -.300, 1.345)), (.98, (.290, -.300, 1.430)), (1.20, (.300, -.300, 1.350)), (1.55, (.285, -.290, 1.36)), (2.1, (.25, -.07, .9)), (2.3, H)],
     elbow=[(0, E), (.55, (1, .2, -.6)), (1.55, (1, .2, -.6)), (2.1, E)], point=[(0, DOWN), (.22, (.05, -.5, -.8)), (.36, (0, -1, .1)), (.55, (-.15, -.35, 1)), (1.5, (-.15, -.35, 1)), (1.80, (0, -1, .1)), (2.0, (.05, -.5, -.8)), (2.15, DOWN)],
     palm=[(0, INWARD), (.5, (-1, -.25, 0)), (1.5, (-1, -.25, 0)), (2.1, INWARD)], curl=[(0, LOOSE), (.4, FIST), (1.5, FIST), (2.0, LOOSE)],
     hips=[(0, REST["hips"]), (.25, (0, 0, -.065)), (.50, (0, 0, .004)), (.75, (0, 0, -.040)), (.97, (0, 0, .002)), (1.22, (0, 0, -.030)), (1.5, (0, 0, -.008)), (2.2, REST["hips"])],
     chest=[(0, (0, 0, 0)), (.25, (7, 0, 0)), (.55, (-6, 0, 0)), (.78, (1, 0, 0)), (1.0, (-5, 0, 0)), (1.25, (0, 0, 0)), (1.6, (-3, 0, 0)), (2.2, (0, 0, 0))],
     head=[(0, (-1, 0, 0)), (.28, (7, 0, 0)), (.58, (-9, 4, 0)), (.8, (-1, 4, 0)), (1.03, (-8, -4, 0)), (1.3, (-2, -4, 0)), (1.7, (-3, 0, 0)), (2.2, (-1, 0, 0))],
     L_foot=[(0, REST["foot"]), (.3, REST["foot"]), (.5, (.100, -.02, .110, 7, 16, 14)), (.72, REST["foot"]), (.97, (.100, -.02, .110, 7, 16, 14)), (1.2, REST["foot"])],
     R_foot=[(0, REST["foot"]), (.3, REST["foot"]), (.5, (.100, -.02, .110, 7, 16, 14)), (.72, REST["foot"]), (.97, (.100, -.02, .110, 7, 16, 14)), (1.2, REST["foot"])])

clip("Sad", 3.6, breathe=1.6,             # the air goes out: shoulders forward, head down, a slow shake
     at=[(0, H), (.4, (.25, -.04, .89)), (1.0, (.215, -.115, .865)), (2.7, (.215, -.115, .865)), (3.4, H)], elbow=[(0, E), (1, (.9, .7, 0)), (2.7, (.9, .7, 0)), (3.4, E)],
     palm=[(0, INWARD), (1, (-.7, .8, 0)), (2.7, (-.7, .8, 0)), (3.4, INWARD)], spine=[(0, (0, 0, 0)), (.3, (-2, 0, 0)), (1.0, (7, 0, 0)), (2.7, (7, 0, 0)), (3.4, (0, 0, 0))],
     chest=[(0, (0, 0, 0)), (.35, (-4, 0, 0)), (1.05, (10, 0, 0)), (2.7, (10, 0, 0)), (3.4, (0, 0, 0))], neck=[(0, (2, 0, 0)), (1.1, (13, 0, 0)), (2.7, (13, 0, 0)), (3.4, (2, 0, 0))],
     head=[(0, (-1, 0, 0)), (.4, (-5, 0, 0)), (1.15, (15, 0, 0)), (1.55, (16, 2, 8)), (2.0, (16, -2, -8)), (2.4, (15, 0, 3)), (2.8, (14, 0, 0)), (3.45, (-1, 0, 0))],
     hips=[(0, REST["hips"]), (1, (.012, .012, -.020)), (2.7, (.012, .012, -.020)), (3.4, REST["hips"])])

OFFER, NEAR = (.150, -.430, 1.115), (.185, -.235, 1.060)
clip("Give", 2.4,                         # both hands bring the thing forward, wait, and let go
     at=[(0, H), (.40, NEAR), (.60, NEAR), (.98, OFFER), (1.10, (.150, -.425, 1.105)), (1.55, (.165, -.425, 1.105)), (1.72, (.215, -.380, 1.08)), (2.2, H)],
     elbow=[(0, E), (.4, (.45, .4, -1)), (1.6, (.45, .4, -1)), (2.2, E)], point=[(0, DOWN), (.4, (-.30, -1, .05)), (1.5, (-.30, -1, .12)), (1.72, (.1, -1, .1)), (2.2, DOWN)],
     palm=[(0, INWARD), (.4, (-1, .25, .45)), (1.5, (-1, .25, .45)), (1.75, (-.5, 0, .9)), (2.2, INWARD)], curl=[(0, LOOSE), (.4, (24, 30, 0)), (1.5, (24, 30, 0)), (1.7, (4, 8, -6)), (2.2, LOOSE)],
     chest=[(0, (0, 0, 0)), (.45, (-1, 0, 0)), (1.0, (7, 0, 0)), (1.5, (7, 0, 0)), (2.1, (0, 0, 0))], head=[(0, (-1, 0, 0)), (.4, (9, 0, 0)), (.95, (-1, 2, 0)), (1.3, (4, 2, 0)), (1.7, (-2, 2, 0)), (2.2, (-1, 0, 0))],
     hips=[(0, REST["hips"]), (1.0, (0, -.018, -.018)), (1.5, (0, -.018, -.018)), (2.2, REST["hips"])])
clip("Take", 2.4,                         # reaches out, closes the hands, draws it in
     at=[(0, H), (.30, (.24, -.20, .98)), (.68, (.180, -.425, 1.085)), (.86, OFFER), (1.05, OFFER), (1.50, NEAR), (1.80, (.190, -.235, 1.05)), (2.3, H)],
     elbow=[(0, E), (.4, (.45, .4, -1)), (1.8, (.45, .4, -1)), (2.3, E)], point=[(0, DOWN), (.35, (0, -1, -.1)), (.68, (.05, -1, .12)), (.9, (-.30, -1, .12)), (1.8, (-.30, -1, .05)), (2.3, DOWN)],
     palm=[(0, INWARD), (.6, (-.6, 0, .8)), (.9, (-1, .25, .45)), (1.8, (-1, .25, .45)), (2.3, INWARD)], curl=[(0, LOOSE), (.6, (2, 5, -8)), (.92, (24, 30, 0)), (1.8, (24, 30, 0)), (2.2, LOOSE)],
     chest=[(0, (0, 0, 0)), (.72, (7, 0, 0)), (1.0, (7, 0, 0)), (1.5, (-2, 0, 0)), (2.2, (0, 0, 0))], head=[(0, (-1, 0, 0)), (.6, (8, 0, 0)), (1.0, (7, 0, 0)), (1.35, (-3, -3, 0)), (1.7, (5, -2, 0)), (2.2, (-1, 0, 0))],
     hips=[(0, REST["hips"]), (.75, (0, -.018, -.018)), (1.05, (0, -.018, -.018)), (1.6, (0, .004, -.012)), (2.3, REST["hips"])])


# What somebody holds stays in the hand while the rest of the body goes on: these have one arm alone and lie over the other clips. A
# cup is held upright, a handle with a fist, a tray on the open hand; each is also brought forward, as in Give.
PARTS = {}


def holding(name, at, point, palm, curl, elbow=(.45, .6, -1)):
    there = tuple(np.array(at) + (-.020, -.150, .015))
    for side in ("Left", "Right"):
        arm_ = {side[0] + "_" + ch: [(0, v)] for ch, v in (("at", at), ("elbow", elbow), ("point", point), ("palm", palm), ("curl", curl))}
        clip(side + name, 3.2, True, **arm_)
        clip(f"{side}{name}Given", CLIPS["Give"][0], **{**arm_, side[0] + "_at": [(0, at), (.50, at), (.98, there), (1.62, there), (2.2, at)]})
        PARTS[side + name] = PARTS[f"{side}{name}Given"] = [b for b in BONES if b.startswith(side) and not any(leg in b for leg in ("Leg", "Foot", "Toes", "Eye"))]


holding("Cup", (.200, -.240, 1.225), (-.45, -1, .22), (-1, .35, .10), (44, 52, 34))
holding("Handle", (.216, -.226, 1.228), (-.85, -1, .05), (-1, .80, .05), (78, 84, 30))
holding("Tray", (.192, -.240, 1.200), (-.55, -1, .08), (.05, -.18, 1), (6, 8, 4))


# --- writing ----------------------------------------------------------------------------------------------------------

def thinned(values, error):
    """The frames that are needed so that straight lines between them stay within the error."""
    keep, last = [0], 0
    n = len(values)
    while last < n - 1:
        step = 1
        for to in range(last + 2, n):
            u = (np.arange(last + 1, to) - last)[:, None] / (to - last)
            if np.abs(values[last] + (values[to] - values[last]) * u - values[last + 1:to]).max() > error:
                break
            step = to - last
        last += step
        keep.append(last)
    return np.array(keep)


def main():
    g = Glb()
    _, nodes = g.skeleton(BONES)              # the skin makes other programs see a skeleton here
    g.json["animations"] = []
    for name, (length, loop, _, _) in CLIPS.items():
        fs = frames(name)
        a = {"name": name, "channels": [], "samplers": [], "extras": {"loop": loop}}
        if name == "Walk":
            a["extras"]["speed"] = SPEED
        tracks = []
        for b in PARTS.get(name, BONES):
            if b in fs[0][0]:
                q = np.array([quaternion(f[0][b]) for f in fs])
                for i in range(1, len(q)):
                    if q[i] @ q[i - 1] < 0:
                        q[i] = -q[i]
                tracks.append((b, "rotation", quaternion_to_gltf(q), .0012))
        if name not in PARTS:
            tracks.append(("Root", "translation", to_gltf(np.array([f[1] for f in fs])), .0004))
            tracks.append(("Hips", "translation", to_gltf(np.array([f[2] for f in fs]) - AT["Root"]), .0004))
        times = {}
        for bone, path, v, error in tracks:
            keep = thinned(v, error)
            if np.abs(v - v[0]).max() < 1e-5:
                keep = keep[:1]
            key = tuple(keep)
            if key not in times:
                times[key] = g.accessor(np.array(keep) / FPS, "SCALAR", 5126, limits=True)
            a["samplers"].append({"input": times[key], "interpolation": "LINEAR", "output": g.accessor(v[keep], "VEC4" if path == "rotation" else "VEC3", 5126)})
            a["channels"].append({"sampler": len(a["samplers"]) - 1, "target": {"node": nodes[bone], "path": path}})
        g.json["animations"].append(a)
    path = place_of("People", "clips")
    g.save(path)
    print(f"clips: {len(CLIPS)} clips, {os.path.getsize(path) // 1024} KB", flush=True)


if __name__ == "__main__":
    main()
