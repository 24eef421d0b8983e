/*
 * Mirrors the content of its rectangle or not, by the app's current language.
 */
#include "gui/panels/TurnsWithLanguage.h"

#include "services/config/App.h"
#include "services/texts/Languages.h"

namespace merivo {

void TurnsWithLanguage::Localize() {
    Host().Rect()->SetMirrorsContent(Languages::IsReadFromRight(App::State::Language()));
}

}
