// The whole window: its menu and tabs above, the document or the Start screen in the middle, the status below.
import {
  FluentProvider,
  type PositioningConfigurationFn,
  PositioningConfigurationProvider,
} from '@fluentui/react-components';
import {
  lazy,
  Suspense,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { kestro } from '#bridge/kestro.ts';
import { settings } from '#pages/shared/settings/settings.ts';
import { useStore } from '#pages/shared/store.ts';
import { say } from '#pages/shared/surface/say.ts';
import { StartScreen } from '#pages/workbench/start/start-screen.tsx';
import { CommandsNow } from '#pages/workbench/state/commands-now.ts';
import { menuLeaves, type ShownItem, shownMenu } from '#pages/workbench/state/menu-model.ts';
import { isUnsaved, settingsPage } from '#pages/workbench/state/tabs.ts';
import type { Workbench } from '#pages/workbench/state/workbench.ts';
import { darkTheme, lightTheme } from '#pages/workbench/theme.ts';
import type { RecentDocument } from '#shared/channels/documents/recent.ts';
import type { WindowStart } from '#shared/channels/window.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { GuardedPart } from './guarded-part.tsx';
import { dialogInFront, useDialogFocus } from './keys/dialog-focus.ts';
import { DocumentKeys } from './keys/document-keys.ts';
import { useKeyTips } from './keys/key-tips.ts';
import { keyAction } from './keys/keyboard.ts';
import { pressBehindTyped } from './keys/late-keys.ts';
import { toldCommand } from './keys/told-command.ts';
import { asksSomething, TypedAhead } from './keys/typed-ahead.ts';
import { laterParts } from './loaded-later.ts';
import { MenuBar } from './menu-bar.tsx';
import { Notices } from './notices.tsx';
import { focusRegion, followRegions } from './regions.ts';
import { ChatButton } from './sides/chat-button.tsx';
import { StatusBar } from './status-bar.tsx';
import { TabStrip } from './tab-strip.tsx';
import { useCommands, useFrontView, useWorkbench, WorkbenchProvider } from './use-workbench.ts';

/**
 * Puts the theme and the shared workbench around the frame, draws the parts of the frame and
 * connects them with the keyboard and the main process. Choices from menu, keys and main process
 * meet in `useMenu`: a command of the page goes through `workbench.runCommand`, any other item
 * goes back to the main process as a message. The hooks that read the workbench need the provider
 * above them, which is why `Frame` stands apart from `WorkbenchWindow`. The settings page is
 * fetched when it is first drawn.
 */
const SettingsPage = lazy(() => import('#pages/workbench/settings/settings-page.tsx'));

interface FirstContent {
  readonly start: WindowStart;
  /** The recent files as they were when the window opened. */
  readonly recent?: readonly RecentDocument[];
}

/** What opens higher than the room for it scrolls by itself: the keyboard in it would else move the whole window. */
const withinWindow: PositioningConfigurationFn = ({ container, options }) =>
  container.matches('.fui-MenuPopover, .fui-PopoverSurface')
    ? { ...options, autoSize: options.autoSize ?? 'height', overflowBoundaryPadding: 4 }
    : options;

export function WorkbenchWindow({ workbench, ...first }: FirstContent & { readonly workbench: Workbench }) {
  const isDark = useDark();
  // One `CommandsNow` for each workbench: a record made anew at each drawing would be a new
  // context value and redraw all that reads it.
  const shared = useMemo(() => ({ workbench, commands: new CommandsNow(workbench) }), [workbench]);
  // Scroll bars and the browser's own lists follow.
  useLayoutEffect(() => {
    document.documentElement.style.colorScheme = isDark ? 'dark' : 'light';
  }, [isDark]);
  return (
    <FluentProvider theme={isDark ? darkTheme : lightTheme}>
      <PositioningConfigurationProvider value={withinWindow}>
        <WorkbenchProvider value={shared}>
          <Frame {...first} />
        </WorkbenchProvider>
      </PositioningConfigurationProvider>
    </FluentProvider>
  );
}

function Frame({ start, recent }: FirstContent) {
  const workbench = useWorkbench();
  // This subscription also redraws the frame when the tabs change, and `workbench.front()` is read
  // again then, here and in the hooks called below.
  const { front } = useStore(workbench.tabs);
  const keys = useMemo(() => new DocumentKeys(workbench), [workbench]);
  const menu = useMenu(start, keys);
  // Empty until `loadLaterParts` has run, which the page's start calls after the first drawing;
  // until then the window stands without these parts.
  const later = useStore(laterParts);
  useKeyTips();
  useEffect(keys.follow, []);
  const inFront = workbench.front();
  // The id rather than the tab, since the effect below compares its dependencies by identity: a
  // new record of the same loading document doesn't start the wait again. It turns undefined when
  // the document is ready or another comes in front, and React then runs the cleanup, if
  // `awaitDocument` gave one.
  const awaited = inFront?.phase === 'loading' ? inFront.id : undefined;
  useEffect(() => (awaited ? keys.awaitDocument() : undefined), [keys, awaited]);
  useEffect(followRegions, []);
  useDialogFocus(keys.toDocument);
  useMenuReports();
  useWindowTitle();
  return (
    <div className="workbench">
      <header className="top-bar" data-region>
        <button
          type="button"
          className="home-button"
          title={tr('Start')}
          aria-pressed={front === null}
          data-choice="window.start"
          onClick={() => workbench.show(null)}
        >
          <Mark />
        </button>
        <MenuBar items={menu.items} choose={menu.choose} />
        <TabStrip />
        <ChatButton />
      </header>
      <GuardedPart>{later && <later.Ribbon />}</GuardedPart>
      <div className="middle">
        <GuardedPart>{later && <later.RecoveryPane />}</GuardedPart>
        <GuardedPart>{later && <later.FilesSide />}</GuardedPart>
        {front === null && <StartScreen recent={recent} />}
        {front === settingsPage && (
          <GuardedPart>
            <Suspense>
              <SettingsPage />
            </Suspense>
          </GuardedPart>
        )}
        <GuardedPart>{later && <later.DocumentArea />}</GuardedPart>
        <GuardedPart>{later && <later.PageArea />}</GuardedPart>
        <GuardedPart>{later && <later.ChatSide />}</GuardedPart>
      </div>
      <StatusBar />
      <Notices />
      {later && <later.UpdateCard />}
      {later && <later.QuestionDialog />}
    </div>
  );
}

/** The application's mark: a bird's wing. */
function Mark() {
  return (
    <svg width="22" height="22" viewBox="0 0 22 22" aria-hidden="true">
      <path
        d="M3 4.5c7-1.5 13.5 1 16 8.5-3.5-2.3-6.5-2.6-9-1.6 2 .8 3.6 2.4 4.2 4.9C9.5 16 4 12 3 4.5Z"
        fill="#2f6cb8"
      />
      <path d="M5 12.5c1 3 3.5 5 7 5.7-3.6 1-7.3-1.4-7-5.7Z" fill="#c8562b" />
    </svg>
  );
}

/** Draws the main process's menu, and runs what is chosen or pressed: a command of the page, or an item of its own. */
function useMenu(start: WindowStart, keys: DocumentKeys) {
  const workbench = useWorkbench();
  const commands = useCommands();
  const [menu, setMenu] = useState(start.menu);
  const [ahead] = useState(() => new TypedAhead());
  useEffect(() => kestro().on(IPC.menuChanged, setMenu), []);
  const items = useMemo(() => shownMenu(menu, commands), [menu, commands]);
  const actions = useMemo(() => {
    // An unknown or disabled command ends here without a word. As the function is async, an error
    // thrown at once and one that comes later both become a rejection, which `runCommand` below
    // catches and shows.
    const run = async (id: string, value?: string) => {
      const command = commands.get(id);
      if (!command?.enabled) return;
      keys.giveBack();
      const done = command.run(value);
      // Handed over before the await below, since `ahead` has to know of the question while it is
      // still open.
      if (asksSomething(command)) void ahead.waitFor(done);
      await done;
    };
    const choose = ({ id }: Pick<ShownItem, 'id'>) => {
      // Goes by whether the page has the command, not by whether it is enabled: a disabled
      // `file.save` does nothing and isn't passed on to the main process. It calls
      // `workbench.runCommand` instead of `run` so that errors are shown.
      if (commands.has(id)) return workbench.runCommand(id);
      keys.giveBack();
      kestro().message(IPC.menuClicked, { id });
    };
    return { commands, run, choose, keyed: [...commands.values(), ...menuLeaves(items)] };
  }, [workbench, commands, items, keys, ahead]);
  // The key listeners are added once and would else keep the actions of their first drawing;
  // through this ref they read those of the latest one.
  const latest = useRef(actions);
  // A layout effect runs within the commit, so `runCommand` is in place when the page's start,
  // which draws with `flushSync`, goes on to `workbench.start`.
  useLayoutEffect(() => {
    latest.current = actions;
    workbench.runCommand = (id, value) =>
      void actions.run(id, value).catch(error => workbench.questions.showError(error));
  }, [workbench, actions]);
  // Looks `runCommand` up at each message: the function is replaced whenever the commands change,
  // and one passed here directly would go on running old ones.
  useEffect(
    () => kestro().on(IPC.runCommand, ({ command, value }) => workbench.runCommand(command, value)),
    [workbench],
  );
  // Listens once: a listener that is renewed while a key is on its way would come behind the one that keeps keys from
  // the browser, and find the key used.
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      if (dialogInFront()) return;
      // Comes before the commands' own shortcuts, so a plain F6 goes to the next region and
      // Shift+F6 to the one before. With Ctrl or Meta the key goes on to `keyAction`.
      if (event.key === 'F6' && !event.ctrlKey && !event.metaKey) {
        event.preventDefault();
        return focusRegion(event.shiftKey ? -1 : 1, keys.toDocument);
      }
      const action = keyAction(event, latest.current.keyed);
      if (!action) return keys.holdShortcut(event);
      event.preventDefault();
      const command = latest.current.commands.get(action.id);
      // Made from the command as it stood when the key was pressed, before `choose` can change it,
      // and said afterwards. An item of the main process has no command here, so nothing is said
      // for it.
      const told = command && toldCommand(command);
      keys.closeOpened();
      latest.current.choose(action);
      if (told) say(told);
    };
    const pressLate = (event: KeyboardEvent) => {
      const tab = workbench.front();
      if (tab?.phase !== 'ready' || ahead.isHolding || dialogInFront()) return;
      const { commands, keyed } = latest.current;
      // An item that isn't a command of the page counts as asking nothing; the check by `has` also
      // guards the lookup behind it.
      const asks = ({ id }: { readonly id: string }) => commands.has(id) && asksSomething(commands.get(id)!);
      const late = pressBehindTyped(event, tab.view, keyed, asks);
      if (late?.asks) void ahead.waitFor(undefined, late.pressed);
    };
    const events = new AbortController();
    const { signal } = events;
    addEventListener('keydown', press, { signal });
    // Capturing, it sees a key before the parts of the window do and before `press`, which waits
    // for the key to bubble up. The one signal takes both listeners away.
    addEventListener('keydown', pressLate, { signal, capture: true });
    return () => events.abort();
  }, [workbench, keys, ahead]);
  return { items, choose: actions.choose };
}

const gridAndGuides = ['view.rulers', 'view.gridlines', 'view.guides', 'view.snapToGrid'];

/** The main process's menu follows what the window in front reports. */
function useMenuReports(): void {
  const kind = useWorkbench().front()?.kind ?? null;
  const commands = useCommands();
  const canSave = commands.get('file.save')?.enabled === true;
  const checks = gridAndGuides.map(id => [id, commands.get(id)?.checked] as const);
  // Text, because effects compare objects by identity: a new object at each drawing would send the
  // message each time, while equal text sends nothing. If even one of the four commands is missing
  // or has no `checked`, `null` is sent for all of them.
  const grid = checks.every(([, checked]) => checked !== undefined)
    ? JSON.stringify(Object.fromEntries(checks))
    : 'null';
  const readOnly = commands.get('always-open-read-only')?.checked ?? null;
  useEffect(() => kestro().message(IPC.menuFront, kind), [kind]);
  useEffect(() => kestro().message(IPC.menuSaveEnabled, canSave), [canSave]);
  useEffect(() => kestro().message(IPC.menuGridAndGuides, JSON.parse(grid)), [grid]);
  useEffect(() => kestro().message(IPC.menuReadOnlyRecommended, readOnly), [readOnly]);
}

function useWindowTitle(): void {
  const tab = useWorkbench().front();
  // Called for its subscription alone: the title is worked out again when the view in front
  // reports a change. A ready, unsaved document named Plan gets `• Plan` before the application's
  // name; one that is still loading never has the dot.
  useFrontView();
  const name = tab?.name;
  document.title = name ? `${tab.phase === 'ready' && isUnsaved(tab) ? '• ' : ''}${name} – kestro` : 'kestro';
}

const systemDark = matchMedia('(prefers-color-scheme: dark)');

function useDark(): boolean {
  const { appearance } = useStore(settings);
  const system = useSyncExternalStore(
    changed => {
      systemDark.addEventListener('change', changed);
      return () => systemDark.removeEventListener('change', changed);
    },
    () => systemDark.matches,
  );
  // The system's choice is read above in any case, since hooks can't be called conditionally, but
  // counts only for `system`. Any other value than `dark` gives the light theme.
  return appearance === 'system' ? system : appearance === 'dark';
}
