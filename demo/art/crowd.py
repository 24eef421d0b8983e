"""Six customers: what the app's character index says about them, and what paint.py paints."""

PEOPLE = {
    "Ingrid": dict(about="Customer, 72, likes to talk about her garden", sex="f", skin="#f2c7ae", hair="#dcd8d2", eyes="#6c96b4", kind="MediumStraight", brow="#a39b94",
                   shapes=dict(thinlips=20, glasses=100, old=85), values=dict(EyeScale=.98),
                   lips=(.86, .50, .50), blush=1.15, age=1, frame="#7a3f5c", freckles=.3,
                   jacket="#8d78b8", top="#fbf6ee", dots="#d98aa0", bottom="#57566e", shoes="#6d5560", edge="#7c67a8"),
    "Linh": dict(about="Customer, 23, studies and is always in a hurry", sex="f", skin="#f1c8a2", hair="#2a2126", eyes="#5a3a28", kind="LongStraight", brow="#2f2423",
                 shapes=dict(slim=55, almond=100), values=dict(HairBoneScale=1.0),
                 lips=(.92, .46, .44), blush=1.1, shadow=(.80, .62, .60), nails="#e2695c", jacket="#f08a6c", top="#fdf8ef", stripes="#3f5f8f", bottom="#44608c", jeans=1, shoes="#f4efe6", edge="#df7657"),
    "Nia": dict(about="Customer, 38, cooks for a large family", sex="f", skin="#8a5538", hair="#33211d", eyes="#3d241a", kind="Dreads", brow="#1f1412",
                shapes=dict(round=45, fulllips=65), values=dict(HairBoneScale=1.0),
                lips=(.96, .50, .52), blush=.7, shadow=(.72, .60, .78), jacket="#f0b53c", weave=("#d9583f", "#2f8f86"), top="#fff4e2", bottom="#35706e", shoes="#4b2f2a", edge="#2f8f86"),
    "Marek": dict(about="Customer, 46, builds everything himself", sex="m", skin="#efb899", hair="#9a5a34", eyes="#5f8f6e", kind="None", brow="#8a4f2e",
                  shapes=dict(round=90, broad=40, beard=100), values=dict(),
                  lips=(.90, .58, .54), blush=1.5, cropped=.62, age=.35, jacket="#c4453d", checks="#3a2f3b", top="#f6f1e8", bottom="#4c5f80", jeans=1, shoes="#9a6b42", edge="#a93a35"),
    "Omar": dict(about="Customer, 64, knows every price by heart", sex="m", skin="#c98f63", hair="#8f8a86", eyes="#6b4426", kind="ShortStraight", brow="#5d5753",
                 shapes=dict(slim=20, bignose=35, moustache=100, old=55, longface=60), values=dict(),
                 lips=(.88, .56, .52), blush=.8, stubble=.35, age=.75, jacket="#3f6f5c", top="#f1dcb4", knit=1, bottom="#7d6d5a", shoes="#51382c", edge="#35604f"),
    "Leo": dict(about="Customer, 10, buys milk for his grandmother", sex="m", skin="#dca57c", hair="#4a2d1f", eyes="#6a4a2a", kind="ShortStraight", brow="#4a2d1f", hat=True,
                shapes=dict(smallnose=20, child=100), values=dict(EyeScale=1.13, HatScale=1.10, HatOffset=1.7, HairBoneScale=.97),
                lips=(.92, .52, .50), blush=1.35, freckles=1, jacket="#4f9fd0", top="#fff7e6", stripes="#f0a63c", bottom="#5c6478", shoes="#e2574c", edge="#3f88b8")}


def name_of(who, what):
    return f"{who}{what}"


def record(who):
    """The flat form of a record."""
    p = PEOPLE[who]
    r = {"Name": who, "Gender": {"f": "Female", "m": "Male"}[p["sex"]], "Description": p["about"], "Actor": "ActorBaseMesh" + p["sex"].upper(),
         "FaceTexture": name_of(who, "Face"), "BodyTexture": name_of(who, "Body"), "OutfitTexture": name_of(who, "Outfit"),
         "Hat": bool(p.get("hat")), "HairType": p["kind"], "HairColor": p["hair"], "EyeColor": p["eyes"], "SkinColor": p["skin"], **p["values"]}
    r["BlendShapes"] = [[n, w] for n, w in p["shapes"].items()]
    return r


def xml():
    """The document that CharacterIndex.ParseCharacters reads."""
    kinds = {bool: "Bool", float: "Float", int: "Float", str: "String"}
    out = ["<Characters>"]
    for who in PEOPLE:
        r = record(who)
        out += [" <Character>", f"  <ResourceId>customer-{who.lower()}</ResourceId>", "  <OptionalData>"]
        for k in ("Hat", "HairType", "HairColor", "EyeColor", "SkinColor", "HairBoneScale", "HatScale", "HatOffset", "EyeScale"):
            if k in r:
                v, kind = r[k], kinds[type(r[k])]
                if k.endswith("Color"):
                    v, kind = "FF" + v[1:].upper(), "Color"          # alpha, red, green, blue
                out.append(f"   <OptionalData{kind}><Name>{k}</Name><Value>{str(v).lower() if kind == 'Bool' else v}</Value></OptionalData{kind}>")
        out.append("  </OptionalData>")
        out += [f"  <{k}>{r[k]}</{k}>" for k in ("Gender", "Description", "Name", "Actor", "FaceTexture", "BodyTexture", "OutfitTexture")]
        out.append("  <BlendShapes>")
        out += [f"   <CharacterBlendShape><Name>{n}</Name><Weight>{w}</Weight></CharacterBlendShape>" for n, w in r["BlendShapes"]]
        out += ["  </BlendShapes>", " </Character>"]
    return "\n".join(out + ["</Characters>", ""])


if __name__ == "__main__":
    import os
    place = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "product", "content", "CharacterIndex.xml")
    open(place, "w").write(xml())
