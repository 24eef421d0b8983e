#pragma once

#include "model/records/OptionalData.h"

namespace merivo {

/// Base of the records to which authors can add values of their own.
class ResourceElement : public ResourceData {
    TYPE(ResourceElement, ResourceData)
    static void Describe(TypeBuilder<ResourceElement>& type);

public:
    template <class T>
    std::optional<T> TryGetData(std::string_view key) const {
        return optionalDatas.TryGet<T>(key);
    }
    /// Throws when there is none of that name, or it is of another type.
    template <class T>
    T GetData(std::string_view key) const {
        return optionalDatas.GetData<T>(key);
    }
    template <class T>
    T GetDataOr(std::string_view key, T fallback) const {
        return optionalDatas.TryGet<T>(key).value_or(std::move(fallback));
    }
    bool HasKey(std::string_view key) const { return optionalDatas.HasKey(key); }

    OptionalDataList optionalDatas;
};

}
