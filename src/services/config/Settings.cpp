/*
 * Keeps up to two records for each settings type, the packaged one and a run-time copy, in one
 * per-run map keyed by type. Asking for the copy loads the packaged record first, creates an
 * object of the same type and carries the stored fields over. Reset repeats that field copy in the
 * same direction, and Persist runs it the other way.
 */
#include "services/config/Settings.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/resources/Resources.h"

namespace merivo {

namespace {

struct Record {
    Ref<SettingsAsset> packaged; ///< held, so that a persisted change outlives the clearing of unused resources
    Ref<SettingsAsset> copy;
};
PerRun<std::map<const Type*, Record>> records;

void CopyValues(const Ref<SettingsAsset>& from, const Ref<SettingsAsset>& to) {
    // The field list comes from the source alone and is applied to both, so the two records must
    // be of the same type. Fields that aren't stored keep the values the target had.
    Shared &source = from->SharedPart(), &target = to->SharedPart();
    for (auto& field : source.GetType().Fields())
        if (field.isStored) field.type().Values().assign(field.In(&target), field.In(&source));
}

void Expect(const Type& type, const std::string& problem) {
    if (!type.IsA(TypeOf<SettingsAsset>()))
        throw ArgumentOutOfRangeException("settingsAssetType", problem, type.FullName());
}

}

Ref<SettingsAsset> Settings::LoadSettingsAssetFromType(const Type& type) {
    Expect(type, "Type is not assignable from " + TypeOf<SettingsAsset>().FullName());
    return As<SettingsAsset>(Resources::Package().Load(type, "Config/" + type.Name()));
}

Ref<SettingsAsset> Settings::GetAsset(const Type& type) {
    auto known = records->find(&type);
    if (known != records->end() && known->second.packaged) return known->second.packaged;
    auto packaged = LoadSettingsAssetFromType(type);
    // A miss isn't noted, so the next call looks in the package again.
    if (packaged) (*records)[&type].packaged = packaged;
    return packaged;
}

Ref<SettingsAsset> Settings::GetRuntimeCopy(const Type& type, bool create) {
    auto known = records->find(&type);
    if (known != records->end() && known->second.copy) return known->second.copy;
    auto packaged = create ? GetAsset(type) : nullptr;
    if (!packaged) return {};
    auto copy = As<SettingsAsset>(type.Create());
    copy->SetName(type.Name());
    CopyValues(packaged, copy);
    // GetAsset has already made the map entry with the packaged record; this fills its other half.
    return (*records)[&type].copy = copy;
}

bool Settings::Reset(const Type& type) {
    Expect(type, "Does not derive from SettingsAsset");
    auto packaged = GetAsset(type);
    if (!packaged) {
        Console::Error("Original copy of " + type.Name() + " not found!!!");
        return false;
    }
    // No copy is made just to be reset, since a later one starts from the packaged values anyway.
    // After a Persist in the same run, those are the persisted values.
    auto copy = GetRuntimeCopy(type, false);
    if (copy) CopyValues(packaged, copy);
    return IsAlive(copy);
}

void Settings::Persist(const Type& type) {
    Expect(type, "Does not derive from SettingsAsset");
    auto copy = GetRuntimeCopy(type, false);
    if (!copy) return Console::Warning("No run-time copy of " + type.Name() + " exists.");
    if (auto packaged = GetAsset(type)) CopyValues(copy, packaged);
    else Console::Error("Original copy of " + type.Name() + " not found.");
}

}
