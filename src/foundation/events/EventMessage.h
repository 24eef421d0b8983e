#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Base of everything that is published on the event bus. Each instance is published once.
class EventMessage : public Shared {
    TYPE(EventMessage, Shared)
public:
    /// A message that must not go unheard is reported when it does.
    virtual bool RequiresSubscribers() const { return false; }
    virtual bool AllowRepublish() const { return false; }

protected:
    /// Nobody ever subscribed to a message of this class or its bases.
    virtual void OnPublishedWithNoSubscribers() {}
    /// Somebody had subscribed, but nobody is left.
    virtual void OnPublishedAfterAllSubscribersLeft() {}

private:
    friend class EventBus;
    bool isPublished = false;
};

}
