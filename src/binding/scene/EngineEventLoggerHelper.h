#pragma once

#include "engine/log/Console.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Writes a log line when an authored event calls it.
class EngineEventLoggerHelper : public Component {
    TYPE(EngineEventLoggerHelper, Component)
    static void Describe(TypeBuilder<EngineEventLoggerHelper>& type);

public:
    bool isEnabled = true;
    Color color{0.5f, 0.5f, 0.5f, 1}; ///< to know it by where scenes are made; log lines are plain text
    LogType logType = LogType::Log;
    bool useStringFormat = false;
    std::string stringFormat; ///< with {0} where the message goes
    std::string customMessage;

    void OnEvent(const Value& value) { LogMessage(value.ToText()); }
    void LogMessage() { LogMessage(customMessage); }
    void LogMessage(const std::string& message);
    void Timestamp();
};

}
