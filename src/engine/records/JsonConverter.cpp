/*
 * Reads JSON into described types and writes them back. The parser first turns the whole text into
 * a flat row of tokens; a recursive reader then walks along it with one pointer, led by the kind
 * of the wanted type, and stores values straight into the memory it is given. A path of keys and
 * indices goes along for error messages. Depending on the caller's choice and on the field, a part
 * that doesn't fit ends the reading or is logged and passed over. Writing goes the other way, from
 * the value through a tree of the JSON library to text.
 */
#include "engine/records/JsonConverter.h"

#include <nlohmann/json.hpp>

#include "engine/log/Console.h"
#include "engine/records/Scalars.h"
#include "engine/types/Temporary.h"

namespace merivo {

namespace {

struct Token {
    // Object and Array must stay last: Skip and MemberText take every form from Object on as one
    // with tokens inside.
    enum Form : uint8_t { Null, Bool, Integer, Number, Text, Object, Array };
    Form form;
    uint32_t size;   ///< of a text; of an object or a list: how many tokens follow that belong to it
    int64_t content; ///< the truth value or integer, the bits of another number, or where a text starts

    double Fraction() const { return std::bit_cast<double>(content); }
};

/// A document as one row of tokens, a member's key before its value. That takes less time than a tree, keeps the order
/// of the members, and lets a reader look ahead.
class Tokens {
public:
    explicit Tokens(std::string_view json) : json(json) {
        // Neither a decoded text nor the row can have more entries than the document has bytes, so
        // this limit lets sizes fit into 32 bits.
        if (json.size() > UINT32_MAX) throw JsonException("The JSON text is too long.");
        nlohmann::json::sax_parse(json.begin(), json.end(), this, nlohmann::json::input_format_t::json, true, true);
    }

    const Token* First() const { return row.data(); }
    std::string_view TextOf(const Token& token) const {
        return std::string_view(texts).substr(token.content, token.size);
    }

    // What the parser calls.
    bool null() { return Add({Token::Null, 0, 0}); }
    bool boolean(bool value) { return Add({Token::Bool, 0, value}); }
    bool number_integer(int64_t value) { return Add({Token::Integer, 0, value}); }
    bool number_unsigned(uint64_t value) {
        // Such a number doesn't fit the signed content, so it goes on as a double. ReadNumber then
        // takes it for Float and Double but refuses it for whole numbers.
        if (value > INT64_MAX) return number_float(static_cast<double>(value), {});
        return number_integer(static_cast<int64_t>(value));
    }
    bool number_float(double value, const std::string&) {
        return Add({Token::Number, 0, std::bit_cast<int64_t>(value)});
    }
    bool string(const std::string& value) {
        // Tokens keep an offset instead of a pointer, since `texts` may move while it grows.
        texts += value;
        return Add(
            {Token::Text, static_cast<uint32_t>(value.size()), static_cast<int64_t>(texts.size() - value.size())});
    }
    bool key(const std::string& value) { return string(value); }
    bool binary(const nlohmann::json::binary_t&) { return false; }
    bool start_object(size_t) { return Open(Token::Object); }
    bool start_array(size_t) { return Open(Token::Array); }
    bool end_object() { return Close(); }
    bool end_array() { return Close(); }
    bool parse_error(size_t position, const std::string&, const std::exception&) {
        std::string_view before = json.substr(0, std::min(position, json.size()));
        throw JsonException("Invalid JSON in line " + std::to_string(std::ranges::count(before, '\n') + 1) +
                            ", at byte " + std::to_string(position) + " of " + std::to_string(json.size()) + ".");
    }

private:
    bool Add(Token token) {
        row.push_back(token);
        return true;
    }
    bool Open(Token::Form form) {
        // The reader calls itself for nested values, so this limit also bounds the depth of its
        // stack.
        if (open.size() == deepestNesting) throw JsonException("The JSON text is nested too deeply.");
        open.push_back(row.size());
        return Add({form, 0, 0});
    }
    bool Close() {
        // For {"a":[1,2]} the row is object, key, list, 1, 2. The list opened at 2 and closes with
        // five tokens, so its size is 5 - 2 - 1 = 2; the object gets 5 - 0 - 1 = 4.
        row[open.back()].size = static_cast<uint32_t>(row.size() - open.back() - 1);
        open.pop_back();
        return true;
    }

    std::string_view json;
    std::vector<Token> row;
    std::string texts;
    std::vector<size_t> open;
};

// Each successful read leaves `next` behind the value that it took. After an exception `next` and
// `path` stay where the fault was, until ReadUnlessBad puts them back.
class JsonReader {
public:
    JsonReader(const Tokens& tokens, BadParts badParts)
        : tokens(tokens), next(tokens.First()), skipsBadParts(badParts == BadParts::AreLeftOut) {}

    void Read(const Type& type, void* value) {
        // Null fits any type here. It empties what can be empty, while numbers, texts and the like
        // keep the value they had before.
        if (next->form == Token::Null) {
            next++;
            Clear(type, value);
            return;
        }
        switch (type.GetKind()) {
            case Kind::Optional:
                // Optionals share the list functions: append gives the place for the value, and
                // the value is read into it.
                Read(type.Argument(0), type.List().append(value));
                break;
            case Kind::Reference:
                ReadObject(type, value);
                break;
            case Kind::Class:
            case Kind::Record:
                ReadRecord(type, value);
                break;
            case Kind::List:
                ReadList(type, value, skipsBadParts);
                break;
            case Kind::Map:
                ReadMap(type, value);
                break;
            case Kind::Any:
                *static_cast<Value*>(value) = ReadAny();
                break;
            case Kind::Vector2:
                ReadParts(value, 2);
                break;
            case Kind::Vector3:
                ReadParts(value, 3);
                break;
            default:
                ReadPlain(type, value);
        }
    }

private:
    /// A step on the way to the present value, for messages.
    struct Step {
        std::string_view key;
        size_t index = 0;
    };

    // The steps "items", index 2 and "name" give "items[2].name". A step without a key counts as
    // an index.
    [[noreturn]] void Fail(const std::string& problem) const {
        std::string place;
        for (auto& step : path)
            if (step.key.empty()) place += "[" + std::to_string(step.index) + "]";
            else place += (place.empty() ? "" : ".") + std::string(step.key);
        throw JsonException((place.empty() ? "The JSON text" : place) + " " + problem);
    }

    static void Clear(const Type& type, void* value) {
        switch (type.GetKind()) {
            case Kind::Optional:
            case Kind::List:
                type.List().clear(value);
                break;
            case Kind::Map:
                type.Map().clear(value);
                break;
            case Kind::Reference:
                type.Reference().set(value, nullptr);
                break;
            case Kind::Any:
                *static_cast<Value*>(value) = {};
                break;
            case Kind::Record:
                // A transparent record stands for its one field, so null means that field. Other
                // records are left as they are.
                if (type.IsTransparent()) Clear(type.Fields().front().type(), type.Fields().front().In(value));
                break;
            default:
                break;
        }
    }

    const Token* Enter(Token::Form form) {
        if (next->form != form) Fail(form == Token::Object ? "must be an object." : "must be a list.");
        // The end is the token after the last one inside. An empty object has size 0, so its end
        // is where `next` now points and the caller's loop doesn't start.
        const Token* end = next + 1 + next->size;
        next++;
        return end;
    }
    void Skip() { next += next->form >= Token::Object ? 1 + next->size : 1; }

    /// False when it can't be read and is left out.
    template <class ReadPart>
    bool ReadUnlessBad(bool skipsBad, ReadPart read) {
        // A FormatException may come from deep inside the part, with `next` in its middle and
        // steps left on the path. Going back to the start and skipping from there passes exactly
        // this part, and the path is cut to its former length.
        const Token* start = next;
        const size_t steps = path.size();
        try {
            read();
            return true;
        } catch (const FormatException& problem) {
            if (!skipsBad) throw;
            Console::Error("Left out: " + problem.Message());
            next = start;
            Skip();
            path.resize(steps);
            return false;
        }
    }

    void ReadRecord(const Type& type, void* record) {
        // The document holds the field's value itself, with no object around it.
        if (type.IsTransparent()) ReadOnlyField(type.Fields().front(), record);
        else ReadMembers(type, record);
        // Comes after the members, so it sees the record filled; an exception before leaves it
        // out.
        type.FinishReading(record);
    }

    /// A list that does without bad items is empty where there is none.
    void ReadOnlyField(const Field& field, void* record) {
        if (!field.skipsBadItems || next->form == Token::Array) return Read(field.type(), field.In(record));
        Clear(field.type(), field.In(record));
        Skip();
    }

    void ReadMembers(const Type& type, void* record) {
        std::vector<const Field*> missing;
        for (auto& field : type.Fields())
            if (field.isRequired) missing.push_back(&field);

        FieldFinder fields(type);
        for (const Token* end = Enter(Token::Object); next < end;) {
            std::string_view key = tokens.TextOf(*next++);
            // The exact key goes first, so that of two fields that differ only in case each gets
            // its own member.
            const Field* field = fields.Find([key](auto& each) { return each.Key() == key; });
            if (!field) field = fields.Find([key](auto& each) { return EqualsIgnoringCase(each.Key(), key); });
            if (!field) {
                Skip();
                continue;
            }
            // A required member that is null still counts as missing and is reported as lacking
            // below.
            if (!missing.empty() && next->form != Token::Null) std::erase(missing, field);
            // Pushed before the check for null, so that the message names the member.
            path.push_back({key});
            if (field->isNeverNull && next->form == Token::Null) Fail("must not be null.");
            ReadMember(*field, field->In(record));
            path.pop_back();
        }
        // The member's step is off the path by now, so the message names the record that lacks it.
        // Just the first missing field is told.
        if (!missing.empty()) Fail("lacks \"" + std::string(missing.front()->Key()) + "\".");
    }

    void ReadMember(const Field& field, void* value) {
        const Type& type = field.type();
        // Goes past ReadUnlessBad: here the items are left out one by one, and the rest of the
        // list is kept.
        if (field.skipsBadItems && next->form == Token::Array) return ReadList(type, value, true);
        if (!ReadUnlessBad(skipsBadParts, [&] { Read(type, value); })) Clear(type, value);
    }

    void ReadObject(const Type& reference, void* value) {
        const Type& declared = reference.Argument(0);
        // Stands before the `try`, so a subtype that can't be resolved is not logged at this
        // level.
        const Type& type = ClassOf(declared);
        if (declared.SubtypeKey().empty() || next->form != Token::Object) return ReadObject(reference, type, value);
        try {
            ReadObject(reference, type, value);
        } catch (...) {
            // Once for each record around the fault: these documents are deep, and their authors look for it from
            // outside.
            Console::Exception(std::current_exception());
            throw;
        }
    }

    void ReadObject(const Type& reference, const Type& type, void* value) {
        // The object is filled before the reference gets it. If reading fails, the reference keeps
        // what it had and the half-filled object goes.
        Ref<Shared> object = type.Create();
        if (!object) Fail("doesn't say which " + type.Name() + " it is.");
        ReadRecord(type, object.Get());
        reference.Reference().set(value, object.Get());
    }

    const Type& ClassOf(const Type& declared) const {
        if (declared.SubtypeKey().empty() || next->form != Token::Object) return declared;
        std::string name = MemberText(declared.SubtypeKey());
        // Without a name, or with a blank one, the declared class itself is tried; if it can't be
        // created, ReadObject fails. A name that isn't found is an error at once.
        if (name.find_first_not_of(" \t\r\n") == name.npos) return declared;
        if (const Type* type = Types::Find(name, declared); type && type->CanCreate()) return *type;
        throw JsonException("JsonSubtypeAttribute: Unable to resolve subtype '" + name + "' of " + declared.Name() +
                            " [" + MemberText("resource_id") + "]");
    }

    /// A value in the object that comes next, as a text, without taking it.
    std::string MemberText(std::string_view key) const {
        // Wants an object at `next`. `token` goes from key to key: with the key at 1 and a list of
        // size 2 at 2, the next key is at 5. So members of nested objects are never mistaken for
        // this object's own. Unlike in ReadMembers, case matters, and of equal keys the first
        // counts.
        for (const Token *token = next + 1, *end = token + next->size; token < end;) {
            const Token& value = token[1];
            if (tokens.TextOf(*token) == key) return ValueText(value);
            token = &value + 1 + (value.form >= Token::Object ? value.size : 0);
        }
        return {};
    }
    std::string ValueText(const Token& token) const {
        switch (token.form) {
            case Token::Text:
                return std::string(tokens.TextOf(token));
            case Token::Bool:
                return Value(token.content != 0).ToText();
            case Token::Integer:
                return std::to_string(token.content);
            case Token::Number:
                return Value(token.Fraction()).ToText();
            case Token::Object:
                return "{...}";
            case Token::Array:
                return "[...]";
            default:
                return {};
        }
    }

    template <class ReadItem>
    void ReadItems(ReadItem readItem) {
        const Token* end = Enter(Token::Array);
        // The index goes up after items that were left out, too, so messages give the position in
        // the document, not in the resulting list.
        for (path.push_back({}); next < end; path.back().index++) readItem();
        path.pop_back();
    }

    void ReadList(const Type& type, void* list, bool skipsBadItems) {
        type.List().clear(list);
        const Type& item = type.Argument(0);
        ReadItems([&] {
            // The item is read in place, at the end of the list, and so has to be taken off again
            // when it is bad: [1, {}, 3] as a list of integers becomes 1 and 3.
            if (!ReadUnlessBad(skipsBadItems, [&] { Read(item, type.List().append(list)); }))
                type.List().removeLast(list);
        });
    }

    void ReadMap(const Type& type, void* map) {
        type.Map().clear(map);
        for (const Token* end = Enter(Token::Object); next < end;) {
            std::string_view key = tokens.TextOf(*next++);
            path.push_back({key});
            // There is no leaving out of single entries: a bad value goes up to the nearest
            // ReadUnlessBad, which may drop the map as a whole.
            Read(type.Argument(0), type.Map().insert(map, std::string(key)));
            path.pop_back();
        }
    }

    void ReadParts(void* vector, size_t count) {
        size_t part = 0;
        ReadItems([&] {
            // Checked before the write, which would otherwise land behind the vector. A third
            // number for two parts is reported at index [2].
            if (part == count) Fail("is one number too many.");
            // A null counts as a part and leaves the float as it was.
            Read(TypeOf<float>(), static_cast<float*>(vector) + part++);
        });
        if (part < count) Fail("must have " + std::to_string(count) + " numbers.");
    }

    Value ReadAny() {
        const Token& token = *next;
        switch (token.form) {
            case Token::Bool:
                next++;
                return token.content != 0;
            case Token::Integer:
                next++;
                return token.content;
            case Token::Number:
                next++;
                return token.Fraction();
            case Token::Text:
                next++;
                return tokens.TextOf(token);
            case Token::Array: {
                std::vector<Value> list;
                ReadItems([&] { list.push_back(ReadAny()); });
                return list;
            }
            case Token::Object: {
                std::map<std::string, Value> members;
                // The map sorts by key, so the order of the members in the document is lost here.
                ReadMap(TypeOf<decltype(members)>(), &members);
                return members;
            }
            default:
                // Null comes here only as an item of a list, since Read deals with it before it
                // calls ReadAny.
                next++;
                return {};
        }
    }

    void ReadPlain(const Type& type, void* value) {
        const Token& token = *next;
        bool fits = false;
        // A text is offered to ReadScalar whatever the plain type is. An object or a list matches
        // no branch and fails.
        if (token.form == Token::Text) fits = ReadScalar(tokens.TextOf(token), type, value);
        else if (token.form == Token::Integer) fits = ReadInteger(type, value, token.content);
        else if (token.form == Token::Number) fits = ReadNumber(type, value, token.Fraction());
        else if (token.form == Token::Bool)
            fits = type.GetKind() == Kind::Bool && ReadInteger(type, value, token.content);
        if (!fits) Fail("is no " + DescribeWanted(type) + ".");
        next++;
    }

    static bool ReadInteger(const Type& type, void* value, int64_t number) {
        switch (type.GetKind()) {
            case Kind::Int64:
                *static_cast<int64_t*>(value) = number;
                return true;
            case Kind::Enum:
                SetEnumNumber(type, value, number);
                return true;
            case Kind::Float:
            case Kind::Double:
                // The two functions hand over to each other without going in circles: ReadNumber
                // stores Float and Double itself and sends just the other kinds back.
                return ReadNumber(type, value, static_cast<double>(number));
            case Kind::Color:
            case Kind::Time:
                return false;
            default:
                // The remaining kinds share the parsing of texts, which decides about their range.
                // A `true` for a Bool arrives here as "1".
                return ReadScalar(std::to_string(number), type, value);
        }
    }

    static bool ReadNumber(const Type& type, void* value, double number) {
        switch (type.GetKind()) {
            case Kind::Float:
                *static_cast<float*>(value) = static_cast<float>(number);
                return std::isfinite(*static_cast<float*>(value)); // documents have no word for what is larger
            case Kind::Double:
                *static_cast<double*>(value) = number;
                return true;
            default:
                // 3.0 fits a whole number, 3.5 doesn't. Below 1e15 a double holds whole numbers
                // exactly and the cast can't overflow; infinity fails the comparison.
                return number == std::trunc(number) && std::abs(number) < 1e15 &&
                       ReadInteger(type, value, int64_t(number));
        }
    }

    const Tokens& tokens;
    const Token* next;
    const bool skipsBadParts;
    std::vector<Step> path;
};

using Json = nlohmann::ordered_json;

// `field` carries the form of enums down through optionals, lists and maps to the values inside.
// Without it enums are written as numbers.
Json ToJson(const Type& type, const void* value, const Field* field = nullptr);

/// Past the library's search for a member of the same name.
void AddMember(Json& object, std::string_view key, Json value) {
    // The ordered object of the library is a vector that it searches at each insertion: 1000
    // members would take 499,500 comparisons. Appending leaves it to the callers that no key comes
    // twice.
    object.get_ref<Json::object_t&>().emplace_back(std::string(key), std::move(value));
}

Json RecordToJson(const Type& type, const void* record) {
    if (type.IsTransparent()) return ToJson(type.Fields().front().type(), type.Fields().front().In(record));
    Json object = Json::object();
    // Written first, so MemberText finds it at once when the document is read again.
    if (!type.SubtypeKey().empty()) AddMember(object, type.SubtypeKey(), std::string(type.SubtypeName()));
    for (auto& field : type.Fields()) {
        if (!field.isStored) continue;
        Json member = ToJson(field.type(), field.In(record), &field);
        // ReadMembers would refuse such a document, so it isn't written in the first place.
        if (field.isRequired && member.is_null())
            throw JsonException("A " + type.Name() + " without \"" + std::string(field.Key()) + "\" can't be written.");
        AddMember(object, field.Key(), std::move(member));
    }
    return object;
}

Json AnyToJson(const Value& value) {
    if (value.IsNone()) return nullptr;
    // No field is known here that could ask for a word.
    if (value.GetKind() == Kind::Enum) return value.EnumNumber();
    const Type& type = value.GetType();
    if (value.GetKind() == Kind::Class) return RecordToJson(type, value.Object().Get());
    // What is boxed lies behind its counted part, so a plain copy is written.
    Temporary copy(type);
    type.Values().unbox(copy.Get(), value);
    return ToJson(type, copy.Get());
}

Json ToJson(const Type& type, const void* value, const Field* field) {
    switch (type.GetKind()) {
        case Kind::Bool:
            return *static_cast<const bool*>(value);
        case Kind::Byte:
            return *static_cast<const uint8_t*>(value);
        case Kind::Int32:
            return *static_cast<const int32_t*>(value);
        case Kind::Int64:
            return *static_cast<const int64_t*>(value);
        case Kind::Double:
            return *static_cast<const double*>(value);
        case Kind::Float: {
            // By way of the shortest digits: 0.1, not 0.10000000149.
            double number = 0;
            ReadScalar(WriteScalar(type, value), TypeOf<double>(), &number);
            return number;
        }
        case Kind::Enum: {
            if (!field || field->enumForm == EnumForm::Number) return EnumNumber(type, value);
            std::string word = WriteScalar(type, value);
            // Word is the name in lower case; the form left over keeps it as WriteScalar gives it.
            if (field->enumForm == EnumForm::Word)
                std::ranges::transform(word, word.begin(), [](char c) { return std::tolower(c); });
            return word;
        }
        case Kind::Optional:
            return type.List().size(value)
                       ? ToJson(type.Argument(0), type.List().at(const_cast<void*>(value), 0), field)
                       : nullptr;
        case Kind::Reference: {
            Shared* object = type.Reference().get(value);
            // Takes the object's own type, not the declared one, so that the members of a subclass
            // and its subtype name are written.
            return object ? RecordToJson(object->GetType(), object) : nullptr;
        }
        case Kind::Class:
        case Kind::Record:
            return RecordToJson(type, value);
        case Kind::Any:
            return AnyToJson(*static_cast<const Value*>(value));
        case Kind::Vector2:
        case Kind::Vector3: {
            Json parts = Json::array();
            // The type's size tells the number of parts: 8 bytes make two floats, 12 make three.
            for (size_t i = 0; i < type.Size() / sizeof(float); i++)
                parts.push_back(ToJson(TypeOf<float>(), static_cast<const float*>(value) + i));
            return parts;
        }
        case Kind::List: {
            Json items = Json::array();
            for (size_t i = 0; i < type.List().size(value); i++)
                items.push_back(ToJson(type.Argument(0), type.List().at(const_cast<void*>(value), i), field));
            return items;
        }
        case Kind::Map: {
            Json members = Json::object();
            type.Map().each(const_cast<void*>(value), [&](const std::string& key, void* member) {
                AddMember(members, key, ToJson(type.Argument(0), member, field));
            });
            return members;
        }
        default:
            // What has no case above, Color and Time among them, becomes a text, the form in which
            // ReadPlain hands it to ReadScalar.
            return WriteScalar(type, value);
    }
}

}

void JsonConverter::Read(std::string_view text, BadParts badParts, const Type& type, void* record) {
    // A blank text leaves the record untouched; the parser would take it for a syntax error.
    if (text.find_first_not_of(" \t\r\n") == text.npos) return;
    Tokens tokens(text);
    // The reader refers to the tokens and its path to their texts, so `tokens` has to outlive it.
    JsonReader(tokens, badParts).Read(type, record);
}

std::string JsonConverter::Write(const Type& type, const void* record, JsonLayout layout) {
    // An indent of -1 puts all on one line. Bytes that aren't valid UTF-8 are written as the
    // replacement character, where the library would throw by default.
    return ToJson(type, record)
        .dump(layout == JsonLayout::Indented ? 2 : -1, ' ', false, Json::error_handler_t::replace);
}

}
