#pragma once

#include <string>

namespace merivo {

class Type;

/// Whatever several owners hold by `Ref`: it lives as long as the last of them.
/// Make one with `New<T>(…)`. All of it happens on one thread.
class Shared {
public:
    Shared() = default;
    Shared(const Shared&) {}
    Shared& operator=(const Shared&) { return *this; }
    virtual ~Shared() = default;

    virtual const Type& GetType() const;
    /// What log lines and format strings show; the class's full name unless the class knows better.
    virtual std::string ToText() const;

    /// False once an engine object has been destroyed. Its memory, and the plain data in it, outlive that.
    bool IsAlive() const { return isAlive; }

    Shared& SharedPart() const { return const_cast<Shared&>(*this); }
    bool IsHeldOnce() const { return references == 1; }
    void Retain() const { references++; }
    void Release() const {
        if (--references == 0) {
            references = 1 << 20; // a destructor may still hand itself to somebody
            delete this;
        }
    }

protected:
    bool isAlive = true;

private:
    mutable int references = 1; // the one that New<T> takes over, so that constructors may hand themselves out
};

}
