#include "Platform/dialogs.h"

#include "Platform/sdl_window.h"

#include <SDL2/SDL.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dirent.h>
#include <future>
#include <memory>
#include <mutex>
#include <pthread.h>
#include <strings.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace
{

bool IsAnybodyLooking()
{
    if (!StartVideo())
        return false;
    const char* driver = SDL_GetCurrentVideoDriver();
    return std::strcmp(driver, "offscreen") != 0 && std::strcmp(driver, "dummy") != 0;
}

// Under X11 the library shows a box from a forked copy of the game. That copy must not keep the player's lock or a
// socket open, nor outlive the game. Only the pipe for its answer stays. What ends the game must not end the box first,
// which would then be shown again.
thread_local bool t_showsBox = false;

void LetGoOfTheGame()
{
    if (!t_showsBox)
        return;
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    for (const int signal : {SIGHUP, SIGINT, SIGTERM})
        std::signal(signal, SIG_IGN);
    DIR* const files = opendir("/proc/self/fd");
    if (!files)
        return;
    while (const dirent* const entry = readdir(files))
    {
        const int file = std::atoi(entry->d_name);
        struct stat status;
        if (file > STDERR_FILENO && file != dirfd(files) && fstat(file, &status) == 0 && !S_ISFIFO(status.st_mode))
            close(file);
    }
    closedir(files);
}

int ShowBox(SDL_MessageBoxData box)
{
    [[maybe_unused]] static const int s_registered = pthread_atfork(nullptr, nullptr, LetGoOfTheGame);
    if (IsOnTopOfSdl3() && std::strcmp(SDL_GetCurrentVideoDriver(), "x11") == 0)
        box.window = nullptr; // with a parent, the box reads from the game's own connection in this thread
    int chosen = -1;
    t_showsBox = true;
    bool shown = SDL_ShowMessageBox(&box, &chosen) == 0;
    if (!shown && std::exchange(box.window, nullptr))
    {
        // Without zenity a window of Wayland has no box of its own, but X11 shows one that belongs to no window.
        shown = SDL_ShowMessageBox(&box, &chosen) == 0;
    }
    t_showsBox = false;
    return shown ? chosen : -1;
}

// Answers on their way from the boxes' threads. A box still open when the program ends holds its share.
struct ChoiceAnswers
{
    std::mutex mutex;
    std::vector<std::pair<std::function<void(int)>, int>> given;
};

const std::shared_ptr<ChoiceAnswers>& GetChoiceAnswers()
{
    static const auto s_answers = std::make_shared<ChoiceAnswers>();
    return s_answers;
}

int ShowChoice(SDL_Window* window, const std::string& text, const std::string& caption,
               const std::vector<std::string>& options)
{
    // With a choice, a key that was meant for the game must not make it.
    const Uint32 keys =
        options.size() == 1 ? SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT | SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT : 0;
    std::vector<SDL_MessageBoxButtonData> buttons;
    for (const std::string& option : options)
        buttons.push_back({keys, static_cast<int>(buttons.size()), option.c_str()});
    SDL_MessageBoxData box = {};
    box.flags = SDL_MESSAGEBOX_INFORMATION | SDL_MESSAGEBOX_BUTTONS_LEFT_TO_RIGHT;
    box.window = window; // else the next click on the game covers the box
    box.title = caption.c_str();
    box.message = text.c_str();
    box.numbuttons = static_cast<int>(buttons.size());
    box.buttons = buttons.data();
    return ShowBox(box);
}

std::atomic<bool> s_askClipboard = true;

int OnClipboardEvent(void*, SDL_Event* event)
{
    if (event->type == SDL_CLIPBOARDUPDATE ||
        (event->type == SDL_WINDOWEVENT && event->window.event == SDL_WINDOWEVENT_FOCUS_GAINED))
        s_askClipboard = true;
    return 0;
}

} // namespace

void ShowMessageBox(const std::string& text, const std::string& caption)
{
    std::fprintf(stderr, "%s\n", text.c_str());
    if (!IsAnybodyLooking())
        return;
    // Only the player can close the box, but the game may also be asked to end: so the box has a thread of its own, and
    // this one listens.
    std::packaged_task<int()> show([window = GetSdlWindow(), text, caption]
                                   { return ShowChoice(window, text, caption, {"OK"}); });
    const std::future<int> closed = show.get_future();
    std::thread(std::move(show)).detach();
    while (closed.wait_for(std::chrono::milliseconds(100)) != std::future_status::ready && !SDL_QuitRequested())
    {
    }
}

void AskChoice(const std::string& text, const std::string& caption, const std::vector<std::string>& options,
               std::function<void(int)> answer)
{
    const std::shared_ptr<ChoiceAnswers> answers = GetChoiceAnswers();
    if (!IsAnybodyLooking())
    {
        std::fprintf(stderr, "%s\n", text.c_str());
        const std::lock_guard lock(answers->mutex);
        answers->given.emplace_back(std::move(answer), -1);
        return;
    }
    // Nothing can close the box but the player, so nobody waits for this thread; it touches only what it shares, and
    // the window while the box opens.
    std::thread(
        [window = GetSdlWindow(), text, caption, options, answer = std::move(answer), answers]() mutable
        {
            const int chosen = ShowChoice(window, text, caption, options);
            const std::lock_guard lock(answers->mutex);
            answers->given.emplace_back(std::move(answer), chosen);
        })
        .detach();
}

void DeliverChoices()
{
    std::vector<std::pair<std::function<void(int)>, int>> given;
    {
        ChoiceAnswers& answers = *GetChoiceAnswers();
        const std::lock_guard lock(answers.mutex);
        given.swap(answers.given);
    }
    for (const auto& [answer, chosen] : given)
        answer(chosen);
}

void SetClipboardText(const std::string& text)
{
    if (!text.empty() && StartVideo())
    {
        SDL_SetClipboardText(text.c_str());
        s_askClipboard = true;
    }
}

std::string GetClipboardText()
{
    if (!StartVideo())
        return {};
    char* text = SDL_GetClipboardText();
    const std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

bool HasClipboardText()
{
    static bool s_hasText = false;
    static bool s_watching = false;
    if (!StartVideo())
        return false;
    if (!std::exchange(s_watching, true))
        SDL_AddEventWatch(OnClipboardEvent, nullptr);
    // Asking the clipboard's owner takes up to a second when it is busy: only after something changed.
    if (s_askClipboard.exchange(false))
        s_hasText = SDL_HasClipboardText() == SDL_TRUE;
    return s_hasText;
}

bool OpenURL(const std::string& url)
{
    const bool isPage = strncasecmp(url.c_str(), "http://", 7) == 0 || strncasecmp(url.c_str(), "https://", 8) == 0;
    return isPage && IsAnybodyLooking() && SDL_OpenURL(url.c_str()) == 0;
}
