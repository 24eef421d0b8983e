/*
 * Writes authored messages, event values and the current local time to the console. All of them
 * end in the LogMessage that takes a text, which checks the switch, applies the optional format
 * and picks the console call by log type.
 */
#include "binding/scene/EngineEventLoggerHelper.h"

#include "engine/time/Clock.h"
#include "foundation/extensions/CompositeFormat.h"

namespace merivo {

void EngineEventLoggerHelper::Describe(TypeBuilder<EngineEventLoggerHelper>& type) {
    using Self = EngineEventLoggerHelper;
    // LogMessage has two overloads, so its address is ambiguous without the casts.
    type.Field("isEnabled", &EngineEventLoggerHelper::isEnabled)
        .Field("color", &EngineEventLoggerHelper::color)
        .Field("logType", &EngineEventLoggerHelper::logType)
        .Field("useStringFormat", &EngineEventLoggerHelper::useStringFormat)
        .Field("stringFormat", &EngineEventLoggerHelper::stringFormat)
        .Field("customMessage", &EngineEventLoggerHelper::customMessage)
        .Method("OnEvent", &EngineEventLoggerHelper::OnEvent, {"value"})
        .Method("LogMessage", static_cast<void (Self::*)()>(&Self::LogMessage))
        .Method("LogMessage", static_cast<void (Self::*)(const std::string&)>(&Self::LogMessage), {"message"})
        .Method("Timestamp", &EngineEventLoggerHelper::Timestamp);
}

void EngineEventLoggerHelper::LogMessage(const std::string& message) {
    if (!isEnabled) return;
    std::string text = message;
    if (useStringFormat && !stringFormat.empty()) {
        // A format that cannot be applied costs only the formatting: the assignment never happens,
        // so the plain message is still logged after the warning. With "{0} points", the message
        // "5" becomes "5 points".
        try {
            text = CompositeFormat(stringFormat, {message});
        } catch (const FormatException&) {
            Console::Warning("StringFormat is not a valid string format string for one argument: " + stringFormat,
                             this);
        }
    }
    std::string line = Name() + ": " + text;
    switch (logType) {
        case LogType::Error:
            return Console::Error(line);
        case LogType::Assert:
            return Console::Warning("ASSERT: " + line, this);
        case LogType::Warning:
            return Console::Warning(line, this);
        case LogType::Log:
            return Console::Log(line, this);
        case LogType::Exception:
            return Console::Exception(Failure(Exception(line)), this);
    }
    // Each case returns, so this is reached only when logType holds a number that none of them
    // names.
    throw ArgumentOutOfRangeException("logType");
}

void EngineEventLoggerHelper::Timestamp() {
    std::time_t now = std::chrono::system_clock::to_time_t(Clock::Now());
    char text[32];
    // The result has 19 characters and a terminator, which fits the 32 bytes.
    std::strftime(text, sizeof text, "%m/%d/%Y %H:%M:%S", std::localtime(&now));
    LogMessage(text);
}

}
