/*
 * Turns values into text, joins strings and fills in formats. Inputs reach the nodes through
 * handlers, by name or by position, and an output handler gives the result. Conversion and
 * formatting happen when the output is read, joining already as the inputs arrive.
 */
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"
#include "foundation/extensions/CompositeFormat.h"

namespace merivo {

namespace {

// An optional tells a format that never came from an empty one, which passes. The result refers
// into the argument, so it is valid only as long as that is.
const std::string& Needed(const std::optional<std::string>& format) {
    if (!format) throw ArgumentNullException("format");
    return *format;
}

template <class T>
class ConvertToStringNode : public IoFluxNode {
    TYPE(ConvertToStringNode, IoFluxNode)
public:
    explicit ConvertToStringNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("Value", &ConvertToStringNode::value);
        RegisterInputHandler("Format", &ConvertToStringNode::format);
        RegisterOutputHandler("String", &ConvertToStringNode::GetString);
    }

private:
    // A missing format throws here, when the output is read, not while the node is built.
    std::string GetString() const { return FormatValue(Needed(format), value); }
    // Without an input this is false or zero.
    T value{};
    std::optional<std::string> format;
};

// This and the next three give an instance of the template a type name of its own, and only
// inherit the constructor.
class BooleanToStringNode : public ConvertToStringNode<bool> {
    TYPE(BooleanToStringNode, ConvertToStringNode<bool>)
public:
    using ConvertToStringNode::ConvertToStringNode;
};
class ByteToStringNode : public ConvertToStringNode<uint8_t> {
    TYPE(ByteToStringNode, ConvertToStringNode<uint8_t>)
public:
    using ConvertToStringNode::ConvertToStringNode;
};
class IntToStringNode : public ConvertToStringNode<int> {
    TYPE(IntToStringNode, ConvertToStringNode<int>)
public:
    using ConvertToStringNode::ConvertToStringNode;
};
class FloatToStringNode : public ConvertToStringNode<float> {
    TYPE(FloatToStringNode, ConvertToStringNode<float>)
public:
    using ConvertToStringNode::ConvertToStringNode;
};

class CombineStringsNode : public IoFluxNode {
    TYPE(CombineStringsNode, IoFluxNode)
public:
    explicit CombineStringsNode(NodePorts& ports) : IoFluxNode(ports) {
        // The ports decide how many strings there are; all go to the same handler.
        for (size_t i = 0; i < Inputs().size(); i++)
            RegisterInputHandler(static_cast<int>(i), &CombineStringsNode::AddString);
        RegisterOutputHandler(0, &CombineStringsNode::combined);
    }

private:
    // Joined in the order of the calls, with nothing between: "ab" and "c" give "abc".
    void AddString(const std::string& value) { combined += value; }
    std::string combined;
};

class StringFormatNode : public IoFluxNode {
    TYPE(StringFormatNode, IoFluxNode)
public:
    explicit StringFormatNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler(0, &StringFormatNode::format);
        // Input 0 is the format, so input 1 becomes argument 0 when the inputs come in order: "{0}
        // of {1}" with "2" and "5" gives "2 of 5".
        for (size_t i = 1; i < Inputs().size(); i++)
            RegisterInputHandler(static_cast<int>(i), &StringFormatNode::AddArgument);
        RegisterOutputHandler(0, &StringFormatNode::GetFormattedString);
    }

private:
    // The place of an argument comes from the order of the calls, not from the number of its port.
    void AddArgument(const std::string& value) { arguments.push_back(value); }
    std::string GetFormattedString() const { return CompositeFormat(Needed(format), arguments); }
    std::optional<std::string> format;
    std::vector<std::string> arguments;
};

}

void AddTextNodes() {
    NodeFactory::Add<BooleanToStringNode>("BooleanToString");
    NodeFactory::Add<ByteToStringNode>("ByteToString");
    NodeFactory::Add<IntToStringNode>("IntToString");
    NodeFactory::Add<FloatToStringNode>("FloatToString");
    NodeFactory::Add<CombineStringsNode>("CombineStrings");
    NodeFactory::Add<StringFormatNode>("StringFormat");
}

}
