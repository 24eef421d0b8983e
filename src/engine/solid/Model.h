#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

/// Makes a template of a binary glTF file (.glb): each node is an object, bones too, with its name and its place; those
/// with a mesh have a `MeshRenderer`, or a `SkinnedMesh` when bones move it. Its clips are on the topmost object, as
/// `ModelClips`. A file with several trees gets an object above them.
/// What the file counts to the left is to the right here, so that nothing looks mirrored.
class Model {
public:
    /// Throws a FormatException that says what is wrong with the file.
    static Ref<SceneObject> Read(std::string_view file);
};

}
