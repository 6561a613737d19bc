#pragma once

// How soon changes of a save object are written to its file. SetDirty raises the flag but never lowers it; writing the file resets it.
namespace Orvik::Saving::Dirty {

enum class DirtyFlag : int {
    NoChange = 0,
    Manual = 1,           // only when Save() is called or a higher flag is raised
    OnPause = 2,          // at the latest when the application is paused or quits
    WithinOneSecond = 3,  // earlier if the application is paused or quits
    OnEndOfFrame = 4,
    Immediate = 5,  // before SetDirty returns, if it is called on the main thread
};

// The latest time at which a storage is written, from "not scheduled" to the most urgent.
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
