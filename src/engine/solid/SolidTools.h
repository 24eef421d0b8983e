#pragma once

#include "engine/drawing/GraphicsProgram.h"

namespace merivo {

/// What drawing solid things takes on the graphics card, made once. Its numbers are names of the driver.
class SolidTools {
public:
    static SolidTools& Get();

    /// Draws points whose colours are ready.
    struct Program {
        GraphicsProgram program;
        int projection = program.Uniform("projection"), eye = program.Uniform("eye"), sky = program.Uniform("sky");
        // Of the picture, where it has one.
        int frame = program.Uniform("frame"), layer = program.Uniform("layer"), ground = program.Uniform("ground");
    };
    Program plain, pictured, mapped;

    /// Throws things onto a floor, along the sun.
    struct Shadow {
        GraphicsProgram program;
        int projection = program.Uniform("projection"), along = program.Uniform("along");
        int zero = program.Uniform("zero"), x = program.Uniform("x"), z = program.Uniform("z");
        int limits = program.Uniform("limits"), shade = program.Uniform("shade");
    } shadow;

    /// Darkens floors softly where something touches them.
    struct Touch {
        GraphicsProgram program;
        int projection = program.Uniform("projection");
    } touch;

    unsigned stillPoints = 0, movingPoints = 0, indices = 0;
    unsigned stillLayout = 0, movingLayout = 0;
    unsigned lightMap = 0;

private:
    SolidTools();
    unsigned MakeLayout(unsigned points) const;
};

}
