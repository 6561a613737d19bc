#pragma once

// The dirty flag of a save object says how soon its changes are written to the file. SetDirty() ignores a value that is less urgent than
// the current one. Saving resets the flag to NoChange. If the file cannot be written, the storage calls SetDirty(WithinOneSecond).
namespace Orvik::Saving::Dirty {

enum class DirtyFlag : int {
    NoChange = 0,
    Manual = 1,           // does not schedule a save: the changes wait for a call of Save() or for a more urgent flag
    OnPause = 2,          // at the latest when the application is paused or quits
    WithinOneSecond = 3,  // after about a second; earlier if another storage is due, or if the application is paused or quits
    OnEndOfFrame = 4,
    Immediate = 5,  // before SetDirty() returns, or a little later if SetDirty() is not called on the main thread
};

// The deadline for writing the file of a storage, from "not scheduled" to the most urgent.
enum class SavingTime : int { None = 0, ApplicationPaused = 1, OneSecond = 2, EndOfFrame = 3 };

class IDirtyFlag {
public:
    virtual ~IDirtyFlag() = default;
    virtual void SetDirty(DirtyFlag flag) = 0;
    virtual void ClearDirty() = 0;
    virtual bool IsDirty() const = 0;
    virtual Dirty::DirtyFlag DirtyFlag() const = 0;
};

}  // namespace Orvik::Saving::Dirty
