// Pages in front of the window's documents: those that the agent made, and those of the internet.
import { Button } from '@fluentui/react-components';
import { kestro } from '#bridge/kestro.ts';
import { ArtifactFrame } from '#pages/chat/transcript/artifact-frame.tsx';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import { type ArtifactTab, pageTabs, showArtifact } from '#pages/workbench/state/page-tabs.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { WebPage } from './web-page.tsx';

/**
 * Draws web pages and the agent's pages from one list. The front id comes from the same store as
 * the documents', so a page and a document are not in front together.
 */
export function PageArea() {
  // Both stores are read at every render, in this order, as React asks of hooks.
  const { front } = useStore(useWorkbench().tabs);
  // Those behind it stay as they are, with what the person did in them.
  return useStore(pageTabs).map(tab =>
    'browserId' in tab ? (
      <WebPage key={tab.id} tab={tab} isFront={tab.id === front} />
    ) : (
      <Page key={tab.id} tab={tab} isFront={tab.id === front} />
    ),
  );
}

/**
 * An agent's page with its bar. When it is behind, it is hidden and not removed, so its frame
 * isn't loaded anew.
 */
function Page({
  tab: { name, artifact },
  isFront,
}: {
  readonly tab: ArtifactTab;
  readonly isFront: boolean;
}) {
  const workbench = useWorkbench();
  const { questions } = workbench;
  const save = () => {
    // The title is left out of the request; the other fields say which artifact is meant.
    const { title: _, ...place } = artifact;
    // A result without a path brings no message, and a failure is shown as an error.
    kestro()
      .request(IPC.exportArtifact, place)
      .then(path => path && questions.notify(tr('Saved as “{path}”.', { path })))
      .catch(error => questions.showError(error));
  };
  const rename = async () => {
    // The first button carries out the renaming and the second gives it up.
    const buttons = [tr('Rename'), tr('Cancel')];
    const title = await questions.askText({ kind: 'text', message: tr('New name'), text: name, buttons });
    // Ends here when no text came back or it holds only blanks, so a page can't lose its name.
    if (!title?.trim()) return;
    await kestro().request(IPC.renameArtifact, { ...artifact, title });
    // Runs only after the request has succeeded, so a failed renaming leaves the tab with its old
    // name.
    showArtifact(workbench, { ...artifact, title: title.trim() });
  };
  return (
    <div className="document" hidden={!isFront}>
      <main className="document-middle artifact-page" data-region aria-label={name}>
        <div className="artifact-bar">
          <span>{tr('The agent made this page. It can’t reach your files or the internet.')}</span>
          <Button size="small" onClick={() => void rename().catch(error => questions.showError(error))}>
            {tr('Rename…')}
          </Button>
          <Button size="small" icon={<Icon name="Save" />} onClick={save}>
            {tr('Export…')}
          </Button>
        </div>
        <ArtifactFrame page={artifact} />
      </main>
    </div>
  );
}
