#pragma once

#include "model/records/OptionalData.h"

namespace merivo {

/// Base of the records to which authors can add values of their own.
class ResourceElement : public ResourceData, public IOptionalData {
    TYPE(ResourceElement, ResourceData)
    static void Describe(TypeBuilder<ResourceElement>& type);

public:
    const OptionalDataList& OptionalDatas() const override { return optionalDatas; }
    template <class T>
    T GetDataOr(std::string_view key, T fallback) const {
        return TryGetData<T>(key).value_or(std::move(fallback));
    }

private:
    OptionalDataList optionalDatas;
};

}
