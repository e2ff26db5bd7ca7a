#pragma once
#include "platform/graphics/renderedImage.h"
#include "platform/scene/component.h"

/// What becomes of the whole picture of a camera before one sees it. An effect writes all of the destination.
class cameraEffect : public component {
public:
    bool useRenderEffect = true;

    virtual void renderEffect(ref<texture> /*source*/, ref<texture> /*destination*/, ref<camera> /*mainCamera*/) {}
};

/// Draws it through a material of the scene's choosing.
class customCameraEffect : public cameraEffect {
public:
    ref<material> mainMaterial;

    void renderEffect(ref<texture> source, ref<texture> destination, ref<camera>) override { drawImage(source, destination, mainMaterial); }
};

/// In large blocks.
class pixelCameraEffect : public cameraEffect {
public:
    ref<shader> mainShader;
    bool useEffectColor = false;
    color effectColor;
    std::string blockCountName = "BlockCount", blockSizeName = "BlockSize", colorName = "_TintColor";
    float BlockCount = 128;  ///< From left to right.
    void renderEffect(ref<texture> source, ref<texture> destination, ref<camera> mainCamera) override;

private:
    ref<material> mainMaterial;
};

/// Laid with the tiles of a picture that has them side by side, from dark to bright.
class solidCameraEffect : public cameraEffect {
public:
    ref<shader> mainShader;
    color regularColor;
    bool useEffectColor = false;
    color effectColor;
    ref<texture> mainTexture;
    std::string blockCountName = "BlockCount", blockSizeName = "BlockSize", tintColorName = "_TintColor", sprTexName = "_SprTex",
                colorName = "_Color";
    void renderEffect(ref<texture> source, ref<texture> destination, ref<camera> mainCamera) override;

private:
    ref<material> mainMaterial;
};
