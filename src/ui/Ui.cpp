#include "ui/Ui.h"

#include "ui/components/XuiButtonCollection.h"
#include "ui/components/XuiMovable.h"

namespace merivo {

void AddUi() {
    Types::Add<XuiButton>();
    Types::Add<XuiButtonCollection>();
    Types::Add<XuiMovable>();
    Types::Add<XuiMovableSlideShow>();
    Types::Add<XuiSelectableButton>();
    Types::Add<XuiShowable>();
}

}
