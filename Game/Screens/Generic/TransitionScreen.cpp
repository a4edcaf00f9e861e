/*
 * Carries out one change of screens as a step machine that Process advances frame by frame, with
 * m_cover as the alpha of both the quad and the spinner. Init takes the next screen out of the
 * opener's record, OpenNextScreen gives it to the parent, and IsNextScreenReady watches until it
 * runs. An optional loader is asked twice: before the next screen opens and again before the cover
 * lifts. Once the cover has faded the transition removes itself.
 */
#include "Game/Screens/Generic/TransitionScreen.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Widgets/Spinner.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>

namespace
{

constexpr float c_coverSeconds = 0.25f;
constexpr CRGBA c_coverColour = {122, 72, 36, 255}; // the dark of wood: the pinwheel's outline shows on it
constexpr float c_pinwheelScale = 1.5f;

} // namespace

CTransitionScreen::CTransitionScreen(CGameSystemPointers* systems)
    : CPlimbsBaseScreen("LoadingScreen", systems) // under which other screens look for it
{
    AddFlags(SCREEN_BLOCKS_INPUT);
}

CTransitionScreen::~CTransitionScreen() = default;

void CTransitionScreen::PreloadAssets()
{
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "newshared");
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "shared_sheet"); // nearly every screen's, so it need not load anew
}

void CTransitionScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    if (const STransitionScreenData* const transition = dynamic_cast<const STransitionScreenData*>(data))
    {
        // nextScreen is mutable, so it can be moved out of a const record; the record is left
        // empty and cannot serve a second transition.
        m_nextScreen = std::move(transition->nextScreen);
        // Shared, because the next screen opens some frames later, when the opener's record may be
        // gone.
        m_nextScreenData = transition->nextScreenData;
        m_nextScreenDepth = transition->nextScreenDepth;
        m_loader = transition->loader;
        m_loaderTimeout = transition->loaderTimeout;
        m_closeOtherScreens = transition->closeOtherScreens;
        m_addFlags = transition->addFlags;
    }
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    const float x = static_cast<float>(screen.width) * 0.5f;
    const float y = static_cast<float>(screen.height) * 0.5f;
    m_quad = std::make_unique<CColouredQuad>(x, y, GetSeenSize().x, GetSeenSize().y);
    m_quad->SetColour(c_coverColour);
    m_spinner = std::make_unique<CSpinner>(0.05f, 30.0f,
                                           textureManager->GetSpriteInfoPtr("newshared", "newshared_loading_spinner"));
    m_spinner->SetXY(x, y);
    m_spinner->SetUniformScale(c_pinwheelScale);
}

void CTransitionScreen::Uninit()
{
    m_quad.reset();
    m_spinner.reset();
    CPlimbsBaseScreen::Uninit();
}

void CTransitionScreen::ScreenSizeChanged()
{
    CPlimbsBaseScreen::ScreenSizeChanged();
    // The quad exists only between Init and Uninit, so a size change outside that span leaves it
    // alone.
    if (m_quad)
        m_quad->SetWH(GetSeenSize().x, GetSeenSize().y);
}

bool CTransitionScreen::IsLoaderDone() const
{
    // The timeout counts from the start of the transition, not from StartLoading. With the default
    // of -1 the loader alone decides, and having no loader counts as done.
    return !m_loader || m_loader->IsLoadingDone() || (m_loaderTimeout > 0.0f && m_time >= m_loaderTimeout);
}

void CTransitionScreen::OpenNextScreen()
{
    // Set before the early return, so that a transition without a next screen still moves on and
    // uncovers.
    m_step = STEP_WAIT_FOR_NEXT;
    if (!m_nextScreen)
        return;
    // The data goes as a raw pointer and this share of it is dropped right after, so it must be
    // read within the call.
    m_openedScreen = m_parent->AddChild(std::move(m_nextScreen), m_nextScreenData.get(), m_addFlags, m_nextScreenDepth);
    m_nextScreenData.reset();
}

bool CTransitionScreen::IsNextScreenReady()
{
    if (m_openedScreen)
    {
        const auto& screens = m_parent->GetChildren();
        const bool exists = std::any_of(screens.begin(), screens.end(),
                                        [this](const auto& screen) { return screen.get() == m_openedScreen; });
        if (!exists)
        {
            QZLog("The next screen closed before it was shown");
            m_openedScreen = nullptr;
            // Falls back to the main menu, with the same depth and flags but null data, since the
            // first opening released it. The step stays at waiting, so the new screen is watched
            // in the same way.
            m_nextScreen = GetScreen("MainMenuScreen", m_gameSystems);
            OpenNextScreen();
            return false;
        }
        if (m_openedScreen->GetState() != STATE_RUNNING)
            return false;
    }
    return !m_loader || m_loader->IsReadyToFinish();
}

void CTransitionScreen::Process(const SGameTime& time)
{
    m_time += time.frameTime;
    m_spinner->Process(time);
    if (m_loader)
        m_loader->Update(time.frameTime);

    switch (m_step)
    {
    case STEP_BEGIN:
        m_step = STEP_START_LOADING; // which may hold the program up: this frame is seen first
        break;
    case STEP_START_LOADING:
        if (m_loader)
            m_loader->StartLoading();
        m_step = STEP_COVER;
        [[fallthrough]];
    case STEP_COVER:
        // At 0.1 s the cover stands at 0.1 / 0.25 = 0.4, and one long frame may close it at a
        // stroke. std::min yields exactly 1.0f at the end, so the comparison below holds.
        m_cover = std::min(1.0f, m_time / c_coverSeconds);
        if (m_cover == 1.0f && IsLoaderDone())
        {
            m_step = STEP_OPEN_NEXT;
            // The others are only marked here; the next screen opens a frame later. With no next
            // screen nothing is closed, as nothing would take its place.
            for (const auto& screen : m_parent->GetChildren())
            {
                if (m_closeOtherScreens && m_nextScreen && screen.get() != this)
                    screen->MarkForRemoval();
            }
        }
        break;
    case STEP_OPEN_NEXT:
        OpenNextScreen();
        break;
    case STEP_WAIT_FOR_NEXT:
        if (IsNextScreenReady())
            m_step = STEP_UNCOVER;
        break;
    case STEP_UNCOVER:
        // Opening counts down by frame time rather than from m_time, which has long passed
        // c_coverSeconds: a frame of 0.05 s takes off 0.2.
        m_cover = std::max(0.0f, m_cover - time.frameTime / c_coverSeconds);
        if (m_cover > 0.0f)
            break;
        if (m_loader)
            m_loader->Finished();
        MarkForRemoval();
        break;
    }
}

void CTransitionScreen::Draw()
{
    m_quad->SetAlpha(m_cover);
    m_quad->Draw(true);
    m_spinner->SetAlpha(m_cover);
    m_spinner->Draw(true);
}
