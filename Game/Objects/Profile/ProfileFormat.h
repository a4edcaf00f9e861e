#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

class CPlayerProfileV1;
class CTowerFactory;

// The profile as one JSON object. The factory names the tower types.

OrderedJson WriteProfile(CPlayerProfileV1& profile, const CTowerFactory& towers);

// Into a profile that was reset and has its starting towers. False for another version of the format; throws
// JSON_PropertyException for a damaged document, with the profile half read.
bool ReadProfile(const JsonObject& document, CPlayerProfileV1& profile, const CTowerFactory& towers);
