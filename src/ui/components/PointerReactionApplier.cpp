#include "ui/components/PointerReactionApplier.h"

#include "ui/components/InteractionAnimations.h"
#include "ui/styling/HtmlColorUtility.h"

namespace merivo {

template <class Animation>
static Ref<XuiInteractionAnimation> Add(SceneObject& element) {
    return element.GetOrAddComponent<Animation>();
}

void PointerReactionApplier::Setup(const CssDeclaration& declaration) {
    static constexpr std::pair<std::string_view, Ref<XuiInteractionAnimation> (*)(SceneObject&)> animations[] = {
        {"outline", &Add<ui::OutlineAnimation>},
        {"glow", &Add<ui::GlowAnimation>},
        {"scale", &Add<ui::ScaleAnimation>},
        {"rotate-image", &Add<ui::RotateImageAnimation>},
        {"inline-shadow", &Add<ui::InlineShadowAnimation>},
        {"color-text", &Add<ui::ColorTextAnimation>},
        {"inline", &Add<ui::InlineAnimation>},
        {"vibrate", &Add<ui::VibrateAnimation>}};
    static constexpr std::pair<std::string_view, void (PointerReaction::*)(bool)> states[] = {
        {"hover", &PointerReaction::SetOnHover},
        {"press", &PointerReaction::SetOnPress},
        {"select", &PointerReaction::SetOnSelect},
        {"disable", &PointerReaction::SetOnDisable}};

    std::istringstream words(declaration.term.text);
    std::string word;
    words >> word;
    auto known = std::ranges::find(animations, word, [](auto& entry) { return entry.first; });
    if (known == std::end(animations)) return;
    auto animation = known->second(Host());
    for (auto& [state, set] : states)
        if (declaration.name == state) (*animation.*set)(true);
    if (auto text = As<ui::ColorTextAnimation>(animation))
        while (words >> word)
            if (auto color = HtmlColorUtility::TryParse(word)) text->SetTargetColor(*color);
}

}
