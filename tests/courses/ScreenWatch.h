#pragma once

#include "engine/core/Ref.h"
#include "tests/courses/Course.h"
#include "tests/courses/SoundWatch.h"

namespace Engine
{
class Component;
class Node;
} // namespace Engine

namespace Testing
{

/// What the player sees and hears besides the fighters: words, bars and buttons, effects, sounds, and from
/// where he looks.
class ScreenWatch
{
public:
    explicit ScreenWatch(Course& course) : course(course) {}
    bool isClose = false; // tells how large panels are, and not where those are that follow somebody
    /// From now on everything is told there, and not by theme. Effects and sounds are left to MotionWatch.
    void Begin(const std::string& newSubject) { subject = newSubject; }

    /// Frames between two looks.
    static constexpr int Interval = 5;
    /// `isMoment`: one at which it also tells how things stand; what comes and goes is told at once.
    void Look(const std::string& time, bool isMoment);
    void LookAtInterface(const std::string& time, bool isMoment);

private:
    void LookAtCamera(const std::string& time);
    void LookAtOthers(const std::string& time);
    void LookAtEffects(const std::string& time, bool isMoment);

    const std::string& In(const std::string& theme) const { return subject.empty() ? theme : subject; }

    Course& course;
    std::string subject;
    struct Widget
    {
        Engine::Ref<const Engine::Node> node;
        const Widget* parent = nullptr; // is there as long as this one: they go in the same look
        std::string face;               // as it was told
        int firstLook = 0;
        int lastLook = 0;
    };
    using Widgets = std::map<std::string, Widget>; // by their places
    std::string Describe(const std::string& place, const Widget& widget) const;
    void Collect(Widgets::value_type& parent);
    Widgets::value_type& Find(const Engine::Node& node, const Widgets::value_type& parent);

    Widgets shown;
    std::unordered_map<const Engine::Node*, Widgets::value_type*> places; // of those that are shown
    int looksAtInterface = 0;
    int looks = 0;
    std::map<std::string, std::string> views;  // cameras' by name
    std::map<std::string, std::string> others; // who moves and doesn't fight, by name
    /// Effects of one name, since the last moment; sounds only begin.
    struct Lives
    {
        int begun = 0;
        int ended = 0;
        int looks = 0; // at those that have ended
    };
    std::map<std::string, Lives> lives;
    SoundWatch sounds;
    struct Running
    {
        Engine::Ref<const Engine::Component> one;
        std::string name;
        int looks = 0;
    };
    std::map<const Engine::Component*, Running> running;
};

/// What a widget tells the player: "unseen", nothing for one that holds others.
std::string GetFace(const Engine::Node& node);
/// Whoever waits for taps feels them, keys reach him too, and what looks so under a finger does something.
void ExpectHonestTouch(const std::string& place, const Engine::Node& node);
/// Where it is on the interface, in tens of its units: " at 320 -40".
std::string DescribePlace(const Engine::Node& node);
/// All that is written on a node and below it.
std::string GetWords(const Engine::Node& node);

} // namespace Testing
