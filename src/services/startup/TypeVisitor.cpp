/*
 * Shows all types to one visitor after the other, and sends the closing nullptr only when every
 * visitor has seen them all.
 */
#include "services/startup/TypeVisitor.h"

#include "engine/core/PerRun.h"

namespace merivo {

namespace {
// Visitors of equal order run in the order they were added.
PerRun<std::multimap<int, TypeVisitor::Visit>> visitors;
}

void TypeVisitor::Add(Visit visit, int order) { visitors->emplace(order, std::move(visit)); }

void TypeVisitor::VisitTypes() {
    for (auto& [order, visit] : *visitors)
        for (auto* type : Types::All()) visit(type);
    for (auto& [order, visit] : *visitors) visit(nullptr);
}

}
