// Whatever the text, reading it ends with a record or an XmlException; and what was read can be written and read again.

#include "Content.h"
#include "engine/records/XmlConverter.h"

using namespace merivo;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Types::Add<Circle>();
    try {
        auto content = XmlConverter::Deserialize<Content>({reinterpret_cast<const char*>(data), size});
        if (!content) return 0;
        std::string written = XmlConverter::Serialize(*content);
        if (XmlConverter::Serialize(*XmlConverter::Deserialize<Content>(written)) != written) __builtin_trap();
    } catch (const XmlException&) {
    }
    return 0;
}
