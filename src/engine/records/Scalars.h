#pragma once

#include <string>
#include <string_view>

#include "engine/types/Type.h"

namespace merivo {

/// A plain value as documents write it, whatever the learner's culture: "true" or "1", "-12.5", the name of an
/// enumerator in any case, "2024-05-01T10:20:30.5Z", "#FF8000". False when the text has another form, or the type is no
/// plain one.
bool ReadScalar(std::string_view text, const Type& type, void* value);
std::string WriteScalar(const Type& type, const void* value);
/// What an author should have written: "int", or "Mood: Calm, Glad".
std::string DescribeWanted(const Type& type);

int64_t EnumNumber(const Type& type, const void* value);
void SetEnumNumber(const Type& type, void* value, int64_t number);

/// The fields of a record by their names in documents. Those mostly keep the order of the description, so that each
/// search begins behind the field found last.
class FieldFinder {
public:
    explicit FieldFinder(const Type& type) : fields(type.Fields()) {}

    template <class Matches>
    const Field* Find(Matches matches) {
        for (size_t tries = fields.size(); tries > 0; tries--) {
            if (next >= fields.size()) next = 0;
            const Field& field = fields[next++];
            if (field.isStored && matches(field)) return &field;
        }
        return nullptr;
    }

private:
    const std::vector<Field>& fields;
    size_t next = 0;
};

/// How deep lists and records may lie in each other. More than any author writes, and less than the stack can take.
constexpr int deepestNesting = 1000;

bool EqualsIgnoringCase(std::string_view left, std::string_view right);

}
