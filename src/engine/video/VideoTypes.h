#pragma once

namespace merivo {

/// Lets documents name video players.
void AddVideoTypes();

}
