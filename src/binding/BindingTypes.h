/*
 * Declares the one call that registers the binding types with `Types`.
 */
#pragma once

namespace merivo {

void AddBindingTypes();

}
