/*
 * Reads XML into records and writes records as XML, walking the type descriptions along with the
 * element tree. XmlConverter::Read hands the text to an XmlReader, whose ReadValue picks a method
 * by kind; for lists, records and the like these come back to it for what lies inside. A part that
 * can't be read throws, and ReadUnlessBad either passes the exception on or logs it and lets the
 * reading continue. For that it restores depth and isRead, which the record methods change on
 * their way in and out. Writer goes the opposite way over the same descriptions.
 */
#include "engine/records/XmlConverter.h"

#include <pugixml.hpp>

#include "engine/log/Console.h"
#include "engine/records/Scalars.h"

namespace merivo {

namespace {

/// How documents name an item of this type where its field doesn't say it.
std::string_view ItemName(const Type& type) {
    // Optional and reference types add no name of their own: an optional Int32 is still an "int".
    switch (type.GetKind()) {
        case Kind::Text:
            return "string";
        case Kind::Bool:
            return "boolean";
        case Kind::Byte:
            return "unsignedByte";
        case Kind::Int32:
            return "int";
        case Kind::Int64:
            return "long";
        case Kind::Float:
            return "float";
        case Kind::Double:
            return "double";
        case Kind::Optional:
        case Kind::Reference:
            return ItemName(type.Argument(0));
        default:
            return type.Name();
    }
}

// A list of Int32 gives "ArrayOfInt". Optional and reference types are peeled off first, so they
// share the name of what they hold.
std::string RootName(const Type& type) {
    if (type.GetKind() == Kind::Optional || type.GetKind() == Kind::Reference) return RootName(type.Argument(0));
    if (type.GetKind() != Kind::List) return type.Name();
    std::string item(ItemName(type.Argument(0)));
    item[0] = static_cast<char>(std::toupper(item[0]));
    return "ArrayOf" + item;
}

// Serves one text: the line numbers, the flags and the parsed tree all belong to it. It keeps
// views of the XML, so the caller's text must live as long as the reader.
class XmlReader {
public:
    /// With the text before it, for the numbers of its lines.
    XmlReader(std::string_view before, std::string_view xml, std::string_view documentName, BadParts badParts)
        : xml(xml),
          linesBefore(std::ranges::count(before, '\n')),
          documentName(documentName),
          skipsBadParts(badParts == BadParts::AreLeftOut) {}

    void Read(const Type& type, void* value) {
        auto result = Parse(xml);
        // Behind the root element may stand anything, such as the end tag of a list that the text was cut from.
        if (!result && result.offset > 0) result = Parse(xml.substr(0, xml.rfind('<', result.offset)));
        // The second attempt cut the text at the last '<' up to the error: "<A></A></L>" became
        // "<A></A>". If that failed too, the whole text is parsed again, so that the message
        // describes the error in the full text and not one caused by the cut.
        if (!result) {
            result = Parse(xml);
            Fail(result.offset, result.description());
        }
        pugi::xml_node root = document.document_element();
        // The root's name is checked before anything is stored, so a document of another type
        // leaves the record untouched.
        if (root.name() != RootName(type)) Fail(root, "must be <" + RootName(type) + ">.");
        // Messages on the console need some name for the document, so the root element stands in
        // for a missing one.
        if (documentName.empty()) documentName = "<" + RootName(type) + ">";
        ReadValue(root, type, nullptr, value);
    }

private:
    pugi::xml_parse_result Parse(std::string_view text) {
        // With embedded text, the first piece of an element's text is stored as the value of the
        // element itself and not as a child. ReadText relies on this.
        constexpr unsigned options = pugi::parse_default | pugi::parse_embed_pcdata;
        // pugixml parses a copy of its own, so xml stays unchanged and LineOf can count in it.
        // Loading again discards the earlier tree and all nodes taken from it.
        return document.load_buffer(text.data(), text.size(), options, pugi::encoding_utf8);
    }

    // Lines count from 1 in the full text: with two line breaks before the XML and one before the
    // offset, the result is 4. pugixml gives a negative offset when it knows none, which is
    // treated as the start.
    ptrdiff_t LineOf(ptrdiff_t offset) const {
        return linesBefore + std::ranges::count(xml.substr(0, std::max<ptrdiff_t>(offset, 0)), '\n') + 1;
    }
    [[noreturn]] void Fail(ptrdiff_t offset, const std::string& problem) const {
        throw XmlException("XML line " + std::to_string(LineOf(offset)) + ": " + problem);
    }
    [[noreturn]] void Fail(pugi::xml_node node, const std::string& problem) const {
        Fail(node.offset_debug(), "<" + std::string(node.name()) + "> " + problem);
    }

    // The node is the element of the value itself. The field is given only where its settings
    // apply to this value, and is null for the root and for items.
    void ReadValue(pugi::xml_node node, const Type& type, const Field* field, void* value) {
        switch (type.GetKind()) {
            case Kind::Text:
                ReadText(node, *static_cast<std::string*>(value));
                break;
            case Kind::Optional:
                // An optional is handled as a list of at most one item: append makes the place,
                // the value is read into it, and AddItem removes it again if a bad value is
                // skipped.
                AddItem(node, type, field, value, [&](void* item) { ReadValue(node, type.Argument(0), field, item); });
                break;
            case Kind::List:
                ReadList(node, type, field, value);
                break;
            case Kind::Reference:
                ReadObject(node, type, ClassOf(node, type.Argument(0)), value);
                break;
            case Kind::Class:
            case Kind::Record:
                ReadRecord(node, type, value);
                break;
            default: {
                std::string text;
                ReadText(node, text);
                ReadPlain(node, text, type, value);
            }
        }
    }

    static void ReadText(pugi::xml_node node, std::string& text) {
        // Assigning first drops what the string held before. For "a<!-- x -->b" the value is "a"
        // and the child adds "b". Text inside child elements is not collected.
        text = node.value();
        // Text in several pieces, with comments or marked sections between them.
        for (auto part : node.children())
            if (part.type() == pugi::node_pcdata || part.type() == pugi::node_cdata) text += part.value();
    }

    void ReadPlain(pugi::xml_node node, std::string_view text, const Type& type, void* value) const {
        if (!ReadScalar(text, type, value)) Fail(node, "holds no " + DescribeWanted(type) + ".");
    }

    // The depth goes down only on the normal way out; after an exception ReadUnlessBad sets it
    // back. FinishReading runs last, when the members are in place.
    void ReadRecord(pugi::xml_node node, const Type& type, void* record) {
        if (++depth > deepestNesting) Fail(node, "is nested too deeply.");
        // A transparent record has no element of its own. Its first field is read from the same
        // node, as if it stood there directly.
        if (type.IsTransparent())
            ReadValue(node, type.Fields().front().type(), nullptr, type.Fields().front().In(record));
        else ReadMembers(node, type, record);
        type.FinishReading(record);
        depth--;
    }

    void ReadMembers(pugi::xml_node node, const Type& type, void* record) {
        FieldFinder fields(type);
        for (auto attribute = node.first_attribute(); attribute; attribute = attribute.next_attribute()) {
            std::string_view key = attribute.name();
            // Attribute names must match exactly, and unknown ones are passed over. A bad value
            // isn't skipped alone: its exception ends the reading of the element that carries it.
            if (auto* field = fields.Find([key](auto& each) { return each.isAttribute && each.Key() == key; }))
                ReadAttribute(node, attribute.value(), field->type(), field->In(record));
        }

        // The flags of nested records lie behind each other in one vector. If the outer record has
        // three fields, it uses 0 to 2 and the record inside starts at 3. Positions are kept
        // rather than pointers, because reading a child can make the vector grow and move.
        size_t first = isRead.size();
        isRead.resize(first + type.Fields().size());
        for (auto child = node.first_child(); child; child = child.next_sibling()) {
            const char* key = child.name();
            auto* field = fields.Find([key](auto& each) { return !each.isAttribute && Is(key, each.Key()); });
            if (!field) {
                ReadNamedByClass(child, type, record);
                continue;
            }
            // In an unwrapped list each matching child is an item itself, so repeated names are
            // expected and isRead is not asked.
            if (field->isUnwrapped) {
                const Type& list = field->type();
                AddItem(child, list, field, field->In(record),
                        [&](void* item) { ReadValue(child, list.Argument(0), nullptr, item); });
                continue;
            }
            // Find returns an element of the type's own field vector, so the distance from its
            // start is the index of the field.
            size_t index = first + (field - type.Fields().data());
            // The first element of a name wins: after <Name>A</Name> a second <Name>B</Name> is
            // ignored. The flag is set even if the first was bad and left out.
            if (!isRead[index])
                ReadUnlessBad(child, skipsBadParts, [&] { ReadValue(child, field->type(), field, field->In(record)); });
            isRead[index] = true;
        }
        isRead.resize(first);
    }

    template <class ReadItem>
    void AddItem(pugi::xml_node node, const Type& type, const Field* field, void* list, ReadItem readItem) {
        // If the field skips bad items, an item is dropped whole at its first error, even where
        // bad parts are otherwise errors. To make the error reach this level, skipping inside the
        // item is switched off meanwhile. Without that setting, a reader that leaves out bad parts
        // may keep the item and lose only the bad member.
        const bool mustBeWhole = field && field->skipsBadItems, skipsInside = skipsBadParts;
        if (mustBeWhole) skipsBadParts = false;
        // The item is appended before it is read, so a failed one has to be taken off the end
        // again.
        if (!ReadUnlessBad(node, mustBeWhole || skipsInside, [&] { readItem(type.List().append(list)); }))
            type.List().removeLast(list);
        skipsBadParts = skipsInside;
    }

    // Returns whether the part was read. Only a FormatException can be skipped; other exceptions
    // pass through. Members stored before the error keep their new values, since records are
    // filled in place.
    template <class ReadPart>
    bool ReadUnlessBad(pugi::xml_node node, bool isSkipped, ReadPart readPart) {
        const size_t fields = isRead.size();
        const int outside = depth;
        try {
            readPart();
            return true;
        } catch (const FormatException& problem) {
            if (!isSkipped) throw;
            // The exception has jumped over the lines that shrink isRead and lower depth. Left as
            // they were, later records would count as nested deeper than they are.
            isRead.resize(fields);
            depth = outside;
            Console::Error(documentName + ": the <" + node.name() + "> in line " +
                           std::to_string(LineOf(node.offset_debug())) + " is left out. " + problem.Message());
            return false;
        }
    }

    static bool Is(const char* name, std::string_view key) {
        for (char c : key)
            if (*name++ != c) return false;
        // The key has ended, so the name must end here too; otherwise "Items" would match the key
        // "Item".
        return *name == 0;
    }

    void ReadAttribute(pugi::xml_node node, std::string_view text, const Type& type, void* value) const {
        // An optional gets its place first, and the same text is then read into it as the type it
        // holds.
        if (type.GetKind() == Kind::Optional) ReadAttribute(node, text, type.Argument(0), type.List().append(value));
        else ReadPlain(node, text, type, value);
    }

    // For fields whose element bears the name of the object's class instead of a key. An element
    // that fits no such field is passed over silently.
    void ReadNamedByClass(pugi::xml_node node, const Type& type, void* record) {
        for (auto& field : type.Fields()) {
            if (!field.isNamedByClass) continue;
            const Type& reference = field.type();
            if (auto* type = Types::Find(node.name(), reference.Argument(0)))
                ReadObject(node, reference, *type, field.In(record));
        }
    }

    // Items are added behind those the list already holds; nothing here empties it first.
    void ReadList(pugi::xml_node node, const Type& type, const Field* field, void* list) {
        const Type& item = type.Argument(0);
        std::string_view name = field && !field->itemKey.empty() ? field->itemKey : ItemName(item);
        // Without a name given by the field, items that are references may also be named after a
        // derived class. In a list of Shape, <Circle> is then accepted if it is a known class
        // derived from Shape.
        bool canDiffer = item.GetKind() == Kind::Reference && (!field || field->itemKey.empty());
        std::string unknown;
        int unknownCount = 0;
        // The item name is tried before the derived classes. Only the first five unknown elements
        // are described, but all are counted: with seven, five are listed and " and more."
        // follows. Text nodes have no name and are not counted.
        for (auto child = node.first_child(); child; child = child.next_sibling()) {
            if (Is(child.name(), name))
                AddItem(child, type, field, list, [&](void* place) { ReadValue(child, item, nullptr, place); });
            else if (auto* derived = canDiffer ? Types::Find(child.name(), item.Argument(0)) : nullptr)
                AddItem(child, type, field, list, [&](void* place) { ReadObject(child, item, *derived, place); });
            else if (*child.name() && unknownCount++ < 5)
                (unknown += unknown.empty() ? "" : ", ") +=
                    "<" + std::string(child.name()) + "> in line " + std::to_string(LineOf(child.offset_debug()));
        }
        // A list that lacks a condition could open what it should keep closed.
        if (!unknown.empty())
            Console::Warning(documentName + ": the list <" + node.name() + "> holds no known " + std::string(name) +
                             " where it has " + unknown + (unknownCount > 5 ? " and more." : "."));
    }

    /// An element can name the class of its object in an attribute.
    const Type& ClassOf(pugi::xml_node node, const Type& declared) const {
        // The prefix before ":type" doesn't matter, nor does one in the value: "m:Circle" gives
        // "Circle". Without a colon, find returns npos, and adding 1 makes 0, so nothing is
        // removed. An unknown class is an error and doesn't fall back to the declared one.
        for (auto attribute = node.first_attribute(); attribute; attribute = attribute.next_attribute()) {
            if (!std::string_view(attribute.name()).ends_with(":type")) continue;
            std::string_view name = attribute.value();
            name.remove_prefix(name.find(':') + 1);
            if (auto* type = Types::Find(name, declared)) return *type;
            Fail(node, "is of an unknown class.");
        }
        return declared;
    }

    void ReadObject(pugi::xml_node node, const Type& reference, const Type& type, void* value) {
        // A class that can't be created needs a more precise one: in <Shape><Circle/></Shape> the
        // object is read from the inner element. The first child that names a class that can be
        // created decides.
        if (!type.CanCreate()) {
            // The element that names the class may stand inside.
            for (auto child : node.children())
                if (auto* derived = Types::Find(child.name(), type); derived && derived->CanCreate())
                    return ReadObject(child, reference, *derived, value);
            Fail(node, "doesn't say which " + type.Name() + " it is.");
        }
        // The object is filled completely before the reference is set, so an error on the way
        // leaves the reference as it was.
        Ref<Shared> object = type.Create();
        ReadRecord(node, type, object.Get());
        reference.Reference().set(value, object.Get());
    }

    std::string_view xml;
    ptrdiff_t linesBefore;
    std::string documentName;
    pugi::xml_document document;
    bool skipsBadParts; ///< not inside items that are there in full or not at all
    // Counts the records that are open around the current node, for the limit in ReadRecord.
    int depth = 0;
    std::vector<char> isRead; ///< for each field of the records that are being read, the innermost last
};

// Makes one document only: each call of Write would append to the same tree.
class Writer {
public:
    std::string Write(const Type& type, const void* record) {
        auto declaration = document.append_child(pugi::node_declaration);
        declaration.append_attribute("version") = "1.0";
        declaration.append_attribute("encoding") = "utf-8";
        WriteValue(document, RootName(type), type, nullptr, record);

        // pugixml hands over the output in pieces, so they are appended.
        struct Text : pugi::xml_writer {
            void write(const void* data, size_t size) override { text.append(static_cast<const char*>(data), size); }
            std::string text;
        } writer;
        document.save(writer, "  ");
        // A member of a local object isn't moved on return by itself; without the move the whole
        // text would be copied.
        return std::move(writer.text);
    }

private:
    static void WriteValue(pugi::xml_node parent, std::string_view name, const Type& type, const Field* field,
                           const void* value) {
        switch (type.GetKind()) {
            case Kind::Optional:
                // An empty optional writes no element at all, so a later reading leaves the field
                // as a new record has it. A null reference below is treated the same way.
                if (type.List().size(value))
                    WriteValue(parent, name, type.Argument(0), field, type.List().at(const_cast<void*>(value), 0));
                break;
            case Kind::Reference:
                if (Shared* object = type.Reference().get(value))
                    WriteValue(parent, name, object->GetType(), field, object);
                break;
            case Kind::List: {
                // Items of an unwrapped list go straight into the parent, so an empty one leaves
                // no trace, while an empty wrapped list still writes its element. The name is
                // copied to a string because pugixml needs a closing zero, which a view doesn't
                // promise.
                auto list = field && field->isUnwrapped ? parent : parent.append_child(std::string(name).c_str());
                WriteItems(list, type, field, value);
                break;
            }
            case Kind::Class:
            case Kind::Record:
                WriteRecord(parent, name, type, value);
                break;
            default:
                parent.append_child(std::string(name).c_str()).text() = WriteScalar(type, value).c_str();
        }
    }

    static void WriteItems(pugi::xml_node parent, const Type& type, const Field* field, const void* list) {
        for (size_t i = 0; i < type.List().size(list); i++) {
            const void* item = type.List().at(const_cast<void*>(list), i);
            const Type* itemType = &type.Argument(0);
            // The object takes the place of its reference, so that the item is named after its
            // actual class: a Circle in a list of Shape becomes <Circle>, which ReadList finds. A
            // null reference stays as it is, and WriteValue then writes nothing for it.
            if (itemType->GetKind() == Kind::Reference)
                if (Shared* object = itemType->Reference().get(item)) itemType = &object->GetType(), item = object;
            // An empty name means that the field gives none, and the type of the item decides, as
            // in ReadList.
            std::string_view name = !field ? "" : field->isUnwrapped ? field->Key() : field->itemKey;
            WriteValue(parent, name.empty() ? ItemName(*itemType) : name, *itemType, nullptr, item);
        }
    }

    static void WriteRecord(pugi::xml_node parent, std::string_view name, const Type& type, const void* record) {
        // The counterpart of ReadRecord: the only element written is that of the first field,
        // under the name meant for the record.
        if (type.IsTransparent()) {
            auto& field = type.Fields().front();
            return WriteValue(parent, name, field.type(), nullptr, field.In(record));
        }
        auto node = parent.append_child(std::string(name).c_str());
        for (auto& field : type.Fields()) {
            if (!field.isStored) continue;
            // pugixml keeps attributes apart from children, so an attribute may be described after
            // fields that are elements.
            if (field.isAttribute) WriteAttribute(node, field.Key(), field.type(), field.In(record));
            else if (!field.isNamedByClass) WriteValue(node, field.Key(), field.type(), &field, field.In(record));
            else if (Shared* object = field.type().Reference().get(field.In(record)))
                WriteRecord(node, object->GetType().Name(), object->GetType(), object);
        }
    }

    // An optional is unwrapped first, and an empty one writes no attribute.
    static void WriteAttribute(pugi::xml_node node, std::string_view key, const Type& type, const void* value) {
        if (type.GetKind() != Kind::Optional) {
            node.append_attribute(std::string(key).c_str()) = WriteScalar(type, value).c_str();
        } else if (type.List().size(value))
            WriteAttribute(node, key, type.Argument(0), type.List().at(const_cast<void*>(value), 0));
    }

    pugi::xml_document document;
};

}

void XmlConverter::Read(std::string_view text, std::string_view document, BadParts badParts, const Type& type,
                        void* record) {
    // An empty text is no error and leaves the record as it is.
    if (text.empty()) return;
    size_t start = text.find('<');
    if (start == text.npos) throw XmlException("The text is no XML.");
    // What stands before the first '<' is not parsed, but goes along so that its line breaks count
    // in messages.
    XmlReader(text.substr(0, start), text.substr(start), document, badParts).Read(type, record);
}

std::string XmlConverter::Write(const Type& type, const void* record) { return Writer().Write(type, record); }

}
