#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// A set of tags in the order of their coming. Case does not matter; they are kept, and handed out, in lower case.
class TagContainer {
public:
    static void Describe(TypeBuilder<TagContainer>& type) {
        type.Field("currentTags", &TagContainer::currentTags).Transparent().AfterReading(&TagContainer::Tidy);
    }

    /// False when it is there already.
    bool Add(std::string_view uniqueTag);
    bool Contains(std::string_view tagName) const;
    /// False when it wasn't there.
    bool Remove(std::string_view tagName);
    void Clear() { currentTags.clear(); }

    auto begin() const { return currentTags.begin(); }
    auto end() const { return currentTags.end(); }

private:
    /// Authors write tags as they like, also twice.
    void Tidy();

    std::vector<std::string> currentTags;
};

}
