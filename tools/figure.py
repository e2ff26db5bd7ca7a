#!/usr/bin/env python3
"""Makes the figure's model: data/models/figure.glb, from the shapes below and the bones of data/templates/figure.json.

Run it in the project's root after changing either. Each part is a row of rings along a bone, held by that bone alone:
a jointed mannequin that no pose can crumple. Metres; x right, y up, z forward, as in the game.
"""
import json, math, re
from modelWriter import ModelWriter, flipped

SIDES = 10
SKIN, JOINT, VISOR = (1, 1, 1), (0.2, 0.2, 0.22), (0.03, 0.05, 0.08)


# What the body is made of. A ring: distance along the part's axis, half its width and half its depth, then where its
# middle lies across (x or right, then z or up), if not on the axis.

def trunk(add):
    add("hips", "y", SKIN, [(-.115, .045, .05, 0, -.005), (-.085, .115, .085, 0, -.01), (-.03, .158, .108, 0, -.012), (.03, .15, .1, 0, -.005), (.07, .128, .088, 0, 0), (.082, .112, .075)], square=2.4, sides=14)
    add("spine", "y", JOINT, [(-.035, .108, .072, 0, .01), (.03, .108, .074, 0, .012), (.13, .112, .078, 0, .01)], square=2.3, sides=12)
    add("spine", "y", SKIN, [(.004, .1, .07, 0, .012), (.016, .117, .083, 0, .012), (.055, .121, .086, 0, .011), (.092, .122, .084, 0, .01), (.102, .106, .072, 0, .01)], square=2.3, sides=14)
    add("chest", "y", SKIN, [(-.035, .112, .08, 0, .006), (-.022, .128, .094, 0, .007), (.06, .152, .114, 0, .012), (.13, .166, .119, 0, .01), (.18, .16, .1, 0, .0), (.212, .128, .08, 0, -.008), (.24, .08, .06, 0, -.012), (.252, .055, .045, 0, -.012)], square=2.5, sides=14)
    add("neck", "y", JOINT, [(-.035, .056, .056), (.02, .05, .053), (.06, .048, .052, 0, .008), (.09, .045, .05, 0, .012)])


def head(add):
    rings = [(-.018, .026, .03, 0, .05), (-.005, .042, .05, 0, .036), (.025, .057, .07, 0, .024), (.06, .066, .086, 0, .014), (.1, .073, .095, 0, .006), (.135, .074, .096, 0, .002), (.17, .066, .085, 0, .0), (.2, .043, .056, 0, .0), (.213, .018, .024, 0, .0)]
    add("head", "y", SKIN, rings, square=2.15, sides=14)
    band = [(.068, .0735, .0945, 0, .0135), (.078, .0755, .0985, 0, .013), (.108, .0785, .101, 0, .0065), (.118, .077, .0985, 0, .004)]
    add("head", "y", VISOR, band, square=2.15, sides=16, arc=150)


def arm(add, side, out):
    ball(add, side + "UpperArm", .04)
    add(side + "Shoulder", "y", JOINT, [(-.035, .04, .035, out * .12), (0, .055, .05, out * .12), (.03, .045, .04, out * .11)], sides=8)
    add(side + "UpperArm", "y", SKIN, [(.034, .026, .03), (.024, .043, .046), (-.01, .052, .057), (-.05, .052, .056), (-.12, .045, .049), (-.19, .041, .045), (-.245, .035, .038), (-.262, .026, .028)])
    ball(add, side + "LowerArm", .037)
    add(side + "LowerArm", "y", SKIN, [(-.022, .028, .03), (-.04, .038, .04), (-.085, .041, .043), (-.14, .036, .037), (-.2, .029, .029), (-.235, .024, .024)])
    ball(add, side + "Hand", .024)


def hand(add, side, thumb):  # along z; wide from thumb to little finger, which is x
    add(side + "Hand", "z", SKIN, [(.008, .02, .016), (.025, .033, .019), (.06, .042, .018), (.088, .041, .014), (.097, .036, .01)], square=2.6, sides=8)
    for i, length in enumerate((.9, 1, .93, .75)):
        x = thumb * (.031 - .0207 * i)
        add(side + "Fingers", "z", SKIN, [(-.006, .007, .007, x), (.004, .0098, .0095, x), (.04 * length, .009, .0088, x), (.046 * length, .006, .006, x)], sides=5)
        add(side + "FingerTips", "z", SKIN, [(-.045 + .046 * length, .007, .007, x), (-.041 + .05 * length, .0088, .0085, x), (-.045 + .075 * length, .0075, .0075, x), (-.045 + .082 * length, .004, .004, x)], sides=5)
    add(side + "Thumb", "z", SKIN, [(-.012, .008, .009, -.002 * thumb), (0, .0135, .013, .003 * thumb), (.03, .011, .0115, .014 * thumb), (.052, .0095, .01, .02 * thumb), (.06, .005, .006, .022 * thumb)], sides=6)


def leg(add, side, out):
    ball(add, side + "UpperLeg", .052)
    add(side + "UpperLeg", "y", SKIN, [(.03, .045, .05), (.012, .071, .078, .0, -.004), (-.04, .083, .09, .002 * out, -.004), (-.12, .08, .086), (-.22, .07, .075, 0, .003), (-.32, .058, .062, 0, .003), (-.375, .05, .053), (-.395, .04, .042)], sides=12)
    ball(add, side + "LowerLeg", .05)
    add(side + "LowerLeg", "y", SKIN, [(-.03, .037, .04), (-.05, .048, .05, 0, -.002), (-.11, .052, .058, .003 * out, -.012), (-.17, .048, .053, .002 * out, -.012), (-.26, .037, .041, 0, -.006), (-.34, .03, .033), (-.378, .026, .029)])
    ball(add, side + "Foot", .034)
    add(side + "Foot", "z", SKIN, [(-.062, .016, .018, 0, -.058), (-.052, .03, .031, 0, -.053), (-.015, .036, .041, 0, -.043), (.03, .036, .041, 0, -.043), (.075, .04, .032, 0, -.052), (.12, .045, .024, 0, -.06), (.137, .043, .019, 0, -.064)], square=2.6)
    add(side + "Toes", "z", JOINT, [(-.008, .038, .014, 0, -.002), (.004, .045, .019, 0, -.001), (.035, .043, .018, 0, -.002), (.06, .032, .013, 0, -.007), (.073, .016, .007, 0, -.012)], square=2.6)


def ball(add, bone, r):
    add(bone, "y", JOINT, [(r * math.cos(a), r * math.sin(a), r * math.sin(a)) for a in (.35, .9, 1.57, 2.24, 2.79)], sides=8)


def shape(add):
    trunk(add)
    head(add)
    for side, out in (("left", -1), ("right", 1)):
        arm(add, side, out)
        hand(add, side, -out)
        leg(add, side, out)


# From rings to triangles

class Mesh:
    def __init__(self, joints):
        self.joints, self.positions, self.normals, self.colors, self.holders, self.triangles = joints, [], [], [], [], []

    def add(self, bone, axis, color, rings, square=2, sides=SIDES, arc=360):
        closed, points, faces = arc == 360, [], []
        columns = sides if closed else sides + 1
        for along, width, depth, *middle in rings:
            cx, cz = (list(middle) + [0, 0])[:2]
            for s in range(columns):
                a = math.radians((s / sides - .5) * arc)  # 0 is forward, or up along z
                x, z = math.sin(a), math.cos(a)
                r = (abs(x) ** square + abs(z) ** square) ** (-1 / square)
                across = (cx + width * r * x, cz + depth * r * z)
                points.append((across[0], along, across[1]) if axis == "y" else (across[0], across[1], along))
        for i in range(len(rings) - 1):
            for s in range(sides):
                a, b = i * columns + s, i * columns + (s + 1) % columns
                faces += [(a, b, a + columns), (b, b + columns, a + columns)]
        if closed:
            for ring in (0, len(rings) - 1):
                ends = [points[ring * columns + s] for s in range(columns)]
                points.append(tuple(sum(p[k] for p in ends) / columns for k in range(3)))
                faces += [(ring * columns + s, ring * columns + (s + 1) % columns, len(points) - 1) for s in range(columns)]
        inside = tuple(sum(p[k] for p in points) / len(points) for k in range(3))
        faces = [self.outward(points, f, inside if closed else (0, inside[1], 0)) for f in faces]
        normals = [[0, 0, 0] for _ in points]
        for f in faces:
            n = cross(minus(points[f[1]], points[f[0]]), minus(points[f[2]], points[f[0]]))
            for i in f:
                normals[i] = [normals[i][k] + n[k] for k in range(3)]
        first = len(self.positions)
        position, turn = self.joints.atRest(bone)
        for p, n in zip(points, normals):
            at = turned(turn, p)
            self.positions.append(tuple(position[k] + at[k] for k in range(3)))
            self.normals.append(unit(turned(turn, n)))
            self.colors.append(color)
            self.holders.append(self.joints.names.index(bone))
        self.triangles += [tuple(first + i for i in f) for f in faces]

    @staticmethod
    def outward(points, f, inside):
        """Front faces run clockwise in a left-handed world: the normal is (b - a) x (c - a)."""
        a, b, c = (points[i] for i in f)
        n, out = cross(minus(b, a), minus(c, a)), minus([(a[k] + b[k] + c[k]) / 3 for k in range(3)], inside)
        return f if sum(n[k] * out[k] for k in range(3)) >= 0 else (f[0], f[2], f[1])


def minus(a, b): return [a[k] - b[k] for k in range(3)]
def cross(a, b): return [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]]
def unit(v):
    size = math.sqrt(sum(x * x for x in v)) or 1
    return tuple(x / size for x in v)
def turned(q, v):
    t = [2 * x for x in cross(q[:3], v)]
    u = cross(q[:3], t)
    return [v[k] + q[3] * t[k] + u[k] for k in range(3)]
def times(a, b):
    x = cross(a[:3], b[:3])
    return [a[3] * b[k] + b[3] * a[k] + x[k] for k in range(3)] + [a[3] * b[3] - sum(a[k] * b[k] for k in range(3))]
def rotation(degrees):  # about z, then x, then y
    def about(axis, d): return [math.sin(math.radians(d) / 2) if k == axis else 0 for k in range(3)] + [math.cos(math.radians(d) / 2)]
    return times(about(1, degrees[1]), times(about(0, degrees[0]), about(2, degrees[2])))


class Joints:
    """The bones of the template, parents first."""
    def __init__(self, template):
        self.names, self.parents, self.places, self.turns = [], [], [], []
        for child in template["children"]:
            if child["name"] == "hips":
                self.read(child, -1)

    def read(self, bone, parent):
        self.names.append(bone["name"])
        self.parents.append(parent)
        self.places.append(bone.get("localPosition", [0, 0, 0]))
        self.turns.append(rotation(bone.get("localRotation", [0, 0, 0])))
        me = len(self.names) - 1
        for child in bone.get("children", []):
            self.read(child, me)

    def atRest(self, name):
        i = self.names.index(name)
        if self.parents[i] < 0:
            return self.places[i], self.turns[i]
        position, turn = self.atRest(self.names[self.parents[i]])
        at = turned(turn, self.places[i])
        return [position[k] + at[k] for k in range(3)], times(turn, self.turns[i])


def write(mesh, joints, path):
    to, inverses = ModelWriter(), []
    for name in joints.names:
        position, turn = joints.atRest(name)
        back = [turn[0], -turn[1], -turn[2], turn[3]]  # as seen in the mirror
        columns = [turned([-back[0], -back[1], -back[2], back[3]], axis) for axis in ([1, 0, 0], [0, 1, 0], [0, 0, 1])]
        at = turned([-back[0], -back[1], -back[2], back[3]], flipped(position))
        inverses.append([x for c in columns for x in c + [0]] + [-x for x in at] + [1])
    attributes = to.surface(mesh)
    attributes["JOINTS_0"] = to.data([(h, 0, 0, 0) for h in mesh.holders], "VEC4", "B", 5121, False, 34962)
    attributes["WEIGHTS_0"] = to.data([(1, 0, 0, 0) for _ in mesh.holders], "VEC4", "f", 5126, False, 34962)
    indices = to.triangles(mesh)
    bind = to.data(inverses, "MAT4", "f", 5126)
    nodes = [{"name": n, "translation": flipped(joints.places[i]), "rotation": [joints.turns[i][0], -joints.turns[i][1], -joints.turns[i][2], joints.turns[i][3]]} for i, n in enumerate(joints.names)]
    for i, p in enumerate(joints.parents):
        if p >= 0:
            nodes[p].setdefault("children", []).append(i)
    nodes.append({"name": "body", "mesh": 0, "skin": 0})
    to.save(path, "tools/figure.py", nodes, [{"name": "figure", "primitives": [{"attributes": attributes, "indices": indices, "material": 0}]}], [0, len(nodes) - 1],
            materials=[{"name": "body", "pbrMetallicRoughness": {"metallicFactor": 0, "roughnessFactor": 0.6}}],
            skins=[{"joints": list(range(len(joints.names))), "inverseBindMatrices": bind, "skeleton": 0}])


if __name__ == "__main__":
    with open("data/templates/figure.json") as file:
        joints = Joints(json.loads(re.sub(r"(?m)^\s*//.*$", "", file.read())))
    mesh = Mesh(joints)
    shape(mesh.add)
    write(mesh, joints, "data/models/figure.glb")
    print(len(mesh.positions), "vertices,", len(mesh.triangles), "triangles")
