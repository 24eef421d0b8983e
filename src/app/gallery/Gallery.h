#pragma once

namespace merivo {

/// Names the components of the gallery's pages for documents.
void AddGallery();

}
