#pragma once

#include "engine/core/Math.h"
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

/// Follows all that flies and floats frame by frame. Each gets one line when it is over: how long it
/// was there, and where it began, was at a third and at two thirds of its way, and ended.
class MotionWatch
{
public:
    explicit MotionWatch(Course& course) : course(course) {}
    enum class Subject
    {
        Effects, // and sounds
        Words    // that float over fighters
    };
    Subject watched = Subject::Effects;

    /// What is there already is left out from now on.
    void Begin(const std::string& newSubject);
    void Look(const std::string& time);
    /// Tells what isn't over, too.
    void End(const std::string& time);

private:
    struct Pose
    {
        Engine::Vector3 place;
        Engine::Vector3 turn;
        float size = 1;
        float alpha = 1; // of words
        std::vector<Engine::Vector3> line;
        std::string state; // of its animator, once it isn't the first any more, or is held still
    };
    struct Way
    {
        Engine::Ref<const Engine::Component> one;
        std::string name;
        std::string firstState;
        std::vector<Pose> poses; // one each frame; none for what is not seen itself
        int frames = 0;
        bool isOld = false;
        bool isThere = true;
    };

    Way& Note(const Engine::Component& one, const std::string& name);
    void NoteAll();
    void LookAtEffects();
    void LookAtWords();
    void Tell(const std::string& time, const Way& way, const std::string& end);
    std::string Describe(const Pose& pose) const;

    Course& course;
    std::string subject;
    SoundWatch sounds;
    std::vector<Way> ways; // in the order of their beginnings
};

} // namespace Testing
