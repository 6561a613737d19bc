#include "tools/gallery/Reader.h"

#include "engine/content/Content.h"
#include "framework/view/window/WindowManager.h"
#include "game/meta/comics/ComicDefinition.h"
#include "game/meta/comics/ComicsManager.h"

using namespace Engine;
using namespace Orvik::View::Window;

void Reader::Describe(TypeBuilder<Reader>& type) { type.Base<Component>().Field<&Reader::_Comics>("_Comics"); }
void Reader::OnStart() { StartRoutine(Read()); }
Routine Reader::Read() {
    auto& windows = *Get<WindowManager>();
    co_await _Comics->LoadingRoutine();
    for (const auto& page : _Comics->AllComicPages()) page->LinkedSaveData()->Unlock();
    co_await windows.LoadingRoutine();
    windows.OpenWindowOnRoot(Content::Load<WindowDefinition>("Windows/Comics"));
}
