#include <cmath>
#include <limits>

#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

namespace {

/// What whole numbers do when the result is too large: the bits that don't fit are lost.
template <class Operation>
int Wrapped(int left, int right, Operation operation) {
    return static_cast<int>(operation(static_cast<uint32_t>(left), static_cast<uint32_t>(right)));
}

/// The nearest there is, and 0 for what is no number.
int ToWhole(double rounded) {
    using Limits = std::numeric_limits<int>;
    if (std::isnan(rounded)) return 0;
    return static_cast<int>(std::clamp<double>(rounded, Limits::min(), Limits::max()));
}

/// Flows are downloaded: one that divides by zero must not end the app.
template <class T>
class DivisionNode : public IoFluxNode {
    TYPE(DivisionNode, IoFluxNode)
public:
    explicit DivisionNode(const IoFlowNode& prototype) : IoFluxNode(prototype) {
        RegisterInputHandler(0, &DivisionNode::left);
        RegisterInputHandler(1, &DivisionNode::right);
        RegisterOutputHandler(0, &DivisionNode::Quotient);
    }
    void Activate(FluxContext& context) override {
        ResolveInputs(context);
        if (right == 0)
            context.Run()->Tell(LogType::Error,
                                GetPorts().Record().type + " (" + Id() + ") divides by zero, and gives 0.");
        ResolveOutputs(context);
    }

private:
    int Quotient() const { return right == 0 ? 0 : static_cast<int>(int64_t(left) / right); }
    T left = 0, right = 0;
};

}

void AddOperators() {
    NodeFactory::AddOperators({
        {"EqualBoolean", [](bool left, bool right) { return left == right; }},
        {"InvertBoolean", [](bool value) { return !value; }},
        {"BooleanToByte", [](bool value) -> uint8_t { return value; }},
        {"BooleanToInteger", [](bool value) -> int { return value; }},
        {"BooleanToFloat", [](bool value) -> float { return value; }},

        {"ByteBitwiseAndByte", [](uint8_t left, uint8_t right) -> uint8_t { return left & right; }},
        {"ByteBitwiseOrByte", [](uint8_t left, uint8_t right) -> uint8_t { return left | right; }},
        {"ByteBitwiseXorByte", [](uint8_t left, uint8_t right) -> uint8_t { return left ^ right; }},
        {"ByteBitwiseNot", [](uint8_t value) -> uint8_t { return static_cast<uint8_t>(~value); }},
        {"BytePlusByte", [](uint8_t left, uint8_t right) { return left + right; }},
        {"ByteMinusByte", [](uint8_t left, uint8_t right) { return left - right; }},
        {"ByteMultipliedByByte", [](uint8_t left, uint8_t right) { return left * right; }},
        {"ByteIsEqualToByte", [](uint8_t left, uint8_t right) { return left == right; }},
        {"ByteIsGreaterThanByte", [](uint8_t left, uint8_t right) { return left > right; }},
        {"ByteIsGreaterThanOrEqualToByte", [](uint8_t left, uint8_t right) { return left >= right; }},
        {"ByteIsLessThanByte", [](uint8_t left, uint8_t right) { return left < right; }},
        {"ByteIsLessThanOrEqualToByte", [](uint8_t left, uint8_t right) { return left <= right; }},
        {"ByteToInteger", [](uint8_t value) -> int { return value; }},
        {"ByteToFloat", [](uint8_t value) -> float { return value; }},

        {"IntegerPlusInteger", [](int left, int right) { return Wrapped(left, right, std::plus()); }},
        {"IntegerMinusInteger", [](int left, int right) { return Wrapped(left, right, std::minus()); }},
        {"IntegerMultipliedByInteger", [](int left, int right) { return Wrapped(left, right, std::multiplies()); }},
        {"IntegerIsEqualToInteger", [](int left, int right) { return left == right; }},
        {"IntegerIsGreaterThanInteger", [](int left, int right) { return left > right; }},
        {"IntegerIsGreaterThanOrEqualToInteger", [](int left, int right) { return left >= right; }},
        {"IntegerIsLessThanInteger", [](int left, int right) { return left < right; }},
        {"IntegerIsLessThanOrEqualToInteger", [](int left, int right) { return left <= right; }},
        {"IntegerToByte", [](int value) { return static_cast<uint8_t>(value); }},
        {"IntegerToFloat", [](int value) { return static_cast<float>(value); }},
        {"IntToBoolean", [](int value) { return value > 0; }},

        {"FloatPlusFloat", [](float left, float right) { return left + right; }},
        {"FloatMinusFloat", [](float left, float right) { return left - right; }},
        {"FloatMultipliedByFloat", [](float left, float right) { return left * right; }},
        {"FloatDividedByFloat", [](float left, float right) { return left / right; }},
        {"FloatIsEqualToFloat",
         [](float left, float right, float tolerance) { return std::abs(left - right) < tolerance; }, "Tolerance"},
        {"FloatIsGreaterThanFloat", [](float left, float right) { return left > right; }},
        {"FloatIsGreaterThanOrEqualToFloat", [](float left, float right) { return left >= right; }},
        {"FloatIsLessThanFloat", [](float left, float right) { return left < right; }},
        {"FloatIsLessThanOrEqualToFloat", [](float left, float right) { return left <= right; }},
        {"FloatToBoolean", [](float value) { return value > 0; }},
        {"Ceiling", [](float value) { return ToWhole(std::ceil(value)); }},
        {"Floor", [](float value) { return ToWhole(std::floor(value)); }},
        {"Round", [](float value) { return ToWhole(std::nearbyint(value)); }}, // halves become even

        {"StringIsEqualToString",
         [](const std::optional<std::string>& left, const std::optional<std::string>& right, bool ignoreCase) {
             if (!left || !right) return !left && !right;
             return Equals(*left, *right, ignoreCase ? StringComparison::OrdinalIgnoreCase : StringComparison::Ordinal);
         },
         "Ignore Case"},
        {"StringIsNullOrEmpty", [](const std::string& value) { return value.empty(); }},
        {"StringIsNullOrWhiteSpace", [](const std::string& value) { return IsNullOrWhiteSpace(value); }},
    });
    NodeFactory::Add<DivisionNode<uint8_t>>("ByteDividedByByte");
    NodeFactory::Add<DivisionNode<int>>("IntegerDividedByInteger");
}

}
