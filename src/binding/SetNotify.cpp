#include "binding/SetNotify.h"

namespace merivo {

static bool isAlwaysNotifying = false;

bool IsAlwaysNotifying() { return isAlwaysNotifying; }

void AlwaysNotifyContext(const std::function<void()>& action) {
    struct Context {
        Context() { isAlwaysNotifying = true; }
        ~Context() { isAlwaysNotifying = false; }
    } context;
    if (!action) throw ArgumentNullException("action");
    action();
}

const NotifyResult& NotifyResult::AlsoNotify(std::initializer_list<std::string_view> propertyNames) const {
    if (didNotify)
        for (auto name : propertyNames)
            viewModel->PropertyChanged().Invoke(&viewModel->SharedPart(), {std::string(name), false});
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
