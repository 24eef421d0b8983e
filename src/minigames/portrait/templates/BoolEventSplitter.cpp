/*
 * Registers both events and ReceiveValue, whose argument decides which of the two is raised.
 */
#include "minigames/portrait/templates/BoolEventSplitter.h"

namespace merivo::portrait {

void BoolEventSplitter::Describe(TypeBuilder<BoolEventSplitter>& type) {
    type.Field("onTrue", &BoolEventSplitter::onTrue)
        .Field("onFalse", &BoolEventSplitter::onFalse)
        .Method("ReceiveValue", &BoolEventSplitter::ReceiveValue, {"value"});
}

}
