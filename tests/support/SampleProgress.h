#pragma once

namespace Data {
class WorldProgressSO;
}

// What a long play leaves in the world progress: a generated world of that many levels, a checkpoint, comics.
void FillSampleProgress(Data::WorldProgressSO& progress, int levels);
