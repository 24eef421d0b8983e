/*
 * Keeps tags unique by lowering the case of what is stored and of what is looked up.
 */
#include "binding/scene/TagContainer.h"

#include "foundation/extensions/Strings.h"

namespace merivo {

void TagContainer::Tidy() {
    // The list is emptied first, so that `Add` checks against the rebuilt one: "Boss", "boss"
    // becomes a single "boss".
    for (auto& tag : std::exchange(currentTags, {})) Add(tag);
}

bool TagContainer::Add(std::string_view uniqueTag) {
    if (Contains(uniqueTag)) return false;
    currentTags.push_back(ToLower(uniqueTag));
    return true;
}

bool TagContainer::Contains(std::string_view tagName) const {
    return std::ranges::find(currentTags, ToLower(tagName)) != currentTags.end();
}

bool TagContainer::Remove(std::string_view tagName) { return std::erase(currentTags, ToLower(tagName)) > 0; }

}
