/*
 * Drags and steps a row of cards with a simulated pointer, then fits pictures into rectangles of
 * other proportions. The fixture builds the list and notes each index it tells of. The tests let
 * frames pass with Step and Run, then measure how far a card lies from the middle. The picture
 * tests set a sprite, wait a frame and read back the part that is shown.
 */
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CornerImage.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "ui/components/AspectRatioPreserver.h"
#include "ui/components/XuiStickyScroll.h"

namespace merivo {

namespace {

struct StickyScrollTest : ScreenTest {
    StickyScrollTest() {
        AddUi();
        std::string cards;
        // Five cards of 100 by 80 stand in a list 300 wide, so the content is wider than the view
        // and has to scroll.
        for (int i = 0; i < 5; i++)
            cards += std::string(i ? ", " : "") + R"({"name": ")" + std::to_string(i) +
                     R"(", "rect": {"sizeDelta": [100, 80]}, "components": ["Image"]})";
        list = Show<XuiStickyScroll>(R"({"name": "List", "rect": {"sizeDelta": [300, 100]}, "components": [
            {"type": "ScrollView", "content": "Content", "vertical": false}, "XuiStickyScroll"], "children": [
            {"name": "Content", "components": ["RowLayout", "FitToContent"], "children": [)" +
                                     cards + "]}]}");
        // The listener is added before LoadItems so that the first index, 0, is noted too.
        list->OnCurrentIndexChange().AddListener([this](int index) { told += std::to_string(index); });
        Step();
        list->LoadItems();
        Run(0.1);
    }
    /// From the middle of the list.
    float Distance(int index) {
        auto& content = list->GetComponent<ScrollView>()->Content()->Host();
        return content.Children()[index]->Position().x - list->Host().Position().x;
    }
    // Spreads the way evenly over the steps, one frame each, and leaves the pointer pressed. The
    // number of steps thus sets the speed, and the caller decides when to release.
    void Drag(float way, int steps) {
        pointer.Press(200, 150);
        Step();
        for (int i = 0; i < steps; i++) {
            pointer.MoveBy(way / static_cast<float>(steps), 0);
            Step();
        }
    }
    Ref<XuiStickyScroll> list;
    std::string told;
};

TEST_F(StickyScrollTest, TheCurrentCardGlidesToTheMiddle) {
    EXPECT_EQ(told, "0");
    EXPECT_NEAR(Distance(0), 0, 0.01);
    EXPECT_NEAR(list->CurrentItem()->Host().LocalScale().x, 1, 1e-3);
    // At the first card there is nothing before it, so this call must tell nothing: told later
    // reads 012 without a repeated 0.
    list->PrevItem();
    list->NextItem();
    Run(0.1);
    // After 0.1 s the card is still on its way; a jump would already have brought it to 0.
    EXPECT_GT(Distance(1), 10);
    Run(0.3);
    EXPECT_NEAR(Distance(1), 0, 0.01);
    // Card 3 is two places from the current card 1 and is dimmed to 0.75.
    EXPECT_NEAR(list->GetComponent<ScrollView>()->Content()->Host().Children()[3]->GetComponent<CanvasGroup>()->Alpha(),
                0.75, 1e-3);

    // 80 to the left in 20 frames is 4 a frame. The rest of 0.3 s before the release leaves no
    // swing, so the way alone decides.
    Drag(-80, 20);
    Run(0.3);
    pointer.Release();
    Run(0.5);
    EXPECT_EQ(told, "012");
    EXPECT_NEAR(Distance(2), 0, 0.01);

    // 60 in 3 frames is 20 a frame, released while moving. It still goes on by a single card.
    Drag(-60, 3);
    pointer.Release();
    Run(2);
    EXPECT_EQ(told, "0123") << "however fast";
    EXPECT_NEAR(Distance(3), 0, 0.01);

    // A tap is no reason to stand still from then on.
    pointer.MoveTo(200, 150);
    pointer.Press();
    Step();
    pointer.Release();
    Run(0.5);
    Drag(60, 20);
    pointer.Release();
    Run(1);
    EXPECT_EQ(told, "01232");
    list->NextItem();
    Run(0.5);

    // The middle of the list shifts with its width, so the current card has to be placed again
    // within one frame.
    list->Host().Rect()->SetSizeDelta({240, 100});
    Step();
    EXPECT_NEAR(Distance(3), 0, 0.01) << "also on a screen that was turned";

    // A movement that was cut off doesn't hold up the next one.
    list->PrevItem();
    Run(0.1);
    list->Host().SetActive(false);
    // The item is set while the list is inactive and its glide has stopped halfway; after waking,
    // the list must still arrive at card 2.
    list->SetAndStickItem(list->CurrentItem());
    Step();
    list->Host().SetActive(true);
    Run(0.5);
    EXPECT_NEAR(Distance(2), 0, 0.01);
}

TEST_F(StickyScrollTest, APictureFillsItsRectangleWithItsMiddle) {
    struct Row {
        int width, height;
        Vector2 size;
        Rect shown;
    };
    // The largest part with the rectangle's proportions is cut from the middle. For 400 by 200 in
    // a square that is 200 by 200, starting at (400 - 200) / 2 = 100. For 200 by 400 at two to one
    // it is 200 by 100, starting at (400 - 100) / 2 = 150.
    for (auto& row : {Row{400, 200, {100, 100}, {100, 0, 200, 200}}, Row{200, 400, {200, 100}, {0, 150, 200, 100}},
                      Row{100, 50, {200, 100}, {0, 0, 100, 50}}}) {
        auto image = ShowImage("Picture", {}, {}, row.size);
        image->Host().AddComponent<AspectRatioPreserver>();
        Step();
        image->SetSprite(New<Sprite>(New<Texture>(row.width, row.height)));
        Step();
        auto shown = image->GetSprite();
        EXPECT_EQ(shown->Rect(), row.shown);
        Step();
        // As long as the size stays the same, the same sprite object is kept instead of a new one
        // being cut each frame.
        EXPECT_EQ(image->GetSprite(), shown);
        image->Rect().SetSizeDelta({50, 50});
        Step();
        const Vector2 part = image->GetSprite()->Rect().Size();
        EXPECT_EQ(part, (Vector2{1, 1} * static_cast<float>(std::min(row.width, row.height)))) << "cut anew";
        // An emptied picture has to get through a frame as well.
        image->SetSprite({});
        Step();
    }
}

TEST_F(StickyScrollTest, ARoundPictureGetsATextureOfItsOwn) {
    auto round = SceneObject::Create("Round", &ShowImage("Frame")->Host())->AddComponent<CornerImage>();
    round->Rect().SetSizeDelta({100, 100});
    round->Host().AddComponent<AspectRatioPreserver>();
    auto whole = New<Texture>(401, 200);
    round->SetSprite(New<Sprite>(whole));
    Step();
    auto shown = round->GetSprite();
    EXPECT_NE(shown->GetTexture(), whole);
    // The rectangle starts at 0 because the new texture holds just the cut square. The width of
    // 401 leaves 201 over, which can't be halved into whole pixels.
    EXPECT_EQ(shown->Rect(), (Rect{0, 0, 200, 200}));
}

}

}
