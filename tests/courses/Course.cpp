/*
 * Collects what happened as lines under subjects and holds them against a text file kept in
 * tests/courses. Tell adds the lines, KeepDifferences cuts a subject down to what sets it apart
 * from another, and Compare writes everything as text and either records it or reports, for each
 * subject, where it first departs from the kept one.
 */
#include "tests/courses/Course.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"

#include <cmath>
#include <gtest/gtest.h>

namespace Testing
{

using Lines = std::vector<std::string>;

namespace
{

constexpr std::string_view Heading = "## ";

/// By subject.
std::map<std::string, Lines> Split(const std::string& text)
{
    std::map<std::string, Lines> subjects;
    // Lines before the first heading go under the empty name. The pointer stays good while
    // subjects are added, since a map doesn't move its entries.
    Lines* lines = &subjects[""];
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);)
    {
        if (line.starts_with(Heading))
        {
            lines = &subjects[line.substr(Heading.size())];
        }
        else if (!line.empty())
        {
            lines->push_back(line);
        }
    }
    return subjects;
}

std::string Excerpt(const char* sign, const Lines& lines, size_t from)
{
    constexpr size_t most = 5;
    std::string text;
    // Stops at the end of the lines: of 7, from 4 on, it takes 3. A start at the end gives an
    // empty text.
    for (size_t i = from; i < std::min(from + most, lines.size()); ++i)
    {
        text += sign + lines[i] + '\n';
    }
    return text;
}

} // namespace

std::vector<Course::Line>& Course::Find(const std::string& subject)
{
    const auto found =
        std::ranges::find_if(subjects, [&subject](const auto& one) { return one.first == subject; });
    // An unknown subject is added at the end, so asking for one is enough to give it a heading in
    // the text.
    return (found != subjects.end() ? *found : subjects.emplace_back(subject, std::vector<Line>())).second;
}

void Course::Tell(const std::string& subject, const std::string& time, const std::string& who,
                  const std::string& words)
{
    std::vector<Line>& lines = Find(subject);
    // Each entry has to stay on one line, because Split reads the kept text line by line.
    const std::string what = Engine::Replace(words, "\n", " / ");
    // Looks back only through the latest lines of the same time. Two panels A and B with the same
    // words become one line, "A, B: words".
    for (auto line = lines.rbegin(); line != lines.rend() && line->time == time; ++line)
    {
        if (line->what == what)
        {
            line->who += ", " + who;
            return;
        }
    }
    lines.push_back({time, who, what});
}

void Course::KeepDifferences(const std::string& subject, const std::string& usual)
{
    // A copy, because the next Find may add a subject, and because lines is rewritten below.
    const std::vector<Line> others = Find(usual);
    std::vector<Line>& lines = Find(subject);
    std::vector<Line> differing;
    for (const Line& line : others)
    {
        if (std::ranges::find(lines, line) == lines.end())
        {
            differing.push_back({line.time, "- " + line.who, line.what});
        }
    }
    std::ranges::copy_if(lines, std::back_inserter(differing),
                         [&](const Line& line) { return std::ranges::find(others, line) == others.end(); });
    // The time has to begin with a number here, or stod throws. At equal times the missing lines,
    // marked "- ", stay ahead of the added ones.
    std::ranges::stable_sort(differing, {}, [](const Line& line) { return std::stod(line.time); });
    lines = std::move(differing);
}

void Course::Compare(const std::string& name) const
{
    const std::filesystem::path file = SourceFolder() / "tests/courses" / (name + ".txt");
    std::string text;
    for (const auto& [subject, lines] : subjects)
    {
        text += std::string(text.empty() ? "" : "\n") + std::string(Heading) + subject + "\n";
        for (const auto& [time, who, what] : lines)
        {
            text += time + " " + who + (what.empty() ? "" : ": ") + what + '\n';
        }
    }
    // Any value will do, even an empty one. Nothing is compared then.
    if (std::getenv("RECORD") != nullptr)
    {
        EXPECT_TRUE(Engine::Files::Write(file, text));
        return;
    }
    // Without a file, every line told counts as new.
    const std::string kept = Engine::Files::Read(file).value_or("");
    auto before = Split(kept);
    auto now = Split(text);
    for (const auto& [subject, lines] : before)
    {
        now[subject]; // one that has gone
    }
    for (const auto& [subject, lines] : now)
    {
        const Lines& old = before[subject];
        if (lines != old)
        {
            const auto place = static_cast<size_t>(std::ranges::mismatch(old, lines).in1 - old.begin());
            ADD_FAILURE() << name << ", " << subject << ": another course from line " << place + 1 << " on\n"
                          << Excerpt("- ", old, place) << Excerpt("+ ", lines, place)
                          << "If that is wanted, tools/record_courses writes it anew.";
        }
    }
}

std::string Course::Round(double value, int places)
{
    const double unit = std::pow(10, places);
    std::ostringstream text;
    // With one place, 2.345 gives "2.3", while -0.04 is rounded to -0, which adding 0.0 turns into
    // "0".
    text << std::round(value * unit) / unit + 0.0; // no "-0"
    return text.str();
}

} // namespace Testing
