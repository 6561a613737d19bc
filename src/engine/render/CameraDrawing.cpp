#include "engine/render/CameraDrawing.h"

#include <algorithm>

#include "engine/core/Resettable.h"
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
    DrawSource* Source;         // null if the source was removed during an iteration
    const SceneObject* Object;  // null if the source is not a component
    bool NeedsPrepare;          // false for Renderers, which have nothing to prepare; skipping them saves time
};
struct DrawingState {
    std::vector<RegisteredSource> Sources;
    std::size_t NestingLevel = 0;  // number of SourceIterations that exist now; above 1 if a source renders another camera
    bool HasNullSources = false;
    std::vector<std::unique_ptr<DrawList>> Lists;  // one for each nesting level

    DrawCounts Counts, LastFrameCounts;

    // The arguments of the last call of SkipBelow(), and the number of the frame in which the call was made.
    const Camera* CoveringCamera = nullptr;
    const Texture* CoveringImage = nullptr;
    long CoveringFrame = -1;
};
DrawingState& State() {
    static constinit Resettable<DrawingState> state;
    return *state;
}

bool CanRender(const Camera& camera, const RegisteredSource& entry) {
    if (!entry.Source) return false;
    if (entry.Object) return camera.CanRender(*entry.Object);
    return camera.CullingMask().Contains(entry.Source->Layer());
}

int CountAncestors(const Transform& transform) {
    int count = 0;
    for (const Transform* parent = transform.Parent(); parent; parent = parent->Parent()) ++count;
    return count;
}

// Returns whether `a` comes before `b` in the hierarchy. A parent comes before its children.
bool IsEarlierInHierarchy(const Transform* a, const Transform* b) {
    // Replace the deeper object by the ancestor that has the depth of the other object.
    const int depthA = CountAncestors(*a), depthB = CountAncestors(*b);
    for (int depth = depthA; depth > depthB; --depth) a = a->Parent();
    for (int depth = depthB; depth > depthA; --depth) b = b->Parent();
    if (a == b) return depthA < depthB;  // one object is an ancestor of the other; parents come before their children

    // Go up until both are children of the same parent.
    while (a->Parent() != b->Parent()) {
        a = a->Parent();
        b = b->Parent();
    }
    return a->SiblingIndex() < b->SiblingIndex();
}

// This sort is stable, and fast if the keys are almost sorted.
template <class IsBefore> void InsertionSort(std::span<std::uint64_t> keys, IsBefore isBefore) {
    for (std::size_t i = 1; i < keys.size(); ++i)
        for (std::size_t j = i; j > 0 && isBefore(keys[j], keys[j - 1]); --j) std::swap(keys[j], keys[j - 1]);
}

// Returns the index after the last key that has the same sorting order and depth as keys[first]. The keys must be sorted.
std::size_t FindEndOfEqualKeys(std::span<const std::uint64_t> keys, std::size_t first) {
    const std::uint64_t orderAndDepth = keys[first] & ~DrawList::IndexMask;
    std::size_t end = first + 1;
    while (end < keys.size() && (keys[end] & ~DrawList::IndexMask) == orderAndDepth) ++end;
    return end;
}

// Returns false if the hierarchy does not define an order for the sources.
bool IsEarlierInHierarchy(const RegisteredSource& a, const RegisteredSource& b) {
    if (!a.Object || !b.Object || a.Object == b.Object) return false;
    return IsEarlierInHierarchy(&a.Object->GetTransform(), &b.Object->GetTransform());
}

// Sorts blended entries that have the same sorting order and depth by the position of their sources in the hierarchy. If the hierarchy does
// not define an order, the entries keep their current order.
void SortTiesByHierarchy(DrawList& list, const std::vector<RegisteredSource>& sources) {
    const auto sourceOf = [&](std::uint64_t key) -> const RegisteredSource& {
        return sources[static_cast<std::size_t>(list.At(key).SourceIndex)];
    };
    const auto isBefore = [&](std::uint64_t a, std::uint64_t b) { return IsEarlierInHierarchy(sourceOf(a), sourceOf(b)); };

    const std::span<std::uint64_t> keys = list.Blended();
    std::size_t groupStart = 0;
    while (groupStart < keys.size()) {
        const std::size_t groupEnd = FindEndOfEqualKeys(keys, groupStart);
        InsertionSort(keys.subspan(groupStart, groupEnd - groupStart), isBefore);
        groupStart = groupEnd;
    }
}

// Returns null if the source is not registered.
RegisteredSource* FindNewestEntry(std::vector<RegisteredSource>& entries, const DrawSource& source) {
    const auto entry = std::find_if(entries.rbegin(), entries.rend(), [&](const auto& entry) { return entry.Source == &source; });
    return entry != entries.rend() ? &*entry : nullptr;
}

}  // namespace

void CameraDrawing::Add(DrawSource& source) {
    const auto* component = dynamic_cast<const Component*>(&source);
    const SceneObject* object = component ? &component->GetSceneObject() : nullptr;
    const bool isRenderer = dynamic_cast<const Renderer*>(&source) != nullptr;
    State().Sources.push_back({&source, object, /*NeedsPrepare=*/!isRenderer});
}

void CameraDrawing::Remove(DrawSource& source) {
    DrawingState& state = State();
    RegisteredSource* entry = FindNewestEntry(state.Sources, source);
    if (!entry) return;

    // While a camera iterates over the sources, the entry is set to null. Null entries are erased after the iteration.
    const bool isIterating = state.NestingLevel > 0;
    if (isIterating) {
        *entry = {};
        state.HasNullSources = true;
    } else {
        const std::ptrdiff_t index = entry - state.Sources.data();
        state.Sources.erase(state.Sources.begin() + index);
    }
}

// While a SourceIteration exists, sources can be added and removed: new sources are appended, and removed sources become null. Null sources
// are erased after the outermost iteration.
class SourceIteration {
public:
    explicit SourceIteration(DrawingState& state) : _state(state) { ++state.NestingLevel; }
    ~SourceIteration() {
        --_state.NestingLevel;
        const bool isOutermost = _state.NestingLevel == 0;
        if (!isOutermost || !_state.HasNullSources) return;
        std::erase_if(_state.Sources, [](const RegisteredSource& entry) { return !entry.Source; });
        _state.HasNullSources = false;
    }

    void Prepare(const Camera& camera) {
        for (std::size_t i = 0; i < _state.Sources.size(); ++i) {
            const RegisteredSource entry = _state.Sources[i];
            if (!entry.NeedsPrepare || !CanRender(camera, entry)) continue;
            TryOrLog([&] { entry.Source->Prepare(camera); }, entry.Object);
        }
    }
    void AddToDrawList(const Camera& camera, DrawList& list) {
        for (std::size_t i = 0; i < _state.Sources.size(); ++i) {
            const RegisteredSource entry = _state.Sources[i];
            if (!CanRender(camera, entry)) continue;
            list.BeginSource(static_cast<int>(i));
            TryOrLog([&] { entry.Source->AddToDrawList(camera, list); }, entry.Object);
        }
    }

private:
    DrawingState& _state;
};

void CameraDrawing::AddToDrawList(const Camera& camera, DrawList& list) {
    DrawingState& state = State();
    SourceIteration iteration(state);
    iteration.Prepare(camera);
    list.Begin(camera.MakeViewPoint());
    iteration.AddToDrawList(camera, list);
    list.Sort();
    SortTiesByHierarchy(list, state.Sources);
}

// Returns the point around which shadows are drawn: the point of the plane z = 0 at which the camera looks. If the camera does not look at
// this plane, the point is 10 units in front of the camera.
static Vec3 ShadowCenter(const ViewPoint& view) {
    const bool looksAtPlane = view.Forward.z > 0.05f && view.Eye.z < 0;
    const float distance = looksAtPlane ? -view.Eye.z / view.Forward.z : 10;
    return view.Eye + view.Forward * distance;
}

// RenderSettings measure the fog as a distance from a camera at z = -FogViewDistance. Returns the z coordinate at this distance.
static float FogDistanceToWorldZ(float distance) { return distance - FogViewDistance; }

// The viewport is a fraction of the target: {0, 0, 1, 1} is the whole target.
static bool CoversTarget(const Rect& viewport) {
    const bool coversWidth = viewport.x <= 0 && viewport.x + viewport.width >= 1;
    const bool coversHeight = viewport.y <= 0 && viewport.y + viewport.height >= 1;
    return coversWidth && coversHeight;
}

// Combines the settings of the camera, the scene and its light.
static CameraSettings SettingsFor(const Camera& camera, const ViewPoint& view) {
    const RenderSettings& settings = CurrentRenderSettings();
    const LightValues light = LightFor(camera);
    return {
        .Target = camera.Target().Get(),
        .Viewport = camera.PixelViewport(),
        .ClearsColor = camera.ClearingMode() != Camera::Clearing::Depth,
        .CoversTarget = CoversTarget(camera.Viewport()),
        .Background = camera.Background(),
        .Sky = camera.ClearingMode() == Camera::Clearing::Sky ? settings.Sky.Get() : nullptr,
        .LightDirection = light.DirectionToLight,
        .LightColor = light.Color,
        .Ambient = settings.AmbientLight,
        .FogColor = settings.FogColor,
        .FocusFog = settings.FocusFog,
        .FogStart = FogDistanceToWorldZ(settings.FogStart),
        .FogEnd = FogDistanceToWorldZ(settings.FogEnd),
        .ShadowStrength = settings.Shadows == ShadowQuality::Disable ? 0 : light.ShadowStrength,
        .ShadowCenter = ShadowCenter(view),
        .Time = Shader::Time(),
    };
}

// Sources can call Camera::Render() while another camera collects its DrawList. Such nested calls need their own lists.
static DrawList& ListForNestingLevel(std::size_t nestingLevel) {
    std::vector<std::unique_ptr<DrawList>>& lists = State().Lists;
    if (nestingLevel >= lists.size()) lists.push_back(std::make_unique<DrawList>());
    return *lists[nestingLevel];
}

void CameraDrawing::Draw(const Camera& camera, const Texture* coveringImage) {
    DrawingState& state = State();
    DrawList& list = ListForNestingLevel(state.NestingLevel);
    AddToDrawList(camera, list);
    if (coveringImage) list.RemoveBlendedBelow(*coveringImage);

    const DrawCounts counts = DeviceDrawing::Draw(SettingsFor(camera, list.View()), list);
    state.Counts.DrawCalls += counts.DrawCalls;
    state.Counts.Triangles += counts.Triangles;
}

void CameraDrawing::SkipBelow(const Camera& camera, const Texture& image) {
    State().CoveringCamera = &camera;
    State().CoveringImage = &image;
    State().CoveringFrame = Time::FrameNumber();
}

// Returns the image with which the camera covers the whole screen in this frame, or null if there is no such image.
static const Texture* FindCoveringImage(const Camera& camera) {
    const DrawingState& state = State();
    const bool hasImage = state.CoveringCamera == &camera && state.CoveringFrame == Time::FrameNumber();
    return hasImage ? state.CoveringImage : nullptr;
}

// Returns whether the camera hides everything that earlier cameras have drawn on the screen.
static bool HidesCamerasBelow(const Camera& camera) {
    const bool clearsWholeScreen = camera.ClearingMode() != Camera::Clearing::Depth && camera.Viewport() == Rect{0, 0, 1, 1};
    return clearsWholeScreen || FindCoveringImage(camera);
}

// Returns the index of the last camera that hides everything below it on the screen, or 0 if there is no such camera. Earlier cameras need
// not be drawn, unless they draw to a texture.
static std::size_t FindFirstVisible(const std::vector<Ref<Camera>>& cameras) {
    std::size_t firstVisible = 0;
    for (std::size_t i = 0; i < cameras.size(); ++i) {
        const Camera& camera = *cameras[i];
        const bool isOnScreen = camera.IsActiveAndEnabled() && !camera.Target();
        if (isOnScreen && HidesCamerasBelow(camera)) firstVisible = i;
    }
    return firstVisible;
}

void CameraDrawing::DrawAll() {
    // Copy the list, because Camera::All() may change while a camera draws. The copy is static to reuse its memory in the next frame.
    static constinit Resettable<std::vector<Ref<Camera>>> cameras;
    cameras->assign(Camera::All().begin(), Camera::All().end());

    const std::size_t firstVisible = FindFirstVisible(*cameras);
    for (std::size_t i = 0; i < cameras->size(); ++i) {
        const Ref<Camera>& camera = (*cameras)[i];
        if (!camera || !camera->IsActiveAndEnabled()) continue;
        const bool isHidden = i < firstVisible && !camera->Target();
        if (!isHidden) Draw(*camera, FindCoveringImage(*camera));
    }

    // Keep the numbers for LastFrameCounts(), and begin to count for the next frame.
    DrawingState& state = State();
    state.LastFrameCounts = state.Counts;
    state.Counts = {};
}

void Graphics::Add(DrawSource& source) { CameraDrawing::Add(source); }
void Graphics::Remove(DrawSource& source) { CameraDrawing::Remove(source); }
void Graphics::SkipBelow(const Camera& camera, const Texture& image) { CameraDrawing::SkipBelow(camera, image); }
Graphics::Counts Graphics::LastFrameCounts() {
    const DrawCounts& counts = State().LastFrameCounts;
    return {counts.DrawCalls, counts.Triangles};
}

}  // namespace Engine
