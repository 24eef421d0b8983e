#include "ui/Ui.h"

#include "ui/components/XuiMovable.h"

namespace merivo {

void AddUi() {
    Types::Add<XuiMovable>();
    Types::Add<XuiMovableSlideShow>();
    Types::Add<XuiShowable>();
}

}
