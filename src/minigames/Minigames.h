#pragma once

namespace merivo {

/// Before the first scene: names the panels and documents of quizzes, and who reads these.
void AddMinigames();

}
