#include "startup/SignInTest.h"

namespace merivo {

TEST_F(SignInTest, SomebodySignsInWithNameAndPassword) {
    Open();
    ASSERT_TRUE(Sees("Choice/UserCredentials"));
    Tap("Choice/UserCredentials");
    Write("Username/Field", "kari");
    Write("Secret/Field", server.Password("kari"));
    Look();
    Tap("Password/Submit");
    EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
}

TEST_F(SignInTest, SomebodySignsInWithACodeByTextMessage) {
    Open();
    Tap("Choice/TwoFactorSms");
    Run(0.5);
    Look();
    Tap("Country/Field");
    Run(0.5);
    Look();
    Write("Number/Field", "400 00 001");
    Look();
    Tap("Contact/Send");
    ASSERT_TRUE(Sees("Proof/Digits"));
    ASSERT_TRUE(RunUntil([&] { return TextOf("Code/Instructions") == "We have sent a code to +47 400 00 001."; }))
        << TextOf("Code/Instructions");
    Write("Digits/Field", server.Code("+4740000001"));
    Look();
    Tap("Proof/Submit");
    EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
}

TEST_F(SignInTest, ANewLearnerRegistersAndIsAskedStepByStep) {
    Open();
    Tap("Choice/Register");
    Write("FirstName/Field", "Nora");
    Write("LastName/Field", "Berg");
    Write("Email/Field", "nora@acme.example");
    Look();
    Tap("Details/Submit");
    ASSERT_TRUE(Sees("Proof/Digits"));
    Write("Digits/Field", server.Code("nora@acme.example"));
    Look();
    Tap("Proof/Submit");

    Write("Name/Field", "Nora");
    ASSERT_TRUE(Sees("Name/Free"));
    Look();
    Tap("Username/Continue");

    ASSERT_TRUE(Sees("Work/Fields"));
    Run(0.5);
    Look();
    Tap("Department/Field");
    Tap("Sales");
    Tap("Position/Field");
    Tap("Clerk");
    Look();
    Tap("Work/Continue");

    ASSERT_TRUE(Sees("Policy/Card"));
    Run(0.5);
    Look();
    Tap("Agree/Switch");
    Look();
    Tap("Policy/Continue");
    ASSERT_TRUE(Sees("Anonymity/Anonymous"));
    Run(0.5);
    Look();
    Tap("Anonymity/Continue");
    EXPECT_TRUE(RunUntil([&] { return IsInside(); }));
}

}
