#include "startup/onboarding/TryAgain.h"

#include "engine/log/Console.h"
#include "foundation/events/EventBus.h"
#include "model/notifications/Notification.h"
#include "services/texts/Texts.h"
#include "startup/NetworkFailure.h"

namespace merivo {

void TryAgainAfterwards(const std::exception_ptr& failure, const Action<>& retry) {
    Console::Exception(failure);
    auto error = New<ErrorNotification>(Texts::Get(IsNetworkFailure(failure) ? "connection_problem" : "error_generic"),
                                        Texts::Get("generic_error.title"));
    EventBus::Publish(error);
    if (retry) error->WhenConsumed().Then([retry] { retry(); });
    error->Expire(5);
}

}
