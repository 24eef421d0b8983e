#pragma once

#include <string>

namespace merivo {

/// What the device is made of, for those who look into a learner's trouble with it. Empty or 0 where the system doesn't
/// tell.
struct SystemFacts {
    static const SystemFacts& Get();

    std::string model, operatingSystem, processor;
    int memoryMegabytes = 0, graphicsMemoryMegabytes = 0;
    std::string graphicsDevice, graphicsVendor;
    int shaderLevel = 0;  ///< 300 for version 3.00 of the shading language
    std::string language; ///< a locale: "nb-NO"
    std::string build;    ///< each build of the program has its own
};

}
