"""The pin that floats over tasks: four faces for an icon, and a tip below; and the round sign over people who want to talk.
The app colours both materials."""
import math

from kit import Glb, joined, loft, place_of


def square(half, z):
    return [(x * half, y * half, z) for x, y in ((-1, -1), (1, -1), (1, 1), (-1, 1))]


body = loft([square(.15, -.15), square(.15, .15)], "Surface")
lid = loft([square(.165, .15), square(.165, .17), square(.13, .19)], "Primary", cap=(True, True))
tip = loft([square(.004, -.32), square(.165, -.17), square(.165, -.15)], "Primary", cap=(False, True))
glb = Glb()
white = {name: {"rgb": (1, 1, 1)} for name in ("Surface", "Primary")}
glb.node("Pin", mesh=glb.mesh("Pin", joined(body, lid, tip), white, sharp=lambda name: True))
glb.save(place_of("World", "pin"))

ring = lambda r, y: [(math.cos(i * math.pi / 14) * r, y, math.sin(i * math.pi / 14) * r) for i in range(28)]
glb = Glb()
face = loft([ring(.122, .012), ring(.122, -.018)], "Surface", cap=(True, True))
rim = loft([ring(.122, -.022), ring(.142, -.022), ring(.146, 0), ring(.142, .016), ring(.122, .016)], "Primary")
# It turns to whoever looks, and so would its shadow.
glb.node("Sign", mesh=glb.mesh("Sign", joined(face, rim), white, sharp=lambda name: True), extras={"castShadow": False})
glb.save(place_of("World", "sign"))
