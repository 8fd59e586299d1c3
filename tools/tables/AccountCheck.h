#pragma once

#include "tools/packer/ContentFiles.h"
#include "tools/tables/ContentTables.h"

namespace Tools
{

/// Looks up what the accounts name that players begin with, those who can be called, and what trials pay (the
/// files below server/). What isn't there is an error in the log.
void CheckAccounts(const TableRows& tables, const ContentFiles& files);

} // namespace Tools
