"""Photos come from cameras lying on their side, and ten times as large as a page shows them."""
import hashlib
import subprocess
import sys

LONGEST = 1920  # pixels, which fill a large phone


def size(data):
    """Width and height of a JPEG picture: they stand in the first segment that isn't about something else."""
    at = 2
    while at + 9 < len(data):
        kind, length = data[at + 1], int.from_bytes(data[at + 2 : at + 4], "big")
        if kind in range(0xC0, 0xD0) and kind not in (0xC4, 0xC8, 0xCC):
            return tuple(int.from_bytes(data[start : start + 2], "big") for start in (at + 7, at + 5))
        at += 2 + length
    return 0, 0


def fitting(source, published):
    """What learners get of a picture. A comment in it tells what it was made of, so that this is done once."""
    data = source.read_bytes()
    if max(size(data)) <= LONGEST and b"Exif" not in data[:64]:
        return data
    origin = f"{LONGEST} {hashlib.sha1(data).hexdigest()}".encode()
    comment = b"\xff\xfe" + (2 + len(origin)).to_bytes(2, "big") + origin
    if published.exists() and (before := published.read_bytes())[2:].startswith(comment):
        return before
    shape = ["-auto-orient", "-resize", f"{LONGEST}x{LONGEST}>", "-strip", "-quality", "86"]
    try:
        made = subprocess.run(["convert", source, *shape, "jpg:-"], check=True, stdout=subprocess.PIPE).stdout
    except FileNotFoundError:
        sys.exit(
            f"pictures/{source.name} is too large, or a photo that may lie on its side. To have it made to fit: apt-get install imagemagick. "
            f"Or save it yourself: upright, without Exif data, and with {LONGEST} pixels on its longer side at most."
        )
    except subprocess.CalledProcessError:
        sys.exit(f"pictures/{source.name} can't be read. Open it in a picture program, and save it as a JPEG picture.")
    return made[:2] + comment + made[2:]
