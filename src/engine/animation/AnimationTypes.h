#pragma once

namespace merivo {

/// Lets documents name animators, and finds clips in model files.
void AddAnimationTypes();

}
