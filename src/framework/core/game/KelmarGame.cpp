#include "framework/core/game/KelmarGame.h"

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/Version.h"
#include "framework/data/ObjectPools.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;
using namespace Orvik;

namespace Kelmar {

void KelmarGame::Describe(TypeBuilder<KelmarGame>& type) { type.Base<AGame>(); }
KelmarGame::KelmarGame()
    : _objectPools(std::make_shared<Utils::ObjectPools>()), _eventAggregator(std::make_shared<Core::Events::EventAggregator>()) {}
KelmarGame::~KelmarGame() = default;

KelmarGame* KelmarGame::Instance() {
    AGame* root = AGame::Instance();
    KelmarGame* game = Cast<KelmarGame>(root);
    if (root && !game) throw InvalidCastError("the root object '" + root->Name() + "' is not a KelmarGame");
    return game;
}

static KelmarGame& RequiredInstance() { return *Ref(KelmarGame::Instance()); }  // a null Ref throws NullReferenceError
Core::Events::EventAggregator& KelmarGame::EventAggregator() { return *RequiredInstance()._eventAggregator; }
Utils::ObjectPools& KelmarGame::ObjectPools() { return *RequiredInstance()._objectPools; }

View::Screen::ScreenManager* KelmarGame::ScreenMgr() {
    const KelmarGame* game = Instance();
    return game ? game->_screenManager.Get() : nullptr;
}
View::Window::WindowManager* KelmarGame::WindowMgr() {
    const KelmarGame* game = Instance();
    return game ? game->_windowManager.Get() : nullptr;
}

bool KelmarGame::IsFirstOpenInCurrentVersion() const {
    if (_isFirstOpen) return *_isFirstOpen;
    const ::Data::AppDataSO& appData = Kelmar::Data::SaveData::AppData();
    return appData.AppOpenCount() == 0 || (GameVersion() && !appData.HasPlayedVersion(GameVersion()->Version()));
}

void KelmarGame::RecordAppOpen() {
    _isFirstOpen = IsFirstOpenInCurrentVersion();
    ::Data::AppDataSO& appData = Kelmar::Data::SaveData::AppData();
    appData.SetAppOpenCount(appData.AppOpenCount() + 1);
    if (GameVersion()) appData.TryRegisterPlayedVersion(GameVersion()->Version());
}

void KelmarGame::OnWake() {
    AGame::OnWake();
    if (!IsMainInstance()) return;  // AGame::OnWake() destroys a second root object

    RegisterGameService<Core::Events::EventAggregator>(_eventAggregator);
    RegisterGameService<Utils::ObjectPools>(_objectPools);

    // These managers may register themselves later. Store each manager as soon as it is registered.
    WhenGameService<View::Screen::ScreenManager>().Then({this, &KelmarGame::SetScreenManager});
    WhenGameService<View::Window::WindowManager>().Then({this, &KelmarGame::SetWindowManager});

    // Create the managers that the levels need.
    if (const Ref<SceneObject> managers = Content::Load<SceneObject>("LevelServiceManagers"))
        Instantiate(managers, &GetTransform());
    else
        Log::Error("The template 'LevelServiceManagers' is missing; levels have no managers", this);
}
void KelmarGame::OnDestroy() {
    if (IsMainInstance()) _objectPools->DestroyAllPools();
    AGame::OnDestroy();
}

}  // namespace Kelmar
