/*
 * Turns a variable's definition into a running variable of the right type. Each constructor pairs
 * a value type and its name in documents with a converter, and ConstructFromModel hands that
 * converter to ConstructVariable, which chooses between a single value and a list. The result
 * comes back as GameVariable<>, so callers can treat all types alike.
 */
#pragma once

#include "model/variables/GameVariable.h"

namespace merivo {

/// Makes the variables of one type, as documents define them.
class IGameVariableConstructor {
public:
    virtual ~IGameVariableConstructor() = default;
    virtual const Type& ValueType() const = 0;
    /// As documents name it: "Boolean".
    virtual const std::string& WrenfoldType() const = 0;
    virtual Ref<GameVariable<>> ConstructFromModel(const GameVariableModel& model) const = 0;
};

template <class T>
class GameVariableConstructor final : public IGameVariableConstructor {
public:
    using Converter = typename GameVariable<T>::Converter;
    GameVariableConstructor(std::string wrenfoldType, Converter converter)
        : wrenfoldType(std::move(wrenfoldType)), converter(std::move(converter)) {}

    // The type of a single value, also when the model asks for a list.
    const Type& ValueType() const override { return TypeOf<T>().Referred(); }
    const std::string& WrenfoldType() const override { return wrenfoldType; }
    Ref<GameVariable<>> ConstructFromModel(const GameVariableModel& model) const override {
        return ConstructVariable(model, converter);
    }
    /// One value, or a list of them. The items of a list count as texts.
    static Ref<GameVariable<>> ConstructVariable(const GameVariableModel& model, const Converter& converter) {
        if (model.collectionType.empty() || model.collectionType == "None")
            return New<GameVariable<T>>(model, converter);
        if (model.collectionType != "List")
            throw ArgumentOutOfRangeException("CollectionType",
                                              "Unsupported CollectionType '" + model.collectionType + "'");
        // Capturing the converter by reference is enough, because the variable calls this reader
        // only while it is being constructed and does not keep it.
        return New<GameListVariable<T>>(model, [&converter](const Value& defaultValue) {
            std::vector<T> items;
            // Without a default the list is empty but still there, as GameListVariable needs one.
            if (!defaultValue.IsNone())
                for (auto& item : defaultValue.Get<std::vector<Value>>())
                    items.push_back(converter(item.IsNone() ? item : Value(item.ToText())));
            return New<ObservableList<T>>(std::move(items));
        });
    }

private:
    std::string wrenfoldType;
    Converter converter;
};

}
