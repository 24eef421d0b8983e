#pragma once

#include "engine/records/Found.h"

namespace merivo {

/// The text is no JSON, or doesn't fit the record. The message tells where, and never quotes the text: it may hold
/// secrets.
class JsonException : public FormatException {
    using FormatException::FormatException;
};

enum class JsonLayout { Compact, Indented };

/// Reads and writes records as JSON, by the descriptions of their classes.
///
/// Reading: a key is matched exactly first, then ignoring case. Unknown keys are skipped; what the text leaves out, or
/// gives as null, stays as a new record has it. Enumerations come as names or numbers, times as ISO 8601. Writing:
/// members in the order of the description; what is absent is null, enumerations are numbers unless their field says
/// otherwise, times end in Z and the unset time is the year 1.
class JsonConverter {
public:
    /// None for an empty text and for "null".
    template <class T>
    static Found<T> Deserialize(std::string_view text, BadParts badParts = BadParts::AreErrors) {
        Found<T> record;
        Read(text, badParts, TypeOf<Found<T>>(), &record);
        return record;
    }
    /// Lays what the text says over a record.
    template <class T>
    static void Populate(std::string_view text, T& record) {
        if constexpr (types::isShared<T>) Read(text, BadParts::AreErrors, record.GetType(), &record.SharedPart());
        else Read(text, BadParts::AreErrors, TypeOf<T>(), &record);
    }
    template <class T>
    static std::string Serialize(const T& record, JsonLayout layout = JsonLayout::Compact) {
        if constexpr (types::isShared<T>) return Write(record.GetType(), &record.SharedPart(), layout);
        else return Write(TypeOf<T>(), &record, layout);
    }

private:
    static void Read(std::string_view text, BadParts badParts, const Type& type, void* record);
    static std::string Write(const Type& type, const void* record, JsonLayout layout);
};

}
