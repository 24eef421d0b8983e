#include "npc/behaviour/AIKernel.h"

#include "engine/core/PerRun.h"
#include "engine/records/XmlConverter.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "npc/behaviour/AIAgent.h"
#include "services/content/ResourceExceptions.h"

namespace merivo {

void AIKernel::Describe(TypeBuilder<AIKernel>& type) {
    type.Field("Name", &AIKernel::kernelName).Field("AllStates", &AIKernel::allStates);
}

Ref<AIKernel> AIKernel::Read(const std::string& xml) {
    auto kernel = XmlConverter::Deserialize<AIKernel>(xml);
    kernel->ResolveAfterLoading();
    return kernel;
}

void AIKernel::ResolveAfterLoading() {
    if (std::exchange(isResolved, true)) return;
    for (auto& state : allStates) {
        if (state->IsRootState()) runningStates.push_back(state.Get());
        state->ResolveAfterLoading(*this);
    }
}

AIState* AIKernel::GetState(int id) const {
    for (auto& state : allStates)
        if (state->Id() == id) return state.Get();
    return nullptr;
}

void AIKernel::SetAgent(AIAgent& value) {
    if (agent == &value) return;
    agent = &value;
    for (auto& state : allStates) state->SetAgent(value);
}

void AIKernel::StartKernel() {
    isStarted = true;
    Console::Log(Log::Method(this, "StartKernel")
                     .Message("Name:" + kernelName + " RunningStates:" + std::to_string(runningStates.size()) +
                              " IsPaused:" + Value(isPaused).ToText()));
    if (isPaused) return;
    Ref<AIKernel> kept = this; // a step of it may take the brain away
    for (auto* state : std::vector(runningStates)) state->Enter();
}

static bool Contains(const std::vector<AIState*>& states, const AIState* state) {
    return std::ranges::find(states, state) != states.end();
}

void AIKernel::Tick() {
    if (isPaused) return;
    Ref<AIKernel> kept = this;
    LeaveOtherStates();
    std::vector<AIState*> entering;
    for (size_t i = 0; i < runningStates.size() && runningStates[i]->IsAlive();) {
        auto* state = runningStates[i];
        if (!state->WantsStateChange()) {
            state->Tick();
            i++;
            continue;
        }
        state->Exit();
        runningStates.erase(runningStates.begin() + i);
        entering.insert(entering.end(), state->NextStates().begin(), state->NextStates().end());
    }
    for (auto* state : entering) {
        if (!state->IsAlive()) return; // a step has destroyed the NPC
        state->Enter();                // one that runs already begins anew
        // Ways that part and meet again are one from there on. Otherwise they would double with each round.
        if (!Contains(runningStates, state)) runningStates.push_back(state);
    }
    if (agent && agent->ShouldDebug()) agent->SetDebugInfo(DebugText());
}

void AIKernel::LeaveOtherStates() {
    auto* only = exclusiveState;
    if (!only) return;
    for (auto* state : std::vector(runningStates))
        if (state != only) state->Exit();
    runningStates = {only};
    exclusiveState = nullptr; // also what they asked for while they left
}

void AIKernel::ResumeKernel() {
    if (!std::exchange(isPaused, false)) return;
    Ref<AIKernel> kept = this;
    for (auto* state : std::vector(runningStates)) state->ResumeTask();
}

std::string AIKernel::DebugText() const {
    std::string text;
    for (auto* state : runningStates) text += state->DebugText() + "\n";
    return text;
}

void AIKernel::End() {
    runningStates.clear();
    for (auto& state : allStates) DestroyNow(state);
}

namespace {

struct Sources {
    std::map<std::string, std::string> byName, byId;
    bool areLoaded = false;
};
PerRun<Sources> sources;

constexpr std::string_view Start = "<AIKernel", End = "</AIKernel>";

/// <AIKernel>, <AIKernel/>, <AIKernel id="1">, but not <AIKernels>
bool BeginsKernel(std::string_view tag) {
    if (!tag.starts_with(Start)) return false;
    const char next = tag.size() > Start.size() ? tag[Start.size()] : ' ';
    return next == '>' || next == '/' || std::isspace(static_cast<unsigned char>(next));
}

/// Authors put whole kernels into comments.
std::string WithoutComments(std::string document) {
    for (size_t start = 0; (start = document.find("<!--", start)) != document.npos;) {
        size_t end = std::min(document.find("-->", start + 4), document.size() - 3) + 3;
        std::replace_if(document.begin() + start, document.begin() + end, [](char c) { return c != '\n'; }, ' ');
        start = end;
    }
    return document;
}

/// The children of the root, each for itself, so that a broken one spoils no other, and with the lines before it, for
/// messages.
std::vector<std::string> Cut(const std::string& text) {
    const std::string document = WithoutComments(text);
    std::vector<std::string> kernels;
    int depth = 0;
    for (size_t start = 0, end; (start = document.find('<', start)) != document.npos; start = end) {
        end = std::min(document.find('>', start), document.size() - 1) + 1;
        const std::string_view tag = std::string_view(document).substr(start, end - start);
        const bool isEmpty = tag.ends_with("/>");
        if (depth == 1 && BeginsKernel(tag)) {
            if (!isEmpty) end = std::min(document.find(End, start), document.size() - End.size()) + End.size();
            kernels.push_back(std::string(std::count(document.begin(), document.begin() + start, '\n'), '\n') +
                              document.substr(start, end - start));
        } else if (tag.starts_with("</")) {
            if (depth > 1 || tag != End) depth--; // one too many belongs to a broken kernel
        } else if (!isEmpty && !tag.starts_with("<?") && !tag.starts_with("<!")) {
            depth++;
        }
    }
    return kernels;
}

/// An empty one is a key as well.
struct Keys {
    static void Describe(TypeBuilder<Keys>& type) {
        type.Named("AIKernel").Field("Name", &Keys::name).Field("ResourceId", &Keys::resourceId);
    }
    std::optional<std::string> name, resourceId;
};

void Store(std::map<std::string, std::string>& known, const std::optional<std::string>& key, const std::string& text,
           const std::string& element, const std::string& keyName) {
    if (!key) Console::Error("An AIKernel is missing the '" + element + "' element");
    else if (!known.emplace(*key, text).second) Console::Error("Duplicate AIKernel " + keyName + " '" + *key + "'");
}

/// In place of those before.
void ReadAll(const std::string& text) {
    // Half a file, or something else that came in its place, must not stand for all.
    std::string_view document = Trim(text);
    if (constexpr std::string_view byteOrderMark = "\xef\xbb\xbf"; document.starts_with(byteOrderMark))
        document.remove_prefix(byteOrderMark.size()); // editors leave it there
    if (!document.starts_with('<') || !document.ends_with('>'))
        throw InvalidResourceException("The document of the AIKernels has no beginning or no end.");
    auto texts = Cut(text);
    if (texts.empty()) return Console::Log("No AIKernel nodes in AIKernels.xml");
    Sources read;
    for (size_t i = 0; i < texts.size(); i++) {
        try {
            AIKernel::Read(texts[i]); // or an NPC would find out that it can't be
            auto keys = XmlConverter::Deserialize<Keys>(texts[i]);
            Store(read.byName, keys->name, texts[i], "Name", "name");
            Store(read.byId, keys->resourceId, texts[i], "ResourceId", "resource Id");
        } catch (const std::exception& e) {
            Console::Error("Couldn't load AIKernels xml, reason follows: AIKernel " + std::to_string(i + 1) + ": " +
                           e.what());
        }
    }
    if (read.byName.empty() && read.byId.empty()) throw InvalidResourceException("None of the AIKernels can be read.");
    read.areLoaded = true;
    *sources = std::move(read);
}

/// What was wrong with the document, which is logged; none when it could be used.
std::exception_ptr Load(const std::string& text) {
    try {
        ReadAll(text);
        return nullptr;
    } catch (const InvalidResourceException&) {
        Console::Error("Couldn't load AIKernels xml, reason follows");
        Console::Exception(std::current_exception());
        return std::current_exception();
    }
}

}

Promise<> AIKernels::InitializeAIKernels(const std::string& xmlSerializedKernels) {
    auto failure = Load(xmlSerializedKernels);
    // An empty one stands for none at all, and a product may have none. Otherwise the former copy stays.
    return failure && !Trim(xmlSerializedKernels).empty() ? Promise<>::Rejected(failure) : Promise<>::Resolved();
}

void AIKernels::LoadKernels(const std::string& kernelsXmlString) { Load(kernelsXmlString); }

Ref<AIKernel> AIKernels::Get(const std::string& kernelName) {
    if (!sources->areLoaded) {
        Console::Warning("AIKernels have not been loaded.");
        return {};
    }
    auto known = sources->byName.find(kernelName);
    if (known != sources->byName.end()) return AIKernel::Read(known->second);
    Console::Error("AIKernel not found '" + kernelName + "'.");
    return {};
}

Ref<AIKernel> AIKernels::TryGetByResourceId(const std::string& resourceId) {
    if (!sources->areLoaded) Console::Error("AIKernels have not been loaded.");
    auto known = sources->byId.find(resourceId);
    return known != sources->byId.end() ? AIKernel::Read(known->second) : nullptr;
}

}
