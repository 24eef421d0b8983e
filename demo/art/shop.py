"""Makes the grocery: `blender -b -P shop.py` writes Shop.glb and the loose things Door.glb, Box.glb, Spill.glb, Mop.glb, ... into assets/Models/Shop.

The room is 12 m wide (x) and 9 m deep (y), the street behind the windows at y = -4.5. Everything is painted in the points' colours:
"Paint" is the one material nearly all of it shares.

`-- --fine FILE.glb` writes the room alone, with the food of `food.py`: for pictures that show it from close by.
"""
import math
import os
import random
import sys
import time

import numpy as np

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
import food  # noqa: E402
from kit import Glb, Mesh, ball, both, colour, joined, loft, place_of, smooth, tube  # noqa: E402

C = {k: tuple(colour(v)) for k, v in {
    "cream": "#f6efe2", "wall": "#f3ead9", "teal": "#2f9e8f", "deep": "#1f6f69", "coral": "#f47c5d", "sun": "#f5bd4f", "oak": "#dcae7b", "oak2": "#d3a26d", "walnut": "#8f6243",
    "white": "#faf8f3", "grey": "#b9bcc0", "steel": "#d5d9dc", "dark": "#4a4752", "ink": "#2c2b35", "sky": "#cfe8f5", "leaf": "#5fa662", "leaf2": "#3f8756", "clay": "#d07b56",
    "red": "#d94f45", "orange": "#f39a3c", "green": "#8dbd4f", "lime": "#b9d564", "plum": "#7a4a76", "blue": "#4f86c6", "navy": "#35507d", "pink": "#f2a7a0", "mint": "#bfe3d0",
    "sand": "#e9d3b0", "brown": "#7b5236", "ice": "#e8f4f8", "fish": "#9db7c9", "salmon": "#f58f6c", "snapper": "#e2695a", "pave": "#cfc8bd", "road": "#a9adb3"}.items()}
PALETTE = {"Paint": dict(rgb=(1, 1, 1), roughness=.85), "Gloss": dict(rgb=(1, 1, 1), roughness=.35), "Glass": dict(rgb=colour("#d8eef2"), roughness=.08, alpha=.16),
           "Glow": dict(rgb=(.5, .5, .5), roughness=1, emission=(.95, .88, .74)), "Sky": dict(rgb=(0, 0, 0), roughness=1, emission=tuple(colour("#d6ecf7"))),
           "Wall": dict(rgb=(.92, .92, .92), roughness=.95, emission=(.10, .092, .08)),
           "Outside": dict(rgb=(.55, .55, .55), roughness=1, emission=(.30, .34, .36)),
           "Words": dict(rgb=(1, 1, 1), roughness=.95),
           "Water": dict(rgb=colour("#8fc7dc"), roughness=.05, alpha=.55)}
rnd = random.Random(7)
FINE = "--fine" in sys.argv


def box(size, at=(0, 0, 0), paint="white", bevel=.008, material="Paint", skip=""):
    """A box standing on `at` with softly broken edges; `skip` leaves out sides nobody sees (b ottom, r ear, t op)."""
    sx, sy, sz = np.array(size, float) / 2
    paint = C.get(paint, paint) if isinstance(paint, str) else paint
    gone = {"b": (2, -1), "t": (2, 1), "r": (1, 1), "f": (1, -1), "l": (0, -1), "e": (0, 1)}
    gone = {gone[k] for k in skip}
    if not bevel:
        P, F = [], []
        for axis in range(3):
            for sign in (-1, 1):
                if (axis, sign) in gone:
                    continue
                u, v = [i for i in range(3) if i != axis]
                quad = []
                for a, b in ((-1, -1), (1, -1), (1, 1), (-1, 1)):
                    p = [0, 0, 0]
                    p[axis], p[u], p[v] = sign, a, b
                    quad.append(p)
                if (axis == 1) != (sign < 0):
                    quad.reverse()
                F.append(tuple(range(len(P), len(P) + 4)))
                P += quad
        m = Mesh(np.array(P) * (sx, sy, sz), F, material, paint)
    else:
        b = min(bevel, sx * .45, sy * .45, sz * .45)
        index, P = {}, []
        for x in (-1, 1):
            for y in (-1, 1):
                for z in (-1, 1):
                    for axis in range(3):
                        p = np.array([x * (sx - b), y * (sy - b), z * (sz - b)])
                        p[axis] = (x * sx, y * sy, z * sz)[axis]
                        index[x, y, z, axis] = len(P)
                        P.append(p)
        F = []

        def add(f, normal):
            q = np.array([P[i] for i in f])
            n = np.cross(q[1] - q[0], q[2] - q[0])
            F.append(tuple(f if n @ np.array(normal) > 0 else f[::-1]))
        for axis in range(3):
            u, v = [i for i in range(3) if i != axis]
            for s in (-1, 1):
                if (axis, s) not in gone:
                    c = []
                    for a, b_ in ((-1, -1), (1, -1), (1, 1), (-1, 1)):
                        k = [0, 0, 0]
                        k[axis], k[u], k[v] = s, a, b_
                        c.append(index[(*k, axis)])
                    n = [0, 0, 0]
                    n[axis] = s
                    add(c, n)
            for s in (-1, 1):
                for t in (-1, 1):             # the edge along this axis
                    if (u, s) in gone or (v, t) in gone:
                        continue
                    k0, k1 = [0, 0, 0], [0, 0, 0]
                    k0[axis], k1[axis] = -1, 1
                    k0[u] = k1[u] = s
                    k0[v] = k1[v] = t
                    n = [0, 0, 0]
                    n[u], n[v] = s, t
                    add([index[(*k0, u)], index[(*k1, u)], index[(*k1, v)], index[(*k0, v)]], n)
        for x in (-1, 1):
            for y in (-1, 1):
                for z in (-1, 1):
                    if not {(0, x), (1, y), (2, z)} & gone:
                        add([index[x, y, z, a] for a in range(3)], (x, y, z))
        m = Mesh(P, F, material, paint).without(set())
    m.P = m.P + np.array(at, float) + (0, 0, sz)
    return m


def lathe(profile, n=10, material="Paint", at=(0, 0, 0), top=True):
    """A turned thing from [(radius, height, colour of the band up to here)]; a radius twice at one height makes a sharp edge."""
    a = np.arange(n) * 2 * math.pi / n
    rings = [np.stack([np.cos(a) * r, np.sin(a) * r, 0 * a + z], 1) for r, z, _ in profile]
    m = loft(rings, material, cap=(False, top))
    same = set()
    for i in range(len(m.F)):
        k = min(i // n + 1, len(profile) - 1)
        m.M[i] = (material, C[profile[k][2]])
        if i < n * (len(profile) - 1) and profile[k][:2] == profile[k - 1][:2]:
            same.add(i)                   # two rings at one place: only a change of colour
    m = m.welded().without(set()) if not same else m.without(same)
    m.P = m.P + np.array(at, float)
    return m


def card(points, paint, material="Paint"):
    """A flat shape in the x-z plane, seen from -y."""
    P = [(x, 0, z) for x, z in points]
    m = Mesh(P, [tuple(range(len(P)))], material, C[paint])
    if m.normals()[0][1] > 0:
        m.F = [f[:1] + f[:0:-1] for f in m.F]      # the first point stays: hollow shapes are cut from there
    return m


def disc(r, paint, n=14, at=(0, 0, 0), material="Paint"):
    return card([(math.cos(i * 2 * math.pi / n) * r, math.sin(i * 2 * math.pi / n) * r) for i in range(n)], paint, material).moved(at)


# --- goods ------------------------------------------------------------------------------------------------------------

def carton(w, d, h, main, second, style):
    parts = [box((w, d, h), paint=main, bevel=.006, skip="b")]
    y = -d / 2 - .0012
    if style == 0:
        parts.append(disc(w * .30, second, 10, (0, y, h * .58)))
    elif style == 1:
        parts.append(card([(-w * .5, h * .26), (w * .5, h * .26), (w * .5, h * .46), (-w * .5, h * .46)], second).moved((0, y, 0)))
    else:
        parts.append(card([(-w * .32, h * .48), (w * .32, h * .48), (w * .32, h * .84), (-w * .32, h * .84)], second).moved((0, y, 0)))
    return joined(*parts)


def can(r, h, main, second):
    return lathe([(r, 0, "steel"), (r, h * .08, "steel"), (r, h * .08, main), (r, h * .62, main), (r, h * .62, second), (r, h * .92, second), (r * .92, h, "steel")], 7)


def jar(r, h, inside, lid):
    return lathe([(r, 0, inside), (r, h * .70, inside), (r * .82, h * .80, inside), (r * .88, h * .80, lid), (r * .86, h, lid)], 7, "Gloss")


def bottle(r, h, glass, label, top):
    return lathe([(r, 0, glass), (r, h * .18, glass), (r, h * .18, label), (r, h * .45, label), (r, h * .45, glass), (r * .95, h * .58, glass), (r * .36, h * .78, glass), (r * .36, h * .90, glass),
                  (r * .42, h, top)], 6, "Gloss")


def bag(w, h, main, second):
    a = np.arange(8) * math.pi / 4
    rings = [np.stack([np.cos(a) * w / 2 * k, np.sin(a) * w * .30 * d, 0 * a + z * h], 1) for z, k, d in ((0, .86, .7), (.12, .98, 1), (.45, 1, 1), (.75, .98, .85), (.93, .95, .12), (1, .98, .06))]
    m = loft(rings, "Paint", C[main], cap=(False, True))
    m.M = [("Paint", C[second]) if 16 <= i < 24 else x for i, x in enumerate(m.M)]
    return m


def milk(w, h, main):
    if FINE:
        return food.milk(w, h, C[main])
    body = box((w, w, h * .74), paint="white", bevel=.005, skip="b")
    band = box((w + .002, w + .002, h * .26), (0, 0, h * .06), main, 0, skip="bt")
    roof = loft([[(-w / 2, -w / 2, h * .74), (w / 2, -w / 2, h * .74), (w / 2, w / 2, h * .74), (-w / 2, w / 2, h * .74)],
                 [(-w / 2, -.004, h * .92), (w / 2, -.004, h * .92), (w / 2, .004, h * .92), (-w / 2, .004, h * .92)],
                 [(-w / 2, -.003, h), (w / 2, -.003, h), (w / 2, .003, h), (-w / 2, .003, h)]], "Paint", C[main], cap=(False, True))
    return joined(body, band, roof)


BRIGHT = ["coral", "teal", "sun", "blue", "red", "green", "plum", "orange", "navy", "mint", "pink", "deep"]


def goods(kind):
    a, b = rnd.sample(BRIGHT, 2)
    light = rnd.choice(["white", "cream", "sand"])
    if kind == "carton":
        w = rnd.choice((.12, .14, .17))
        return w, carton(w, .10, rnd.uniform(.19, .27), a, light if rnd.random() < .75 else b, rnd.randrange(3))
    if kind == "can":
        return .082, can(.037, .11, a, light)
    if kind == "jar":
        return .088, jar(.040, rnd.uniform(.11, .14), rnd.choice(("red", "orange", "green", "brown", "sun", "plum")), rnd.choice(("white", "steel", "ink", "red")))
    if kind == "bottle":
        return .084, bottle(.037, rnd.uniform(.25, .30), rnd.choice(("leaf2", "sun", "brown", "red", "orange", "lime")), light, rnd.choice(("ink", "red", "white")))
    if kind == "milk":
        return .095, milk(.085, .23, a)
    return .155, bag(.145, rnd.uniform(.19, .25), a, light)


def filled(width, depth, kinds, room=.30, dense=1.0):
    """One shelf board's goods, same things side by side, from -width/2 to width/2, their fronts at y = 0."""
    parts, x = [], -width / 2 + .02
    while x < width / 2 - .10:
        w, thing = goods(rnd.choice(kinds))
        t = np.array([np.cross(thing.P[f[2]] - thing.P[f[0]], thing.P[f[-1]] - thing.P[f[1]]) for f in thing.F])
        t /= np.maximum(np.linalg.norm(t, axis=1, keepdims=True), 1e-12)
        thing = thing.without({i for i, q in enumerate(t) if q[1] > .35})     # nobody sees their backs
        if thing.P[:, 2].max() > room:
            thing.P[:, 2] *= room / thing.P[:, 2].max()
        for _ in range(rnd.choice((2, 3, 3, 4)) if w < .13 else rnd.choice((1, 2, 3))):
            if x + w > width / 2 - .01:
                break
            if rnd.random() < dense:
                front = -thing.P[:, 1].min()
                parts.append(thing.moved((x + w / 2, front + rnd.uniform(0, .012), 0), rnd.uniform(-3, 3)))
            x += w + .008
        x += rnd.choice((.012, .02))
    return parts


# --- furniture --------------------------------------------------------------------------------------------------------

def shelf(width, boards, depth=.40, kinds=("carton", "can", "jar", "bottle", "bag"), back="white", top=None, wood="oak", double=False):
    """Shelves along x, open to -y (and to +y when double)."""
    high = top or boards[-1] + .36
    d = depth * (2 if double else 1)
    parts = []
    for side in (-1, 1):
        parts.append(box((.035, d, high), (side * (width / 2 - .017), 0, 0), wood, .008, skip="b"))
    for low, up in zip(boards, (*boards[1:], high)):                           # in pieces, so that it is darker below each board
        rear = wall(-width / 2 + .03, width / 2 - .03, low, up, back, .45, "Paint")
        parts += [rear.moved((0, -.01, 0)), rear.moved((0, .01, 0), 180)] if double else [rear.moved((0, d / 2 - .022, 0))]
    parts.append(box((width - .06, d - .04, .09), (0, 0, 0), "dark", 0, skip="btr"))
    parts.append(box((width + .02, d + .02, .035), (0, 0, high), wood, .008))
    sides = (0, 180) if double else (0,)
    for i, z in enumerate(boards):
        parts.append(box((width - .07, d - .01, .026), (0, 0, z - .026), "white", .006, skip="r" if not double else ""))
        room = (boards[i + 1] - z - .06) if i + 1 < len(boards) else .30
        for turn in sides:
            rail = box((width - .08, .008, .036), (0, -d / 2 - .002, z - .034), "white", 0, skip="rlebt")
            row = [rail]
            x = -width / 2 + .18
            while x < width / 2 - .1:
                row.append(card([(-.028, 0), (.028, 0), (.028, .026), (-.028, .026)], rnd.choice(("sun", "white", "white", "coral"))).moved((x, -d / 2 - .0075, z - .029)))
                x += rnd.uniform(.28, .45)
            row += [m.moved((0, -d / 2 + .025, z)) for m in filled(width - .10, depth, kinds if not callable(kinds) else kinds(i), room)]
            parts += [m.moved(turn=turn) for m in row]
    if double:                               # a picture on each end
        for turn, c in ((90, "teal"), (-90, "coral")):
            p = joined(box((d * .78, .012, high * .62), (0, 0, high * .24), c, .004, skip="r"), sign("fruit" if turn > 0 else "bread", .19).moved((0, -.004, high * .62)),
                       words("pantry" if turn > 0 else "offer", .50, .125).moved((0, -.013, high * .335)))
            parts.append(p.moved((-(width / 2 + .008) if turn < 0 else width / 2 + .008, 0, 0), turn))
    return joined(*parts)


def fish(length, main, belly, n=7):
    if FINE:
        return food.fish(length, C[main], C[belly])
    t = np.array([0, .06, .2, .42, .65, .82, .9])
    w = np.array([.016, .070, .128, .145, .100, .046, .032])
    a = np.arange(n) * 2 * math.pi / n
    rings = [np.stack([0 * a + x, np.cos(a) * k * .95, np.sin(a) * k * .45], 1) for x, k in zip(t, w)]
    m = loft(rings, "Gloss", C[main], cap=(True, True))
    m.C = np.where(m.P[:, 1:2] > .02, np.array(C[belly]) / np.maximum(C[main], .05), 1)
    tail = both(Mesh([(.86, 0, 0), (1.04, .11, .004), (.98, 0, .006), (1.04, -.11, .004)], [(0, 2, 1), (0, 3, 2)], "Gloss", C[main]))
    fin = both(Mesh([(.34, -.11, 0), (.50, -.165, .004), (.62, -.09, 0)], [(0, 1, 2)], "Gloss", C[main]))
    eye = ball((.085, .012, .036), (.012, .012, .008), "Gloss", C["ink"], 6, 2)
    m = joined(m, tail, fin, eye)
    m.P *= length
    return m


def fish_counter(width=4.2):
    parts = [box((width, .95, .12), (0, 0, 0), "dark", 0, skip="bt"), box((width + .04, 1.0, .70), (0, 0, .10), "white", .014, skip="b"),
             box((width + .08, 1.06, .045), (0, 0, .80), "oak", .012)]
    n = 14
    for i in range(n):                       # upright boards on the front
        parts.append(box((width / n - .018, .022, .62), (-width / 2 + (i + .5) * width / n, -.51, .14), "teal" if i % 2 else "deep", .006, skip="rb"))
    # the bed of ice, sloping to the customer
    nx, ny = 26, 6
    P, F = [], []
    for j in range(ny + 1):
        for i in range(nx + 1):
            rim = i in (0, nx) or j in (0, ny)
            P.append((-width / 2 + .10 + i * (width - .20) / nx, -.44 + j * .76 / ny, .905 + .035 * j - (.03 if rim else rnd.uniform(0, .016))))
    F = [(j * (nx + 1) + i, j * (nx + 1) + i + 1, (j + 1) * (nx + 1) + i + 1, (j + 1) * (nx + 1) + i) for j in range(ny) for i in range(nx)]
    parts.append(Mesh(P, F, "Gloss", C["ice"]))
    height = lambda y: .905 + .035 * (y + .44) / .76 * ny + .004
    def on_ice(f, x, y, turn):
        f = f.moved(turn=turn)
        if FINE:
            f.P[:, 2] += f.P[:, 1] * .035 * ny / .76
        return f.moved((x, y, height(y)))

    parts += [box((width - .14, .03, .14), (0, -.47, .845), "steel", .008, skip="b"), box((.03, .86, .20), (-width / 2 + .07, -.05, .845), "steel", .008, skip="b"),
              box((.03, .86, .20), (width / 2 - .07, -.05, .845), "steel", .008, skip="b"), box((width - .14, .03, .30), (0, .37, .845), "steel", .008, skip="b")]
    x = -width / 2 + .30
    groups = [("fish", "white", .50, 5), ("salmon", "pink", 0, 5), ("snapper", "pink", .46, 4), ("prawn", "", 0, 9), ("navy", "steel", .56, 5)]
    for main, belly, size, count in groups:
        wide = (width - .42) / len(groups)
        if main == "salmon":                  # fillets
            for r in range(2):
                for k in range(3):
                    f = food.fillet(C["salmon"]) if FINE else loft([[(-.05, -.10, 0), (.05, -.10, 0), (.05, .10, 0), (-.05, .10, 0)], [(-.055, -.11, .012), (.055, -.11, .012), (.055, .11, .012), (-.055, .11, .012)],
                              [(-.040, -.09, .034), (.040, -.09, .034), (.040, .09, .034), (-.040, .09, .034)]], "Gloss", C["salmon"], cap=(False, True))
                    y = -.24 + r * .30
                    parts.append(on_ice(f, x + .12 + k * .17, y, rnd.uniform(-6, 6)))
        elif main == "prawn":
            for k in range(12):
                t = np.linspace(.3, 4.2, 6)
                p = np.stack([np.cos(t) * .036, np.sin(t) * .036, 0 * t + .014], 1)
                y = -.28 + (k // 4) * .18
                f = food.prawn(C["pink"]) if FINE else tube(p, [.008, .018, .019, .016, .011, .004], "Gloss", C["pink"], n=5)
                parts.append(on_ice(f, x + .12 + (k % 4) * .12 + rnd.uniform(-.02, .02), y, rnd.uniform(0, 360)))
        else:
            for k in range(count):
                f = fish(size, main, belly)
                y = -.02 + rnd.uniform(-.015, .015)
                f.P = f.P - (size * .5, 0, -size * .05)
                f = f.moved(turn=-90 + rnd.uniform(-7, 7))
                slope = f.P[:, 1] * .035 * ny / .76
                f.P[:, 2] += slope
                parts.append(f.moved((x + .07 + k * wide * .93 / count, y - .03, height(y))))
        x += wide
    for k in range(7):                        # lemons and parsley
        px = -width / 2 + .5 + k * (width - .9) / 6
        if k % 2:
            f = food.lemon(C["sun"]).moved((0, 0, -.03), scale=.75) if FINE else ball((0, 0, 0), (.042, .03, .03), "Gloss", C["sun"], 8, 4)
            parts.append(f.moved((px + .10, -.37, height(-.37) + .022)))
        else:
            for _ in range(2):
                f = food.parsley().moved((0, 0, -.02)) if FINE else ball((0, 0, 0), (.05, .04, .035), "Paint", C["leaf"], 6, 3)
                parts.append(f.moved((px + rnd.uniform(-.04, .04), .24 + rnd.uniform(-.03, .03), height(.24) + .02)))
    for k in range(5):                        # price flags
        px = -width / 2 + .62 + k * (width - .42) / 5
        parts.append(box((.12, .006, .075), (px, .30, height(.30) + .05), "white", 0))
        parts.append(card([(-.045, .012), (.045, .012), (.045, .030), (-.045, .030)], "coral").moved((px, .296, height(.30) + .055)))
    glass = [loft([[(-width / 2 + .07, -.50, .90), (width / 2 - .07, -.50, .90)], [(-width / 2 + .07, -.46, 1.16), (width / 2 - .07, -.46, 1.16)],
                   [(-width / 2 + .07, -.34, 1.28), (width / 2 - .07, -.34, 1.28)]], "Glass", closed=False)]
    if FINE:                                  # shines through, too: it isn't darkened
        glass.append(food.ice(width - .24, .72, lambda y: height(y - .06)).moved((0, -.06, 0)))
    for s in (-1, 0, 1):
        parts.append(tube([(s * (width / 2 - .07), -.50, .86), (s * (width / 2 - .07), -.46, 1.16), (s * (width / 2 - .07), -.33, 1.285)], [.010] * 3, "Gloss", C["steel"], 6))
    parts.append(scales().moved((width / 2 - .45, .30, 1.12)))
    parts.append(box((.40, .30, .02), (width / 2 - .45, .33, 1.10), "oak", .006))
    return joined(*parts), joined(*glass)


def scales():
    return joined(box((.26, .24, .07), (0, 0, 0), "white", .015), box((.28, .22, .012), (0, 0, .085), "steel", .005, "Gloss"), box((.03, .03, .22), (0, .10, .06), "grey", .006),
                  box((.20, .035, .12), (0, .10, .26), "dark", .012), card([(-.08, -.035), (.08, -.035), (.08, .035), (-.08, .035)], "mint").moved((0, .080, .32)))


def awning(width, depth=.75, drop=.38, a="teal", b="white"):
    """Striped cloth with a scalloped edge."""
    n = int(width / .21)
    parts = []
    for i in range(n):
        x0, x1 = -width / 2 + i * width / n, -width / 2 + (i + 1) * width / n
        c = C[a if i % 2 == 0 else b]
        mid = (x0 + x1) / 2
        top, front = [(x0, 0, 0), (x1, 0, 0)], [(x0, -depth, -drop), (x1, -depth, -drop)]
        P = top + [(x0, -depth * .5, -drop * .42), (x1, -depth * .5, -drop * .42)] + front + [(x0, -depth - .01, -drop - .10), (x0 + (x1 - x0) * .25, -depth - .01, -drop - .15), (mid, -depth - .01, -drop - .165),
                                                                                        (x1 - (x1 - x0) * .25, -depth - .01, -drop - .15), (x1, -depth - .01, -drop - .10)]
        F = [(0, 2, 3, 1), (2, 4, 5, 3), (4, 6, 7, 8, 9, 10, 5)]
        parts.append(both(Mesh(P, F, "Paint", c)))
    return joined(*parts)


def crate(w=.56, d=.42, h=.16, wood="oak"):
    parts = [box((w, d, .012), (0, 0, .005), "oak2", 0, skip="b")]
    for s in (-1, 1):
        for z in (.012, .012 + h * .52):
            parts.append(box((w, .014, h * .40), (0, s * (d / 2 - .007), z), wood, 0))
            parts.append(box((.014, d - .03, h * .40), (s * (w / 2 - .007), 0, z), wood, 0))
        for t in (-1, 1):
            parts.append(box((.026, .026, h + .008), (s * (w / 2 - .022), t * (d / 2 - .022), 0), "oak2", 0, skip="b"))
    return joined(*parts)


def fruit(kind):
    if FINE:
        return food.fruit(kind, C[dict(tomato="red", banana="sun", carrot="orange", aubergine="plum", lettuce="leaf", cabbage="lime").get(kind, kind)])
    if kind in ("red", "green", "orange", "sun"):
        r = .050 if kind != "sun" else .046
        m = ball((0, 0, r * .92), (r, r, r * .92), "Gloss", C[kind], 7, 3)
        m.P[-1, 2] -= r * .18
        m.C *= np.where(m.P[:, 2:3] > r * 1.5, [1.0, 1.0, .9], 1)
        return m
    if kind == "tomato":
        return joined(ball((0, 0, .036), (.050, .050, .038), "Gloss", C["red"], 7, 3), card([(-.014, -.014), (.014, -.014), (.014, .014), (-.014, .014)], "leaf2").moved())
    if kind == "aubergine":
        return tube([(-.09, 0, .035), (-.05, 0, .038), (0, 0, .036), (.05, 0, .030), (.075, 0, .028)], [.014, .044, .042, .028, .018], "Gloss", C["plum"], 7)
    if kind == "banana":
        t = np.linspace(-1, 1, 7)
        return joined(*[tube(np.stack([t * .085, .018 * k + .030 * t ** 2, .020 + .004 * k + .035 * t ** 2], 1), [.005, .014, .017, .018, .017, .013, .005], "Paint", C["sun"], 6) for k in range(3)])
    if kind == "carrot":
        return joined(tube([(-.08, 0, .020), (0, 0, .020), (.075, 0, .018), (.085, 0, .018)], [.004, .013, .019, .010], "Paint", C["orange"], 6),
                      tube([(.08, 0, .018), (.13, .01, .030)], [.006, .012], "Paint", C["leaf"], 5))
    m = ball((0, 0, .055), (.088, .088, .068), "Paint", C["leaf"] if kind == "lettuce" else C["lime"], 9, 5)
    w = np.cos(np.arctan2(m.P[:, 1], m.P[:, 0]) * 4.5 + m.P[:, 2] * 60)
    m.P[:, :2] *= (1 + .10 * w)[:, None]
    m.C *= (.86 + .16 * w)[:, None]
    return m


def produce(width=3.0):
    """Two steps of crates with fruit and vegetables, along x, open to -y."""
    parts = []
    for step, (y, z) in enumerate(((-.26, .46), (.17, .70))):
        parts.append(box((width, .45, .05), (0, y, z - .05), "oak", .010))
        n = int(width / .60)
        for i in range(n):
            x = -width / 2 + (i + .5) * width / n
            c = crate()
            kind = (("red", "orange", "lettuce", "sun", "tomato"), ("banana", "carrot", "green", "aubergine", "cabbage"))[step][i % 5]
            nx, ny = {"lettuce": (3, 2), "cabbage": (3, 2), "banana": (2, 3), "carrot": (2, 5), "aubergine": (2, 4)}.get(kind, (5, 4))
            items = [c]
            for a in range(nx):
                for b in range(ny):
                    f = fruit(kind)
                    if kind == "tomato" and not FINE:
                        f.P[-4:, 1], f.P[-4:, 2] = f.P[-4:, 2].copy(), .0745
                    f = f.without({i for i, q in enumerate(f.F) if f.P[list(q)][:, 2].max() < .054 and kind not in ("banana", "carrot") and not FINE})
                    items.append(f.moved(((a + .5) / nx * .50 - .25 + rnd.uniform(-.006, .006), (b + .5) / ny * .36 - .18, .085 + rnd.uniform(0, .02)),
                                         rnd.uniform(0, 360) if nx == 5 else rnd.uniform(-10, 10)))
            m = joined(*items)
            tilt = math.radians(16)
            yy, zz = m.P[:, 1].copy(), m.P[:, 2].copy()
            m.P[:, 1], m.P[:, 2] = yy * math.cos(tilt) - zz * math.sin(tilt), yy * math.sin(tilt) + zz * math.cos(tilt)
            parts.append(m.moved((x, y, z + .06)))
            parts.append(box((.16, .010, .085), (x, y - .235, z + .035), "ink", .003))
            parts.append(card([(-.05, .03), (.05, .03), (.05, .05), (-.05, .05)], ("white", "sun")[i % 2]).moved((x, y - .2415, z + .035)))
    for s in (-1, 1):
        parts.append(box((.05, .86, .42), (s * (width / 2 - .05), -.03, 0), "oak2", .008, skip="b"))
        parts.append(box((.05, .42, .26), (s * (width / 2 - .05), .19, .41), "oak2", .008, skip="b"))
    parts.append(box((width - .12, .03, .40), (0, -.44, .02), "walnut", .006, skip="b"))
    return joined(*parts)


def fridge(width=2.4, high=2.05):
    """A cooler with lit shelves behind glass doors."""
    parts = [box((width, .70, .16), (0, 0, 0), "dark", .01, skip="b"), box((width, .04, high - .16), (0, .33, .16), "white", 0, skip="b"), box((width, .70, .20), (0, 0, high - .20), "teal", .016), words("dairy", .72, .18).moved((0, -.358, high - .10))]
    for s in (-1, 1):
        parts.append(box((.05, .70, high - .36), (s * (width / 2 - .025), 0, .16), "white", .01, skip="bt"))
    glass = []
    boards = (.22, .62, 1.00, 1.38)
    for i, z in enumerate(boards):
        parts.append(box((width - .10, .58, .02), (0, .02, z - .02), "white", 0, skip="r"))
        parts += [m.moved((0, -.22, z)) for m in filled(width - .14, .5, (("bottle",), ("milk", "milk", "bottle"), ("jar", "milk"), ("carton", "jar"))[i], .34)]
    parts.append(box((width - .14, .03, .03), (0, -.24, high - .235), "white", 0, "Glow"))
    doors = int(width / .8)
    for i in range(doors):
        x = -width / 2 + (i + .5) * width / doors
        w = width / doors
        glass.append(card([(-w / 2 + .04, .20), (w / 2 - .04, .20), (w / 2 - .04, high - .24), (-w / 2 + .04, high - .24)], "white", "Glass").moved((x, -.345, 0)))
        for s in (-1, 1):
            parts.append(box((.030, .035, high - .38), (x + s * (w / 2 - .017), -.345, .17), "steel", .006, "Gloss"))
        parts.append(box((.018, .03, .50), (x + w / 2 - .075, -.375, .85), "dark", .006))
    return joined(*parts), joined(*glass)


def checkout():
    """The till; the customer stands at -y, the cashier at +y."""
    parts = [box((2.5, .72, .10), (0, 0, 0), "dark", 0, skip="bt"), box((2.54, .76, .76), (0, 0, .08), "white", .02, skip="b"), box((2.6, .82, .045), (0, 0, .84), "oak", .014),
             box((1.35, .46, .014), (-.50, -.06, .884), "dark", .005), box((1.40, .03, .030), (-.50, -.31, .884), "steel", .006, "Gloss"), box((1.40, .03, .030), (-.50, .19, .884), "steel", .006, "Gloss")]
    for i in range(9):
        parts.append(box((2.54 / 9 - .02, .02, .60), (-1.27 + (i + .5) * 2.54 / 9, -.385, .15), "coral" if i % 2 else "sun", .006, skip="rb"))
    parts += [box((.42, .30, .05), (.55, .10, .884), "dark", .012), box((.05, .05, .20), (.55, .18, .92), "dark", .01)]
    screen = box((.38, .035, .26), (0, 0, -.13), "dark", .012)
    face = card([(-.165, -.105), (.165, -.105), (.165, .105), (-.165, .105)], "mint").moved((0, -.019, 0))
    rows = [card([(-.14, .05 - .045 * i), (-.14 + .10 + .04 * (i % 3), .05 - .045 * i), (-.14 + .10 + .04 * (i % 3), .07 - .045 * i), (-.14, .07 - .045 * i)], ("teal", "coral", "navy")[i % 3]).moved((0, -.0205, 0)) for i in range(3)]
    parts.append(joined(screen, face, *rows).moved((.55, .17, 1.22), 180))
    parts += [box((.085, .14, .03), (.98, -.22, .884), "ink", .010), card([(-.03, 0), (.03, 0), (.03, .03), (-.03, .03)], "mint").moved((.98, -.2915, .892)),
              box((.22, .10, .004), (-.06, -.06, .899), "ice", .001, "Gloss")]
    things = [("carton", -1.02, -.10), ("can", -.86, .02), ("milk", -.72, -.12), ("jar", -.55, -.02)]
    parts += [goods(k)[1].moved((x, y, .898), rnd.uniform(-25, 25)) for k, x, y in things]
    parts.append(box((.04, .36, .045), (-.36, -.06, .898), "coral", .012))
    # a little rack with sweets in front of it
    for k in range(3):
        parts.append(box((.62, .20, .015), (.86, -.50 - .0 * k, .30 + .19 * k), "white", .004))
        parts += [m.moved((.86, -.585, .315 + .19 * k)) for m in filled(.60, .2, ("can", "jar"), .12)]
    parts += [box((.02, .22, .74), (.86 + s * .31, -.50, .06), "oak", .006) for s in (-1, 1)]
    return joined(*parts)


def plant(size=1.0, leaves=16, pot="clay", tall=.9):
    """A pot with arching leaves."""
    parts = [lathe([(.13, 0, pot), (.17, .26, pot), (.19, .26, pot), (.19, .31, pot), (.165, .31, pot), (.16, .28, "brown")], 12)]
    for i in range(leaves):
        a = i * 2.39996
        up = .45 + .55 * (i / leaves)
        reach, top = (.42 - .26 * (i / leaves)) * 1.1, tall * up
        t = np.linspace(0, 1, 6)
        r = .03 + reach * t ** 1.4
        z = .28 + top * (t * 1.25 - .55 * t ** 2.6 * (1.2 - i / leaves))
        w = .062 * np.array([.25, .75, 1, .95, .6, .04])
        mid = np.stack([np.cos(a) * r, np.sin(a) * r, z], 1)
        side = np.array([-math.sin(a), math.cos(a), 0])
        P = np.vstack([mid - side * w[:, None] + (0, 0, .012), mid, mid + side * w[:, None] + (0, 0, .012)])
        F = [(k * 6 + j, k * 6 + j + 1, (k + 1) * 6 + j + 1, (k + 1) * 6 + j) for k in range(2) for j in range(5)]
        leaf = Mesh(P, F, "Paint", C["leaf" if i % 3 else "leaf2"])
        leaf.C *= (.75 + .35 * np.tile(t, 3))[:, None]
        parts.append(both(leaf))
    m = joined(*parts)
    m.P *= size
    return m


def promo():
    """A round table with a pyramid of jars."""
    parts = [lathe([(.30, 0, "walnut"), (.30, .03, "walnut"), (.06, .06, "walnut"), (.05, .70, "walnut"), (.30, .74, "oak"), (.52, .74, "oak"), (.53, .755, "oak"), (.52, .78, "oak")], 72 if FINE else 20)]
    for level, (r, n) in enumerate(((.36, 14), (.24, 9), (.12, 5), (0, 1))):
        z = .78 + level * .128
        if level:
            parts.append(lathe([(r + .09, z - .010, "white"), (r + .09, z, "white")], 72 if FINE else 16))
        for i in range(n):
            a = i * 2 * math.pi / n + level
            fruit = ("red", "sun", "orange", "plum")[level]
            one = food.jam(C[fruit], C["teal" if level % 2 else "coral"]).moved((0, 0, 0), math.degrees(a) + 90) if FINE else jar(.046, .118, fruit, "white" if level % 2 else "cream")
            parts.append(one.moved((math.cos(a) * r, math.sin(a) * r, z)))
    return joined(*parts)


def pendant(drop=.8, shade="teal"):
    """A lamp that hangs from z = 0."""
    m = lathe([(.20, -drop - .20, shade), (.205, -drop - .19, shade), (.15, -drop - .09, shade), (.05, -drop - .02, shade), (.022, -drop, shade), (.006, -drop, "ink"), (.006, 0, "ink")], 14, "Paint", top=False)
    inner = lathe([(.195, -drop - .20, "white"), (.14, -drop - .10, "white"), (.03, -drop - .06, "white")], 14)
    inner.F = [f[::-1] for f in inner.F]
    return joined(m, inner, ball((0, 0, -drop - .155), (.060, .060, .055), "Glow", n=10, rows=5))


def sign(kind, r=.30, rim=True):
    """A round sign with a picture, seen from -y."""
    parts = [disc(r, "white", 18, (0, -.042, 0))]
    if rim:
        parts = [lathe([(r, 0, "white"), (r, .03, "white"), (r - .012, .042, "white")], 18)]
        parts[0].P = parts[0].P[:, [0, 2, 1]] * (1, -1, 1)
    y = -.0435
    parts.append(disc(r * .86, {"fish": "teal", "fruit": "leaf", "bread": "sun", "till": "coral", "milk": "blue"}[kind], 18, (0, y, 0)))
    y -= .002
    s = r / .30
    if kind == "fish":
        t = np.linspace(0, 2 * math.pi, 17)[:-1]
        parts.append(card([(-.03 * s + math.cos(a) * .125 * s, math.sin(a) * .068 * s) for a in t], "white").moved((0, y, 0)))
        parts.append(card([(.075 * s, 0), (.165 * s, .070 * s), (.140 * s, 0), (.165 * s, -.070 * s)], "white").moved((0, y, 0)))
        parts.append(disc(.012 * s, "teal", 8, (-.095 * s, y - .002, .015 * s)))
    elif kind == "fruit":
        parts += [disc(.085 * s, "white", 16, (-.034 * s, y, -.018 * s)), disc(.085 * s, "white", 16, (.034 * s, y, -.018 * s)),
                  card([(0, .06 * s), (.03 * s, .13 * s), (.10 * s, .135 * s), (.06 * s, .075 * s)], "lime").moved((0, y - .002, 0))]
    elif kind == "bread":
        parts += [card([(-.14 * s, -.07 * s), (.14 * s, -.07 * s), (.14 * s, .03 * s), (-.14 * s, .03 * s)], "white").moved((0, y, 0))] + [disc(.062 * s, "white", 12, (x * s, y, .03 * s)) for x in (-.082, 0, .082)]
    elif kind == "milk":
        parts += [card([(-.06 * s, -.13 * s), (.06 * s, -.13 * s), (.06 * s, .05 * s), (0, .12 * s), (-.06 * s, .05 * s)], "white").moved((0, y, 0))]
    else:
        parts += [card([(-.12 * s, .06 * s), (.13 * s, .06 * s), (.10 * s, -.05 * s), (-.09 * s, -.05 * s)], "white").moved((0, y, 0)), disc(.022 * s, "white", 8, (-.06 * s, y, -.09 * s)),
                  disc(.022 * s, "white", 8, (.07 * s, y, -.09 * s)), card([(-.17 * s, .105 * s), (-.12 * s, .105 * s), (-.10 * s, .05 * s), (-.125 * s, .05 * s)], "white").moved((0, y, 0))]
    for i, p in enumerate(parts[2:]):         # never two pictures in one plane
        p.P[:, 1] -= .0005 * i
    return joined(*parts)


def on_map(kind, x, y):
    """Lies over the ceiling for who looks at the map: from there, hanging signs are only thin lines."""
    flat = sign(kind, .40, rim=False)
    flat.P = flat.P[:, [2, 0, 1]] * (-1, 1, -4)         # further apart, since they are seen from afar
    return flat.moved((x, y, HIGH))


# The boards with words; signs.py draws their texts, one picture for each language, with so many rows of two.
WORDS = ("fish", "fruit", "bread", "till", "dairy", "drinks", "pantry", "offer", "bye", "baked", "bag")


def words(name, wide, high):
    """A board with words, its middle at the place; seen from -y. Its rim is as white as the last place of the picture."""
    rows = (len(WORDS) + 2) // 2
    column, row = WORDS.index(name) % 2, WORDS.index(name) // 2
    x, z, rim = wide / 2 - .010, high / 2 - .010, .004
    board = box((wide, .014, high), (0, 0, -high / 2), "white", .005, "Words")
    board.W = {"u": np.full(len(board.P), .75), "v": np.full(len(board.P), 1 - .5 / rows)}
    text = Mesh([(-x, -.0085, -z), (x, -.0085, -z), (x, -.0085, z), (-x, -.0085, z)], [(0, 1, 2, 3)], "Words")
    text.W = {"u": np.array([rim, .5 - rim, .5 - rim, rim]) + column / 2, "v": (row + np.array([1 - rim, 1 - rim, rim, rim])) / rows}
    return joined(board, text)


def spoken(room):
    """Takes the boards off the room's parts: their picture changes with the learner's language."""
    found = []
    for name, m in room.items():
        faces = {i for i, (material, _) in enumerate(m.M) if material == "Words"}
        if faces:
            found.append(m.without(set(range(len(m.F))) - faces))
            room[name] = m.without(faces)
            room[name].W = {}
    return joined(*found)


def bread_rack():
    parts = [box((1.5, .46, .06), (0, 0, 0), "walnut", .01)]
    for s in (-1, 1):
        parts.append(box((.045, .46, 1.70), (s * .73, 0, .04), "walnut", .01))
    parts.append(box((1.46, .02, 1.66), (0, .215, .05), "oak2", 0))
    parts.append(box((1.54, .48, .045), (0, 0, 1.72), "walnut", .01))
    for k, z in enumerate((.40, .82, 1.24)):
        parts.append(box((1.42, .44, .025), (0, -.01, z), "oak", .006))
        for i in range(5 if k else 4):
            x = -.56 + i * (.28 if k else .37)
            if k == 0:
                m = ball((0, 0, .065), (.15, .10, .065), "Paint", tuple(colour("#b9743a")), 9, 4)
                m.C *= np.where(np.abs(np.cos(m.P[:, 0:1] * 45)) > .75, 1.35, 1)
            elif k == 1:
                m = ball((0, 0, .055), (.095, .095, .055), "Paint", tuple(colour("#cf9147")), 8, 4)
                m.C *= np.where(m.P[:, 2:3] > .085, 1.25, 1)
            else:
                t = np.linspace(-1, 1, 7)
                m = tube(np.stack([t * .02, t * .20, .032 + 0 * t], 1), [.008, .026, .032, .033, .032, .026, .008], "Paint", tuple(colour("#d9a05a")), 7)
                m.C *= np.where(np.arange(len(m.P))[:, None] // 7 % 2 == 0, 1.12, .95)
            if FINE:
                m = food.bread(k, tuple(colour(("#b9743a", "#cf9147", "#d9a05a")[k])))
            parts.append(m.moved((x, -.01, z + .025), rnd.uniform(-8, 8)))
    return joined(*parts)


# --- the room ---------------------------------------------------------------------------------------------------------

def floor():
    """Oak planks; short enough that the shading in their corners is smooth."""
    P, F, M = [], [], []
    wide, long = .25, 1.5
    for i in range(int(12 / wide)):
        x0 = -6 + i * wide
        y = -4.5 - (i * .62) % long
        while y < 4.5:
            a, b = max(y, -4.5), min(y + long, 4.5)
            k = rnd.uniform(.93, 1.03)
            c = tuple(np.array(C["oak"]) * k * (1.05, 1.04, 1.03))
            n = max(1, int(round((b - a) / .47)))
            for j in range(n):
                y0, y1 = a + (b - a) * j / n, a + (b - a) * (j + 1) / n
                F.append(tuple(range(len(P), len(P) + 4)))
                P += [(x0, y0, 0), (x0 + wide, y0, 0), (x0 + wide, y1, 0), (x0, y1, 0)]
                M.append(("Floor", c))
            y += long
    m = Mesh(P, F)
    m.M = M
    return m


def wall(x0, x1, z0, z1, paint, step=.5, material="Wall"):
    """A wall piece in the x-z plane, seen from -y, cut fine enough for shading."""
    nx, nz = max(1, int(math.ceil((x1 - x0) / step))), max(1, int(math.ceil((z1 - z0) / step)))
    P = [(x0 + (x1 - x0) * i / nx, 0, z0 + (z1 - z0) * j / nz) for j in range(nz + 1) for i in range(nx + 1)]
    F = [(j * (nx + 1) + i, j * (nx + 1) + i + 1, (j + 1) * (nx + 1) + i + 1, (j + 1) * (nx + 1) + i) for j in range(nz) for i in range(nx)]
    return Mesh(P, F, material, C.get(paint, paint) if isinstance(paint, str) else paint)


HIGH = 3.1
DOOR = (-3.55, 1.10, 2.20)                   # the doorway's middle, width and height in the street wall


def shell():
    """Walls without the street side's: that one has windows."""
    parts = []
    low, band = .95, .06
    for turn, (cx, cy), half in ((0, (0, 4.5), 6.0), (90, (-6, 0), 4.5), (-90, (6, 0), 4.5)):
        w = [wall(-half, half, 0, low, "mint"), wall(-half, half, low, HIGH, "wall"), box((half * 2, .022, .10), (0, -.011, 0), "white", .004, skip="rb"),
             box((half * 2, .030, band), (0, -.014, low - .02), "white", .006, skip="r")]
        parts.append(joined(*w).moved((cx, cy, 0), turn))
    ceiling = wall(-6, 6, -4.5, 4.5, "white", 3.0)
    ceiling.P = np.stack([ceiling.P[:, 0], -ceiling.P[:, 2], np.full(len(ceiling.P), HIGH)], 1)
    ceiling.F = [f[::-1] for f in ceiling.F] if ceiling.normals()[0][2] > 0 else ceiling.F
    return joined(*parts), ceiling


def street_wall():
    """Windows and the doorway, seen from inside (from +y), where the left is the right of the room."""
    parts, glass = [], []
    wins = [(-5.45, -1.25), (-.85, 2.55), (4.45, 5.55)]
    sill, head = .75, 2.45
    x = -6.0
    left = -DOOR[0] - DOOR[1] / 2
    cuts = sorted([(a, b, sill, head) for a, b in wins] + [(left, left + DOOR[1], 0, DOOR[2])])
    for a, b, z0, z1 in cuts + [(6.0, 6.0, 0, 0)]:
        if a > x:
            parts += [wall(x, a, 0, .95 if z0 else .95, "mint"), wall(x, a, .95, HIGH, "wall")]
        if b > a:
            parts.append(wall(a, b, z1, HIGH, "wall"))
            if z0:
                parts.append(wall(a, b, 0, z0, "mint"))
                parts.append(box((b - a + .16, .26, .045), ((a + b) / 2, -.05, z0 - .045), "oak", .010))
                for px in np.linspace(a, b, max(2, int(round((b - a) / 1.35)) + 1)):
                    parts.append(box((.06, .10, z1 - z0), (px, .03, z0), "white", .008, skip="bt"))
                for pz in (z0, z1 - .06):
                    parts.append(box((b - a, .10, .06), ((a + b) / 2, .03, pz), "white", .008))
                glass.append(wall(a, b, z0, z1, "white", 9, "Glass").moved((0, .06, 0)))
            else:
                for px in (a - .03, b + .03):
                    parts.append(box((.07, .14, z1 + .07), (px, .01, 0), "white", .010, skip="b"))
                parts.append(box((b - a + .13, .14, .07), ((a + b) / 2, .01, z1), "white", .010))
        x = b
    m, g = joined(*parts), joined(*glass)
    return m.moved((0, -4.5, 0), 180), g.moved((0, -4.5, 0), 180)


def street():
    """What one sees through the windows: pavement, trees, pale houses, sky."""
    parts = [box((40, 3.2, .02), (0, -6.3, -.05), "pave", 0, skip="b"), box((40, 6, .02), (0, -10.9, -.07), "road", 0, skip="b"), box((40, 3, .02), (0, -15.4, -.05), "pave", 0, skip="b")]
    pale = [colour(c) for c in ("#f0d9c2", "#d8e4e2", "#f3e3c9", "#e8cfc6", "#dfe3ee", "#efe6d6")]
    x = -17
    i = 0
    while x < 17:
        w, h = rnd.uniform(3.2, 4.6), rnd.uniform(4.4, 6.6)
        parts.append(box((w, 2, h), (x + w / 2, -18, 0), tuple(pale[i % 6]), 0, skip="b"))
        for r in range(3):
            for k in range(3):
                p = card([(-.30, 0), (.30, 0), (.30, .85), (-.30, .85)], "sky")
                p.F = [f[::-1] for f in p.F]
                parts.append(p.moved((x + w * (k + .5) / 3, -16.99, 1.0 + r * 1.6)))
        x += w
        i += 1
    for tx in (-7.5, -1.2, 4.4, 9.5):
        parts += [tube([(tx, -8.4, 0), (tx + .05, -8.4, 1.7)], [.09, .07], "Paint", C["walnut"], 6)]
        parts += [ball((tx + dx, -8.4 + dy, 2.3 + dz), r, "Paint", C[c], 8, 4) for dx, dy, dz, r, c in ((0, 0, 0, .85, "leaf"), (.5, .1, .45, .6, "lime"), (-.5, -.1, .35, .62, "leaf2"))]
    sky = card([(-30, -2), (30, -2), (30, 16), (-30, 16)], "white", "Sky")
    sky.F = [f[::-1] for f in sky.F]
    far = joined(*parts)
    far.M = [("Outside", p) for _, p in far.M]                                 # hazy and bright, so that the room comes first
    return joined(far, sky.moved((0, -21, 0)))


def door_leaf():
    """The glass door, its hinge at x = 0, closed along +x."""
    w, h = DOOR[1], DOOR[2]
    parts = [box((.09, .045, h - .02), (.045, 0, .01), "teal", .010), box((.09, .045, h - .02), (w - .045, 0, .01), "teal", .010), box((w - .16, .045, .10), (w / 2, 0, h - .11), "teal", .010),
             box((w - .16, .045, .26), (w / 2, 0, .01), "teal", .010)]
    for s in (-1, 1):
        parts.append(tube([(w - .13, s * .03, .85), (w - .13, s * .075, .88), (w - .13, s * .075, 1.32), (w - .13, s * .03, 1.35)], [.012] * 4, "Gloss", C["steel"], 6))
    return joined(*parts), card([(.09, .27), (w - .09, .27), (w - .09, h - .11), (.09, h - .11)], "white", "Glass")


def cardboard(open_=True):
    w, d, h = .46, .34, .30
    kraft, dark = tuple(colour("#d2a36c")), tuple(colour("#b98a55"))
    parts = [box((w, d, h), (0, 0, 0), kraft, .006, skip="t")]
    inner = box((w - .012, d - .012, h - .012), (0, 0, .012), dark, 0, skip="t")
    inner.F = [f[::-1] for f in inner.F]
    parts.append(inner)
    for s in (-1, 1):
        for wide, deep, place, axis in ((w, d / 2, d / 2, 1), (d, .15, w / 2, 0)):
            t = math.radians(118 if axis else 135)
            y0, z0 = place, h - .004
            y1, z1 = place - deep * math.cos(t), h + deep * math.sin(t) * .9
            q = [(-wide / 2, y0, z0), (wide / 2, y0, z0), (wide / 2 - .008, y1, z1), (-wide / 2 + .008, y1, z1)]
            q = [(x, s * y, z) for x, y, z in q] if axis else [(s * y, x, z) for x, y, z in q]
            parts.append(both(Mesh(q, [(0, 1, 2, 3)], "Paint", kraft)))
    parts.append(card([(-.03, .02), (.03, .02), (.03, h - .01), (-.03, h - .01)], "sand").moved((0, -d / 2 - .002, 0)))
    parts.append(sign("till", .06).moved((.13, -d / 2 + .040, .17)))
    return joined(*parts)


def milk_box():
    """As the dairy sends it; the cartons stand out, so that one sees from above what they are."""
    litres = [milk(.108, .33, "blue").moved((.137 * (i - 1), .148 * (j - .5), .10)) for i in range(3) for j in range(2)]
    return joined(cardboard(), *litres)


def spill():
    """A puddle with a fallen bottle."""
    n = 26
    a = np.arange(n) * 2 * math.pi / n
    r = .42 + .08 * np.cos(2 * a + .6) + .06 * np.cos(3 * a + 2) + .035 * np.cos(5 * a)
    ring = lambda k, z: np.stack([np.cos(a) * r * k, np.sin(a) * r * k * .72, 0 * a + z], 1)
    parts = [loft([ring(1, .001), ring(.975, .005), ring(.90, .008)], "Water", cap=(False, True))]
    for x, y, s in ((.58, .10, .045), (.50, -.26, .030), (-.55, .22, .035), (.66, -.02, .018)):
        parts.append(loft([np.stack([x + np.cos(a[::2]) * s * k, y + np.sin(a[::2]) * s * k, 0 * a[::2] + z], 1) for k, z in ((1, .001), (.85, .005))], "Water", cap=(False, True)))
    b = bottle(.040, .27, "blue", "white", "coral")
    b.P = np.stack([b.P[:, 2] - .13, b.P[:, 0], b.P[:, 1] + .040], 1)
    parts.append(b.moved((-.10, .03, 0), 28))
    return joined(*parts)


def mop():
    parts = [tube([(0, 0, .10), (0, .0, 1.32)], [.013, .013], "Paint", C["oak"], 8), tube([(0, 0, 1.20), (0, 0, 1.34)], [.017, .017], "Paint", C["teal"], 8), box((.24, .07, .05), (0, 0, .07), "teal", .012)]
    for i in range(14):
        x = -.11 + (i % 7) * .036
        y = -.02 if i < 7 else .02
        out = (x * .45, y * 2.2)
        parts.append(tube([(x, y, .08), (x + out[0] * .6, y + out[1] * .7, .035), (x + out[0], y + out[1] * 1.9, .012)], [.013, .016, .011], "Paint", C["white"], 5))
    return joined(*parts)


def bucket():
    m = lathe([(.12, 0, "coral"), (.155, .25, "coral"), (.168, .25, "coral"), (.168, .275, "coral"), (.150, .275, "coral"), (.135, .17, "coral"), (.001, .17, "blue")], 16, top=False)
    t = np.linspace(0, math.pi, 9)
    return joined(m, tube(np.stack([np.cos(t) * .165, -.03 - np.sin(t) * .10, .26 + np.sin(t) * .03], 1), [.006] * 9, "Gloss", C["steel"], 6))


def wet_sign():
    parts = []
    for s in (-1, 1):
        p = box((.30, .018, .62), (0, 0, 0), "sun", .008)
        p.P[:, 0] *= 1 - .22 * p.P[:, 2] / .62
        t = math.radians(13) * -s
        y, z = p.P[:, 1].copy(), p.P[:, 2].copy()
        p.P[:, 1], p.P[:, 2] = y * math.cos(t) - z * math.sin(t) * -1, z * math.cos(t)
        drop = card([(-.05, .30), (-.035, .26), (0, .24), (.035, .26), (.05, .30), (0, .41)], "ink")
        q = drop.P.copy()
        drop.P = np.stack([q[:, 0], -.0115 + q[:, 2] * math.sin(math.radians(13)) * 1.0, q[:, 2] * math.cos(t)], 1)
        p = joined(p, drop) if s < 0 else p
        parts.append(p.moved((0, -.14, 0), 0) if s < 0 else p.moved((0, .14, 0), 0))
    return joined(*parts)


def chair():
    """A seat 0.46 m high for the clip Sit."""
    parts = [box((.44, .42, .035), (0, 0, .425), "oak", .012), box((.40, .38, .03), (0, 0, .455), "teal", .014), box((.42, .035, .20), (0, .20, .70), "oak", .012)]
    for s in (-1, 1):
        parts.append(tube([(s * .19, -.18, 0), (s * .175, -.165, .43)], [.015, .019], "Paint", C["oak2"], 7))
        parts.append(tube([(s * .19, .23, 0), (s * .175, .185, .43), (s * .175, .205, .88)], [.015, .019, .014], "Paint", C["oak2"], 7))
    return joined(*parts)


def basket():
    parts = [box((.40, .28, .012), (0, 0, .0), "coral", .004)]
    for z in (.04, .09, .14):
        k = 1 + z * .35
        for s in (-1, 1):
            parts.append(box((.41 * k, .012, .032), (0, s * .140 * k, z), "coral", 0))
            parts.append(box((.012, .28 * k, .032), (s * .203 * k, 0, z), "coral", 0))
    for s in (-1, 1):
        for t in (-1, 0, 1):
            parts.append(box((.016, .010, .17), (t * .19, s * .145, .0), "coral", 0))
    t = np.linspace(0, math.pi, 9)
    parts.append(tube(np.stack([np.cos(t) * .21, 0 * t, .17 + np.sin(t) * .15], 1), [.009] * 9, "Paint", C["dark"], 6))
    return joined(*parts)


def jam():
    """A jar that has fallen: jam, splinters and the lid."""
    a = np.arange(22) * 2 * math.pi / 22
    r = .19 + .035 * np.cos(2 * a + 1) + .025 * np.cos(3 * a) + .02 * np.cos(5 * a + 2)
    ring = lambda k, z: np.stack([np.cos(a) * r * k, np.sin(a) * r * k * .8, 0 * a + z], 1)
    parts = [loft([ring(1, .001), ring(.96, .010), ring(.80, .017), ring(.4, .020)], "Gloss", C["red"], cap=(False, True))]
    for x, y, s in ((.27, .06, .030), (.22, -.17, .022), (-.25, .13, .026), (-.20, -.19, .016)):
        parts.append(ball((x, y, .002), (s, s * .8, .010), "Gloss", C["red"], 8, 3))
    half = lathe([(.001, 0, "ice"), (.052, 0, "ice"), (.056, .012, "ice"), (.056, .062, "ice"), (.050, .060, "ice"), (.050, .014, "red"), (.001, .014, "red")], 12, "Gloss", top=False)
    half.P[:, 2] *= 1 + .45 * np.sin(np.arctan2(half.P[:, 1], half.P[:, 0]) * 3) * (half.P[:, 2] > .05)      # its broken edge
    parts.append(half.moved((-.02, .03, .014), 20))
    for x, y, turn, size in ((.15, .04, 10, .05), (.06, -.12, 75, .042), (-.13, -.05, 140, .046), (.19, -.10, 200, .034), (-.16, .10, 260, .038), (.09, .14, 320, .03), (.30, -.04, 30, .028)):
        shard = Mesh([(-size, 0, 0), (size, -size * .3, 0), (size * .2, size * .8, 0), (size * .1, size * .3, size * .45)], [(0, 1, 3), (1, 2, 3), (2, 0, 3)], "Gloss", C["ice"])
        parts.append(shard.moved((x, y, .014), turn))
    parts.append(lathe([(.058, 0, "sun"), (.058, .014, "sun"), (.054, .017, "sun"), (.001, .017, "sun")], 14, "Gloss", (.24, .19, .001), top=False))
    return joined(*parts)


def oranges():
    """What has rolled out of its crate."""
    return joined(*[fruit("orange").moved((x, y, 0), turn) for x, y, turn in ((0, 0, 0), (.17, .07, 40), (-.13, .14, 80), (.05, -.19, 120))])


def kettle():
    """An electric one, on its base."""
    body = lathe([(.086, 0, "dark"), (.086, .018, "dark"), (.078, .018, "dark"), (.078, .024, "teal"), (.080, .05, "teal"), (.074, .13, "teal"), (.058, .19, "teal"), (.056, .195, "white"), (.044, .207, "white"),
                  (.012, .210, "white"), (.012, .222, "dark"), (.010, .228, "dark"), (.001, .228, "dark")], 18, "Gloss", top=False)
    spout = tube([(.062, 0, .135), (.090, 0, .165), (.102, 0, .187)], [.022, .016, .012], "Gloss", C["teal"], 8)
    handle = tube([(-.050, 0, .190), (-.100, 0, .196), (-.122, 0, .160), (-.116, 0, .090), (-.074, 0, .060)], [.010, .012, .012, .012, .010], "Paint", C["dark"], 8)
    return joined(body, spout, handle)


def fruit_crate():
    """Heavy: two layers of oranges, to be taken by its upper edge."""
    m = joined(crate(.50, .36, .235))
    fruits = [fruit("orange").moved((x * .098, y * .098, .135 + .012 * ((x + y) % 2))) for x in (-2, -1, 0, 1, 2) for y in (-1, 0, 1)]
    return joined(m, *fruits)


def fish_crate():
    """Fish on ice, in a box that takes both arms."""
    w, d, h, wall = .44, .29, .16, .014
    blue = tuple(colour("#5f8fb4"))
    parts = [box((w, d, wall), (0, 0, 0), blue, .004)]
    parts += [box((w, wall, h), (0, s * (d - wall) / 2, 0), blue, .005) for s in (1, -1)] + [box((wall, d, h), (s * (w - wall) / 2, 0, 0), blue, .005) for s in (1, -1)]
    parts.append(box((w - .02, d - .02, h - .045), (0, 0, .005), "ice", .01))
    parts += [fish(.26, main, belly, 6).moved((x, y, h - .035), turn) for x, y, turn, main, belly in ((-.05, -.06, 8, "fish", "white"), (.04, .01, -6, "fish", "white"), (-.03, .07, 12, "salmon", "white"))]
    return joined(*parts)


def build():
    """{node name: mesh} of the whole room; names ending in Glass are see-through."""
    room = {}
    room["Floor"] = floor()
    walls, ceiling = shell()
    front, panes = street_wall()
    room["Walls"], room["Ceiling"], room["StreetWall"], room["WindowGlass"], room["Street"] = walls, ceiling, front, panes, street()
    tall = (.14, .56, .96, 1.34)
    room["WallShelf1"] = shelf(2.6, tall, .40, top=1.72).moved((-5.78, 2.55, 0), 90)
    room["WallShelf2"] = shelf(2.6, tall, .40, top=1.72).moved((-5.78, -.10, 0), 90)
    room["Aisle1"] = shelf(3.0, (.14, .50, .84, 1.16), .38, top=1.48, double=True).moved((-2.6, 1.05, 0), 90)
    room["Aisle2"] = shelf(3.0, (.14, .50, .84, 1.16), .38, top=1.48, double=True).moved((-.05, 1.05, 0), 90)
    room["Bread"] = bread_rack().moved((-3.55, 4.22, 0))
    counter, glass = fish_counter()
    room["FishCounter"], room["FishGlass"] = counter.moved((2.35, 3.05, 0)), glass.moved((2.35, 3.05, 0))
    room["FishAwning"] = joined(awning(4.6).moved((2.35, 4.47, 2.72)), sign("fish", .36).moved((2.35, 4.47, 1.98)), words("fish", 1.04, .26).moved((3.42, 4.45, 1.98)))
    tiles = []
    for i in range(16):                       # tiled wall behind the fish
        for j in range(4):
            tiles.append(box((.272, .012, .232), (2.35 - 2.1 + i * .28, 4.488, 1.02 + j * .24), ("white", "ice", "white", "mint")[(i * 3 + j * 5) % 4], 0, "Gloss", skip="rlebt"))
    room["FishTiles"] = joined(*tiles)
    cold, cold_glass = fridge()
    room["Fridge"], room["FridgeGlass"] = cold.moved((5.62, .55, 0), -90), cold_glass.moved((5.62, .55, 0), -90)
    room["Produce"] = produce().moved((-.85, -3.95, 0), 180)
    room["Checkout"] = checkout().moved((3.35, -2.05, 0))
    room["Plants"] = joined(plant(1.25, 14).moved((5.45, -3.95, 0)), plant(1.0, 12, "white", .75).moved((-5.5, -3.95, 0)), plant(.9, 11, "sun", .7).moved((-.35, 4.10, 0)),
                            plant(.42, 8, "white").moved((1.9, -4.33, .75)), plant(.42, 8, "coral").moved((4.6, -4.33, .75)))
    lamps = [pendant(.50, c).moved((x, y, HIGH)) for x, y, c in ((2.7, -2.0, "coral"), (4.0, -2.0, "coral"), (1.2, 2.5, "teal"), (2.35, 2.5, "teal"), (3.5, 2.5, "teal"), (-.85, -3.3, "sun"))]
    panels = []
    for x in (-4.2, -1.3, 1.6):
        for y in (-1.4, 1.6):
            frame = box((1.3, .34, .05), (x, y, HIGH - .05), "white", 0, skip="t")
            frame.P[:, :2] += (frame.P[:, :2] - (x, y)) / np.abs(frame.P[:, :2] - (x, y)) * .035 * (frame.P[:, 2:] > HIGH - .01)      # from above nobody sees its sides
            panels += [frame, box((1.22, .26, .01), (x, y, HIGH - .056), "white", 0, "Glow", skip="trfle")]
    room["Lamps"] = joined(*lamps, *panels)
    hung = []
    for kind, x, y, turn, z in (("fruit", -1.80, -3.0, -120, 2.35), ("till", 3.35, -1.35, -50, 2.45),      # to be read from the door
                                 ("milk", 5.94, .55, -90, 2.45), ("bread", -3.55, 4.46, 0, 2.25)):
        s = joined(sign(kind, .27), words(kind, .66, .165).moved((0, -.020, -.365))) if kind != "milk" else sign(kind, .27)
        hung.append(s.moved((x, y, z), turn))
        if abs(y) < 4 and abs(x) < 5:
            hung += [s.moved((x, y, z), turn + 180), tube([(x, y, z + .26), (x, y, HIGH)], [.006, .006], "Paint", C["ink"], 5)]
    for x, y, turn, a, b, text in ((-5.985, -2.75, 90, "sun", "coral", "offer"), (5.985, 2.55, -90, "teal", "sun", "baked"), (5.985, -1.75, -90, "coral", "mint", "bag")):
        p = joined(box((.62, .02, .86), (0, 0, 0), "white", .006), card([(-.27, .04), (.27, .04), (.27, .82), (-.27, .82)], b).moved((0, -.0115, 0)), disc(.17, a, 18, (0, -.0135, .52)),
                   words(text, .50, .125).moved((0, -.020, .20)))
        hung.append(p.moved((x, y, 1.35), turn))
    room["Signs"] = joined(*hung)
    on_top = []
    for y, what in ((2.75, "crate"), (.75, "crate"), (-.15, "basket")):  # nothing with leaves: they would grow out of heads
        m = {"crate": lambda: joined(crate(.50, .34, .18), *[ball((dx, dy, .16), (.085, .075, .06), "Paint", C["sand"], 7, 3) for dx in (-.13, .13) for dy in (-.06, .06)]),
             "basket": lambda: basket()}[what]()
        on_top.append(m.moved((-5.78, y, 1.755), 90))
    room["OnShelves"] = joined(*on_top)
    room["Promo"] = promo().moved((1.35, -.10, 0))
    stack = [basket().without(set()).moved((-4.72, -4.0, .02 + .055 * i), 90) for i in range(3)]
    room["Baskets"] = joined(*stack)
    big = []
    for kind, y in (("fruit", 2.55), ("milk", -.10)):
        big.append(joined(sign(kind, .30), words({"fruit": "pantry", "milk": "drinks"}[kind], .72, .18).moved((0, -.020, -.40))).moved((-5.985, y, 2.55), 90))
    big.append(words("bye", .80, .20).moved((DOOR[0], -4.46, DOOR[2] + .26), 180))
    above = (("fruit", -1.72, -2.90), ("till", 3.48, -1.38), ("milk", 5.55, .55), ("bread", -3.55, 4.15), ("fish", .75, 4.0))
    room["Signs"] = joined(room["Signs"], *big, *[on_map(*place) for place in above])
    mat = box((1.3, .80, .012), (DOOR[0], -3.95, 0), "dark", .004)
    room["Mat"] = joined(mat, box((1.14, .64, .003), (DOOR[0], -3.95, .012), "teal", 0))
    return room


PROPS = {"box": cardboard, "milk_box": milk_box, "spill": spill, "mop": mop, "bucket": bucket, "wet_sign": wet_sign, "chair": chair, "basket": basket, "jam": jam, "oranges": oranges, "kettle": kettle, "fish_crate": fish_crate, "fruit_crate": fruit_crate}


def make_props(names):
    for name in names:
        m = PROPS[name]()
        if "bpy" in sys.modules:
            from kit import darkened
            darkened([m], rays=32, reach=.25, strength=.7, ground=name != "spill")
        g = Glb()
        g.node(name.title().replace("_", ""), mesh=g.mesh(name, m, PALETTE))
        g.save(place_of("Shop", name))
        print(f"{name}: {len(m.triangles()[0])} triangles, {os.path.getsize(place_of('Shop', name)) // 1024} KB")


def main(fine=None):
    start = time.time()
    palette = dict(PALETTE, Floor=dict(rgb=(1, 1, 1), roughness=.55))
    room = build()
    text = spoken(room)
    flat = [m for k, m in room.items() if not k.endswith("Glass") and k not in ("Street", "Ceiling", "Lamps", "Signs")]
    if "bpy" in sys.modules:
        from kit import darkened
        darkened(flat, rays=28, reach=.8, strength=.72, tint=(.60, .50, .48), ground=False, most=.46)
    g = Glb()
    total = 0
    for name, m in room.items():
        extras = {"extras": {"castShadow": False}} if name in ("Walls", "Ceiling", "StreetWall", "WindowGlass", "Street", "Floor", "FishGlass", "FridgeGlass", "Lamps", "Signs") else {}
        g.node(name, mesh=g.mesh(name, m, palette), **extras)
        total += len(m.triangles()[0])
        if "-v" in sys.argv:
            print(name, len(m.triangles()[0]))
    path = fine or place_of("Shop", "shop")
    g.save(path)
    print(f"shop: {total} triangles, {os.path.getsize(path) // 1024} KB, {len(g.materials)} materials, {len(room)} nodes, {time.time() - start:.1f} s", flush=True)
    if fine:
        return
    g = Glb()
    g.node("Words", mesh=g.mesh("Words", text, palette), extras={"castShadow": False})
    g.save(place_of("Shop", "words"))
    leaf, pane = door_leaf()
    make_props(PROPS)
    # the door: its clips Open and Close turn the leaf about its hinge
    g = Glb()
    top = g.node("Door")
    hinge = g.node("Leaf", top, mesh=g.mesh("Leaf", leaf, PALETTE))
    g.node("LeafGlass", hinge, mesh=g.mesh("LeafGlass", pane, PALETTE))
    t = np.linspace(0, 1, 16)
    angle = np.radians(95) * smooth(0, 1, t)
    g.json["animations"] = []
    times = g.accessor(t * .9, "SCALAR", 5126, limits=True)
    for name, a in (("Open", angle), ("Close", angle[::-1])):
        q = np.stack([0 * a, np.sin(a / 2), 0 * a, np.cos(a / 2)], 1)
        g.json["animations"].append({"name": name, "samplers": [{"input": times, "output": g.accessor(q, "VEC4", 5126), "interpolation": "LINEAR"}],
                                     "channels": [{"sampler": 0, "target": {"node": hinge, "path": "rotation"}}]})
    g.save(place_of("Shop", "door"))
    print(f"door: {len(leaf.triangles()[0]) + len(pane.triangles()[0])} triangles, {os.path.getsize(place_of('Shop', 'door')) // 1024} KB")


if __name__ == "__main__":
    wanted = sys.argv[sys.argv.index("--") + 1:] if "--" in sys.argv else []
    if FINE:
        main(wanted[-1])
    elif wanted:
        make_props(wanted)
    else:
        main()
