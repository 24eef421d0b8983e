// Whatever authors and translators write as a format, filling it in ends with a text or a FormatException.

#include "engine/Engine.h"
#include "foundation/extensions/CompositeFormat.h"
#include "foundation/extensions/Culture.h"

using namespace merivo;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Engine engine;
    std::string_view format(reinterpret_cast<const char*>(data), size);
    for (const char* culture : {"en-US", "nb-NO"}) {
        Culture::SetName(culture);
        for (Value value : {Value(-1234567), Value(uint8_t(9)), Value(0.1f), Value(-1e30), Value(true), Value("Mia")})
            try {
                FormatValue(format, value);
            } catch (const FormatException&) {
            }
    }
    try {
        CompositeFormat(format, {"one", "two"});
    } catch (const FormatException&) {
    }
    return 0;
}
