#pragma once

namespace merivo {

/// Makes all kinds of elements known, with the pages and panels that play them.
void AddKinds();

}
