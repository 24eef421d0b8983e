#pragma once

namespace merivo {

/// Before the first scene: names the documents that characters are made from, and the classes that these refer to.
void AddNpc();

}
