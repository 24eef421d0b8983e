#pragma once

namespace merivo {

/// Lets documents name the components of the start and the sign-in.
void AddStartup();

}
