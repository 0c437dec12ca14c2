// The window's documents as tabs: chosen, closed, and dragged into another order.
import {
  Button,
  Menu,
  MenuItem,
  MenuItemRadio,
  MenuList,
  MenuPopover,
  MenuTrigger,
  Spinner,
} from '@fluentui/react-components';
import { type KeyboardEvent, type PointerEvent, type ReactElement, useEffect, useRef } from 'react';
import { kestro, type ScreenPoint } from '#bridge/kestro.ts';
import { writeClipboard } from '#pages/shared/clipboard/clipboard.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import { chatSide, filesSide } from '#pages/workbench/state/chat-side.ts';
import { openWebPage, pageTabs } from '#pages/workbench/state/page-tabs.ts';
import { type DocumentTab, isUnsaved, type ReadyTab } from '#pages/workbench/state/tabs.ts';
import type { Workbench } from '#pages/workbench/state/workbench.ts';
import { IPC } from '#shared/channels.ts';
import { sameStart, toldApart } from '#shared/documents/told-apart.ts';
import { tr } from '#types/tr.ts';
import { KindIcon } from './kind-icon.tsx';
import { PageTabButtons } from './page-tab-buttons.tsx';
import { useCommands, useWorkbench } from './use-workbench.ts';

/**
 * Draws the strip of document tabs with the page tabs behind them, then a menu of all tabs and one
 * for new documents. The workbench's store holds the order and the front tab, and clicks, keys and
 * drags only call the workbench, after which the store's change redraws the strip. A drag reads
 * the places of the tabs from the page itself and either moves the tab within the strip or hands
 * it out of the window. Names are worked out over all tabs together, so that equal ones can be
 * told apart.
 */
export function TabStrip() {
  const workbench = useWorkbench();
  const { tabs, front } = useStore(workbench.tabs);
  const strip = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Tells how many tabs have their middle left of a point on the screen. With the window at 50,
    // a tab from 100 to 300 has its middle at 250 and counts for a point at 300.
    workbench.tabsBefore = point =>
      [...strip.current!.querySelectorAll('.tab')].filter(tab => {
        const { left, width } = tab.getBoundingClientRect();
        return screenX + left + width / 2 < point.x;
      }).length;
  }, [workbench]);
  const moveFocus = (event: KeyboardEvent<HTMLDivElement>) => {
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    if (!step) return;
    workbench.showBeside(step as 1 | -1);
    // The newly chosen tab is marked as selected only after React has drawn again, so the focus
    // waits for the next frame.
    requestAnimationFrame(() => strip.current?.querySelector<HTMLElement>('[aria-selected=true]')?.focus());
  };
  // In the order of `tabs`, which is why a tab finds its name by its place.
  const names = toldApart(tabs.map(({ name, filePath: path }) => ({ name, path })));
  return (
    <>
      <div
        ref={strip}
        className="tab-strip"
        role="tablist"
        aria-label={tr('Documents')}
        onKeyDown={moveFocus}
        onWheel={event => event.currentTarget.scrollBy({ left: event.deltaX || event.deltaY })}
      >
        {tabs.map((tab, place) => (
          <DocumentTabButton key={tab.id} tab={tab} names={names} place={place} isFront={tab.id === front} />
        ))}
        <PageTabButtons />
      </div>
      <AllTabs />
      <NewMenu />
    </>
  );
}

function DocumentTabButton({
  tab,
  names,
  place,
  isFront,
}: {
  readonly tab: DocumentTab;
  /** What all tabs are called. */
  readonly names: readonly string[];
  /**
   * The index into `names`. The first tab also takes the Tab key while no document is in front, so
   * the strip stays reachable.
   */
  readonly place: number;
  readonly isFront: boolean;
}) {
  const workbench = useWorkbench();
  const element = useRef<HTMLDivElement>(null);
  // Also when the window gets narrower, or further tabs open.
  useEffect(() => {
    if (!isFront) return;
    const reveal = () => element.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    const resized = new ResizeObserver(reveal);
    // The parent is the strip. An observer also reports once when it starts, so a tab that comes
    // to the front is scrolled into view at once.
    resized.observe(element.current!.parentElement!);
    return () => resized.disconnect();
  }, [isFront]);
  // Shared by the middle click, the Delete key and the cross.
  const close = () => void workbench.close(tab.id);
  return (
    <div className="tab" data-front={isFront} ref={element}>
      <TabMenu tab={tab}>
        <button
          type="button"
          role="tab"
          aria-selected={isFront}
          tabIndex={isFront || (place === 0 && !workbench.front()) ? 0 : -1}
          title={tab.filePath ?? tab.name}
          onClick={() => workbench.show(tab.id)}
          onAuxClick={event => event.button === 1 && close()}
          onKeyDown={event => event.key === 'Delete' && close()}
          onPointerDown={event =>
            startDrag(
              event,
              to => workbench.move(tab.id, to),
              point => void dragOut(workbench, tab.id, point),
            )
          }
        >
          {tab.phase === 'loading' ? <Spinner size="extra-tiny" /> : <KindIcon kind={tab.kind} />}
          <TabName name={names[place]!} names={names} />
          {tab.phase === 'ready' && <TabRemark tab={tab} />}
        </button>
      </TabMenu>
      <TabEnd tab={tab} close={close} />
    </div>
  );
}

/** Where there is no room for all of it, the part that differs from other tabs stays. */
function TabName({ name, names }: { readonly name: string; readonly names: readonly string[] }) {
  // The longest start shared with any differently named tab. The same name counts as 0, so a tab
  // isn't compared with itself, and the leading 0 serves a lone tab.
  const alike = Math.max(0, ...names.map(other => (other === name ? 0 : sameStart(name, other))));
  if (alike < leastAlike) {
    return (
      <span className="tab-name">
        <span>{name}</span>
      </span>
    );
  }
  // The name is cut where it stops being alike: with 9 shared characters, the first nine go into
  // one span and the rest into another. Screen readers skip the pieces, and the whole name stands
  // in a span of its own.
  return (
    <>
      <span className="unseen">{name}</span>
      <span className="tab-name" aria-hidden="true">
        <span className="tab-alike">{name.slice(0, alike)}</span>
        <span>{name.slice(alike)}</span>
      </span>
    </>
  );
}

/** What tells a tab from another one of the same name. */
function TabRemark({ tab: { document } }: { readonly tab: ReadyTab }) {
  // Read before any condition, as a hook must be.
  const recovered = useStore(useWorkbench().recovered);
  // Once it is saved, it is a file like others.
  const isRecovered = document.filePath === null && recovered.some(({ docId }) => docId === document.docId);
  // Recovered goes before read-only when both hold. The empty string is returned as it is and
  // draws nothing.
  const remark = isRecovered ? tr('Recovered') : document.readOnly ? tr('Read-Only') : '';
  return remark && <span className="tab-remark">{remark}</span>;
}

/**
 * In characters; names that share fewer at their start stay in one piece.
 */
const leastAlike = 6;

/** All tabs by their whole names, for who has more than fit. */
function AllTabs() {
  const workbench = useWorkbench();
  const { tabs, front } = useStore(workbench.tabs);
  // With a single tab there is nothing to choose from, so the menu is left out.
  if (tabs.length < 2) return null;
  const names = toldApart(tabs.map(({ name, filePath: path }) => ({ name, path })));
  return (
    <Menu hasIcons checkedValues={{ front: front ? [front] : [] }}>
      <MenuTrigger disableButtonEnhancement>
        <Button
          className="new-tab"
          appearance="subtle"
          size="small"
          icon={<Icon name="ChevronDown" />}
          title={tr('All documents')}
        />
      </MenuTrigger>
      <MenuPopover>
        <MenuList>
          {tabs.map(({ id, kind }, at) => (
            <MenuItemRadio
              key={id}
              name="front"
              value={id}
              icon={<KindIcon kind={kind} />}
              onClick={() => workbench.show(id)}
            >
              {names[at]}
            </MenuItemRadio>
          ))}
        </MenuList>
      </MenuPopover>
    </Menu>
  );
}

/** Opens at a right click, or the menu key on the tab. */
function TabMenu({ tab, children }: { readonly tab: DocumentTab; readonly children: ReactElement }) {
  const workbench = useWorkbench();
  const { tabs } = useStore(workbench.tabs);
  const closeOthers = async () => {
    // One after another, since closing may have to ask. The first close that doesn't succeed ends
    // the loop, and the tabs after it stay open.
    for (const other of tabs) if (other !== tab && !(await workbench.close(other.id))) return;
  };
  return (
    <Menu openOnContext>
      <MenuTrigger disableButtonEnhancement>{children}</MenuTrigger>
      <MenuPopover>
        <MenuList>
          <MenuItem onClick={() => void workbench.close(tab.id)}>{tr('Close')}</MenuItem>
          <MenuItem disabled={tabs.length < 2} onClick={() => void closeOthers()}>
            {tr('Close Others')}
          </MenuItem>
          <MenuItem
            disabled={tab.phase !== 'ready' && tab.phase !== 'asleep'}
            onClick={() => void workbench.moveOut(tab.id)}
          >
            {tr('Move to New Window')}
          </MenuItem>
          <MenuItem
            disabled={tab.filePath === null}
            onClick={() => void writeClipboard({ text: tab.filePath ?? '' })}
          >
            {tr('Copy Path')}
          </MenuItem>
        </MenuList>
      </MenuPopover>
    </Menu>
  );
}

/** A dot while there is unsaved work, which gives way to the close button under the pointer. */
function TabEnd({ tab, close }: { readonly tab: DocumentTab; readonly close: () => void }) {
  return (
    <span className="tab-end">
      {tab.phase === 'ready' && <UnsavedMark tab={tab} />}
      <button
        type="button"
        className="tab-close"
        tabIndex={-1}
        aria-label={tr('Close {name}', { name: tab.name })}
        onClick={close}
      >
        <Icon name="Dismiss" />
      </button>
    </span>
  );
}

function UnsavedMark({ tab }: { readonly tab: ReadyTab }) {
  // The value isn't used; the subscription draws the mark again when the view changes, since `tab`
  // itself can stay the same object.
  useStore(tab.view);
  if (!isUnsaved(tab)) return null;
  // `behind` chooses the text and also goes into the markup as `data-behind`.
  const told = tab.behind ? tr('AutoSave couldn’t write the last changes') : tr('Unsaved changes');
  return <span className="unsaved-mark" data-behind={tab.behind} role="img" title={told} />;
}

/** A window that has nothing left to show goes with its last tab. */
async function dragOut(workbench: Workbench, id: string, point: ScreenPoint): Promise<void> {
  const hasLeft = await workbench.moveOut(id, point);
  // Counted after the wait, when the tab has already left the store. Pages count as well as
  // documents.
  const others = workbench.tabs.state().tabs.length + pageTabs.state().length;
  // An open chat or files pane keeps the window, too.
  if (hasLeft && others === 0 && !chatSide.state().isOpen && !filesSide.state())
    kestro().message(IPC.windowLeft, undefined);
}

/** The tab takes the place of the one below the pointer; let go outside, it leaves the window. */
function startDrag(
  event: PointerEvent<HTMLElement>,
  moveTo: (place: number) => void,
  moveOut: (point: ScreenPoint) => void,
): void {
  // Only the main button drags; the middle one closes and the right one opens the menu.
  if (event.button !== 0) return;
  const strip = event.currentTarget.closest('.tab-strip')!;
  // The button has to be a direct child of its `.tab` element. With a wrapper between them, the
  // dragged tab wouldn't be found in the list below.
  const dragged = event.currentTarget.parentElement!;
  const move = ({ clientX }: globalThis.PointerEvent) => {
    // Read again at each move, because an earlier move may have changed the order.
    const tabs = [...strip.querySelectorAll('.tab')];
    const from = tabs.indexOf(dragged);
    const to = tabs.findIndex(tab => {
      const { left, right, width } = tab.getBoundingClientRect();
      // Keeps a wider neighbour from swapping back and forth. Drag a tab at 100 to 200 over one at
      // 200 to 380: the margin is 80, so they swap at 280, just where the dragged tab then begins.
      // A swap at 210 would leave the pointer on the neighbour again.
      const margin = tab === dragged ? 0 : Math.max(0, width - dragged.clientWidth);
      // The margin applies only to tabs right of the dragged one, where the comparison gives 1; to
      // the left it gives 0.
      return clientX >= left + margin * Number(from < tabs.indexOf(tab)) && clientX < right;
    });
    // No tab under the pointer gives -1, and the order stays.
    if (to >= 0 && to !== from) moveTo(to);
  };
  // One signal takes all three window listeners away together, whether the drag ends by release or
  // by cancelling.
  const end = new AbortController();
  const options = { signal: end.signal };
  // Moves and the release still arrive when the pointer has left the window, which is what makes
  // dragging out possible.
  event.currentTarget.setPointerCapture(event.pointerId);
  addEventListener('pointermove', move, options);
  // A cancelled drag keeps the order reached so far and doesn't move the tab out.
  addEventListener('pointercancel', () => end.abort(), options);
  addEventListener(
    'pointerup',
    ({ clientX, clientY, screenX, screenY }) => {
      end.abort();
      const isOutside = clientX < 0 || clientY < 0 || clientX > innerWidth || clientY > innerHeight;
      // Whether the tab is outside is judged in the window's coordinates, but the point goes on in
      // those of the screen, the ones `tabsBefore` compares with.
      if (isOutside) moveOut({ x: screenX, y: screenY });
    },
    options,
  );
}

/**
 * In the order of the menu. Each id needs its entry among the commands, or NewMenu throws as it
 * renders, even with the menu closed.
 */
const newCommands = ['file.newWord', 'file.newWorkbook', 'file.newPresentation', 'file.newText', 'file.open'];

/**
 * Labels and icons come from the commands, and only the web page entry, which isn't run as a
 * command, has its own here.
 */
function NewMenu() {
  const workbench = useWorkbench();
  const commands = useCommands();
  return (
    <Menu>
      <MenuTrigger disableButtonEnhancement>
        <Button
          className="new-tab"
          appearance="subtle"
          size="small"
          icon={<Icon name="Add" />}
          aria-label={tr('New or open')}
          data-choice="new"
        />
      </MenuTrigger>
      <MenuPopover>
        <MenuList>
          {newCommands
            .map(id => commands.get(id)!)
            .map(({ id, label, icon }) => (
              <MenuItem key={id} icon={<Icon name={icon} />} onClick={() => workbench.runCommand(id)}>
                {label}
              </MenuItem>
            ))}
          <MenuItem icon={<Icon name="Globe" />} onClick={() => void openWebPage(workbench)}>
            {tr('Web Page…')}
          </MenuItem>
        </MenuList>
      </MenuPopover>
    </Menu>
  );
}
