/*
 * Runs small Lua scripts in a real ScriptingSystem and checks what they do to the scene, to the
 * services and to the log. Run writes the text to a file under Assets and has the host load it as
 * a screen script; GetError wraps this for single statements and returns the error that was
 * logged. Scripts of one test share one Lua state, so globals set by one are there for the next.
 * The fixture is also the button delegate and leads a press back to the Lua function that belongs
 * to it.
 */
#include "Framework/Scripting/ScriptingSystem.h"

#include "Framework/Analytics/Analytics.h"
#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/IO/Input.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Networking/QZAPI/SpecialEvents.h"
#include "Framework/Scripting/ActiveUiScene.h"
#include "Framework/Scripting/LuaBinding.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Version.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

// A host with a scene, whose scripts are written where they are used.
class CScriptingTest : public testing::Test, public IButtonDelegate
{
protected:
    CScriptingTest()
    {
        services.fileIO = &fileIO;
        services.input = &input;
        services.transitions = &transitions;
        host = std::make_unique<ScriptingSystem>(services);
        scene.root = &root;
        scene.buttonDelegate = this;
        host->SetActiveScene(&scene);
    }
    // Runs before any member is destroyed, so the objects that scripts made go while the host and
    // the scene still exist.
    ~CScriptingTest() override { root.DeleteChildren(); }

    // As scripted screens do it.
    void ButtonPressed(CBaseButton* button, SButtonCB&) override
    {
        for (const auto& callback : scene.callbacks)
        {
            if (callback.button.Get() != button)
                continue;
            // The function may destroy its own button, which takes the entry out of
            // scene.callbacks during the call. Neither callback nor the loop may be used
            // afterwards, hence the return right behind it.
            host->CallReference(callback.reference);
            return;
        }
    }

    ScriptRefs Run(const std::string& text)
    {
        WriteTestFile("Assets/Scripts/test.lua", text);
        return host->RunScript("Assets/Scripts/test.lua");
    }
    // What went wrong in a script; empty when nothing did.
    std::string GetError(const std::string& statement)
    {
        log.m_lines.clear();
        // Adds an empty module table, since a script that returns none is itself reported as a
        // mistake.
        Run(statement + " return {}");
        // The message is in the second line logged, so fewer than two lines read as no error.
        return log.m_lines.size() < 2 ? "" : log.m_lines[1];
    }

    WinFileIO fileIO;
    CInput input;
    CTransitions transitions;
    IBasePointers services;
    CBasePositionableObject root;
    std::unique_ptr<ScriptingSystem> host;
    // Declared after the host and so destroyed before it; the host must cope with its active scene
    // going first, as TurnsToAnEmptySceneWhenItsOwnDies checks.
    ActiveUiScene scene;
    CLogCapture log;
};

TEST_F(CScriptingTest, ExportsTheFunctionsOfAScreen)
{
    const ScriptRefs refs = Run("return {on_init = function() error('oops') end, on_update = 3}");
    EXPECT_GE(refs.on_init, 0);
    // A value that is not a function, here 3, is treated as if the screen had no such entry.
    EXPECT_EQ(refs.on_update, ScriptRefs::c_none);
    EXPECT_EQ(host->CallReference(refs.on_init), ScriptingSystem::CALL_FAILED);
    EXPECT_TRUE(log.Has("oops"));
    EXPECT_TRUE(log.Has("traceback"));
    // A function the script did not supply is skipped, which is a different result from one that
    // failed.
    EXPECT_EQ(host->CallReference(refs.on_cleanup), ScriptingSystem::CALL_SKIPPED);
    // The failed call must leave nothing on the Lua stack either, or the stack would grow with
    // each error.
    EXPECT_EQ(lua_gettop(host->GetState()), 0);

    Run("x = 1");
    EXPECT_TRUE(log.Has("script 'Assets/Scripts/test.lua' doesn't return a module table to use"));
    Run("return {");
    EXPECT_TRUE(log.Has("Failed to load Assets/Scripts/test.lua script"));
    Run(std::string("\x1bLua", 4)); // compiled scripts are not checked by anybody
    EXPECT_TRUE(log.Has("attempt to load a binary chunk"));
}

TEST_F(CScriptingTest, RequiresScriptsFromTheAssetsOnly)
{
    WriteTestFile("Assets/Scripts/ui/panel.lua", "return 'panel'");
    WriteTestFile("Assets/Scripts/shop/init.lua", "return 'shop'");
    WriteTestFile("outside.lua", "return 'outside'");
    // A dot in the name becomes a directory, ui/panel.lua, and a directory's name alone finds its
    // init.lua.
    EXPECT_EQ(GetError("assert(require('ui.panel') .. require('shop') == 'panelshop')"), "");
    WriteTestFile("Assets/Scripts/late.lua", "return 'late'");
    // A coroutine has a Lua state of its own, so require must also work when called from a state
    // other than the main one.
    EXPECT_EQ(GetError("assert(coroutine.wrap(function() return require('late') end)() == 'late')"), "");
    EXPECT_EQ(GetError("assert(package.loadlib == nil)"), "");
    // Lua gathers the answers of its searchers in one error text, so the whole log is searched
    // here and not just the line GetError returns.
    GetError("require('outside')");
    EXPECT_TRUE(log.Has("no 'outside.lua' in Scripts directory"));
    EXPECT_TRUE(log.Has("loading c dynamic modules is currently disabled"));
}

TEST_F(CScriptingTest, BuildsScenesWhoseObjectsMayDie)
{
    // Pressing the button destroys the panel that holds it while the button's own function is
    // still running. Positions add up along the parents: 10 + 1 = 11 and 20 + 2 = 22.
    EXPECT_EQ(GetError(R"(
        inner = ui.make_empty({1, 2})
        panel = ui.make_empty({10, 20}, {inner})
        button = ui.make_quad_button('ok', {0, 0}, {40, 20}, function() ui.destroy(panel) pressed = true end)
        ui.add_child(panel, button)
        local at = ui.get_xy_concat(inner)
        assert(at[1] == 11 and at[2] == 22))"),
              "");
    // Has to stop the test on failure, because the first element is used right below.
    ASSERT_EQ(scene.inputObjects.size(), 1u);
    SButtonCB press;
    scene.inputObjects[0]->NotifyDelegates(press);
    EXPECT_TRUE(scene.inputObjects.empty());
    EXPECT_TRUE(scene.callbacks.empty());
    EXPECT_FALSE(root.HasChildren());
    // That pressed was set shows the function ran on after ui.destroy. Collecting the garbage then
    // finalises handles whose objects are already gone.
    EXPECT_EQ(GetError("assert(pressed) collectgarbage()"), "");

    // The first row relies on inner having been destroyed with the panel above: its handle still
    // exists but no longer leads to an object. The 3 and 5 in the analytics messages are Lua's own
    // type numbers for a number and a table; {5} has the number 1 as its key.
    const std::pair<const char*, const char*> mistakes[] = {
        {"ui.set_xy(inner, 1, 2)", "not a CBasePositionableObject"},
        {"ui.set_xy(io.stdout, 1, 2)", "not a CBasePositionableObject"},
        {"ui.set_text(ui.make_empty({0, 0}), 'a')", "not a CTextObject"},
        {"ui.make_empty({0, 0, 0})", "vec2 must be a table with 2 elements"},
        {"ui.make_quad_button('b', {0, 0}, {1, 1}, 5)", "not nil or function"},
        {"transitions.get_value(-1)", "invalid transition handle"},
        {"analytics.send_event('e', {5})", "unknown analytic table key type '3'"},
        {"analytics.send_event('e', {a = {}})", "unknown analytic table value type '5'"},
        {"special_events.find_active_event('boss', 15)", "special events not set"},
        {"print(setmetatable({}, {__tostring = function() return {} end}))", "must return a string"}};
    for (const auto& [statement, message] : mistakes)
        EXPECT_NE(GetError(statement).find(message), std::string::npos) << statement << log.m_lines.back();
    // Handle 0 and a handle nobody was given read as 0, while the negative one above is an error.
    EXPECT_EQ(GetError("assert(transitions.get_value(0) == 0 and transitions.get_value(99) == 0)"), "");
    EXPECT_EQ(GetError("assert(math.abs(time.server_now() - os.time() * 1000) < 60000)"), "");

    scene.root = nullptr;
    EXPECT_NE(GetError("ui.make_empty({0, 0})").find("scene not set"), std::string::npos);
}

TEST_F(CScriptingTest, TurnsToAnEmptySceneWhenItsOwnDies)
{
    {
        // Dies while it is the active scene. The host must neither keep pointing at it nor go back
        // to the scene that was set before.
        ActiveUiScene passing;
        passing.root = &root;
        host->SetActiveScene(&passing);
    }
    EXPECT_NE(&host->GetActiveScene(), &scene);
    EXPECT_NE(GetError("ui.make_empty({0, 0})").find("scene not set"), std::string::npos);
    host.reset();
    EXPECT_EQ(ScriptingSystem::GetCurrent(), nullptr);
}

TEST_F(CScriptingTest, HandsDataOver)
{
    lua_State* const state = host->GetState();
    // The first number does not fit in 32 bits and must arrive exactly. The null in third place
    // must not move the text behind it, which scripts still find at 4, as Lua counts from 1.
    LuaPushJson(state, JsonValue{{"end", 1798260774396}, {"list", {1.5, true, nullptr, "text"}}});
    lua_setglobal(state, "data");
    // The word end is reserved in Lua, so this key can only be reached with brackets.
    EXPECT_EQ(GetError("assert(data['end'] == 1798260774396 and data.list[1] == 1.5 and data.list[4] == 'text')"), "");
}

TEST_F(CScriptingTest, ReportsEventsAndFindsThoseThatRun)
{
    // Keeps the parameters of the latest event, so that the test can see what analytics would have
    // received.
    class CLastEvent : public IAnalytics
    {
    public:
        void Init(const std::string&, const SVersion&) override { initialised = true; }
        void LogEvent(const std::string&, const SAnalyticsEvent& event, uint32_t) override
        {
            parameters = event.parameters;
        }
        SAnalyticsParams parameters;
    } last;
    CAnalyticsManager::GetInstance().AddAnalytics(&last, "", SVersion());
    EXPECT_EQ(GetError("analytics.send_event('e', {a = true, b = 5, c = 1.5, d = 'text'})"), "");
    // The manager is a singleton and outlives this test, while last is a local, so it is shut down
    // while last still exists.
    CAnalyticsManager::GetInstance().Shutdown();
    // Values go out as text: true as 1, and 1.5, which is not a whole number, as 0.
    EXPECT_EQ(last.parameters, (SAnalyticsParams{{"a", "1"}, {"b", "5"}, {"c", "0"}, {"d", "text"}}));

    // With this object alive, the search that failed with "special events not set" in
    // BuildsScenesWhoseObjectsMayDie finds a list.
    CSpecialEvents events;
    const JsonValue event = {{"type", "boss"},
                             {"id", "one"},
                             {"start", 10},
                             {"end", 20},
                             {"rewards", JsonValue::array()},
                             {"metadata", {{"level", 7}}}};
    events.LoadSpecialEventList(JsonValue::array({event}));
    // The event runs from 10 to 20, so 15 finds it and 21 gives nil. Its end is handed over as
    // end_time, which a script can write after a dot.
    EXPECT_EQ(GetError("local event = special_events.find_active_event('boss', 15)\n"
                       "assert(event.id == 'one' and event.end_time == 20 and event.metadata.level == 7)\n"
                       "assert(special_events.find_active_event('boss', 21) == nil)"),
              "");
}
