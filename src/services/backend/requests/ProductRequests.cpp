#include "services/backend/requests/ProductRequests.h"

#include "services/config/App.h"

namespace merivo {

void ScheduleIdRequest::FillUrl(UrlParameters& url) const { url.Segment("token", App::Info::ProductName()); }

}
