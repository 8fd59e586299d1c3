/*
 * Makes a few children serve a long list in a scroll view. SortByName lines them up and reports
 * each one's place; from then on every late frame moves those that are more than half the row's
 * length away from the view's middle by whole lengths of the row, and reports their new places.
 * Items are held by Ref, and each is checked before use, since a listener may end them.
 */
#include "engine/widgets/WrapContent.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/ScrollView.h"

namespace Engine
{

bool WrapContent::IsHorizontal() const
{
    const auto* view = GetNode().GetInParents<ScrollView>();
    return view != nullptr && view->movement == ScrollView::Movement::Horizontal;
}

void WrapContent::SortByName()
{
    items.clear();
    std::vector<Node*> children = GetNode().GetChildren();
    std::stable_sort(children.begin(), children.end(),
                     [](const Node* a, const Node* b) { return Grid::IsNameBefore(*a, *b); });
    // All are placed before the first one is reported, so a listener finds the whole row in line.
    // A vertical list runs downwards, towards negative y.
    for (Node* child : children)
    {
        const float place = static_cast<float>(items.size()) * static_cast<float>(itemSize);
        child->SetLocalPosition(IsHorizontal() ? Vector3(place, 0, 0) : Vector3(0, -place, 0));
        items.emplace_back(child);
    }
    for (size_t i = 0; i < items.size(); ++i)
    {
        Initialize(i);
    }
}

void WrapContent::Initialize(size_t number)
{
    Node* item = items[number].Get();
    if (item == nullptr)
    {
        return; // whoever filled an earlier one may have ended it
    }
    const Vector3 place = item->GetLocalPosition();
    const float along = IsHorizontal() ? place.x : -place.y;
    onInitializeItem.CallEach("list item", *item, static_cast<int>(number),
                              static_cast<int>(std::lround(along / static_cast<float>(itemSize))));
}

void WrapContent::Wrap()
{
    const auto* view = GetNode().GetInParents<ScrollView>();
    if (view == nullptr || itemSize <= 0)
    {
        return;
    }
    const bool isHorizontal = IsHorizontal();
    const Rect sides = view->GetPanel().GetSides();
    const Vector3 middle = GetNode().ToLocal(
        view->GetNode().ToWorld({sides.x + sides.width / 2, sides.y + sides.height / 2, 0}));
    const float length = static_cast<float>(itemSize) * static_cast<float>(items.size());
    for (size_t i = 0; i < items.size(); ++i)
    {
        if (!items[i])
        {
            continue;
        }
        Vector3 place = items[i]->GetLocalPosition();
        // A reference into place: writing the goal to it changes the position that is set below.
        float& along = isHorizontal ? place.x : place.y;
        // Five items of 100 make a length of 500. With the middle at y -300, the item at 0 gets
        // -0.6, rounded to -1: it goes to -500 and becomes index 5.
        const float turns = std::round(((isHorizontal ? middle.x : middle.y) - along) / length);
        const float goal = along + turns * length;
        const auto index = static_cast<int>(std::lround((isHorizontal ? goal : -goal) / itemSize));
        // An item whose new index lies beyond the ends stays where it is. With ends 0 and 9,
        // nothing moves to 10.
        if (turns != 0 && (minIndex == maxIndex || (index >= minIndex && index <= maxIndex)))
        {
            along = goal;
            items[i]->SetLocalPosition(place);
            Initialize(i);
        }
    }
}

void WrapContent::OnStarted()
{
    SortByName();
}

void WrapContent::OnLateFrame()
{
    Wrap();
}

} // namespace Engine

DESCRIBE(Engine::WrapContent, Engine::Component)
{
    Field("itemSize", &Self::itemSize);
    Field("minIndex", &Self::minIndex);
    Field("maxIndex", &Self::maxIndex);
    Event("onInitializeItem", &Self::onInitializeItem);
    Method("SortByName", &Self::SortByName);
}
