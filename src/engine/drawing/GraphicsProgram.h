#pragma once

#include <initializer_list>
#include <string>

namespace merivo {

/// What the graphics card does with vertices and pixels. It stays until the process ends.
class GraphicsProgram {
public:
    /// The sources go without version and precision. `attributes` are the inputs of the first, numbered from 0.
    GraphicsProgram(const std::string& vertexSource, const std::string& fragmentSource,
                    std::initializer_list<const char*> attributes);

    void Use() const;
    int Uniform(const char* name) const;

private:
    unsigned program;
};

}
