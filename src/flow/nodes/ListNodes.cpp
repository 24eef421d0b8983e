/*
 * Gives flows their list nodes: one group changes a shared list as a step of the flow, the other
 * answers questions about one. Changing nodes read their inputs in BeginExecute, do their work and
 * finish with EndExecute; the others mostly compute their output in a small method. A missing list
 * is an error wherever Needed is called, while searching, counting and checking an index accept
 * it. Templates are registered for element types, plain classes once.
 */
#include "engine/math/Random.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"

namespace merivo {

namespace {

// Lists are shared: whoever changes one changes it for every node and variable that has it.

/// The list of a node that can't do without.
template <class T>
ObservableList<T>& Needed(const Ref<ObservableList<T>>& list, const char* name = "List") {
    // Throwing here, before the caller has changed anything, lets callers use the reference
    // without a check of their own. The name tells which input was missing.
    if (!list) throw ArgumentNullException(name);
    return *list;
}

// Gives the place of the first match, so for duplicates the later ones are never reported: in [a,
// b, a] the index of a is 0. A missing list is treated like one without the element and gives -1.
template <class T>
int IndexOf(const Ref<ObservableList<T>>& list, const T& element) {
    if (!list) return -1;
    auto& items = list->Items();
    auto found = std::ranges::find(items, element);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

template <class T>
T ElementAt(const ObservableList<T>& list, int index) {
    // The place behind the last element is refused: with three elements 2 passes, while 3 and -1
    // throw. An empty list has no index that passes.
    if (index < 0 || index >= list.Count()) throw ArgumentOutOfRangeException("index");
    return list[index];
}

// Changes

template <class T>
class AddToListNode : public ExecutionFluxNode {
    TYPE(AddToListNode, ExecutionFluxNode)
public:
    explicit AddToListNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("List", &AddToListNode::list);
        RegisterInputHandler("Element", &AddToListNode::element);
        RegisterOutputHandler("Index", &AddToListNode::index);
    }

private:
    void BeginExecute() override {
        // The count before adding is the place the new element gets: in a list of three it lands
        // at index 3. This must come before Add, and it also ensures that the list is there.
        index = Needed(list).Count();
        list->Add(element);
        EndExecute();
    }
    Ref<ObservableList<T>> list;
    T element{};
    int index = 0;
};

template <class T>
class AddRangeToListNode : public ExecutionFluxNode {
    TYPE(AddRangeToListNode, ExecutionFluxNode)
public:
    explicit AddRangeToListNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Target List", &AddRangeToListNode::target);
        RegisterInputHandler("Source List", &AddRangeToListNode::source);
    }

private:
    void BeginExecute() override {
        // The copy keeps the loop apart from the list it adds to. Without it, adding a list to
        // itself would change the items while they are being walked through; with it, [1, 2]
        // becomes [1, 2, 1, 2].
        std::vector<T> added = Needed(source, "Source List").Items(); // which may be the same list
        for (auto&& element : added) Needed(target, "Target List").Add(element);
        EndExecute();
    }
    Ref<ObservableList<T>> target, source;
};

template <class T>
class InsertInListNode : public ExecutionFluxNode {
    TYPE(InsertInListNode, ExecutionFluxNode)
public:
    explicit InsertInListNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("List", &InsertInListNode::list);
        RegisterInputHandler("Element", &InsertInListNode::element);
        RegisterInputHandler("Index", &InsertInListNode::index);
    }

private:
    void BeginExecute() override {
        // Elements from the index onwards move up by one: x at 1 turns [a, b] into [a, x, b]. An
        // index equal to the count stands for the end, as IsValidListIndexNode also has it.
        Needed(list).Insert(index, element);
        EndExecute();
    }
    Ref<ObservableList<T>> list;
    T element{};
    int index = 0;
};

/// Moves the others up, too: flows rely on that.
template <class T>
class SetListElementNode : public InsertInListNode<T> {
    // Inherits the ports and the execution unchanged, so x at 1 turns [a, b, c] into [a, x, b, c]:
    // b is kept and the count grows. A change to InsertInListNode changes this node as well.
    TYPE(SetListElementNode, InsertInListNode<T>)
public:
    using InsertInListNode<T>::InsertInListNode;
};

template <class T>
class RemoveFromListNode : public ExecutionFluxNode {
    TYPE(RemoveFromListNode, ExecutionFluxNode)
public:
    explicit RemoveFromListNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("List", &RemoveFromListNode::list);
        RegisterInputHandler("Element", &RemoveFromListNode::element);
        RegisterOutputHandler("Success", &RemoveFromListNode::success);
    }

private:
    void BeginExecute() override {
        // IndexOf would take a missing list for one without the element, so Needed comes first and
        // makes it an error here.
        int index = IndexOf(Ref(&Needed(list)), element);
        success = index >= 0;
        // Only the first match goes: taking a from [a, b, a] leaves [b, a]. When nothing matches
        // the list stays as it is, and "Success" is false without an error.
        if (success) list->RemoveAt(index);
        EndExecute();
    }
    Ref<ObservableList<T>> list;
    T element{};
    bool success = false;
};

// Works on the list without knowing its element type, since removing by place compares no
// elements. That is why it is no template and is registered just once.
class RemoveIndexFromListNode : public ExecutionFluxNode {
    TYPE(RemoveIndexFromListNode, ExecutionFluxNode)
public:
    explicit RemoveIndexFromListNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("List", &RemoveIndexFromListNode::list);
        RegisterInputHandler("Index", &RemoveIndexFromListNode::index);
    }

private:
    void BeginExecute() override {
        Needed(list).RemoveAt(index);
        EndExecute();
    }
    Ref<ObservableList<>> list;
    int index = 0;
};

class ClearListNode : public ExecutionFluxNode {
    TYPE(ClearListNode, ExecutionFluxNode)
public:
    explicit ClearListNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("List", &ClearListNode::list);
    }

private:
    void BeginExecute() override {
        // Empties the shared list itself instead of putting a new one in its place, so everyone
        // who holds it sees it empty.
        Needed(list).Clear();
        EndExecute();
    }
    Ref<ObservableList<>> list;
};

template <class T>
class ShuffleListNode : public ExecutionFluxNode {
    TYPE(ShuffleListNode, ExecutionFluxNode)
public:
    explicit ShuffleListNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("List", &ShuffleListNode::list);
    }

private:
    void BeginExecute() override {
        // Shuffles in place from the end: each round picks one of the first n elements and swaps
        // it into the last of these places, which is then settled. Lists with no or one element
        // skip the loop.
        for (int n = Needed(list).Count(); n > 1;) {
            // The draw gets the old n as its bound, and the lines below use the lowered one. With
            // four elements the bound is 4 and the swap is with place 3; the next round has bound
            // 3 and place 2.
            const int i = Random::Range(0, n--);
            // The copy is needed because the first Replace overwrites place i. When i equals n,
            // both calls put the same element back.
            T moved = (*list)[i];
            list->Replace(i, (*list)[n]);
            list->Replace(n, moved);
        }
        EndExecute();
    }
    Ref<ObservableList<T>> list;
};

// Questions

/// A new one for each node that asks.
template <class T>
class MakeListNode : public IoFluxNode {
    TYPE(MakeListNode, IoFluxNode)
public:
    explicit MakeListNode(NodePorts& ports) : IoFluxNode(ports) {
        // Every input gets a handler by its place, so the ports can have any names and there can
        // be any number of them. The elements stand in the order in which the inputs deliver them.
        for (size_t i = 0; i < Inputs().size(); i++)
            RegisterInputHandler(static_cast<int>(i), [](MakeListNode& node, T element) { node.list->Add(element); });
        RegisterOutputHandler("List", &MakeListNode::list);
    }

private:
    // Made along with the node object, so a node without inputs gives an empty list and not a
    // missing one.
    Ref<ObservableList<T>> list = New<ObservableList<T>>();
};

template <class T>
class GetElementAtIndexNode : public IoFluxNode {
    TYPE(GetElementAtIndexNode, IoFluxNode)
public:
    explicit GetElementAtIndexNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("Index", &GetElementAtIndexNode::index);
        RegisterInputHandler("List", &GetElementAtIndexNode::list);
        RegisterOutputHandler("Element", &GetElementAtIndexNode::Element);
    }

private:
    // Two different errors are possible: one for a missing list, one for an index outside it.
    T Element() const { return ElementAt(Needed(list), index); }
    Ref<ObservableList<T>> list;
    int index = 0;
};

template <class T>
class GetRandomListElementNode : public IoFluxNode {
    TYPE(GetRandomListElementNode, IoFluxNode)
public:
    explicit GetRandomListElementNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("List", &GetRandomListElementNode::list);
        RegisterOutputHandler("Element", &GetRandomListElementNode::Element);
    }

private:
    T Element() const {
        auto& elements = Needed(list);
        // The count serves as the bound of the draw, and ElementAt checks the result once more. In
        // an empty list no index can pass that check.
        return ElementAt(elements, Random::Range(0, elements.Count()));
    }
    Ref<ObservableList<T>> list;
};

template <class T>
class GetIndexOfElementNode : public IoFluxNode {
    TYPE(GetIndexOfElementNode, IoFluxNode)
public:
    explicit GetIndexOfElementNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("List", &GetIndexOfElementNode::list);
        RegisterInputHandler("Element", &GetIndexOfElementNode::element);
        RegisterOutputHandler("Index", &GetIndexOfElementNode::Index);
    }

private:
    // A missing list and an unknown element both give -1, so the flow can't tell them apart by
    // this output.
    int Index() const { return IndexOf(list, element); }
    Ref<ObservableList<T>> list;
    T element{};
};

template <class T>
class ListContainsNode : public IoFluxNode {
    TYPE(ListContainsNode, IoFluxNode)
public:
    explicit ListContainsNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("List", &ListContainsNode::list);
        RegisterInputHandler("Element", &ListContainsNode::element);
        RegisterOutputHandler("Result", &ListContainsNode::Result);
    }

private:
    // Any index from 0 on counts as found; a missing list contains nothing and gives false.
    bool Result() const { return IndexOf(list, element) >= 0; }
    Ref<ObservableList<T>> list;
    T element{};
};

class GetListCountNode : public IoFluxNode {
    TYPE(GetListCountNode, IoFluxNode)
public:
    explicit GetListCountNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("List", &GetListCountNode::list);
        RegisterOutputHandler("Count", &GetListCountNode::Count);
    }

private:
    // A missing list counts as empty here, so a flow can ask for the count without an error.
    int Count() const { return list ? list->Count() : 0; }
    Ref<ObservableList<>> list;
};

/// Also true for the place behind the last element, where one can be inserted.
class IsValidListIndexNode : public IoFluxNode {
    TYPE(IsValidListIndexNode, IoFluxNode)
public:
    explicit IsValidListIndexNode(NodePorts& ports) : IoFluxNode(ports) {
        RegisterInputHandler("List", &IsValidListIndexNode::list);
        RegisterInputHandler("Index", &IsValidListIndexNode::index);
        RegisterOutputHandler("Result", &IsValidListIndexNode::Result);
    }

private:
    // In a list of three the indices 0 to 3 are valid, and in an empty one 0 is.
    // GetElementAtIndexNode still throws for 3, so a true result fits inserting, not reading.
    bool Result() const { return list && index >= 0 && index <= list->Count(); }
    Ref<ObservableList<>> list;
    int index = 0;
};

}

// Each template is registered with the rule by which its element type is found from the ports, so
// that one name covers lists of different types.
void AddListNodes() {
    NodeFactory::AddForElements<AddToListNode>("AddToList", ElementType::OfFirstInput);
    NodeFactory::AddForElements<AddRangeToListNode>("AddRangeToList", ElementType::OfFirstInput);
    NodeFactory::AddForElements<InsertInListNode>("InsertInList", ElementType::OfOnlyList);
    NodeFactory::AddForElements<SetListElementNode>("SetListElement", ElementType::OfOnlyList);
    NodeFactory::AddForElements<RemoveFromListNode>("RemoveFromList", ElementType::OfOnlyList);
    NodeFactory::Add<RemoveIndexFromListNode>("RemoveIndexFromList");
    NodeFactory::Add<ClearListNode>("ClearList");
    NodeFactory::AddForElements<ShuffleListNode>("ShuffleList", ElementType::OfOnlyList);

    NodeFactory::AddForElements<MakeListNode>("MakeList", ElementType::OfFirstInput);
    // Its list has the same type, and stands second.
    NodeFactory::AddForElements<GetElementAtIndexNode>("GetElementAtIndex", ElementType::OfOnlyList);
    NodeFactory::AddForElements<GetRandomListElementNode>("GetRandomListElement", ElementType::OfFirstInput);
    NodeFactory::AddForElements<GetIndexOfElementNode>("GetIndexOfElement", ElementType::OfElementInput);
    NodeFactory::AddForElements<ListContainsNode>("ListContains", ElementType::OfOnlyList);
    NodeFactory::Add<GetListCountNode>("GetListCount");
    // The registered name needn't follow the class: this one goes without "List".
    NodeFactory::Add<IsValidListIndexNode>("IsValidIndex");
}

}
