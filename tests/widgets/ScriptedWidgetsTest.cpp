/*
 * Runs small scripts against widgets built from content and compares the text each script returns
 * with the one expected. The fixture lends the scripts a finger, a keyboard, a wheel and the
 * passing of frames, and adds a few helpers written in Lua on top of these. The test then takes
 * the table of cases one by one: it parses the content, puts it under a holder, lets it settle,
 * runs the script and clears away. World, input and script state are shared by all cases, so a
 * case has to leave nothing behind that the next could trip over.
 */
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "tests/support/InterfaceParts.h"
#include "tests/support/Scripts.h"
#include "tests/support/SteppedWorld.h"

namespace
{

using namespace Engine;

/// Widgets as content writes them, used by a finger and by scripts.
class ScriptedWidgets : public Testing::SteppedWorld
{
protected:
    // The members are complete before this body runs, though they are declared further down, so
    // scripts can already be filled here. The functions keep a pointer to the fixture and work on
    // its world. Each one that gives input also lets frames pass, so that a script can look at the
    // outcome in its very next line.
    ScriptedWidgets()
    {
        using Way = std::function<void(float, float, float, float)>;
        // Both points come as four plain numbers, in the same coordinates that the content uses
        // for its nodes, and are turned into places on the screen only in Drag. A script is held
        // up until the whole movement is over, six frames later.
        scripts.Set("drag", Way(
                                [this](float x, float y, float toX, float toY) {
                                    Drag({x, y}, {toX, toY});
                                }));
        // Each call is a frame of its own. In the TextInput case a, x and b therefore arrive one
        // after the other, and the validator can turn x into nothing while the other two become A
        // and B.
        scripts.Set("write", std::function<void(const std::string&)>(
                                 [this](const std::string& text)
                                 {
                                     Input::TypeText(text);
                                     Step();
                                 }));
        // Counts frames, not seconds, so a case must wait long enough for the durations in its
        // content. In the PlayTween case with two tweens, wait(8) is meant to fall after the end
        // of the one of 0.04 but before that of the one of 0.3, so the width is still 10. After
        // wait(15) more, the longer one is over too and the width is 77.
        scripts.Set("wait", std::function<void(int)>([this](int frames) { Step(frames); }));
        // The wheel is given no place, so it matters where the pointer was left. Both cases that
        // turn it tap on their widget first. In the TextList case seven lines with room for three
        // show 5, 6, 7, and an amount of 2 goes back by two lines to 3, 4, 5.
        scripts.Set("wheel", std::function<void(float)>(
                                 [this](float amount)
                                 {
                                     Input::TurnWheel(amount);
                                     Step();
                                 }));
        // These helpers are global because each case is a separate chunk; round is local and seen
        // only by places, so cases that round do it themselves. A tap is a drag that goes nowhere.
        // places lists all children in order, inactive ones too, with whole numbers. heard returns
        // its table at once, and the listener fills it later, so it has to be read after the
        // event. Each note joins the arguments, numbers as they are and anything else by its name,
        // as in "0:0:4" for an item, its index and its new place in the list. A nil would end the
        // note early.
        scripts.Run(R"(
            local function round(number) return math.floor(number + 0.5) end
            function tap(x, y) drag(x, y, x, y) end
            function places(node)
                local all = {}
                for i = 0, node.childCount - 1 do
                    local place = node:GetChild(i).localPosition
                    all[#all + 1] = round(place.x) .. ',' .. round(place.y)
                end
                return table.concat(all, ' ')
            end
            function heard(event)
                local notes = {}
                event:Add(function(...)
                    local values = {}
                    for i, value in ipairs({...}) do
                        values[i] = type(value) == 'number' and value or value.name
                    end
                    notes[#notes + 1] = table.concat(values, ':')
                end)
                return notes
            end
        )");
    }

    /// Lets go while it still moves.
    void Drag(Vector2 from, Vector2 to)
    {
        // It is finger 0 each time, so a drag must be finished before another begins. The release
        // at the end sees to that.
        Input::PressTouch(0, parts.ToScreen(from));
        // Four equal parts of the way: from 0 to -90 the finger is at -22.5, -45, -67.5 and -90.
        // If both points are the same, it stays where it is and the whole thing is a tap.
        for (int i = 1; i <= 4; ++i)
        {
            // The step comes before the move, so the press has a frame to itself and is seen at
            // its own place. Were they in the same frame, a widget could find the finger already
            // moved when it first hears of it.
            Step();
            Input::MoveTouch(0, parts.ToScreen(glm::mix(from, to, static_cast<float>(i) / 4)));
        }
        // The last move needs a frame as well, before the finger is lifted. Without it the end of
        // the way and the release would come together.
        Step();
        // No frame of rest lies between the last move and this, so a scroll view still has its
        // speed and slides on. The ScrollView case counts on it: after a drag of 40 the content
        // has to go more than 20 further by itself.
        Input::ReleaseTouch(0, parts.ToScreen(to));
        // The release is dealt with before a script goes on, so clicks and drops have been noted
        // when drag or tap returns.
        Step();
    }

    // Turns places of the interface into places on the screen, and makes the nodes that hold the
    // cases.
    Testing::InterfaceParts parts;
    // Stands after parts and so is destroyed before it: the functions kept in here use parts
    // through the fixture.
    Testing::Scripts scripts;
};

/// `widget` is the component of that name on the top node of the content.
struct Case
{
    // Serves three times: as the name of the template, as the type to look for below Engine, and
    // as the note on a failure. The top node must therefore have such a component. Several cases
    // may share a name, and then it is the expected result that tells which of them failed.
    const char* widget;
    // The members of a JSON object without its braces. The test puts these around it, together
    // with the name "top" and a comma, so the text must begin with a member and must not give a
    // name to the top node itself.
    const char* content;
    // A Lua chunk that finds its node in top and the component in widget, and returns one text.
    // Its own variables should be local, since globals would still be there in the following
    // cases. Where gsub comes last, brackets or a joined '' drop the count that it returns as a
    // second value.
    const char* script;
    // Compared letter for letter, so numbers must come out the same each time: they are rounded by
    // the script or are simple ones like 0.25. Often several findings are packed into one number.
    // In the ProgressBar case each change adds 1 and 10, while the replaced handler would add 100.
    // Five steps are 0, 0.25, 0.5, 0.75 and 1, so 0.65 becomes 0.75, 0.7 changes nothing and 0 is
    // the second change, which makes 22.
    const char* result;
};

// The first Table shows how places come about. Its left column is 60 wide with 2 on either side,
// so the right one begins at 64 and its item of 20 has its middle at 64 + 2 + 10 = 76. The item of
// 40 keeps to the left at 2 + 20 = 22. The first line is 30 high with 1 above and below, so its
// middle is at -16, and the next item of 10 is at -(32 + 1 + 5) = -38. The inactive child takes no
// cell and stays at 0,0.
constexpr Case Cases[] = {
    {"Table", // as wide as the widest of a column, as high as the highest of a line
     R"("components": [{"type": "Engine.Table", "columns": 2, "padding": [2, 1]}], "children": [
        {"components": [{"type": "Engine.Widget", "width": 40, "height": 20}]},
        {"active": false, "components": [{"type": "Engine.Widget"}]},
        {"components": [{"type": "Engine.Widget", "width": 20, "height": 30}]},
        {"components": [{"type": "Engine.Widget", "width": 60, "height": 10}]}])",
     "return places(top)", "22,-16 0,0 76,-16 32,-38"},

    {"Grid", // filled with copies of its first item
     R"("components": [{"type": "Engine.Grid", "cellWidth": 50}],
        "children": [{"name": "item", "components": [{"type": "Engine.Widget", "width": 40}]}])",
     R"(local item = top:GetChild(0)
        item:Clone().name = 'second'
        item:Clone(top).name = 'third'
        widget:Reposition()
        return places(top) .. ' ' .. top:Find('third'):GetComponent(Engine.Widget).width)",
     "0,0 50,0 100,0 40"},

    {"ToggledObjects",
     R"("components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"}, {"type": "Engine.Toggle"},
                       {"type": "Engine.ToggledObjects", "shownWhenOn": ["a"], "shownWhenOff": ["b"]}],
        "children": [{"name": "a"}, {"name": "b"}])",
     R"(local function shown() return top:GetChild(0).activeSelf and 'on ' or top:GetChild(1).activeSelf and 'off ' end
        local before = shown()
        tap(0, 0)
        return before .. shown())",
     "off on "},

    {"PlayTween", // the tweens of its group, there and back, and one call when all have ended
     R"("components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"},
                       {"type": "Engine.PlayTween", "target": "a", "trigger": "OnPress", "group": 1,
                        "onFinished": [{"target": ".", "method": "SetSize", "arguments": [77, 50]}]}],
        "children": [{"name": "a", "active": false, "components": [
            {"type": "Engine.PositionTween", "enabled": false, "group": 1, "duration": 0.1, "to": [50, 0, 0]},
            {"type": "Engine.ScaleTween", "enabled": false, "group": 2, "to": [3, 3, 3]}]}])",
     R"(local child = top:GetChild(0)
        widget:Play(true)
        wait(10)
        local there = places(top)
        tap(0, 0)
        wait(10)
        return there .. ' ' .. places(top) .. ' ' .. child.localScale.x .. ' ' .. top:GetComponent(Engine.Widget).width)",
     "50,0 0,0 1 77"},

    {"PlayTween", // each time it is over when the last of them is
     R"("components": [{"type": "Engine.Widget"}, {"type": "Engine.PlayTween",
                        "onFinished": [{"target": ".", "method": "SetSize", "arguments": [77, 50]}]},
                       {"type": "Engine.PositionTween", "enabled": false, "duration": 0.04, "to": [50, 0, 0]},
                       {"type": "Engine.ScaleTween", "enabled": false, "duration": 0.3, "to": [3, 3, 3]}])",
     R"(local size, widths = top:GetComponent(Engine.Widget), ''
        for _, forward in ipairs({true, false, true}) do
            size.width = 10
            widget:Play(forward)
            wait(8)
            widths = widths .. size.width .. ' '
            wait(15)
            widths = widths .. size.width .. ' '
        end
        return widths)",
     "10 77 10 77 10 77 "},

    {"PlayTween", // without any tweens it is done at once
     R"("components": [{"type": "Engine.Widget"}, {"type": "Engine.PlayTween",
                        "onFinished": [{"target": ".", "method": "SetSize", "arguments": [77, 50]}]}])",
     R"(widget:Play(true)
        return tostring(top:GetComponent(Engine.Widget).width))",
     "77"},

    {"TextList", // the latest that there is room for; a finger goes back to earlier ones
     R"("components": [{"type": "Engine.Label", "fontSize": 20, "overflow": "ClampContent", "width": 200, "height": 60},
                       {"type": "Engine.TouchBox"}, {"type": "Engine.TextList", "paragraphLimit": 5}])",
     R"(for i = 1, 7 do widget:AddText('line ' .. i) end
        local label = top:GetComponent(Engine.Label)
        wait(1)
        local latest = label.text
        drag(0, 20, 0, -10)
        widget:AddText('line 8')
        wait(1)
        return (latest .. '|' .. label.text):gsub('\nline ', ','):gsub('line ', '') .. '')",
     "5,6,7|4,5,6"},

    {"SpinByDrag",
     R"("components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"},
                       {"type": "Engine.SpinByDrag", "target": "model", "speed": 2}], "children": [{"name": "model"}])",
     R"(drag(0, 0, 45, 0)
        return tostring(math.floor(top:GetChild(0).localEulerAngles.y % 360 + 0.5)))",
     "315"},

    {"CenterOnChild", // however fast the finger lets go, also for the first, which has nothing before it
     R"("components": [{"type": "Engine.Panel", "isClipping": true, "clipRegion": [0, 0, 200, 100]},
                       {"type": "Engine.ScrollView", "movement": "Horizontal"}, {"type": "Engine.CenterOnChild"}],
        "children": [
        {"name": "a", "position": [0, 0, 0], "components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"}, {"type": "Engine.DragScrollView"}]},
        {"name": "b", "position": [100, 0, 0], "components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"}, {"type": "Engine.DragScrollView"}]},
        {"name": "c", "position": [200, 0, 0], "components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"}, {"type": "Engine.DragScrollView"}]},
        {"name": "d", "position": [300, 0, 0], "components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"}, {"type": "Engine.DragScrollView"}]}])",
     R"(wait(100)
        local start = places(top.parent)
        local notes = heard(widget.onCenter)
        drag(0, 0, -90, 0)
        wait(100)
        local second = places(top.parent)
        drag(0, 0, 70, 0)
        wait(100)
        return start .. ' ' .. second .. ' ' .. places(top.parent) .. ' ' .. table.concat(notes, ' '))",
     "0,0 -100,0 0,0 b a"},

    {"WrapContent", // what leaves on one side comes back on the other, with its new place in the list
     R"("components": [{"type": "Engine.Panel", "isClipping": true, "clipRegion": [0, 0, 100, 100]},
                       {"type": "Engine.ScrollView"}, {"type": "Engine.WrapContent", "itemSize": 50, "maxIndex": 20}],
        "children": [{"name": "0"}, {"name": "1"}, {"name": "2"}, {"name": "3"}])",
     R"(local notes = heard(widget.onInitializeItem)
        widget:SortByName()
        top:GetComponent(Engine.ScrollView):Move({x = 0, y = 160})
        wait(1)
        local filled = table.concat(notes, ' ') .. ' | ' .. places(top)
        widget.onInitializeItem:Add(function(_, number) if number == 0 then top:Find('3'):Destroy() end end)
        widget:SortByName() -- whose listener may end what it has not come to yet
        return filled)",
     "0:0:0 1:1:1 2:2:2 3:3:3 0:0:4 1:1:5 | 0,-200 0,-250 0,-100 0,-150"},

    {"PopupList",
     R"("components": [{"type": "Engine.Widget", "width": 100, "height": 30}, {"type": "Engine.TouchBox"},
                       {"type": "Engine.PopupList", "items": ["a", "b"], "value": "a", "fontSize": 20, "label": "text"}],
        "children": [{"name": "text", "components": [{"type": "Engine.Label"}]}])",
     R"(local changes = 0
        widget:SetOnChange(function() changes = changes + 1 end)
        tap(0, 0)
        tap(0, -78) -- the second line
        tap(0, 0)
        tap(0, -26) -- its edge keeps it open, a touch elsewhere closes it
        changes = changes + top.childCount * 10
        tap(150, 100)
        wait(1)
        return widget.value .. ' ' .. top:Find('text'):GetComponent(Engine.Label).text .. ' ' .. changes .. ' ' .. top.childCount)",
     "b b 21 1"},

    {"ScrollBar", // as long as the part in view, and it moves the content
     R"("components": [{"type": "Engine.Widget", "width": 200, "height": 20}, {"type": "Engine.TouchBox"},
                       {"type": "Engine.ScrollBar", "foreground": ".", "value": 0}],
        "children": [{"name": "list", "position": [0, 80, 0], "components": [
            {"type": "Engine.Panel", "isClipping": true, "clipRegion": [0, 0, 100, 100]},
            {"type": "Engine.ScrollView", "movement": "Horizontal", "horizontalBar": ".."}],
            "children": [{"components": [{"type": "Engine.Widget", "width": 400, "height": 50}]}]}])",
     R"(top:Find('list'):GetComponent(Engine.ScrollView):ResetPosition()
        tap(90, 0)
        return widget.barSize .. ' ' .. widget.value .. ' ' .. places(top))",
     "0.25 1 -150,80"},

    {"Toggle", // its handler may set it back, and hears of that no second time
     R"("components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"}, {"type": "Engine.Toggle"},
                       {"type": "Engine.ToggledObjects", "shownWhenOn": ["a"]}], "children": [{"name": "a"}])",
     R"(local changes = 0
        widget:AddOnChange(function() changes = changes + 1; widget.value = not widget.value end)
        tap(0, 0)
        return changes .. ' ' .. tostring(widget.value) .. ' ' .. tostring(top:GetChild(0).activeSelf))",
     "1 false false"},

    {"TextInput", // what is written may be changed or refused on its way in
     R"("components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"},
                       {"type": "Engine.TextInput", "label": "text", "inputType": "Password"}],
        "children": [{"name": "text", "components": [{"type": "Engine.Label"}]}])",
     R"(widget.validate = function(text) return text == 'x' and '' or text:upper() end
        tap(0, 0)
        write('a')
        write('x')
        write('b')
        return widget.value .. ' ' .. top:Find('text'):GetComponent(Engine.Label).text .. ' ' .. tostring(widget.isSelected))",
     "AB ** true"},

    {"EventListener", // in this order
     R"("components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"}, {"type": "Engine.EventListener"}])",
     R"(local notes = {}
        for _, name in ipairs({'onHover', 'onSelect', 'onPress', 'onDragStart', 'onDragEnd', 'onClick'}) do
            widget[name]:Add(function(node, value)
                notes[#notes + 1] = name:sub(3) .. (value == nil and '' or value and '+' or '-')
            end)
        end
        tap(0, 0)
        drag(0, 0, 200, 0)
        return table.concat(notes, ' '))",
     "Hover+ Select+ Press+ Press- Click Press+ DragStart Hover- Press- DragEnd"},

    {"Sprite", // a movement that is begun from a script, and what follows it
     R"("components": [{"type": "Engine.Sprite"}])",
     R"(Engine.AlphaTween.Begin(top, 0.1, 0.25):SetOnFinished(function() widget.height = 30 end)
        Engine.HeightTween.Begin(top, 0.05, 60)
        wait(3)
        local before = widget.height
        wait(5)
        return before .. ' ' .. widget.height .. ' ' .. widget.alpha)",
     "60 30 0.25"},

    {"Label", // no more lines than that, in a copy too
     R"("components": [{"type": "Engine.Label", "fontSize": 20, "maxWidth": 100, "maxLines": 2, "text": "one two three four five six seven"}])",
     R"(local copy = top:Clone():GetComponent(Engine.Label)
        return widget.height .. ' ' .. copy.height .. ' ' .. tostring(copy.width > 50))",
     "40 40 true"},

    {"Widget", // what others ask of a tree of them
     R"("components": [{"type": "Engine.Widget", "width": 10, "height": 10, "depth": 3}],
        "children": [{"active": false, "position": [100, 0, 0], "components": [{"type": "Engine.Widget", "width": 20, "depth": 7}]}])",
     R"(local Widget = Engine.Widget
        return Widget.MeasureBounds(top, top, false).size.x .. ' ' .. Widget.MeasureBounds(top, top, true).size.x
            .. ' ' .. Widget.GetNextDepth(top))",
     "10 115 8"},

    {"Widget", // movements of each kind, there, back, and in a place of the world
     R"("components": [{"type": "Engine.Widget"}], "position": [20, 10, 0],
        "children": [{"name": "a"}, {"name": "b", "position": [40, 5, 0]}])",
     R"(local a, ended = top:GetChild(0), 0
        Engine.PositionTween.Begin(a, 0.1, {x = 30, y = 7, z = 0})
        local turn = Engine.RotationTween.Begin(a, 0.1, {x = 0, y = 0, z = 90})
        local size = Engine.ScaleTween.Begin(a, 0.1, {x = 3, y = 1, z = 1})
        turn:AddOnFinished(function() ended = ended + 1 end)
        turn:AddOnFinished(function() ended = ended + 10 end)
        wait(8)
        local there = places(top) .. ' ' .. math.floor(a.localEulerAngles.z + 0.5) .. ' ' .. a.localScale.x
        turn:Toggle()
        size:PlayReverse()
        Engine.PositionTween.Begin(a, 0.1, top:GetChild(1).position, true)
        wait(8)
        local back = places(top) .. ' ' .. math.floor(a.localEulerAngles.z + 0.5) .. ' ' .. a.localScale.x
        size:PlayForward()
        turn:Toggle()
        wait(8)
        return there .. '|' .. back .. '|' .. math.floor(a.localEulerAngles.z + 0.5) .. ' ' .. a.localScale.x .. ' ' .. ended)",
     "30,7 40,5 90 3|40,5 40,5 0 1|90 3 33"},

    {"Widget", // springs come to rest where they should
     R"("components": [{"type": "Engine.Widget"}], "children": [{"name": "a"}])",
     R"(local notes = heard(Engine.SpringPosition.Begin(top:GetChild(0), {x = 50, y = -20, z = 0}, 10).onFinished)
        wait(5)
        local x = top:GetChild(0).localPosition.x
        wait(150)
        return tostring(x > 5 and x < 50) .. ' ' .. places(top) .. ' ' .. #notes)",
     "true 50,-20 1"},

    {"ScrollView", // which a script sends somewhere, and a finger lets go on; no further than its content
     R"("components": [{"type": "Engine.Panel", "isClipping": true, "clipRegion": [0, 0, 100, 100]},
                       {"type": "Engine.ScrollView", "movement": "Horizontal", "springsBack": false}],
        "children": [{"components": [{"type": "Engine.Widget", "width": 900, "height": 50}, {"type": "Engine.TouchBox"},
                                     {"type": "Engine.DragScrollView"}]}])",
     R"(local function x() return math.floor(top.localPosition.x + 0.5) end
        widget:ResetPosition()
        local start = x()
        Engine.SpringPanel.Begin(widget, {x = start - 100, y = 0, z = 0}, 10)
        wait(150)
        local sent = start - x()
        drag(0, 0, -40, 0)
        local left = x()
        wait(100)
        local slid = left - x()
        for i = 1, 9 do drag(40, 0, -40, 0) end
        wait(100)
        return start .. ' ' .. sent .. ' ' .. tostring(slid > 20) .. ' ' .. x())",
     "400 100 true -400"},

    {"ProgressBar", // in steps, on a picture that fills
     R"("components": [{"type": "Engine.Sprite", "spriteType": "Filled"},
                       {"type": "Engine.ProgressBar", "foreground": ".", "steps": 5}])",
     R"(local changes = 0
        widget:SetOnChange(function() changes = changes + 100 end)
        widget:SetOnChange(function() changes = changes + 1 end)
        widget:AddOnChange(function() changes = changes + 10 end)
        widget.value = 0.65
        local first = widget.value .. ' ' .. top:GetComponent(Engine.Sprite).fillAmount
        widget.value = 0.7
        widget.value = 0
        return first .. ' ' .. widget.value .. ' ' .. changes)",
     "0.75 0.75 0 22"},

    {"Button",
     R"("components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"}, {"type": "Engine.Button"}])",
     R"(local clicks = 0
        widget:SetOnClick(function() clicks = clicks + 100 end)
        widget:SetOnClick(function() clicks = clicks + 1 end)
        widget:AddOnClick(function() clicks = clicks + 10 end)
        tap(0, 0)
        return tostring(clicks))",
     "11"},

    {"EventListener", // the wheel, and what is let go over it
     R"("components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"}, {"type": "Engine.EventListener"}],
        "children": [{"name": "dragged", "position": [200, 0, 0], "components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"}]}])",
     R"(local wheels, drops = heard(widget.onScroll), heard(widget.onDrop)
        tap(0, 0)
        wheel(2)
        drag(200, 0, 0, 0)
        return wheels[1] .. ' ' .. drops[1])",
     "top:2 top:dragged"},

    {"TextList", // the wheel goes back, too
     R"("components": [{"type": "Engine.Label", "fontSize": 20, "overflow": "ClampContent", "width": 200, "height": 60},
                       {"type": "Engine.TouchBox"}, {"type": "Engine.TextList"}])",
     R"(for i = 1, 7 do widget:AddText(tostring(i)) end
        tap(0, 0)
        wheel(2)
        wait(1)
        local earlier = (top:GetComponent(Engine.Label).text:gsub('\n', ',')) .. ' ' .. widget.scroll
        drag(0, 20, 0, -280) -- beyond the oldest
        wait(1)
        return earlier .. '|' .. (top:GetComponent(Engine.Label).text:gsub('\n', ',')) .. ' ' .. widget.scroll)",
     "3,4,5 2|1,2,3 4"},

    {"PlayTween", // by a click, each time from the beginning; another while the pointer is over it
     R"("components": [{"type": "Engine.Widget"}, {"type": "Engine.TouchBox"},
                       {"type": "Engine.PlayTween", "target": "a", "trigger": "OnClick", "resetsOnPlay": true},
                       {"type": "Engine.PlayTween", "target": "b", "trigger": "OnHover",
                        "onFinished": [{"target": ".", "method": "SetSize", "arguments": [77, 50]}]}],
        "children": [{"name": "a", "components": [{"type": "Engine.PositionTween", "enabled": false, "duration": 0.1, "to": [50, 0, 0]}]},
                     {"name": "b", "components": [{"type": "Engine.PositionTween", "enabled": false, "duration": 0.04, "to": [0, 9, 0]}]}])",
     R"(tap(0, 0)
        wait(10)
        local there = places(top)
        tap(0, 0)
        wait(1)
        local x = top:GetChild(0).localPosition.x
        wait(10)
        return there .. ' ' .. tostring(x < 50) .. ' ' .. places(top) .. ' ' .. top:GetComponent(Engine.Widget).width)",
     "50,0 0,0 true 50,0 0,0 77"},

    {"Table", // laid out again when somebody wants it
     R"("components": [{"type": "Engine.Table"}], "children": [
        {"components": [{"type": "Engine.Widget", "width": 40, "height": 20}]},
        {"components": [{"type": "Engine.Widget", "width": 20, "height": 20}]}])",
     R"(local before = places(top)
        top:GetChild(0):GetComponent(Engine.Widget).width = 60
        wait(1)
        local unasked = places(top) == before
        widget.repositionNow = true
        wait(1)
        return before .. ' ' .. tostring(unasked) .. ' ' .. places(top))",
     "20,-10 50,-10 true 30,-10 70,-10"},

    {"Widget", // which keeps to a side of another until it is let go
     R"("components": [{"type": "Engine.Widget", "width": 100, "height": 100}],
        "children": [{"components": [{"type": "Engine.Widget", "width": 20, "height": 20}]}])",
     R"(local child = top:GetChild(0):GetComponent(Engine.Widget)
        child:SetAnchor(top, 0, 0, 0, 0)
        wait(1)
        local held = child.width
        child:ClearAnchors()
        widget.width = 300
        wait(1)
        return held .. ' ' .. child.width)",
     "100 100"},
};

// One test for the whole table, in one world. A new case needs only an entry above; it may count
// on top and widget being set and on two frames having passed.
TEST_F(ScriptedWidgets, DoWhatTheirContentSays)
{
    // In the order of the table, and a wrong result doesn't keep the later cases from running.
    for (const Case& each : Cases)
    {
        // Gives {"name": "top", ...} with the members of the case in place of the dots.
        const auto content = Template::Parse(each.widget, Concat("{\"name\": \"top\", ", each.content, "}"));
        // Ends the whole test, not just this case, because the content is dereferenced below.
        ASSERT_TRUE(content) << each.widget;
        // Has top as its only child at first, which is why places(top.parent) gives the place of
        // top itself. What a script puts beside top, like the copy in the Label case, lands in
        // here too and goes away with it.
        Node& holder = parts.AddNode("holder", {0, 0});
        Node& top = content->Instantiate(&holder);
        // Gives the widgets time to start and lay themselves out. The first Table case depends on
        // it: its script only reads the places and never waits.
        Step(2);
        // Takes the place of the node of the case before, which no longer exists by now.
        scripts.Set("top", &top);
        // Needs top, so it comes after it. It is a chunk of its own, and widget has to be global
        // to be seen by the script in the next one.
        scripts.Run(Concat("widget = top:GetComponent(Engine.", each.widget, ")"));
        // The script takes the world forward itself while it runs, through drag, write, wait and
        // wheel, so all its frames have passed when its text is compared.
        EXPECT_EQ(scripts.Run(each.script).AsText(), each.result) << each.widget;
        // Takes everything of the case with it, before the frames that follow, so that none of its
        // widgets is in the way of the next one's touches.
        holder.Destroy();
        Step(20); // or the next one's first tap is the rest of a double click
    }
    // Looks at what was logged in all the cases together. It catches trouble that never shows in a
    // returned text, but doesn't tell which case it came from.
    EXPECT_THAT(log, testing::IsEmpty());
}

} // namespace
