/*
 * Sends each log line to one exchangeable sink, which writes to the standard error stream by
 * default.
 */
#include "engine/log/Console.h"

#include <cstdio>

#include "engine/core/Object.h"

namespace merivo {

static void WriteToStandardError(const LogLine& line) {
    // In the order of LogType, whose values are the indices.
    static constexpr const char* marks[] = {"error", "assert", "warning", "log", "exception"};
    std::string about;
    if (auto* object = As<Object>(line.context.Get())) about = " [" + object->Whereabouts() + "]";
    std::fprintf(stderr, "%-9s %s%s\n", marks[static_cast<int>(line.type)], line.text.c_str(), about.c_str());
}

static Console::Sink& CurrentSink() {
    // Never destroyed, so that lines logged while the program's statics are torn down still find
    // it.
    static auto& sink = *new Console::Sink(WriteToStandardError);
    return sink;
}

void Console::Write(LogLine line) { CurrentSink()(line); }

void Console::Exception(const std::exception_ptr& exception, Ref<Shared> context) {
    Write({LogType::Exception, TypeNameOf(exception) + ": " + MessageOf(exception), std::move(context)});
}

Console::Sink Console::SetSink(Sink sink) {
    // An empty sink brings back the default, as calling an empty std::function would throw.
    return std::exchange(CurrentSink(), sink ? std::move(sink) : WriteToStandardError);
}

}
