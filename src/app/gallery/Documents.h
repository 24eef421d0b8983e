#pragma once

#include "engine/promises/Promise.h"

namespace merivo {

/// Has downloaded documents read that only come after the sign-in otherwise, one after the other. Pages of the gallery
/// have nobody signed in.
Promise<> ReadDocuments(std::vector<std::string> names);

}
