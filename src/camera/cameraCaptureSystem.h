#pragma once
#include "blocks/confirmation.h"
#include "camera/captureSlot.h"

class camera;
class gameManager;
class texture;
class uiImage;
class uiScrollBar;
class uiScrollView;

/// The player's photographs: takes them, keeps them as files, and shows all that lie in their folder.
class cameraCaptureSystem : public component {
public:
    bool useScreenResolution = false;
    vector2 captureResolution{1280, 720};
    color disableButtonsColor, originalColor;  ///< Of the buttons that can't be used now, and can.
    bool galleryOpened = false;
    int currentCaptureIndex = -1;
    ref<uiScrollView> captureListScrollRect;
    ref<sceneObject> captureSlotTemplate;
    ref<uiScrollBar> scrollBar;
    ref<sceneObject> expandedCaptureMenu;
    ref<uiRawImage> expandedCaptureImage;
    ref<uiImage> expandButton, deleteButton;
    ref<sceneObject> emptyGalleryText;  ///< Shown while there are none.
    ref<camera> customCameraForEditorCaptures;
    bool useRelativePath = false;
    std::string captureFolderName = "Captures", captureFileName = "Photo";
    bool canDelete = false, canExpand = false;
    std::vector<shared<captureButtonInfo>> captureList;
    ref<gameManager> gameSystemManager;

    void setMainSettings();
    void checkSettings();
    std::string getDataPath() const;
    void takeCapture(ref<camera> currentCamera);
    void takeCaptureWithCameraEditor();

    void loadCaptures();
    void addCaptureSlot(int index, const std::string& fileName);
    void getSaveButtonSelected(ref<uiButton> button);
    void changeButtonsColor(bool deleteState, bool expandState);

    void openCaptureGallery() { openOrCloseCapturesGallery(true); }

    void openOrCloseCapturesGallery(bool state);

    void closeCaptureGallery() { openOrCloseCapturesGallery(false); }

    void expandCapture();

    void expandNextCapture() { browse(1); }

    void expandPreviousCapture() { browse(-1); }

    void closeExpandCaptureMenu();
    void pressDelete(ref<uiButton> button);  ///< In the list or in the large view: asks first, and deletes when it is pressed again.
    void deleteCapture();
    void deleteExpandedCapture();
    void destroyCaptureSlot(int slotIndex);

protected:
    void start() override;
    void frame() override;
    void removedFromScene() override;

private:
    void browse(int by);
    void selectCapture(const ref<uiButton>& button);
    void deleteFileAndSlot();
    void updateExpandedImage();
    void scrollToStart();
    void updateEmptyGalleryText();
    std::string newFileName() const;
    confirmation deleteConfirmation;
    std::string currentSaveDataPath;      // with a slash at its end
    std::vector<std::string> shownFiles;  // as the gallery has them
    std::vector<ref<texture>> pictures;   // its own, to be discarded with it
    ref<texture> expandedPicture;
};
