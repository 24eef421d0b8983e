#pragma once

namespace merivo {

/// Lets documents name audio sources, and finds clips among the app's files.
void AddAudioTypes();

}
