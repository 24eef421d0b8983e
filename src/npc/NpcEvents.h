/*
 * Messages about characters, all built on NpcEvent, which carries the character concerned. The
 * subclasses add what their event needs besides, such as the queue node or the changed property,
 * and are made complete in their constructor.
 */
#pragma once

#include "foundation/events/EventMessage.h"
#include "model/PropertyBag.h"

namespace merivo {

// Declared only, so whoever uses members of these two has to include their headers.
class Character;
class QueueNavigationNode;

/// What an NPC does or goes through.
class NpcEvent : public EventMessage {
    TYPE(NpcEvent, EventMessage)
public:
    explicit NpcEvent(Ref<Character> character) : character(std::move(character)) {}
    /// None when the object is no character.
    const Ref<Character>& GetCharacter() const { return character; }

    // Named here but defined further down, because a class can derive from NpcEvent only once that
    // is complete.
    class QueueEntered;
    class QueueExited;
    class EyeContact;
    class AiNavigationExit; ///< it wants to go home
    class PropertyChanged;
    class CharacterSpawned;

private:
    Ref<Character> character;
};

class NpcEvent::QueueEntered final : public NpcEvent {
    TYPE(QueueEntered, NpcEvent)
public:
    QueueEntered(Ref<Character> character, Ref<QueueNavigationNode> queueNode);
    const Ref<QueueNavigationNode>& QueueNode() const { return queueNode; }

private:
    Ref<QueueNavigationNode> queueNode;
};

class NpcEvent::QueueExited final : public NpcEvent {
    TYPE(QueueExited, NpcEvent)
public:
    QueueExited(Ref<Character> character, Ref<QueueNavigationNode> queueNode);
    const Ref<QueueNavigationNode>& QueueNode() const { return queueNode; }

private:
    Ref<QueueNavigationNode> queueNode;
};

class NpcEvent::EyeContact final : public NpcEvent {
    TYPE(EyeContact, NpcEvent)
public:
    using NpcEvent::NpcEvent;
};

class NpcEvent::AiNavigationExit final : public NpcEvent {
    TYPE(AiNavigationExit, NpcEvent)
public:
    using NpcEvent::NpcEvent;
};

class NpcEvent::PropertyChanged final : public NpcEvent {
    TYPE(PropertyChanged, NpcEvent)
public:
    PropertyChanged(Ref<Character> character, PropertyModifiedEventArgs change)
        : NpcEvent(std::move(character)), propertyModifiedEventArgs(std::move(change)) {}
    // Const and public: set once in the constructor, after the character has gone to the base, and
    // then read directly by handlers.
    const PropertyModifiedEventArgs propertyModifiedEventArgs;
};

class NpcEvent::CharacterSpawned final : public NpcEvent {
    TYPE(CharacterSpawned, NpcEvent)
public:
    using NpcEvent::NpcEvent;
};

}
