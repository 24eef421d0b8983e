#include "engine/drawing/Camera.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/files/Files.h"
#include "engine/text/TextLayout.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CornerImage.h"
#include "engine/ui/Mask.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/UiPainter.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

/// Looks at what a learner would see.
struct PictureTest : EngineTest {
    PictureTest() {
        Screen::Resize(200, 100);
        canvas = Object("Canvas")->AddComponent<Canvas>();
    }
    template <class T = Image>
    Ref<T> Add(Rect place, Color color, const Ref<SceneObject>& parent = {}) {
        auto graphic = Object("Box", parent ? parent : Ref(&canvas->Host()))->template AddComponent<T>();
        auto& rect = graphic->Rect();
        rect.SetPivot({0, 0});
        rect.SetAnchorMin({0, 0});
        rect.SetAnchorMax({0, 0});
        rect.SetAnchoredPosition(place.Min());
        rect.SetSizeDelta(place.Size());
        graphic->SetColor(color);
        return graphic;
    }
    void Look() {
        Step();
        picture = Renderer::TakePicture();
        if (const char* folder = std::getenv("PICTURES"))
            Files::Write(std::string(folder) + "/" + testing::UnitTest::GetInstance()->current_test_info()->name() + ".png",
                         picture->EncodePng());
    }
    Color32 At(int x, int y) { return picture->Pixels()[y * picture->Width() + x]; }

    Ref<Canvas> canvas;
    Ref<Texture> picture;
};

/// Words on a canvas, as text components draw them.
class Words : public Graphic {
    TYPE(Words, Graphic)
public:
    void BuildMesh(MeshBuilder& mesh) override {
        TextLayout layout;
        TextStyle style;
        style.size = size;
        layout.SetText(text);
        layout.SetStyle(style);
        layout.SetBox(Rect().Rect());
        TextMesh built;
        layout.BuildMesh(built, GetColor(), PixelsPerUnit());
        for (auto& quad : built.quads) mesh.AddQuad(quad.place, quad.color, quad.texture);
        mesh.SetGlyphs(built.page);
    }
    std::string text = "Hand gloves";
    float size = 14;
};

TEST_F(PictureTest, First) {
    Screen::Resize(400, 300);
    Add({0, 0, 400, 300}, Color::White());
    Add({10, 10, 50, 50}, Color::Red());
    Add({40, 40, 50, 50}, {0, 0, 1, 0.5f});
    Add<CornerImage>({110, 20, 60, 60}, Color::Blue())->SetUniform(20);
    auto pill = Add<CornerImage>({180, 20, 100, 30}, {0.2f, 0.6f, 0.4f, 1});
    auto ring = Add<CornerImage>({180, 60, 40, 40}, {0.2f, 0.6f, 0.4f, 1});
    ring->SetBorderWidth(5);
    auto glow = Add<CornerImage>({240, 70, 60, 60}, {1, 0.3f, 0.4f, 1});
    glow->SetFalloff(30);
    auto edge = Add<CornerImage>({310, 20, 60, 60}, {0.3f, 0.3f, 0.4f, 1});
    edge->SetEdge(CornerImage::Side::Top, 20);
    Add<Words>({184, 22, 100, 22}, Color::White());
    Add<Words>({10, 110, 200, 22}, Color::Black());
    auto turned = Add({20, 160, 50, 50}, Color::Red());
    turned->Host().SetLocalRotation(Quaternion::Euler({0, 0, 10}));
    for (int i = 0; i < 8; i++) {
        auto pie = Add({100 + i * 35.0f, 140, 30, 30}, Color::Black());
        pie->SetFilled(true);
        pie->SetFillAmount((i + 1) / 8.0f);
    }
    auto view = Add({100, 180, 100, 60}, {0.8f, 0.8f, 1, 1});
    view->Host().AddComponent<Mask>();
    Add<CornerImage>({-20, -10, 60, 60}, Color::Blue(), &view->Host());
    Add<Words>({60, 20, 200, 22}, Color::Black(), &view->Host());
    auto round = Add<CornerImage>({220, 180, 80, 80}, {0.8f, 0.8f, 1, 1});
    round->Host().AddComponent<Mask>();
    Add({0, 0, 80, 40}, Color::Red(), &round->Host());
    Add<Words>({0, 45, 200, 22}, Color::Black(), &round->Host());
    Look();

}

}

}
