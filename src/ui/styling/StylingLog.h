#pragma once

#include "engine/core/Ref.h"
#include "engine/core/Shared.h"
#include "engine/types/Type.h"

namespace merivo::frondle {

enum class LogLevel { None, Exception, Error, Warning, Info, Verbose };

/// How much each class of the style engine writes, as this device remembers it: errors, unless somebody has set more.
class Log {
public:
    static constexpr std::array Values{LogLevel::None,    LogLevel::Exception, LogLevel::Error,
                                       LogLevel::Warning, LogLevel::Info,      LogLevel::Verbose};
    static bool ShouldLog(const Type& context, LogLevel level);
    /// By the object's class; for none, nothing.
    static bool ShouldLog(const Ref<Shared>& context, LogLevel level) {
        return context && ShouldLog(context->GetType(), level);
    }
    static void SetLogLevel(const Type& type, LogLevel level);
    /// Leaves a level that was set before.
    static void RegisterLogLevel(const Type& type, LogLevel level);

    static bool Exceptions(const auto& context) { return ShouldLog(context, LogLevel::Exception); }
    static bool Errors(const auto& context) { return ShouldLog(context, LogLevel::Error); }
    static bool Warnings(const auto& context) { return ShouldLog(context, LogLevel::Warning); }
    static bool Info(const auto& context) { return ShouldLog(context, LogLevel::Info); }
    static bool Verbose(const auto& context) { return ShouldLog(context, LogLevel::Verbose); }
};

}
