#pragma once

#include "engine/types/Type.h"

namespace merivo::frondle {

enum class LogLevel { None, Exception, Error, Warning, Info, Verbose };

/// How much each class of the style engine writes, as this device remembers it: errors, unless somebody has set more.
class Log {
public:
    static constexpr std::array Values{LogLevel::None,    LogLevel::Exception, LogLevel::Error,
                                       LogLevel::Warning, LogLevel::Info,      LogLevel::Verbose};
    static bool ShouldLog(const Type& context, LogLevel level);
    static void SetLogLevel(const Type& type, LogLevel level);
    /// Leaves a level that was set before.
    static void RegisterLogLevel(const Type& type, LogLevel level);

    static bool Exceptions(const Type& context) { return ShouldLog(context, LogLevel::Exception); }
    static bool Errors(const Type& context) { return ShouldLog(context, LogLevel::Error); }
    static bool Warnings(const Type& context) { return ShouldLog(context, LogLevel::Warning); }
    static bool Info(const Type& context) { return ShouldLog(context, LogLevel::Info); }
    static bool Verbose(const Type& context) { return ShouldLog(context, LogLevel::Verbose); }
};

}
