#pragma once

namespace merivo {

/// Moves what has a `Body2D`.
class Physics2D {
public:
    // The engine's calls: a step of `Clock::FixedStep`, and once a frame the places in between.
    static void Step();
    static void Show(double sinceLastStep);
};

/// Lets documents name the components of this folder.
void AddPhysics2DTypes();

}
