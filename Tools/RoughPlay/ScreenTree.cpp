/*
 * Walks the tree of screens from a given root, depth first, and tells from the states of the
 * screens which are running and whether one is loading. The root's own state is not looked at.
 */
#include "Tools/RoughPlay/ScreenTree.h"

#include "Framework/BaseApplication/BaseScreen.h"

#include <algorithm>
#include <typeinfo>

#include <boost/core/demangle.hpp>

std::string GetClassName(const CBaseScreen& screen)
{
    return boost::core::demangle(typeid(screen).name());
}

std::vector<std::string> ListRunningScreens(const CBaseScreen& root)
{
    std::vector<std::string> names;
    for (const auto& child : root.GetChildren())
    {
        if (child->GetState() == CBaseScreen::STATE_RUNNING)
            names.push_back(GetClassName(*child));
        // Children are visited even when their parent is not running, so a running screen below it
        // is still found.
        std::ranges::move(ListRunningScreens(*child), std::back_inserter(names));
    }
    return names;
}

bool IsAnyScreenLoading(const CBaseScreen& root)
{
    return std::ranges::any_of(root.GetChildren(),
                               [](const auto& child) {
                                   return child->GetState() == CBaseScreen::STATE_LOADING || IsAnyScreenLoading(*child);
                               });
}
