// The document in front with its panes and bars; those behind it stay as they are, out of sight.
import { Button, Spinner } from '@fluentui/react-components';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { Pane } from '#pages/shared/document-view.ts';
import { ownTab } from '#pages/shared/editor/own-tab.ts';
import { closing } from '#pages/shared/editor/side-panes.ts';
import { FindBar } from '#pages/shared/find/find-bar.tsx';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import { GuardedPart } from '#pages/workbench/frame/guarded-part.tsx';
import { writesBeside } from '#pages/workbench/frame/keys/beside-documents.ts';
import { composesEarlyText } from '#pages/workbench/frame/keys/early-text.ts';
import { KindIcon } from '#pages/workbench/frame/kind-icon.tsx';
import { firstStop } from '#pages/workbench/frame/regions.ts';
import { useCommands, useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import type { DocumentTab, ReadyTab } from '#pages/workbench/state/tabs.ts';
import { IPC } from '#shared/channels.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';
import { tr } from '#types/tr.ts';
import { DocumentBars } from './document-bars.tsx';

/**
 * Ready tabs are all rendered, in front or not, so that their views keep their place and state. A
 * tab in another phase has nothing to keep and is rendered only in front. The key by tab id keeps
 * React from giving one tab's host element to another.
 */
export function DocumentArea() {
  const { tabs, front } = useStore(useWorkbench().tabs);
  return tabs.map(tab =>
    tab.phase === 'ready' ? (
      <OpenDocument key={tab.id} tab={tab} isFront={tab.id === front} />
    ) : (
      tab.id === front && <OtherTab key={tab.id} tab={tab} />
    ),
  );
}

/**
 * Ties a view, which draws into a plain element, to the life of its tab. The view's store says
 * which panes, find bar and dialog to show around it.
 */
function OpenDocument({ tab, isFront }: { readonly tab: ReadyTab; readonly isFront: boolean }) {
  const host = useRef<HTMLDivElement>(null);
  const { view, leaving = false } = tab;
  const { panes, find, dialog: ViewDialog } = useStore(view);
  // True until the first run of the effect that shows the view, so that opening a document can be
  // told from coming back to it.
  const isNew = useRef(true);
  // What mount returns becomes the effect's cleanup. This effect has to stand before the next one:
  // effects of a component run in order, and a view must be mounted before it is shown or focused.
  useLayoutEffect(() => view.mount(host.current!), [view]);
  useLayoutEffect(() => {
    // The view is told first whether it shows; who gets the keyboard is settled after that.
    view.shown(isFront);
    const { activeElement } = document;
    // The first that applies wins: text typed before the document was ready, then, only for a
    // newly opened one, writing beside the documents, and otherwise the view itself. A tab that is
    // leaving is passed over even in front.
    if (isFront && !leaving) composesEarlyText() || (isNew.current && writesBeside()) || view.focus();
    // The browser itself takes the keyboard from what is hidden or inert only with the next picture.
    else if (activeElement instanceof HTMLElement && host.current!.contains(activeElement))
      activeElement.blur();
    // Set at the end of the first run, whether or not the tab was in front. A document opened
    // behind another thus counts as known when it comes forward.
    isNew.current = false;
  }, [view, isFront, leaving]);
  return (
    <div className="document" hidden={!isFront} inert={leaving}>
      <Panes panes={panes} side="left" leave={() => view.focus()} />
      <main className="document-middle" data-region aria-label={tab.name}>
        <DocumentBars tab={tab} />
        <div className="document-host" data-document {...ownTab} ref={host} />
        {find && <FindBar find={find} />}
      </main>
      <Panes panes={panes} side="right" leave={() => view.focus()} />
      <GuardedPart>{isFront && ViewDialog && <ViewDialog />}</GuardedPart>
    </div>
  );
}

/**
 * Renders the panes of one side. The Escape handler sits on the whole pane, and React also hands
 * it keys from menus drawn elsewhere in the page, so it checks where the key was pressed before it
 * leaves.
 */
function Panes({
  panes,
  side,
  leave,
}: {
  readonly panes: readonly Pane[];
  readonly side: Pane['side'];
  /** Escape leads back to the document. */
  readonly leave: () => void;
}) {
  const workbench = useWorkbench();
  const commands = useCommands();
  return panes
    .filter(pane => pane.side === side)
    .map(({ id, title, heading, body: Body, takesKeys }) => {
      // A pane has a close button only if a command with its id exists: a pane "notes" looks for
      // "pane.notes".
      const hide = commands.get(`pane.${id}`);
      const name = heading?.() ?? title;
      return (
        <aside
          key={id}
          className="pane"
          data-side={side}
          data-region
          aria-label={name}
          onKeyDown={event => leaves(event) && leave()}
        >
          <header>
            <h2>{name}</h2>
            {hide && (
              <Button
                size="small"
                appearance="subtle"
                icon={<Icon name="Dismiss" />}
                aria-label={tr('Close {name}', { name })}
                onClick={() => {
                  // The pane is closed by the same command that the rest of the window uses. The
                  // focus then goes to the document, since the button that held it goes away with
                  // the pane.
                  workbench.runCommand(hide.id, closing);
                  leave();
                }}
              />
            )}
          </header>
          <div className="pane-body" ref={takesKeys ? enter : undefined}>
            <GuardedPart>
              <Body />
            </GuardedPart>
          </div>
        </aside>
      );
    });
}

/** Leads into a pane that opened, unless it did that itself. One that is still at work has the keyboard until it is done. */
function enter(body: HTMLElement | null): void {
  // React calls a ref with null when the element goes. As this function is the same at every
  // render, it runs only when the pane comes and goes, and doesn't pull the keyboard back on each
  // redraw.
  if (!body) return;
  // Watches a pane that had nothing to focus yet. While the body itself holds the focus, each
  // change looks for a first stop, and one that is found takes the keyboard and ends the watch. If
  // the person has gone elsewhere meanwhile, the watch ends without moving the focus.
  const work = new MutationObserver(() => {
    const isWaiting = document.activeElement === body;
    const stop = isWaiting ? firstStop(body) : undefined;
    if (stop || !isWaiting) work.disconnect();
    stop?.focus();
  });
  // Waiting for the next frame gives the pane's content the chance to take the focus itself. By
  // then the pane may also be gone again, which the next line checks.
  requestAnimationFrame(() => {
    if (!body.isConnected || body.contains(document.activeElement)) return;
    const stop = firstStop(body);
    if (stop) return stop.focus();
    // A plain div can't be focused without a tab index; -1 allows it from code but keeps it out of
    // the Tab order.
    body.tabIndex = -1;
    body.focus();
    work.observe(body, { childList: true, subtree: true });
  });
}

/** Not what opened from a pane, such as a menu, which Escape closes. */
const leaves = ({ key, currentTarget, target, defaultPrevented }: KeyboardEvent): boolean =>
  key === 'Escape' && !defaultPrevented && currentTarget.contains(target as Node);

/**
 * Stands in for a document that has no view: still opening, failed, or of a kind that can't be
 * shown.
 */
function OtherTab({ tab }: { readonly tab: Exclude<DocumentTab, ReadyTab> }) {
  const workbench = useWorkbench();
  const close = () => void workbench.close(tab.id);
  // A tab that is asleep looks like one that is loading, but has no stage to report.
  if (tab.phase === 'loading' || tab.phase === 'asleep')
    return (
      <main className="document-message" data-region>
        <Spinner label={tr('Opening “{name}”…', { name: tab.name })} labelPosition="below" />
        <p>{tab.phase === 'loading' && tab.stage}</p>
        <Button onClick={close}>{tr('Cancel')}</Button>
      </main>
    );
  // Trying again needs a path, so a failed document without one offers only to close it, unless it
  // has versions.
  const failed = tab.phase === 'failed';
  return (
    <main className="document-message" data-region>
      <KindIcon kind={tab.kind} size={56} />
      <h1>{tab.name}</h1>
      <p>{failed ? tab.error : cannotShow(tab.kind)}</p>
      <div className="document-message-actions">
        {failed && tab.filePath && (
          <Button appearance="primary" autoFocus onClick={() => workbench.openAgain(tab)}>
            {tr('Try Again')}
          </Button>
        )}
        {failed && tab.hasVersions && <EarlierVersions path={tab.filePath!} />}
        <Button onClick={close}>{tr('Close')}</Button>
      </div>
    </main>
  );
}

function EarlierVersions({ path }: { readonly path: string }) {
  const { questions } = useWorkbench();
  // The outcome isn't used here; only a failure is shown, as nothing else would tell the person of
  // it.
  const choose = () =>
    kestro()
      .request(IPC.openVersion, { path })
      .catch(error => questions.showError(error));
  return <Button onClick={choose}>{tr('Earlier Versions…')}</Button>;
}

function cannotShow(kind: DocumentKind): string {
  // Partial, so a kind without a name of its own falls back to the general words in the sentence
  // below.
  const names: Partial<Record<DocumentKind, string>> = {
    docx: tr('Word documents'),
    xlsx: tr('workbooks'),
    pptx: tr('presentations'),
    image: tr('pictures'),
    media: tr('video and sound'),
    pdf: tr('PDF files'),
  };
  return tr('kestro doesn’t show {kind} yet. The file stays as it is.', {
    kind: names[kind] ?? tr('files of this kind'),
  });
}
