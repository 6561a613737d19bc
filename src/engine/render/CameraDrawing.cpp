#include "engine/render/CameraDrawing.h"

#include <algorithm>

#include "engine/core/ProcessState.h"
#include "engine/core/Time.h"
#include "engine/core/TryOrLog.h"
#include "engine/core/Type.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawSource.h"
#include "engine/render/Graphics.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/render/gl/DeviceDrawing.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

namespace {

struct RegisteredSource {
    DrawSource* Source;         // null if it was removed during an iteration
    const SceneObject* Object;  // null if the source is no component; then only its layer decides which cameras see it
    bool Prepares;              // false for renderers: their Prepare is not called
};
struct Sources {
    std::vector<RegisteredSource> Registered;
    std::vector<std::unique_ptr<DrawList>> Lists;  // one for each level of nesting, because a source may call Camera::Render
    std::size_t OpenIterations = 0;
    bool HasRemoved = false;  // some entries in Registered are null
    DrawCounts Counts, LastCounts;
    const Camera* CoveredCamera = nullptr;  // covered in the frame CoveredFrame
    long CoveredFrame = -1;
};
Sources& AllSources() {
    static constinit ProcessState<Sources> sources;
    return *sources;
}

bool IsSeen(const Camera& camera, const RegisteredSource& entry) {
    if (!entry.Source) return false;
    return entry.Object ? camera.CanRender(*entry.Object) : camera.CullingMask().Contains(entry.Source->Layer());
}

int CountAncestors(const Transform& transform) {
    int count = 0;
    for (const Transform* parent = transform.Parent(); parent; parent = parent->Parent()) ++count;
    return count;
}

// Returns whether a comes before b in the hierarchy. A parent comes before its children.
bool IsEarlier(const Transform* a, const Transform* b) {
    // Go up to the same depth.
    const int depthA = CountAncestors(*a), depthB = CountAncestors(*b);
    for (int depth = depthA; depth > depthB; --depth) a = a->Parent();
    for (int depth = depthB; depth > depthA; --depth) b = b->Parent();
    if (a == b) return depthA < depthB;

    // Go up to siblings.
    while (a->Parent() != b->Parent()) {
        a = a->Parent();
        b = b->Parent();
    }
    return a->SiblingIndex() < b->SiblingIndex();
}

// Draws whose keys differ only in the index are drawn in the order of the hierarchy. This is rare.
void SortTies(const Sources& sources, DrawList& list) {
    const std::span<std::uint64_t> keys = list.Blended();
    const auto transformOf = [&](std::uint64_t key) -> const Transform* {
        const SceneObject* object = sources.Registered[static_cast<std::size_t>(list.At(key).Source)].Object;
        return object ? &object->GetTransform() : nullptr;
    };
    const auto isBefore = [&](std::uint64_t a, std::uint64_t b) {
        const Transform *transformA = transformOf(a), *transformB = transformOf(b);
        return transformA != transformB && transformA && transformB && IsEarlier(transformA, transformB);
    };
    for (std::size_t first = 0; first < keys.size();) {
        std::size_t end = first + 1;
        while (end < keys.size() && ((keys[first] ^ keys[end]) & ~DrawList::IndexMask) == 0) ++end;
        // Insertion sort, because the draws are nearly always in order already.
        for (std::size_t i = first + 1; i < end; ++i)
            for (std::size_t j = i; j > first && isBefore(keys[j], keys[j - 1]); --j) std::swap(keys[j], keys[j - 1]);
        first = end;
    }
}

}  // namespace

void CameraDrawing::Add(DrawSource& source) {
    const auto* component = dynamic_cast<const Component*>(&source);
    const bool prepares = !dynamic_cast<const Renderer*>(&source);
    AllSources().Registered.push_back({&source, component ? &component->GetSceneObject() : nullptr, prepares});
}

void CameraDrawing::Remove(DrawSource& source) {
    Sources& sources = AllSources();
    const auto entry = std::find_if(sources.Registered.rbegin(), sources.Registered.rend(),
                                    [&](const RegisteredSource& k) { return k.Source == &source; });
    if (entry == sources.Registered.rend()) return;
    if (sources.OpenIterations > 0) {
        *entry = {};
        sources.HasRemoved = true;
    } else {
        sources.Registered.erase(std::next(entry).base());
    }
}

// Iterates over the registered sources. They may add and remove sources meanwhile: new ones are appended, removed ones become null and are
// erased after the outermost iteration.
class SourceIteration {
public:
    enum class Filter { All, Preparing };

    explicit SourceIteration(Sources& sources) : _sources(sources) { ++sources.OpenIterations; }
    ~SourceIteration() {
        if (--_sources.OpenIterations > 0 || !_sources.HasRemoved) return;
        std::erase_if(_sources.Registered, [](const RegisteredSource& entry) { return !entry.Source; });
        _sources.HasRemoved = false;
    }
    // If a source throws, only that source is missing in this picture.
    template <class Action> void ForEachSeen(const Camera& camera, Filter filter, const Action& action) {
        for (std::size_t i = 0; i < _sources.Registered.size(); ++i) {
            const RegisteredSource entry = _sources.Registered[i];
            if (filter == Filter::Preparing && !entry.Prepares) continue;
            if (!IsSeen(camera, entry)) continue;
            TryOrLog([&] { action(entry, static_cast<int>(i)); }, entry.Object);
        }
    }

private:
    Sources& _sources;
};

void CameraDrawing::Collect(const Camera& camera, DrawList& list) {
    Sources& sources = AllSources();
    SourceIteration iteration(sources);
    iteration.ForEachSeen(camera, SourceIteration::Filter::Preparing,
                          [&](const RegisteredSource& entry, int) { entry.Source->Prepare(camera); });
    list.Begin(camera.MakeViewPoint());
    iteration.ForEachSeen(camera, SourceIteration::Filter::All, [&](const RegisteredSource& entry, int index) {
        list.BeginSource(index);
        entry.Source->Collect(camera, list);
    });
    list.Sort();
    SortTies(sources, list);
}

// Returns the point at which the camera looks in the plane z = 0, in which the game takes place. Shadows are drawn around it.
static Vec3 ShadowCenter(const ViewPoint& view) {
    const float distance = view.Forward.z > 0.05f && view.Eye.z < 0 ? -view.Eye.z / view.Forward.z : 10;
    return view.Eye + view.Forward * distance;
}

void CameraDrawing::Draw(const Camera& camera) {
    Sources& sources = AllSources();
    if (sources.Lists.size() <= sources.OpenIterations) sources.Lists.push_back(std::make_unique<DrawList>());
    DrawList& list = *sources.Lists[sources.OpenIterations];
    Collect(camera, list);

    const RenderSettings& settings = CurrentRenderSettings();
    const LightValues light = LightFor(camera);
    const Rect view = camera.Viewport();
    const CameraSettings picture{
        .Target = camera.Target().Get(),
        .Viewport = camera.PixelViewport(),
        .ClearsColor = camera.ClearingMode() != Camera::Clearing::Depth,
        .CoversTarget = view.x <= 0 && view.y <= 0 && view.x + view.width >= 1 && view.y + view.height >= 1,
        .Background = camera.Background(),
        .Sky = camera.ClearingMode() == Camera::Clearing::Sky ? settings.Sky.Get() : nullptr,
        .LightDirection = light.DirectionToLight,
        .LightColor = light.Color,
        .Ambient = settings.AmbientLight,
        .FogColor = settings.FogColor,
        .FogStart = settings.FogStart - FogViewDistance,
        .FogEnd = settings.FogEnd - FogViewDistance,
        .ShadowStrength = settings.Shadows == ShadowQuality::Disable ? 0 : light.ShadowStrength,
        .ShadowCenter = ShadowCenter(list.View()),
        .Time = Shader::Time(),
    };
    const DrawCounts counts = DeviceDrawing::Draw(picture, list);
    sources.Counts.Draws += counts.Draws;
    sources.Counts.Triangles += counts.Triangles;
}

void CameraDrawing::SkipCamerasBelow(const Camera& camera) {
    AllSources().CoveredCamera = &camera;
    AllSources().CoveredFrame = Time::FrameNumber();
}

// Returns whether the camera hides everything that was drawn on the screen before it.
static bool HidesCamerasBelow(const Camera& camera) {
    const Sources& sources = AllSources();
    if (sources.CoveredCamera == &camera && sources.CoveredFrame == Time::FrameNumber()) return true;
    return camera.ClearingMode() != Camera::Clearing::Depth && camera.Viewport() == Rect{0, 0, 1, 1};
}

void CameraDrawing::DrawAll() {
    static constinit ProcessState<std::vector<Ref<Camera>>> drawn;  // a copy, because drawing a camera may change the list
    drawn->assign(Camera::All().begin(), Camera::All().end());

    // Nothing is visible of the cameras below the last one that covers the screen.
    const auto isOnScreen = [](const Ref<Camera>& camera) { return camera->IsActiveAndEnabled() && !camera->Target(); };
    const auto covering =
        std::find_if(drawn->rbegin(), drawn->rend(), [&](const auto& camera) { return isOnScreen(camera) && HidesCamerasBelow(*camera); });
    const Camera* lowestVisible = covering == drawn->rend() ? nullptr : covering->Get();

    bool isVisible = !lowestVisible;
    for (const Ref<Camera>& camera : *drawn) {
        if (!camera || !camera->IsActiveAndEnabled()) continue;
        isVisible |= camera.Get() == lowestVisible;
        if (isVisible || camera->Target()) Draw(*camera);
    }
    Sources& sources = AllSources();
    sources.LastCounts = std::exchange(sources.Counts, {});
}

void Graphics::Add(DrawSource& source) { CameraDrawing::Add(source); }
void Graphics::Remove(DrawSource& source) { CameraDrawing::Remove(source); }
void Graphics::SkipCamerasBelow(const Camera& camera) { CameraDrawing::SkipCamerasBelow(camera); }
Graphics::Counts Graphics::LastFrameCounts() { return {AllSources().LastCounts.Draws, AllSources().LastCounts.Triangles}; }

}  // namespace Engine
