/*
 * Checks how notifications end, by timer, by call or by a purge of one kind, and how a property
 * bag tells of its changes. The notification tests move engine time forward and then compare
 * listener counts, promises and the log. The bag tests hang listeners on a bag and watch what
 * reaches them.
 */
#include "model/notifications/Notification.h"

#include "model/PropertyBag.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct NotificationTest : EngineTest {};

TEST_F(NotificationTest, ItIsConsumedOnceByWhicheverComesFirst) {
    auto dismissed = New<Notification>("text");
    auto expired = New<ErrorNotification>("text", "title");
    int consumed = 0;
    dismissed->OnConsumed().AddListener([&] { consumed++; });
    // Both timers are set before anything ends. The first notification is dismissed before its
    // timer runs out, so Run(2.1) passes that moment without a second call and the count stays at
    // 1.
    auto first = dismissed->Expire(2), second = expired->Expire(2);
    auto known = expired->WhenConsumed();
    dismissed->Dismiss();
    Run(2.1);
    EXPECT_EQ(consumed, 1);
    EXPECT_TRUE(first.IsResolved() && second.IsResolved() && known.IsResolved());
    expired->Dismiss();
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Shouldn't happen..."));
}

TEST_F(NotificationTest, OneKindCanBePurged) {
    auto plain = New<Notification>("text");
    auto error = New<ErrorNotification>("text");
    Notification::Purge<ErrorNotification>();
    EXPECT_TRUE(error->IsExpired());
    EXPECT_FALSE(plain->IsExpired());
    Notification::Purge();
    EXPECT_TRUE(plain->IsExpired());
}

TEST_F(NotificationTest, ABagTellsOfAddedWholeNumbersOnly) {
    auto bag = New<PropertyBag>();
    std::string told;
    bag->PropertyModified().AddListener([&](PropertyBag&, const PropertyModifiedEventArgs& change) {
        told += change.name + change.value.ToText() + " ";
    });
    bag->SetProperty("hp", 2147483647);
    bag->SetProperty("hp", "text");
    bag->ModifyProperty("hp", 1);
    bag->ModifyProperty("hp", 0.5f);
    bag->ModifyProperty("hp", std::string("!"));
    // 2147483647 plus 1 wraps to the lowest int. That is the one change told: SetProperty stays
    // silent, and so does ModifyProperty on a value that holds text.
    EXPECT_EQ(told, "hp-2147483648 ");
    EXPECT_EQ(bag->GetString("hp"), "text!");
    EXPECT_EQ(bag->GetInt("HP"), 0);
}

TEST_F(NotificationTest, ABagIsThereForAllWhoHearOfAChangeAlsoWhenTheFirstEndsItsOwner) {
    auto bag = New<PropertyBag>();
    int heard = 0;
    // This drops the test's reference while the event is still running. The second listener must
    // still find the bag alive and read the 5.
    bag->PropertyModified().AddListener([&](PropertyBag&, const PropertyModifiedEventArgs&) { bag = nullptr; });
    bag->PropertyModified().AddListener(
        [&](PropertyBag& changed, const PropertyModifiedEventArgs&) { heard = changed.GetInt("hp"); });
    bag->ModifyProperty("hp", 5);
    EXPECT_EQ(heard, 5);
}

}

}
