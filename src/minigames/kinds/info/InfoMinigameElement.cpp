/*
 * Binds the content key "Info" to the element's single field.
 */
#include "minigames/kinds/info/InfoMinigameElement.h"

namespace merivo {

void InfoMinigameElement::Describe(TypeBuilder<InfoMinigameElement>& type) {
    type.Field("Info", &InfoMinigameElement::info);
}

}
