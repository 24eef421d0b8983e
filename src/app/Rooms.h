#pragma once

namespace merivo {

/// Makes the classes of all rooms known to documents, and has them ready for the first scene. Call it once, before
/// that.
void AddRooms();

}
