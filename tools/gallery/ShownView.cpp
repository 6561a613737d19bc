#include "tools/gallery/ShownView.h"

#include "framework/view/ViewBehaviour.h"

using namespace Engine;

void ShownView::Describe(TypeBuilder<ShownView>& type) { type.Base<Component>(); }
void ShownView::OnStart() { Get<Orvik::View::ABaseViewBehaviour>()->OnShowView(nullptr); }
