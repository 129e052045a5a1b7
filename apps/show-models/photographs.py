"""What the scripts share that photograph models for the screens: reading, cutting out, shrinking and writing PNGs."""
import argparse, contextlib, json, os, struct, subprocess, sys, tempfile, zlib

PROJECT = os.path.normpath(os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", ".."))
CONTENT = os.path.join(PROJECT, "content")


def arguments(description, names):
    """The path of show-models, and the names that are wanted: all unless the command names some."""
    parser = argparse.ArgumentParser(description=description, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("--show-models", metavar="PROGRAM", help="another program than that of the release build",
                        default=os.path.join(PROJECT, "build", "release", "apps", "show-models", "show-models"))
    parser.add_argument("names", metavar="NAME", nargs="*", help="only these: " + ", ".join(names))
    given = parser.parse_args()
    for name in given.names:
        if name not in names: parser.error(f"there is no {name}")
    if not os.path.exists(given.show_models):
        parser.error(f"{given.show_models} is missing. Build it with: cmake --build --preset release --target show-models")
    return os.path.abspath(given.show_models), given.names or names


def read(path):  # an RGBA PNG as rows of bytes
    data, at, packed = open(path, "rb").read(), 8, b""
    while at < len(data):
        size, kind = struct.unpack(">I4s", data[at:at + 8])
        body = data[at + 8:at + 8 + size]
        if kind == b"IHDR": width, height, _, colour = struct.unpack(">IIBB", body[:10])
        if kind == b"IDAT": packed += body
        at += size + 12
    step = {2: 3, 6: 4}[colour]
    raw, stride, rows, above = zlib.decompress(packed), width * step, [], bytearray(width * step)
    for y in range(height):
        filter, row = raw[y * (stride + 1)], bytearray(raw[y * (stride + 1) + 1:(y + 1) * (stride + 1)])
        for i in range(stride):
            left, up, corner = (row[i - step] if i >= step else 0), above[i], (above[i - step] if i >= step else 0)
            if filter == 1: row[i] = (row[i] + left) & 255
            elif filter == 2: row[i] = (row[i] + up) & 255
            elif filter == 3: row[i] = (row[i] + (left + up) // 2) & 255
            elif filter == 4:
                guess = left + up - corner
                row[i] = (row[i] + min((left, up, corner), key=lambda v: abs(guess - v))) & 255
        rows.append(row)
        above = row
    return width, height, step, rows


def write(path, width, height, pixels):
    def chunk(kind, body): return struct.pack(">I", len(body)) + kind + body + struct.pack(">I", zlib.crc32(kind + body))
    stride, raw, above = width * 4, bytearray(), bytes(width * 4)
    for y in range(height):  # each byte as its difference from the one above
        row = pixels[y * stride:(y + 1) * stride]
        raw += b"\2" + bytes((now - before) & 255 for now, before in zip(row, above))
        above = row
    with open(path, "wb") as out:
        out.write(b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", struct.pack(">IIBBBBB", width, height, 8, 6, 0, 0, 0)) +
                  chunk(b"IDAT", zlib.compress(bytes(raw), 9)) + chunk(b"IEND", b""))


def cut_out(black, white, area):
    """The colours of an area, row by row. What differs before black and white is transparent."""
    _, _, step, dark = read(black)
    _, _, _, bright = read(white)
    left, top, right, bottom = area
    colours = []
    for y in range(top, bottom):
        for x in range(left, right):
            on_black, on_white = dark[y][x * step:x * step + 3], bright[y][x * step:x * step + 3]
            alpha = 255 - max(0, min(255, sum(b - a for a, b in zip(on_black, on_white)) // 3))
            colours.append((*(min(255, c * 255 // alpha) for c in on_black), alpha) if alpha else (0, 0, 0, 0))
    return colours


def shrink(path, out, times):
    width, height, step, rows = read(path)
    pixels = bytearray()
    for y in range(height // times):
        for x in range(width // times):
            spots = [rows[y * times + v][(x * times + u) * step:][:4] for u in range(times) for v in range(times)]
            alpha = sum(spot[3] for spot in spots)
            pixels += bytes([*(sum(spot[i] * spot[3] for spot in spots) // max(alpha, 1) for i in range(3)), alpha // len(spots)])
    write(out, width // times, height // times, pixels)


@contextlib.contextmanager
def content_with(models):
    """A folder like the game's content, with some models more."""
    with tempfile.TemporaryDirectory() as folder:
        for name in os.listdir(CONTENT):
            path = os.path.join(CONTENT, name)
            if name != "models" and os.path.isdir(path): os.symlink(path, os.path.join(folder, name))
        os.mkdir(os.path.join(folder, "models"))
        for name in os.listdir(os.path.join(CONTENT, "models")):
            os.symlink(os.path.join(CONTENT, "models", name), os.path.join(folder, "models", name))
        for name, model in models.items():
            with open(os.path.join(folder, "models", name + ".json"), "w") as file: json.dump(model, file)
        yield folder


def photograph(show_models, folder, model, turn, wide):
    """The same picture before black and before white."""
    shots = [os.path.join(folder, f"{grey}.png") for grey in (0, 1)]
    for grey, shot in enumerate(shots):
        command = [show_models, folder, shot, "--side", "1000", "--turn", str(turn), "--wide", str(wide), "--on", str(grey), model]
        if subprocess.run(command).returncode: sys.exit(1)  # it has said why
    return shots
