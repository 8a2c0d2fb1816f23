#pragma once

#include "editor/shell/PluginWrapperEditorWithToolbar.h"
#include "ui/binding/DrexPluginDataModel.h"
#include "ui/pages/PageDescription.h"

namespace Zel {

class GuiScriptablePage;

// The editor that page files describe: the toolbar, and below it a page that is built anew at every change of
// the scale. Message thread.
class PluginWrapperScriptedUIEditor final : public PluginWrapperEditorWithToolbar {
public:
    // Null if the description isn't valid or its page can't be built.
    static std::unique_ptr<PluginWrapperScriptedUIEditor> create(const EditorServices& services,
                                                                 const InstalledPage& installed);
    ~PluginWrapperScriptedUIEditor() override;

    void resized() override;

private:
    PluginWrapperScriptedUIEditor(const EditorServices& services, const InstalledPage& installed);

    void setGuiScale(float scale) override;  // keeps the old page if the new one can't be built
    void fitToPage();
    void offerParameters();

    PluginWrapper& wrapper;
    PluginThreadQueues& queues;
    const PageDescription description;
    const float pageFileScale;
    ProgramEditParameterMap parameterMap;  // for pages with program-edit slots
    PluginWrapperRelay namesRelay;
    DrexPluginDataModel dataModel;
    std::unique_ptr<GuiScriptablePage> page;
};

}  // namespace Zel
