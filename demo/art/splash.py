"""Draws the film that the app begins with, assets/Pictures/Merivo.mjpeg: somebody speaks, and earns stars for it. Needs Debian's
librsvg2-bin and imagemagick."""
import math
import pathlib
import subprocess
import tempfile

FILM = pathlib.Path(__file__).resolve().parents[2] / "assets/Pictures/Merivo.mjpeg"
SECONDS, RATE, SIZE = 1.3, 50, 600
LEGS = ("M13.6 28.4v-7a5.2 5.2 0 0 1 10.4 0v7", 30.4), ("M24 21.4a5.2 5.2 0 0 1 10.4 0v7", 23.4)  # of the m, and how long they are
STARS = (-2, 105, 30), (38, 128, 21), (-58, 118, 18), (74, 96, 13), (-100, 92, 12)  # degrees to the right, way, size


def share(time, start, end):
    return min(max((time - start) / (end - start), 0), 1)


def out_cubic(x):
    return 1 - (1 - x) ** 3


def out_back(x):
    return 1 + 2.7 * (x - 1) ** 3 + 1.7 * (x - 1) ** 2


def star(x, y, size, turn):
    points = [(x + r * math.sin(turn + math.pi * i / 5), y - r * math.cos(turn + math.pi * i / 5)) for i in range(10) for r in [size if i % 2 == 0 else size / 2]]
    return f'<polygon points="{" ".join(f"{a:.2f},{b:.2f}" for a, b in points)}" stroke-width="{size / 3:.2f}"/>'


def frame(time):
    speaks = out_back(share(time, 0, 0.34))
    legs = ""
    for (path, length), start in zip(LEGS, (0.12, 0.3)):
        drawn = out_cubic(share(time, start, start + 0.24)) * length
        if drawn > 0:
            legs += f'<path d="{path}" stroke-dasharray="{drawn:.2f} 99"/>'
    flight = out_cubic(share(time, 0.26, 1.1))
    stars = ""
    for angle, way, size in STARS:
        direction = math.radians(angle)
        far = 70 + way * flight
        if flight > 0:
            stars += star(450 + 1.15 * far * math.sin(direction), 355 - far * math.cos(direction), size * (1 - share(time, 0.7, 1.3) * 0.6), direction + 1.5 * flight)
    nearer = 1 + 0.06 * share(time, 0.3, SECONDS)
    return f'''<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 900 900" width="{SIZE}" height="{SIZE}">
<defs><radialGradient id="light"><stop offset="0" stop-color="#2456B8" stop-opacity="0.5"/><stop offset="1" stop-color="#2456B8" stop-opacity="0"/></radialGradient>
<linearGradient id="blue" x2="0" y2="1"><stop offset="0" stop-color="#4B86F2"/><stop offset="1" stop-color="#2456B8"/></linearGradient></defs>
<rect width="900" height="900"/>
<g transform="translate(450 365) scale({nearer:.4f}) translate(-450 -365)">
<circle cx="450" cy="365" r="{330 * out_cubic(share(time, 0.05, 0.6)):.1f}" fill="url(#light)"/>
<g fill="#FFB31A" stroke="#FFB31A" stroke-linejoin="round">{stars}</g>
<g transform="translate(306 222) scale(6) translate(9.6 45) scale({max(speaks, 0):.4f}) translate(-9.6 -45)">
<path d="M24 3C11.8 3 3 11 3 21.6c0 6 2.8 11.2 7.4 14.6L9.6 45l9.2-5.3c1.7.3 3.4.5 5.2.5 12.2 0 21-8 21-18.6S36.2 3 24 3z" fill="url(#blue)"/>
<g fill="none" stroke="#fff" stroke-width="4.6" stroke-linecap="round">{legs}</g></g></g></svg>'''


with tempfile.TemporaryDirectory() as folder:
    for i in range(round(SECONDS * RATE)):
        subprocess.run(["rsvg-convert", "-o", f"{folder}/{i:03}.png"], input=frame(i / RATE).encode(), check=True)
    subprocess.run(["convert", f"{folder}/*.png", "-quality", "88", "-sampling-factor", "2x2", f"{folder}/%03d.jpg"], check=True)
    FILM.write_bytes(b"".join(picture.read_bytes() for picture in sorted(pathlib.Path(folder).glob("*.jpg"))))
