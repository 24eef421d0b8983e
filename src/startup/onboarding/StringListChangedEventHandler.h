#pragma once

#include "binding/CustomChangeHandlers.h"

namespace merivo {

using StringListEvent = Event<std::vector<std::string>>;

/// Carries lists of texts from a view model to what lets the learner choose from them.
class StringListChangedEventHandler final : public CustomPropertyChangedEventHandler<std::vector<std::string>> {
    TYPE(StringListChangedEventHandler, CustomPropertyChangedEventHandler<std::vector<std::string>>)
};

}
