#!/usr/bin/env python3
"""Makes data/models/scenery.glb: what stands about in large numbers, each group as one mesh.

    tools/scenery.py
"""
import math, random
from modelWriter import ModelWriter

SIDES = 3


class Mesh:
    def __init__(self):
        self.positions, self.normals, self.colors, self.triangles = [], [], [], []

    def blade(self, x, z, height, width, lean, turn, root, tip):
        """Three sides that meet in a point, bent the way it leans. It is lit from above rather than from the side, as grass is."""
        first, rings = len(self.positions), [(0, 1), (0.55, 0.7)]
        middle = lambda t: (x + math.cos(turn) * lean * t * t, height * t, z + math.sin(turn) * lean * t * t)
        for t, wide in rings:
            m = middle(t)
            for k in range(SIDES):
                a = turn + k * 2 * math.pi / SIDES
                out = math.cos(a), math.sin(a)
                self.vertex((m[0] + out[0] * width * wide, m[1], m[2] + out[1] * width * wide), out, root, tip, t)
        self.vertex(middle(1), (0, 0), root, tip, 1)
        for k in range(SIDES):
            a, b = first + k, first + (k + 1) % SIDES
            self.triangles += [(a, a + SIDES, b), (b, a + SIDES, b + SIDES), (a + SIDES, first + 2 * SIDES, b + SIDES)]

    def ball(self, middle, radius, color, sides=8, rings=5):
        first = len(self.positions)
        for i in range(rings + 1):
            high = math.pi * (i / rings - 0.5)
            for k in range(sides):
                a = k * 2 * math.pi / sides
                out = math.cos(a) * math.cos(high), math.sin(high), math.sin(a) * math.cos(high)
                self.point([middle[j] + out[j] * radius for j in range(3)], out, color)
        for i in range(rings):
            for k in range(sides):
                a, b = first + i * sides + k, first + i * sides + (k + 1) % sides
                self.triangles += [(a, a + sides, b), (b, a + sides, b + sides)]

    def point(self, place, normal, color):
        self.positions.append(tuple(place))
        self.normals.append(tuple(normal))
        self.colors.append(tuple(color))

    def vertex(self, place, out, root, tip, t):
        n = (out[0] * 0.55, 0.8, out[1] * 0.55)
        long = math.sqrt(sum(v * v for v in n))
        self.positions.append(place)
        self.normals.append(tuple(v / long for v in n))
        self.colors.append(tuple(root[i] + (tip[i] - root[i]) * t for i in range(3)))


def shade(dice, color, by):
    f = dice.uniform(1 - by, 1 + by)
    return tuple(min(c * f, 1) for c in color)


def tallGrass():
    mesh, dice = Mesh(), random.Random(3)
    for _ in range(44):
        x, z = dice.uniform(-2.5, 2.5), dice.uniform(-2.1, 2.1)
        for _ in range(5):
            turn = dice.uniform(0, 2 * math.pi)
            away = dice.uniform(0.02, 0.24)
            mesh.blade(x + math.cos(turn) * away, z + math.sin(turn) * away, dice.uniform(0.95, 1.4), dice.uniform(0.035, 0.055), dice.uniform(0.1, 0.45), turn,
                       shade(dice, (0.22, 0.38, 0.13), 0.1), shade(dice, (0.62, 0.78, 0.33), 0.14))
    return mesh


def tufts():
    mesh, dice = Mesh(), random.Random(8)
    for _ in range(55):
        x, z = dice.uniform(-5, 5), dice.uniform(-5, 5)
        flowers = dice.random() < 0.18
        for _ in range(dice.randint(2, 4)):
            turn = dice.uniform(0, 2 * math.pi)
            mesh.blade(x + math.cos(turn) * 0.06, z + math.sin(turn) * 0.06, dice.uniform(0.12, 0.3), 0.018, dice.uniform(0.03, 0.12), turn,
                       shade(dice, (0.36, 0.5, 0.25), 0.08), shade(dice, (0.66, 0.78, 0.42), 0.1))
        if flowers:
            color = dice.choice([(0.98, 0.95, 0.85), (0.98, 0.78, 0.3), (0.85, 0.45, 0.4)])
            for _ in range(4):
                at, high = (x + dice.uniform(-0.25, 0.25), z + dice.uniform(-0.25, 0.25)), dice.uniform(0.14, 0.24)
                mesh.blade(*at, high, 0.01, 0, 0, (0.36, 0.5, 0.25), (0.5, 0.62, 0.32))
                mesh.ball((at[0], high, at[1]), 0.035, color, 5, 3)
    return mesh


def forest():
    """A strip of wood, sixty metres long, for where nobody comes."""
    mesh, dice = Mesh(), random.Random(5)
    for i in range(46):
        x, z, size = -30 + i * 1.33 + dice.uniform(-0.8, 0.8), dice.uniform(-7, 7), dice.uniform(1.3, 2.3)
        green = shade(dice, dice.choice([(0.42, 0.6, 0.36), (0.5, 0.66, 0.38), (0.56, 0.64, 0.36)]), 0.08)
        mesh.blade(x, z, 3 * size, 0.16 * size, 0, 0, (0.48, 0.37, 0.28), (0.5, 0.4, 0.3))
        mesh.ball((x, 2.2 * size, z), 1.05 * size, green)
        mesh.ball((x + 0.6 * size, 1.75 * size, z + dice.uniform(-0.5, 0.5) * size), 0.62 * size, shade(dice, green, 0.06))
    return mesh


def garland():
    """Pennants on a cord, 28 metres long, seen from both sides."""
    mesh = Mesh()
    colors = [(0.85, 0.36, 0.22), (0.95, 0.76, 0.3), (0.31, 0.61, 0.85), (0.93, 0.9, 0.82), (0.46, 0.69, 0.25)]
    hang = lambda x: (x / 14) ** 2 * 1.1 - 1.1
    for i in range(56):
        x, end = -14 + i * 0.5, -13.5 + i * 0.5
        for face, order in ((1, (0, 1, 2)), (-1, (0, 2, 1))):
            first = len(mesh.positions)
            for corner in ((x, hang(x)), (end, hang(end)), (x, hang(x) - 0.03), (end, hang(end) - 0.03)):
                mesh.point((*corner, 0), (0, 0.3, -0.95 * face), (0.35, 0.28, 0.22))
            mesh.triangles += [tuple(first + k for k in order), tuple(first + k for k in ((1, 3, 2) if face > 0 else (1, 2, 3)))]
            first, color = len(mesh.positions), colors[i % 5]
            for corner in ((x + 0.06, hang(x) - 0.02), (end - 0.06, hang(end) - 0.02), (x + 0.25, hang(x) - 0.5)):
                mesh.point((*corner, 0.01 * face), (0, 0.3, -0.95 * face), color)
            mesh.triangles.append(tuple(first + k for k in order))
    return mesh


def battlement():
    """Stands on a wall of 14 metres."""
    mesh = Mesh()
    for i in range(8):
        x = -6.55 + i * 13.1 / 7
        low, high = (x - 0.45, 0, -0.2), (x + 0.45, 0.6, 0.2)
        for axis in range(3):
            for side in (0, 1):
                u, v = (axis + 1) % 3, (axis + 2) % 3
                first, normal = len(mesh.positions), [0, 0, 0]
                normal[axis] = 2 * side - 1
                for a, b in ((0, 0), (1, 0), (1, 1), (0, 1)):
                    p = [0, 0, 0]
                    p[axis], p[u], p[v] = (low, high)[side][axis], (low, high)[a][u], (low, high)[b][v]
                    mesh.point(p, normal, (1, 1, 1))
                order = (0, 1, 2, 0, 2, 3) if side else (0, 2, 1, 0, 3, 2)
                mesh.triangles += [tuple(first + k for k in order[:3]), tuple(first + k for k in order[3:])]
    return mesh


if __name__ == "__main__":
    to = ModelWriter()
    made = {f.__name__: f() for f in (tallGrass, tufts, forest, garland, battlement)}
    shapes = [{"name": name, "primitives": [{"attributes": to.surface(mesh), "indices": to.triangles(mesh)}]} for name, mesh in made.items()]
    to.save("data/models/scenery.glb", "tools/scenery.py", [{"name": name, "mesh": i} for i, name in enumerate(made)], shapes, list(range(len(made))))
    for name, mesh in made.items():
        print(name, len(mesh.positions), "vertices,", len(mesh.triangles), "triangles")
