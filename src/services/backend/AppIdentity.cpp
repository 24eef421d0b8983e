#include "services/backend/Api.h"
#include "services/backend/requests/ProductRequests.h"
#include "services/config/App.h"

// What `App` tells of the product and the company is the backend's to know.

namespace merivo {

std::optional<backend::Product> App::Info::Product() {
    return New<ProductInfoRequest>()->CachedResult().value_or(std::nullopt);
}
std::optional<backend::Company> App::Info::Company() {
    return New<CompanyInfoRequest>()->CachedResult().value_or(std::nullopt);
}

Promise<> App::Initialize() {
    return Promises::All({API::RequestCache::RequestOrCached(New<ProductInfoRequest>()).AsNonValue(),
                          API::RequestCache::RequestOrCached(New<CompanyInfoRequest>()).AsNonValue()})
        .Then([] {
            // Whoever comes next asks the company how to sign in.
            if (!Info::Company()) throw JsonException("The backend says nothing of the company.");
        });
}

}
