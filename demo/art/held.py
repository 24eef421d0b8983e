"""Makes what people hold while they talk about it: `blender -b -P held.py` writes assets/Models/Held/Kettle.glb, ... (`-- phone`: only
that), and assets/Templates/Held/Kettle.json, which says how it is held.

A thing stands upright round the place where a hand closes: z is up, -y away from whom it belongs to, and the palm lies at +x. The files
are in the measures of the joint LeftHand or RightHand, or Chest for what takes both arms, so that each is a child of that joint without
a place of its own.
"""
import json
import math
import os
import sys

import numpy as np

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
import shop  # noqa: E402
from clips import frame  # noqa: E402
from kit import Glb, Mesh, ball, colour, darkened, joined, place_of, smooth, tube  # noqa: E402
from people import ALONG, BACK, FORE, panel  # noqa: E402
from shop import C, bottle, box, card, lathe  # noqa: E402


def kettle():
    m = shop.kettle().moved((.119, 0, -.128)).moved(turn=-90)
    drops = [ball((0, -.02 - .03 * i, -.15 - .035 * i), (.006, .006, .010), "Water", n=6, rows=3) for i in (1, 2.4, 3)]
    return joined(m, *drops)


def new_kettle():
    """A different model, and dry."""
    m = shop.kettle().moved((.119, 0, -.128)).moved(turn=-90)
    m.M = [(made, C["coral"] if paint == C["teal"] else paint) for made, paint in m.M]
    return m


def oil():
    m = bottle(.034, .27, "lime", "sun", "ink")
    return m.moved((0, 0, -.10))


def thermos():
    return lathe([(.036, 0, "steel"), (.038, .012, "deep"), (.038, .205, "deep"), (.034, .215, "steel"), (.034, .225, "coral"), (.033, .285, "coral"), (.027, .295, "coral"), (.001, .296, "coral")], 16, "Gloss",
                 (0, 0, -.12), top=False)


def yoghurt():
    m = lathe([(.036, 0, "white"), (.041, .050, "white"), (.0412, .050, "pink"), (.0455, .098, "pink"), (.0455, .098, "white"), (.050, .102, "white"), (.050, .108, "white"), (.001, .110, "coral")], 18, "Gloss",
              (0, 0, -.030), top=False)
    return joined(m, ball((0, 0, .078), (.014, .040, .009), "Gloss", C["white"], 8, 4))


def sandwich():
    """A triangle of bread in a clear pack."""
    def wedge(y0, y1, paint, grow=0.0):
        p = [(-.072 - grow, -.045 - grow * .4), (.072 + grow, -.045 - grow * .4), (0, .058 + grow)]
        return Mesh([(x, y, z) for y in (y0, y1) for x, z in p], [(0, 1, 2), (5, 4, 3), (0, 3, 4, 1), (1, 4, 5, 2), (2, 5, 3, 0)], "Paint", paint)
    crust, soft = tuple(colour("#c98f53")), tuple(colour("#f3dfb8"))
    parts = [wedge(-.030, -.014, soft), wedge(.014, .030, soft), wedge(-.031, -.027, crust, .003), wedge(.027, .031, crust, .003), wedge(-.014, -.006, C["green"], .004), wedge(-.006, .004, C["sun"], .001),
             wedge(.004, .014, C["salmon"], .002)]
    m = joined(*parts)
    m.P = m.P * (1.15, 1.2, 1.35) + (0, 0, .064)
    return m.moved((-.012, -.012, 0), 88)


def phone():
    m = box((.070, .010, .145), (0, 0, -.055), "ink", .004)
    screen = card([(-.031, -.049), (.031, -.049), (.031, .084), (-.031, .084)], "dark").moved((0, -.0062, 0), 0)
    back = card([(.010, .060), (.027, .060), (.027, .077), (.010, .077)], "steel").moved((0, -.0066, 0))
    return joined(m, screen, back)


def beer():
    """Four cans in their ring."""
    cans = []
    for x in (-.034, .034):
        for y in (-.034, .034):
            cans.append(lathe([(.026, 0, "steel"), (.032, .008, "navy"), (.032, .045, "navy"), (.0322, .045, "sun"), (.0322, .085, "sun"), (.032, .085, "navy"), (.032, .112, "navy"), (.026, .122, "steel"), (.001, .121, "steel")],
                              10, "Gloss", (x, y, -.165), top=False))
    strap = tube([(0, .034, -.050), (0, .030, -.012), (0, 0, 0), (0, -.030, -.012), (0, -.034, -.050)], [(.012, .004)] * 5, "Paint", C["ink"], 8, up=(1, 0, 0))
    return joined(*cans, strap, box((.12, .12, .006), (0, 0, -.052), "ink", .002))


def crisps():
    """Held by the top of the bag."""
    m = shop.bag(.16, .21, "coral", "sun")
    m.P[:, 1] *= np.interp(m.P[:, 2], [.12, .20], [1, .4])
    return m.moved((0, 0, -.185), 75)


def fish():
    """A parcel of paper with a fish on it."""
    paper, edge = tuple(colour("#f4efe3")), tuple(colour("#ddd3bf"))
    m = box((.190, .110, .072), (-.020, -.010, 0), paper, .014)
    m.P[:, 2] *= 1 - .10 * (m.P[:, 0] / .095) ** 2
    fold = tube([(-.112, -.010, .070), (.072, -.010, .070)], [(.005, .003)] * 2, "Paint", edge, 6)
    t = np.linspace(0, 2 * math.pi, 15)[:-1]
    print_ = joined(card([(.036 * math.cos(a) - .006, .015 * math.sin(a)) for a in t], "blue"), card([(.024, 0), (.048, .015), (.048, -.015)], "blue"))
    return joined(m, fold, print_.moved((-.022, -.0652, .034)))


def batteries():
    back = box((.075, .003, .105), (0, .004, -.045), "sun", .001)
    cells = [tube([(x, -.006, -.010), (x, -.006, .034)], [.0075, .0075], "Gloss", C["ink"], 8, up=(1, 0, 0)) for x in (-.024, -.008, .008, .024)]
    tips = [tube([(x, -.006, .034), (x, -.006, .048)], [.0076, .0076], "Gloss", C["coral"], 8, up=(1, 0, 0)) for x in (-.024, -.008, .008, .024)]
    m = joined(back, *cells, *tips)
    m.P = m.P * 1.3 + (0, 0, .060)
    return m.moved(turn=15)


def purse():
    """For coins, on the open hand with some of them."""
    m = ball((0, 0, -.004), (.034, .046, .032), "Paint", C["brown"], 12, 6)
    clasp = tube([(0, .040, .014), (0, .022, .027), (0, -.022, .027), (0, -.040, .014)], [.0045] * 4, "Gloss", C["sun"], 6)
    return joined(m, clasp, ball((0, 0, .034), .007, "Gloss", C["sun"], 8, 4))


def bun():
    m = ball((0, 0, .012), (.047, .050, .034), "Paint", tuple(colour("#d99a55")), 14, 7)
    m.C *= (.86 + .22 * np.clip((m.P[:, 2] + .02) / .06, 0, 1))[:, None]
    seeds = [ball((.020 * math.cos(a) * k, .022 * math.sin(a) * k, .045 - .006 * k), (.004, .003, .002), "Paint", C["cream"], 5, 2) for a, k in ((0, .2), (1.2, 1), (2.6, 1), (3.9, 1), (5.2, 1))]
    return joined(m, *seeds)


def bread():
    """In a wrapper that is twisted at one end, with a label that says what is in it."""
    crust, wrapper = tuple(colour("#c98a4b")), tuple(colour("#f4efe3"))
    m = box((.210, .105, .092), (-.010, 0, 0), crust, .030)
    m.P[:, 2] *= 1 - .12 * ((m.P[:, 0] + .010) / .105) ** 2
    end = tube([(-.100, 0, .044), (-.128, 0, .044), (-.155, 0, .050)], [.036, .010, .030], "Paint", wrapper, 10)
    band = box((.110, .109, .096), (-.004, 0, -.001), wrapper, .030)
    words = [box((w, .002, .007), (x - .004, -.0550, z), "ink", 0) for w, x, z in ((.070, 0, .058), (.050, -.010, .044), (.060, -.005, .030))]
    return joined(m, end, band, *words)


def label():
    """A price for the shelf; words would be too small to read."""
    m = joined(box((.130, .004, .085), (0, 0, 0), "white", .002), box((.070, .005, .016), (-.016, 0, .052), "coral", 0), *[box((w, .005, .008), (x, 0, z), "ink", 0) for w, x, z in ((.100, 0, .032), (.060, -.020, .016))])
    return m.moved((0, 0, -.010), 15)


def bag():
    """Of paper, full, and heavy enough to pull its handles straight."""
    paper, dark = tuple(colour("#d3ad7d")), tuple(colour("#a9824f"))
    deep, wide, high, rim = .125, .215, .250, -.100
    walls = box((deep, wide, high), (0, 0, rim - high), paper, 0, skip="t")
    inside = box((deep - .012, wide - .012, .004), (0, 0, rim - .030), dark, 0)
    handles = [tube([(s * deep / 2, -.050, rim - .030), (s * deep / 2, -.046, rim + .010), (s * .010, -.036, 0), (s * .010, .036, 0), (s * deep / 2, .046, rim + .010), (s * deep / 2, .050, rim - .030)],
                    [.0045] * 6, "Paint", dark, 6, up=(1, 0, 0)) for s in (-1, 1)]
    loaf = tube([(.018, -.040, rim - .060), (.022, -.092, rim + .060), (.023, -.106, rim + .092)], [.027, .027, .012], "Paint", tuple(colour("#d99a55")), 10)
    leaves = [ball((x, y, rim + z), (.030, .026, .040), "Paint", C[paint], 8, 5) for x, y, z, paint in ((-.026, .072, .004, "leaf"), (.022, .080, -.004, "leaf2"), (-.030, -.072, -.006, "green"))]
    return joined(walls, inside, *handles, loaf, *leaves).moved(turn=40)


def apron():
    """Held up by its straps, for somebody else to put on: from one fist to the other."""
    wide, rows = .280, []
    u = np.linspace(-1, 1, 11)
    for z in (-.065, -.10, -.20, -.27, -.33, -.42, -.56, -.66, -.665):
        half = np.interp(z, [-.66, -.33, -.27, -.065], [.205, .195, .112, .094])
        rows.append(np.stack([u * half, .010 * np.cos(u * 7 + z * 5) * smooth(-.1, -.5, z), np.full(11, z) + .008 * np.cos(u * 5) * (z < -.6)], 1))
    cloth = panel(rows[::-1], "Paint", .004, C["teal"])
    pocket = panel([np.stack([u[1:-1] * .13, np.full(9, -.014), np.full(9, z)], 1) for z in (-.50, -.49, -.40, -.39)], "Paint", .004, tuple(np.array(C["teal"]) * .84))
    straps = [tube([(s * .088, 0, -.070), (s * .122, .004, -.042), (s * wide / 2, 0, .006)], [(.011, .0035)] * 3, "Paint", C["teal"], 6, up=(0, 1, 0)) for s in (1, -1)]
    return joined(cloth, pocket, *straps).moved((-wide / 2, 0, 0)).moved(turn=39)


# name: (mesh, how far its middle is from the palm, the hands and how they hold it)
HELD = {"kettle": (kettle, .020, dict(left="Handle")), "new_kettle": (new_kettle, .020, dict(left="Handle")), "oil": (oil, .036, dict(left="Cup")), "thermos": (thermos, .040, dict(left="Cup")),
        "yoghurt": (yoghurt, .038, dict(left="Cup")), "sandwich": (sandwich, .016, dict(left="Tray")), "phone": (phone, .020, dict(right="Cup")), "beer": (beer, .014, dict(left="Handle")),
        "crisps": (crisps, .016, dict(right="Handle")), "fish": (fish, .016, dict(left="Tray")), "batteries": (batteries, .045, dict(left="Cup")), "purse": (purse, .046, dict(left="Tray")),
        "bun": (bun, .040, dict(left="Tray")), "bread": (bread, .016, dict(left="Tray")), "bag": (bag, .014, dict(left="Handle")), "other_bag": (bag, .014, dict(right="Handle")), "label": (label, .060, dict(left="Cup")), "apron": (apron, .014, dict(left="Handle", right="Handle")), "crate": (shop.fish_crate, None, dict(left="Handle", right="Handle"))}

# Of the crate, from the joint Chest: its place, and that of the left wrist with the way of its fingers and its palm.
BEFORE, WRIST_AT, POINT, PALM = (0, -.400, -.170), (.238, -.315, -.080), (-.10, -1, -.25), (-1, 0, .25)


def in_hand(m, room, hands):
    """From the thing's own measures to those of the joint."""
    if room is None:
        return m.moved(BEFORE)
    right, flat = "left" not in hands, "Tray" in hands.values()
    m = m.mirrored() if right else m.copy()       # and back again below
    x, y, z = m.P.T
    if flat:
        m.P = np.outer(-y, ALONG) + np.outer(-z, BACK) + np.outer(x, FORE)
    else:
        m.P = np.outer(-y, ALONG) + np.outer(x, BACK) + np.outer(z, FORE)
    m.P = m.P + ALONG * .066 - BACK * room
    return m.mirrored() if right else m


def engine_angles(turn):
    """Degrees about x, y and z for scenes, whose x goes the other way."""
    to = np.array([[-1, 0, 0], [0, 0, 1], [0, -1, 0]])
    m = to @ turn @ to.T
    return [round(math.degrees(a), 1) for a in (math.asin(-m[1, 2]), math.atan2(m[0, 2], m[2, 2]), math.atan2(m[1, 0], m[1, 1]))]


def grips():
    """Where the hands lie on what takes both arms."""
    found = []
    for name, s in (("LeftGrip", 1), ("RightGrip", -1)):
        flip = np.diag([s, 1, 1])
        turn = flip @ (frame(POINT, -np.array(PALM)) @ frame(ALONG, BACK).T) @ flip
        found.append({"name": name, "position": [-s * WRIST_AT[0], WRIST_AT[2], -WRIST_AT[1]], "rotation": engine_angles(turn)})
    return found


def template(name, room, hands):
    title = name.title().replace("_", "")
    record = {"name": title, "components": [{"type": "HeldThing", **hands, **({"hasTargets": True} if room is None else {})}], "children": [{"template": "Models/Held/" + title}] + (grips() if room is None else [])}
    path = os.path.join(os.path.dirname(place_of("Held", name)), "..", "..", "Templates", "Held", title + ".json")
    os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(path, "w") as file:
        file.write(json.dumps(record) + "\n")


def main():
    wanted = sys.argv[sys.argv.index("--") + 1:] if "--" in sys.argv else []
    for name in wanted or HELD:
        make, room, hands = HELD[name]
        m = make()
        if "bpy" in sys.modules:
            darkened([m], rays=32, reach=.06, strength=.5, ground=False)
        m = in_hand(m, room, hands)
        g = Glb()
        g.node(name.title().replace("_", ""), mesh=g.mesh(name, m, shop.PALETTE))
        path = place_of("Held", name)
        g.save(path)
        template(name, room, hands)
        print(f"{name}: {len(m.triangles()[0])} triangles, {os.path.getsize(path) // 1024} KB", flush=True)


if __name__ == "__main__":
    main()
