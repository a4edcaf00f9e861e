/*
 * Checks that ad managers and their listeners can be destroyed in any order, and that settings are
 * read afresh each time.
 */
#include "Framework/AdServer/AdManager.h"

#include "Framework/AdServer/AdListener.h"
#include "Framework/Utilities/Json/Json.h"

#include <gtest/gtest.h>

#include <optional>

TEST(AdManager, ListenersAndManagersGoInAnyOrder)
{
    std::optional<C_AdManager> first(std::in_place, nullptr, nullptr);
    std::optional<C_AdManager> second(std::in_place, nullptr, nullptr);
    std::optional<IAdListener> moved(std::in_place);
    std::optional<IAdListener> left(std::in_place);
    first->AddListener(&*moved);
    first->AddListener(&*left);
    second->AddListener(&*moved);
    // This listener goes while both managers know it, the other one only after its manager.
    // Nothing is compared: the test passes if no step touches a destroyed object.
    moved.reset();
    first.reset();
    left.reset();
    second.reset();
}

TEST(AdManager, ReadsItsSettings)
{
    C_AdManager manager(nullptr, nullptr);
    manager.Configure({{"fetchOnLoad", true}}, false, 0, "1.0");
    EXPECT_TRUE(manager.FetchesOnLoad());
    // An empty object must bring back false, not keep the earlier true.
    manager.Configure({}, false, 0, "1.0");
    EXPECT_FALSE(manager.FetchesOnLoad());
}
