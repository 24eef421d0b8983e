#pragma once

#include "engine/scene/Component.h"
#include "engine/solid/Material.h"
#include "engine/solid/Mesh.h"

namespace merivo {

/// Shows a mesh at the place of its object. Switched off it hides, and everything else about the object goes on.
class MeshRenderer : public Component {
    TYPE(MeshRenderer, Component)
    static void Describe(TypeBuilder<MeshRenderer>& type);

public:
    const Ref<Mesh>& GetMesh() const { return mesh; }
    void SetMesh(const Ref<Mesh>& value);

    /// One for each part of the mesh. Asking for them makes them this renderer's own: what is changed about them shows
    /// here alone.
    const std::vector<Ref<Material>>& Materials();
    /// A list that was changed is given back as a whole.
    void SetMaterials(std::vector<Ref<Material>> value);
    /// To look at only: others may have the same.
    const std::vector<Ref<Material>>& SharedMaterials() const { return materials; }
    void ShareMaterials(std::vector<Ref<Material>> value);

    bool CastsShadow() const { return castsShadow; }
    void SetCastsShadow(bool value) { castsShadow = value; }

    /// The enabled ones on active objects.
    static const std::vector<MeshRenderer*>& Shown();

    /// For whoever draws: what was made for this one.
    std::shared_ptr<void> drawn;

protected:
    void Enabled() override;
    void Disabled() override;
    void Free() override { drawn = nullptr; }

private:
    Ref<Mesh> mesh;
    std::vector<Ref<Material>> materials;
    bool ownsMaterials = false;
    bool castsShadow = true;
};

}
