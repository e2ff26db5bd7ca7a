#pragma once
#include "platform/scene/component.h"

/// What a scanner tells of its object. It may keep a record of it in a file of the player's.
class scanElementInfo : public component {
public:
    /// Also as the file has it.
    struct elementInfo {
        std::string name, info;
        bool read = false;  ///< It has been scanned.
        int id = 0;         ///< In the file, from 1.
    };

    using list = std::vector<shared<elementInfo>>;
    elementInfo dataObject;
    ref<sceneObject> dataSceneObject;  ///< Whose weak spots are shown with it.
    bool useEventFunction = false;
    event<> eventFunction;
    bool added = false;  ///< The file has it.

    bool isScanned() const { return dataObject.read; }

    void scanObject();

    void saveElement();
    void removeELement();
    void readDataBase() const;                     ///< Prints it.
    list getList() const;                          ///< Empty while there is no file.
    bool saveList(const list& elementList) const;  ///< False: the file is as it was.
};
