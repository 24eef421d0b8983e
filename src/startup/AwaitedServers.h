#pragma once

#include "binding/Observable.h"
#include "engine/promises/Promise.h"

namespace merivo {

class ErrorNotification;

/// Tells whoever sits in front of a start that can't go on what it waits for: the backend, or the content.
class AwaitedServers final : public ObservableComponent {
    TYPE(AwaitedServers, ObservableComponent)
    static void Describe(TypeBuilder<AwaitedServers>& type);

public:
    /// A server that says nothing for so many seconds isn't waited for to the end.
    static bool IsKnownToBeOffline(double patience);
    /// Whoever stays signed in on this device has all that it takes.
    static bool CanDoWithoutInternet();
    static Ref<ErrorNotification> CreateErrorMissingContent(const std::string& details = {});
    /// Whoever waits for this, and sees only a ring that turns, reads why as long as nothing comes.
    static void TellOfSilence(const Promise<>& awaited);

protected:
    /// Not before: whoever shows what there is to say must be there as well.
    void Started() override;
    void OnDestroyed() override;

private:
    /// The first start can do nothing without the texts, also where the backend answers.
    static bool IsWithoutContent();
    void TellOfMissingBackend();
    void TellOfMissingContent();
    void ShowThatItTakesTime();
    void Await(const Ref<ErrorNotification>& news, bool (*isThere)());
    void Count(int change);

    BoolObservable isAwaiting;
    int awaited = 0; ///< both can be away at once
};

}
