/*
 * Holds the look of a surface and counts its changes, so that whoever keeps something made from it
 * can compare versions. The setters raise `version` only when a value really differs.
 */
#include "engine/solid/Material.h"

namespace merivo {

void Material::Describe(TypeBuilder<Material>& type) {
    // `SetColor` has two overloads, so the types are spelled out to pick the one without a name.
    type.Field("surface", &Material::surface)
        .Property<const Color& (Material::*)() const, void (Material::*)(Color)>("color", &Material::GetColor,
                                                                                 &Material::SetColor)
        .Property("texture", &Material::MainTexture, &Material::SetMainTexture);
}

void Material::Surface::Describe(TypeBuilder<Surface>& type) {
    type.Field("color", &Surface::color)
        .Field("glow", &Surface::glow)
        .Field("gloss", &Surface::gloss)
        .Field("softness", &Surface::softness)
        .Field("isSeeThrough", &Surface::isSeeThrough)
        .Field("isLit", &Surface::isLit);
}

void Material::SetColor(std::string_view name, Color value) {
    if (name == "_Color" || name == "_BaseColor" || name == "_HairTint") SetColor(value);
}

void Material::SetTexture(std::string_view name, const Ref<Texture>& value) {
    if (name == "_MainTex") SetMainTexture(value);
}

void Material::SetColor(Color value) {
    Surface changed = surface;
    changed.color = value;
    SetSurface(changed);
}

void Material::SetSurface(const Surface& value) {
    if (surface == value) return;
    surface = value;
    version++;
}

// The picture is compared too: the same texture may have got other content since, and that counts
// as a change.
void Material::SetMainTexture(const Ref<Texture>& value) {
    if (texture == value && picture == (value ? value->Content() : nullptr)) return;
    texture = value;
    picture = value ? value->Content() : nullptr;
    version++;
}

// Texture and picture are shared with the copy, while its version starts anew at 1.
Ref<Material> Material::Copy() const {
    auto copy = New<Material>();
    copy->SetName(Name());
    copy->surface = surface;
    copy->texture = texture;
    copy->picture = picture;
    return copy;
}

}
