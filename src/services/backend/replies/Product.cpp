#include "services/backend/replies/Product.h"

#include "engine/records/Scalars.h"
#include "engine/time/Clock.h"

namespace merivo::backend {

void Schedule::Describe(TypeBuilder<Schedule>& type) {
    type.Field("id", &Schedule::id)
        .Field("token", &Schedule::token)
        .Field("status", &Schedule::status)
        .Field("title", &Schedule::title)
        .Field("titles", &Schedule::titles)
        .Field("description", &Schedule::description)
        .Field("descriptions", &Schedule::descriptions);
}

void ProductType::Describe(TypeBuilder<ProductType>& type) {
    type.Field("label", &ProductType::label)
        .Field("description", &ProductType::description)
        .Field("open_with", &ProductType::openWith);
}

void ScenarioStub::Describe(TypeBuilder<ScenarioStub>& type) {
    type.Field("id", &ScenarioStub::id).Field("token", &ScenarioStub::token).Field("title", &ScenarioStub::title);
}

void Scenario::Describe(TypeBuilder<Scenario>& type) {
    type.Extends<ScenarioStub>().Field("titles", &Scenario::titles);
}

void ProductStub::Describe(TypeBuilder<ProductStub>& type) {
    type.Field("id", &ProductStub::id)
        .Field("title", &ProductStub::title)
        .Field("titles", &ProductStub::titles)
        .Field("image", &ProductStub::image)
        .Field("active", &ProductStub::isActive)
        .Field("playable", &ProductStub::isPlayable)
        .Field("minigame", &ProductStub::minigame)
        .Field("badge", &ProductStub::badge)
        .Field("type", &ProductStub::productType);
}

void Product::Describe(TypeBuilder<Product>& type) {
    type.Extends<ProductStub>()
        .Field("description", &Product::description)
        .Field("descriptions", &Product::descriptions)
        .Field("schedule", &Product::schedule)
        .Field("schedules", &Product::schedules)
        .Field("scenarios", &Product::scenarios);
}

void ScheduleDetail::Describe(TypeBuilder<ScheduleDetail>& type) {
    type.Field("id", &ScheduleDetail::id)
        .Field("product_id", &ScheduleDetail::productId)
        .Field("token", &ScheduleDetail::token)
        .Field("title", &ScheduleDetail::title)
        .Field("description_short", &ScheduleDetail::descriptionsShort)
        .Field("description_long", &ScheduleDetail::descriptionsLong)
        .Field("active_from", &ScheduleDetail::activeFrom)
        .Field("active_to", &ScheduleDetail::activeTo);
}

bool ScheduleDetail::IsActive() const { return activeFrom <= Clock::Now() && Clock::Now() < activeTo; }

std::string ScheduleDetail::ToText() const {
    auto write = [](const Time& time) { return WriteScalar(TypeOf<Time>(), &time); };
    auto description = descriptionsShort.find("en-US");
    return "Schedule [" + std::to_string(id) + "|" + token + "] - " + write(activeFrom) + " -> " + write(activeTo) +
           " | " + (description != descriptionsShort.end() ? description->second : "");
}

void ScheduleIdContainer::Describe(TypeBuilder<ScheduleIdContainer>& type) {
    type.Field("schedule", &ScheduleIdContainer::shedule);
}

void ScheduleIdContainer::TurkishDelight::Describe(TypeBuilder<TurkishDelight>& type) {
    type.Field("id", &TurkishDelight::id);
}

}
