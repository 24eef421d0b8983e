/*
 * Supplies the operators of flows: small nodes that compute one value from one or two operands for
 * truth values, bytes, whole numbers, fractions and texts. The base classes fetch the operands,
 * call Operation or PerformOperation, and store what it returns, so most classes here consist of a
 * single expression. The care lies in the edges: byte arithmetic gives an int, whole numbers wrap
 * around, and dividing whole numbers by zero gives 0 and a message. AddOperators ties each class
 * to its registered name.
 */
#include <cmath>

#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"
#include "flow/nodes/OperationNodes.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

namespace {

class BooleanEqualsNode : public BinaryOperationNode<bool, bool> {
    TYPE(BooleanEqualsNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Two false values are equal as well, so this is not the same as "and": false and false give
    // true.
    bool Operation(bool left, bool right) override { return left == right; }
};

class BooleanNotNode : public UnaryOperationNode<bool, bool> {
    TYPE(BooleanNotNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    bool PerformOperation(bool value) override { return !value; }
};

// Bytes

class ByteBitwiseAndByteNode : public BinaryOperationNode<uint8_t, uint8_t> {
    TYPE(ByteBitwiseAndByteNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Keeps the bits set in both: 12 and 10 give 8. With a mask on one side this picks out single
    // bits.
    uint8_t Operation(uint8_t left, uint8_t right) override { return left & right; }
};

class ByteBitwiseOrByteNode : public BinaryOperationNode<uint8_t, uint8_t> {
    TYPE(ByteBitwiseOrByteNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Keeps the bits set in at least one: 12 and 10 give 14.
    uint8_t Operation(uint8_t left, uint8_t right) override { return left | right; }
};

class ByteBitwiseXorByteNode : public BinaryOperationNode<uint8_t, uint8_t> {
    TYPE(ByteBitwiseXorByteNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Keeps the bits in which the two differ: 12 and 10 give 6. Equal bytes give 0, and applying
    // the same right operand twice brings the left one back.
    uint8_t Operation(uint8_t left, uint8_t right) override { return left ^ right; }
};

class ByteBitwiseNotNode : public UnaryOperationNode<uint8_t, uint8_t> {
    TYPE(ByteBitwiseNotNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // The operand is widened to int before it is inverted, so ~5 is -6; the cast keeps the lowest
    // eight bits, which makes 250.
    uint8_t PerformOperation(uint8_t value) override { return static_cast<uint8_t>(~value); }
};

class BytePlusByteNode : public BinaryOperationNode<uint8_t, int> {
    TYPE(BytePlusByteNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // The result is an int because a sum may not fit in a byte: 200 + 100 gives 300, not 44.
    int Operation(uint8_t left, uint8_t right) override { return left + right; }
};

class ByteMinusByteNode : public BinaryOperationNode<uint8_t, int> {
    TYPE(ByteMinusByteNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Can be negative, which a byte couldn't hold: 3 - 5 gives -2, not 254.
    int Operation(uint8_t left, uint8_t right) override { return left - right; }
};

class ByteMultipliedByByteNode : public BinaryOperationNode<uint8_t, int> {
    TYPE(ByteMultipliedByByteNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // The largest product, 255 * 255 = 65025, is far within an int, so bytes need no wrapping
    // here.
    int Operation(uint8_t left, uint8_t right) override { return left * right; }
};

class ByteIsEqualToByteNode : public BinaryOperationNode<uint8_t, bool> {
    TYPE(ByteIsEqualToByteNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    bool Operation(uint8_t left, uint8_t right) override { return left == right; }
};

class ByteIsGreaterThanByteNode : public BinaryOperationNode<uint8_t, bool> {
    TYPE(ByteIsGreaterThanByteNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Bytes are unsigned, so those from 128 on count as large and not as negative: 200 is greater
    // than 100.
    bool Operation(uint8_t left, uint8_t right) override { return left > right; }
};

class ByteIsGreaterThanOrEqualToByteNode : public BinaryOperationNode<uint8_t, bool> {
    TYPE(ByteIsGreaterThanOrEqualToByteNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Equal bytes pass, too: this is the exact opposite of "less than".
    bool Operation(uint8_t left, uint8_t right) override { return left >= right; }
};

class ByteIsLessThanByteNode : public BinaryOperationNode<uint8_t, bool> {
    TYPE(ByteIsLessThanByteNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    bool Operation(uint8_t left, uint8_t right) override { return left < right; }
};

class ByteIsLessThanOrEqualToByteNode : public BinaryOperationNode<uint8_t, bool> {
    TYPE(ByteIsLessThanOrEqualToByteNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // True for equal bytes, so for any pair either this or "greater than" holds, never both.
    bool Operation(uint8_t left, uint8_t right) override { return left <= right; }
};

// Whole numbers

/// When the result is too large, the bits that don't fit are lost.
template <class Operation>
int Wrapped(int left, int right, Operation operation) {
    // Overflow of signed ints is undefined in C++, while unsigned arithmetic wraps modulo 2^32.
    // The detour through uint32_t therefore gives a fixed result everywhere: 2147483647 + 1
    // becomes -2147483648. Results that fit are the same as with plain ints.
    return static_cast<int>(operation(static_cast<uint32_t>(left), static_cast<uint32_t>(right)));
}

class IntegerPlusIntegerNode : public BinaryOperationNode<int, int> {
    TYPE(IntegerPlusIntegerNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    int Operation(int left, int right) override { return Wrapped(left, right, std::plus()); }
};

class IntegerMinusIntegerNode : public BinaryOperationNode<int, int> {
    TYPE(IntegerMinusIntegerNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Wraps at the lower end as well: -2147483648 - 1 gives 2147483647.
    int Operation(int left, int right) override { return Wrapped(left, right, std::minus()); }
};

class IntegerMultipliedByIntegerNode : public BinaryOperationNode<int, int> {
    TYPE(IntegerMultipliedByIntegerNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Only the lowest 32 bits remain, so 65536 * 65536 gives 0. Signs still come out right, as
    // these bits are the same for signed and unsigned factors: -3 * 4 gives -12.
    int Operation(int left, int right) override { return Wrapped(left, right, std::multiplies()); }
};

class IntegerIsEqualToIntegerNode : public BinaryOperationNode<int, bool> {
    TYPE(IntegerIsEqualToIntegerNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    bool Operation(int left, int right) override { return left == right; }
};

class IntegerIsGreaterThanIntegerNode : public BinaryOperationNode<int, bool> {
    TYPE(IntegerIsGreaterThanIntegerNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Compares the operands themselves and not their difference, which could wrap: 2147483647 -
    // (-1) would come out negative, though the left one is greater.
    bool Operation(int left, int right) override { return left > right; }
};

class IntegerIsGreaterThanOrEqualToIntegerNode : public BinaryOperationNode<int, bool> {
    TYPE(IntegerIsGreaterThanOrEqualToIntegerNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Includes equality: 5 and 5 give true, where "greater than" gives false.
    bool Operation(int left, int right) override { return left >= right; }
};

class IntegerIsLessThanIntegerNode : public BinaryOperationNode<int, bool> {
    TYPE(IntegerIsLessThanIntegerNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    bool Operation(int left, int right) override { return left < right; }
};

class IntegerIsLessThanOrEqualToIntegerNode : public BinaryOperationNode<int, bool> {
    TYPE(IntegerIsLessThanOrEqualToIntegerNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Includes equality, so a count that runs up to a limit still passes at the limit itself.
    bool Operation(int left, int right) override { return left <= right; }
};

/// Flows are downloaded: one that divides by zero must not end the app.
template <class T>
class DivisionNode : public BinaryOperationNode<T, int> {
    TYPE(DivisionNode, BinaryOperationNode<T, int>)
public:
    using BinaryOperationNode<T, int>::BinaryOperationNode;
    // Operation has no context to report to, so it leaves a note in isByZero, and this method
    // sends the message after the base has computed. By then the 0 is already stored, and the flow
    // goes on with it.
    void Activate(FluxContext& context) override {
        isByZero = false;
        BinaryOperationNode<T, int>::Activate(context);
        if (isByZero)
            context.Run()->Tell(LogType::Error,
                                this->GetPorts().Record().type + " (" + this->Id() + ") divides by zero, and gives 0.");
    }

private:
    int Operation(T left, T right) override {
        // Written on each call, so a division that works clears the note of an earlier one that
        // didn't.
        isByZero = right == 0;
        // The division is done in 64 bits because -2147483648 / -1 is 2147483648, one more than an
        // int holds; the cast brings it back to -2147483648. Fractions are cut off towards zero: 7
        // / 2 gives 3 and -7 / 2 gives -3.
        return isByZero ? 0 : static_cast<int>(int64_t(left) / right);
    }
    bool isByZero = false;
};
// Shares the handling of zero with the whole numbers. A quotient of two bytes lies between 0 and
// 255, so the cast loses nothing: 200 / 7 gives 28.
class ByteDividedByByteNode : public DivisionNode<uint8_t> {
    TYPE(ByteDividedByByteNode, DivisionNode)
    using DivisionNode::DivisionNode;
};
class IntegerDividedByIntegerNode : public DivisionNode<int> {
    TYPE(IntegerDividedByIntegerNode, DivisionNode)
    using DivisionNode::DivisionNode;
};

// Fractions

class FloatPlusFloatNode : public BinaryOperationNode<float, float> {
    TYPE(FloatPlusFloatNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Rounded to the nearest float, so a small addend can vanish: 16777216 + 1 stays 16777216.
    float Operation(float left, float right) override { return left + right; }
};

class FloatMinusFloatNode : public BinaryOperationNode<float, float> {
    TYPE(FloatMinusFloatNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    float Operation(float left, float right) override { return left - right; }
};

class FloatMultipliedByFloatNode : public BinaryOperationNode<float, float> {
    TYPE(FloatMultipliedByFloatNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // A product that is too large becomes infinite instead of wrapping as ints do.
    float Operation(float left, float right) override { return left * right; }
};

class FloatDividedByFloatNode : public BinaryOperationNode<float, float> {
    TYPE(FloatDividedByFloatNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Needs no check for zero, unlike DivisionNode: floats following IEEE 754 give infinity for 1
    // / 0 and NaN for 0 / 0, and the app goes on.
    float Operation(float left, float right) override { return left / right; }
};

class FloatIsGreaterThanFloatNode : public BinaryOperationNode<float, bool> {
    TYPE(FloatIsGreaterThanFloatNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // A comparison with NaN is false, whichever side it is on.
    bool Operation(float left, float right) override { return left > right; }
};

class FloatIsGreaterThanOrEqualToFloatNode : public BinaryOperationNode<float, bool> {
    TYPE(FloatIsGreaterThanOrEqualToFloatNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    // Because of NaN this isn't simply the opposite of "less than": for NaN and 1 both nodes give
    // false. Swapping one for the negated other would change flows.
    bool Operation(float left, float right) override { return left >= right; }
};

class FloatIsLessThanFloatNode : public BinaryOperationNode<float, bool> {
    TYPE(FloatIsLessThanFloatNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    bool Operation(float left, float right) override { return left < right; }
};

class FloatIsLessThanOrEqualToFloatNode : public BinaryOperationNode<float, bool> {
    TYPE(FloatIsLessThanOrEqualToFloatNode, BinaryOperationNode)
    using BinaryOperationNode::BinaryOperationNode;
    bool Operation(float left, float right) override { return left <= right; }
};

class FloatIsEqualToFloatNode : public BinaryOperationNode<float, bool> {
    TYPE(FloatIsEqualToFloatNode, BinaryOperationNode)
public:
    explicit FloatIsEqualToFloatNode(NodePorts& ports) : BinaryOperationNode(ports) {
        // Found by its name, while the operands are found by their places. The base resolves the
        // inputs from the third on before it calls Operation, so the tolerance is current by then.
        RegisterInputHandler("Tolerance", &FloatIsEqualToFloatNode::tolerance);
    }

private:
    // The difference has to be smaller than the tolerance, not equal to it: with 0.5, the numbers
    // 1 and 1.25 count as equal, but 1 and 1.5 don't. NaN equals nothing.
    bool Operation(float left, float right) override { return std::abs(left - right) < tolerance; }
    float tolerance = 0;
};

// Texts

/// A missing text is another one than an empty one.
class StringIsEqualToStringNode : public BinaryOperationNode<std::optional<std::string>, bool> {
    TYPE(StringIsEqualToStringNode, BinaryOperationNode)
public:
    explicit StringIsEqualToStringNode(NodePorts& ports) : BinaryOperationNode(ports) {
        // An extra input like the tolerance above: it stands behind the two texts, and is resolved
        // before they are compared.
        RegisterInputHandler("Ignore Case", &StringIsEqualToStringNode::ignoreCase);
    }

private:
    bool Operation(std::optional<std::string> left, std::optional<std::string> right) override {
        // Two missing texts are equal; a missing and a present one aren't, even if the latter is
        // empty. This must come before the next line, which reads both values.
        if (!left || !right) return !left && !right;
        return Equals(*left, *right, ignoreCase ? StringComparison::OrdinalIgnoreCase : StringComparison::Ordinal);
    }
    bool ignoreCase = false;
};

class StringIsNullOrEmptyNode : public UnaryOperationNode<std::string, bool> {
    TYPE(StringIsNullOrEmptyNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // Takes a plain string and not an optional one, so a missing text can't be told from an empty
    // one here. A single space is not empty.
    bool PerformOperation(std::string value) override { return value.empty(); }
};

class StringIsNullOrWhiteSpaceNode : public UnaryOperationNode<std::string, bool> {
    TYPE(StringIsNullOrWhiteSpaceNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // Wider than the node above: a text of nothing but spaces counts, too.
    bool PerformOperation(std::string value) override { return IsNullOrWhiteSpace(value); }
};

}

void AddOperators() {
    // This name and the next turn the words of their classes around, so a node can't be found by
    // deriving its name from the class.
    NodeFactory::Add<BooleanEqualsNode>("EqualBoolean");
    NodeFactory::Add<BooleanNotNode>("InvertBoolean");

    NodeFactory::Add<ByteBitwiseAndByteNode>("ByteBitwiseAndByte");
    NodeFactory::Add<ByteBitwiseOrByteNode>("ByteBitwiseOrByte");
    NodeFactory::Add<ByteBitwiseXorByteNode>("ByteBitwiseXorByte");
    NodeFactory::Add<ByteBitwiseNotNode>("ByteBitwiseNot");
    NodeFactory::Add<BytePlusByteNode>("BytePlusByte");
    NodeFactory::Add<ByteMinusByteNode>("ByteMinusByte");
    NodeFactory::Add<ByteMultipliedByByteNode>("ByteMultipliedByByte");
    NodeFactory::Add<ByteIsEqualToByteNode>("ByteIsEqualToByte");
    NodeFactory::Add<ByteIsGreaterThanByteNode>("ByteIsGreaterThanByte");
    NodeFactory::Add<ByteIsGreaterThanOrEqualToByteNode>("ByteIsGreaterThanOrEqualToByte");
    NodeFactory::Add<ByteIsLessThanByteNode>("ByteIsLessThanByte");
    NodeFactory::Add<ByteIsLessThanOrEqualToByteNode>("ByteIsLessThanOrEqualToByte");
    // The two divisions are plain classes over DivisionNode, which lets them be registered by name
    // like the rest, without a choice of element type.
    NodeFactory::Add<ByteDividedByByteNode>("ByteDividedByByte");

    NodeFactory::Add<IntegerPlusIntegerNode>("IntegerPlusInteger");
    NodeFactory::Add<IntegerMinusIntegerNode>("IntegerMinusInteger");
    NodeFactory::Add<IntegerMultipliedByIntegerNode>("IntegerMultipliedByInteger");
    NodeFactory::Add<IntegerIsEqualToIntegerNode>("IntegerIsEqualToInteger");
    NodeFactory::Add<IntegerIsGreaterThanIntegerNode>("IntegerIsGreaterThanInteger");
    NodeFactory::Add<IntegerIsGreaterThanOrEqualToIntegerNode>("IntegerIsGreaterThanOrEqualToInteger");
    NodeFactory::Add<IntegerIsLessThanIntegerNode>("IntegerIsLessThanInteger");
    NodeFactory::Add<IntegerIsLessThanOrEqualToIntegerNode>("IntegerIsLessThanOrEqualToInteger");
    NodeFactory::Add<IntegerDividedByIntegerNode>("IntegerDividedByInteger");

    NodeFactory::Add<FloatPlusFloatNode>("FloatPlusFloat");
    NodeFactory::Add<FloatMinusFloatNode>("FloatMinusFloat");
    NodeFactory::Add<FloatMultipliedByFloatNode>("FloatMultipliedByFloat");
    NodeFactory::Add<FloatDividedByFloatNode>("FloatDividedByFloat");
    NodeFactory::Add<FloatIsGreaterThanFloatNode>("FloatIsGreaterThanFloat");
    NodeFactory::Add<FloatIsGreaterThanOrEqualToFloatNode>("FloatIsGreaterThanOrEqualToFloat");
    NodeFactory::Add<FloatIsLessThanFloatNode>("FloatIsLessThanFloat");
    NodeFactory::Add<FloatIsLessThanOrEqualToFloatNode>("FloatIsLessThanOrEqualToFloat");
    NodeFactory::Add<FloatIsEqualToFloatNode>("FloatIsEqualToFloat");

    NodeFactory::Add<StringIsEqualToStringNode>("StringIsEqualToString");
    NodeFactory::Add<StringIsNullOrEmptyNode>("StringIsNullOrEmpty");
    NodeFactory::Add<StringIsNullOrWhiteSpaceNode>("StringIsNullOrWhiteSpace");
}

}
