/*
 * Supplies values to a flow: random numbers, colours made from bytes or split into them, and
 * booleans folded into one. Input handlers fill the fields, and output handlers answer from them.
 * Numbers and colours are worked out whenever an output is asked for, while the booleans are
 * folded as they arrive.
 */
#include <cmath>

#include "engine/math/Random.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"

namespace merivo {

namespace {

/// Draws once for each node that asks. Whole numbers stay below "Max".
template <class T>
class GetRandomNumberInRangeNode : public IoFluxNode {
    TYPE(GetRandomNumberInRangeNode, IoFluxNode)
public:
    explicit GetRandomNumberInRangeNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("Min", &GetRandomNumberInRangeNode::rangeMin);
        RegisterInputHandler("Max", &GetRandomNumberInRangeNode::rangeMax);
        // The virtual call waits inside the lambda until the output is read. In the constructor
        // itself the override of the derived class couldn't be reached yet. Two readers may get
        // different numbers, since the draw isn't kept.
        RegisterOutputHandler("Number", [](GetRandomNumberInRangeNode& node) {
            return node.GetRandomNumberInRange(node.rangeMin, node.rangeMax);
        });
    }

protected:
    // The derived classes choose the overload of Random::Range that fits their type.
    virtual T GetRandomNumberInRange(T min, T max) = 0;

private:
    T rangeMin = 0, rangeMax = 0;
};

class GetRandomIntNode : public GetRandomNumberInRangeNode<int> {
    TYPE(GetRandomIntNode, GetRandomNumberInRangeNode)
    using GetRandomNumberInRangeNode::GetRandomNumberInRangeNode;
    // For a die, "Min" is 1 and "Max" is 7.
    int GetRandomNumberInRange(int min, int max) override { return Random::Range(min, max); }
};
class GetRandomByteNode : public GetRandomNumberInRangeNode<uint8_t> {
    TYPE(GetRandomByteNode, GetRandomNumberInRangeNode)
    using GetRandomNumberInRangeNode::GetRandomNumberInRangeNode;
    uint8_t GetRandomNumberInRange(uint8_t min, uint8_t max) override {
        // Widened to int to draw whole numbers. The bounds were bytes, so the result fits into one
        // again; with 0 and 255 the highest is 254.
        return static_cast<uint8_t>(Random::Range(int(min), int(max)));
    }
};
class GetRandomFloatNode : public GetRandomNumberInRangeNode<float> {
    TYPE(GetRandomFloatNode, GetRandomNumberInRangeNode)
    using GetRandomNumberInRangeNode::GetRandomNumberInRangeNode;
    float GetRandomNumberInRange(float min, float max) override { return Random::Range(min, max); }
};

class MakeColorNode : public IoFluxNode {
    TYPE(MakeColorNode, IoFluxNode)
public:
    explicit MakeColorNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("A", &MakeColorNode::a);
        RegisterInputHandler("R", &MakeColorNode::r);
        RegisterInputHandler("G", &MakeColorNode::g);
        RegisterInputHandler("B", &MakeColorNode::b);
        RegisterOutputHandler("Color", &MakeColorNode::GetColor);
    }

private:
    // Color32 takes alpha last, though its port comes first. The bytes become a Color on return.
    Color GetColor() const { return Color32(r, g, b, a); }
    // Alpha starts at 0 as well, so a colour is fully transparent unless "A" is given.
    uint8_t a = 0, r = 0, g = 0, b = 0;
};

class BreakColorNode : public IoFluxNode {
    TYPE(BreakColorNode, IoFluxNode)
public:
    explicit BreakColorNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("Color", &BreakColorNode::color);
        // ToByte clamps before it scales: 1.2 gives 255 and -0.1 gives 0. A part of 0.5 makes
        // 127.5, which rounds to 128.
        RegisterOutputHandler("A", [](const BreakColorNode& node) { return ToByte(node.color.a); });
        RegisterOutputHandler("R", [](const BreakColorNode& node) { return ToByte(node.color.r); });
        RegisterOutputHandler("G", [](const BreakColorNode& node) { return ToByte(node.color.g); });
        RegisterOutputHandler("B", [](const BreakColorNode& node) { return ToByte(node.color.b); });
    }

private:
    /// Halves become even.
    static uint8_t ToByte(float part) { return static_cast<uint8_t>(std::nearbyint(Clamp01(part) * 255)); }
    Color color;
};

/// Whether all of its inputs are true, or any of them.
template <bool all>
class AggregateNode : public IoFluxNode {
    TYPE(AggregateNode, IoFluxNode)
    static void Describe(TypeBuilder<AggregateNode>& type) { type.Named(all ? "AllTrueNode" : "AnyTrueNode"); }

public:
    explicit AggregateNode(NodePorts& ports) : IoFluxNode(ports) {
        // One handler serves all inputs, as their order doesn't change the result.
        for (size_t i = 0; i < Inputs().size(); i++)
            RegisterInputHandler(static_cast<int>(i), &AggregateNode::UpdateResult);
        RegisterOutputHandler(0, &AggregateNode::result);
    }

private:
    // For "all", the inputs true, false, true lead from true to true, false, false: one false
    // can't be undone. For "any", one true stays in the same way.
    void UpdateResult(bool value) { result = all ? result && value : result || value; }
    // The neutral start: true for "all", false for "any", and also the result without inputs.
    // Starting "all" with false would keep it false whatever came.
    bool result = all;
};
using AllTrueNode = AggregateNode<true>;
using AnyTrueNode = AggregateNode<false>;

}

void AddValueNodes() {
    NodeFactory::Add<GetRandomIntNode>("GetRandomInt");
    NodeFactory::Add<GetRandomByteNode>("GetRandomByte");
    NodeFactory::Add<GetRandomFloatNode>("GetRandomFloat");
    NodeFactory::Add<MakeColorNode>("MakeColor");
    NodeFactory::Add<BreakColorNode>("BreakColor");
    // The factory knows these two by other names than Describe gives their types, so the one can't
    // be derived from the other.
    NodeFactory::Add<AllTrueNode>("AllBoolean");
    NodeFactory::Add<AnyTrueNode>("AnyBoolean");
}

}
