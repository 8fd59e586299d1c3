#pragma once

namespace Client
{

struct Options;

/// The pictures of a run without a window: one every so many frames, and the last. What nobody sees is not
/// drawn.
class Film
{
public:
    explicit Film(const Options& options) : options(options) {}

    /// Around frame number `frame`, counted from 1. False, with the reason logged, when a picture can't be
    /// written.
    void BeforeFrame(int frame) const;
    [[nodiscard]] bool AfterFrame(int frame) const;
    [[nodiscard]] bool End() const;

private:
    const Options& options;
};

} // namespace Client
