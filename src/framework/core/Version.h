#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/content/DataAsset.h"
#include "engine/core/Type.h"

namespace Orvik::Core::Versions {

struct IVersion {
    virtual ~IVersion() = default;
    virtual int Major() const = 0;
    virtual void SetMajor(int value) = 0;
    virtual int Minor() const = 0;
    virtual void SetMinor(int value) = 0;
    virtual int Patch() const = 0;
    virtual void SetPatch(int value) = 0;
    virtual int Build() const = 0;
    virtual void SetBuild(int value) = 0;

    // Returns the prefix and the first `shownComponents` components, such as "v_1.4.0.03". `minimumWidths` contains the minimum number of
    // digits for each component: "0002" pads the fourth component to two digits. Components are padded to at most 4 digits.
    virtual std::string GetString(int shownComponents, std::string_view prefix, std::string_view minimumWidths) const = 0;
    virtual int GetCode() const = 0;  // major × 10^6 + minor × 10^3 + patch, without the build
    virtual int CompareTo(const IVersion& other) const = 0;
    virtual bool Equals(const IVersion* other) const = 0;
};

// A version number with the components major, minor, patch and build.
class Version : public IVersion {
public:
    enum class Category { Major = 0, Minor = 1, Patch = 2, Build = 3 };

    static void Describe(Engine::TypeBuilder<Version>& type);
    Version() = default;
    Version(int major, int minor, int patch, int build) : _major(major), _minor(minor), _patch(patch), _build(build) {}
    static Version FromCode(std::int64_t code);            // major × 10^10 + minor × 10^7 + patch × 10^4 + build, unlike GetCode()
    static Version FromBaseString(std::string_view text);  // "1.2.3.4"; missing components are 0; throws FormatError or OverflowError

    int Major() const override { return _major; }
    void SetMajor(int value) override { _major = value; }
    int Minor() const override { return _minor; }
    void SetMinor(int value) override { _minor = value; }
    int Patch() const override { return _patch; }
    void SetPatch(int value) override { _patch = value; }
    int Build() const override { return _build; }
    void SetBuild(int value) override { _build = value; }

    std::string GetString(int shownComponents, std::string_view prefix, std::string_view minimumWidths) const override;
    std::string ToBaseString() const;
    int GetCode() const override;
    int CompareTo(const IVersion& other) const override { return CompareTo(other, Category::Build); }
    int CompareTo(const IVersion& other, Category mostSpecificCategory) const;  // -1, 0 or 1
    bool Equals(const IVersion* other) const override;
    int GetHashCode() const;
    // Appends one component, padded with zeros to `fillZeros` digits, but never to more than 4.
    static void WriteVersion(std::string& builder, int version, int fillZeros);

    friend bool operator<(const Version& a, const Version& b) { return a.CompareTo(b) < 0; }
    friend bool operator>(const Version& a, const Version& b) { return a.CompareTo(b) > 0; }
    friend bool operator<=(const Version& a, const Version& b) { return a.CompareTo(b) <= 0; }
    friend bool operator>=(const Version& a, const Version& b) { return a.CompareTo(b) >= 0; }

private:
    std::int32_t _major = 0, _minor = 0, _patch = 0, _build = 0;
};

// A data asset that contains the version of this build.
class GameVersion : public Engine::DataAsset, public virtual IVersion {
public:
    static void Describe(Engine::TypeBuilder<GameVersion>& type);
    const Versions::Version& Version() const { return _Version; }
    void SetVersion(const Versions::Version& version) { _Version = version; }

    int Major() const override { return _Version.Major(); }
    void SetMajor(int value) override { _Version.SetMajor(value); }
    int Minor() const override { return _Version.Minor(); }
    void SetMinor(int value) override { _Version.SetMinor(value); }
    int Patch() const override { return _Version.Patch(); }
    void SetPatch(int value) override { _Version.SetPatch(value); }
    int Build() const override { return _Version.Build(); }
    void SetBuild(int value) override { _Version.SetBuild(value); }
    std::string GetString(int shownComponents, std::string_view prefix, std::string_view minimumWidths) const override {
        return _Version.GetString(shownComponents, prefix, minimumWidths);
    }
    int GetCode() const override { return _Version.GetCode(); }
    int CompareTo(const IVersion& other) const override { return _Version.CompareTo(other); }
    bool Equals(const IVersion* other) const override { return _Version.Equals(other); }

private:
    Versions::Version _Version;
};

}  // namespace Orvik::Core::Versions
