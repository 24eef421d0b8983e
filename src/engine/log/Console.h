#pragma once

#include <exception>
#include <functional>
#include <string>

#include "engine/core/Ref.h"

namespace merivo {

enum class LogType { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };

struct LogLine {
    LogType type;
    std::string text;
    Ref<Shared> context; ///< the object that the line is about, or none
};

/// The one place that writes log lines. They go to the standard error stream, until a test listens instead.
class Console {
public:
    static void Log(std::string text, Ref<Shared> context = {}) {
        Write({LogType::Log, std::move(text), std::move(context)});
    }
    static void Warning(std::string text, Ref<Shared> context = {}) {
        Write({LogType::Warning, std::move(text), std::move(context)});
    }
    static void Error(std::string text, Ref<Shared> context = {}) {
        Write({LogType::Error, std::move(text), std::move(context)});
    }
    static void Assert(std::string text, Ref<Shared> context = {}) {
        Write({LogType::Assert, std::move(text), std::move(context)});
    }
    /// "InvalidOperationException: message"
    static void Exception(const std::exception_ptr& exception, Ref<Shared> context = {});
    /// For calls into the app: an exception ends this one only, and is logged. False when there was one.
    template <class Call>
    static bool Guard(const Ref<Shared>& context, Call&& call) {
        try {
            call();
            return true;
        } catch (...) {
            Exception(std::current_exception(), context);
            return false;
        }
    }
    static void Write(LogLine line);

    using Sink = std::function<void(const LogLine&)>;
    /// Returns the sink that was there before.
    static Sink SetSink(Sink sink);
};

}
