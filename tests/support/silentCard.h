#pragma once
#include "platform/graphics/inside/gpu.h"
#include <functional>

/// While it lives, the graphics card is given nothing to do: in software that would drown everything else. Shaders are
/// compiled all the same, and counted.
class silentCard {
public:
    silentCard() {
        programs = 0;
        glLinkProgram(0);  // looked up at its first call, which finds itself replaced otherwise
        static const auto link = epoxy_glLinkProgram;
        speakAgain_.push_back([] { epoxy_glLinkProgram = link; });
        epoxy_glLinkProgram = [](GLuint which) { ++programs, link(which); };
        silence(epoxy_glActiveTexture), silence(epoxy_glBindTexture), silence(epoxy_glTexImage2D), silence(epoxy_glTexSubImage2D),
                silence(epoxy_glTexStorage2D);
        silence(epoxy_glTexParameteri), silence(epoxy_glPixelStorei), silence(epoxy_glGenerateMipmap), silence(epoxy_glCopyTexSubImage2D);
        silence(epoxy_glBindBuffer), silence(epoxy_glBindBufferBase), silence(epoxy_glBufferData), silence(epoxy_glBufferSubData);
        silence(epoxy_glBindVertexArray), silence(epoxy_glEnableVertexAttribArray), silence(epoxy_glVertexAttribPointer),
                silence(epoxy_glVertexAttribDivisor);
        silence(epoxy_glBindFramebuffer), silence(epoxy_glBindRenderbuffer), silence(epoxy_glBlitFramebuffer), silence(epoxy_glClear),
                silence(epoxy_glClearColor);
        silence(epoxy_glRenderbufferStorage), silence(epoxy_glRenderbufferStorageMultisample), silence(epoxy_glFramebufferRenderbuffer),
                silence(epoxy_glFramebufferTexture2D);
        silence(epoxy_glUseProgram), silence(epoxy_glUniform1i), silence(epoxy_glUniform1f), silence(epoxy_glUniform2f),
                silence(epoxy_glUniform4f);
        silence(epoxy_glUniform2fv), silence(epoxy_glUniform3fv), silence(epoxy_glUniform4fv), silence(epoxy_glUniformMatrix4fv);
        silence(epoxy_glEnable), silence(epoxy_glDisable), silence(epoxy_glDepthMask), silence(epoxy_glDepthFunc),
                silence(epoxy_glBlendFuncSeparate);
        silence(epoxy_glCullFace), silence(epoxy_glFrontFace), silence(epoxy_glViewport), silence(epoxy_glScissor),
                silence(epoxy_glPolygonOffset);
        silence(epoxy_glDrawArrays), silence(epoxy_glDrawElements), silence(epoxy_glDrawElementsInstanced);
    }

    ~silentCard() {
        for (const auto& back : speakAgain_) back();
    }

    silentCard(const silentCard&) = delete;
    static inline int programs = 0;  ///< Made since then.

private:
    template <class... A>
    void silence(void (*&call)(A...)) {
        speakAgain_.push_back([&call, real = call] { call = real; });
        call = [](A...) {};
    }

    std::vector<std::function<void()>> speakAgain_;
};
