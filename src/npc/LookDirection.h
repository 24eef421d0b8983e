#pragma once

namespace merivo {

/// Where eyes go, as seen from their face.
enum class LookDirection { UpLeft, Up, UpRight, Left, Forward, Right, DownLeft, Down, DownRight, Target };

}
