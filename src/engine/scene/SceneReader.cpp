/*
 * Turns JSON documents into trees of objects with components, or fills the fields of a single
 * object. Objects are built depth first from a stack of branches, with their components attached.
 * The members of components wait as jobs until all objects exist, so that references can find
 * them, and properties named there wait as settings until all jobs are done. The stages share one
 * record of who is being read, from which names are looked up and messages are worded. Faults go
 * to the console, and reading carries on with the next part.
 */
#include "engine/scene/SceneReader.h"

#include <bit>

#include "engine/drawing/Palette.h"
#include "engine/events/AuthoredListeners.h"
#include "engine/log/Console.h"
#include "engine/math/Insets.h"
#include "engine/physics/LayerMask.h"
#include "engine/records/Scalars.h"
#include "engine/resources/FileBeingRead.h"
#include "engine/resources/JsonFile.h"
#include "engine/resources/Resources.h"
#include "engine/time/Clock.h"
#include "engine/types/Temporary.h"
#include "engine/ui/UiRect.h"

namespace merivo {

/// Enough for whole screens, so that only large scenes take several frames.
static constexpr int componentsAtOnce = 1000;

struct SceneReader::Document {
    /// A step on the way from a component to the present value.
    struct Step {
        std::string_view key;
        size_t index = 0;
    };
    /// Who is being read, for references and messages.
    struct Place {
        SceneObject* object = nullptr; ///< none for records
        Shared* part = nullptr;
        std::vector<Step> steps;
    };
    // One component whose members are still to be read. The trees hold it, and the document holds
    // the members, so bare pointers do.
    struct Job {
        SceneObject* object;
        Component* component;
        const Json* members;
    };
    struct Setting {
        Place place;
        const Property* property;
        const Json* value;
    };

    std::string name;
    std::shared_ptr<const std::string> sharedName; ///< the objects keep it
    AssetSource* nearby;
    // Branches, jobs, settings and the keys in steps point into it, so it has to stay until the
    // last of them is done.
    std::shared_ptr<const Json> json;
    std::vector<Ref<SceneObject>> roots;
    bool areRootsTaken = false;
    std::vector<std::string> templates; ///< to be built first
    /// Descriptions that are still to become objects below a parent.
    struct Branch {
        SceneObject* parent;
        const Json* children;
        std::vector<Ref<SceneObject>> inherited; ///< which came with the parent's template
        size_t next = 0;
    };
    std::vector<Branch> branches;
    std::vector<Job> jobs;
    size_t jobsDone = 0;
    // Setters may look around, so they wait until all fields are there.
    std::vector<Setting> settings;
    Place here;

    // Faults

    std::string Where() const {
        // Gives, say, "Levels/Cave: Panel/Title#Text.colors[2]". An object that is read itself
        // isn't named twice.
        std::string text = here.part ? name + ": " : name;
        if (here.object) text += here.object->Path();
        if (here.part && here.part != here.object) text += (here.object ? "#" : "") + here.part->GetType().Name();
        for (auto& [key, index] : here.steps)
            if (key.empty()) text += "[" + std::to_string(index) + "]";
            else text += "." + std::string(key);
        return text;
    }
    void Fault(const std::string& problem) const { Console::Error(Where() + " " + problem); }

    template <class Reading>
    void Inside(Step step, Reading reading) {
        here.steps.push_back(step);
        reading();
        here.steps.pop_back();
    }

    bool Parse(std::string_view text) {
        auto parsed = ReadJson(text, name);
        if (parsed) json = std::make_shared<const Json>(std::move(*parsed));
        return parsed.has_value();
    }

    // Objects

    void Build(const Json& description, SceneObject* parent) {
        // A missing template is reported while the new object isn't there yet, so the parent is
        // named; for a root only the document is.
        here = {parent, parent, {}};
        Ref<SceneObject> object = CopyTemplate(description);
        if (!object) {
            object = New<SceneObject>();
            object->SetName("Object");
            object->document = sharedName;
        }
        if (parent) {
            // Linked by hand: SetParent would run hooks and settle scenes, and nothing here
            // belongs to a scene yet. It comes before the description is read, so that paths in
            // messages and references are right.
            object->parent = parent;
            parent->children.push_back(object);
        } else roots.push_back(object);
        Configure(*object, description);
    }

    Ref<SceneObject> CopyTemplate(const Json& description) {
        if (!Member(description, "template")) return {};
        std::string path = TextMember(description, "template");
        for (AssetSource* source : Sources())
            if (auto copy = source->CopyTemplate(path)) return copy;
        Fault("is made from the template \"" + path + "\", which is not there or is made from this one.");
        return {};
    }

    std::vector<AssetSource*> Sources() const {
        // What is nearby hides what the package has under the same path. When both are the same
        // source, it is asked once.
        if (nearby && nearby != &Resources::Package()) return {nearby, &Resources::Package()};
        return {&Resources::Package()};
    }

    void Configure(SceneObject& object, const Json& description) {
        here = {&object, &object, {}};
        if (!description.is_object()) return Fault("must be an object.");
        const Json* children = nullptr;
        const Json* components = nullptr;
        const Json* rect = nullptr;
        // Members come in any order, so the three big ones are only noted here. Afterwards the
        // rectangle and components come first and the children last, and a position given beside a
        // new rectangle has been set in time for Attach to hand it over.
        EachMember(description, [&](const std::string& key, const Json& value) {
            if (key == "template") return;
            if (key == "children") children = &value;
            else if (key == "components") components = &value;
            else if (key == "rect") rect = &value;
            else if (key == "layer" && value.is_string()) Inside({key}, [&] { SetLayer(object, value); });
            else if (auto* property = object.GetType().FindProperty(key); property && property->set)
                Inside({key}, [&] { Set(*property, value); });
            else Fault("has no \"" + key + "\".");
        });
        ConfigureComponents(object, rect, components);
        if (children) ConfigureChildren(object, *children);
    }

    void SetLayer(SceneObject& object, const Json& name) const {
        auto mask = LayerMask::Named(name.get_ref<const std::string&>());
        // The number of the lowest bit is the layer: a mask of 32 gives 5.
        if (mask.bits) object.SetLayer(std::countr_zero(mask.bits));
        else Fault("is no layer that Config/Layers names.");
    }

    void ConfigureComponents(SceneObject& object, const Json* rect, const Json* components) {
        struct Entry {
            const Type* type;
            const Json* members; ///< none when the document only names the class
        };
        std::vector<Entry> entries;
        // In front, so that components that need a rectangle find it.
        if (rect) entries.push_back({&TypeOf<UiRect>(), rect});
        if (components && !components->is_array()) {
            Fault("must have a list of components.");
        } else if (components)
            for (auto& component : *components) {
                std::string typeName =
                    component.is_string() ? component.get<std::string>() : TextMember(component, "type");
                if (typeName.empty()) {
                    Fault("has a component without a type.");
                    continue;
                }
                const Type* known = Types::Find(typeName, TypeOf<Component>());
                if (known && known->CanCreate())
                    entries.push_back({known, component.is_object() ? &component : nullptr});
                else
                    Fault("names \"" + typeName + "\", which " +
                          (known ? "is no kind of its own." : Types::WhyNotFound(typeName, TypeOf<Component>()) + "."));
            }

        // What came with the template is changed, each once; the rest is new.
        std::vector<Ref<Component>> inherited = object.components;
        for (size_t i = 0; i < entries.size(); i++) {
            const Type* type = entries[i].type;
            // The class must be the same, not one derived from it. With one inherited component
            // and two entries of its class, the first entry changes it; it is then off this list,
            // so the second adds another.
            auto known = std::ranges::find_if(inherited, [&](auto& each) { return &each->GetType() == type; });
            Component* component;
            if (known != inherited.end()) {
                component = known->Get();
                inherited.erase(known);
            } else {
                if (type->IsSingle() && object.GetComponent(*type)) {
                    Fault("can't have more than one " + type->Name() + ".");
                    continue;
                }
                // A needed component with an entry of its own further down is left to that entry.
                // Made here already, it would be there twice, or the entry would be refused if the
                // class is single.
                AddNeeded(object, *type, [&](const Type& needed) {
                    return std::any_of(entries.begin() + i + 1, entries.end(),
                                       [&](auto& later) { return later.type->IsA(needed); });
                });
                component = &object.Attach(As<Component>(type->Create()));
            }
            // Only noted: its members may refer to objects that are not built yet.
            if (entries[i].members) jobs.push_back({&object, component, entries[i].members});
        }
    }

    template <class ComesLater>
    void AddNeeded(SceneObject& object, const Type& type, ComesLater comesLater) {
        for (auto& needed : type.Needs())
            if (!object.GetComponent(needed()) && !comesLater(needed())) {
                // What the needed one needs comes before it.
                AddNeeded(object, needed(), comesLater);
                if (auto made = As<Component>(needed().Create())) object.Attach(made);
            }
    }

    void ConfigureChildren(SceneObject& object, const Json& children) {
        if (!children.is_array()) return Fault("must have a list of children.");
        // The children are copied, so those built from now on are not mistaken for the template's.
        branches.push_back({&object, &children, object.children});
    }

    /// The next object, each before those below it. False when all are there.
    bool BuildNext() {
        while (!branches.empty() && branches.back().next == branches.back().children->size()) branches.pop_back();
        if (branches.empty()) return false;
        // These refer into the last branch, and building the child can push another and move them
        // all. So `next` moves on and a match is struck off before that, and nothing here is used
        // after it.
        auto& [parent, children, inherited, next] = branches.back();
        const Json& child = (*children)[next++];
        // As with components: those of the template are changed, each once, and others are new.
        auto isMeant = [name = TextMember(child, "name")](auto& each) { return each->Name() == name; };
        // A child with a template of its own is new, even when an inherited one has its name.
        auto known = Member(child, "template") ? inherited.end() : std::ranges::find_if(inherited, isMeant);
        if (known == inherited.end()) {
            Build(child, parent);
        } else {
            Ref<SceneObject> changed = *known;
            inherited.erase(known);
            Configure(*changed, child);
        }
        return true;
    }

    // Values

    void ReadMembers(Shared& object, const Json& members) {
        const Type& type = object.GetType();
        if (!members.is_object()) return Fault("must be an object.");
        EachMember(members, [&](const std::string& key, const Json& value) {
            if (key == "type") return;
            // Fields are written at once and win over a property of the same name; a property
            // waits in the settings, with the way to it noted for messages.
            if (auto* field = FindField(type, key)) {
                Inside({key}, [&] { Read(field->type(), field->In(&object), value); });
            } else if (auto* property = type.FindProperty(key); property && property->set) {
                settings.push_back({here, property, &value});
                settings.back().place.steps.push_back({key});
            } else Fault("has no field \"" + key + "\".");
        });
        FinishReading(type, &object);
    }

    void FinishReading(const Type& type, void* value) const {
        // One value that can't be used is reported, and the rest is still read.
        try {
            type.FinishReading(value);
        } catch (...) {
            Fault("can't be used: " + MessageOf(std::current_exception()));
        }
    }

    static const Field* FindField(const Type& type, std::string_view key) {
        // From the back, so of several fields with the same key the last counts.
        for (auto field = type.Fields().rbegin(); field != type.Fields().rend(); ++field)
            if (field->isStored && field->Key() == key) return &*field;
        return nullptr;
    }

    void Set(const Property& property, const Json& json) {
        if (!Temporary::Supports(property.type())) return Fault("can't be written in a document.");
        // Setters take a whole value, so it is read aside first. If its form is wrong, the setter
        // isn't called and the property keeps what it had.
        Temporary value(property.type());
        if (!Read(property.type(), value.Get(), json)) return;
        try {
            property.set(*here.part, value.Boxed());
        } catch (...) {
            Fault("can't be set: " + MessageOf(std::current_exception()));
        }
    }

    /// False when the value has the wrong form. A list or record with a fault in a part of it is good.
    bool Read(const Type& type, void* value, const Json& json) {
        bool isGood = ReadContent(type, value, json);
        if (!isGood) Fault("is no " + DescribeWanted(&type == &TypeOf<Paint>() ? TypeOf<Color>() : type) + ".");
        return isGood;
    }

    // Tells only by its result that the form is wrong; Read words the message.
    bool ReadContent(const Type& type, void* value, const Json& json) {
        switch (type.GetKind()) {
            case Kind::Bool:
                return ReadAs<bool>(value, json, json.is_boolean());
            case Kind::Byte:
                return ReadWhole<uint8_t>(value, json);
            case Kind::Int32:
                return ReadWhole<int32_t>(value, json);
            case Kind::Int64:
                return ReadWhole<int64_t>(value, json);
            case Kind::Float:
                return ReadNumbers(value, 1, json);
            case Kind::Double:
                return ReadAs<double>(value, json, json.is_number());
            case Kind::Text:
                return ReadAs<std::string>(value, json, json.is_string());
            case Kind::Color:
                return ReadPaint<Color>(value, json);
            case Kind::Time:
                return ReadText(type, value, json);
            case Kind::Vector2:
                return ReadNumbers(value, 2, json);
            case Kind::Vector3:
                return ReadNumbers(value, 3, json);
            case Kind::Enum:
                return ReadEnum(type, value, json);
            case Kind::Record:
                return ReadRecord(type, value, json);
            case Kind::Reference:
                return ReadReference(type, value, json);
            case Kind::List:
                return ReadList(type, value, json);
            case Kind::Optional:
                // Handled as a list of at most one: null leaves it empty, anything else is read
                // into the one place appended.
                type.List().clear(value);
                return json.is_null() || Read(type.Argument(0), type.List().append(value), json);
            case Kind::Map:
                if (!json.is_object()) return false;
                // A map from a template is replaced, not added to. An item with a fault keeps its
                // key.
                type.Map().clear(value);
                EachMember(json, [&](const std::string& key, const Json& item) {
                    Inside({key}, [&] { Read(type.Argument(0), type.Map().insert(value, key), item); });
                });
                return true;
            case Kind::Holder:
                if (!type.Holder().authored) return false;
                ReadListeners(*type.Holder().authored(value), type, json);
                return true;
            case Kind::Any:
                return ReadAny(*static_cast<Value*>(value), json);
            case Kind::Opaque:
                return ReadOther(type, value, json);
            default:
                return false;
        }
    }

    template <class T>
    static bool ReadAs(void* value, const Json& json, bool fits) {
        if (fits) *static_cast<T*>(value) = json.get<T>();
        return fits;
    }

    template <class T>
    static bool ReadWhole(void* value, const Json& json) {
        if (!json.is_number()) return false;
        auto number = json.get<double>();
        // 3.0 passes and 3.5 doesn't; a byte takes 255 but not 256. The test is below the limit
        // plus one, not up to the limit, because the largest 64-bit number rounds up to 2^63 as a
        // double, which doesn't fit. The value itself is then taken from the document again, with
        // all its digits.
        bool fits = number == std::floor(number) && number >= double(std::numeric_limits<T>::min()) &&
                    number < double(std::numeric_limits<T>::max()) + 1;
        return ReadAs<T>(value, json, fits);
    }

    /// What the document itself can tell apart.
    static bool ReadAny(Value& value, const Json& json) {
        // The order decides: 2 is an int, 2.5 a float, and 3000000000, too large for an int, a
        // float as well. Null is good and leaves the value as it was.
        if (json.is_boolean()) value = json.get<bool>();
        else if (int whole; json.is_number_integer() && ReadWhole<int>(&whole, json)) value = whole;
        else if (float number; json.is_number() && ReadNumbers(&number, 1, json)) value = number;
        else if (json.is_string()) value = json.get<std::string>();
        else return json.is_null();
        return true;
    }

    static bool IsFloat(const Json& json) {
        return json.is_number() && std::abs(json.get<double>()) <= double(std::numeric_limits<float>::max());
    }

    /// One number stands for all of them.
    static bool ReadNumbers(void* value, size_t count, const Json& json) {
        auto* numbers = static_cast<float*>(value);
        // Everything is checked before the first float is written, so a faulty list changes
        // nothing. For three numbers, 2 gives 2, 2, 2, and a list of two is refused. The target
        // must consist of floats in a row.
        bool fits = IsFloat(json) || (json.is_array() && json.size() == count && std::ranges::all_of(json, IsFloat));
        for (size_t i = 0; fits && i < count; i++) numbers[i] = (json.is_array() ? json[i] : json).get<float>();
        return fits;
    }

    static bool ReadText(const Type& type, void* value, const Json& json) {
        return json.is_string() && ReadScalar(json.get_ref<const std::string&>(), type, value);
    }

    template <class T>
    static bool ReadPaint(void* value, const Json& json) {
        std::optional<Paint> paint;
        if (Color color; json.is_string()) paint = Paint::Parse(json.get_ref<const std::string&>());
        else if (ReadNumbers(&color, 4, json)) paint = color;
        if (paint) *static_cast<T*>(value) = *paint;
        return paint.has_value();
    }

    /// What is no kind of its own.
    static bool ReadOther(const Type& type, void* value, const Json& json) {
        if (&type == &TypeOf<Paint>()) return ReadPaint<Paint>(value, json);
        if (&type == &TypeOf<Rect>() || &type == &TypeOf<Insets>()) return ReadNumbers(value, 4, json);
        Vector3 degrees;
        if (&type != &TypeOf<Quaternion>() || !ReadNumbers(&degrees, 3, json)) return false;
        *static_cast<Quaternion*>(value) = Quaternion::Euler(degrees);
        return true;
    }

    /// By name, by number, or several flags as a list.
    static bool ReadEnum(const Type& type, void* value, const Json& json) {
        // The names are read into the value itself, one after the other, so the old number is kept
        // to be put back if one is unknown.
        int64_t before = EnumNumber(type, value), number = 0;
        auto add = [&](const Json& name) {
            bool isKnown = ReadText(type, value, name);
            if (isKnown) number |= EnumNumber(type, value);
            return isKnown;
        };
        // Names worth 1 and 4 in a list give 5, and an empty list gives 0. A number is taken as it
        // is.
        bool fits = json.is_number_integer() || (json.is_array() ? std::ranges::all_of(json, add) : add(json));
        if (json.is_number_integer()) number = json.get<int64_t>();
        SetEnumNumber(type, value, fits ? number : before);
        return fits;
    }

    /// As an object, as a list of its fields in their order, or as its only field alone.
    bool ReadRecord(const Type& type, void* record, const Json& json) {
        auto& fields = type.Fields();
        if (type.IsTransparent() && !json.is_object()) {
            // The only field is tried without a message, so that a fault speaks of this record and
            // not of what is inside.
            if (!ReadContent(fields.front().type(), fields.front().In(record), json)) return false;
        } else if (json.is_array()) {
            // A shorter list is fine; the fields it doesn't reach keep their values.
            if (json.size() > fields.size()) return false;
            for (size_t i = 0; i < json.size(); i++)
                Inside({{}, i}, [&] { Read(fields[i].type(), fields[i].In(record), json[i]); });
        } else if (json.is_object()) {
            EachMember(json, [&](const std::string& key, const Json& value) {
                auto* field = FindField(type, key);
                if (field) Inside({key}, [&] { Read(field->type(), field->In(record), value); });
                else Fault("has no field \"" + key + "\".");
            });
        } else return false;
        FinishReading(type, record);
        return true;
    }

    bool ReadList(const Type& type, void* list, const Json& json) {
        if (!json.is_array()) return false;
        // A list from a template is replaced. An item with a fault still takes up its place, so
        // the ones after it keep their index.
        type.List().clear(list);
        for (size_t i = 0; i < json.size(); i++)
            Inside({{}, i}, [&] { Read(type.Argument(0), type.List().append(list), json[i]); });
        return true;
    }

    // References

    bool ReadReference(const Type& type, void* reference, const Json& json) {
        if (json.is_null()) return type.Reference().set(reference, nullptr);
        if (json.is_string()) {
            auto& path = json.get_ref<const std::string&>();
            // A name that leads nowhere has the right form, so it is reported here and counts as
            // good; false would bring a second message from Read.
            if (!Refer(type, reference, path)) {
                bool isThere = FindObject(path.substr(0, path.find('#')));
                Fault("names \"" + path + "\", " +
                      (isThere ? "where there is no " + type.Argument(0).Name() + "." : "which is not there."));
            }
            return true;
        }
        if (!json.is_object()) return false;
        // An object of its own, which nobody else names.
        const Type* made = Member(json, "type") ? Types::Find(TextMember(json, "type")) : &type.Argument(0);
        Ref<Shared> object = made && !made->IsA(TypeOf<Component>()) ? made->Create() : nullptr;
        if (!object.Get() || !type.Reference().set(reference, object.Get())) return false;
        ReadMembersOf(*object, json);
        return true;
    }

    void ReadMembersOf(Shared& object, const Json& members) {
        // Faults now speak of the inner object and its own steps, while names are still looked up
        // from the same scene object. Afterwards the outer place is put back.
        Place outer = std::exchange(here, {here.object, &object, {}});
        ReadMembers(object, members);
        here = std::move(outer);
    }

    /// "Panel/Title", "Panel/Title#Text", "#Text", or something that was loaded.
    bool Refer(const Type& type, void* reference, std::string_view text) {
        if (text.empty()) return false;
        size_t mark = text.find('#');
        std::string_view path = text.substr(0, mark);
        SceneObject* object = FindObject(path);
        // With a # it can only mean a component, so no asset is tried.
        if (!object) return mark == text.npos && ReferToAsset(type, reference, path);
        if (mark != text.npos) {
            const Type* part = Types::Find(text.substr(mark + 1), TypeOf<Component>());
            return part && type.Reference().set(reference, object->GetComponent(*part).Get());
        }
        auto accepts = [&](auto& part) { return type.Reference().set(reference, part.Get()); };
        // The reference takes what fits its type: the object itself, else its first fitting
        // component, else an asset of that path. So an object with the same name doesn't hide an
        // asset when nothing of it fits.
        return type.Reference().set(reference, object) || std::ranges::any_of(object->components, accepts) ||
               ReferToAsset(type, reference, path);
    }

    bool ReferToAsset(const Type& type, void* reference, std::string_view path) {
        for (AssetSource* source : Sources())
            if (auto asset = source->Load(type.Argument(0), path)) return type.Reference().set(reference, asset.Get());
        return false;
    }

    /// The nearest one: below the present object, then beside it, then further out.
    SceneObject* FindObject(std::string_view path) const {
        if (path.empty()) return here.object;
        // From Panel/Buttons/Ok, "Title" is sought below Ok, then below Buttons, then below Panel.
        // Find looks only at what is below, so roots are compared by name afterwards.
        for (SceneObject* around = here.object; around; around = around->parent)
            if (auto found = around->Find(path)) return found.Get();
        std::string_view rootName = path.substr(0, path.find('/'));
        for (auto& root : roots)
            if (root->Name() == rootName) {
                if (rootName.size() == path.size()) return root.Get();
                if (auto found = root->Find(path.substr(rootName.size() + 1))) return found.Get();
            }
        return nullptr;
    }

    void Finish() {
        for (auto& setting : std::exchange(settings, {})) {
            // The noted place makes messages and references come out as if its component were
            // still being read.
            here = setting.place;
            Set(*setting.property, *setting.value);
        }
        // Fields of rectangles were written past their setters.
        for (auto& root : roots) root->PlaceChanged();
    }

    // Listeners

    void ReadListeners(AuthoredListeners& listeners, const Type& event, const Json& json) {
        // What a template listened to is replaced. A single listener may stand without a list.
        listeners.clear();
        if (!json.is_array()) return ReadListener(listeners, event, json);
        for (size_t i = 0; i < json.size(); i++) Inside({{}, i}, [&] { ReadListener(listeners, event, json[i]); });
    }

    void ReadListener(AuthoredListeners& listeners, const Type& event, const Json& json) {
        if (!json.is_object()) return Fault("must be an object with a method.");
        AuthoredListener listener{here.part, {}, {}, false};
        // Kept for later: how to read it depends on the target and method, which may follow it.
        const Json* argument = nullptr;
        EachMember(json, [&](const std::string& key, const Json& value) {
            Inside({key}, [&] {
                if (key == "target") Read(TypeOf<Ref<Shared>>(), &listener.target, value);
                else if (key == "method") Read(TypeOf<std::string>(), &listener.method, value);
                else if (key == "argument") argument = &value;
                else Fault("is not known; a listener has a target, a method and an argument.");
            });
        });
        // A target of null means no listener, and no message.
        if (!listener.target) return;
        if (!Understands(*listener.target, listener.method) && !TurnToComponent(listener))
            return Fault("names \"" + listener.method + "\", which " + listener.target->ToText() + " does not have.");
        // A fixed argument takes the place of what the event gives, so the event's types matter
        // only without one.
        if (argument ? !ReadArgument(listener, *argument) : !CanTake(listener, event)) return;
        listeners.push_back(std::move(listener));
    }

    /// Whether the listener understands what the event gives, found out now and not when it is raised.
    bool CanTake(const AuthoredListener& listener, const Type& event) const {
        auto& given = event.Arguments();
        const Type& target = listener.target->GetType();
        // Must not get more types than the event gives, or `given[i]` would run past the end; the
        // loop below starts at that count, and the last call checks the size first.
        auto fits = [&](const std::vector<TypeGetter>& wanted) {
            for (size_t i = 0; i < wanted.size(); i++) {
                const Type &from = given[i](), &to = wanted[i]();
                // What an event declares can hold something more special.
                if (!to.Accepts(from) && !from.Accepts(to)) return false;
            }
            return true;
        };
        auto* property = target.FindProperty(listener.method);
        const Method* method = nullptr;
        std::vector<TypeGetter> wanted;
        if (property && property->set) {
            wanted = {property->type};
        } else {
            // The method that takes the most of what is given wins: with two arguments, one with
            // two is tried, then one with one, then one with none.
            for (int count = static_cast<int>(given.size()); count >= 0 && !method; count--) {
                method = target.FindMethod(listener.method, count);
                if (method && !fits(method->parameters)) method = nullptr;
            }
            // None fits, so any of that name serves for the message. There is one, because
            // Understands has found it before.
            if (!method) method = target.FindMethod(listener.method);
            wanted = method->parameters;
        }
        if (wanted.size() <= given.size() && fits(wanted)) return true;
        auto list = [](const std::vector<TypeGetter>& types) {
            std::string names;
            for (auto& type : types) names += (names.empty() ? "" : ", ") + ReflectionUtility::GetReadableName(type());
            return names.empty() ? "nothing" : names;
        };
        Fault("names \"" + listener.method + "\", which takes " + list(wanted) + "; the event gives " + list(given) +
              ". An argument of its own can take the place.");
        return false;
    }

    static bool Understands(const Shared& target, std::string_view method) {
        auto* property = target.GetType().FindProperty(method);
        return (property && property->set) || target.GetType().FindMethod(method);
    }

    /// Whoever names an object means the component of it that has the method.
    static bool TurnToComponent(AuthoredListener& listener) {
        // A component that was named leads to its object, so any of its neighbours can take its
        // place.
        auto* part = As<Component>(listener.target.Get());
        auto* object = part ? &part->Host() : As<SceneObject>(listener.target.Get());
        if (!object) return false;
        // The rectangle has what all components have; "enabled" means what is seen there.
        auto fits = [&](auto& each) { return each != object->Rect() && Understands(*each, listener.method); };
        auto found = std::ranges::find_if(object->Components(), fits);
        if (found != object->Components().end()) listener.target = *found;
        else if (Understands(*object, listener.method)) listener.target = object;
        else if (object->Rect() && Understands(*object->Rect(), listener.method)) listener.target = object->Rect();
        else return false;
        return true;
    }

    bool ReadArgument(AuthoredListener& listener, const Json& json) {
        const Type& target = listener.target->GetType();
        auto* property = target.FindProperty(listener.method);
        auto* method = target.FindMethod(listener.method, 1);
        // A property with a setter comes before a method, and of methods only one with a single
        // parameter will do.
        const Type* type = property && property->set ? &property->type() : method ? &method->parameters[0]() : nullptr;
        if (!type || !Temporary::Supports(*type)) {
            Fault("can't have an argument.");
            return false;
        }
        Temporary value(*type);
        bool isGood = false;
        Inside({"argument"}, [&] { isGood = Read(*type, value.Get(), json); });
        listener.constant = value.Boxed();
        listener.hasConstant = true;
        return isGood;
    }
};

SceneReader::SceneReader(std::string documentName, AssetSource* nearby) : document(std::make_unique<Document>()) {
    document->name = std::move(documentName);
    // One string for all objects made from the document, which can outlive the reader.
    document->sharedName = std::make_shared<const std::string>(document->name);
    document->nearby = nearby;
}

SceneReader::~SceneReader() {
    // Reading may be given up halfway; objects that nobody took would stay behind.
    if (!document->areRootsTaken)
        for (auto& root : document->roots) DestroyNow(root);
}

const std::vector<Ref<SceneObject>>& SceneReader::TakeRoots() {
    // The list stays in the document, so callers must be done with it before the reader goes.
    document->areRootsTaken = true;
    return document->roots;
}

bool SceneReader::Begin(std::string_view json) {
    if (!document->Parse(json)) return false;
    // Only a scene puts its templates in a queue, which Continue works off before the objects that
    // copy them.
    if (document->json->is_array()) document->templates = Resources::Package().ReadAhead(*document->json);
    Begin(document->json);
    return true;
}

void SceneReader::Begin(std::shared_ptr<const Json> parsed) {
    document->json = std::move(parsed);
    // A scene is a list of objects, a template is one.
    if (document->json->is_array()) document->branches.push_back({nullptr, document->json.get(), {}});
    else document->Build(*document->json, nullptr);
}

bool SceneReader::Open(std::string_view json) {
    if (!document->Parse(json)) return false;
    Open(document->json);
    return true;
}

void SceneReader::Open(std::shared_ptr<const Json> parsed) {
    // Objects come at once, whatever the time; the members of their components are left for
    // Continue.
    Begin(std::move(parsed));
    while (document->BuildNext()) {
    }
}

// True as long as something is left. The stages keep their order across calls: templates, objects,
// members of components, setters. The stack of branches and the count of finished jobs remember
// where the last call stopped.
bool SceneReader::Continue(double seconds) {
    double end = Clock::RealTime() + seconds;
    if (!Resources::Package().BuildAhead(document->templates, end)) return true;
    // Without new models a scene comes at once, also on slow machines.
    const unsigned models = FileBeingRead::ModelCount();
    // The clock counts only when the number of models has changed since this call began, and then
    // only after a whole object.
    while (document->BuildNext())
        if (FileBeingRead::ModelCount() != models && Clock::RealTime() > end) return true;
    auto& jobs = document->jobs;
    for (int count = 0; document->jobsDone < jobs.size(); count++) {
        // The count starts anew in each call, so there is progress even without time: 2500
        // components take at most three calls here, with 1000, 1000 and 500.
        if (count >= componentsAtOnce && Clock::RealTime() > end) return true;
        auto& [object, component, members] = jobs[document->jobsDone++];
        document->here = {object, component, {}};
        document->ReadMembers(*component, *members);
    }
    // All setters run in this last call, however long they take.
    document->Finish();
    return false;
}

float SceneReader::Progress() const {
    size_t count = document->jobs.size();
    // 300 of 1200 give 0.25; without jobs it counts as done, and nothing is divided by zero.
    return count ? static_cast<float>(document->jobsDone) / static_cast<float>(count) : 1;
}

size_t SceneReader::CountComponents() const {
    size_t count = 0;
    // Counted in the trees, since jobs leave out components that came with a template unchanged or
    // were named without members.
    for (auto& root : document->roots) count += root->FindAllBelow<Component>(Inactive::Include).size();
    return count;
}

Ref<SceneObject> SceneReader::ReadTemplate(std::string_view json, std::string documentName, AssetSource* nearby) {
    SceneReader reader(std::move(documentName), nearby);
    if (!reader.Open(json)) return {};
    // With endless time no clock check stops it, so one call reads everything.
    reader.Continue(INFINITY);
    auto& roots = reader.TakeRoots();
    // The reference is copied out of the list before the reader goes, and a root that was taken
    // isn't destroyed with it.
    return roots.empty() ? nullptr : roots.front();
}

void SceneReader::ReadFields(std::string_view json, Object& object, std::string documentName, AssetSource* nearby) {
    SceneReader reader(std::move(documentName), nearby);
    Document& document = *reader.document;
    if (!document.Parse(json)) return;
    // There is no tree around the object, so names can only mean assets, and messages speak of its
    // class alone.
    document.here = {nullptr, &object, {}};
    document.ReadMembers(object, *document.json);
    document.Finish();
}

}
