#include "ScenarioTest.h"

#include "engine/resources/Resources.h"
#include "flow/nodes/FlowNodes.h"
#include "flow/nodes/Location.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"

namespace merivo {

namespace {

TEST_F(ScenarioTest, PeopleFindTheirWayThroughTheShop) {
    AddFlowNodes();
    for (auto* part : {"World/Shop", "World/Places", "People/Walter"})
        scene.Load(R"({"template": "Templates/)" + std::string(part) + R"("})");
    auto walter = Character::Tracker::Get("Walter")->GetComponent<NPCNavigator>();
    auto go = [&](const char* name) {
        auto place = Location::PlaceOf(Location::Get(name));
        walter->MoveTo(place, true, true);
        for (int i = 0; i < 60 * 30 && !walter->IsAtDestination(); i++) Step();
        EXPECT_TRUE(walter->IsAtDestination()) << name;
        Run(3);
        EXPECT_LT(std::abs(NPCNavigator::AngleToPosition(walter->Host(), walter->Host().Position() + place->Forward())),
                  10)
            << name;
    };
    Step();
    for (auto* name : {"Door", "Welcome", "Fridge", "TillGuest", "Shelf", "Door"}) go(name);
}

}

}
