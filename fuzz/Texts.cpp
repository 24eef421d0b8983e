// Whatever is downloaded as a manifest or as the texts, reading it ends with a result or a FormatException; and a
// manifest that was read can be written and read again.

#include "services/texts/Texts.h"
#include "engine/Engine.h"
#include "engine/log/Console.h"
#include "engine/records/XmlConverter.h"
#include "services/content/Versions.h"

using namespace merivo;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Console::SetSink([](const LogLine&) {});
    Engine engine;
    std::string text(reinterpret_cast<const char*>(data), size);
    try {
        std::string written = Versions::Read(text).Write();
        if (Versions::Read(written).Write() != written) __builtin_trap();
    } catch (const XmlException&) {
    }
    try {
        Texts::HandleTextsReady(text);
        Texts::Get("btn_ok", "norwegian");
    } catch (const FormatException&) {
    }
    return 0;
}
