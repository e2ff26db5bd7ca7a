"""Writes glTF's binary form, for the tools that make models. It is right-handed: x changes its sign, and with it the side from which faces are seen."""
import json, struct


def flipped(v): return [-v[0], v[1], v[2]]


class ModelWriter:
    def __init__(self):
        self.chunks, self.views, self.accessors = [], [], []

    def data(self, rows, kind, code, component, bounds=False, target=None):
        raw = b"".join(struct.pack("<" + code * len(r), *r) for r in rows)
        self.views.append({"buffer": 0, "byteOffset": sum(map(len, self.chunks)), "byteLength": len(raw), **({"target": target} if target else {})})
        self.accessors.append({"bufferView": len(self.views) - 1, "componentType": component, "count": len(rows), "type": kind})
        if bounds:
            self.accessors[-1].update(min=[min(r[k] for r in rows) for k in range(3)], max=[max(r[k] for r in rows) for k in range(3)])
        self.chunks.append(raw + b"\0" * (-len(raw) % 4))
        return len(self.accessors) - 1

    def surface(self, mesh):
        """What every mesh has: where its vertices are, how they are lit, and their colours."""
        return {
            "POSITION": self.data([flipped(p) for p in mesh.positions], "VEC3", "f", 5126, True, 34962),
            "NORMAL": self.data([flipped(n) for n in mesh.normals], "VEC3", "f", 5126, False, 34962),
            "COLOR_0": self.data([tuple(c) + (1,) for c in mesh.colors], "VEC4", "f", 5126, False, 34962)}

    def triangles(self, mesh): return self.data([(i,) for a, b, c in mesh.triangles for i in (a, c, b)], "SCALAR", "H", 5123, False, 34963)

    def save(self, path, generator, nodes, meshes, roots, **others):
        document = {
            "asset": {"version": "2.0", "generator": generator}, "scene": 0, "scenes": [{"nodes": roots}], "nodes": nodes, "meshes": meshes, **others,
            "accessors": self.accessors, "bufferViews": self.views, "buffers": [{"byteLength": sum(map(len, self.chunks))}]}
        text = json.dumps(document, separators=(",", ":")).encode()
        text += b" " * (-len(text) % 4)
        body = b"".join(self.chunks)
        with open(path, "wb") as out:
            out.write(struct.pack("<III", 0x46546C67, 2, 28 + len(text) + len(body)))
            out.write(struct.pack("<II", len(text), 0x4E4F534A) + text + struct.pack("<II", len(body), 0x004E4942) + body)
