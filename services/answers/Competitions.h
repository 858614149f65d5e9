#pragma once

#include "services/Services.h"

/// Ends what is over: last week's competition, whose winners get their rewards. To be asked before anything of the new
/// week counts.
void EndCompetitions(Services& services);
