/*
 * Supplies the nodes that turn a bool, byte, int or float into another of these types. Each
 * derives from UnaryOperationNode with its input and output type and does its work in
 * PerformOperation, without state of its own. The three that make whole numbers from a float round
 * in their own way first and then share ToWhole.
 */
#include <cmath>
#include <limits>

#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"
#include "flow/nodes/OperationNodes.h"

namespace merivo {

namespace {

// Values are never converted on their way from node to node: these do it.

class BooleanToByteNode : public UnaryOperationNode<bool, uint8_t> {
    TYPE(BooleanToByteNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // True gives 1 and false gives 0, as in the other two conversions from bool.
    uint8_t PerformOperation(bool value) override { return value; }
};

class BooleanToIntegerNode : public UnaryOperationNode<bool, int> {
    TYPE(BooleanToIntegerNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    int PerformOperation(bool value) override { return value; }
};

class BooleanToFloatNode : public UnaryOperationNode<bool, float> {
    TYPE(BooleanToFloatNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    float PerformOperation(bool value) override { return value; }
};

class ByteToIntegerNode : public UnaryOperationNode<uint8_t, int> {
    TYPE(ByteToIntegerNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    int PerformOperation(uint8_t value) override { return value; }
};

class ByteToFloatNode : public UnaryOperationNode<uint8_t, float> {
    TYPE(ByteToFloatNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // A float holds every value from 0 to 255 exactly.
    float PerformOperation(uint8_t value) override { return value; }
};

class IntegerToByteNode : public UnaryOperationNode<int, uint8_t> {
    TYPE(IntegerToByteNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // Keeps the lowest eight bits and does not clamp: 300 becomes 44, 256 becomes 0 and -1 becomes
    // 255.
    uint8_t PerformOperation(int value) override { return static_cast<uint8_t>(value); }
};

class IntegerToFloatNode : public UnaryOperationNode<int, float> {
    TYPE(IntegerToFloatNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // A float has 24 bits of precision, so large numbers can lose their last digits: 16777217
    // becomes 16777216.
    float PerformOperation(int value) override { return static_cast<float>(value); }
};

class IntToBooleanNode : public UnaryOperationNode<int, bool> {
    TYPE(IntToBooleanNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // Only positive numbers are true. This differs from the C++ conversion, for which -1 would be
    // true as well.
    bool PerformOperation(int value) override { return value > 0; }
};

class FloatToBooleanNode : public UnaryOperationNode<float, bool> {
    TYPE(FloatToBooleanNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // Any positive fraction is true, such as 0.1. Zero, negative numbers and NaN are false.
    bool PerformOperation(float value) override { return value > 0; }
};

/// The nearest there is, and 0 for what is no number.
int ToWhole(float rounded) {
    using Limits = std::numeric_limits<int>;
    // Must come before the clamp, which lets NaN through, and casting NaN to int is undefined.
    if (std::isnan(rounded)) return 0;
    // Clamped as double, which holds both limits of int exactly, while a float would round the
    // upper one up to 2147483648. So 3e9 becomes 2147483647, and infinities end at the limits too.
    return static_cast<int>(std::clamp<double>(rounded, Limits::min(), Limits::max()));
}

class IntegerCeilingNode : public UnaryOperationNode<float, int> {
    TYPE(IntegerCeilingNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // Goes towards the greater number: 2.1 becomes 3 and -2.1 becomes -2.
    int PerformOperation(float value) override { return ToWhole(std::ceil(value)); }
};

class IntegerFloorNode : public UnaryOperationNode<float, int> {
    TYPE(IntegerFloorNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // Goes towards the smaller number: -2.1 becomes -3, where a plain cast would give -2.
    int PerformOperation(float value) override { return ToWhole(std::floor(value)); }
};

/// Halves become even.
class IntegerRoundNode : public UnaryOperationNode<float, int> {
    TYPE(IntegerRoundNode, UnaryOperationNode)
    using UnaryOperationNode::UnaryOperationNode;
    // Follows the current rounding mode, which by default makes 2.5 to 2 and 3.5 to 4.
    int PerformOperation(float value) override { return ToWhole(std::nearbyint(value)); }
};

}

// The keys of the last three are shorter than their class names, and it is the key that the
// factory knows.
void AddConversionNodes() {
    NodeFactory::Add<BooleanToByteNode>("BooleanToByte");
    NodeFactory::Add<BooleanToIntegerNode>("BooleanToInteger");
    NodeFactory::Add<BooleanToFloatNode>("BooleanToFloat");
    NodeFactory::Add<ByteToIntegerNode>("ByteToInteger");
    NodeFactory::Add<ByteToFloatNode>("ByteToFloat");
    NodeFactory::Add<IntegerToByteNode>("IntegerToByte");
    NodeFactory::Add<IntegerToFloatNode>("IntegerToFloat");
    NodeFactory::Add<IntToBooleanNode>("IntToBoolean");
    NodeFactory::Add<FloatToBooleanNode>("FloatToBoolean");
    NodeFactory::Add<IntegerCeilingNode>("Ceiling");
    NodeFactory::Add<IntegerFloorNode>("Floor");
    NodeFactory::Add<IntegerRoundNode>("Round");
}

}
