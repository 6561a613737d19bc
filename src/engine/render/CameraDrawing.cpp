#include "engine/render/CameraDrawing.h"

#include <algorithm>

#include "engine/core/Guarded.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Time.h"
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

struct KnownSource {
    DrawSource* Source;         // none: removed while the list was walked
    const SceneObject* Object;  // of a component; none: seen by every camera whose mask holds the layer
    bool Prepares;              // renderers do not
};
struct Sources {
    std::vector<KnownSource> Known;
    std::vector<std::unique_ptr<DrawList>> Lists;  // one for each camera that draws inside another's drawing
    std::size_t Walks = 0;
    bool HasGaps = false;
    DrawCounts Counts, LastCounts;
    const Camera* Covered = nullptr;  // whose view was filled in the frame CoveredIn
    long CoveredIn = -1;
};
Sources& AllSources() {
    static constinit ProcessState<Sources> sources;
    return *sources;
}

bool IsSeen(const Camera& camera, const KnownSource& known) {
    if (!known.Source) return false;
    return known.Object ? camera.Sees(*known.Object) : camera.CullingMask().Contains(known.Source->Layer());
}

// Whether a comes before b in the hierarchy, where a parent comes before its children.
bool IsEarlier(const Transform* a, const Transform* b) {
    const auto depth = [](const Transform* t) {
        int above = 0;
        while ((t = t->Parent())) ++above;
        return above;
    };
    int depthA = depth(a), depthB = depth(b);
    const bool isAHigher = depthA < depthB;
    for (; depthA > depthB; --depthA) a = a->Parent();
    for (; depthB > depthA; --depthB) b = b->Parent();
    if (a == b) return isAHigher;
    while (a->Parent() != b->Parent()) a = a->Parent(), b = b->Parent();
    return a->SiblingIndex() < b->SiblingIndex();
}

// Keys that differ only in their index cover each other in the order of the hierarchy. Such neighbours are rare.
void SortTies(const Sources& sources, DrawList& list) {
    const std::span<std::uint64_t> keys = list.Blended();
    const auto placeOf = [&](std::uint64_t key) -> const Transform* {
        const SceneObject* object = sources.Known[static_cast<std::size_t>(list.At(key).Source)].Object;
        return object ? &object->GetTransform() : nullptr;
    };
    const auto isBefore = [&](std::uint64_t a, std::uint64_t b) {
        const Transform *placeA = placeOf(a), *placeB = placeOf(b);
        return placeA != placeB && placeA && placeB && IsEarlier(placeA, placeB);
    };
    for (std::size_t first = 0; first < keys.size();) {
        std::size_t end = first + 1;
        while (end < keys.size() && ((keys[first] ^ keys[end]) & ~DrawList::IndexMask) == 0) ++end;
        for (std::size_t i = first + 1; i < end; ++i)  // the first ones are in place already, nearly always
            for (std::size_t j = i; j > first && isBefore(keys[j], keys[j - 1]); --j) std::swap(keys[j], keys[j - 1]);
        first = end;
    }
}

}  // namespace

void CameraDrawing::Add(DrawSource& source) {
    const auto* component = dynamic_cast<const Component*>(&source);
    const bool prepares = !dynamic_cast<const Renderer*>(&source);
    AllSources().Known.push_back({&source, component ? &component->GetSceneObject() : nullptr, prepares});
}

void CameraDrawing::Remove(DrawSource& source) {
    Sources& sources = AllSources();
    const auto known =
        std::find_if(sources.Known.rbegin(), sources.Known.rend(), [&](const KnownSource& k) { return k.Source == &source; });
    if (known == sources.Known.rend()) return;
    if (sources.Walks > 0) {
        *known = {};
        sources.HasGaps = true;
    } else {
        sources.Known.erase(std::next(known).base());
    }
}

// While sources are asked, others may come and go: new ones stand at the end, gone ones leave a gap.
class Walk {
public:
    explicit Walk(Sources& sources) : _sources(sources) { ++sources.Walks; }
    ~Walk() {
        if (--_sources.Walks > 0 || !_sources.HasGaps) return;
        std::erase_if(_sources.Known, [](const KnownSource& known) { return !known.Source; });
        _sources.HasGaps = false;
    }
    // One that fails is missing in this picture; the others are not.
    template <class Ask> void Each(const Camera& camera, bool isPreparing, const Ask& ask) {
        for (std::size_t i = 0; i < _sources.Known.size(); ++i) {
            const KnownSource known = _sources.Known[i];
            if ((isPreparing && !known.Prepares) || !IsSeen(camera, known)) continue;
            Guarded([&] { ask(known, static_cast<int>(i)); }, known.Object);
        }
    }

private:
    Sources& _sources;
};

void CameraDrawing::Collect(const Camera& camera, DrawList& into) {
    Sources& sources = AllSources();
    Walk walk(sources);
    walk.Each(camera, true, [&](const KnownSource& known, int) { known.Source->Prepare(camera); });
    into.Begin(camera.LookFrom());
    walk.Each(camera, false, [&](const KnownSource& known, int number) {
        into.BeginSource(number);
        known.Source->Collect(camera, into);
    });
    into.Sort();
    SortTies(sources, into);
}

// Where the camera looks at the plane in which the game takes place.
static Vec3 MiddleOf(const ViewPoint& view) {
    const float way = view.Forward.z > 0.05f && view.Eye.z < 0 ? -view.Eye.z / view.Forward.z : 10;
    return view.Eye + view.Forward * way;
}

void CameraDrawing::Draw(const Camera& camera) {
    Sources& sources = AllSources();
    if (sources.Lists.size() <= sources.Walks) sources.Lists.push_back(std::make_unique<DrawList>());
    DrawList& list = *sources.Lists[sources.Walks];
    Collect(camera, list);

    const RenderSettings& settings = CurrentRenderSettings();
    const LightValues light = LightFor(camera);
    const Rect view = camera.View();
    const CameraPicture picture{
        .Target = camera.Target().Get(),
        .Pixels = camera.PixelView(),
        .ClearsColor = camera.Clears() != Camera::Clearing::Depth,
        .CoversTarget = view.x <= 0 && view.y <= 0 && view.x + view.width >= 1 && view.y + view.height >= 1,
        .Background = camera.Background(),
        .Sky = camera.Clears() == Camera::Clearing::Sky ? settings.Sky.Get() : nullptr,
        .LightDirection = light.Towards,
        .LightColor = light.Color,
        .Ambient = settings.AmbientLight,
        .FogColor = settings.FogColor,
        .FogStart = settings.FogStart - FogView,
        .FogEnd = settings.FogEnd - FogView,
        .ShadowStrength = settings.Shadows == ShadowQuality::Disable ? 0 : light.ShadowStrength,
        .ShadowMiddle = MiddleOf(list.View()),
        .Time = Shader::Time(),
    };
    const DrawCounts counts = DeviceDrawing::Draw(picture, list);
    sources.Counts.Draws += counts.Draws;
    sources.Counts.Triangles += counts.Triangles;
}

void CameraDrawing::Cover(const Camera& camera) {
    AllSources().Covered = &camera;
    AllSources().CoveredIn = Time::FrameNumber();
}

// On the screen nobody sees what lies below a whole new picture, or below something that fills the view.
static bool HidesAllBelow(const Camera& camera) {
    const Sources& sources = AllSources();
    if (sources.Covered == &camera && sources.CoveredIn == Time::FrameNumber()) return true;
    return camera.Clears() != Camera::Clearing::Depth && camera.View() == Rect{0, 0, 1, 1};
}

void CameraDrawing::DrawAll() {
    static constinit ProcessState<std::vector<Ref<Camera>>> drawn;  // a copy: drawing one may change the list
    drawn->assign(Camera::All().begin(), Camera::All().end());
    const auto isOnScreen = [](const Ref<Camera>& camera) { return camera->IsActiveAndEnabled() && !camera->Target(); };
    const auto lowest =
        std::find_if(drawn->rbegin(), drawn->rend(), [&](const auto& camera) { return isOnScreen(camera) && HidesAllBelow(*camera); });
    const Camera* first = lowest == drawn->rend() ? nullptr : lowest->Get();
    bool isSeen = !first;
    for (const Ref<Camera>& camera : *drawn) {
        if (!camera || !camera->IsActiveAndEnabled()) continue;
        isSeen |= camera.Get() == first;
        if (isSeen || camera->Target()) Draw(*camera);
    }
    Sources& sources = AllSources();
    sources.LastCounts = std::exchange(sources.Counts, {});
}

void Graphics::Add(DrawSource& source) { CameraDrawing::Add(source); }
void Graphics::Remove(DrawSource& source) { CameraDrawing::Remove(source); }
void Graphics::Cover(const Camera& camera) { CameraDrawing::Cover(camera); }
Graphics::Counts Graphics::LastFrame() { return {AllSources().LastCounts.Draws, AllSources().LastCounts.Triangles}; }

}  // namespace Engine
