#pragma once

// When a change is written. A save object raises the flag that its change needs and never clears it; the highest raised one counts.
namespace Orvik::Saving::Dirty {

enum class DirtyFlag : int {
    NoChange = 0,
    Manual = 1,           // only by an explicit save or together with a higher flag
    OnPause = 2,          // when the application goes to the background or quits
    WithinOneSecond = 3,  // also on pause and quit
    OnEndOfFrame = 4,
    Immediate = 5,  // inside the call
};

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
