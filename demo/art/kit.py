"""Meshes from numbers: a small kit that people.py, clips.py and shop.py share.

Axes here are Blender's: x to a person's left, -y is where they look, z up, metres. `write_glb` turns them to glTF's (y up,
front +z). Joints are plain translations without a rest rotation, so a clip's rotation means the same on every body.
"""
import json
import math
import os
import struct

import numpy as np

MODELS = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "assets", "Models")


def place_of(folder, name):
    """Where the product looks for it: assets/Models/Shop/WetSign.glb."""
    os.makedirs(os.path.join(MODELS, folder), exist_ok=True)
    return os.path.join(MODELS, folder, name.title().replace("_", "") + ".glb")


def curve(*points):
    """A smooth function through (x, y) points that doesn't overshoot."""
    x, y = np.array(points, float).T
    slope = np.diff(y) / np.diff(x)
    d = np.zeros(len(x))
    d[0], d[-1] = slope[0], slope[-1]
    for i in range(1, len(x) - 1):
        a, b = slope[i - 1], slope[i]
        d[i] = 0 if a * b <= 0 else 2 * a * b / (a + b)

    def at(t):
        t = np.clip(np.asarray(t, float), x[0], x[-1])
        i = np.clip(np.searchsorted(x, t, side="right") - 1, 0, len(x) - 2)
        h = x[i + 1] - x[i]
        u = (t - x[i]) / h
        return ((1 + 2 * u) * (1 - u) ** 2 * y[i] + u * (1 - u) ** 2 * h * d[i]
                + u * u * (3 - 2 * u) * y[i + 1] + u * u * (u - 1) * h * d[i + 1])
    return at


def smooth(a, b, t):
    """0 at a, 1 at b, eased."""
    u = np.clip((np.asarray(t, float) - a) / (b - a), 0, 1)
    return u * u * (3 - 2 * u)


def colour(text):
    """'#rrggbb' as linear light."""
    v = np.array([int(text[i:i + 2], 16) for i in (1, 3, 5)]) / 255
    return np.where(v <= 0.04045, v / 12.92, ((v + 0.055) / 1.055) ** 2.4)


class Mesh:
    """Points (place P, tint C, bone weights W, places K[shape] of each blend shape) and faces (F) with a material and paint each."""

    def __init__(self, P, F, material="", paint=(1, 1, 1), C=None, W=None, K=None):
        self.P = np.array(P, float).reshape(-1, 3)
        self.F = [tuple(int(i) for i in f) for f in F]
        self.M = [(material, tuple(paint))] * len(self.F)
        self.C = np.ones((len(self.P), 3)) if C is None else np.array(C, float)
        self.W = {} if W is None else {b: np.broadcast_to(np.asarray(w, float), len(self.P)).copy() for b, w in W.items()}
        self.K = {} if K is None else {k: np.array(v, float) for k, v in K.items()}

    def copy(self):
        m = Mesh(self.P, self.F, C=self.C, W=self.W, K=self.K)
        m.M = list(self.M)
        return m

    def table(self):
        """All that belongs to points, side by side, so that one linear step serves it all."""
        return np.hstack([self.P, self.C] + [w[:, None] for w in self.W.values()] + list(self.K.values()))

    def rebuilt(self, table, F, M):
        m = Mesh(table[:, :3], F, C=table[:, 3:6])
        at = 6
        for b in self.W:
            m.W[b] = table[:, at]
            at += 1
        for k in self.K:
            m.K[k] = table[:, at:at + 3]
            at += 3
        m.M = list(M)
        return m

    def subdivided(self, times=1):
        """Catmull-Clark; open edges stay where they are."""
        m = self
        for _ in range(times):
            A, n = m.table(), len(m.P)
            centre = np.array([A[list(f)].mean(0) for f in m.F])
            edges, sides = {}, []
            for fi, f in enumerate(m.F):
                for a, b in zip(f, f[1:] + f[:1]):
                    key = (a, b) if a < b else (b, a)
                    if key not in edges:
                        edges[key] = len(sides)
                        sides.append([])
                    sides[edges[key]].append(fi)
            ends = np.array(list(edges), int)
            mid = (A[ends[:, 0]] + A[ends[:, 1]]) / 2
            new_edge = mid.copy()
            inner = np.array([len(s) == 2 for s in sides])
            two = np.array([s if len(s) == 2 else (s[0], s[0]) for s in sides])
            new_edge[inner] = (mid[inner] + (centre[two[inner, 0]] + centre[two[inner, 1]]) / 2) / 2
            valence, R, Fm, faces = np.zeros(n), np.zeros_like(A), np.zeros_like(A), np.zeros(n)
            for k in (0, 1):
                np.add.at(valence, ends[:, k], 1)
                np.add.at(R, ends[:, k], mid)
            for fi, f in enumerate(m.F):
                for v in f:
                    Fm[v] += centre[fi]
                    faces[v] += 1
            v, q = np.maximum(valence, 1)[:, None], np.maximum(faces, 1)[:, None]
            moved = (Fm / q + 2 * R / v + (v - 3) * A) / v
            rim, rim_sum = np.zeros(n), np.zeros_like(A)
            for k in (0, 1):
                np.add.at(rim, ends[~inner, k], 1)
                np.add.at(rim_sum, ends[~inner, k], A[ends[~inner, 1 - k]])
            on_rim = rim > 0
            moved[on_rim] = (6 * A[on_rim] + rim_sum[on_rim] * (2 / rim[on_rim])[:, None]) / 8
            F, M = [], []
            for fi, f in enumerate(m.F):
                e = [edges[(a, b) if a < b else (b, a)] + n + len(m.F) for a, b in zip(f, f[1:] + f[:1])]
                for i, a in enumerate(f):
                    F.append((a, e[i], n + fi, e[i - 1]))
                    M.append(m.M[fi])
            m = m.rebuilt(np.vstack([moved, centre, new_edge]), F, M)
        return m

    def welded(self, near=1e-5):
        """Points at the same place become one."""
        seen, to, keep = {}, [], []
        for i, p in enumerate(np.round(self.P / near).astype(np.int64)):
            key = tuple(p)
            if key not in seen:
                seen[key] = len(keep)
                keep.append(i)
            to.append(seen[key])
        F, M = [], []
        for f, m in zip(self.F, self.M):
            g = []
            for i in f:
                if to[i] not in g:
                    g.append(to[i])
            if len(g) > 2:
                F.append(tuple(g))
                M.append(m)
        return self.rebuilt(self.table()[keep], F, M)

    def normals(self, P=None):
        P = self.P if P is None else P
        N = np.zeros_like(P)
        tri, _ = self.triangles()
        c = np.cross(P[tri[:, 1]] - P[tri[:, 0]], P[tri[:, 2]] - P[tri[:, 0]])
        for k in range(3):
            np.add.at(N, tri[:, k], c)
        return N / np.maximum(np.linalg.norm(N, axis=1, keepdims=True), 1e-12)

    def triangles(self):
        T, of = [], []
        for i, f in enumerate(self.F):
            for k in range(1, len(f) - 1):
                T.append((f[0], f[k], f[k + 1]))
                of.append(i)
        return np.array(T, int).reshape(-1, 3), of

    def blurred(self, values):
        """A value of each point, mixed with those of its neighbours: edges of shade run between points, and would be ragged."""
        total, count = values.copy(), np.ones(len(values))
        for f in self.F:
            for a, b in zip(f, f[1:] + f[:1]):
                total[a] += values[b]
                total[b] += values[a]
                count[a] += 1
                count[b] += 1
        return total / count

    def mirrored(self):
        """The other side's twin: x turned over, Left and Right bones exchanged."""
        def other(b):
            return b.replace("Left", "Right") if "Left" in b else b.replace("Right", "Left")
        m = self.copy()
        flip = np.array([-1, 1, 1])
        m.P = m.P * flip
        m.K = {k: v * flip for k, v in m.K.items()}
        m.W = {other(b): w for b, w in m.W.items()}
        m.F = [tuple(reversed(f)) for f in m.F]
        return m

    def moved(self, by=(0, 0, 0), turn=0, scale=1):
        """Turned about z (degrees), scaled and moved."""
        c, s = math.cos(math.radians(turn)), math.sin(math.radians(turn))
        m = self.copy()
        m.P = (m.P * scale) @ np.array([[c, s, 0], [-s, c, 0], [0, 0, 1]]) + np.array(by, float)
        return m

    def without(self, faces):
        """Without these faces (a set of indices) and the points only they used."""
        F = [f for i, f in enumerate(self.F) if i not in faces]
        M = [m for i, m in enumerate(self.M) if i not in faces]
        used = sorted({v for f in F for v in f})
        to = {v: i for i, v in enumerate(used)}
        return self.rebuilt(self.table()[used], [tuple(to[v] for v in f) for f in F], M)


def joined(*meshes):
    """One mesh of many; shapes and weights a part lacks are filled in."""
    meshes = [m for m in meshes if m is not None and len(m.F)]
    bones = sorted({b for m in meshes for b in m.W})
    shapes = list(dict.fromkeys(k for m in meshes for k in m.K))
    P, C, F, M = [], [], [], []
    W, K, n = {b: [] for b in bones}, {k: [] for k in shapes}, 0
    for m in meshes:
        P.append(m.P)
        C.append(m.C)
        for b in bones:
            W[b].append(m.W.get(b, np.zeros(len(m.P))))
        for k in shapes:
            K[k].append(m.K.get(k, m.P))
        F += [tuple(i + n for i in f) for f in m.F]
        M += m.M
        n += len(m.P)
    out = Mesh(np.vstack(P), F, C=np.vstack(C))
    out.M = M
    out.W = {b: np.concatenate(v) for b, v in W.items()}
    out.K = {k: np.vstack(v) for k, v in K.items()}
    return out


def both(m):
    """Seen from either side: every face twice, each with points of its own."""
    back = m.copy()
    back.F = [tuple(reversed(f)) for f in back.F]
    return joined(m, back)


def loft(rings, material="", paint=(1, 1, 1), W=None, cap=(False, False), closed=True, C=None):
    """Skin over rings of equally many points; `W` gives each ring's weights {bone: w}, `C` each ring's tint."""
    rings = np.array(rings, float)
    k, n = rings.shape[:2]
    F = [(r * n + i, r * n + (i + 1) % n, (r + 1) * n + (i + 1) % n, (r + 1) * n + i)
         for r in range(k - 1) for i in range(n if closed else n - 1)]
    P = rings.reshape(-1, 3)
    weights = {}
    if W is not None:
        for r, w in enumerate(W):
            for b, v in w.items():
                weights.setdefault(b, np.zeros(len(P)))[r * n:(r + 1) * n] = v
    tint = None if C is None else np.repeat(np.array(C, float), n, 0)
    for side, ring in ((0, 0), (1, k - 1)):
        if not cap[side]:
            continue
        P = np.vstack([P, rings[ring].mean(0)])
        for b in weights:
            weights[b] = np.append(weights[b], weights[b][ring * n])
        if tint is not None:
            tint = np.vstack([tint, tint[ring * n]])
        c = len(P) - 1
        for i in range(n):
            a, b = ring * n + i, ring * n + (i + 1) % n
            F.append((b, a, c) if side == 0 else (a, b, c))
    return Mesh(P, F, material, paint, W=weights, C=tint)


def ball(centre, size, material="", paint=(1, 1, 1), n=12, rows=7, W=None):
    """An ellipsoid."""
    size = np.broadcast_to(np.asarray(size, float), 3)
    rings = [[(math.cos(a) * math.sin(t), math.sin(a) * math.sin(t), -math.cos(t)) for a in np.arange(n) * 2 * math.pi / n]
             for t in np.linspace(0, math.pi, rows + 2)[1:-1]]
    m = loft(rings, material, paint, cap=(True, True))
    m.P[-2], m.P[-1] = (0, 0, -1), (0, 0, 1)
    m.P = m.P * size + np.array(centre, float)
    m.W = {b: np.full(len(m.P), w) for b, w in (W or {}).items()}
    return m


def tube(path, radii, material="", paint=(1, 1, 1), n=8, W=None, cap=(True, True), up=(0, 0, 1), flat=1, twist=0):
    """A tube along a path; each radius is one number or (across, along `up`)."""
    path = np.array(path, float)
    d = np.gradient(path, axis=0)
    d /= np.linalg.norm(d, axis=1, keepdims=True)
    rings, u = [], np.array(up, float)
    for i, p in enumerate(path):
        side = np.cross(u, d[i])
        side /= max(np.linalg.norm(side), 1e-9)
        u = np.cross(d[i], side)
        r = np.broadcast_to(np.asarray(radii[i], float), 2)
        a = np.arange(n) * 2 * math.pi / n + twist
        rings.append(p + np.outer(np.cos(a) * r[0], side) + np.outer(np.sin(a) * r[1] * flat, u))
    weights = [W] * len(path) if isinstance(W, dict) else W
    return loft(rings, material, paint, W=weights, cap=cap)


def darkened(meshes, rays=48, reach=0.35, strength=0.75, tint=(0.55, 0.4, 0.42), ground=True, most=1.0):
    """Ambient occlusion into the tints: where little sky is seen, the colour goes towards `tint`, not to grey."""
    from mathutils.bvhtree import BVHTree
    P, T, n = [], [], 0
    for m in meshes:
        t, _ = m.triangles()
        T += (t + n).tolist()
        P.append(m.P)
        n += len(m.P)
    P = np.vstack(P).tolist()
    if ground:
        P += [(-50, -50, 0), (50, -50, 0), (50, 50, 0), (-50, 50, 0)]
        T += [(n, n + 1, n + 2), (n, n + 2, n + 3)]
    tree = BVHTree.FromPolygons(P, T, all_triangles=True)
    i = np.arange(rays) + 0.5
    z = np.sqrt(1 - i / rays)
    a = i * math.pi * (3 - math.sqrt(5))
    dome = np.stack([np.cos(a) * np.sqrt(1 - z * z), np.sin(a) * np.sqrt(1 - z * z), z], 1)
    tint = np.array(tint)
    for m in meshes:
        N = m.normals()
        side = np.cross(N, np.where(np.abs(N[:, 2:]) < 0.9, [[0, 0, 1.0]], [[1.0, 0, 0]]))
        side /= np.maximum(np.linalg.norm(side, axis=1, keepdims=True), 1e-9)
        up = np.cross(N, side)
        dark = np.zeros(len(m.P))
        for v in range(len(m.P)):
            start = m.P[v] + N[v] * 0.004
            D = dome @ np.stack([side[v], up[v], N[v]])
            blocked = 0.0
            for d in D:
                hit = tree.ray_cast(start, d, reach)
                if hit[0] is not None:
                    blocked += 1 - 0.6 * hit[3] / reach
            dark[v] = min(most, strength * blocked / rays)
        m.C *= 1 - m.blurred(dark)[:, None] * (1 - tint)


# --- glTF ------------------------------------------------------------------------------------------------------------

def to_gltf(v):
    v = np.asarray(v, float)
    return np.stack([v[..., 0], v[..., 2], -v[..., 1]], -1)


def quaternion_to_gltf(q):
    """(x, y, z, w) rows in our axes to glTF's."""
    q = np.asarray(q, float)
    return np.stack([q[..., 0], q[..., 2], -q[..., 1], q[..., 3]], -1)


class Glb:
    """A .glb under construction. Plain glTF 2.0, no extensions; blend shapes are sparse accessors."""

    def __init__(self):
        self.json = {"asset": {"version": "2.0", "generator": "Merivo art scripts"}, "scene": 0, "scenes": [{"nodes": []}], "nodes": [],
                     "meshes": [], "materials": [], "accessors": [], "bufferViews": [], "buffers": []}
        self.blob = bytearray()
        self.materials = {}

    def view(self, data, target=None):
        while len(self.blob) % 4:
            self.blob.append(0)
        view = {"buffer": 0, "byteOffset": len(self.blob), "byteLength": len(data)}
        if target:
            view["target"] = target
        self.blob += data
        self.json["bufferViews"].append(view)
        return len(self.json["bufferViews"]) - 1

    def accessor(self, a, kind, component, target=None, normalized=False, limits=False):
        types = {5121: np.uint8, 5123: np.uint16, 5125: np.uint32, 5126: np.float32}
        a = np.ascontiguousarray(a, types[component])
        acc = {"bufferView": self.view(a.tobytes(), target), "componentType": component, "count": len(a), "type": kind}
        if normalized:
            acc["normalized"] = True
        if limits:
            rows = a.reshape(len(a), -1)
            acc["min"], acc["max"] = rows.min(0).tolist(), rows.max(0).tolist()
        self.json["accessors"].append(acc)
        return len(self.json["accessors"]) - 1

    def sparse(self, a):
        """Only the rows that aren't zero."""
        a = np.ascontiguousarray(a, np.float32)
        rows = np.nonzero(np.abs(a).max(1) > 0)[0]
        acc = {"componentType": 5126, "count": len(a), "type": "VEC3", "min": a.min(0).tolist(), "max": a.max(0).tolist()}
        if len(rows):
            acc["sparse"] = {"count": len(rows), "indices": {"bufferView": self.view(rows.astype(np.uint16).tobytes()), "componentType": 5123},
                             "values": {"bufferView": self.view(a[rows].tobytes())}}
        self.json["accessors"].append(acc)
        return len(self.json["accessors"]) - 1

    def material(self, name, rgb, roughness=0.8, emission=None, alpha=1):
        if name not in self.materials:
            m = {"name": name, "pbrMetallicRoughness": {"baseColorFactor": [*map(lambda c: round(float(c), 4), rgb), alpha],
                                                        "metallicFactor": 0, "roughnessFactor": roughness}}
            if emission is not None:
                m["emissiveFactor"] = [round(float(c), 4) for c in emission]
            if alpha < 1:
                m["alphaMode"] = "BLEND"
            self.json["materials"].append(m)
            self.materials[name] = len(self.json["materials"]) - 1
        return self.materials[name]

    def node(self, name, parent=None, **more):
        self.json["nodes"].append({"name": name, **more})
        i = len(self.json["nodes"]) - 1
        if parent is None:
            self.json["scenes"][0]["nodes"].append(i)
        else:
            self.json["nodes"][parent].setdefault("children", []).append(i)
        return i

    def mesh(self, name, m, palette, joints=None, sharp=None):
        """Adds the mesh, one primitive per material; `palette` maps a material's name to the arguments of `material`."""
        tri, of = m.triangles()
        N = m.normals() if sharp is None else None
        shapes = {k: v for k, v in m.K.items()}
        shape_normals = {k: m.normals(v) - N for k, v in shapes.items()}
        if joints:
            W = np.stack([m.W.get(b, np.zeros(len(m.P))) for b in joints], 1)
            order = np.argsort(-W, axis=1)[:, :4]
            four = np.take_along_axis(W, order, 1)
            four /= np.maximum(four.sum(1, keepdims=True), 1e-9)
            bytes_ = np.floor(four * 255 + 0.5)
            bytes_[:, 0] += 255 - bytes_.sum(1)
            order[bytes_ == 0] = 0
        primitives = []
        for name_ in dict.fromkeys(x[0] for x in m.M):
            corner, keys, index = {}, [], []
            for t, f in zip(tri, of):
                material, paint = m.M[f]
                if material != name_:
                    continue
                if sharp is not None:
                    p = m.P[t]
                    c = np.cross(p[1] - p[0], p[2] - p[0])
                    c = tuple(np.round(c / max(np.linalg.norm(c), 1e-12), 3)) if sharp(name_) else None
                else:
                    c = None
                for v in t:
                    key = (int(v), paint, c)
                    if key not in corner:
                        corner[key] = len(keys)
                        keys.append(key)
                    index.append(corner[key])
            v = np.array([k[0] for k in keys])
            if sharp is None:
                normal = N[v]
            else:
                if N is None:
                    N = m.normals()
                normal = np.array([N[k[0]] if k[2] is None else k[2] for k in keys])
            tint = np.clip(m.C[v] * np.array([k[1] for k in keys]), 0, 1)
            rgba = np.floor(np.hstack([tint, np.ones((len(v), 1))]) * 65535 + 0.5)
            attributes = {"POSITION": self.accessor(to_gltf(m.P[v]), "VEC3", 5126, 34962, limits=True),
                          "NORMAL": self.accessor(to_gltf(normal), "VEC3", 5126, 34962),
                          "COLOR_0": self.accessor(rgba, "VEC4", 5123, 34962, normalized=True)}
            if "u" in m.W:                    # a place on a picture, beside the weights
                attributes["TEXCOORD_0"] = self.accessor(np.stack([m.W["u"][v], m.W["v"][v]], 1), "VEC2", 5126, 34962)
            if joints:
                attributes["JOINTS_0"] = self.accessor(order[v], "VEC4", 5121, 34962)
                attributes["WEIGHTS_0"] = self.accessor(bytes_[v], "VEC4", 5121, 34962, normalized=True)
            primitive = {"attributes": attributes, "material": self.material(name_, **palette[name_]),
                         "indices": self.accessor(np.array(index), "SCALAR", 5123 if len(v) < 65535 else 5125, 34963)}
            if shapes:
                primitive["targets"] = []
                for k in shapes:
                    d = to_gltf((shapes[k] - m.P)[v])
                    d[np.abs(d).max(1) < 5e-5] = 0
                    dn = to_gltf(shape_normals[k][v])
                    dn[(np.abs(dn).max(1) < 0.02)] = 0
                    primitive["targets"].append({"POSITION": self.sparse(d), "NORMAL": self.sparse(dn)})
            primitives.append(primitive)
        entry = {"name": name, "primitives": primitives}
        if shapes:
            entry["extras"] = {"targetNames": list(shapes)}
            entry["weights"] = [0] * len(shapes)
        self.json["meshes"].append(entry)
        return len(self.json["meshes"]) - 1

    def skeleton(self, bones, parent=None):
        """Nodes and skin of {name: (parent, place)}; gives the skin's index."""
        at = {}
        for name, (up, place) in bones.items():
            offset = np.array(place, float) - (np.array(bones[up][1], float) if up else 0)
            at[name] = self.node(name, at[up] if up else parent, translation=[round(float(x), 5) for x in to_gltf(offset)])
        inverse = []
        for _, place in bones.values():
            m = np.eye(4)
            m[:3, 3] = -to_gltf(place)
            inverse.append(m.T.ravel())
        self.json.setdefault("skins", []).append({"name": "Skeleton", "joints": list(at.values()), "skeleton": at[next(iter(bones))],
                                                  "inverseBindMatrices": self.accessor(np.array(inverse), "MAT4", 5126)})
        return len(self.json["skins"]) - 1, at

    def save(self, path):
        self.json["buffers"] = [{"byteLength": len(self.blob)}]
        j = {k: v for k, v in self.json.items() if v != []}
        text = json.dumps(j, separators=(",", ":")).encode()
        text += b" " * (-len(text) % 4)
        self.blob += b"\0" * (-len(self.blob) % 4)
        with open(path + ".part", "wb") as f:
            f.write(struct.pack("<4sII", b"glTF", 2, 28 + len(text) + len(self.blob)))
            f.write(struct.pack("<I4s", len(text), b"JSON") + text + struct.pack("<I4s", len(self.blob), b"BIN\0") + self.blob)
        os.replace(path + ".part", path)          # readers never see half a file
