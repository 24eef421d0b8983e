// Articles are read whatever their markup looks like.

#include "minigames/framework/wiki/Wiki.h"

#include "engine/Engine.h"
#include "engine/log/Console.h"
#include "engine/promises/Promise.h"

using namespace merivo;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Console::SetSink([](const LogLine&) {});
    Engine engine;
    const std::string text(reinterpret_cast<const char*>(data), size);
    Article article;
    // The input serves as the text and as the keywords, so Resolve meets the same odd markup in
    // both.
    article.text.elements = {{"english", text}};
    article.keywords.elements = {{"english", text}};
    article.Resolve();
    article.GetTitle();
    ConvertBold(text);
    try {
        // Here the input is a whole wiki; only if it is accepted does it serve once more, as the
        // words to search for.
        Wiki::Initialize(text);
    } catch (const Exception&) {
        return 0;
    }
    Wiki::Data().GetArticles(text, 1);
    Wiki::Data().GetCategories();
    return 0;
}
