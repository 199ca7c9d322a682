/*
 * Defines the tab base class's constructor and destructor where IProgressService is a complete
 * type.
 */
#include "hub/screens/tab_item_view.h"

#include "progress/progress_service.h"

namespace Tavren::Ui {

TabItemView::TabItemView() = default;
TabItemView::~TabItemView() = default;

void TabItemView::OnInjectComplete() {}

void TabItemView::SetActive(Models::TabType) {}

}
