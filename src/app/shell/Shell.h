#pragma once

namespace merivo {

/// Makes the classes of this room known to documents, and has it ready for the first scene. Call it once, before that.
void AddShell();

}
