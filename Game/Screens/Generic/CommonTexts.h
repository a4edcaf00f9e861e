#pragma once

// The numbered texts that several screens ask for. One that a single screen needs stands at the head of its file.

constexpr unsigned int c_textReplaceSaveTitle = 84;
constexpr unsigned int c_textReplaceSaveBody = 85;
constexpr unsigned int c_textYes = 249;
constexpr unsigned int c_textNo = 250;
constexpr unsigned int c_textOk = 251;
