/*
 * Gathers facts about the app and the device as text that bindings read by property name. No
 * getter keeps what it finds: each asks App, Device or SystemFacts anew and at most reshapes the
 * answer, so there is nothing to refresh here. GetVersion sends several of the same getters to the
 * log, which keeps the page and the log in agreement.
 */
#include "startup/widgets/ApplicationVersionViewModel.h"

#include "engine/device/Device.h"
#include "engine/device/SystemFacts.h"
#include "foundation/extensions/Strings.h"
#include "services/config/App.h"
#include "services/texts/Languages.h"

namespace merivo {

void ApplicationVersionViewModel::Describe(TypeBuilder<ApplicationVersionViewModel>& type) {
    using Self = ApplicationVersionViewModel;
    // Only getters are given, so bindings can read these but not write them. The strings are the
    // names that documents look up, and renaming a method doesn't rename them.
    type.Property("ApplicationVersion", &Self::ApplicationVersion)
        .Property("ApplicationIdentifier", &Self::ApplicationIdentifier)
        .Property("Company", &Self::Company)
        .Property("ModuleName", &Self::ModuleName)
        .Property("FallbackLanguage", &Self::FallbackLanguage)
        .Property("SystemLanguage", &Self::SystemLanguage)
        .Property("EngineVersion", &Self::EngineVersion)
        .Property("ProductName", &Self::ProductName)
        .Property("Platform", &Self::Platform)
        .Method("GetVersion", &Self::GetVersion);
}

std::string ApplicationVersionViewModel::ApplicationVersion() const { return App::Info::Version(); }
// White space goes and capitals are lowered after the parts are joined, so "Big Firm" and "My App"
// give "com.bigfirm.myapp". The company here is the data company, while Company returns the client
// company, so the two texts may differ.
std::string ApplicationVersionViewModel::ApplicationIdentifier() const {
    return ToLower(RemoveWhiteSpace("com." + App::Info::DataCompanyName() + "." + App::Info::ProductName()));
}
std::string ApplicationVersionViewModel::Company() const { return App::Info::ClientCompanyName(); }
std::string ApplicationVersionViewModel::ModuleName() const { return App::Info::ModuleName(); }
std::string ApplicationVersionViewModel::FallbackLanguage() const { return App::Config::FallbackLanguage(); }
// The name found for the device's locale gets a capital first letter, as in "german" to "German".
// An ArgumentException on the way becomes "Unknown", so that one odd locale doesn't stop the page
// or GetVersion; other exceptions still pass through.
std::string ApplicationVersionViewModel::SystemLanguage() const {
    try {
        return FirstCharToUpper(Languages::OfLocale(SystemFacts::Get().language));
    } catch (const ArgumentException&) {
        return "Unknown";
    }
}
// It comes with the app, and has no life of its own.
std::string ApplicationVersionViewModel::EngineVersion() const { return App::Info::Version(); }
std::string ApplicationVersionViewModel::ProductName() const { return App::Info::ProductName(); }
// Value is what turns the platform into text; the log line in GetVersion shows the same form.
std::string ApplicationVersionViewModel::Platform() const { return Value(Device::GetPlatform()).ToText(); }

// Returns nothing in spite of its name. Each pair becomes one line such as "platform = …", in the
// order of the list.
void ApplicationVersionViewModel::GetVersion() const {
    // All the texts are made before the first one is logged, so an exception from a getter leaves
    // the log without any of these lines. The entry for buildTags has no value and still gets its
    // line.
    for (auto& [name, value] :
         std::initializer_list<std::pair<std::string, std::string>>{{"engineVersion", EngineVersion()},
                                                                    {"version", ApplicationVersion()},
                                                                    {"buildGuid", SystemFacts::Get().build},
                                                                    {"identifier", ApplicationIdentifier()},
                                                                    {"buildTags", ""},
                                                                    {"platform", Platform()},
                                                                    {"productName", ProductName()},
                                                                    {"systemLanguage", SystemLanguage()}})
        Console::Log(name + " = " + value);
}

void SystemInformationViewModel::Describe(TypeBuilder<SystemInformationViewModel>& type) {
    using Self = SystemInformationViewModel;
    // GraphicsDeviceModel and OperatingSystemFamily have their bodies in the header; the others
    // are below.
    type.Property("DeviceModel", &Self::DeviceModel)
        .Property("OperatingSystemFamily", &Self::OperatingSystemFamily)
        .Property("OperatingSystemName", &Self::OperatingSystemName)
        .Property("SystemMemorySize", &Self::SystemMemorySize)
        .Property("GraphicsMemorySize", &Self::GraphicsMemorySize)
        .Property("GraphicsDeviceName", &Self::GraphicsDeviceName)
        .Property("GraphicsDeviceVendor", &Self::GraphicsDeviceVendor)
        .Property("GraphicsDeviceModel", &Self::GraphicsDeviceModel)
        .Property("ProcessorName", &Self::ProcessorName)
        .Property("GraphicsShaderLevel", &Self::GraphicsShaderLevel);
}

std::string SystemInformationViewModel::DeviceModel() const { return SystemFacts::Get().model; }
std::string SystemInformationViewModel::OperatingSystemName() const { return SystemFacts::Get().operatingSystem; }
// The count of megabytes comes without a unit, so a label that wants one has to add it. The same
// goes for the graphics memory.
std::string SystemInformationViewModel::SystemMemorySize() const {
    return std::to_string(SystemFacts::Get().memoryMegabytes);
}
std::string SystemInformationViewModel::GraphicsMemorySize() const {
    return std::to_string(SystemFacts::Get().graphicsMemoryMegabytes);
}
std::string SystemInformationViewModel::GraphicsDeviceName() const { return SystemFacts::Get().graphicsDevice; }
std::string SystemInformationViewModel::GraphicsDeviceVendor() const { return SystemFacts::Get().graphicsVendor; }
std::string SystemInformationViewModel::ProcessorName() const { return SystemFacts::Get().processor; }
std::string SystemInformationViewModel::GraphicsShaderLevel() const {
    return std::to_string(SystemFacts::Get().shaderLevel);
}

}
