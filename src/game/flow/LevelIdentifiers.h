#pragma once
#include <memory>
#include <string>

#include "engine/core/TypeBuilder.h"

// A level is identified by a flow and an index within this flow.
namespace Kelmar::Level::Identification {

class ILevelIdentifier {
public:
    static void Describe(Engine::TypeBuilder<ILevelIdentifier>&) {}
    virtual ~ILevelIdentifier() = default;
    virtual int GetFlowLevelIndex() const = 0;
    virtual int GetFlowLevelNumber() const = 0;  // GetFlowLevelIndex() + 1
    virtual std::string ToText() const = 0;
};

class LevelIdentifierDefault : public ILevelIdentifier {  // a level of the main flow
public:
    static void Describe(Engine::TypeBuilder<LevelIdentifierDefault>& type);
    LevelIdentifierDefault() = default;
    LevelIdentifierDefault(int levelIndex, int worldIndex) : _levelIndex(levelIndex), _worldIndex(worldIndex) {}
    int LevelIndex() const { return _levelIndex; }
    int LevelNumber() const { return _levelIndex + 1; }
    int WorldIndex() const { return _worldIndex; }
    int WorldNumber() const { return _worldIndex + 1; }
    int GetFlowLevelIndex() const override { return LevelIndex(); }
    int GetFlowLevelNumber() const override { return LevelNumber(); }
    std::string ToText() const override;

private:
    int _levelIndex = 0, _worldIndex = 0;
};

class LevelIdentifierSecret : public ILevelIdentifier {  // a level of the secret flow
public:
    static void Describe(Engine::TypeBuilder<LevelIdentifierSecret>& type);
    LevelIdentifierSecret() = default;
    explicit LevelIdentifierSecret(int secretLevelIndex) : _secretLevelIndex(secretLevelIndex) {}
    int SecretLevelIndex() const { return _secretLevelIndex; }
    int SecretLevelNumber() const { return _secretLevelIndex + 1; }
    int GetFlowLevelIndex() const override { return SecretLevelIndex(); }
    int GetFlowLevelNumber() const override { return SecretLevelNumber(); }
    std::string ToText() const override;

private:
    int _secretLevelIndex = 0;
};

}  // namespace Kelmar::Level::Identification
