"""Paints the textures of the people in crowd.py: `blender -b -P paint.py` (`-- Omar Nia`: only theirs). actor.py leaves in bake_*.npz which
spot of a body each pixel lies on, so everything here is painted onto bodies, not onto flat pictures."""
import math
import os
import sys
import tempfile

import numpy as np

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path.insert(0, HERE)
from crowd import PEOPLE, name_of  # noqa: E402
from face import off_body  # noqa: E402
from files import PLACES  # noqa: E402
from kit import colour, smooth  # noqa: E402
from people import ALONG, BACK, FORE, SHOULDER  # noqa: E402

OUT = os.path.join(HERE, "..", "product", "content", "Actors", "Textures")
CACHE = tempfile.gettempdir()


def keep(sex, bake):
    np.savez_compressed(os.path.join(CACHE, f"bake_{sex}.npz"), **{f"{t}_{k}": v.astype("f2") if v.dtype == np.float32 else v for t, b in bake.items() for k, v in b.items()})


def kept(sex):
    f = np.load(os.path.join(CACHE, f"bake_{sex}.npz"))
    return {t: {k: f[f"{t}_{k}"].astype(float) for k in ("place", "part", "mask")} for t in ("face", "body", "outfit")}


def part_numbers():
    return {n: i + 1 for i, n in enumerate(PLACES)}


def noise(shape, cell, seed):
    """Soft blotches from -1 to 1."""
    h, w = shape
    g = np.random.default_rng(seed).uniform(-1, 1, (h // cell + 3, w // cell + 3))
    y, x = np.mgrid[0:h, 0:w] / cell
    i, j = y.astype(int), x.astype(int)
    v, u = smooth(0, 1, y - i), smooth(0, 1, x - j)
    return (g[i, j] * (1 - u) + g[i, j + 1] * u) * (1 - v) + (g[i + 1, j] * (1 - u) + g[i + 1, j + 1] * u) * v


def stroke(x, z, points, wide, fade=True):
    """1 on a soft line through the points; it starts and ends thin."""
    best = np.zeros_like(x)
    t = np.linspace(0, 1, 14)
    k = np.linspace(0, 1, len(points))
    px, pz = (np.interp(t, k, [p[i] for p in points]) for i in (0, 1))
    for a in range(len(t) - 1):
        dx, dz = px[a + 1] - px[a], pz[a + 1] - pz[a]
        s = np.clip(((x - px[a]) * dx + (z - pz[a]) * dz) / (dx * dx + dz * dz + 1e-12), 0, 1)
        d2 = (x - px[a] - s * dx) ** 2 + (z - pz[a] - s * dz) ** 2
        r = wide * (math.sin(math.pi * (t[a] + t[a + 1]) / 2) ** .5 if fade else 1)
        best = np.maximum(best, np.exp(-d2 / max(r, 1e-5) ** 2))
    return best


def spread(img, filled, steps=24):
    """Colours run over the edges of the parts, so that no seam shows when the picture is made smaller."""
    img, filled = img.copy(), filled.copy()
    if filled.any():
        img[~filled] = img[filled].mean(0)
    for _ in range(steps):
        total, count = np.zeros_like(img), np.zeros(filled.shape)
        for dy, dx in ((0, 1), (0, -1), (1, 0), (-1, 0)):
            f = np.roll(filled, (dy, dx), (0, 1))
            total += np.roll(img, (dy, dx), (0, 1)) * f[..., None]
            count += f
        new = ~filled & (count > 0)
        if not new.any():
            break
        img[new] = total[new] / count[new][:, None]
        filled |= new
    return img


def mixed(img, paint, share):
    return img + (np.asarray(paint, float) - img) * np.asarray(share)[..., None]


def face(p, b):
    number = part_numbers()
    part, lips = b["part"].astype(int), smooth(.30, .62, b["mask"])
    Q = off_body(b["place"])
    x, y, z = Q[..., 0], Q[..., 1], Q[..., 2]
    ax, front = np.abs(x), smooth(-.02, -.05, y)
    spot = lambda x0, z0, sx, sz: np.exp(-((ax - x0) / sx) ** 2 - ((z - z0) / sz) ** 2) * front
    skin, hair = colour(p["skin"]), colour(p["hair"])
    img = np.ones(part.shape + (3,)) * skin
    dark = skin.mean() < .25
    img *= 1 + .020 * noise(part.shape, 26, 1)[..., None] + .014 * noise(part.shape, 9, 2)[..., None]
    # a face isn't of one colour: rosy cheeks, nose and chin, a little gold on the forehead
    warm = spot(.062, -.046, .024, .018) + .75 * spot(0, -.046, .014, .012) + .25 * spot(0, -.128, .020, .012)
    img *= 1 - p.get("blush", 1) * warm[..., None] * np.array([.02, .21, .20] if not dark else [-.10, .12, .10])
    img *= 1 - .05 * spot(.0, .070, .06, .03)[..., None] * np.array([0, .1, .6])
    img *= 1 - .16 * (smooth(.030, .012, np.hypot(ax - .047, (z + .030) * 1.7)) * front)[..., None] * np.array([.3, .7, .55])      # under the eyes
    if p.get("shadow"):
        lid = np.exp(-((ax - .049) / .026) ** 2 - ((z - .012) / .0085) ** 2) * front
        img *= 1 - .75 * lid[..., None] * (1 - np.array(p["shadow"]))
    # soft shade that the light of a screen is too even to give: under the nose and the lip, beside the nose, in the fold of the lid
    soft = .42 * spot(0, -.0605, .013, .0045) + .55 * spot(.0078, -.0565, .0034, .0024) + .22 * spot(.0185, -.046, .0045, .010) + .16 * spot(0, -.1085, .016, .005)
    soft += .30 * stroke(ax, z, [(.022, .010), (.034, .0185), (.050, .0205), (.068, .0125)], .0022) * front
    img *= 1 - .55 * soft[..., None] * np.array([.62, 1, 1])
    img *= 1 + .07 * (spot(0, -.030, .006, .018) + .8 * spot(0, -.0455, .006, .005))[..., None]
    age = p.get("age", 0)
    if age:
        line = np.zeros(part.shape)
        for zz, h in ((.058, .9), (.072, 1), (.086, .7)):
            line = np.maximum(line, h * stroke(ax, z, [(0, zz - .001), (.022, zz + .0015), (.048, zz - .003)], .0014))
        for dx, dz in ((.020, .012), (.022, .001), (.019, -.010)):
            line = np.maximum(line, .9 * stroke(ax, z, [(.079, -.006 + dz * .25), (.079 + dx * .55, -.006 + dz * .8), (.079 + dx, -.006 + dz * 1.6)], .0012))
        line = np.maximum(line, 1.0 * stroke(ax, z, [(.021, -.052), (.036, -.066), (.045, -.084), (.044, -.098)], .0019))
        line = np.maximum(line, .8 * stroke(ax, z, [(.024, -.034), (.044, -.041), (.066, -.034)], .0017))
        img *= 1 - .30 * age * (line * front)[..., None] * np.array([.55, 1, 1])
    rng = np.random.default_rng(sum(map(ord, p["skin"])))
    if p.get("freckles"):
        dots = np.zeros(part.shape)
        for _ in range(110):
            fx, fz = rng.normal(0, .038), rng.normal(-.043, .013)
            if abs(fx) < .085 and fz < -.026:
                dots = np.maximum(dots, rng.uniform(.4, 1) * np.exp(-((x - fx) ** 2 + (z - fz) ** 2) / rng.uniform(.0009, .0017) ** 2))
        img *= 1 - .36 * p["freckles"] * (dots * front)[..., None] * np.array([.5, 1, 1.25])
    if p.get("stubble"):
        cheek = np.interp(ax, [0, .03, .05, .085, .10, .115], [-.058, -.062, -.080, -.054, -.024, -.010])
        grown = smooth(cheek + .006, cheek - .014, z) * smooth(.035, .010, y) * smooth(-.172, -.150, z) * smooth(.9, 1.3, np.hypot(ax / .034, (z + .0895) / .0135))
        img = mixed(img, hair * .5 + skin * .25, .45 * p["stubble"] * grown * (1 + .25 * noise(part.shape, 3, 5)))
    if "beard" in p["shapes"]:                        # a soft edge for the beard that lies on it
        cheek = np.interp(ax, [0, .03, .05, .085, .10, .115], [-.060, -.062, -.080, -.058, -.026, -.012])
        grown = smooth(cheek + .006, cheek - .003, z + .0012 * noise(part.shape, 4, 11)) * smooth(.034, .018, y) * smooth(-.172, -.160, z) * smooth(.62, .42, b["mask"])
        img = mixed(img, hair * .82, grown)
    if p.get("cropped"):                              # hair so short that it is only a colour
        from hair import front_line
        a = np.arctan2(x, -(y - .006)) % (2 * math.pi)
        edge = front_line(.074, .056, -.020, -.030, -.106)(a)
        grown = smooth(-.005, .007, z - edge + .0016 * noise(part.shape, 5, 7))
        thin = 1 - .55 * smooth(.100, .135, z)            # less of it on top
        img = mixed(img, hair * .55 + skin * .12, p["cropped"] * grown * thin * (1 + .12 * noise(part.shape, 3, 6)))
    # lips: fuller colour towards the middle
    tint = np.array(p.get("lips", (.90, .62, .58)))
    if dark:
        tint = tint * (1.25, 1.05, 1.05)
    img *= 1 - lips[..., None] * (1 - tint)
    for name, paint in (("Brow", p["brow"]), ("Moustache", p["hair"]), ("Beard", p["hair"]), ("Glasses", p.get("frame", "#3a3430"))):
        k = part == number[name]
        img[k] = colour(paint)
    grain = (part == number["Moustache"]) | (part == number["Beard"]) | (part == number["Brow"])
    img[grain] *= (1 + .06 * noise(part.shape, 4, 9))[grain][:, None]
    return spread(img, part > 0)


def body(p, b):
    P, part = b["place"], b["part"]
    skin = colour(p["skin"])
    rel = np.stack([np.abs(P[..., 0]), P[..., 1], P[..., 2]], -1) - SHOULDER
    t, out, fore = rel @ ALONG - .475, rel @ BACK, rel @ FORE
    img = np.ones(part.shape + (3,)) * skin
    img *= 1 + .025 * noise(part.shape, 26, 3)[..., None]
    size = 1.14 if p["sex"] == "m" else 1.06
    top = smooth(-.004, .004, out) * (t > 0)
    dark = skin.mean() < .25
    pink = np.array([.02, .16, .15]) if not dark else np.array([.10, .16, .14])
    nail = np.zeros(part.shape)
    for w, length in ((.75, .062), (.25, .070), (-.25, .064), (-.75, .052)):
        w = w * .0435 * 1.02 * size
        at = lambda d: np.hypot((t - (.082 + d) * size) / .008, (fore - w * (1 + 1.6 * d)) / .008)
        img *= 1 - (np.exp(-at(.004) ** 2) * top * .8)[..., None] * pink          # knuckles
        nail = np.maximum(nail, smooth(1.0, .6, np.hypot((t - (.082 + length - .004) * size) / .0085, (fore - w * (1 + 1.6 * length)) / .0068)) * top)
    img = mixed(img, colour(p["nails"]) if p.get("nails") else np.minimum(skin * 1.10 + (.06, .01, .015), 1), .8 * nail)
    img *= 1 - (smooth(.02, 0, np.abs(t + .225)) * smooth(0, -.02, fore))[..., None] * pink * .8            # elbows
    if p.get("age", 0) > .5:
        rng, spots = np.random.default_rng(4), np.zeros(part.shape)
        for _ in range(16):
            a, f = rng.uniform(-.02, .09), rng.uniform(-.035, .035)
            spots = np.maximum(spots, np.exp(-((t - a) ** 2 + (fore - f) ** 2) / rng.uniform(.0018, .0034) ** 2))
        img *= 1 - .25 * (spots * top)[..., None] * np.array([.5, 1, 1.2])
    return spread(img, part > 0)


def outfit(p, b):
    number = part_numbers()
    P, part = b["place"], b["part"].astype(int)
    x, y, z = P[..., 0], P[..., 1], P[..., 2]
    is_ = lambda *names: np.isin(part, [number[n] for n in names])
    img = np.ones(part.shape + (3,))
    rel = np.stack([np.abs(x), y, z], -1) - SHOULDER
    t, out, fore = rel @ ALONG, rel @ BACK, rel @ FORE
    sleeve, jacket = is_("Sleeve"), is_("Jacket")
    high = np.where(sleeve, -t, z)                                              # down the body or down the arm
    turn = np.where(sleeve, np.arctan2(fore, out) * .055, np.arctan2(x, -(y - .005)) * .135)
    wave = lambda v, step: np.abs((v / step) % 1 - .5) * 2                         # 0 to 1 and back
    both = jacket | sleeve
    img[both] = colour(p["jacket"])
    if p.get("checks"):
        a, c = smooth(.42, .52, wave(turn, .062)), smooth(.42, .52, wave(high, .062))
        img = np.where(both[..., None], mixed(img, colour(p["checks"]), .42 * a + .42 * c), img)
        thin = np.maximum(smooth(.93, .98, wave(turn + .0155, .062)), smooth(.93, .98, wave(high + .0155, .062)))
        img = np.where(both[..., None], mixed(img, (.9, .8, .6), .30 * thin), img)
    if p.get("weave"):                                                            # rows of diamonds at the hems
        row = np.where(sleeve, t - .36, z - .845)
        inside = smooth(.052, .050, np.abs(row))
        d = np.abs(wave(turn, .046) - .5) * 2 * .5 + np.abs(row) / .050
        img = np.where(both[..., None], mixed(img, colour(p["weave"][0]), inside), img)
        img = np.where(both[..., None], mixed(img, colour(p["weave"][1]), inside * smooth(.80, .74, d)), img)
        img = np.where(both[..., None], mixed(img, colour(p["jacket"]), inside * smooth(.40, .34, d)), img)
        img = np.where(both[..., None], mixed(img, colour("#fff4e2"), smooth(.0045, .003, np.abs(np.abs(row) - .055))), img)
    hem = np.where(sleeve, smooth(.405, .412, t), smooth(.020, .014, z - (.80 if p["sex"] == "f" else .865)))
    img = np.where(both[..., None], img * (1 - .14 * hem[..., None]), img)
    if not p.get("weave"):                                                        # pockets, sewn on
        px, pz = np.abs(np.abs(turn) - .118), np.abs(z - (.925 if p["sex"] == "f" else 1.215))
        w, h = (.050, .046) if p["sex"] == "f" else (.036, .036)
        if p["sex"] == "m":
            px = np.abs(np.abs(turn) - .112)
        box = np.maximum(px / w, pz / h)
        seam = smooth(.075, .045, np.abs(box - 1)) * jacket * (y < .03)
        img *= 1 - .26 * seam[..., None]
        img *= 1 - .05 * ((box < 1) & jacket & (y < .03))[..., None]
    top = is_("Top")
    img[top] = colour(p["top"])
    if p.get("stripes"):
        img = np.where(top[..., None], mixed(img, colour(p["stripes"]), smooth(.50, .60, wave(z, .040))), img)
    if p.get("dots"):
        row = np.floor(z / .020)
        d = np.hypot(((x + row % 2 * .011) / .022) % 1 - .5, (z / .020) % 1 - .5)
        img = np.where(top[..., None], mixed(img, colour(p["dots"]), smooth(.24, .15, d)), img)
    if p.get("knit"):
        img = np.where(top[..., None], img * (1 - .16 * smooth(.2, .8, wave(x, .014))[..., None]), img)
    for name, key in (("Edge", "edge"), ("Edge2", "top"), ("Collar", "jacket"), ("Shoes", "shoes")):
        img[is_(name)] = colour(p[key])
    img[is_("Edge2")] *= .90
    img[is_("Sole")] = colour("#f4f0e8") if sum(colour(p["shoes"])) > .5 else colour(p["shoes"]) * .6
    legs = is_("Bottom")
    img[legs] = colour(p["bottom"])
    if p.get("jeans"):
        middle = np.exp(-((np.abs(x) - .092) / .040) ** 2) * smooth(.02, -.04, y)
        worn = (np.exp(-((z - .66) / .13) ** 2) * .20 + np.exp(-((z - .47) / .045) ** 2) * .10) * middle + .035 * noise(part.shape, 3, 8)
        img = np.where(legs[..., None], mixed(img, (.62, .72, .86), np.clip(worn, 0, 1)), img)
        seam = smooth(.0035, .0015, np.abs(y - .006)) * (np.abs(x) > .09)
        img = np.where(legs[..., None], img * (1 - .25 * seam[..., None]), img)
    img = np.where(legs[..., None], img * (1 - .16 * smooth(.125, .118, z)[..., None]), img)
    img *= 1 + .018 * noise(part.shape, 12, 4)[..., None]
    return spread(img, part > 0)


# --- files -------------------------------------------------------------------------------------------------------------------

def screen(linear):
    v = np.clip(linear, 0, 1)
    return np.where(v <= .0031308, v * 12.92, 1.055 * v ** (1 / 2.4) - .055)


def jpeg(path, linear, quality=90, size=None):
    """Blender writes it."""
    import bpy
    rgb = screen(linear)
    if size:
        k = len(rgb) // size
        rgb = rgb.reshape(size, k, size, k, 3).mean((1, 3))
    h, w = rgb.shape[:2]
    i = bpy.data.images.new("t", w, h)
    i.pixels.foreach_set(np.dstack([rgb, np.ones((h, w))])[::-1].astype("f4").ravel())
    s = bpy.context.scene
    s.render.image_settings.file_format, s.render.image_settings.quality, s.render.image_settings.color_mode = "JPEG", quality, "RGB"
    s.view_settings.view_transform = "Standard"
    i.save_render(path)
    bpy.data.images.remove(i)


def first(sex, bake):
    """Small pictures for the model itself, so that it is somebody before a record dresses it."""
    if "bpy" not in sys.modules:
        return {"face": None, "body": None, "outfit": None}
    p, out = PEOPLE[{"f": "Linh", "m": "Omar"}[sex]], {}
    for name, make in (("face", face), ("body", body), ("outfit", outfit)):
        path = os.path.join(CACHE, "first.jpg")
        jpeg(path, make(p, bake[name]), 82, 256)
        out[name] = open(path, "rb").read()
        os.remove(path)
    return out


if __name__ == "__main__":
    wanted = sys.argv[sys.argv.index("--") + 1:] if "--" in sys.argv else []
    os.makedirs(OUT, exist_ok=True)
    for who in [w for w in wanted if w in PEOPLE] or PEOPLE:
        p = PEOPLE[who]
        bake = kept(p["sex"])
        for what, make in (("Face", face), ("Body", body), ("Outfit", outfit)):
            jpeg(os.path.join(OUT, name_of(who, what) + ".jpg"), make(p, bake[what.lower()]), 90)
        print(who, flush=True)
