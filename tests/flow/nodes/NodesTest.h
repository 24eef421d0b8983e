#pragma once

#include "flow/engine/FlowTest.h"
#include "flow/nodes/FlowNodes.h"

namespace merivo {

/// Flows with all the nodes that authors have.
struct AuthorTest : FlowTest {
    AuthorTest() {
        AddFlowNodes();
        LogsOnly({"ExecutionFluxNodeFactory: overriding construction for type '"});
    }

    /// Begins with what "Start" leads to.
    Ref<Flux> Start(std::vector<Node> nodes, std::vector<std::string> links, const std::string& variables = "") {
        nodes.insert(nodes.end(), {Event("Load"), {"loaded", "WaitFrames", "Frames:Int=0"}, Event("Start")});
        links.push_back("Load > loaded.In");
        return FlowTest::Start(nodes, links, variables);
    }

    /// What went wrong in the call, as the log tells authors.
    template <class Call>
    std::string Problem(Call call) {
        LogsOnly({"Character.ResolveHeadTransform(", "PlayDialogue Dialog with "});
        Console::Guard(nullptr, call);
        auto log = TakeLog();
        return log.empty() ? "" : log.back().substr(log.back().find(": ") + 2);
    }

    /// What a node that only computes says at this output, or what it fails with.
    std::string Compute(const std::string& type, const std::string& inputs, const std::string& output) {
        size_t colon = output.find(':');
        std::string name = output.substr(0, colon);
        std::ranges::replace(name, '|', ' ');
        std::string problem = Problem([&] {
            Start({Data("node", type, inputs, output), {"note", "Note", "Text" + output.substr(colon)}},
                  {"Start > note.In", "node." + name + " = note.Text"});
        });
        return TakeNotes() + problem;
    }
};

}
