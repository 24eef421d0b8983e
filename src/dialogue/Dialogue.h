#pragma once

namespace merivo {

/// Before the first scene: names the document that has the dialogues, and the classes that it and scenes refer to.
void AddDialogue();

}
