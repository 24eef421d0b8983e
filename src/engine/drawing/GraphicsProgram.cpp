/*
 * Builds an OpenGL program from two shader sources and numbers its inputs. Compiling checks
 * nothing by itself: a shader that failed makes the linking fail, and the constructor then throws
 * with the driver's messages on all three steps.
 */
#include "engine/drawing/GraphicsProgram.h"

#include <GLES3/gl3.h>

#include "engine/core/Exceptions.h"
#include "engine/drawing/GraphicsContext.h"

namespace merivo {

static unsigned Compile(GLenum kind, const std::string& source) {
    std::string text = "#version 300 es\nprecision highp float;\nprecision highp sampler2DArray;\n" + source;
    const char* start = text.c_str();
    unsigned shader = glCreateShader(kind);
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    return shader;
}

GraphicsProgram::GraphicsProgram(const std::string& vertexSource, const std::string& fragmentSource,
                                 std::initializer_list<const char*> attributes) {
    GraphicsContext::Require();
    program = glCreateProgram();
    const unsigned shaders[] = {Compile(GL_VERTEX_SHADER, vertexSource), Compile(GL_FRAGMENT_SHADER, fragmentSource)};
    for (unsigned shader : shaders) glAttachShader(program, shader);
    // Only linking puts these numbers into effect, so they must be set before it.
    for (unsigned i = 0; i < attributes.size(); i++) glBindAttribLocation(program, i, attributes.begin()[i]);
    glLinkProgram(program);
    int succeeded;
    glGetProgramiv(program, GL_LINK_STATUS, &succeeded);
    if (!succeeded) {
        // Zeroed, so that a log the driver leaves empty adds nothing.
        char reasons[3][2000] = {};
        glGetProgramInfoLog(program, sizeof reasons[0], nullptr, reasons[0]);
        for (int i = 0; i < 2; i++) glGetShaderInfoLog(shaders[i], sizeof reasons[0], nullptr, reasons[i + 1]);
        throw InvalidOperationException(std::string("The driver refuses a program: ") + reasons[0] + reasons[1] +
                                        reasons[2]);
    }
    // They are only marked here: the driver keeps them while they are attached to the program.
    for (unsigned shader : shaders) glDeleteShader(shader);
}

void GraphicsProgram::Use() const { glUseProgram(program); }

int GraphicsProgram::Uniform(const char* name) const { return glGetUniformLocation(program, name); }

}
