#pragma once

namespace merivo {

/// Lets documents name the components of the UI library.
void AddUi();

}
