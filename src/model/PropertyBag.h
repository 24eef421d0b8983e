#pragma once

#include <string>
#include <unordered_map>

#include "engine/events/Event.h"

namespace merivo {

class PropertyBag;

struct PropertyModifiedEventArgs {
    std::string name;
    Value value;
};

/// Whose bag is meant.
enum class GamePropertyType { Character = 0, Player = 1, Game = 2 };

/// Named numbers, texts and truth values of the player, of a character or of the game. Each kind has its own names;
/// what was never set is 0, empty or false.
class PropertyBag : public Shared {
    TYPE(PropertyBag, Shared)
public:
    int GetInt(const std::string& name) const { return Get(ints, name); }
    float GetFloat(const std::string& name) const { return Get(floats, name); }
    std::string GetString(const std::string& name) const { return Get(strings, name); }
    bool GetBool(const std::string& name) const { return Get(bools, name); }

    void SetProperty(const std::string& name, int value) { ints[name] = value; }
    void SetProperty(const std::string& name, float value) { floats[name] = value; }
    void SetProperty(const std::string& name, bool value) { bools[name] = value; }
    void SetProperty(const std::string& name, std::string value) { strings[name] = std::move(value); }
    // Without it a literal would become a truth value.
    void SetProperty(const std::string& name, const char* value) { strings[name] = value; }

    /// Adds to what is there. Of the changes only this one is announced.
    void ModifyProperty(const std::string& name, int amount);
    void ModifyProperty(const std::string& name, float amount) { floats[name] += amount; }
    void ModifyProperty(const std::string& name, const std::string& text) { strings[name] += text; }

    Event<PropertyBag&, PropertyModifiedEventArgs>& PropertyModified() { return propertyModified; }

private:
    template <class T>
    static T Get(const std::unordered_map<std::string, T>& values, const std::string& name) {
        auto found = values.find(name);
        return found != values.end() ? found->second : T();
    }

    std::unordered_map<std::string, int> ints;
    std::unordered_map<std::string, float> floats;
    std::unordered_map<std::string, std::string> strings;
    std::unordered_map<std::string, bool> bools;
    Event<PropertyBag&, PropertyModifiedEventArgs> propertyModified;
};

}
