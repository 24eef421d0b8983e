/*
 * Turns one style declaration into a reaction on the element. Setup takes the first word of the
 * value as the kind of animation and finds it in a table, whose function gets or adds that
 * component. SwitchOn then uses the declaration's name to choose the state that the component
 * follows.
 */
#include "ui/components/PointerReactionApplier.h"

#include "ui/components/InteractionAnimations.h"
#include "ui/styling/HtmlColorUtility.h"

namespace merivo {

// Gives each instance of the member template the same plain signature, so that its address fits
// into the table in Setup.
template <class TAnimation>
static Ref<PointerReaction> Apply(PointerReactionApplier& applier, std::string_view propertyName) {
    return applier.ApplyAnimation<TAnimation>(propertyName);
}

void PointerReactionApplier::SwitchOn(PointerReaction& animation, std::string_view propertyName) {
    static constexpr std::pair<std::string_view, void (PointerReaction::*)(bool)> states[] = {
        {"hover", &PointerReaction::SetOnHover},
        {"press", &PointerReaction::SetOnPress},
        {"select", &PointerReaction::SetOnSelect},
        {"disable", &PointerReaction::SetOnDisable}};
    // A name outside the table switches nothing on, though ApplyAnimation has already added the
    // component by then.
    for (auto& [state, set] : states)
        if (propertyName == state) (animation.*set)(true);
}

void PointerReactionApplier::Setup(const CssDeclaration& declaration) {
    using Application = Ref<PointerReaction> (*)(PointerReactionApplier&, std::string_view);
    static constexpr std::pair<std::string_view, Application> animations[] = {
        {"outline", &Apply<ui::OutlineAnimation>},
        {"glow", &Apply<ui::GlowAnimation>},
        {"scale", &Apply<ui::ScaleAnimation>},
        {"rotate-image", &Apply<ui::RotateImageAnimation>},
        {"inline-shadow", &Apply<ui::InlineShadowAnimation>},
        {"color-text", &Apply<ui::ColorTextAnimation>},
        {"inline", &Apply<ui::InlineAnimation>},
        {"vibrate", &Apply<ui::VibrateAnimation>}};

    std::istringstream words(declaration.term.text);
    std::string word;
    words >> word;
    auto known = std::ranges::find(animations, word, [](auto& entry) { return entry.first; });
    // An empty value or an unknown first word ends here, before any component is added.
    if (known == std::end(animations)) return;
    auto animation = known->second(*this, declaration.name);
    // Only this animation reads further words. For `color-text gold` the loop tries "gold"; words
    // that aren't colours are skipped, and each colour found is passed on in turn.
    if (auto text = As<ui::ColorTextAnimation>(animation))
        while (words >> word)
            if (auto color = HtmlColorUtility::TryParse(word)) text->SetTargetColor(*color);
}

}
