#pragma once

namespace merivo {

/// Lets documents name web views.
void AddWebTypes();

}
