#pragma once

#include "ui/components/Registry.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

/// One of the panels over the scene. None where the scene doesn't have it; it is still one to play in.
inline Ref<XuiShowable> FindShowable(const std::string& name) {
    try {
        return Registry::UI().Get<XuiShowable>(name);
    } catch (const Exception&) {
        return {};
    }
}

}
