/*
 * Writes a crash report from inside a signal handler. Take does the preparation while the program
 * is still well: it stores the folder, lists the loaded code, sets a separate stack and keeps the
 * former signal actions. Describe can be called again and again to swap the extra members.
 * HandleSignal then only completes the path, writes the prepared pieces through Writer and hands
 * the signal back to the former action.
 */
#include "engine/device/CrashSignals.h"
#include "engine/core/Log.h"

#include <atomic>
#include <csignal>
#include <ctime>
#include <execinfo.h>
#include <fcntl.h>
#include <link.h>
#include <unistd.h>

namespace Engine
{

namespace
{

/// A file of the program, and where it lies in memory.
struct Module
{
    std::array<char, 64> name;
    // Offsets in the report count from base; begin and end enclose only one executable part and
    // serve to find the module of an address.
    uintptr_t base;
    uintptr_t begin;
    uintptr_t end;
};

// Each number is also an index into former, so a signal added here must be below 32.
constexpr std::array handled{SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};

// All that the handler needs lies ready: it may ask nobody for memory.
std::array<Module, 128> modules;
size_t moduleCount = 0;
std::array<char, 1024> path;
// Zero until Take has succeeded once, which also marks that the handlers aren't set yet.
size_t folderLength = 0;
std::array<std::array<char, 4096>, 2> descriptions; // one is read while the other is written
std::atomic<int> description = 0;
std::array<struct sigaction, 32> former;
alignas(16) std::array<char, 65536> stack;

int AddModule(dl_phdr_info* info, size_t, void*)
{
    // When the table is full the remaining parts are left out, and calls from them appear with
    // "?".
    for (int i = 0; i < info->dlpi_phnum && moduleCount < modules.size(); ++i)
    {
        const auto& part = info->dlpi_phdr[i];
        if (part.p_type == PT_LOAD && (part.p_flags & PF_X) != 0)
        {
            Module& module = modules[moduleCount++];
            const std::string name = std::filesystem::path(info->dlpi_name).filename();
            // At most 63 characters are copied over the zeros, so the name always ends in a zero.
            // The main program is listed without a name and becomes "client".
            module.name.fill(0);
            (name.empty() ? std::string("client") : name).copy(module.name.data(), module.name.size() - 1);
            module.base = info->dlpi_addr;
            module.begin = info->dlpi_addr + part.p_vaddr;
            module.end = module.begin + part.p_memsz;
        }
    }
    // Zero lets dl_iterate_phdr go on to the next file.
    return 0;
}

/// Numbers and texts into a file, without any help.
class Writer
{
public:
    explicit Writer(int file) : file(file) {}

    void Text(std::string_view text) const
    {
        while (!text.empty())
        {
            // write may take only a part, so the loop goes on with the rest. On an error it gives
            // up, as nobody is left to tell.
            const ssize_t written = write(file, text.data(), text.size());
            if (written <= 0)
            {
                return;
            }
            text.remove_prefix(static_cast<size_t>(written));
        }
    }
    void Number(uint64_t value, unsigned base) const
    {
        // The largest value has 20 digits in base 10 and 16 in base 16. Base 2 wouldn't fit.
        std::array<char, 24> digits;
        size_t first = digits.size();
        // The digits are filled in from the back, and the loop runs at least once so that 0 is
        // written as "0".
        do
        {
            digits[--first] = "0123456789abcdef"[value % base];
            value /= base;
        } while (value > 0);
        Text({digits.data() + first, digits.size() - first});
    }

private:
    int file;
};

void WriteCalls(const Writer& report)
{
    std::array<void*, 64> calls;
    const int count = backtrace(calls.data(), static_cast<int>(calls.size()));
    for (int i = 0; i < count; ++i)
    {
        const auto call = reinterpret_cast<uintptr_t>(calls[static_cast<size_t>(i)]);
        const auto module =
            std::find_if(modules.begin(), modules.begin() + static_cast<ptrdiff_t>(moduleCount),
                         [call](const Module& each) { return call >= each.begin && call < each.end; });
        const bool isKnown = module != modules.begin() + static_cast<ptrdiff_t>(moduleCount);
        report.Text(isKnown ? module->name.data() : "?");
        report.Text("+0x");
        // With base 0x10000 a call at 0x11234 becomes +0x1234. Without a module the whole address
        // is written.
        report.Number(isKnown ? call - module->base : call, 16);
        // Writes a backslash and an n, because a JSON text can't hold a real line break.
        report.Text("\\n");
    }
}

void HandleSignal(int signal, siginfo_t* info, void*)
{
    // "FOLDER/SECONDS_crash.json"
    std::array<char, 24> digits;
    size_t first = digits.size();
    for (auto now = static_cast<uint64_t>(time(nullptr)); now > 0; now /= 10)
    {
        digits[--first] = static_cast<char>('0' + now % 10);
    }
    // Overwrites whatever follows the folder in path, so folderLength must be the end of the
    // folder with its slash.
    char* end =
        std::copy(digits.begin() + static_cast<ptrdiff_t>(first), digits.end(), path.data() + folderLength);
    constexpr std::string_view name = "_crash.json";
    *std::copy(name.begin(), name.end(), end) = 0;
    const int file = open(path.data(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file >= 0)
    {
        const Writer report(file);
        report.Text(R"({"name": "crash", "message": "signal )");
        report.Number(static_cast<uint64_t>(signal), 10);
        report.Text(R"(", "stack": ")");
        WriteCalls(report);
        report.Text("\"");
        // Either empty or starting with its own comma, so it can follow the stack directly.
        report.Text(descriptions[static_cast<size_t>(description.load())].data());
        report.Text("}\n");
        // The report should be on the disk before the signal ends the program.
        fsync(file);
        close(file);
    }
    // What failed fails again, and ends the program as it would have. What somebody sent has to be sent
    // again.
    sigaction(signal, &former[static_cast<size_t>(signal)], nullptr);
    // A positive code comes from the kernel: returning repeats the failing instruction. Otherwise
    // the signal is raised anew; it is blocked while this handler runs and arrives on return.
    if (info == nullptr || info->si_code <= 0)
    {
        raise(signal);
    }
}

} // namespace

void CrashSignals::Take(const std::filesystem::path& folder)
{
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    const std::string begin = folder.string() + "/";
    // The 64 bytes leave room for the file name: at most 20 digits, 11 characters of "_crash.json"
    // and the final zero make 32.
    if (error || begin.size() + 64 > path.size())
    {
        Log::Error("no crash can be reported to " + begin);
        return;
    }
    begin.copy(path.data(), begin.size());
    // A second Take changes only the folder. Setting the handlers again would store HandleSignal
    // itself as the former action.
    if (std::exchange(folderLength, begin.size()) != 0)
    {
        return; // the signals are taken
    }
    // Must come before the handlers are set. Libraries loaded later aren't in the table.
    dl_iterate_phdr(&AddModule, nullptr);
    std::array<void*, 1> call;
    backtrace(call.data(), 1); // its first call loads a library
    const stack_t own{
        .ss_sp = stack.data(), .ss_flags = 0, .ss_size = stack.size()}; // an overflow leaves none
    sigaltstack(&own, nullptr);
    for (const int signal : handled)
    {
        struct sigaction action = {};
        action.sa_sigaction = &HandleSignal;
        action.sa_flags = SA_ONSTACK | SA_SIGINFO;
        sigaction(signal, &action, &former[static_cast<size_t>(signal)]);
    }
}

void CrashSignals::Describe(std::string_view members)
{
    const int next = 1 - description.load();
    auto& text = descriptions[static_cast<size_t>(next)];
    text.fill(0);
    // Up to 4092 characters fit. Longer text leaves this side empty, and the report goes without
    // extra members.
    if (!members.empty() &&
        members.size() + 3 < text.size()) // else it would be cut in the middle of a member
    {
        text[0] = ',';
        members.copy(text.data() + 1, members.size());
    }
    // Switched last, so that a crash during the copying still reads the previous text whole.
    description = next;
}

} // namespace Engine
