"""Food as it is shown on half a screen, in the places of `shop.py`'s plain one: `blender -b -P shop.py -- --fine Shop.glb`."""
import math

import numpy as np

from kit import Mesh, ball, both, colour, curve, joined, loft, smooth, tube

chance = np.random.default_rng(3)
STALK, GREEN, DARK, YOLK = (tuple(colour(text)) for text in ("#7b5236", "#5fa662", "#3f8756", "#f5bd4f"))


def tinted(mesh, tint):
    """`tint` is a factor, or a colour that the paint becomes, for each point."""
    mesh.C = mesh.C * tint
    return mesh


def toward(paint, other, share):
    """The tint with which `paint` becomes `other`, as far as `share` says for each point."""
    return 1 + np.asarray(share)[:, None] * (np.array(other) / np.maximum(paint, 0.02) - 1)


def dimpled(mesh, r, depth):
    """Sunk where it hung from its tree."""
    off = np.hypot(mesh.P[:, 0], mesh.P[:, 1])
    mesh.P[:, 2] -= np.where(mesh.P[:, 2] > r * 0.9, depth * np.exp(-((off / (0.33 * r)) ** 2)), 0)
    return mesh


def star(reach, wide, leaves, paint, z):
    """Small leaves around a stalk."""
    P, F = [(0, 0, z)], []
    for i in range(leaves):
        a = (i + chance.uniform(-0.15, 0.15)) * 2 * math.pi / leaves
        along, across = np.array([math.cos(a), math.sin(a), 0]), np.array([-math.sin(a), math.cos(a), 0])
        n = len(P)
        P += [along * reach * 0.45 + across * wide + (0, 0, z - 0.001), along * reach + (0, 0, z - 0.006), along * reach * 0.45 - across * wide + (0, 0, z - 0.001)]
        F.append((0, n + 2, n + 1, n))
    return both(Mesh(P, F, "Paint", paint))


def apple(paint):
    r = 0.05
    m = ball((0, 0, r * 0.92), (r, r, r * 0.94), "Gloss", paint, 28, 16)
    m.P[:, :2] *= (0.9 + 0.13 * smooth(0, r * 1.3, m.P[:, 2]))[:, None]
    angle = np.arctan2(m.P[:, 1], m.P[:, 0])
    streaks = 0.5 + 0.3 * np.cos(angle * 9 + 2 * np.cos(angle * 2)) + 0.2 * np.cos(angle * 14)
    near = smooth(0.028, 0.0, np.hypot(m.P[:, 0], m.P[:, 1])) * (m.P[:, 2] > r)
    tinted(m, toward(paint, YOLK, np.clip(near * 0.8 + 0.16 * streaks, 0, 1)))
    dimpled(m, r, r * 0.42)
    return joined(m, tube([(0, 0, r * 1.42), (0.002, 0, r * 1.75), (0.006, 0, r * 2.02)], [0.0018, 0.0016, 0.0024], "Paint", STALK, 6))


def orange(paint):
    r = 0.05
    m = ball((0, 0, r * 0.95), (r, r, r * 0.96), "Gloss", paint, 40, 24)
    pores = chance.uniform(0.9, 1.04, (len(m.P), 1))
    m.P = (m.P - (0, 0, r * 0.95)) * (1 - 0.06 * (1.04 - pores)) + (0, 0, r * 0.95)
    dimpled(tinted(m, pores), r, r * 0.10)
    return joined(m, star(0.0075, 0.003, 5, DARK, r * 1.84))


def lemon(paint):
    x = curve((-1, -1.0), (-0.86, -0.66), (0, 0), (0.86, 0.66), (1, 1.0))
    m = ball((0, 0, 0), 1, "Gloss", paint, 26, 22)
    m.P = m.P[:, [2, 0, 1]]  # its ends lie along x
    m.P = np.stack([x(m.P[:, 0]) * 0.062, m.P[:, 1] * 0.038, m.P[:, 2] * 0.038 + 0.042], 1)
    ends = smooth(0.045, 0.062, np.abs(m.P[:, 0]))
    return tinted(m, toward(paint, colour("#c9b840"), ends * 0.6) * chance.uniform(0.93, 1.03, (len(m.P), 1)))


def tomato(paint):
    r = 0.05
    m = ball((0, 0, 0.037), (r, r, 0.039), "Gloss", paint, 30, 16)
    angle = np.arctan2(m.P[:, 1], m.P[:, 0])
    m.P[:, :2] *= (1 + 0.025 * np.cos(5 * angle))[:, None]
    dimpled(m, 0.04, 0.008)
    return joined(m, star(0.027, 0.0055, 6, DARK, 0.0785), tube([(0, 0, 0.066), (0.002, 0.001, 0.084)], [0.002, 0.0024], "Paint", GREEN, 6))


def banana(paint):
    t = np.linspace(-1, 1, 26)
    thick = curve((-1, 0.004), (-0.86, 0.007), (-0.55, 0.016), (0, 0.0185), (0.6, 0.016), (0.84, 0.006), (1, 0.0052))
    bunch = []
    for k in range(3):
        path = np.stack([t * 0.088, 0.024 * k + 0.030 * t**2, 0.021 + 0.004 * k + 0.035 * t**2], 1)
        m = tube(path, [thick(u) for u in t], "Paint", paint, 15)
        ends = smooth(0.066, 0.086, np.abs(m.P[:, 0]))
        freckles = (chance.uniform(0, 1, len(m.P)) > 0.975) * 0.5
        bunch.append(tinted(m, toward(paint, STALK, np.maximum(ends, freckles))))
    return joined(*bunch)


def carrot(paint):
    t = np.linspace(0, 1, 34)
    thick = curve((0, 0.002), (0.2, 0.009), (0.7, 0.0185), (0.93, 0.019), (1, 0.012))
    rings = 1 - 0.05 * (chance.uniform(0, 1, len(t)) > 0.6)
    m = tube(np.stack([t * 0.165 - 0.08, 0 * t, 0.020 - 0.001 * t], 1), thick(t) * rings, "Paint", paint, 14)
    tinted(m, np.append(np.repeat(np.where(rings < 1, 0.82, 1), 14), [1, 1])[:, None])
    leaves = [
        tube([(0.083, 0, 0.019), (0.105, 0.5 * y, 0.024 + z), (0.132, y, 0.028 + 2 * z)], [0.0028, 0.0024, 0.004], "Paint", (GREEN, DARK)[i % 2], 6)
        for i, (y, z) in enumerate(((0, 0.004), (0.014, 0), (-0.013, 0.002), (0.007, 0.008), (-0.006, -0.002)))
    ]
    return joined(m, *leaves)


def aubergine(paint):
    t = np.linspace(0, 1, 28)
    thick = curve((0, 0.002), (0.05, 0.022), (0.25, 0.042), (0.5, 0.041), (0.8, 0.027), (1, 0.019))
    m = tube(np.stack([t * 0.165 - 0.092, 0 * t, 0.037 - 0.009 * t], 1), thick(t), "Gloss", paint, 24)
    cap = tube([(0.052, 0, 0.0295), (0.070, 0, 0.028), (0.083, 0, 0.028), (0.108, 0, 0.034)], [0.0272, 0.0225, 0.009, 0.006], "Paint", GREEN, 20)
    angle = np.arctan2(cap.P[:, 2] - 0.029, cap.P[:, 1])
    cap.P[:, 0] -= np.where(cap.P[:, 0] < 0.053, 0.012 * (1 + np.cos(5 * angle)), 0)
    return joined(m, cap)


def head(paint, frill):
    """Of lettuce or cabbage: leaves around each other, the outer ones open."""
    e, phi = np.meshgrid(np.linspace(0, 1, 11), np.linspace(0, 2 * math.pi, 61)[:-1])
    F = [(i * 11 + j, (i + 1) % 60 * 11 + j, (i + 1) % 60 * 11 + j + 1, i * 11 + j + 1) for i in range(60) for j in range(10)]
    leaves = []
    for leans, size, wide, open_, count in ((8, 0.058, 80, 0, 1), (24, 0.060, 70, 0.001, 3), (62, 0.066, 56, 0.006, 4), (88, 0.073, 50, 0.014, 5)):
        for k in range(count):
            lean, turn = math.radians(leans + chance.uniform(-6, 6)), (k + chance.uniform(-0.2, 0.2)) * 2 * math.pi / count + leans
            far = math.radians(wide) * e
            r = size + 0.0015 * k + open_ * e**3 + frill * e**2 * (1 + np.sin(8 * phi + k))
            x, y, z = r * np.sin(far) * np.cos(phi), r * np.sin(far) * np.sin(phi), r * np.cos(far)  # the leaf's tip is at phi 0
            x, z = x * math.cos(lean) - z * math.sin(lean), x * math.sin(lean) + z * math.cos(lean)
            P = np.stack([x * math.cos(turn) - y * math.sin(turn), x * math.sin(turn) + y * math.cos(turn), 0.052 + 0.82 * z], 2)
            along, across = e * np.cos(phi), np.abs(e * np.sin(phi))
            veins = np.exp(-((across / (0.05 - 0.03 * along)) ** 2)) + 0.55 * np.exp(-((np.sin((along - 0.8 * across) * 8) / 0.2) ** 2))
            leaf = Mesh(P.reshape(-1, 3), F, "Paint", paint)
            shade = 0.78 + (0.24 + 60 * frill) * e + chance.uniform(-0.05, 0.05)
            leaves.append(both(tinted(leaf, toward(paint, colour("#e4efc0"), veins.clip(0, 1).ravel() * 0.5) * shade.reshape(-1, 1))))
    return joined(*leaves)


def fruit(kind, paint):
    """Like that of `shop.py`, of which `kind` names the paint or the fruit."""
    make = dict(red=apple, green=apple, orange=orange, sun=lemon, tomato=tomato, banana=banana, carrot=carrot, aubergine=aubergine)
    return make[kind](paint) if kind in make else head(paint, 0.0042 if kind == "lettuce" else 0.001)


def bread(kind, paint):
    """From the lowest board up: a loaf, a round one, a baguette. Where they were cut before baking, they are pale."""
    if kind < 2:
        size = np.array(((0.15, 0.10, 0.065), (0.095, 0.095, 0.058))[kind])
        m = ball((0, 0, 0), 1, "Paint", paint, 90, 50)
        m.P = np.sign(m.P) * np.abs(m.P) ** 0.88 * size
        m.P[:, 2] = np.maximum(m.P[:, 2], -0.55 * size[2]) + 0.55 * size[2]
    else:
        t = np.linspace(-1, 1, 120)
        thick = curve((-1, 0.004), (-0.93, 0.020), (-0.6, 0.033), (0, 0.036), (0.6, 0.033), (0.93, 0.020), (1, 0.004))
        m = tube(np.stack([t * 0.02, t * 0.20, 0.030 + 0 * t], 1), thick(t), "Paint", paint, 32)
    x, y, z = m.P.T
    if kind == 1:
        cut = np.exp(-((np.minimum(np.abs(x + 0.1 * y), np.abs(y - 0.1 * x)) / 0.006) ** 2)) * smooth(0.068, 0.055, np.hypot(x, y))
    else:
        along, across, apart = (x + 0.55 * y, y, 0.062) if kind == 0 else (y + 1.6 * x, x, 0.066)
        cut = np.exp(-((np.sin(along / apart * math.pi) / 0.30) ** 2)) * smooth(*((0.075, 0.05) if kind == 0 else (0.028, 0.016)), np.abs(across))
        cut *= smooth(0.135, 0.115, np.abs(x)) if kind == 0 else smooth(0.185, 0.165, np.abs(y))
    top = smooth(0.3, 0.7, z / z.max())
    cut *= top
    m.P[:, 2] -= 0.005 * cut
    flour = 0.22 * top * (chance.uniform(0, 1, len(m.P)) > 0.5) * (1 - cut)
    crust = toward(paint, np.array(paint) * 0.62, top * (1 - cut) * 0.8)
    return tinted(m, crust * toward(paint, colour("#f3dcb2"), np.maximum(cut * 0.85, flour * (kind == 1))))


def jam(paint, cloth):
    """A jar with a cover of checked cloth, and a label to the front (-y)."""
    r, h = 0.046, 0.118
    turn = np.arange(48) * 2 * math.pi / 48

    def ring(k, z, wave=0.0):
        R = r * k * (1 + wave * np.cos(turn * 9))
        return np.stack([np.cos(turn) * R, np.sin(turn) * R, 0 * turn + h * z], 1)

    glass = loft([ring(k, z) for k, z in ((0.80, 0), (0.94, 0.02), (1, 0.07), (1, 0.40), (1, 0.66), (0.95, 0.74), (0.84, 0.80), (0.82, 0.86))], "Gloss", paint)
    tinted(glass, toward(paint, (1, 1, 1), 0.22 * smooth(0.60, 0.72, glass.P[:, 2] / h)))
    top = [(k, 1.0 - 0.03 * k**6, 0) for k in np.linspace(0.02, 0.9, 12)]
    cover = loft([ring(*each) for each in [*top, (0.96, 0.93, 0), (0.94, 0.88, 0), (1.02, 0.83, 0.03), (1.10, 0.78, 0.05), (1.15, 0.74, 0.06)]][::-1], "Paint", (1, 1, 1), cap=(False, True))
    x, y, _ = cover.P.T
    checks = sum(smooth(-0.3, 0.3, np.sin(way * math.pi / 0.0095)) for way in (x, y)) / 2
    tinted(cover, toward((1, 1, 1), cloth, checks))
    string = tube(np.append(ring(0.96, 0.88), ring(0.96, 0.88)[:1], 0), [0.0016] * 49, "Paint", YOLK, 6)
    return joined(glass, both(cover), string, patch(r * 1.006, h * 0.16, h * 0.56, 0.72, (0.98, 0.96, 0.90)), patch(r * 1.014, h * 0.26, h * 0.46, 0.26, paint))


def patch(r, low, high, wide, paint):
    """An oval label on a jar, as far round as `wide` says."""
    turn = np.arange(96) * 2 * math.pi / 96
    a, z = wide * np.sign(np.cos(turn)) * np.abs(np.cos(turn)) ** 0.6, np.sign(np.sin(turn)) * np.abs(np.sin(turn)) ** 0.6
    rows = [np.stack([np.sin(a * k) * r, -np.cos(a * k) * r, (low + high) / 2 + z * k * (high - low) / 2], 1) for k in (1, 0.75, 0.5, 0.25, 0.01)]
    return both(loft(rows, "Paint", paint, cap=(False, True)))


def milk(w, h, paint):
    """A carton with a drop on its front (-y)."""
    way = np.arange(64) / 16 % 4  # round a square, whose corners are a little round
    x, y = (np.clip(np.abs((way + by) % 4 - 2) * 2 - 2, -1, 1) for by in (0, 3))
    x, y = (each / (x**20 + y**20) ** 0.05 for each in (x, y))

    def ring(z, half=w / 2, deep=w / 2):
        return np.stack([x * half, y * deep, h * (z + 0 * x)], 1)

    white, half = (0.98, 0.98, 0.97), w / 2
    body = loft([ring(z) for z in (0, 0.25, 0.5, 0.74)], "Paint", white)
    wave = loft([ring(0.01, half * 1.01, half * 1.01), ring(0.24 + 0.035 * np.sin(way * math.pi), half * 1.01, half * 1.01)], "Paint", paint)
    roof = loft([ring(0.74), ring(0.82, half, half * 0.55), ring(0.91, half, half * 0.08), ring(1, half, half * 0.06)], "Paint", paint, cap=(False, True))
    lid = tube([(0, -half * 0.52, h * 0.81), (0, -half * 0.78, h * 0.875)], [0.013, 0.012], "Paint", white, 24)
    low = np.linspace(-0.25 * math.pi, 1.25 * math.pi, 24)
    round_, tip = np.stack([np.cos(low), 0 * low, -np.sin(low)], 1), [(0, 0, 1.9)]
    drop = np.append(round_, tip, 0) * w * 0.17 + (0, -half * 1.02, h * 0.46)
    return joined(body, wave, roof, lid, both(Mesh(drop, [tuple(range(len(drop)))], "Paint", paint)))


def fillet(paint):
    """Of salmon: thick along the back, thin along the belly, with white lines between the muscles."""
    nx, ny = 36, 110
    u, v = np.meshgrid(np.linspace(-1, 1, nx), np.linspace(-1, 1, ny))
    wide = 0.056 * (1 - np.abs(v) ** 9) ** 0.25 * (1 - 0.12 * v)
    high = 0.034 * (1 - np.abs(u) ** 5) ** 0.5 * (1 - np.abs(v) ** 14) ** 0.5 * (0.84 - 0.20 * u)
    P = np.stack([u * wide, v * 0.108, high + 0.003], 2).reshape(-1, 3)
    F = [(j * nx + i, j * nx + i + 1, (j + 1) * nx + i + 1, (j + 1) * nx + i) for j in range(ny - 1) for i in range(nx - 1)]
    m = Mesh(P, F, "Gloss", paint)
    bend = v * 8.2 + 2.6 * np.abs(u + 0.15) ** 1.4 + 0.15 * np.sin(u * 5)
    line = np.exp(-((np.sin(bend * math.pi / 1.35) / 0.20) ** 2)) * (0.75 - 0.25 * np.abs(u))
    spine = np.exp(-(((u + 0.15) / 0.045) ** 2)) * 0.55
    skin = smooth(0.012, 0.004, high)
    white = toward(paint, colour("#ffe0cd"), np.maximum(line, spine).ravel())
    tinted(m, white * toward(np.ones(3), colour("#b9b4b4"), skin.ravel()))
    return m


def prawn(paint):
    t = np.linspace(0.3, 4.2, 46)
    u = (t - 0.3) / 3.9
    thick = curve((0, 0.008), (0.12, 0.017), (0.4, 0.0185), (0.75, 0.012), (1, 0.0055))
    joint = np.abs(np.sin(u * math.pi * 7))
    m = tube(np.stack([np.cos(t) * 0.036, np.sin(t) * 0.036, 0 * t + 0.016], 1), thick(u) * (0.93 + 0.07 * joint**0.5), "Gloss", paint, 16)
    band = np.append(np.repeat(smooth(0.55, 0.1, joint), 16), [0, 0])
    tinted(m, toward(paint, colour("#e8795c"), band * 0.75))
    end, ahead = np.array([math.cos(4.2) * 0.036, math.sin(4.2) * 0.036, 0.014]), np.array([-math.sin(4.2), math.cos(4.2), 0])
    side = np.array([ahead[1], -ahead[0], 0])
    fan = []
    for a in (-0.75, -0.35, 0, 0.35, 0.75):
        to = ahead * math.cos(a) + side * math.sin(a)
        across = np.array([to[1], -to[0], 0]) * 0.0035
        fan.append(both(Mesh([end, end + to * 0.013 + across, end + to * 0.020, end + to * 0.013 - across], [(0, 1, 2, 3)], "Gloss", tuple(colour("#e8795c")))))
    feelers = [
        tube([(0.034, 0.010, 0.018), (0.040 + 0.01 * k, -0.012, 0.022), (0.030 + 0.03 * k, -0.036, 0.014)], [0.0008] * 3, "Gloss", tuple(colour("#e8795c")), 4)
        for k in (0, 1)
    ]
    return joined(m, *fan, *feelers)


def fish(length, main, belly):
    """As `shop.py` has it: along x, its back at -y, lying on its side."""
    t = np.linspace(0, 0.9, 44)
    wide = curve((0, 0.012), (0.06, 0.070), (0.2, 0.128), (0.42, 0.145), (0.65, 0.100), (0.82, 0.046), (0.9, 0.036))
    a = np.arange(28) * 2 * math.pi / 28
    rings = [np.stack([0 * a + x, np.cos(a) * k * 0.95, np.sin(a) * k * 0.45], 1) for x, k in zip(t, wide(t))]
    m = loft(rings, "Gloss", main, cap=(True, True))
    x, y = m.P[:, 0], m.P[:, 1]
    scales = 1 - 0.14 * (np.sin(x * 150) * np.sin(y * 150) > 0.2) * smooth(0.2, 0.3, x)
    gill = 0.5 * np.exp(-(((x - 0.20 + 2.2 * y**2) / 0.018) ** 2)) * smooth(0.13, 0.09, np.abs(y))
    stripe = np.exp(-(((y + 0.012) / 0.005) ** 2)) * smooth(0.2, 0.26, x)
    tint = toward(main, belly, smooth(-0.035, 0.075, y)) * (scales * (1 - 0.5 * gill - 0.25 * stripe))[:, None]
    tinted(m, tint * (1 - 0.35 * smooth(-0.06, -0.13, y))[:, None])
    dark = np.array(main) * 0.72

    def fin(points, rays):
        """From the first edge to the second one, with rays."""
        (a0, a1), (b0, b1) = np.array(points, float)
        s = np.linspace(0, 1, rays * 4 + 1)[:, None]
        near, far = a0 + (a1 - a0) * s, b0 + (b1 - b0) * s
        far = far + (far - near) * 0.10 * np.cos(s * rays * 2 * math.pi)
        n = len(s)
        f = Mesh(np.vstack([near, far]), [(i, i + 1, n + i + 1, n + i) for i in range(n - 1)], "Gloss", tuple(dark))
        return both(tinted(f, np.tile(0.86 + 0.2 * np.cos(s * rays * 2 * math.pi), (2, 1))))

    fins = [
        fin([((0.87, -0.030, 0), (0.87, 0.030, 0)), ((1.05, -0.125, 0.004), (1.05, 0.125, 0.004))], 9),
        fin([((0.30, -0.125, 0), (0.66, -0.088, 0)), ((0.36, -0.185, 0.004), (0.70, -0.125, 0.004))], 11),
        fin([((0.56, 0.105, 0), (0.74, 0.062, 0)), ((0.60, 0.150, 0.004), (0.77, 0.095, 0.004))], 6),
        fin([((0.235, 0.015, 0.060), (0.235, 0.050, 0.056)), ((0.36, 0.020, 0.066), (0.34, 0.085, 0.056))], 6),
    ]
    eye = [ball((0.080, -0.012, 0.030), (0.018, 0.018, 0.010), "Gloss", (0.9, 0.88, 0.75), 16, 8), ball((0.080, -0.012, 0.036), (0.011, 0.011, 0.007), "Gloss", (0.01, 0.01, 0.015), 14, 6)]
    m = joined(m, *fins, *eye)
    m.P *= length
    return m


def parsley():
    """A bunch, 9 cm wide."""
    leaves = []
    for _ in range(90):
        out, around = 0.042 * math.sqrt(chance.uniform(0.02, 1)), chance.uniform(0, 2 * math.pi)
        size, turn = chance.uniform(0.009, 0.014), chance.uniform(0, 2 * math.pi)
        rim = np.linspace(0, 2 * math.pi, 16)[:-1]
        r = size * (0.72 + 0.28 * np.cos(rim * 5))
        leaf = np.stack([np.cos(rim) * r, np.sin(rim) * r, 0.0035 * np.cos(rim * 5 + 1)], 1)
        lean = chance.uniform(-0.7, 0.7, 2)
        leaf[:, 2] += leaf[:, :2] @ lean
        m = Mesh(np.vstack([[0, 0, -0.003], leaf]), [(0, i, i % 15 + 1) for i in range(1, 16)], "Paint", (GREEN, DARK)[chance.integers(2)])
        leaves.append(both(m.moved((math.cos(around) * out, math.sin(around) * out, 0.036 - 0.55 * out + chance.uniform(-0.006, 0.004)), math.degrees(turn))))
    return joined(*leaves)


def ice(width, depth, height):
    """What lies on the bed of a counter: small broken pieces."""
    P, F = [], []
    for _ in range(int(width * depth * 6500)):
        x, y = chance.uniform(-width / 2, width / 2), chance.uniform(-depth / 2, depth / 2)
        size, n = chance.uniform(0.005, 0.013), len(P)
        corners = chance.normal(0, 1, (6, 3)) * 0.25 + [(1, 0, 0), (-1, 0, 0), (0, 1, 0), (0, -1, 0), (0, 0, 0.55), (0, 0, -0.55)]
        P += list(corners * size + (x, y, height(y) + 0.001))
        F += [tuple(n + i for i in f) for f in ((0, 2, 4), (2, 1, 4), (1, 3, 4), (3, 0, 4), (2, 0, 5), (1, 2, 5), (3, 1, 5), (0, 3, 5))]
    m = Mesh(P, F, "Gloss", (0.94, 0.98, 1.0))
    return tinted(m, np.repeat(chance.uniform(0.90, 1.0, (len(P) // 6, 1)), 6, 0))
