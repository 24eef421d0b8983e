#pragma once

#include "engine/types/TypeBuilder.h"

// What the learning backend answers, as it names things. The content has records of the same names.
namespace merivo::backend {

/// Texts by the language keys of the backend.
using Translations = std::map<std::string, std::string>;

struct Schedule {
    static void Describe(TypeBuilder<Schedule>& type);
    int id = 0;
    std::string token, status, title, description;
    Translations titles, descriptions;
};

struct ProductType {
    static void Describe(TypeBuilder<ProductType>& type);
    std::string label, description, openWith;
};

struct ScenarioStub {
    static void Describe(TypeBuilder<ScenarioStub>& type);
    int id = 0;
    std::string token, title;
};

struct Scenario : ScenarioStub {
    static void Describe(TypeBuilder<Scenario>& type);
    Translations titles;
};

struct ProductStub {
    static void Describe(TypeBuilder<ProductStub>& type);
    int id = 0;
    std::string title, image, minigame, badge;
    Translations titles;
    bool isActive = false, isPlayable = false;
    std::optional<ProductType> productType;
};

struct Product : ProductStub {
    static void Describe(TypeBuilder<Product>& type);
    static constexpr bool IsUsableInPart = true; ///< one odd member keeps nobody out
    std::string description;
    Translations descriptions;
    std::optional<Schedule> schedule; ///< the current one
    std::vector<Schedule> schedules;
    std::vector<Scenario> scenarios;
};

struct ScheduleDetail {
    using Time = std::chrono::system_clock::time_point;
    static void Describe(TypeBuilder<ScheduleDetail>& type);
    int id = 0, productId = 0;
    std::string token;
    Translations title, descriptionsShort, descriptionsLong;
    Time activeFrom, activeTo;

    bool IsActive() const;
    std::chrono::system_clock::duration Duration() const { return activeTo - activeFrom; }
    std::string ToText() const;
};

using DetailedSchedules = std::vector<ScheduleDetail>;

/// The id of a product's schedule, in the wrapping that the backend gives it.
struct ScheduleIdContainer {
    static void Describe(TypeBuilder<ScheduleIdContainer>& type);
    struct TurkishDelight {
        static void Describe(TypeBuilder<TurkishDelight>& type);
        int id = 0;
    };
    TurkishDelight shedule; ///< as the product has always called it
};

}
