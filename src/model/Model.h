#pragma once

namespace merivo {

/// Before the first scene: names the documents that the model reads, and the classes that these refer to.
void AddModel();

}
