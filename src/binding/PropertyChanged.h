#pragma once

#include "engine/events/Event.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Says which property of a view model has changed.
struct PropertyChangedEventArgs {
    std::string propertyName;
    std::optional<Value> value{}; ///< the new one; without it listeners read the property themselves
    bool isForced = false;        ///< to be shown even when it equals what was shown last

    std::string ToText() const { return "EventArgs :" + propertyName; }
};

/// Its listeners get the view model and what changed.
using PropertyChangedEventHandler = Event<Ref<Shared>, PropertyChangedEventArgs>;

/// A view model, as bindings see it.
class INotifyPropertyChanged {
    INTERFACE(INotifyPropertyChanged)
    virtual PropertyChangedEventHandler& PropertyChanged() = 0;
};

}
