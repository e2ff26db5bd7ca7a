#include "platform/graphics/inside/gpu.h"
#include "platform/scene/loading.h"
#include "tests/support/pictureTest.h"
#include <filesystem>

/// Who goes from scene to scene all evening has no more on his card, and no more open files, than after the first round.
class sceneChanges : public pictureTest {
protected:
    // what shows is no matter
    sceneChanges() : pictureTest(32, 18) {
        epoxy_glDrawElementsInstanced = [](GLenum, GLsizei, GLenum, const void*, GLsizei) {};
    }

    struct held {
        int textures = 0, buffers = 0, layouts = 0, targets = 0;
        long files = 0;
        bool operator==(const held&) const = default;
    };

    static held now() {
        held r;
        for (GLuint name = 1; name < 20000; ++name)
            r.textures += glIsTexture(name), r.buffers += glIsBuffer(name), r.layouts += glIsVertexArray(name),
                    r.targets += glIsFramebuffer(name);
        r.files = std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
        return r;
    }

    friend std::ostream& operator<<(std::ostream& to, const held& h) {
        return to << h.textures << " textures, " << h.buffers << " buffers, " << h.layouts << " layouts, " << h.targets << " targets, "
                  << h.files << " files";
    }
};

TEST_F(sceneChanges, leaveNothingBehind) {
    std::map<std::string, held> first;
    for (int i = 0; i < 25; ++i) {
        const std::string name = std::array{"home", "valley", "gallery"}[i % 3];
        loadScene(findOrListScene(name));
        frames(3);
        if (i >= 3) EXPECT_EQ(first.try_emplace(name, now()).first->second, now()) << name << ", change " << i;
    }
}
