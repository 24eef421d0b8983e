#include "binding/scene/TagContainer.h"

#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"

namespace merivo {

static std::string Lowered(std::string_view text) {
    std::u32string characters = ToCharacters(text);
    std::ranges::transform(characters, characters.begin(), ToLower);
    return ToUtf8(characters);
}

void TagContainer::Tidy() {
    for (auto& tag : std::exchange(currentTags, {})) Add(tag);
}

bool TagContainer::Add(std::string_view uniqueTag) {
    if (Contains(uniqueTag)) return false;
    currentTags.push_back(Lowered(uniqueTag));
    return true;
}

bool TagContainer::Contains(std::string_view tagName) const {
    return std::ranges::find(currentTags, Lowered(tagName)) != currentTags.end();
}

bool TagContainer::Remove(std::string_view tagName) { return std::erase(currentTags, Lowered(tagName)) > 0; }

}
