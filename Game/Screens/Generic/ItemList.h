#pragma once

#include <functional>
#include <string>

class CBaseFileIO;
struct JSON_PropertyReader;

// Screens keep their lists in files of the form {"Items": [{...}, ...]}. This hands each item to `read`, in order. An
// item that is no object, or for which `read` throws, is logged and ends the list. Some call the list by another key.
void ReadItemList(CBaseFileIO* fileIO, const std::string& file,
                  const std::function<void(const JSON_PropertyReader&)>& read, const char* key = "Items");
