"""Makes people. `blender -b -P people.py` writes assets/Models/People/<Name>.glb for everybody in PEOPLE; `-- mia jonas` only those."""
import math
import os
import sys
import time

import numpy as np

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
from face import Head, on_body  # noqa: E402
from kit import Glb, Mesh, ball, both, colour, curve, joined, loft, place_of, smooth, tube  # noqa: E402

R2 = math.sqrt(.5)
ALONG, BACK, FORE = np.array([R2, 0, -R2]), np.array([R2, 0, R2]), np.array([0, -1.0, 0])   # of the left arm: to the hand, its outside, forward
SHOULDER = np.array([.155, .005, 1.325])
UPPER, LOWER = .25, .225
ELBOW, WRIST = SHOULDER + ALONG * UPPER, SHOULDER + ALONG * (UPPER + LOWER)


def hand(along, fore=0, back=0):
    return WRIST + ALONG * along + FORE * fore + BACK * back


def skeleton():
    """{name: (parent, place)}, parents first."""
    b = {"Root": (None, (0, 0, 0)), "Hips": ("Root", (0, .005, .90)), "Spine": ("Hips", (0, .005, 1.00)), "Chest": ("Spine", (0, .005, 1.14)),
         "Neck": ("Chest", (0, .015, 1.375)), "Head": ("Neck", (0, .008, 1.435))}
    eyes = Head({})
    for side, s in (("Left", 1), ("Right", -1)):
        def add(name, up, p):
            b[side + name] = (up, (s * p[0], p[1], p[2]))
        add("Eye", "Head", on_body(eyes.eye_place(1)))
        add("Shoulder", "Chest", (.03, .005, 1.335))
        add("UpperArm", side + "Shoulder", SHOULDER)
        add("LowerArm", side + "UpperArm", ELBOW)
        add("Hand", side + "LowerArm", WRIST)
        add("Thumb", side + "Hand", hand(.022, .030))
        add("Index1", side + "Hand", hand(.086, .028))
        add("Index2", side + "Index1", hand(.120, .028))
        add("Fingers1", side + "Hand", hand(.086, -.010))
        add("Fingers2", side + "Fingers1", hand(.120, -.010))
        add("UpperLeg", "Hips", (.088, 0, .87))
        add("LowerLeg", side + "UpperLeg", (.092, -.005, .48))
        add("Foot", side + "LowerLeg", (.094, .012, .085))
        add("Toes", side + "Foot", (.096, -.105, .03))
    return b


def weigh(m):
    """Bone weights from the place in the rest pose alone, so that layers of clothes move together."""
    x, y, z = m.P.T
    W = {}
    free = np.ones(len(x))
    for side, s in (("Left", 1), ("Right", -1)):
        rel = np.stack([s * x, y, z], 1) - SHOULDER
        t, out = rel @ ALONG, rel @ BACK
        arm = smooth(-.055, .075, t) * smooth(-.115, -.055, out) * (s * x > .06)
        lower, palm = smooth(UPPER - .045, UPPER + .045, t), smooth(UPPER + LOWER - .022, UPPER + LOWER + .012, t)
        W[side + "UpperArm"], W[side + "LowerArm"], W[side + "Hand"] = arm * (1 - lower), arm * (lower - palm), arm * palm
        free = free - arm
    leg = 1 - smooth(.795, .945, z)
    left = smooth(-.035, .035, x)
    for side, share in (("Left", left), ("Right", 1 - left)):
        knee, ankle = 1 - smooth(.42, .54, z), 1 - smooth(.06, .11, z)
        W[side + "UpperLeg"] = free * leg * share * (1 - knee)
        W[side + "LowerLeg"] = free * leg * share * (knee - ankle)
        W[side + "Foot"] = free * leg * share * ankle
    free = free * (1 - leg)
    hips, chest, neck = 1 - smooth(.93, 1.06, z), smooth(1.04, 1.20, z), smooth(1.355, 1.405, z) * (1 - smooth(.05, .10, np.abs(x)))
    W["Hips"], W["Spine"], W["Neck"] = free * hips, free * np.maximum(1 - hips - chest, 0), free * neck
    rest = free * chest * (1 - neck)
    for side, s in (("Left", 1), ("Right", -1)):
        share = .75 * smooth(.04, .13, s * x) * smooth(1.20, 1.32, z)
        W[side + "Shoulder"] = rest * share
        W["Chest"] = W.get("Chest", rest) - rest * share
    m.W = W
    return m


def hanging(m):
    """Cloth that lies over both legs goes from one to the other in a soft line."""
    weigh(m)
    share = smooth(-.085, .085, m.P[:, 0])
    for bone in ("UpperLeg", "LowerLeg", "Foot"):
        both_legs = m.W["Left" + bone] + m.W["Right" + bone]
        m.W["Left" + bone], m.W["Right" + bone] = both_legs * share, both_legs * (1 - share)
    return m


# --- the body's measures ---------------------------------------------------------------------------------------------

class Body:
    """Half widths and depths by height, from a few words about the person."""

    def __init__(self, p):
        female, heavy, belly = p.get("sex") == "f", p.get("heavy", 0), p.get("belly", 0)
        w, d = 1 + .13 * heavy, 1 + .16 * heavy
        hip, waist, chest, shoulder = (.150, .112, .132, .122) if female else (.140, .128, .156, .140)
        bust = .016 if female else 0
        self.W = curve((.50, hip * w + .004), (.80, hip * w), (.88, hip * w), (.95, (hip * .6 + waist * .4) * w), (1.05, waist * w), (1.15, (waist + chest) / 2 * w),
                       (1.23, chest * w), (1.30, (chest * .45 + shoulder * .55) * w), (1.345, shoulder * .86 * w), (1.375, .082 * (1 + .08 * heavy)), (1.395, .062), (1.42, .058))
        self.F = curve((.50, .100 * d), (.80, .098 * d), (.88, .096 * d + .3 * belly), (.95, .092 * d + .75 * belly), (1.05, .088 * d + belly), (1.15, .096 * d + .6 * belly + bust * .6),
                       (1.22, .103 * d + bust + .15 * belly), (1.29, .092 * d + bust * .35), (1.345, .066), (1.375, .048), (1.395, .044), (1.42, .043))
        self.B = curve((.50, .105 * d), (.80, .112 * d), (.88, .113 * d), (.95, .100 * d), (1.05, .082 * d), (1.15, .086 * d), (1.23, .096 * d), (1.30, .094 * d),
                       (1.345, .082), (1.375, .074), (1.395, .068), (1.42, .064))
        thick = (.90 if female else 1.0) * (1 + .12 * heavy)
        self.arm = curve((0, .052 * thick), (.08, .047 * thick), (.16, .042 * thick), (.25, .0375 * thick), (.31, .0385 * thick), (.38, .034 * thick), (.46, .0265 * thick),
                         (.50, .026 * thick))
        leg = (1.02 if female else 1.0) * (1 + .12 * heavy)
        self.leg = curve((.10, .040), (.20, .043 * leg), (.34, .052 * leg), (.48, .052 * leg), (.62, .064 * leg), (.74, .078 * leg), (.80, .085 * leg))
        self.female = female

    def at(self, a, z, out=0):
        """The torso's surface at angle a from the front and height z."""
        a, z = np.asarray(a, float), np.asarray(z, float)
        s, c = np.sin(a), np.cos(a)
        W, D = self.W(z) + out, np.where(c > 0, self.F(z), self.B(z)) + out
        r = (np.abs(s / W) ** 2.35 + np.abs(c / D) ** 2.35) ** (-1 / 2.35)
        return np.stack([r * s, .005 - r * c, z + 0 * r], -1)


AROUND8 = [0, 45, 90, 135, 180, 225, 270, 315]


def arm_ring(t, r, flat=1.0, sag=0.0):
    a = np.radians(AROUND8)
    return SHOULDER + ALONG * t + np.outer(np.cos(a) * r, FORE) + np.outer(np.sin(a) * r * flat - sag, BACK)


def shirt(body, material, out=.008, sleeve=.20, hem=.885, neck=1.385, loose=.010, gap=0, flare=0, sleeve_material=None, cuff=.006):
    """A top with sleeves (their length from the shoulder; 0: none). `gap` degrees stay open in front."""
    cols = np.radians([0, 24, 45, 67.5, 90, 112.5, 135, 157.5, 180, 202.5, 225, 247.5, 270, 292.5, 315, 336])
    if gap:
        cols = np.radians([gap, 28, 47, 67.5, 90, 112.5, 135, 157.5, 180, 202.5, 225, 247.5, 270, 292.5 + .5, 313, 332, 360 - gap])
    n = len(cols)
    heights = [hem, hem + .012, .97, 1.05, 1.13, 1.205, 1.275, 1.340, 1.372, neck]
    if hem < .80:
        heights = [hem, hem + .012, *np.linspace(hem, .97, 3 + int((.97 - hem) / .2))[1:-1], *heights[2:]]
    if hem > .93:
        heights = [hem, hem + .012, 1.05, *heights[4:]]
    low = len(heights) - 5                # rows low .. low + 2 hold the armholes
    rings = []
    for i, z in enumerate(heights):
        drape = out + loose * smooth(1.25, 1.0, z) + flare * smooth(1.05, hem, z)
        rings.append(body.at(cols, z, drape - (.003 if i == 0 else 0)))
    tuck = body.at(cols, hem + .030, out + loose * .2 + flare * .8)   # the hem turns inwards
    rings = [tuck] + rings + [body.at(cols, neck - .004, -.016)]         # and the neck closes inwards, so that nobody looks in
    low += 1
    closed = not gap
    m = loft(rings, material, closed=closed)
    per = n if closed else n - 1
    if sleeve:
        gone = {r * per + k for r in (low, low + 1) for k in (3, 4)} | {r * per + k for r in (low, low + 1) for k in (11, 12)}
        parts = [m.without(gone)]
        for side in (1, -1):
            k0 = 4 if side > 0 else 12
            order = [(1, -1), (2, -1), (2, 0), (2, 1), (1, 1), (0, 1), (0, 0), (0, -1)]
            edge = np.array([rings[low + r][k0 + side * k] for r, k in order]) * (side, 1, 1)
            ts = [t for t in (.055, .115, .175, .215, .25, .285, .34, .40, .445) if t < sleeve - .015] + [sleeve - .012, sleeve]
            tubes = [edge] + [arm_ring(t, body.arm(t) + out + .0035 + .35 * loose * smooth(.0, .2, t)) for t in ts]
            tubes[1] = .30 * edge + .70 * tubes[1]
            tubes.append(arm_ring(sleeve - .002, body.arm(sleeve) + out - cuff))
            tubes.append(arm_ring(sleeve - .035, body.arm(sleeve) + .001))
            s = loft(tubes, sleeve_material or material)
            s.F = [tuple(reversed(f)) for f in s.F]
            if side < 0:
                s = s.mirrored()
            parts.append(s)
        m = joined(*parts).welded()
    return m.subdivided()


def trousers(body, material, out=.007, hem=.095, top=1.0, loose=.011, flare=0, tucked=False):
    """Below a shirt (`tucked`) the waist is narrower, or it would come through when somebody bends."""
    n = 16
    cols = np.radians(np.arange(n) * 22.5)
    heights = [.835, .885, .94, .955 if tucked else top]
    rings = [body.at(cols, z, out - .012 * smooth(.86, .95, z) * tucked) for z in heights]
    rings[0][:, 2] += .012 * np.abs(np.sin(cols)) ** 2
    m = loft(rings, material)
    parts = [m]
    crotch = np.array([0, .010, .800])
    for side in (1, -1):
        half = [rings[0][(side * k) % n] * (side, 1, 1) for k in range(9)]      # front, round the side, to the back
        edge = np.array(half + [crotch])
        # The angle of each point round the leg, from the front outwards.
        a = np.radians(np.array([-50, -18, 12, 41, 70, 100, 130, 160, 192, 251]))
        tubes = [edge]
        for z in (.765, .65, .53, .46, .28, hem + .012, hem):
            r = body.leg(z) + out + loose * smooth(.75, .45, z) + flare * smooth(.5, .1, z)
            c = np.array([.088 + .004 * smooth(.87, .1, z), .004 + .006 * smooth(.5, .1, z) - .008 * np.exp(-((z - .5) / .12) ** 2), z])
            ring = c + np.stack([np.sin(a) * r * .98, -np.cos(a) * r * 1.03, 0 * a], 1)
            ring[:, 0] = np.maximum(ring[:, 0], .004)
            tubes.append(ring)
        tubes[1] = .25 * edge * (1, 1, 0) + .75 * tubes[1] * (1, 1, 0) + (0, 0, 1) * tubes[1]
        last = tubes[-1]
        tubes.append(last.mean(0) + (last - last.mean(0)) * .90 + (0, 0, .004))
        tubes.append(last.mean(0) + (last - last.mean(0)) * .80 + (0, 0, .03))
        leg = loft(tubes, material)
        leg.F = [tuple(reversed(f)) for f in leg.F]
        parts.append(leg if side > 0 else leg.mirrored())
    return joined(*parts).welded().subdivided()


def skirt(body, material, out=.010, hem=.40, top=1.0, flare=.045):
    cols = np.radians(np.arange(16) * 22.5)
    heights = [hem, hem + .012, *np.linspace(hem, .88, 5)[1:], .94, top]
    rings = []
    for z in heights:
        p = body.at(cols, max(z, .84), out + flare * smooth(.90, .35, z))
        p[:, 2] = z
        p[:, :2] += (np.cos(cols * 5)[:, None] * .004 * smooth(.85, .5, z)) * np.stack([np.sin(cols), -np.cos(cols)], 1)
        rings.append(p)
    inner = rings[0].mean(0) + (rings[0] - rings[0].mean(0)) * (.93, .93, 1) + (0, 0, .03)
    return loft([inner] + rings, material).subdivided()


def leg_skin(body, material="Skin", top=.62):
    a = np.radians(np.arange(8) * 45)
    rings = []
    for z in (.07, .12, .20, .30, .40, .47, top):
        r = body.leg(z) * (.80 if z > .15 else .74)
        c = np.array([.092, .006 + .010 * np.exp(-((z - .32) / .10) ** 2), z])
        rings.append(c + np.stack([np.sin(a) * r, -np.cos(a) * r, 0 * a], 1))
    m = loft(rings, material).subdivided()
    return joined(m, m.mirrored())


def hands(body, start=.43, size=1.0):
    """Forearm skin from `start` (metres from the shoulder) and the left and right hand."""
    across = np.linspace(1, -1, 5)        # from the index side to the little finger
    def ring(t, wide, thick, curl=0, shift=0):
        top = [hand(t, shift + w * wide, thick * (1 - .25 * w * w) + curl) for w in across]
        low = [hand(t, shift + w * wide, -thick * (1 - .10 * w * w) + curl) for w in across[::-1]]
        return np.array(top + low)
    rings = []
    t = start
    while t < .455:
        r = float(body.arm(t))
        a = np.radians([38, 64, 90, 116, 142, 218, 244, 270, 296, 322])
        rings.append(SHOULDER + ALONG * t + np.outer(np.cos(a) * r, FORE) + np.outer(np.sin(a) * r, BACK))
        t += .09
    s = size
    wrist = float(body.arm(.47))
    rings += [ring(-.012, wrist * .98, wrist * .92), ring(.018 * s, .031 * s, .0205 * s), ring(.052 * s, .042 * s, .0205 * s), ring(.082 * s, .0435 * s, .0170 * s)]
    m = loft(rings, "Skin")
    F, P, last = list(m.F), list(m.P), (len(rings) - 1) * 10

    def finger(base, steps):
        prev = base
        for points in steps:
            start_ = len(P)
            P.extend(points)
            new = list(range(start_, start_ + 4))
            for i in range(4):
                F.append((prev[i], prev[(i + 1) % 4], new[(i + 1) % 4], new[i]))
            prev = new
        F.append(tuple(prev))
    kinds = []
    for j, length in enumerate((.062, .070, .064, .052)):
        w = (across[j] + across[j + 1]) / 2 * .0435 * s * 1.02
        base = [last + j, last + j + 1, last + 8 - j, last + 9 - j]
        steps = []
        for d, r, down in ((.012, .0104, .000), (.036 / .062 * length, .0108, .0015), (length * 1.0, .0092, .0062)):
            c, q = .082 * s + d * s, r * s * 1.06
            spread = w * (1 + .10 * d / .06)
            steps.append([hand(c, spread + q, q * 1.05 - down), hand(c, spread - q, q * 1.05 - down), hand(c, spread - q, -q * 1.05 - down),
                          hand(c, spread + q, -q * 1.05 - down)])
        at = len(P)
        finger(base, steps)
        kinds.append((at, len(P), "Index" if j == 0 else "Fingers"))
    # the thumb grows from the index side of the second palm segment
    row = len(rings) - 3
    face = next(i for i, f in enumerate(F) if set(f) == {row * 10 + 9, row * 10, row * 10 + 10, row * 10 + 19})
    F.pop(face)
    base = [row * 10, row * 10 + 10, row * 10 + 19, row * 10 + 9]
    axis = .62 * ALONG + .74 * FORE - .25 * BACK
    axis /= np.linalg.norm(axis)
    sideways = np.cross(axis, BACK)
    sideways /= np.linalg.norm(sideways)
    over = np.cross(sideways, axis)
    steps = []
    for d, r in ((.012, .0150), (.036, .0126), (.064, .0100)):
        c = hand(.033 * s, .030 * s, -.003) + axis * d * s
        q = r * s
        near = -sideways if (-sideways) @ ALONG < 0 else sideways
        steps.append([c + near * q + over * q, c - near * q + over * q, c - near * q - over * q, c + near * q - over * q])
    at = len(P)
    finger(base, steps)
    kinds.append((at, len(P), "Thumb"))
    m = Mesh(P, F, "Skin")
    weigh(m)
    for k in m.W:
        m.W[k] = m.W[k].copy()
    for bone in ("LeftThumb", "LeftIndex1", "LeftIndex2", "LeftFingers1", "LeftFingers2"):
        m.W[bone] = np.zeros(len(P))
    for a, b, kind in kinds:
        for i in range(a, b):
            step = (i - a) // 4
            for k in m.W:
                m.W[k][i] = 0
            if kind == "Thumb":
                m.W["LeftThumb"][i] = (.6, 1, 1)[step]
                m.W["LeftHand"][i] = (.4, 0, 0)[step]
            else:
                m.W["Left" + kind + "1"][i] = (.75, .5, 0)[step]
                m.W["Left" + kind + "2"][i] = (0, .5, 1)[step]
                m.W["LeftHand"][i] = (.25, 0, 0)[step]
    m = m.subdivided()
    if volume(m) < 0:
        m.F = [tuple(reversed(f)) for f in m.F]
    return joined(m, m.mirrored())


def volume(m):
    t, _ = m.triangles()
    c = m.P.mean(0)
    a, b, d = (m.P[t[:, k]] - c for k in range(3))
    return float(np.einsum("ij,ij->i", a, np.cross(b, d)).sum())


def panel(grid, material, thick=.006, paint=(1, 1, 1)):
    """A piece of cloth over a grid of points, its rim turned in."""
    g = np.array(grid, float)
    r, c = g.shape[:2]
    m = Mesh(g.reshape(-1, 3), [(i * c + k, i * c + k + 1, (i + 1) * c + k + 1, (i + 1) * c + k) for i in range(r - 1) for k in range(c - 1)], material, paint)
    N = m.normals()
    rim = [k for k in range(c)] + [i * c + c - 1 for i in range(1, r)] + [(r - 1) * c + k for k in range(c - 2, -1, -1)] + [i * c for i in range(r - 2, 0, -1)]
    n = len(m.P)
    P = np.vstack([m.P, m.P[rim] - N[rim] * thick])
    F = m.F + [(rim[(i + 1) % len(rim)], rim[i], n + i, n + (i + 1) % len(rim)) for i in range(len(rim))]
    return Mesh(P, F, material, paint)


def on_torso(body, wide, high, x, z, out, rows=3, cols=4, **more):
    """A small panel lying on the chest or belly, its middle at (x, z)."""
    def angle(px, pz):
        lo, hi = -1.4, 1.4
        for _ in range(24):
            mid = (lo + hi) / 2
            lo, hi = (mid, hi) if body.at(mid, pz, out)[0] < px else (lo, mid)
        return lo
    return panel([[body.at(angle(x + u * wide / 2, z + v * high / 2), z + v * high / 2, out) for u in np.linspace(-1, 1, cols)] for v in np.linspace(-1, 1, rows)], **more)


def collar(body, material, paint=(1, 1, 1), gap=13, point=.020, out=.017):
    """A turned-down collar lying on the shirt."""
    a = np.radians(np.linspace(gap, 360 - gap, 24))
    f = np.cos(a)
    tip = np.exp(-((np.degrees(np.minimum(a, 2 * math.pi - a)) - gap) / 20) ** 2)
    rows = []
    for z, w in ((1.372, .069), (1.408, .0668), (1.424, .0690), (1.426, .0735), (1.418, .0785)):
        y = .014 - f * np.where(f > 0, w * .86, w * 1.04)
        rows.append(np.stack([np.sin(a) * w, y, z - .024 * np.maximum(f, 0)], 1))
    for z, o in ((1.386, out), (1.366, out + .003), (1.365, out - .002), (1.380, out - .008)):
        q = np.stack([body.at(t, z - (point * k + .012 * max(c, 0)) * (z < 1.385), o + .004 * k) for t, k, c in zip(a, tip, f)])
        rows.append(q)
    m = loft(rows, material, paint, closed=False)
    m.F = [tuple(reversed(f)) for f in m.F]
    return m


def band(body, z, out, high=.016, thick=.004, material="Detail", paint=(1, 1, 1), first=0, last=360, n=28):
    """A flat strap round the torso."""
    a = np.radians(np.linspace(first, last, n))
    rows = [body.at(a, z - high, out - thick), body.at(a, z - high * .8, out + thick), body.at(a, z + high * .8, out + thick), body.at(a, z + high, out - thick)]
    return loft(rows, material, paint, closed=False)


def apron(body, material="Apron", out=.024, bottom=.60, pocket=True):
    u = np.linspace(-1, 1, 15)
    away = lambda z: out + .016 * smooth(1.0, .78, z)        # from the thighs, which move below it
    rows = []
    for z in (1.268, 1.245, 1.20, 1.15, 1.10, 1.065, 1.02, .97, .92, .86, .79, .71, .64, bottom + .01, bottom):
        half = np.interp(z, [1.02, 1.075, 1.15, 1.27], [1.42, 1.12, .74, .60])
        p = body.at(u * half, max(z, .88), away(z))
        p[:, 2] = z + .012 * np.abs(u) ** 3 * (z < .65)
        p[:, 1] += .012 * smooth(.85, .6, z) * np.cos(u * 6) * .35
        rows.append(p)
    m = panel(rows[::-1], material)
    strap = [body.at(math.radians(a), z, o) for a, z, o in ((33, 1.262, out - .012), (42, 1.30, out - .012), (58, 1.340, out - .013), (85, 1.368, out - .018), (135, 1.375, out - .020), (180, 1.377, out - .020))]
    strap += [p * (-1, 1, 1) for p in strap[-2::-1]]
    parts = [m, tube(strap, [(.010, .0035)] * len(strap), material, n=6, up=(1, -1, .4)),
             band(body, 1.045, out - .010, material=material, first=78, last=282)]
    parts.append(joined(*[tube([body.at(math.pi, 1.045, out + .004) + (0, 0, 0), body.at(math.pi, 1.045, out + .012) + (s * .030, .006, .016), body.at(math.pi, 1.045, out + .012) + (s * .062, .004, .010),
                                body.at(math.pi, 1.045, out + .010) + (s * .050, .004, -.014), body.at(math.pi, 1.045, out + .004)], [(.0045, .011)] * 5, material, n=6, up=(0, 1, 0))
                          for s in (1, -1)], *[tube([body.at(math.pi, 1.045, out + .004), body.at(math.pi, 1.00, out + .014) + (s * .022, 0, 0), body.at(math.pi, .93, out + .012) + (s * .034, 0, 0)],
                                                    [(.004, .012)] * 3, material, n=6, up=(0, 1, 0)) for s in (1, -1)]))
    if pocket:
        u = np.linspace(-1, 1, 9)
        grid = []
        for z in (.815, .83, .88, .93, .945):
            p = body.at(u * .62, max(z, .88), away(z) + .009)
            p[:, 2] = z
            grid.append(p)
        parts.append(panel(grid, material, .008))
        parts[-1].C *= .90
    return joined(*parts)


def under_apron(m, body, bottom=.60):
    """The trousers without what an apron always covers: a thigh would come through with each step."""
    def covered(f):
        x, y, z = m.P[list(f)].mean(0)
        return y < -.02 and bottom + .13 < z < 1.02 and abs(math.atan2(x, -y)) < 1.05
    return m.without({i for i, f in enumerate(m.F) if covered(f)})


def lapels(body, material, out, gap, hem, top=1.36, wide=.013):
    """The thick edge of an open jacket, wider at the chest."""
    parts = []
    for s in (1, -1):
        zs = np.array([hem + .004, hem + .08, .98, 1.06, 1.14, 1.21, 1.28, 1.335, top])
        path = [body.at(math.radians(gap + 1.5), z, out + .010 * smooth(1.25, 1.0, z) + .002) * (s, 1, 1) for z in zs]
        parts.append(tube(path, [(wide * k, .0055) for k in (.8, 1, 1, 1, 1.1, 1.5, 1.9, 1.7, 1.1)], material, n=8, up=(0, -1, 0)))
    return joined(*parts)


def buttons(body, out, heights, x=0, paint=(.85, .82, .75)):
    parts = []
    for z in heights:
        p = body.at(math.asin(min(x / .1, 1)), z, out)
        parts.append(ball(p, (.0062, .0030, .0062), "Detail", paint, n=8, rows=3))
    return joined(*parts)


def hood(material):
    a = np.radians(np.linspace(18, 342, 21))
    f = np.cos(a)
    path = np.stack([np.sin(a) * (.088 + .012 * (f < 0) * -f), .020 - f * np.where(f > 0, .078, .098), 1.383 - .022 * np.maximum(f, 0) + .018 * np.maximum(-f, 0)], 1)
    big = [(.017 + .016 * smooth(-.1, -1, c), .019 + .012 * smooth(.2, -1, c)) for c in f]
    inner = np.stack([np.sin(a) * .050, .014 - f * np.where(f > 0, .040, .056), np.full(21, 1.372)], 1)
    parts = [tube(path, big, material, n=10, up=(0, 0, 1)), both(loft([path, inner], material, closed=False))]      # closed down to the neck
    for s in (1, -1):
        parts.append(tube([(s * .034, -.074, 1.355), (s * .036, -.100, 1.32), (s * .034, -.118, 1.27), (s * .034, -.122, 1.235)], [.0032] * 4, "Detail", (.9, .9, .88), n=6))
    return joined(*parts)


def shoes(material="Shoes", sole="Sole", high=0.0, size=1.0):
    """Rounded sneakers; a lighter sole carries them."""
    a = np.arange(12) * 2 * math.pi / 12
    x = np.sin(a)
    y = -np.cos(a)
    wide = np.interp(-y, [-1, -.5, 0, .55, 1], [.041, .043, .043, .055, .048])
    outline = np.stack([np.sign(x) * np.abs(x) ** .82 * wide + .004 * (-y > 0) * -y, y * .143 - .058, 0 * x], 1) * (size, size, 1)
    ankle = np.stack([.036 * x, .012 + .043 * y, 0 * x], 1)

    def ring(k, z, slope=0, grow=1):
        p = outline * (1 - k) + ankle * k
        p = p.mean(0) + (p - p.mean(0)) * grow
        p[:, 2] = z + slope * (p[:, 1] + .05)
        return p
    base = [ring(0, .0, grow=.95), ring(0, .026, grow=1.03), ring(0, .030, grow=.94)]
    s = loft(base, sole, cap=(True, False))
    u = loft([ring(0, .022, grow=.955), ring(0, .040, grow=.975), ring(.14, .060, .03), ring(.58, .080, .11), ring(1, .108 + high, .06),
              ring(1, .090, .0, .85)], material)
    m = joined(s.subdivided(), u.subdivided())
    m.P = m.P + (.094, 0, 0)
    toes = smooth(-.085, -.125, m.P[:, 1])
    m.W = {"LeftFoot": 1 - toes, "LeftToes": toes}
    return joined(m, m.mirrored())


# --- the people -------------------------------------------------------------------------------------------------------

PEOPLE = {
    "mia": dict(about="cashier, 24", sex="f", skin="#f2c4a4", hair="#b5592f", style="bob", iris="#4f9a86", top="#f6f1e7", sleeve=.19, bottom="#3b4a6b", shoes="#f0ece4",
                apron="#2f9e8f", accent="#ff7a59", tag=True, lashes=.0038, wing=.0042, lips=1.25, lip_tint=(.92, .46, .44), jaw=.92, cheeks=1.0, brow_size=.82, brow_arch=1.25, scale=.955, smile=.0015),
    "jonas": dict(about="shop assistant, 29", sex="m", skin="#eab892", hair="#5b3a26", style="short", iris="#4b78b0", top="#f6f1e7", sleeve=.20, bottom="#46424a", shoes="#8a5a3c",
                  apron="#2f9e8f", accent="#ff7a59", tag=True, jaw=1.08, chin=.002, brow_size=1.15, stubble=1, scale=1.02),
    "amira": dict(about="customer, 33", sex="f", skin="#d9a27a", hair="#2b1d18", style="hijab", iris="#7a4b2a", top="#f3e3d3", jacket="#c9665b", sleeve=.44, skirt="#4a4466", shoes="#5d4a52",
                  scarf="#e9b872", lashes=.0042, wing=.0042, lips=1.3, lip_tint=(.88, .46, .44), jaw=.92, brow_size=.95, brow_arch=1.2, scale=.965, long=.70),
    "walter": dict(about="customer, 68", sex="m", skin="#f0bfa2", hair="#d9d6d0", style="thinning", iris="#5f87a8", top="#e9eef2", jacket="#5b7f5e", sleeve=.44, bottom="#8c7a66", shoes="#5a4438",
                   belly=.030, heavy=.45, glasses="#3a3430", moustache=1, jaw=1.08, cheeks=1.04, nose=1.25, nose_width=1.2, brow_size=1.35, scale=.99, age=1),
    "grace": dict(about="shop manager, 45", sex="f", skin="#8a5638", hair="#241a1a", style="bun", iris="#4a2d1c", top="#fff6ea", jacket="#3f4f8f", sleeve=.44, bottom="#2c3350", shoes="#2b2a33",
                  earring=(.95, .70, .25), accent="#f2b33d", lashes=.0042, wing=.0042, lips=1.45, nose_width=1.25, jaw=.95, heavy=.2, brow_size=.95, brow_arch=1.2, tag=True, scale=.975, lip_tint=(.95, .50, .50)),
    "ken": dict(about="customer, 21", sex="m", skin="#efc39a", hair="#1f1b22", style="cap", iris="#5f4030", top="#f2b33d", sleeve=.44, bottom="#53677e", shoes="#e8e4dc", hoodie=True, cap="#e2574c",
                jaw=.98, nose=.85, nose_width=1.08, slant=.0034, brow_size=1.0, brow_arch=.7, scale=1.0),
    "ruth": dict(about="customer, 50, from the bank next door", sex="f", skin="#f1c6aa", hair="#7d7471", style="bob", iris="#5b7f8f", top="#fbf7ef", jacket="#7a4a68", sleeve=.44, bottom="#3a3648", shoes="#35303c",
                 glasses="#8c2f3f", accent="#2b5a8c", tag=True, lashes=.0032, wing=.003, lips=1.15, lip_tint=(.86, .42, .42), jaw=.97, heavy=.3, nose=1.05, brow_size=.85, brow_arch=1.1, scale=.965),
    "petter": dict(about="customer, 22, looks like 17", sex="m", skin="#f7cdb2", hair="#d8a64c", style="short", iris="#4f8fc0", top="#6fb7a0", sleeve=.44, bottom="#41506e", shoes="#f0ece4", hoodie=True, puts_on="#2f9e8f",
                   jaw=.92, cheeks=1.05, nose=.85, brow_size=.85, brow_arch=.9, scale=.985),
}


def dressed(p):
    """(face with shapes, everything else) of one person."""
    import hair as styles
    body, head = Body(p), Head(p)
    face = [head.finished()]
    rides = [styles.ears(head, earring=None)] if p["style"] != "hijab" else []
    if p.get("earring"):
        rides = [styles.ears(head, earring="Detail")]
        rides[0].M = [(m, p["earring"]) if m == "Detail" else (m, q) for m, q in rides[0].M]
    wear = []
    if p["style"] == "hijab":
        on, drape = styles.hijab(head)
        rides.append(on)
        weigh(drape)
        lift = smooth(1.40, 1.47, drape.P[:, 2])
        drape.W = {b: w * (1 - lift) for b, w in drape.W.items()}
        for side in ("Left", "Right"):        # a scarf lies on the shoulders and doesn't follow the arms much
            arm = drape.W[side + "UpperArm"]
            drape.W[side + "Shoulder"], drape.W[side + "UpperArm"] = drape.W[side + "Shoulder"] + .8 * arm, .2 * arm
        drape.W["Neck"] = drape.W["Neck"] + lift * .6
        drape.W["Head"] = lift * .4
        wear.append(drape)
    else:
        rides.append(getattr(styles, p["style"])(head))
    if p.get("glasses"):
        rides.append(styles.glasses(head, "Detail"))
        rides[-1].M = [("Detail", tuple(colour(p["glasses"])))] * len(rides[-1].M)
    extra = []
    if p.get("moustache"):
        extra.append(styles.moustache(head, p["moustache"]))
    if p.get("beard"):
        extra.append(styles.beard(head, p["beard"]))
    face += [styles.on_head(m) for m in extra]
    clothes = []
    if p.get("jacket"):
        long = p.get("long", .865)
        inner = shirt(body, "Top", out=.004, sleeve=0, hem=.965, loose=0)
        clothes.append(inner.without({i for i, f in enumerate(inner.F) if abs(inner.P[list(f)][:, 0].mean()) > .075 or inner.P[list(f)][:, 1].mean() > 0}))
        clothes.append(shirt(body, "Jacket", out=.017, sleeve=p["sleeve"], hem=long, gap=13 if long > .8 else 17, loose=.010, flare=.012 if long < .8 else 0))
        clothes.append(lapels(body, "Jacket", .019, 13 if long > .8 else 17, long, top=1.36 if p["style"] != "hijab" else 1.245))
        if p["style"] != "hijab":
            clothes.append(collar(body, "Top"))
            clothes.append(buttons(body, .0115, (1.30, 1.235, 1.17, 1.105, 1.04)))
    else:
        clothes.append(shirt(body, "Top", sleeve=p["sleeve"], out=.012 if p.get("hoodie") else .008, loose=.016 if p.get("hoodie") else .008, cuff=.010 if p.get("hoodie") else .006))
        if p.get("hoodie"):
            clothes.append(hood("Top"))
            clothes.append(on_torso(body, .20, .12, 0, 1.00, .034, 5, 9, material="Top", thick=.012))
        else:
            clothes.append(collar(body, "Top"))
    stiff = []
    if p.get("tag"):
        at = .036 if p.get("apron") else .032
        z, x = (1.215, .050) if p.get("apron") else (1.225, .078)
        stiff.append(on_torso(body, .052, .020, x, z, at, material="Detail", paint=(.95, .95, .93), thick=.006))
        stiff.append(on_torso(body, .034, .005, x, z + .001, at + .0012, 2, 3, material="Detail", paint=tuple(colour(p.get("accent", "#3f4f8f"))), thick=.001))
    if p.get("skirt"):
        clothes += [skirt(body, "Bottom", hem=.17), leg_skin(body)]
    else:
        clothes.append(trousers(body, "Bottom", tucked=not p.get("jacket")))
    if p.get("apron"):
        clothes[-1] = under_apron(clothes[-1], body)
        wear.append(hanging(apron(body)))
    wear += [weigh(m) for m in clothes]
    for m in stiff:                       # doesn't bend
        weigh(m)
        m.W = {b: np.full(len(m.P), w.mean()) for b, w in m.W.items()}
    wear += stiff
    wear += [hands(body, start=.16 if p["sleeve"] < .3 else .40, size=1.14 if p["sex"] == "m" else 1.06), shoes(), *[styles.on_head(m) for m in rides], head.eyes()]
    return joined(*face), joined(*wear)


def put_on(p):
    """An apron that somebody doesn't wear all the time; it lies over the pocket of a hoodie."""
    return hanging(apron(Body(p), out=.052 if p.get("hoodie") else .036))


def bare(parts):
    """The parts without the faces that other layers lie on closely: scalp under hair, skin under cloth."""
    from mathutils.bvhtree import BVHTree
    P, T, n = [], [], 0
    for m in parts:
        t, _ = m.triangles()
        T += (t + n).tolist()
        P += m.P.tolist()
        n += len(m.P)
    tree = BVHTree.FromPolygons(P, T, all_triangles=True)
    k = np.arange(110) + .5
    z = 1 - k / 55
    dirs = np.stack([np.cos(k * 2.39996) * np.sqrt(1 - z * z), np.sin(k * 2.39996) * np.sqrt(1 - z * z), z], 1)
    out = []
    for m in parts:
        gone = set()
        arm = m.W.get("LeftUpperArm", np.zeros(len(m.P))) + m.W.get("RightUpperArm", 0)
        stirs = np.max([np.linalg.norm(k - m.P, axis=1) for k in m.K.values()], 0) if m.K else np.zeros(len(m.P))
        for i, f in enumerate(m.F):
            if m.M[i][0] in ("Iris", "Shine", "Detail", "White", "Teeth", "Mouth") or (m.M[i][0] != "Skin" and arm[list(f)].max() > .02):
                continue                      # a raised arm would show a hole in the cloth of the shoulder
            if stirs[list(f)].max() > .0015:
                continue                      # and a frown one under the moustache
            q = m.P[list(f)]
            c = q.mean(0)
            normal = np.cross(q[2] - q[0], q[-1] - q[1])
            normal /= max(np.linalg.norm(normal), 1e-12)
            if all(tree.ray_cast(p + normal * .0008, d, .12)[0] is not None for p in (c, *(c + .8 * (q - c))) for d in dirs if d @ normal > .15):
                gone.add(i)
        out.append(m.without(gone))
    return out


def palette(p):
    c = lambda k, d="#ffffff": colour(p.get(k, d))
    return {"Skin": dict(rgb=c("skin"), roughness=.88), "Hair": dict(rgb=c("hair"), roughness=.68), "Iris": dict(rgb=c("iris"), roughness=1),
            "Detail": dict(rgb=(1, 1, 1), roughness=.7), "Mouth": dict(rgb=(1, 1, 1), roughness=1), "White": dict(rgb=(.60, .60, .60), roughness=1, emission=(.36, .36, .37)), "Teeth": dict(rgb=(.45, .45, .45), roughness=1, emission=(.55, .55, .54)), "Shine": dict(rgb=(1, 1, 1), roughness=1, emission=(.8, .8, .8)), "Top": dict(rgb=c("top"), roughness=.95),
            "Jacket": dict(rgb=c("jacket"), roughness=.9), "Bottom": dict(rgb=c("bottom", p.get("skirt", "#444444")), roughness=.95), "Shoes": dict(rgb=c("shoes"), roughness=.6),
            "Sole": dict(rgb=colour("#f4f0e8"), roughness=.8), "Apron": dict(rgb=c("apron" if "apron" in p else "puts_on"), roughness=.9), "Accent": dict(rgb=c("accent"), roughness=.8),
            "Cap": dict(rgb=c("cap"), roughness=.85), "Scarf": dict(rgb=c("scarf"), roughness=.9)}


def make(name, shade=True):
    p = PEOPLE[name]
    start = time.time()
    face, rest = dressed(p)
    if shade:
        from kit import darkened
        face, rest = bare([face, rest])
        darkened([face, rest], reach=.22)
    if "-v" in sys.argv:
        count = {}
        for m in (face, rest):
            for x, _ in zip(m.M, m.F):
                count[x[0]] = count.get(x[0], 0) + 2
        print(count)
    bones = skeleton()
    g = Glb()
    top = g.node(name.capitalize(), scale=[p.get("scale", 1)] * 3)
    skin, _ = g.skeleton(bones, top)
    joints = list(bones)
    parts = [("Face", face), ("Body", rest)]
    if p.get("puts_on"):
        parts.append(("Apron", put_on(p)))
        if shade:
            darkened([parts[-1][1]], reach=.22, ground=False)
    for part, m in parts:
        g.node(part, top, mesh=g.mesh(part, m, palette(p), joints), skin=skin)
    path = place_of("People", name)
    g.save(path)
    print(f"{name}: {len(face.triangles()[0]) + len(rest.triangles()[0])} triangles, {os.path.getsize(path) // 1024} KB, {len(g.materials)} materials, {time.time() - start:.1f} s", flush=True)


if __name__ == "__main__":
    wanted = sys.argv[sys.argv.index("--") + 1:] if "--" in sys.argv else []
    for name in [w for w in wanted if w in PEOPLE] or PEOPLE:
        make(name, "bpy" in sys.modules)
