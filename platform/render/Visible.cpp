#include "platform/render/Visible.h"

Visible::Visible() : index(all.size()) { all.push_back(this); }

Visible::~Visible() {
    all[index] = all.back();
    all[index]->index = index;
    all.pop_back();
}

void Visible::CollectAll(DrawList& list) {
    list.Clear();
    for (Visible* visible : all)
        if (visible->IsRunning()) visible->Guard("AddTo", [&] { visible->AddTo(list); });
}
