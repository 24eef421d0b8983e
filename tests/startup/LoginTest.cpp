#include "startup/SignInTest.h"

namespace merivo {

TEST_F(SignInTest, SomebodySignsInWithNameAndPassword) {
    Open();
    ASSERT_TRUE(Sees("Choice/UserCredentials"));
    Run(0.5);
    Look();
    Tap("Choice/UserCredentials");
    Write("Username/Field", "kari");
    Write("Secret/Field", server.Password("kari"));
    Look();
    Tap("Password/Submit");
    EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
}

}
