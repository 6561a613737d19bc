#pragma once
#include <string>
#include <vector>

#include "engine/core/Callback.h"

namespace Orvik::Debugging::Cheats {

// A list of buttons, one for each value that a cheat accepts as its parameter.
class IParamPickList {
public:
    virtual ~IParamPickList() = default;
    virtual const std::vector<std::string>& ButtonNames() const = 0;
    virtual void Pick(int index) = 0;
};
class IParamPickListProvider {
public:
    virtual ~IParamPickListProvider() = default;
    virtual IParamPickList& ParamPickList() = 0;
    virtual std::string ParamDescription() const = 0;
    virtual void ClearList() = 0;
};

// Stores the values of a pick list with the texts of their buttons. Calls OnParamPicked with the value that is picked.
template <class T> class ParamPickList : public IParamPickList {
public:
    Engine::Callback<void(T)> OnParamPicked;

    void AddParam(std::string displayText, T parameter) {
        _buttonNames.push_back(std::move(displayText));
        _paramList.push_back(std::move(parameter));
    }
    const std::vector<std::string>& ButtonNames() const override { return _buttonNames; }
    void Pick(int index) override {
        const bool isValid = index >= 0 && static_cast<std::size_t>(index) < _paramList.size();
        if (isValid && OnParamPicked) OnParamPicked(_paramList[static_cast<std::size_t>(index)]);
    }

private:
    std::vector<std::string> _buttonNames;
    std::vector<T> _paramList;
};

}  // namespace Orvik::Debugging::Cheats
