#include "binding/SetNotify.h"

namespace merivo {

const NotifyResult& NotifyResult::AlsoNotify(std::initializer_list<std::string_view> propertyNames) const {
    if (didNotify)
        for (auto name : propertyNames)
            viewModel->PropertyChanged().Invoke(&viewModel->SharedPart(), {std::string(name)});
    return *this;
}

const NotifyResult& NotifyResult::AlsoNotify(const Property* property) const {
    if (didNotify && property && property->get) {
        Shared& sender = viewModel->SharedPart();
        viewModel->PropertyChanged().Invoke(&sender, {std::string(property->name), property->get(sender)});
    }
    return *this;
}

}
