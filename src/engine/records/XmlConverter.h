#pragma once

#include "engine/records/Found.h"

namespace merivo {

/// The text is no XML, or doesn't fit the record. The message tells where.
class XmlException : public FormatException {
    using FormatException::FormatException;
};

/// Reads and writes records as XML, by the descriptions of their classes.
///
/// The root element is named like the class ("ArrayOf…" for a list); the children of a record are named like its fields
/// and come in any order; the first of several counts. Unknown ones are skipped, absent ones leave the record as it was
/// made. A list is an element that holds one for each item: `<Elements><Element/></Elements>`. Items are named as the
/// field says, or like their class, so that the classes derived from that of the list can stand side by side. `Types`
/// must know those.
class XmlConverter {
public:
    /// None for an empty text. What stands before the first "<" and behind the root element is ignored. The log calls
    /// the document by its name, else by that of its root element.
    template <class T>
    static Found<T> Deserialize(std::string_view text, std::string_view document = {},
                                BadParts badParts = BadParts::AreErrors) {
        Found<T> record;
        Read(text, document, badParts, TypeOf<Found<T>>(), &record);
        return record;
    }
    template <class T>
    static std::string Serialize(const T& record) {
        if constexpr (types::isShared<T>) return Write(record.GetType(), &record.SharedPart());
        else return Write(TypeOf<T>(), &record);
    }

private:
    static void Read(std::string_view text, std::string_view document, BadParts badParts, const Type& type,
                     void* record);
    static std::string Write(const Type& type, const void* record);
};

}
