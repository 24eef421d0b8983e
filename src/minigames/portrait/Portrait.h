#pragma once

namespace merivo {

/// What the pages of all kinds are made of on upright screens, and who shows them.
void AddPortraitPages();

}
