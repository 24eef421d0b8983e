#pragma once

namespace merivo {

/// The pages that quizzes have on upright screens, and all they are made of.
void AddPortraitPages();

}
