"""Draws the app's icons, assets/Icons: one white shape each on a grid of 24 x 24, to be tinted. Needs Debian's librsvg2-bin."""
import math
import pathlib
import subprocess

ICON_FOLDER = pathlib.Path(__file__).resolve().parents[2] / "assets/Icons"


def line(d, w=2.8):
    return f'<path d="{d}" fill="none" stroke-width="{w}"/>'


def solid(d, w=0):
    return f'<path d="{d}" stroke-width="{w}"/>'


def cut(shape, hole, name):
    """A shape with a hole in it."""
    return (f'<mask id="{name}" maskUnits="userSpaceOnUse" x="0" y="0" width="24" height="24"><rect width="24" height="24" fill="#fff" stroke="none"/>'
            f'<g fill="#000" stroke="#000">{hole}</g></mask><g mask="url(#{name})">{shape}</g>')


def star(cx, cy, outer, inner, w):
    points = [(cx + r * math.sin(math.pi * i / 5), cy - r * math.cos(math.pi * i / 5)) for i in range(10) for r in [outer if i % 2 == 0 else inner]]
    return f'<polygon points="{" ".join(f"{x:.2f},{y:.2f}" for x, y in points)}" stroke-width="{w}"/>'


SPEAKER = solid("M4.2 9.3h3.3l4.5-3.9v13.2l-4.5-3.9H4.2z", 1.8)
BODY = "M4.2 19.4c0-3.5 3.4-5.6 7.8-5.6s7.8 2.1 7.8 5.6c0 .7-.5 1.1-1.2 1.1H5.4c-.7 0-1.2-.4-1.2-1.1z"
CIRCLE = '<circle cx="12" cy="12" r="9.6" stroke="none"/>'
PAGE = '<rect x="5" y="3" width="14" height="18" rx="2.6" stroke="none"/>'
GEAR = "".join(f'<rect x="10.1" y="1.9" width="3.8" height="5" rx="1.3" stroke="none" transform="rotate({a} 12 12)"/>' for a in range(0, 360, 45))

ICONS = {
    "Back": line("M14.6 5.4 8 12l6.6 6.6", 3), "Next": line("M9.4 5.4 16 12l-6.6 6.6", 3), "Down": line("M5.4 9.2 12 15.8l6.6-6.6", 3), "Up": line("M5.4 14.8 12 8.2l6.6 6.6", 3),
    "Check": line("M5 12.8l4.6 4.6L19.2 7.2", 3.4), "Close": line("M6.4 6.4l11.2 11.2M17.6 6.4 6.4 17.6", 3.1),
    "Menu": line("M4.4 6.8h15.2M4.4 12h15.2M4.4 17.2h15.2", 2.8),
    "Star": star(12, 12.7, 9.3, 4.7, 2.2),
    "StarEdge": star(12, 12.7, 9.3, 4.7, 4.6),
    "Play": solid("M8.4 6.1v11.8L18 12z", 3.2), "Pause": '<rect x="6" y="4.6" width="4.4" height="14.8" rx="1.6" stroke="none"/><rect x="13.6" y="4.6" width="4.4" height="14.8" rx="1.6" stroke="none"/>',
    "Skip": solid("M5.6 6.6v10.8L13.4 12z", 2.4) + line("M18.4 6v12", 2.8),
    "Sound": SPEAKER + line("M15.4 9.2a4.2 4.2 0 0 1 0 5.6M18 6.4a8 8 0 0 1 0 11.2", 2.2), "SoundOff": SPEAKER + line("M16 9.6l4.8 4.8M20.8 9.6 16 14.4", 2.2),
    "Music": '<circle cx="7.2" cy="17.4" r="3.1" stroke="none"/><circle cx="17" cy="15.6" r="3.1" stroke="none"/>' + line("M9.2 17V6.4L19 4.6v10.6", 2.2),
    "Chat": solid("M6 4.6h12a2.4 2.4 0 0 1 2.4 2.4v6.6A2.4 2.4 0 0 1 18 16h-6.6l-4.2 3.8V16H6a2.4 2.4 0 0 1-2.4-2.4V7A2.4 2.4 0 0 1 6 4.6z", 1.6),
    "Person": '<circle cx="12" cy="7.6" r="4.4" stroke="none"/>' + solid(BODY),
    "People": '<circle cx="8.6" cy="8.2" r="3.7" stroke="none"/><path d="M2 18.6c0-3 2.9-4.8 6.6-4.8s6.6 1.8 6.6 4.8c0 .6-.4 1-1 1H3c-.6 0-1-.4-1-1z" stroke="none"/>'
              '<path d="M14.4 11.7a3.7 3.7 0 1 0 0-7c1 .9 1.5 2.1 1.5 3.5s-.5 2.6-1.5 3.5zM16 13.7c1.2 1.2 1.9 2.8 1.9 4.9 0 .4 0 .7-.1 1H21c.6 0 1-.4 1-1 0-2.7-2.5-4.6-6-4.9z" stroke="none"/>',
    "Lock": '<rect x="4.8" y="10.2" width="14.4" height="10.8" rx="2.8" stroke="none"/>' + line("M8.2 10.4V7.6a3.8 3.8 0 0 1 7.6 0v2.8", 2.5),
    "Trophy": solid("M7.6 4.4h8.8v5.4a4.4 4.4 0 0 1-8.8 0z", 1.8) + line("M7 6.2H4.4c0 3 1.2 4.8 3.4 5.2M17 6.2h2.6c0 3-1.2 4.8-3.4 5.2", 2) + line("M12 14v4", 2.6) + line("M8.4 19.6h7.2", 2.8),
    "Podium": '<rect x="9" y="4" width="6" height="16.4" rx="1.6" stroke="none"/><rect x="2.4" y="9.6" width="5.4" height="10.8" rx="1.6" stroke="none"/><rect x="16.2" y="12.6" width="5.4" height="7.8" rx="1.6" stroke="none"/>',
    "Cards": cut('<rect x="2.8" y="7" width="13" height="14" rx="2.8" stroke="none"/>', '<path d="M7.4 11.2v5.6l4.6-2.8z" stroke-width="1.4"/>', "c") + line("M8 3.9h10.2a2.4 2.4 0 0 1 2.4 2.4v11", 2.2),
    "Settings": cut('<circle cx="12" cy="12" r="7.2" stroke="none"/>' + GEAR, '<circle cx="12" cy="12" r="3" stroke="none"/>', "g"),
    "Globe": '<g fill="none" stroke-width="2"><circle cx="12" cy="12" r="8.8"/><ellipse cx="12" cy="12" rx="3.9" ry="8.8"/><path d="M3.8 9.2h16.4M3.8 14.8h16.4"/></g>',
    "Clock": cut(CIRCLE, line("M12 6.8V12l3.4 2.4", 2.3), "k"), "Info": cut(CIRCLE, '<circle cx="12" cy="7.4" r="1.5" stroke="none"/>' + line("M12 11.4v5.4", 2.5), "i"),
    "Question": line("M8.2 8.4a3.9 3.9 0 1 1 5.8 3.4c-1.3.7-2 1.4-2 2.8", 2.9) + '<circle cx="12" cy="19" r="1.9" stroke="none"/>',
    "Warning": cut(solid("M12 4.6 20.4 19H3.6z", 3), line("M12 9.4v4", 2.3) + '<circle cx="12" cy="16.8" r="1.4" stroke="none"/>', "w"),
    "Bulb": solid("M12 2.8a6.6 6.6 0 0 0-3.7 12c.5.4.8.9.8 1.5h5.8c0-.6.3-1.1.8-1.5a6.6 6.6 0 0 0-3.7-12z") + line("M9.8 18.6h4.4M10.8 21.2h2.4", 1.9),
    "Arrow": solid("M12 4.2l6.4 14.6L12 15.6l-6.4 3.2z", 2.4),
    "Home": solid("M12 4.6l7.4 6.2v8H14.6v-4.6H9.4v4.6H4.6v-8z", 2.2), "Replay": line("M6.2 8.2A7.6 7.6 0 1 1 4.4 13", 2.7) + solid("M5 4.4v5h5z", 2),
    "Leave": line("M10.4 4.4H6.8a2.2 2.2 0 0 0-2.2 2.2v10.8a2.2 2.2 0 0 0 2.2 2.2h3.6M10.6 12h9M15.8 7.6l4.4 4.4-4.4 4.4", 2.7),
    "Download": line("M12 4v10.4M7.4 10.2l4.6 4.6 4.6-4.6M5 19.8h14", 2.8),
    "Phone": cut('<rect x="6" y="2.2" width="12" height="19.6" rx="2.8" stroke="none"/>', line("M10.6 18.6h2.8", 1.7), "p"),
    "Mail": cut('<rect x="2.6" y="5" width="18.8" height="14" rx="2.8" stroke="none"/>', line("M5 8.2l7 5 7-5", 2), "m"),
    "Key": '<circle cx="8" cy="12" r="4" fill="none" stroke-width="2.8"/>' + line("M12.2 12h8.2M19 12v3.6M15.6 12v2.6", 2.6),
    "Building": cut(solid("M6 3.6h12v16.8H6z", 1.8), line("M9.6 7.4h.01M14.4 7.4h.01M9.6 11.2h.01M14.4 11.2h.01", 2.2) + line("M12 20.8v-4.2", 3), "b"),
    "Medal": cut('<circle cx="12" cy="9" r="6.8" stroke="none"/>' + solid("M8 14.6v6.2l4-2 4 2v-6.2z", 1.2), line("M9.2 9.2l2 2 3.6-4", 2), "d"),
    "Crown": solid("M4.4 8l3.8 3.6L12 5.6l3.8 6L19.6 8l-1.4 8.6H5.8z", 2) + line("M6.2 20h11.6", 2.4),
    "Flame": solid("M12.4 3.2c.5 3-3.1 4.4-4.3 7.2A6.4 6.4 0 0 0 7.4 13c0 3.6 2.2 6.8 5 6.8s5-2.6 5-5.8c0-2.2-1.1-3.6-2-4.6-.2 1.2-.7 1.9-1.5 2.3.5-3-.1-6.2-1.5-8.5z", 1.4),
    "Grip": "".join(f'<circle cx="{x}" cy="{y}" r="1.8" stroke="none"/>' for x in (8.6, 15.4) for y in (5.6, 12, 18.4)),
    "Delete": cut(solid("M9 6h10.4v12H9l-5-6z", 2.8), line("M11.6 9.6l4.8 4.8M16.4 9.6l-4.8 4.8", 2), "x"),
    "Edit": solid("M5.2 15.6 15 5.8l3.2 3.2-9.8 9.8-4 .8z", 2.2), "Search": '<circle cx="10.6" cy="10.6" r="6" fill="none" stroke-width="2.7"/>' + line("M15.2 15.2l5 5", 2.9),
    "Hand": solid("M9.6 12V5.2a1.5 1.5 0 0 1 3 0v5.2l4.9 1.2c1 .3 1.6 1.2 1.5 2.2l-.6 4.4c-.2 1.4-1.2 2.4-2.6 2.4h-3.6c-1 0-1.8-.4-2.4-1.2l-4-5.4c.8-1 2.2-1 3-.2z", 1.2),
    "Heart": solid("M12 18.8 5 11.9a4.1 4.1 0 0 1 5.8-5.8L12 7.2l1.2-1.1a4.1 4.1 0 0 1 5.8 5.8z", 2.2), "Book": solid("M12 6.4C10 4.9 7.2 4.4 4 4.6v13.2c3.2-.2 6 .3 8 1.8 2-1.5 4.8-2 8-1.8V4.6c-3.2-.2-6 .3-8 1.8z", 1) ,
    "Basket": cut(solid("M4.4 10.4h15.2l-1.6 8.8H6z", 2.4), line("M9.4 13v3.6M14.6 13v3.6", 1.8), "s") + line("M8 9.6l2.6-5M16 9.6l-2.6-5", 2.2),
    "Receipt": cut(solid("M6.4 4h11.2v16l-2.8-1.8L12 20l-2.8-1.8L6.4 20z", 1.6), line("M9.4 8.2h5.2M9.4 12h5.2", 1.9), "r"),
    "ThumbUp": solid("M9.6 10.8l3-6.4c1.7 0 2.6 1.2 2.3 2.8l-.5 2.8h3.9a2 2 0 0 1 2 2.4l-1.2 5.6a2.2 2.2 0 0 1-2.2 1.8H9.6z", 1.6) + '<rect x="2.8" y="10" width="4.4" height="10.6" rx="1.5" stroke="none"/>',
    "Bubbles": '<g fill="none" stroke-width="2.5"><circle cx="9.2" cy="9.6" r="6"/><circle cx="17.8" cy="17" r="3.4"/></g><circle cx="18.6" cy="6.6" r="1.7" stroke="none"/>',
    "Wait": line("M12 5v8.6", 3.6) + '<circle cx="12" cy="18.8" r="2.1" stroke="none"/>',
}
ICONS["ThumbDown"] = f'<g transform="rotate(180 12 12)">{ICONS["ThumbUp"]}</g>'
ICONS["Book"] = cut(ICONS["Book"], line("M12 7.4v11", 1.5), "o")


def svg(body):
    return ('<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96" viewBox="0 0 24 24" fill="#fff" stroke="#fff" '
            f'stroke-linecap="round" stroke-linejoin="round" stroke-width="0">{body}</svg>')


# Shapes that are larger than icons: for clocks and progress, the light on a bubble, the app's own mark.
SHAPES = {
    "Ring": '<circle cx="12" cy="12" r="10.95" fill="none" stroke-width="2.1"/>',
    "Shine": '<defs><radialGradient id="a" cx=".34" cy=".26" r=".8"><stop offset=".07" stop-color="#fff"/><stop offset=".26" stop-color="#fff" stop-opacity=".62"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient></defs><circle cx="12" cy="12" r="12" fill="url(#a)" stroke="none"/>',
    "Merivo": '<g transform="scale(.5)">' + cut('<path d="M24 3C11.8 3 3 11 3 21.6c0 6 2.8 11.2 7.4 14.6L9.6 45l9.2-5.3c1.7.3 3.4.5 5.2.5 12.2 0 21-8 21-18.6S36.2 3 24 3z" stroke="none"/>',
              '<path d="M13.6 28.4v-7a5.2 5.2 0 0 1 10.4 0v7m0-7a5.2 5.2 0 0 1 10.4 0v7" fill="none" stroke-width="4.6"/>', "v").replace('width="24" height="24"', 'width="48" height="48"') + "</g>",
}

for shapes, size in ((ICONS, 96), (SHAPES, 384)):
    for name, body in shapes.items():
        subprocess.run(["rsvg-convert", "-w", str(size), "-h", str(size), "-o", ICON_FOLDER / f"{name}.png"], input=svg(body).encode(), check=True)
