#pragma once

#include "platform/scene/Object.h"

namespace framework {

/// One of the children that carry a T is chosen, or none: the base of tabs, their pages, and panels that exclude each
/// other.
template <class T>
class ChosenChild : public Component {
public:
    int Index() const { return index; }
    void SetIndex(int newIndex) {
        if (index == newIndex) return;
        index = newIndex;
        IndexChanged();
    }

    std::vector<T*> Choices() const { // in the order of the children
        std::vector<T*> choices;
        for (const Object* child : object.Children())
            if (T* choice = child->Get<T>()) choices.push_back(choice);
        return choices;
    }

protected:
    virtual void IndexChanged() = 0;

    int index = -1;
};

} // namespace framework
