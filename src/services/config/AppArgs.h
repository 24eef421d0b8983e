#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace merivo {

/// What the app was told at its start, in the query of the address that opened it: `acme-demo://open?env=qa`.
class AppArgs {
public:
    /// As it stands there, and the first where there are several; empty when the name stands alone.
    static std::optional<std::string> TryGet(std::string_view name);
};

}
