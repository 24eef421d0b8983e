#pragma once

#include <optional>

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// What reading a document gives: a reference to an object of a class, or a value; none where the document has nothing.
template <class T>
using Found = std::conditional_t<types::isShared<T>, Ref<T>, std::optional<T>>;

/// What happens to a member or an item that doesn't fit.
enum class BadParts { AreErrors, AreLeftOut };

}
