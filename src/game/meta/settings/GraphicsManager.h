#pragma once
#include <string>
#include <vector>

#include "framework/core/ServiceBases.h"

// Graphics effects that the player can switch off. The values are stored in the save data; a change takes effect at once.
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

class ShadowSettings : public AGraphicsSetting {  // real-time shadows; without them, blob shadows are shown
public:
    static void Describe(Engine::TypeBuilder<ShadowSettings>&) {}

protected:
    bool SaveDataValue() const override;
    void SetSaveDataValue(bool value) override;
    void ApplyValue(bool value) override;
};
class TrailSettings : public AGraphicsSetting {  // the trail of afterimages behind the hero
public:
    static void Describe(Engine::TypeBuilder<TrailSettings>&) {}

protected:
    bool SaveDataValue() const override;
    void SetSaveDataValue(bool value) override;
    void ApplyValue(bool value) override;
};
class OutlineShaderSettings : public AGraphicsSetting {  // the outlines around characters and objects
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

class GraphicsManager : public Orvik::Core::ALoadableServiceManager<GraphicsManager> {  // loads after the save data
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
