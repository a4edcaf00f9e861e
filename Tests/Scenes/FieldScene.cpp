#include "Game/Screens/Generic/FieldScreen.h"
#include "Tests/Scenes/Scene.h"

namespace
{

const CSceneEntry s_field("Field", "The bordered field that fills the viewport",
                          [] { return std::make_unique<CFieldScreen>(); });

} // namespace
