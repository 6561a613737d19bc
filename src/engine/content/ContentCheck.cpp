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

// The checks are registered once per process, so ResetStaticState() does not remove them.
struct RegisteredChecks {
    std::vector<void (*)(std::vector<std::string>& errors)> GlobalChecks;
    std::vector<ObjectCheck> ObjectChecks;
};
RegisteredChecks& GetChecks() {
    static auto* checks = new RegisteredChecks;
    return *checks;
}

struct Finding {
    std::string_view File;
    std::string ObjectPath;  // such as "Barrel/Lid:BoxCollider"; empty for assets
    std::string Message;
};

void CheckObject(std::string_view file, const Object& object, std::vector<Finding>& findings) {
    std::vector<std::string> errors;
    for (const ObjectCheck check : GetChecks().ObjectChecks) check(object, errors);

    const bool isComponent = Cast<Component>(&object) != nullptr;
    const std::string objectPath = isComponent && !errors.empty() ? SceneInternals::PathOf(object) : "";
    for (std::string& error : errors) findings.push_back({file, objectPath, std::move(error)});
}

void CheckTree(std::string_view file, const SceneObject& root, std::vector<Finding>& findings) {
    for (const Component* component : root.Components()) CheckObject(file, *component, findings);
    for (const Transform& child : root.GetTransform().Children()) CheckTree(file, child.GetSceneObject(), findings);
}

// Shortens "Barrel/Lid:BoxCollider" to "/Lid:BoxCollider".
std::string_view WithoutRootName(std::string_view objectPath) {
    const std::size_t rootNameLength = std::min(objectPath.find_first_of("/:"), objectPath.size());
    return objectPath.substr(rootNameLength);
}

// Appends the values of the key "from", such as "@Windows/Parts/Frame", without the '@'. Skips files that the list already contains.
void AddTemplateFiles(const JsonTokens& tokens, std::vector<std::string>& files) {
    for (std::size_t i = 0; i + 1 < tokens.size(); ++i) {
        const bool isTemplateKey = tokens[i].Kind == JsonKind::Key && tokens[i].Text == "from";
        if (!isTemplateKey) continue;

        std::string_view templateFile = tokens[i + 1].Text;
        if (templateFile.starts_with('@')) templateFile.remove_prefix(1);
        const bool isNew = std::ranges::find(files, templateFile) == files.end();
        if (isNew) files.emplace_back(templateFile);
    }
}

// Returns the file itself and all templates that it copies with "from", directly or through other templates.
std::vector<std::string> FindSourceFiles(std::string_view file) {
    // The list grows during the loop, so that the files which a template copies are searched, too.
    std::vector<std::string> files{std::string(file)};
    for (std::size_t i = 0; i < files.size(); ++i) AddTemplateFiles(ScanJson(Assets::ReadText(files[i])), files);
    return files;
}

// Returns true if the messages are equal, and the object paths are equal except for the name of the root.
bool IsSameError(const Finding& inCopy, const Finding& inTemplate) {
    return inCopy.Message == inTemplate.Message && inCopy.ObjectPath.ends_with(WithoutRootName(inTemplate.ObjectPath));
}

// Returns true if the finding comes from a copied template, which has the same error itself. `sourceFiles` contains the templates that the
// file of the finding copies.
bool IsInheritedError(const Finding& finding, const std::vector<std::string>& sourceFiles, const std::vector<Finding>& allFindings) {
    const auto isOriginal = [&](const Finding& other) {
        if (other.File == finding.File || !IsSameError(finding, other)) return false;
        return std::ranges::find(sourceFiles, other.File) != sourceFiles.end();
    };
    return std::ranges::any_of(allFindings, isOriginal);
}

// Adds the findings to the errors, except for those that copies of a template repeat.
void AddUniqueErrors(const std::vector<Finding>& findings, std::vector<std::string>& errors) {
    std::map<std::string_view, std::vector<std::string>> sourceFilesByFile;  // cached results of FindSourceFiles()
    for (const Finding& finding : findings) {
        std::vector<std::string>& sourceFiles = sourceFilesByFile[finding.File];
        if (sourceFiles.empty()) sourceFiles = FindSourceFiles(finding.File);
        if (IsInheritedError(finding, sourceFiles, findings)) continue;

        const std::string object = finding.ObjectPath.empty() ? "" : finding.ObjectPath + ": ";
        errors.push_back(std::string(finding.File) + ": " + object + finding.Message);
    }
}

}  // namespace

static void CheckScene(const std::string& path, std::vector<Finding>& findings) {
    Scene& scene = SceneLoader::Build(path);
    for (const SceneObject* root : scene.Roots()) CheckTree(path, *root, findings);
    SceneLoader::Close(scene);
}

static void CheckTemplateOrAsset(const std::string& path, std::vector<Finding>& findings) {
    const Object* loaded = LoadObject(path);
    if (!loaded) return;
    if (const auto* templateRoot = Cast<SceneObject>(loaded))
        CheckTree(path, *templateRoot, findings);
    else
        CheckObject(path, *loaded, findings);
}

std::vector<std::string> CheckAllFiles() {
    const std::map<std::string, ContentFile> files = Assets::ListFiles("");
    std::vector<Finding> findings;
    for (const auto& [path, file] : files) {
        if (file.TypeName == "Scene")
            CheckScene(path, findings);
        else
            CheckTemplateOrAsset(path, findings);
    }

    // The result begins with the errors that were found while the files were loaded.
    std::vector<std::string> errors = Assets::Errors();
    AddUniqueErrors(findings, errors);
    for (auto* check : GetChecks().GlobalChecks) check(errors);
    return errors;
}

void AddCheck(void (*check)(std::vector<std::string>&)) { GetChecks().GlobalChecks.push_back(check); }
void AddCheck(ObjectCheck check) { GetChecks().ObjectChecks.push_back(check); }

}  // namespace Engine::Content
