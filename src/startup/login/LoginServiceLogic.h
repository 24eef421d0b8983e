#pragma once

namespace merivo {

template <class T>
class Promise;

/// What all ways out of a sign-in have in common.
class LoginServiceLogic {
public:
    /// Forgets the stored sign-in, and ends the session at the backend.
    static Promise<void> LogOut();
};

}
