#pragma once
#include <string>
#include <vector>

#include "framework/core/ServiceBases.h"

// Graphics effects that the player can switch on and off. The values are stored in the save data. A change takes effect immediately.
namespace Kelmar {

class AGraphicsSetting {
public:
    virtual ~AGraphicsSetting() = default;
    bool Value() const { return SaveDataValue(); }
    void SetValue(bool value) {
        SetSaveDataValue(value);
        ApplyValue(value);
    }
    void ApplyLoadedValue() { ApplyValue(SaveDataValue()); }

protected:
    virtual bool SaveDataValue() const = 0;
    virtual void SetSaveDataValue(bool value) = 0;
    virtual void ApplyValue(bool value) = 0;
};

// Real-time shadows. If the setting is off, blob shadows are shown instead.
class ShadowSettings : public AGraphicsSetting {
public:
    static void Describe(Engine::TypeBuilder<ShadowSettings>&) {}

protected:
    bool SaveDataValue() const override;
    void SetSaveDataValue(bool value) override;
    void ApplyValue(bool value) override;
};
// The trail of afterimages behind the hero.
class TrailSettings : public AGraphicsSetting {
public:
    static void Describe(Engine::TypeBuilder<TrailSettings>&) {}

protected:
    bool SaveDataValue() const override;
    void SetSaveDataValue(bool value) override;
    void ApplyValue(bool value) override;
};
// The outlines around characters and objects.
class OutlineShaderSettings : public AGraphicsSetting {
public:
    static constexpr int LOD_OUTLINES_ON = 250, LOD_OUTLINES_OFF = 150;
    static void Describe(Engine::TypeBuilder<OutlineShaderSettings>& type);

protected:
    bool SaveDataValue() const override;
    void SetSaveDataValue(bool value) override;
    void ApplyValue(bool value) override;

private:
    std::vector<std::string> _LODShaders;
};

// Applies the saved settings when the game starts, after the save data has been loaded.
class GraphicsManager : public Orvik::Core::ALoadableServiceManager<GraphicsManager> {
public:
    static void Describe(Engine::TypeBuilder<GraphicsManager>& type);
    Kelmar::OutlineShaderSettings& OutlineShaderSettings() { return _OutlineShaderSettings; }
    Kelmar::ShadowSettings& ShadowSettings() { return _ShadowSettings; }
    Kelmar::TrailSettings& TrailSettings() { return _TrailSettings; }

protected:
    Engine::Routine ServiceLoadingRoutine() override;

private:
    Kelmar::OutlineShaderSettings _OutlineShaderSettings;
    Kelmar::ShadowSettings _ShadowSettings;
    Kelmar::TrailSettings _TrailSettings;
};

}  // namespace Kelmar
