/*
 * Stores a log level per class in the preferences and compares messages against it.
 */
#include "ui/styling/StylingLog.h"

#include "engine/files/Preferences.h"

namespace merivo::frondle {

static std::string KeyOf(const Type& type) { return "LogLevel[" + type.FullName() + "]"; }

bool Log::ShouldLog(const Type& context, LogLevel level) {
    // Relies on levels rising with verbosity: a stored Error (2) passes Exception (1) but holds
    // back Warning (3).
    return Preferences::Number(KeyOf(context), static_cast<int64_t>(LogLevel::Error)) >= static_cast<int64_t>(level);
}

void Log::SetLogLevel(const Type& type, LogLevel level) {
    Preferences::SetNumber(KeyOf(type), static_cast<int64_t>(level));
}

void Log::RegisterLogLevel(const Type& type, LogLevel level) {
    if (!Preferences::Has(KeyOf(type))) SetLogLevel(type, level);
}

}
