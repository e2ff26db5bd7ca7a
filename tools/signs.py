#!/usr/bin/env python3
"""Draws the signs of maps, abilities and powers into data/textures/signs: white on nothing, to be tinted.

A sign is a list of shapes, each laid over those before it; "cut" takes away. x and y run from -1 to 1, y up.
"""
import math
import pathlib
import struct
import zlib

SIZE, FINE = 96, 4


def disc(x, y, r):
    return lambda px, py: math.hypot(px - x, py - y) <= r


def ring(x, y, r, w):
    return lambda px, py: abs(math.hypot(px - x, py - y) - r) <= w / 2


def line(*points, w=0.16):
    def inside(px, py):
        for (ax, ay), (bx, by) in zip(points, points[1:]):
            dx, dy = bx - ax, by - ay
            t = max(0, min(1, ((px - ax) * dx + (py - ay) * dy) / (dx * dx + dy * dy)))
            if math.hypot(px - ax - t * dx, py - ay - t * dy) <= w / 2:
                return True
        return False
    return inside


def shape(*points):
    def inside(px, py):
        odd = False
        for (ax, ay), (bx, by) in zip(points, points[1:] + points[:1]):
            if (ay > py) != (by > py) and px < (bx - ax) * (py - ay) / (by - ay) + ax:
                odd = not odd
        return odd
    return inside


def star(points, far, near):
    return shape(*[(r * math.sin(a), r * math.cos(a)) for i in range(points * 2)
                   for r, a in [(near if i % 2 else far, math.pi * i / points)]])


def cut(of):
    of.cuts = True
    return of


HEART = [disc(-0.34, 0.28, 0.4), disc(0.34, 0.28, 0.4), shape((-0.68, 0.06), (0, -0.78), (0.68, 0.06), (0, 0.3))]
SHIELD = [shape((0, 0.86), (0.68, 0.6), (0.62, -0.1), (0.36, -0.56), (0, -0.86), (-0.36, -0.56), (-0.62, -0.1), (-0.68, 0.6))]
SIGNS = {
    # on maps
    "player": [shape((0, 0.85), (0.6, -0.75), (0, -0.42), (-0.6, -0.75))],
    "objective": [shape((0, 0.85), (0.6, 0), (0, -0.85), (-0.6, 0)), cut(disc(0, 0, 0.2))],
    "arrow": [line((-0.6, -0.6), (0.4, 0.4), w=0.14), shape((0.8, 0.8), (0.18, 0.56), (0.56, 0.18)), line((-0.78, -0.42), (-0.5, -0.5), (-0.42, -0.78), w=0.12)],
    "fuel": [disc(0, -0.28, 0.5), shape((-0.44, -0.05), (0, 0.85), (0.44, -0.05))],
    "ammo": [shape((-0.26, -0.8), (0.26, -0.8), (0.26, 0.2), (0, 0.85), (-0.26, 0.2)), cut(line((-0.4, -0.5), (0.4, -0.5), w=0.12))],
    "mission": [shape((-0.17, 0.85), (0.17, 0.85), (0.1, -0.25), (-0.1, -0.25)), disc(0, -0.62, 0.17)],
    "shop": [ring(0, 0.3, 0.34, 0.12), shape((-0.62, 0.3), (0.62, 0.3), (0.74, -0.78), (-0.74, -0.78))],
    "enemy": [disc(0, 0.18, 0.6), shape((-0.34, -0.1), (0.34, -0.1), (0.3, -0.76), (-0.3, -0.76)), cut(disc(-0.24, 0.12, 0.16)), cut(disc(0.24, 0.12, 0.16)), cut(line((-0.1, -0.5), (-0.1, -0.8), w=0.07)), cut(line((0.1, -0.5), (0.1, -0.8), w=0.07))],
    "friend": [disc(0, 0.42, 0.34), disc(0, -0.5, 0.56), cut(shape((-1, -0.72), (1, -0.72), (1, -1.2), (-1, -1.2)))],
    "travel": [disc(0, 0.28, 0.5), shape((-0.46, 0.08), (0.46, 0.08), (0, -0.86)), cut(disc(0, 0.28, 0.2))],
    "mark": [star(5, 0.88, 0.38)],
    # ways
    "left": [shape((-0.85, 0), (0, 0.72), (0, 0.28), (0.8, 0.28), (0.8, -0.28), (0, -0.28), (0, -0.72))],
    "right": [shape((0.85, 0), (0, 0.72), (0, 0.28), (-0.8, 0.28), (-0.8, -0.28), (0, -0.28), (0, -0.72))],
    "up": [shape((0, 0.85), (0.72, 0), (0.28, 0), (0.28, -0.8), (-0.28, -0.8), (-0.28, 0), (-0.72, 0))],
    "down": [shape((0, -0.85), (0.72, 0), (0.28, 0), (0.28, 0.8), (-0.28, 0.8), (-0.28, 0), (-0.72, 0))],
    # abilities
    "dash": [line((-0.1, 0.55), (0.45, 0), (-0.1, -0.55), w=0.2), line((-0.62, 0.55), (-0.07, 0), (-0.62, -0.55), w=0.2)],
    "shield": SHIELD,
    "health": HEART,
    "hook": [line((0, 0.86), (0, -0.3), w=0.16), ring(0, -0.3, 0.46, 0.16), cut(shape((-1, -0.3), (-0.1, -0.3), (-0.1, 0.3), (-1, 0.3))), cut(shape((0.1, -0.3), (1, -0.3), (1, 0.3), (0.1, 0.3))), shape((-0.7, -0.34), (-0.22, -0.34), (-0.46, 0.02)), shape((0.7, -0.34), (0.22, -0.34), (0.46, 0.02))],
    "lift": [shape((-0.5, -0.75), (0.5, -0.75), (0.5, -0.15), (-0.5, -0.15)), line((-0.6, 0.34), (0, 0.82), (0.6, 0.34), w=0.18), line((-0.4, 0.12), (0, 0.42), (0.4, 0.12), w=0.13)],
    "slow": [ring(0, 0, 0.76, 0.14), line((0, 0.44), (0, 0), (0.32, -0.22), w=0.15)],
    "unseen": [shape(*[(0.86 * math.cos(a), 0.46 * math.sin(a) * abs(math.sin(a)) ** 0.2) for a in [math.pi * i / 24 for i in range(48)]]), cut(disc(0, 0, 0.26)), disc(0, 0, 0.13), cut(line((-0.72, -0.7), (0.72, 0.7), w=0.26)), line((-0.72, -0.7), (0.72, 0.7), w=0.12)],
    "visor": [line((sx * 0.8, sy * 0.36), (sx * 0.8, sy * 0.8), (sx * 0.36, sy * 0.8), w=0.14) for sx in (-1, 1) for sy in (-1, 1)] + [ring(0, 0, 0.34, 0.13), disc(0, 0, 0.12)],
    "fly": [shape((0, 0.8), (0.2, 0.3), (0.86, -0.2), (0.2, -0.06), (0.16, -0.5), (0.36, -0.76), (0, -0.66), (-0.36, -0.76), (-0.16, -0.5), (-0.2, -0.06), (-0.86, -0.2), (-0.2, 0.3))],
    # powers
    "fire": [disc(0, -0.3, 0.5), shape((-0.5, -0.3), (-0.3, 0.24), (-0.18, 0.06), (0.06, 0.88), (0.3, 0.2), (0.42, 0.34), (0.5, -0.3)), cut(disc(0, -0.46, 0.22)), cut(shape((-0.2, -0.4), (0.02, 0.06), (0.2, -0.4)))],
    "ice": [line((0, 0.8), (0, -0.8), w=0.13)] + [line((0.8 * math.sin(a), 0.8 * math.cos(a)), (-0.8 * math.sin(a), -0.8 * math.cos(a)), w=0.13) for a in (math.pi / 3, -math.pi / 3)] + [line((0.68 * math.sin(a - 0.32), 0.68 * math.cos(a - 0.32)), (0.46 * math.sin(a), 0.46 * math.cos(a)), (0.68 * math.sin(a + 0.32), 0.68 * math.cos(a + 0.32)), w=0.1) for a in [math.pi * i / 3 for i in range(6)]],
    "lightning": [shape((0.16, 0.9), (-0.5, -0.1), (-0.06, -0.1), (-0.2, -0.9), (0.5, 0.18), (0.04, 0.18))],
    "push": [disc(-0.55, 0, 0.2), line((-0.12, 0), (0.7, 0), w=0.18), line((0.36, 0.38), (0.74, 0), (0.36, -0.38), w=0.18)],
    "pull": [disc(-0.55, 0, 0.2), line((-0.1, 0), (0.74, 0), w=0.18), line((0.26, 0.38), (-0.12, 0), (0.26, -0.38), w=0.18)],
    "gravity": [ring(0, 0, 0.74, 0.13), line((0, 0.4), (0, -0.34), w=0.16), line((-0.3, -0.06), (0, -0.38), (0.3, -0.06), w=0.16)],
}


def alpha(shapes, px, py):
    there = False
    for s in shapes:
        if s(px, py):
            there = not getattr(s, "cuts", False)
    return there


def picture(shapes):
    rows = bytearray()
    for y in range(SIZE):
        rows.append(0)
        for x in range(SIZE):
            hits = sum(alpha(shapes, ((x + (i + 0.5) / FINE) / SIZE * 2 - 1) * 1.06, (1 - (y + (j + 0.5) / FINE) / SIZE * 2) * 1.06)
                       for i in range(FINE) for j in range(FINE))
            rows += bytes((255, 255, 255, round(hits * 255 / FINE ** 2)))
    part = lambda kind, data: struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))
    return b"\x89PNG\r\n\x1a\n" + part(b"IHDR", struct.pack(">IIBBBBB", SIZE, SIZE, 8, 6, 0, 0, 0)) + part(b"IDAT", zlib.compress(bytes(rows), 9)) + part(b"IEND", b"")


folder = pathlib.Path(__file__).resolve().parent.parent / "data/textures/signs"
folder.mkdir(parents=True, exist_ok=True)
for name, shapes in SIGNS.items():
    (folder / f"{name}.png").write_bytes(picture(shapes))
