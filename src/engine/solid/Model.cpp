/*
 * Turns the text of a glTF file into a tree of scene objects with renderers, materials, pictures
 * and clips. Reading goes through the nodes first, then gives renderers to the nodes that have a
 * mesh, and attaches the clips to the top object last. Meshes, materials and pictures are kept in
 * maps by their numbers, so repeated references share one result. Everything is mirrored along x
 * on the way in, so places, turns, matrices and the order of triangle corners must change
 * together. Content that breaks the rules ends the reading, while some things that can't be shown
 * only cause a warning.
 */
#include "engine/solid/Model.h"

#include "engine/core/Exceptions.h"
#include "engine/drawing/Picture.h"
#include "engine/log/Console.h"
#include "engine/resources/FileBeingRead.h"
#include "engine/solid/AnimationClip.h"
#include "engine/solid/Backs.h"
#include "engine/solid/GltfFile.h"
#include "engine/solid/MeshDetail.h"
#include "engine/solid/SkinnedMesh.h"

namespace merivo {

namespace {

using Fields = const Json&;

Vector3 Mirrored(Vector3 place) { return {-place.x, place.y, place.z}; }
// Mirroring along x keeps a turn about x and reverses turns about y and z: 30 degrees about y
// become -30.
Quaternion Mirrored(Quaternion turn) { return {turn.x, -turn.y, -turn.z, turn.w}; }
Matrix Mirrored(Matrix place) {
    // This is the matrix with the mirror applied on both sides: the first row and first column
    // change sign, except for the corner they share, where the two signs cancel. Rows and columns
    // are treated alike, so it holds for either layout.
    for (int i = 1; i < 4; i++) place.m[0][i] = -place.m[0][i], place.m[i][0] = -place.m[i][0];
    return place;
}

Vector3 ToVector(const float* numbers) { return {numbers[0], numbers[1], numbers[2]}; }
Quaternion ToQuaternion(const float* numbers) {
    return Quaternion{numbers[0], numbers[1], numbers[2], numbers[3]}.Normalized();
}

/// Files have light as it adds up, materials have colours as screens show them.
Color ToScreen(const std::array<float, 4>& linear) {
    // Clamping comes first because a negative number has no such power. Light of 0.5 becomes about
    // 0.73. The fourth number is opacity, not light, and is only clamped.
    auto part = [](float value) { return std::pow(Clamp01(value), 1 / 2.2f); };
    return {part(linear[0]), part(linear[1]), part(linear[2]), Clamp01(linear[3])};
}

class Reader {
public:
    explicit Reader(std::string_view text) : file(text) {}

    Ref<SceneObject> Read() {
        try {
            return ReadTrees();
        } catch (...) {
            // Objects and their components hold each other, so they must be told.
            for (auto& object : objects) DestroyNow(object);
            throw;
        }
    }

private:
    Ref<SceneObject> ReadTrees() {
        // There is a slot for each node from the start. An empty one means that the node hasn't
        // been read, which `ReadNode` and `ReadRenderer` both test.
        objects.resize(file.Items("nodes").size());
        size_t first = GltfFile::OptionalIndex(file.Document(), "scene").value_or(0);
        auto& roots = GltfFile::List(file.Item("scenes", first), "nodes");
        Ref<SceneObject> top;
        // A single root becomes the top itself. With none or several, an empty object is made to
        // hold them.
        if (roots.size() != 1) top = New<SceneObject>();
        for (auto& root : roots) {
            auto made = ReadNode(root, top.Get(), 0);
            if (!top) top = made;
        }
        // Skins refer to objects that may come later.
        for (auto& [node, object] : solids) ReadRenderer(file.Item("nodes", node), *object);
        if (!file.Items("animations").empty()) ReadClips(*top);
        return top;
    }

    static void Lose(const std::string& what) {
        Console::Warning(FileBeingRead::Name() + " is shown without " + what + ".");
    }

    // Objects

    Ref<SceneObject> ReadNode(const Json& number, SceneObject* parent, int depth) {
        if (!number.is_number_unsigned()) GltfFile::Fail("a node is no whole number");
        auto index = number.get<size_t>();
        auto& node = file.Item("nodes", index);
        // A filled slot means the node was reached before, through a second parent or a circle.
        // The slot is filled before the children are read, so 0 to 1 to 0 ends at the second visit
        // to 0. The depth limit keeps a long chain from using up the stack.
        if (objects[index] || depth > 100) GltfFile::Fail("its nodes are no tree");
        auto object = objects[index] = New<SceneObject>();
        object->SetName(NameOf(node, "Node", index));
        if (parent) object->SetParent(parent, Keep::LocalPlacement);
        ReadPlace(node, *object);
        if (Member(node, "mesh")) solids.emplace_back(index, object);
        for (auto& child : GltfFile::List(node, "children")) ReadNode(child, object.Get(), depth + 1);
        return object;
    }

    static std::string NameOf(Fields fields, const char* kind, size_t index) {
        std::string name = TextMember(fields, "name");
        // An unnamed node 3 becomes "Node3". `ReadClip` builds bone names with the same kind and
        // number, so its tracks carry the names of the objects made here.
        return name.empty() ? kind + std::to_string(index) : name;
    }

    static void ReadPlace(Fields node, SceneObject& object) {
        // A matrix takes the place of the three separate members, which are then not read. Without
        // it, missing members mean no move, no turn and a scale of 1.
        if (Member(node, "matrix")) return ReadMatrix(node, object);
        object.SetLocalPosition(Mirrored(ToVector(GltfFile::Numbers<3>(node, "translation", {}).data())));
        object.SetLocalRotation(Mirrored(ToQuaternion(GltfFile::Numbers<4>(node, "rotation", {0, 0, 0, 1}).data())));
        object.SetLocalScale(ToVector(GltfFile::Numbers<3>(node, "scale", {1, 1, 1}).data()));
    }

    static void ReadMatrix(Fields node, SceneObject& object) {
        auto numbers = GltfFile::Numbers<16>(node, "matrix", {});
        Vector3 right = ToVector(&numbers[0]), up = ToVector(&numbers[4]), forward = ToVector(&numbers[8]);
        // No turn can express a mirrored set of axes, so the sign goes into the x scale, as the
        // rotation is made from forward and up alone. With right (-2, 0, 0), up (0, 1, 0) and
        // forward (0, 0, 1), the product is -2 and the scale becomes (-2, 1, 1).
        float side = Dot(Cross(up, forward), right) < 0 ? -1 : 1;
        object.SetLocalPosition(Mirrored(ToVector(&numbers[12])));
        object.SetLocalRotation(Mirrored(Quaternion::Looking(forward, up)));
        object.SetLocalScale({right.Length() * side, up.Length(), forward.Length()});
    }

    void ReadRenderer(Fields node, SceneObject& object) {
        size_t index = GltfFile::Index(node, "mesh");
        auto skin = GltfFile::OptionalIndex(node, "skin");
        auto& [mesh, materials] = ReadMesh(index, skin);
        auto renderer = skin ? object.AddComponent<SkinnedMesh>() : object.AddComponent<MeshRenderer>();
        renderer->SetMesh(mesh);
        renderer->ShareMaterials(materials);
        auto* extras = Member(node, "extras");
        auto* casts = extras ? Member(*extras, "castShadow") : nullptr;
        // Only a plain `false` switches the shadow off. A missing member or a value of another
        // kind leaves it on.
        renderer->SetCastsShadow(!casts || *casts != false);
        if (!skin) return;
        std::vector<Ref<SceneObject>> bones;
        for (auto& joint : GltfFile::List(file.Item("skins", *skin), "joints")) {
            // What is no whole number gets the first number past the end, so the next check
            // catches it together with numbers too high and nodes outside the scene that was read.
            // Bones keep the order of the joints, because influences and rest places count by it.
            size_t place = joint.is_number_unsigned() ? joint.get<size_t>() : objects.size();
            if (place >= objects.size() || !objects[place]) GltfFile::Fail("a skin follows a node that isn't there");
            bones.push_back(objects[place]);
        }
        As<SkinnedMesh>(renderer)->SetBones(std::move(bones));
    }

    // Meshes

    struct Solid {
        Ref<Mesh> mesh;
        std::vector<Ref<Material>> materials;
    };

    const Solid& ReadMesh(size_t index, std::optional<size_t> skin) {
        // The skin is part of the key because its rest places are stored in the mesh data: one
        // mesh used with two skins is made twice.
        auto [known, isNew] = meshes.try_emplace({index, skin});
        if (!isNew) return known->second;
        auto& fields = file.Item("meshes", index);
        Mesh::Data data;
        std::vector<bool> partsWithBacks;
        if (skin) ReadRestPlaces(*skin, data);
        auto* extras = Member(fields, "extras");
        // Names are filled in before any part is read, so that `ReadShapes` finds each shape by
        // its number. An entry that is no text keeps its place with an empty name, which is
        // replaced there.
        for (auto& name : extras ? GltfFile::List(*extras, "targetNames") : GltfFile::List(fields, "targetNames"))
            data.shapes.push_back({name.is_string() ? name.get<std::string>() : "", {}});
        for (auto& primitive : GltfFile::List(fields, "primitives")) {
            // Modes 0 to 3 are points and lines. Skipping one before anything is added keeps
            // parts, materials and `partsWithBacks` in step, with one entry each for every part
            // that is kept.
            if (GltfFile::OptionalIndex(primitive, "mode").value_or(Triangles) < Triangles) {
                Lose("the lines or points of " + NameOf(fields, "Mesh", index));
                continue;
            }
            ReadPart(primitive, data);
            auto material = GltfFile::OptionalIndex(primitive, "material");
            known->second.materials.push_back(material ? ReadMaterial(*material) : New<Material>());
            auto* hasBacks = material ? Member(file.Item("materials", *material), "doubleSided") : nullptr;
            partsWithBacks.push_back(hasBacks && *hasBacks == true);
        }
        // This needs the flags of all parts, and must come before the data is moved into the mesh.
        AddBacks(data, partsWithBacks);
        known->second.mesh = New<Mesh>(std::move(data));
        known->second.mesh->SetName(NameOf(fields, "Mesh", index));
        if (auto& mesh = *known->second.mesh; !mesh.Influences().empty()) MeshDetail::Begin(mesh);
        return known->second;
    }

    void ReadRestPlaces(size_t skin, Mesh::Data& data) {
        auto& fields = file.Item("skins", skin);
        size_t count = GltfFile::List(fields, "joints").size();
        // Influences hold the number of a bone in one byte, so 255 is the highest that fits.
        if (count == 0 || count > 256) GltfFile::Fail("a skin has " + std::to_string(count) + " bones");
        data.restPlaces.resize(count);
        auto accessor = GltfFile::OptionalIndex(fields, "inverseBindMatrices");
        if (!accessor) return;
        auto numbers = file.Numbers(*accessor, 16);
        if (numbers.size() < count * 16) GltfFile::Fail("a skin lacks places of its bones");
        for (size_t i = 0; i < count; i++) {
            // The numbers are copied in the order of the file, so a column there becomes a row of
            // `m`.
            std::copy_n(&numbers[i * 16], 16, &data.restPlaces[i].m[0][0]);
            data.restPlaces[i] = Mirrored(data.restPlaces[i]);
        }
    }

    // The values are those of the glTF format, so strips are 5 and fans 6.
    enum Mode { Triangles = 4, Strip, Fan };

    /// Three corners for each triangle, however the file lists them.
    static std::vector<uint32_t> Separated(const std::vector<uint32_t>& indices, size_t mode) {
        // Corners left over at the end are dropped: of 7 indices, 6 remain. `ReadPart` relies on
        // whole triangles when it swaps corners.
        if (mode == Triangles) return {indices.begin(), indices.end() - indices.size() % 3};
        if (mode > Fan) GltfFile::Fail("there is no mode " + std::to_string(mode));
        std::vector<uint32_t> separated;
        for (size_t i = 2; i < indices.size(); i++) {
            // Every second triangle of a strip runs the other way, so two of its corners are
            // swapped to make all face the same side. Corners 0 1 2 3 give 0 1 2 and 1 3 2 as a
            // strip, and 0 1 2 and 0 2 3 as a fan.
            bool isTurned = mode == Strip && i % 2 == 1;
            size_t first = mode == Fan ? 0 : i - 2;
            for (size_t corner : {first, isTurned ? i : i - 1, isTurned ? i - 1 : i})
                separated.push_back(indices[corner]);
        }
        return separated;
    }

    /// Where the picture of a part lies on it.
    struct OnPicture {
        std::string list = "TEXCOORD_0";
        std::array<float, 2> offset{}, scale{1, 1};
        float sine = 0, cosine = 1;

        Vector2 At(const float* uv) const {
            float x = uv[0] * scale[0], y = uv[1] * scale[1];
            // Scale comes first, then the turn, then the offset. The result is flipped because the
            // file counts from the upper edge: without any change, (0.25, 0.75) becomes (0.25,
            // 0.25).
            return {offset[0] + cosine * x + sine * y, 1 - (offset[1] - sine * x + cosine * y)};
        }
    };
    OnPicture FindOnPicture(Fields primitive) const {
        OnPicture found;
        auto material = GltfFile::OptionalIndex(primitive, "material");
        auto* body = material ? Member(file.Item("materials", *material), "pbrMetallicRoughness") : nullptr;
        auto* texture = body ? Member(*body, "baseColorTexture") : nullptr;
        if (!texture) return found;
        auto list = GltfFile::OptionalIndex(*texture, "texCoord");
        if (auto* change = GltfFile::Extension(*texture, "KHR_texture_transform")) {
            found.offset = GltfFile::Numbers<2>(*change, "offset", found.offset);
            found.scale = GltfFile::Numbers<2>(*change, "scale", found.scale);
            float angle = GltfFile::Number(*change, "rotation", 0);
            found.sine = std::sin(angle);
            found.cosine = std::cos(angle);
            // The list named by the transform wins over the one named by the texture itself.
            if (auto other = GltfFile::OptionalIndex(*change, "texCoord")) list = other;
        }
        if (list) found.list = "TEXCOORD_" + std::to_string(*list);
        return found;
    }

    /// Vertices that no triangle uses stay behind: exporters let several parts share one long list.
    void ReadPart(Fields primitive, Mesh::Data& data) {
        auto* attributes = Member(primitive, "attributes");
        if (!attributes) GltfFile::Fail("a mesh has no vertices");
        auto positions = file.Numbers(GltfFile::Index(*attributes, "POSITION"), 3);
        size_t count = positions.size() / 3;
        std::vector<uint32_t> indices;
        if (auto accessor = GltfFile::OptionalIndex(primitive, "indices")) indices = file.Indices(*accessor);
        else
            for (uint32_t i = 0; i < count; i++) indices.push_back(i);
        indices = Separated(indices, GltfFile::OptionalIndex(primitive, "mode").value_or(Triangles));

        constexpr auto unused = ~0u;
        // `places` leads from a vertex number in the file to the one in the mesh, and `used` leads
        // back, in order of first use. If the mesh has 100 vertices already, the triangle 7 3 9 is
        // taken as 7 9 3: these become 100, 101 and 102, and `used` holds 7 9 3.
        std::vector<uint32_t> places(count, unused), used;
        auto first = static_cast<uint32_t>(data.vertices.size());
        // The part starts where the index list ends now, so it must be added before its own
        // indices.
        data.parts.push_back({static_cast<uint32_t>(data.indices.size()), static_cast<uint32_t>(indices.size())});
        data.indices.reserve(data.indices.size() + indices.size());
        for (size_t i = 0; i < indices.size(); i++) {
            // Positions 0, 1, 2 take corners 0, 2, 1, and position 4 takes corner 5.
            uint32_t index = indices[i / 3 * 3 + (3 - i % 3) % 3]; // mirrored triangles run the other way round
            if (index >= count) GltfFile::Fail("a triangle has corners that aren't there");
            if (places[index] == unused) {
                places[index] = first + static_cast<uint32_t>(used.size());
                used.push_back(index);
            }
            data.indices.push_back(places[index]);
        }
        data.vertices.reserve(first + used.size());

        auto read = [&](const char* name, size_t width) {
            auto accessor = GltfFile::OptionalIndex(*attributes, name);
            auto numbers = accessor ? file.Numbers(*accessor, width) : std::vector<float>();
            // Each list must cover all positions, not only the used ones. As every number in
            // `used` is below `count`, the loops that follow need no checks of their own. A
            // missing attribute gives an empty list.
            if (accessor && numbers.size() < count * width) GltfFile::Fail(std::string(name) + " is too short");
            return numbers;
        };
        auto onPicture = FindOnPicture(primitive);
        auto normals = read("NORMAL", 3), uvs = read(onPicture.list.c_str(), 2);
        size_t colorWidth = ColorWidth(*attributes);
        auto colors = read("COLOR_0", colorWidth);
        for (uint32_t from : used) {
            auto& vertex = data.vertices.emplace_back();
            vertex.position = Mirrored(ToVector(&positions[from * 3]));
            if (!normals.empty()) vertex.normal = Mirrored(ToVector(&normals[from * 3]));
            if (!uvs.empty()) vertex.uv = onPicture.At(&uvs[from * 2]);
            if (!colors.empty()) {
                const float* color = &colors[from * colorWidth];
                vertex.color = {color[0], color[1], color[2], colorWidth == 4 ? color[3] : 1};
            }
        }
        // The vertices and indices of the part must be complete by now, since the normals are
        // computed from them.
        if (normals.empty()) ComputeNormals(data, data.parts.back());
        if (!data.restPlaces.empty()) ReadInfluences(read("JOINTS_0", 4), read("WEIGHTS_0", 4), used, data);
        ReadShapes(GltfFile::List(primitive, "targets"), count, used, first, data);
    }

    size_t ColorWidth(Fields attributes) const {
        auto accessor = GltfFile::OptionalIndex(attributes, "COLOR_0");
        return accessor && TextMember(file.Item("accessors", *accessor), "type") == "VEC3" ? 3 : 4;
    }

    static void ComputeNormals(Mesh::Data& data, const Mesh::Part& part) {
        for (uint32_t i = part.firstIndex; i < part.firstIndex + part.indexCount; i += 3) {
            auto corner = [&](uint32_t k) -> Mesh::Vertex& { return data.vertices[data.indices[i + k]]; };
            // The product is longer for larger triangles, so they count for more in the sum, which
            // isn't brought to length 1 here. Places are mirrored and corners swapped already; the
            // two signs cancel, and the normal is the mirror image of the one in the file.
            Vector3 normal = Cross(corner(1).position - corner(0).position, corner(2).position - corner(0).position);
            for (uint32_t k = 0; k < 3; k++) corner(k).normal += normal;
        }
    }

    static void ReadInfluences(const std::vector<float>& joints, const std::vector<float>& weights,
                               const std::vector<uint32_t>& used, Mesh::Data& data) {
        data.influences.reserve(data.influences.size() + used.size());
        for (uint32_t from : used) {
            auto& influence = data.influences.emplace_back();
            // The entry is added before this test, so influences stay in step with the vertices
            // even in a part that has none.
            if (joints.empty() || weights.empty()) continue;
            float sum = 0;
            for (int i = 0; i < 4; i++) sum += std::max(0.0f, weights[from * 4 + i]);
            // Weights above zero are packed to the front and scaled to a sum of 1: 0.5, 0, 0.3, 0
            // become 0.625 and 0.375. If none is above zero, the vertex follows no bone.
            for (int i = 0, count = 0; sum > 0 && i < 4; i++) {
                float joint = joints[from * 4 + i], weight = weights[from * 4 + i];
                if (weight <= 0) continue;
                // Written as a negation so that a joint that is not a number fails too. The upper
                // bound also keeps the cast to one byte in range.
                if (!(joint >= 0 && joint < static_cast<float>(data.restPlaces.size())))
                    GltfFile::Fail("a vertex follows a bone that isn't there");
                influence.bones[count] = static_cast<uint8_t>(joint);
                influence.weights[count++] = weight / sum;
            }
        }
    }

    void ReadShapes(const Json& targets, size_t count, const std::vector<uint32_t>& used, uint32_t first,
                    Mesh::Data& data) {
        for (size_t t = 0; t < targets.size(); t++) {
            // Shapes are matched by number across the parts: target 0 of each part adds to the
            // same shape, at vertices counted from that part's `first`.
            if (data.shapes.size() <= t) data.shapes.emplace_back();
            auto& shape = data.shapes[t];
            if (shape.name.empty()) shape.name = "Shape" + std::to_string(t);
            auto read = [&](const char* name) {
                auto accessor = GltfFile::OptionalIndex(targets[t], name);
                // A list that is left out reads as zeros, so a shape may change only places or
                // only normals.
                auto numbers = accessor ? file.Numbers(*accessor, 3) : std::vector<float>(count * 3);
                if (numbers.size() < count * 3) GltfFile::Fail("the shape " + shape.name + " is too short");
                return numbers;
            };
            auto moves = read("POSITION"), turns = read("NORMAL");
            for (size_t i = 0; i < used.size(); i++) {
                Vector3 move = ToVector(&moves[used[i] * 3]), turn = ToVector(&turns[used[i] * 3]);
                // Only vertices that the shape changes are stored.
                if (move == Vector3() && turn == Vector3()) continue;
                shape.changes.push_back({first + static_cast<uint32_t>(i), Mirrored(move), Mirrored(turn)});
            }
            shape.changes.shrink_to_fit();
        }
    }

    // Materials

    const Ref<Material>& ReadMaterial(size_t index) {
        auto& material = materials[index];
        if (material) return material;
        auto& fields = file.Item("materials", index);
        // Stands in for a missing section, so that every value read from it falls back to its
        // default.
        static const Json none = Json::object();
        auto* found = Member(fields, "pbrMetallicRoughness");
        const Json& body = found ? *found : none;
        material = New<Material>();
        material->SetName(NameOf(fields, "Material", index));
        auto glow = GltfFile::Numbers<3>(fields, "emissiveFactor", {});
        Material::Surface surface;
        surface.color = ToScreen(GltfFile::Numbers<4>(body, "baseColorFactor", {1, 1, 1, 1}));
        surface.glow = ToScreen({glow[0], glow[1], glow[2], 1});
        // Gloss is the reverse of roughness: 0.3 gives 0.7, and a missing value gives 0.
        surface.gloss = 1 - Clamp01(GltfFile::Number(body, "roughnessFactor", 1));
        // This depends on the name alone, so renaming the material in the file changes how it
        // looks.
        if (material->Name() == "Skin") surface.softness = 0.45f;
        surface.isSeeThrough = TextMember(fields, "alphaMode") == "BLEND";
        surface.isLit = !GltfFile::Extension(fields, "KHR_materials_unlit");
        material->SetSurface(surface);
        if (auto* texture = Member(body, "baseColorTexture")) material->SetMainTexture(ReadTexture(*texture));
        return material;
    }

    Ref<Texture> ReadTexture(Fields reference) {
        size_t image = GltfFile::Index(file.Item("textures", GltfFile::Index(reference, "index")), "source");
        // The key is the image and not the texture, so textures with the same image share one
        // picture. If it can't be decoded the entry stays empty, and later requests get that empty
        // entry without a second warning.
        auto [known, isNew] = textures.try_emplace(image);
        if (!isNew) return known->second;
        auto& fields = file.Item("images", image);
        auto texture = New<Texture>();
        texture->SetName(NameOf(fields, "Picture", image));
        auto view = GltfFile::OptionalIndex(fields, "bufferView");
        if (view && texture->Decode(file.View(*view))) known->second = texture;
        else Lose("the picture " + texture->Name() + (view ? "" : ", which isn't in the file"));
        return known->second;
    }

    // Clips

    void ReadClips(SceneObject& top) {
        std::vector<Ref<AnimationClip>> clips;
        auto& animations = file.Items("animations");
        for (size_t i = 0; i < animations.size(); i++) {
            auto clip = New<AnimationClip>();
            clip->SetName(NameOf(animations[i], "Clip", i));
            ReadClip(animations[i], *clip);
            clips.push_back(clip);
        }
        top.AddComponent<ModelClips>()->SetAll(std::move(clips));
    }

    void ReadClip(Fields fields, AnimationClip& clip) {
        if (auto* extras = Member(fields, "extras")) {
            auto* loops = Member(*extras, "loop");
            clip.isLooping = loops && *loops == true;
            // With extras but no speed given, the speed is set to 0.
            clip.speed = GltfFile::Number(*extras, "speed", 0);
        }
        auto& samplers = GltfFile::List(fields, "samplers");
        for (auto& channel : GltfFile::List(fields, "channels")) {
            auto* target = Member(channel, "target");
            auto node = target ? GltfFile::OptionalIndex(*target, "node") : std::nullopt;
            size_t sampler = GltfFile::Index(channel, "sampler");
            // The format lets a channel leave out its node; such a channel moves nothing here.
            if (!node) continue;
            if (sampler >= samplers.size()) GltfFile::Fail("a clip lacks the numbers of a movement");
            std::string bone = NameOf(file.Item("nodes", *node), "Node", *node), path = TextMember(*target, "path");
            // A file has separate channels for the place, turn and scale of a bone, and they are
            // joined in one track found by name. Inserting may move the list, so the iterator it
            // returns is used from then on.
            auto track = std::ranges::find(clip.tracks, bone, &AnimationClip::Track::bone);
            if (track == clip.tracks.end()) track = clip.tracks.insert(track, {bone, {}, {}, {}});
            auto place = [](const float* numbers) { return Mirrored(ToVector(numbers)); };
            auto turn = [](const float* numbers) { return Mirrored(ToQuaternion(numbers)); };
            if (path == "translation") ReadKeys(samplers[sampler], 3, track->positions, clip.length, place);
            else if (path == "rotation") ReadKeys(samplers[sampler], 4, track->rotations, clip.length, turn);
            else if (path == "scale") ReadKeys(samplers[sampler], 3, track->scales, clip.length, ToVector);
        }
    }

    template <class T, class Convert>
    void ReadKeys(Fields sampler, size_t width, Keys<T>& keys, float& length, Convert convert) {
        std::string kind = TextMember(sampler, "interpolation");
        bool isCurved = kind == "CUBICSPLINE"; // its keys have a slope before and one after them
        auto times = file.Numbers(GltfFile::Index(sampler, "input"), 1);
        auto numbers = file.Numbers(GltfFile::Index(sampler, "output"), width);
        // A curved key holds the slope before it, its value and the slope after it. With a width
        // of 3 that is 9 numbers, so the value of key 2 starts at 2 * 9 + 3 = 21.
        size_t step = isCurved ? 3 * width : width;
        if (times.empty() || numbers.size() < times.size() * step) GltfFile::Fail("a clip has times without values");
        // Equal times are allowed, falling ones are not.
        if (!std::ranges::is_sorted(times) || times.front() < 0) GltfFile::Fail("a clip runs backwards");
        keys = {{}, {}, kind == "STEP"};
        for (size_t i = 0; i < times.size(); i++) {
            const float* value = &numbers[i * step + (isCurved ? width : 0)];
            // The pieces go in before the key itself, which keeps the times in order. The first
            // key has no curve leading to it.
            if (isCurved && i > 0) AddCurve(times[i - 1], times[i], value, width, keys, convert);
            keys.times.push_back(times[i]);
            keys.values.push_back(convert(value));
        }
        // The clip lasts as long as the latest key of all its channels.
        length = std::max(length, times.back());
    }

    /// Straight pieces in place of a curve that ends at `to`.
    template <class T, class Convert>
    static void AddCurve(float start, float end, const float* to, size_t width, Keys<T>& keys, Convert convert) {
        constexpr int pieces = 6;
        // Counted back from the value at `to`: the slope before it is one width away and the
        // previous value three. There must be a key before this one.
        const float *from = to - 3 * width, *slopeOut = from + width, *slopeIn = to - width;
        // Only the five points between the keys are added, as the caller adds the keys themselves.
        // From 1 to 2.2 seconds they lie at 1.2, 1.4, 1.6, 1.8 and 2.
        for (int piece = 1; piece < pieces; piece++) {
            // Slopes are per second, so they are multiplied by the time between the keys. Halfway,
            // each value counts half and the slopes count 0.125 and -0.125 of that time. `value`
            // has room for the four numbers of a turn, which `convert` brings back to length 1.
            float t = piece / float{pieces}, t2 = t * t, t3 = t2 * t, seconds = end - start, value[4] = {};
            for (size_t i = 0; i < width; i++)
                value[i] = (2 * t3 - 3 * t2 + 1) * from[i] + (t3 - 2 * t2 + t) * seconds * slopeOut[i] +
                           (3 * t2 - 2 * t3) * to[i] + (t3 - t2) * seconds * slopeIn[i];
            keys.times.push_back(start + t * seconds);
            keys.values.push_back(convert(value));
        }
    }

    GltfFile file;
    std::vector<Ref<SceneObject>> objects; ///< by node
    // Nodes with a mesh and their objects, waiting until the whole tree is there.
    std::vector<std::pair<size_t, Ref<SceneObject>>> solids;
    // References into a map stay valid as it grows, which `ReadMesh` and `ReadMaterial` need for
    // what they return.
    std::map<std::pair<size_t, std::optional<size_t>>, Solid> meshes;
    std::map<size_t, Ref<Material>> materials;
    std::map<size_t, Ref<Texture>> textures;
};

}

// The text must stay in place until this returns. Errors of the JSON library become a
// `FormatException`, while others pass through unchanged.
Ref<SceneObject> Model::Read(std::string_view file) {
    try {
        return Reader(file).Read();
    } catch (const Json::exception&) {
        throw FormatException("its JSON part lacks something.");
    }
}

}
