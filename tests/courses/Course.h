#pragma once

namespace Testing
{

/// What happened, line by line and by subject, to be compared with what is kept in tests/courses/NAME.txt.
/// Texts there are read by people: round what they say, and tell what happens rather than how things stand.
class Course
{
public:
    /// The content that all of them are played with; the sample game's lies beneath.
    static constexpr const char* Content = "tests/courses/content";

    /// Subjects stand in the order in which they are first named. Who does or suffers the same at the same
    /// time shares a line.
    void Tell(const std::string& subject, const std::string& time, const std::string& who,
              const std::string& what);

    /// Leaves of a subject what another one hasn't, and what only that one has: with a "-" before it.
    void KeepDifferences(const std::string& subject, const std::string& usual);

    /// Fails with the first lines of each subject that differ. With RECORD in the environment the kept text
    /// is written anew instead.
    void Compare(const std::string& name) const;

    /// With so many places behind the point, and no needless ones: "1.5", "-3".
    static std::string Round(double value, int places = 1);

private:
    struct Line
    {
        std::string time;
        std::string who;
        std::string what;
        bool operator==(const Line&) const = default;
    };
    std::vector<Line>& Find(const std::string& subject);

    std::vector<std::pair<std::string, std::vector<Line>>> subjects;
};

} // namespace Testing
