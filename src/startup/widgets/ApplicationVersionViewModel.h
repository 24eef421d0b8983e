/*
 * Declares two bindable sources of text for one page: the first describes the app, the second the
 * device. Neither has fields of its own or setters, so they can be read in any order and need no
 * setup here. The first is a panel, the second a plain observable component.
 */
#pragma once

#include "gui/panels/ObservablePanel.h"

namespace merivo {

/// What the app is, for a page of facts.
class ApplicationVersionViewModel final : public ObservablePanel {
    TYPE(ApplicationVersionViewModel, ObservablePanel)
    static void Describe(TypeBuilder<ApplicationVersionViewModel>& type);

public:
    std::string ApplicationVersion() const;
    std::string ApplicationIdentifier() const;
    std::string Company() const;
    std::string ModuleName() const;
    std::string FallbackLanguage() const;
    std::string SystemLanguage() const;
    std::string EngineVersion() const;
    std::string ProductName() const;
    // Text rather than the platform value itself, because bindings and the log both show it.
    std::string Platform() const;

    /// Writes them to the log.
    void GetVersion() const;
};

/// What the device is, for the same page.
class SystemInformationViewModel final : public ObservableComponent {
    TYPE(SystemInformationViewModel, ObservableComponent)
    static void Describe(TypeBuilder<SystemInformationViewModel>& type);

public:
    std::string DeviceModel() const;
    // A constant, whereas OperatingSystemName asks the device.
    std::string OperatingSystemFamily() const { return "Linux"; }
    std::string OperatingSystemName() const;
    std::string SystemMemorySize() const;
    std::string GraphicsMemorySize() const;
    std::string GraphicsDeviceName() const;
    std::string GraphicsDeviceVendor() const;
    // Repeats the device's model, so both properties always show the same text.
    std::string GraphicsDeviceModel() const { return DeviceModel(); }
    std::string ProcessorName() const;
    std::string GraphicsShaderLevel() const;
};

}
