"""Backgrounds for dialogues: the shop as somebody's camera sees it who looks at a person 1.4 m away. `blender -b -P rooms.py`"""
import json
import math
import os
import struct
import time

import bpy
import numpy as np
from mathutils import Vector

HERE = os.path.dirname(os.path.abspath(__file__))
SHOP = os.path.join(HERE, "..", "..", "assets", "Models", "Shop")
WIDTH, HEIGHT, SAMPLES = 540, 960, 90
# eye, what it looks at (glTF's axes, metres), height of the view in degrees. Eyes are level, as those of people who talk.
VIEWS = {"manuscript/pictures/DialogBackground": ((-2.75, 1.46, 3.35), (2.30, 1.46, -.75), 46), "manuscript/pictures/produce": ((4.10, 1.46, -.15), (-1.30, 1.46, 3.15), 46)}


def read(path, place=(0, 0, 0)):
    """[(positions, normals, tints, triangles, material, casts shadows)] of a file without bones."""
    data = open(path, "rb").read()
    n = struct.unpack("<I", data[12:16])[0]
    j, blob, out = json.loads(data[20:20 + n]), data[28 + n:], []
    kinds, widths = {5121: "u1", 5123: "<u2", 5125: "<u4", 5126: "<f4"}, {"SCALAR": 1, "VEC2": 2, "VEC3": 3, "VEC4": 4}

    def numbers(i):
        a = j["accessors"][i]
        v = j["bufferViews"][a["bufferView"]]
        x = np.frombuffer(blob, kinds[a["componentType"]], a["count"] * widths[a["type"]], v.get("byteOffset", 0) + a.get("byteOffset", 0)).reshape(a["count"], -1)
        return x / np.iinfo(x.dtype).max if a.get("normalized") else x

    def walk(i, at):
        node = j["nodes"][i]
        x, y, z, w = node.get("rotation", (0, 0, 0, 1))
        m = np.eye(4)
        m[:3, :3] = np.array([[1 - 2 * (y * y + z * z), 2 * (x * y - z * w), 2 * (x * z + y * w)], [2 * (x * y + z * w), 1 - 2 * (x * x + z * z), 2 * (y * z - x * w)],
                              [2 * (x * z - y * w), 2 * (y * z + x * w), 1 - 2 * (x * x + y * y)]]) * np.array(node.get("scale", (1, 1, 1)))
        m[:3, 3] = node.get("translation", (0, 0, 0))
        m = at @ m
        if "mesh" in node:
            for p in j["meshes"][node["mesh"]]["primitives"]:
                a = p["attributes"]
                out.append((numbers(a["POSITION"]) @ m[:3, :3].T + m[:3, 3], numbers(a["NORMAL"]) @ m[:3, :3].T, numbers(a["COLOR_0"]), numbers(p["indices"]).reshape(-1, 3),
                            j["materials"][p["material"]], node.get("extras", {}).get("castShadow", True)))
        for c in node.get("children", []):
            walk(c, m)
    top = np.eye(4)
    top[:3, 3] = place
    for i in j["scenes"][0]["nodes"]:
        walk(i, top)
    return out


def material(m, known={}):
    pbr = m["pbrMetallicRoughness"]
    key = (m["name"], *pbr["baseColorFactor"])
    if key not in known:
        b = known[key] = bpy.data.materials.new(m["name"])
        b.use_nodes = True
        nodes, link = b.node_tree.nodes, b.node_tree.links
        p, tint, mix = nodes["Principled BSDF"], nodes.new("ShaderNodeVertexColor"), nodes.new("ShaderNodeMixRGB")
        tint.layer_name, mix.blend_type = "Tint", "MULTIPLY"
        mix.inputs[0].default_value, mix.inputs[2].default_value = 1, pbr["baseColorFactor"]
        link.new(tint.outputs["Color"], mix.inputs[1])
        link.new(mix.outputs[0], p.inputs["Base Color"])
        p.inputs["Roughness"].default_value, p.inputs["Specular"].default_value = max(pbr["roughnessFactor"], .3), .25
        p.inputs["Emission"].default_value = (*m.get("emissiveFactor", (0, 0, 0)), 1)
        if m.get("alphaMode") == "BLEND":
            p.inputs["Alpha"].default_value = pbr["baseColorFactor"][3]
    return known[key]


def put(parts):
    for P, N, C, T, m, casts in parts:
        me = bpy.data.meshes.new("m")
        me.from_pydata((P[:, [0, 2, 1]] * (1, -1, 1)).tolist(), [], T.tolist())
        me.attributes.new("Tint", "FLOAT_COLOR", "POINT").data.foreach_set("color", C.astype("f4").ravel())
        me.polygons.foreach_set("use_smooth", np.ones(len(me.polygons), bool))
        me.use_auto_smooth = True
        me.normals_split_custom_set_from_vertices((N[:, [0, 2, 1]] * (1, -1, 1)).tolist())
        me.materials.append(material(m))
        o = bpy.data.objects.new("o", me)
        bpy.context.collection.objects.link(o)
        if not casts or m["name"] == "Glow":
            o.visible_shadow = o.visible_diffuse = False       # walls and lamps let the light in


def light():
    s = bpy.context.scene
    s.render.engine, s.render.threads_mode, s.render.threads = "CYCLES", "FIXED", 3
    s.render.resolution_x, s.render.resolution_y = WIDTH, HEIGHT
    c = s.cycles
    c.samples, c.use_denoising, c.max_bounces, c.diffuse_bounces, c.glossy_bounces, c.transparent_max_bounces = SAMPLES, False, 4, 3, 1, 8
    c.caustics_reflective = c.caustics_refractive = False
    c.use_adaptive_sampling, c.adaptive_threshold = True, .015
    s.view_settings.view_transform = "Standard"
    s.world = bpy.data.worlds.new("w")
    s.world.use_nodes = True
    sky = s.world.node_tree.nodes["Background"]
    sky.inputs[0].default_value, sky.inputs[1].default_value = (1, .985, .96, 1), .88
    sun = bpy.data.lights.new("Sun", "SUN")
    sun.energy, sun.angle, sun.color = 1.15, math.radians(12), (1, .93, .82)
    o = bpy.data.objects.new("Sun", sun)
    o.rotation_euler = Vector((.45, -.75, .72)).to_track_quat("Z", "Y").to_euler()
    bpy.context.collection.objects.link(o)


def calm(a, radius=3, grain=.055):
    """Takes the grain out (Debian's Blender has no denoiser)."""
    pad = np.pad(a, ((radius,) * 2, (radius,) * 2, (0, 0)), mode="edge")
    h, w = a.shape[:2]
    total, weight = np.zeros_like(a), np.zeros((h, w, 1), a.dtype)
    for y in range(2 * radius + 1):
        for x in range(2 * radius + 1):
            b = pad[y:y + h, x:x + w]
            k = np.exp(-((b - a) ** 2).sum(2, keepdims=True) / (2 * grain ** 2) - ((x - radius) ** 2 + (y - radius) ** 2) / 8)
            total, weight = total + k * b, weight + k
    return total / weight


if __name__ == "__main__":
    bpy.ops.wm.read_factory_settings(use_empty=True)
    put(read(os.path.join(SHOP, "Shop.glb")) + read(os.path.join(SHOP, "Door.glb"), (-4.10, 0, 4.5)))
    light()
    scene = bpy.context.scene
    for name, (eye, target, height) in VIEWS.items():
        start = time.time()
        lens = bpy.data.cameras.new("c")
        lens.sensor_fit, lens.angle = "VERTICAL", math.radians(height)
        lens.dof.use_dof, lens.dof.focus_distance, lens.dof.aperture_fstop = True, 1.4, 2.5
        o = bpy.data.objects.new("c", lens)
        e, t = (Vector((p[0], -p[2], p[1])) for p in (eye, target))
        o.location, o.rotation_euler = e, (e - t).to_track_quat("Z", "Y").to_euler()
        bpy.context.collection.objects.link(o)
        scene.camera = o
        path = os.path.join(HERE, "..", name)
        scene.render.image_settings.file_format, scene.render.filepath = "PNG", path + ".png"
        bpy.ops.render.render(write_still=True)
        i = bpy.data.images.load(path + ".png")
        a = np.array(i.pixels[:], "f4").reshape(HEIGHT, WIDTH, 4)
        a[..., :3] = calm(calm(a[..., :3]), 4, .2)
        out = bpy.data.images.new("out", WIDTH, HEIGHT)
        out.pixels.foreach_set(np.where(a <= .04045, a / 12.92, ((a + .055) / 1.055) ** 2.4).astype("f4").ravel() if out.is_float else a.ravel())
        scene.render.image_settings.file_format, scene.render.image_settings.quality, scene.render.image_settings.color_mode = "JPEG", 88, "RGB"
        out.save_render(path + ".jpg")
        os.remove(path + ".png")
        print(f"{name}: {time.time() - start:.0f} s", flush=True)
