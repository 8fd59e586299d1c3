#include "client/services/CrashFiles.h"

namespace Client
{

namespace
{

CrashReporter* current = nullptr;

} // namespace

CrashReporter& LMCrashReportController::Get()
{
    static CrashFiles files;
    return current != nullptr ? *current : files;
}

void LMCrashReportController::Use(CrashReporter* service)
{
    current = service;
}

} // namespace Client
