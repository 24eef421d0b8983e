#pragma once

namespace merivo {

/// Names the components of panels, lists and texts for documents.
void AddGui();

}
