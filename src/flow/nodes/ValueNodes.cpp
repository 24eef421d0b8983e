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
    explicit GetRandomNumberInRangeNode(const IoFlowNode& prototype) : IoFluxNode(prototype) {
        RegisterInputHandler("Min", &GetRandomNumberInRangeNode::min);
        RegisterInputHandler("Max", &GetRandomNumberInRangeNode::max);
        RegisterOutputHandler("Number", &GetRandomNumberInRangeNode::Draw);
    }

private:
    T Draw() const { return static_cast<T>(Random::Range(+min, +max)); }
    T min = 0, max = 0;
};

class GetRandomIntNode : public GetRandomNumberInRangeNode<int> {
    TYPE(GetRandomIntNode, GetRandomNumberInRangeNode<int>)
public:
    using GetRandomNumberInRangeNode::GetRandomNumberInRangeNode;
};
class GetRandomByteNode : public GetRandomNumberInRangeNode<uint8_t> {
    TYPE(GetRandomByteNode, GetRandomNumberInRangeNode<uint8_t>)
public:
    using GetRandomNumberInRangeNode::GetRandomNumberInRangeNode;
};
class GetRandomFloatNode : public GetRandomNumberInRangeNode<float> {
    TYPE(GetRandomFloatNode, GetRandomNumberInRangeNode<float>)
public:
    using GetRandomNumberInRangeNode::GetRandomNumberInRangeNode;
};

class MakeColorNode : public IoFluxNode {
    TYPE(MakeColorNode, IoFluxNode)
public:
    explicit MakeColorNode(const IoFlowNode& prototype) : IoFluxNode(prototype) {
        RegisterInputHandler("A", &MakeColorNode::a);
        RegisterInputHandler("R", &MakeColorNode::r);
        RegisterInputHandler("G", &MakeColorNode::g);
        RegisterInputHandler("B", &MakeColorNode::b);
        RegisterOutputHandler("Color", &MakeColorNode::GetColor);
    }

private:
    Color GetColor() const { return Color32(r, g, b, a); }
    uint8_t a = 0, r = 0, g = 0, b = 0;
};

class BreakColorNode : public IoFluxNode {
    TYPE(BreakColorNode, IoFluxNode)
public:
    explicit BreakColorNode(const IoFlowNode& prototype) : IoFluxNode(prototype) {
        RegisterInputHandler("Color", &BreakColorNode::color);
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
    explicit AggregateNode(const IoFlowNode& prototype) : IoFluxNode(prototype) {
        for (size_t i = 0; i < Inputs().size(); i++)
            RegisterInputHandler(static_cast<int>(i), &AggregateNode::UpdateResult);
        RegisterOutputHandler(0, &AggregateNode::result);
    }

private:
    void UpdateResult(bool value) { result = all ? result && value : result || value; }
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
    NodeFactory::Add<AllTrueNode>("AllBoolean");
    NodeFactory::Add<AnyTrueNode>("AnyBoolean");
}

}
