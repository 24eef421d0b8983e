/*
 * Lists the enabled orders and asks them in turn until one answers yes.
 */
#include "engine/input/TabOrder.h"

#include "engine/core/PerRun.h"

namespace merivo {

static PerRun<std::vector<Ref<TabOrder>>> orders;

bool TabOrder::FollowAny(bool backwards) {
    // Goes through a copy, since Follow may enable or disable orders and so change the list.
    return std::ranges::any_of(std::vector(*orders), [&](auto& order) { return order && order->Follow(backwards); });
}

bool TabOrder::IsEnterTaken() {
    return std::ranges::any_of(*orders, [](auto& order) { return order && order->TakesEnter(); });
}

void TabOrder::Enabled() { orders->push_back(this); }

void TabOrder::Disabled() { std::erase(*orders, this); }

}
