// The pane that lists the files from which a document takes cells, tables, charts or objects.
import { Button } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { fileNameOf } from '#core/linked-files/linked-file.ts';
import type { DocumentView, ViewHost } from '#pages/shared/document-view.ts';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { useStore } from '#pages/shared/store.ts';
import type { LinkedFileState } from '#shared/channels/documents/linked-files.ts';
import { tr } from '#types/tr.ts';
import type { LinkDesk, LinkSource } from './link-desk.ts';

interface LinksPaneProps {
  readonly view: Pick<DocumentView, 'state' | 'subscribe'>;
  readonly host: Pick<ViewHost, 'showError'>;
  readonly desk: LinkDesk;
}

/**
 * Typed as a full record, so a new file state without a text here fails to compile.
 */
const stateTexts: Readonly<Record<LinkedFileState, string>> = {
  open: tr('Open ¦state of a file'),
  there: tr('On this computer'),
  unchecked: tr('On a network drive, not checked'),
  missing: tr('Not found'),
  nowhere: tr('Names no file on this computer'),
};

/** Names and places are written as numbers in addresses. */
function shownAddress(target: string): string {
  // A stray percent sign, as in `100%.xlsx`, makes `decodeURIComponent` throw.
  try {
    return decodeURIComponent(target);
  } catch {
    // The raw address is still better to show than none, and a throw here would break the whole
    // pane while it renders.
    return target;
  }
}

/** Where the file lies: a copy of it may lie elsewhere. */
function folderOf({ address }: LinkSource): string {
  const shown = shownAddress(address);
  const folder = shown.slice(0, shown.length - fileNameOf(shown).length).replace(/^file:\/\/(?=\/)/i, '');
  return folder || tr('In the folder of this document');
}

function LinksPane({ view, host, desk }: LinksPaneProps) {
  // Not shown anywhere: it is read so that an edit renders the pane again and makes the effect
  // below ask for the links anew.
  const { editGeneration } = useStore(view);
  const { part } = desk;
  const [sources, setSources] = useState<readonly LinkSource[]>();
  const [isBusy, setBusy] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each edit and each part may bring links or take some away
  useEffect(() => {
    // Each run of the effect has its own flag, cleared when the next run starts or the pane goes.
    // A slow answer from an earlier run therefore can't replace a newer list.
    let isShown = true;
    desk.sources().then(
      found => isShown && setSources(found),
      error => host.showError(error),
    );
    return () => {
      isShown = false;
    };
  }, [desk, host, editGeneration, part, isBusy]);
  // All buttons go through here. `isBusy` disables them while the work runs, and since the effect
  // depends on it, its return to false reads the list again, after failures too. What the desk
  // throws about refused files is shown by the host.
  const run = (work: () => Promise<void>) => {
    setBusy(true);
    work()
      .catch(error => host.showError(error))
      .finally(() => setBusy(false));
  };
  // Undefined until the first answer has come; an empty list is a real answer and gets its own
  // sentence.
  if (!sources) return null;
  if (sources.length === 0) return <p>{tr('This document takes nothing from other files.')}</p>;
  // Opening a source changes nothing in the document, so that button asks for `isBusy` alone and
  // works in read-only documents as well.
  const canChange = !desk.readOnly && !isBusy;
  return (
    <div className="links-pane">
      <Button size="small" disabled={!canChange} onClick={() => run(() => desk.updateAll())}>
        {tr('Update All')}
      </Button>
      {sources.map(source => (
        <section key={source.target} aria-label={fileNameOf(shownAddress(source.target))}>
          <h3>{fileNameOf(shownAddress(source.target))}</h3>
          <p>{folderOf(source)}</p>
          <p title={shownAddress(source.target)}>{stateTexts[source.state]}</p>
          <ul>
            {source.links.map(({ id, what }) => (
              <li key={id}>{what}</li>
            ))}
          </ul>
          <Button
            size="small"
            disabled={!canChange || source.links.every(({ isFixed }) => isFixed)}
            onClick={() => run(() => desk.update([source]))}
          >
            {tr('Update ¦what is old')}
          </Button>
          <Button size="small" disabled={!canChange} onClick={() => run(() => desk.changeSource(source))}>
            {tr('Change Source…')}
          </Button>
          <Button size="small" disabled={isBusy} onClick={() => run(() => desk.openSource(source))}>
            {tr('Open Source')}
          </Button>
          <Button size="small" disabled={!canChange} onClick={() => run(() => desk.break(source))}>
            {tr('Break Link')}
          </Button>
        </section>
      ))}
    </div>
  );
}

/** `around` is asked when the pane shows: the view may still be in the making. */
export const linksPane = (around: () => LinksPaneProps): SidePane => ({
  id: 'links',
  title: tr('Linked Files'),
  label: tr('Edit Links'),
  icon: 'LinkMultiple',
  side: 'right',
  body: () => <LinksPane {...around()} />,
});
