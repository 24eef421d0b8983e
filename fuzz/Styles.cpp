// Whatever is downloaded as a style sheet: reading it ends, and styling a screen with what was read ends too.

#include "engine/Engine.h"
#include "engine/log/Console.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Text.h"
#include "ui/Ui.h"
#include "ui/styling/FrondleElement.h"
#include "ui/styling/Frondler.h"

using namespace merivo;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Console::SetSink([](const LogLine&) {});
    Engine engine;
    AddUi();
    auto page = SceneObject::Create("Page");
    page->AddComponent<Canvas>();
    auto above = page;
    // Twelve boxes, each inside the one before, with "a" and "d" on all of them and "c" and "b"
    // taking turns. Selectors that look at ancestors thus find many ways to match.
    for (int depth = 0; depth < 12; depth++) {
        above = SceneObject::Create("Box", above.Get());
        above->AddComponent<Image>();
        FrondleElement::AddComponentInitializedWith(above, {"a", depth % 2 ? "b" : "c"}, "d");
    }
    // Six siblings in the innermost box, plain text and rich text by turns, for rules that depend
    // on neighbours.
    for (int i = 0; i < 6; i++) {
        auto text = SceneObject::Create("Text", above.Get());
        if (i % 2) text->AddComponent<Text>()->SetText("Text");
        else text->AddComponent<RichTextUi>()->SetText("<b>Text</b>");
        FrondleElement::AddComponentInitializedWith(text, {"a"});
    }
    auto source = page->AddComponent<StringCssSource>();
    page->AddComponent<Frondler>();
    try {
        // The whole tree stands before the sheet arrives. A refused sheet does not end the run:
        // the step below still takes place.
        source->SetCSS(std::string(reinterpret_cast<const char*>(data), size));
    } catch (const Exception&) { // the sheet is refused
    }
    engine.Step();
    return 0;
}
