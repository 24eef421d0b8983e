/*
 * Reports a row as selected to its listeners, once until it is initialized again.
 */
#include "startup/login/SelectableLoginScheme.h"

#include "engine/drawing/Sprite.h"

namespace merivo {

void SelectableLoginScheme::Describe(TypeBuilder<SelectableLoginScheme>& type) {
    type.Field("schemeType", &SelectableLoginScheme::schemeType)
        .Property("SchemeType", &SelectableLoginScheme::SchemeType)
        .Property("Icon", &SelectableLoginScheme::icon)
        .Property("DisplayName", &SelectableLoginScheme::displayName)
        .Property("IsSelected", &SelectableLoginScheme::isSelected)
        .Refers(&SelectableLoginScheme::selected);
}

void SelectableLoginScheme::Initialize() {
    // Listeners of an earlier choice would otherwise be called again, so new ones have to
    // subscribe after this.
    selected.RemoveAllListeners();
    isSelected.Set(this, false);
}

void SelectableLoginScheme::Select() {
    // A second click on a selected row raises nothing.
    if (isSelected.Set(this, true)) selected.Invoke(this);
}

}
