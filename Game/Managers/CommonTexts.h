/*
 * Gives names to text numbers, so that files asking for the same text cannot drift apart. A number
 * must agree with the game's texts: a wrong one still compiles and merely asks for another text.
 * Being constexpr, each constant is private to the source file that includes it and needs no
 * definition elsewhere. The numbers rise from top to bottom, which makes a double entry easy to
 * spot.
 */
#pragma once

// The numbered texts that several files ask for. One that a single file needs stands at its head.

constexpr unsigned int c_textReplaceSaveTitle = 84;
constexpr unsigned int c_textReplaceSaveBody = 85;
constexpr unsigned int c_textUnlock = 177;
constexpr unsigned int c_textOverlayOffTitle = 183;
constexpr unsigned int c_textOverlayOff = 184;
constexpr unsigned int c_textAcknowledge = 203; // "OK", as on notices
constexpr unsigned int c_textBought = 221;
constexpr unsigned int c_textUnlocksAtRank = 225;
constexpr unsigned int c_textYes = 249;
constexpr unsigned int c_textNo = 250;
constexpr unsigned int c_textOk = 251;
constexpr unsigned int c_textToggleOff = 270;
constexpr unsigned int c_textToggleOn = 271;
constexpr unsigned int c_textTrekTitle = 279;
constexpr unsigned int c_textTrekOverTitle = 304;
constexpr unsigned int c_textTrekOverBody = 306;
constexpr unsigned int c_textNoTrekTitle = 307;
constexpr unsigned int c_textNoTrekBody = 308;
constexpr unsigned int c_textSignAndSum = 327; // "%s%s"
constexpr unsigned int c_textOneToken = 360;
constexpr unsigned int c_textTokens = 361;
constexpr unsigned int c_textRankNumber = 404;
constexpr unsigned int c_textJoinMatch = 416;
constexpr unsigned int c_textPrivateMatch = 422;
constexpr unsigned int c_textJoin = 427;
constexpr unsigned int c_textNoGamesFound = 428;
constexpr unsigned int c_textServiceUnavailable = 432;
constexpr unsigned int c_textSomethingWentWrong = 456;
constexpr unsigned int c_textRewardCaption = 475;
// Group n, counted from 0, has this number plus n: group 2 is 1108. The titles begin at 1111, so
// only five names fit.
constexpr unsigned int c_textFirstGroupName = 1106;  // of the track groups; the others follow
constexpr unsigned int c_textFirstGroupTitle = 1111; // likewise
constexpr unsigned int c_textCollectAward = 2857;
constexpr unsigned int c_textFlood = 2881;
constexpr unsigned int c_textPurchaseFailed = 3024;
constexpr unsigned int c_textStoreOffline = 3026;
constexpr unsigned int c_textXP = 3041;
