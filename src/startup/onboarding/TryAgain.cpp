/*
 * Maps a failure to one of two texts and runs the optional retry only once the notification has
 * been consumed, so an empty retry just informs.
 */
#include "startup/onboarding/TryAgain.h"

#include "model/notifications/Notification.h"
#include "services/texts/Texts.h"
#include "startup/NetworkFailure.h"

namespace merivo {

void TryAgainAfterwards(const std::exception_ptr& failure, const Action<>& retry) {
    const char* reason = IsNetworkFailure(failure) ? "connection_problem" : "error_generic";
    auto error = ErrorNotification::Tell(Texts::Get(reason), 5);
    if (retry) error->WhenConsumed().Then([retry] { retry(); });
}

}
