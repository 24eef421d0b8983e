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
    static void Ports(NodePorts& ports) {
        ports.Input("Min", &GetRandomNumberInRangeNode::min);
        ports.Input("Max", &GetRandomNumberInRangeNode::max);
        ports.Output("Number", &GetRandomNumberInRangeNode::Draw);
    }

private:
    T Draw() const { return static_cast<T>(Random::Range(+min, +max)); }
    T min = 0, max = 0;
};

class GetRandomIntNode : public GetRandomNumberInRangeNode<int> {
    TYPE(GetRandomIntNode, GetRandomNumberInRangeNode<int>)
};
class GetRandomByteNode : public GetRandomNumberInRangeNode<uint8_t> {
    TYPE(GetRandomByteNode, GetRandomNumberInRangeNode<uint8_t>)
};
class GetRandomFloatNode : public GetRandomNumberInRangeNode<float> {
    TYPE(GetRandomFloatNode, GetRandomNumberInRangeNode<float>)
};

class MakeColorNode : public IoFluxNode {
    TYPE(MakeColorNode, IoFluxNode)
public:
    static void Ports(NodePorts& ports) {
        ports.Input("A", &MakeColorNode::a);
        ports.Input("R", &MakeColorNode::r);
        ports.Input("G", &MakeColorNode::g);
        ports.Input("B", &MakeColorNode::b);
        ports.Output("Color", &MakeColorNode::GetColor);
    }

private:
    Color GetColor() const { return Color32(r, g, b, a); }
    uint8_t a = 0, r = 0, g = 0, b = 0;
};

class BreakColorNode : public IoFluxNode {
    TYPE(BreakColorNode, IoFluxNode)
public:
    static void Ports(NodePorts& ports) {
        ports.Input("Color", &BreakColorNode::color);
        ports.Output("A", [](const BreakColorNode& node) { return ToByte(node.color.a); });
        ports.Output("R", [](const BreakColorNode& node) { return ToByte(node.color.r); });
        ports.Output("G", [](const BreakColorNode& node) { return ToByte(node.color.g); });
        ports.Output("B", [](const BreakColorNode& node) { return ToByte(node.color.b); });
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
public:
    static void Ports(NodePorts& ports) {
        for (size_t i = 0; i < ports.Inputs().size(); i++)
            ports.Input(static_cast<int>(i), &AggregateNode::UpdateResult);
        ports.Output(0, &AggregateNode::result);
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
