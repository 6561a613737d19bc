#pragma once

namespace Data {
class WorldProgressSO;
}

// Fills the save object with the progress of a player who has played for a long time: a world with `levelCount` levels, a checkpoint in the
// current level, and unlocked comic pages.
void FillSampleProgress(Data::WorldProgressSO& progress, int levelCount);
