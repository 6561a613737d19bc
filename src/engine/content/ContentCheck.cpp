#include <algorithm>
#include <map>

#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/json/Json.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneInternals.h"
#include "engine/scene/SceneLoader.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine::Content {
namespace {

struct Checks {  // registered once for the whole process, so not a ProcessState
    std::vector<void (*)(std::vector<std::string>&)> OfAllContent;
    std::vector<ObjectCheck> OfObjects;
};
Checks& All() {
    static auto* checks = new Checks;
    return *checks;
}

struct Finding {
    std::string_view File;
    std::string ObjectPath;  // such as "Barrel/Lid:BoxCollider", empty for assets
    std::string Message;
};

void CheckObject(std::string_view file, const Object& object, std::vector<Finding>& findings) {
    std::vector<std::string> errors;
    for (const ObjectCheck check : All().OfObjects) check(object, errors);
    for (std::string& error : errors)
        findings.push_back({file, Cast<Component>(&object) ? SceneInternals::PathOf(object) : "", std::move(error)});
}

void CheckTree(std::string_view file, const SceneObject& root, std::vector<Finding>& findings) {
    for (const Component* component : root.Components()) CheckObject(file, *component, findings);
    for (const Transform& child : root.GetTransform().Children()) CheckTree(file, child.GetSceneObject(), findings);
}

// "Barrel/Lid:BoxCollider" to "/Lid:BoxCollider". The root of a copy has a name of its own.
std::string_view WithoutRootName(std::string_view objectPath) {
    return objectPath.substr(std::min(objectPath.find_first_of("/:"), objectPath.size()));
}

// The file itself and all templates that it copies, directly or through other templates.
std::vector<std::string> OriginsOf(std::string_view file) {
    std::vector<std::string> origins{std::string(file)};
    for (std::size_t next = 0; next < origins.size(); ++next) {
        const JsonTokens tokens = ScanJson(Assets::ReadText(origins[next]));
        for (std::size_t i = 1; i < tokens.size(); ++i) {
            if (tokens[i - 1].Kind != JsonKind::Key || tokens[i - 1].Text != "from") continue;
            std::string origin(tokens[i].Text.substr(tokens[i].Text.starts_with('@')));
            if (std::ranges::find(origins, origin) == origins.end()) origins.push_back(std::move(origin));
        }
    }
    return origins;
}

// Adds the findings to the errors. Copies of a template repeat its errors at the same objects; these repetitions are left out.
void AddWithoutCopies(const std::vector<Finding>& findings, std::vector<std::string>& errors) {
    std::map<std::string_view, std::vector<std::string>> origins;
    for (const Finding& finding : findings) {
        std::vector<std::string>& fileOrigins = origins[finding.File];
        if (fileOrigins.empty()) fileOrigins = OriginsOf(finding.File);
        const bool isCopied = std::ranges::any_of(findings, [&](const Finding& other) {
            const bool isSameError = other.Message == finding.Message && finding.ObjectPath.ends_with(WithoutRootName(other.ObjectPath));
            if (!isSameError || other.File == finding.File) return false;
            return std::ranges::find(fileOrigins, other.File) != fileOrigins.end();
        });
        if (!isCopied)
            errors.push_back(std::string(finding.File) + ": " + finding.ObjectPath + (finding.ObjectPath.empty() ? "" : ": ") +
                             finding.Message);
    }
}

}  // namespace

std::vector<std::string> Check() {
    const std::map<std::string, std::string> files = Assets::ListFiles({});
    std::vector<Finding> findings;
    for (const auto& [path, typeName] : files) {
        if (typeName == "Scene") {
            Scene& scene = SceneLoader::Build(path);
            for (const SceneObject* root : scene.Roots()) CheckTree(path, *root, findings);
            SceneLoader::Close(scene);
        } else if (const Object* loaded = LoadObject(path)) {
            const auto* root = Cast<SceneObject>(loaded);
            if (root)
                CheckTree(path, *root, findings);
            else
                CheckObject(path, *loaded, findings);
        }
    }
    std::vector<std::string> errors = Assets::Errors();
    AddWithoutCopies(findings, errors);
    for (auto* check : All().OfAllContent) check(errors);
    return errors;
}

void AddCheck(void (*check)(std::vector<std::string>&)) { All().OfAllContent.push_back(check); }
void AddCheck(ObjectCheck check) { All().OfObjects.push_back(check); }

}  // namespace Engine::Content
