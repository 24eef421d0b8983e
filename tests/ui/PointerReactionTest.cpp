/*
 * Checks how buttons answer to presses, selection and being disabled. Pointer input, Select and
 * Deselect, or a direct TellInteractable start the reactions; the tests then let time pass and
 * compare size, colour, place and added child objects with the look at rest. What matters
 * throughout is that a reaction ends exactly where it began, even when another one interrupts it.
 */
#include "engine/ui/CornerImage.h"
#include "engine/ui/MeshEffect.h"
#include "engine/ui/RichTextUi.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "ui/components/InteractionAnimations.h"
#include "ui/components/PointerReactionApplier.h"
#include "ui/components/UiEffects.h"
#include "ui/components/XuiButton.h"

namespace merivo {

namespace {

struct PointerReactionTest : ScreenTest {
    PointerReactionTest() { AddUi(); }
    // The argument is pasted into the component list after a comma, so it must hold at least one
    // entry and no trailing comma.
    Ref<XuiSelectableButton> Button(const std::string& reactions) {
        return Show<XuiSelectableButton>(R"({"name": "Answer", "rect": {"sizeDelta": [100, 40]}, "components": [
            {"type": "CornerImage", "corners": "Uniform", "radius": 8, "color": "#808080"}, "XuiSelectableButton", )" +
                                         reactions + R"(], "children": [{"name": "Parts", "children": [
            {"name": "ButtonBackground", "rect": {"sizeDelta": [80, 30]}, "components": [
                {"type": "CornerImage", "corners": "Full", "catchesRays": false}]},
            {"name": "Label", "components": [{"type": "RichTextUi", "text": "Yes", "color": "black",
                "catchesRays": false}]}]}]})");
    }
    // Press and release get a frame each, so that the button sees both as separate changes.
    void Press(const Ref<Component>& element) {
        pointer.Press(element);
        Step();
        pointer.Release();
        Step();
    }
};

TEST_F(PointerReactionTest, APressIsAPulseAndAChoiceLasts) {
    auto button = Button(R"({"type": "ScaleAnimation", "onPress": true, "onSelect": true}, "VibrateAnimation")");
    Step();
    auto scale = [&] { return button->Host().LocalScale().x; };
    Press(button);
    Run(0.1);
    EXPECT_GT(scale(), 1.1);
    // Nothing is selected yet, so the press falls back to exactly 1 by itself.
    Run(0.5);
    EXPECT_EQ(scale(), 1);

    button->Select();
    Press(button);
    Run(0.5);
    EXPECT_NEAR(scale(), 1.25, 1e-4) << "the end of the press leaves the choice alone";
    button->Deselect();
    Run(0.05);
    // Selects and deselects within one frame, in the middle of the way back. The size must still
    // end at 1, so a half-grown size may never be taken for the resting one.
    button->Select();
    button->Deselect();
    Run(0.3);
    EXPECT_EQ(scale(), 1);
}

TEST_F(PointerReactionTest, WhatIsDrawnLargerGrowsAsMuch) {
    // No animation component is listed; the reaction comes from the style sheet, through the class
    // "button" and its press rule.
    auto button = Show<PointerReactionApplier>(R"({"name": "Next", "scale": 3, "rect": {"sizeDelta": [100, 40]},
        "components": ["Image", "XuiButton", "PointerReactionApplier", {"type": "FrondleElement", "class": ["button"]},
                       {"type": "StringCssSource", "cssString": ".button { press: scale }"}, "Frondler"]})");
    Step();
    Press(button);
    Run(0.19);
    // The growth multiplies the authored size: 3 times 1.25 would be 3.75. Adding a fixed 0.25
    // would reach only 3.25 and fail here.
    EXPECT_GT(button->Host().LocalScale().x, 3.5f);
    Run(0.5);
    EXPECT_EQ(button->Host().LocalScale().x, 3);
}

TEST_F(PointerReactionTest, AnObjectWithoutARectangleCanLayItsEffectOverOthers) {
    auto target = ShowImage("Target");
    auto effect = Object("Plain")->AddComponent<InlineShadowEffect>();
    effect->SetTargets({&target->Host()});
    effect->StartEffect();
    Run(0.3);
    // The effect's own object has no rectangle; its one overlay hangs below the target instead.
    EXPECT_EQ(target->Host().Children().size(), 1u);
}

TEST_F(PointerReactionTest, EachReactionShowsAndEndsItsLook) {
    auto button = Button(R"({"type": "ColorTextAnimation", "onDisable": true, "targetColor": "red"},
        {"type": "ColorImageAnimation", "onDisable": true, "targetColor": "#0F0"},
        {"type": "GlowAnimation", "onDisable": true}, {"type": "InlineShadowAnimation", "onDisable": true},
        {"type": "OutlineAnimation", "onDisable": true}, {"type": "RotateImageAnimation", "onDisable": true},
        {"type": "VibrateAnimation", "onDisable": true}, {"type": "InlineAnimation", "onDisable": true},
        {"type": "FadeAnimation", "onDisable": true, "targetValue": 0.5})");
    auto element = Ref(&button->Host());
    auto label = element->FindBelow<RichTextUi>();
    auto background = element->Find("Parts/ButtonBackground");
    // Lets the reactions create their extra objects, so that the copy in the loop is made with
    // them already inside.
    Step();
    // Also in a copy that is made while they are there.
    for (auto& subject : {element, Instantiate(element, element->Parent())}) {
        // Searched below the subject, so that the copy is judged by its own parts and not by those
        // of its source.
        auto label = subject->FindBelow<RichTextUi>();
        auto background = subject->Find("Parts/ButtonBackground");
        auto place = subject->Position();
        Step();
        // Three overlays in a fixed order, which the indices below rely on: the first changes its
        // alpha, the second its scale, and the third carries a colour. A copy that made its own
        // again would have six.
        ASSERT_EQ(background->Children().size(), 3u);
        auto glow = background->Children()[0];
        // The glow takes its size from the button, 100 by 40, but its corners from the background,
        // which is only 80 by 30.
        EXPECT_EQ(glow->Rect()->Size(), Vector2(100, 40));
        EXPECT_EQ(glow->GetComponent<CornerImage>()->GetCorners(), CornerImage::Corners::Full);

        PointerReaction::TellInteractable(*subject, false);
        Run(0.3);
        EXPECT_EQ(label->GetColor(), Color::Red());
        EXPECT_EQ(background->GetComponent<Graphic>()->GetColor(), Color::Green());
        EXPECT_EQ(glow->GetComponent<Graphic>()->GetColor().a, 1);
        EXPECT_EQ(background->Children()[1]->LocalScale().x, 1);
        EXPECT_EQ(background->Children()[2]->GetComponent<Graphic>()->GetColor(), Color::Red());
        EXPECT_EQ(label->GetComponent<Outline>()->GetColor().a, 1);
        // The copy brings an outline along and has to use it, not add a second.
        EXPECT_EQ(label->Host().GetComponents<Outline>().size(), 1u);
        EXPECT_NEAR(subject->LocalEulerAngles().y, 45, 0.01);
        EXPECT_NE(subject->Position(), place);

        PointerReaction::TellInteractable(*subject, true);
        Run(0.3);
        EXPECT_EQ(label->GetColor(), Color::Black());
        EXPECT_EQ(glow->GetComponent<Graphic>()->GetColor().a, 0);
        EXPECT_EQ(background->Children()[1]->LocalScale().x, 0);
        EXPECT_EQ(label->GetComponent<Outline>()->GetColor().a, 0);
        // Compared exactly with the place before the shaking, so no offset may be left over.
        EXPECT_EQ(subject->Position(), place);
    }
}

}

}
