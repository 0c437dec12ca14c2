// The work that a crash left, opened again: which document came from which file.
import { Button } from '@fluentui/react-components';
import { kestro } from '#bridge/kestro.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { useStore } from '#pages/shared/store.ts';
import { KindIcon } from '#pages/workbench/frame/kind-icon.tsx';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import { IPC } from '#shared/channels.ts';
import { fileKindOf } from '#shared/documents/file-kind.ts';
import { tr } from '#types/tr.ts';

/**
 * Both times in an entry go through here, so they follow the region from the settings; a change of
 * it shows at the next render.
 */
const timeText = (time: number) =>
  new Date(time).toLocaleString(region(), { dateStyle: 'short', timeStyle: 'medium' });

export function RecoveryPane() {
  const workbench = useWorkbench();
  const entries = useStore(workbench.recovered);
  // Who saved a document finds it here under its new name and place.
  useStore(workbench.tabs);
  if (entries.length === 0) return null;
  // Emptying the list is what takes the pane away, since the store renders it again with nothing
  // to show. The message over the bridge goes out without an answer being waited for.
  const close = () => {
    workbench.recovered.set([]);
    kestro().message(IPC.dismissRecovery, undefined);
  };
  /** Who chooses the one in front goes on typing in it, too. */
  const show = (docId: string) => {
    // The document is brought to the front before its view gets the keyboard. Where `ready`
    // answers nothing, the tab is shown and the focus is skipped.
    workbench.showDocument(docId);
    workbench.ready(docId)?.view.focus();
  };
  return (
    <aside className="pane recovery-pane" data-region aria-label={tr('Document Recovery')}>
      <header>
        <h2>{tr('Document Recovery')}</h2>
      </header>
      <div className="pane-body">
        <p>
          {tr('kestro kept these unsaved documents. Look at each one, and save those that you want to keep.')}
        </p>
        <ul className="recovered">
          {entries.map(({ docId, name, source, keptAt, savedAt }) => {
            // Looked up at each render, so the tab's present name and path win over those of the
            // entry. Until the tab is ready, the entry's own `name` and `source` stand in the
            // list.
            const tab = workbench.ready(docId);
            // A document without a source that is saved as /a/one.txt shows that path from then
            // on; with neither path, the entry reads as never saved.
            const path = tab?.filePath ?? source;
            return (
              <li key={docId}>
                <button type="button" onClick={() => show(docId)}>
                  <KindIcon kind={fileKindOf(name)} size={20} />
                  <span>{tab?.name ?? name}</span>
                  <small title={path}>{path ?? tr('Never saved')}</small>
                  {keptAt && <small>{tr('Last work: {time}', { time: timeText(keptAt) })}</small>}
                  {savedAt && <small>{tr('File saved: {time}', { time: timeText(savedAt) })}</small>}
                </button>
              </li>
            );
          })}
        </ul>
        <Button onClick={close}>{tr('Close')}</Button>
      </div>
    </aside>
  );
}
