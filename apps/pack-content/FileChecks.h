#pragma once

#include "ListedFiles.h"

namespace Skelder {

// Checks what can be seen in a file alone: its syntax, and then the records of the match.
void CheckSyntax(const ListedFiles& content, Mistakes& mistakes);
void CheckRecords(ListedFiles& content, Mistakes& mistakes);

}  // namespace Skelder
