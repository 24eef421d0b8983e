#pragma once

#include "engine/log/Console.h"
#include "engine/math/Color.h"
#include "engine/types/Value.h"

namespace merivo {

/// How much an object writes: a filter lets its own level and those below it through.
enum class DebugLevel { Off = 0, Error = 1, Warning = 2, Info = 3, Verbose = 4 };

/// `if (Allow(debugFilter, DebugLevel::Info)) Console::Log(Log::Message(this, "Loading."), this);`
constexpr bool Allow(DebugLevel filter, DebugLevel level) { return filter >= level; }

/// Builds the text of log lines; `Console` writes them. Ask `Allow` first, so that no text is built for nothing.
class Log {
public:
    /// Whom a line is about: an object, a type in the case of static functions, or nobody.
    class Source {
    public:
        Source(std::nullptr_t) {}
        Source(const Type& type) : type(&type) {}
        template <class T>
            requires requires(const T* object) { object->SharedPart(); }
        Source(const T* object) : object(object ? &object->SharedPart() : nullptr) {}
        template <class T>
        Source(const Ref<T>& object) : Source(object.Get()) {}

        std::string TypeName() const;
        /// "Panel." for a living component of the object Panel.
        std::string Prefix() const;

    private:
        const Shared* object = nullptr;
        const Type* type = nullptr;
    };

    /// "Texts.TryGet(String : menu_title)", alone or with a message behind it.
    class LoggedItem {
    public:
        explicit LoggedItem(std::string text) : text(std::move(text)) {}
        operator const std::string&() const { return text; }
        /// A log of plain text has no use for the colour.
        std::string Message(std::string_view message, std::optional<Color> overrideColor = {}) const;
        std::string Warning(std::string_view message) const { return Message(message); }
        std::string Error(std::string_view message) const { return Message(message); }

    private:
        std::string text;
    };

    class LoggedMethod : public LoggedItem {
        using LoggedItem::LoggedItem;
    };
    class LoggedProperty : public LoggedItem {
        using LoggedItem::LoggedItem;
    };

    /// "Panel.MenuView ~ shown", whatever type of line it becomes.
    static std::string Message(const Source& source, std::string_view message, LogType logType = LogType::Log);
    /// "MenuView ~ shown"
    static std::string Class(const Type& type, std::string_view message);
    /// "Job.Run(Int32 : 3,String : x)"
    template <class... Arguments>
    static LoggedMethod Method(const Source& source, std::string_view name, const Arguments&... arguments) {
        return MethodWith(source, name, {Value(arguments)...});
    }
    /// "TimeController.TimeScale = 2"
    static LoggedProperty Property(const Source& source, std::string_view name, const Value& value);

private:
    static LoggedMethod MethodWith(const Source& source, std::string_view name, const std::vector<Value>& arguments);
};

}
