#include "Framework/Graphics/Objects/StageLoader.h"

// Lets the program link until StageLoader.cpp is there, which replaces this file.
bool CStageLoader::Load(CTextureManager*, CBaseFileIO*, const std::string&, const std::string&, SCompoundSprite&, bool)
{
    return false;
}
