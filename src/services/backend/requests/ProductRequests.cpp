#include "services/backend/requests/ProductRequests.h"

#include "services/config/App.h"

namespace merivo {

ScheduleIdRequest::ScheduleIdRequest()
    : ApiRequest({"/products/token/{token}", HttpMethod::Get, TokenRequirement::ApiToken},
                 {RequestParameter::Segment("token", [this] { return ProductToken(); })}) {}

std::string ScheduleIdRequest::ProductToken() const { return App::Info::ProductName(); }

std::string GetDetailedSchedules::ProductId() const {
    auto product = App::Info::Product();
    if (!product) throw InvalidOperationException("The backend hasn't told of the product yet.");
    return std::to_string(product->id);
}

GetDetailedSchedules::GetDetailedSchedules()
    : ApiRequest({"/products/{product_id}/schedules", HttpMethod::Get, TokenRequirement::AccessAndApi},
                 {RequestParameter::Segment("product_id", [this] { return ProductId(); })}) {}

}
