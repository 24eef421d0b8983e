#include "services/backend/requests/ProductRequests.h"

#include "services/config/App.h"

namespace merivo {

void ScheduleIdRequest::FillUrl(UrlParameters& url) const { url.Segment("token", App::Info::ProductName()); }

void GetDetailedSchedules::FillUrl(UrlParameters& url) const {
    auto product = App::Info::Product();
    if (!product) throw InvalidOperationException("The backend hasn't told of the product yet.");
    url.Segment("product_id", std::to_string(product->id));
}

}
