#pragma once

#include "engine/solid/Mesh.h"

namespace merivo {

/// Lets the marked parts be seen from behind as well, such as leaves and cloth: only one side of a triangle shows.
/// Modelling programs mark nearly everything, so bodies without a hole stay as they are.
void AddBacks(Mesh::Data& data, const std::vector<bool>& parts);

}
