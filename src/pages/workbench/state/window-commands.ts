/*
 * Gathers the commands that the window offers and merges them with those of the document in front
 * into one map by id. Each table derives facts from the workbench, and its rows use these for
 * their state and for what they run. Undo and redo steps that a document brought along replace the
 * view's own commands of the same id. Facts are read through the workbench's state, while the
 * merge takes the view's state as an argument, so the two should describe the same document.
 */
import type { Command } from '#pages/shared/commands/command.ts';
import { type CommandRow, type CommandTable, commandTable } from '#pages/shared/commands/command-table.ts';
import { withoutKeys } from '#pages/shared/commands/shortcuts.ts';
import { commandWith } from '#pages/shared/commands/shown-command.ts';
import type { DocumentViewState } from '#pages/shared/document-view.ts';
import { changeSettings, setting } from '#pages/shared/settings/settings.ts';
import { ribbonFolded } from '#pages/workbench/ribbon/folding.ts';
import { shownSection } from '#pages/workbench/settings/shown-section.ts';
import { settingKinds } from '#shared/settings.ts';
import { tr } from '#types/tr.ts';
import { offeredSteps, type StepDirection } from './carried-steps.ts';
import { chatSide, showChat, toggleChat } from './chat-side.ts';
import { fileTables } from './file-commands.ts';
import type { Workbench } from './workbench.ts';

/**
 * Has to stay in ascending order: the search for a larger step takes the first match, the one for
 * a smaller step the last.
 */
export const zoomSteps = [0.25, 0.5, 0.75, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 3, 4, 5];

/** The sections to which notices and messages lead. */
const sections = [
  ['models', tr('Models…')],
  ['servers', tr('Servers…')],
  ['skills', tr('Skills…')],
  ['automations', tr('Automations…')],
  ['account', tr('Account…')],
  ['support', tr('Contact Support')],
] as const;

const viewCommands = commandTable(
  (workbench: Workbench) => ({ workbench }),
  [
    {
      id: 'window.settings',
      label: tr('Settings…'),
      icon: 'Settings',
      shortcut: 'Mod+,',
      run: ({ workbench }) => workbench.openSettings(),
    },
    ...sections.map(([id, label]) => ({
      id: `settings.${id}`,
      label,
      run({ workbench }: { readonly workbench: Workbench }) {
        // Chosen before the page opens. Where Settings is in front already, `openSettings` returns
        // at once, and this line alone changes what is shown.
        shownSection.set(id);
        workbench.openSettings();
      },
    })),
    ...settingKinds.appearance.choices.map(([appearance, label]) => ({
      id: `view.appearance.${appearance}`,
      label,
      now: () => ({
        checked: setting('appearance') === appearance,
      }),
      run: () => changeSettings({ appearance }),
    })),
    {
      id: 'view.chat',
      label: tr('Chat'),
      icon: 'Chat',
      shortcut: 'Mod+Shift+I',
      now: () => ({ checked: chatSide.state().isOpen }),
      run: () => toggleChat(),
    },
    { id: 'chat.show', label: tr('Show Chat'), run: (_, value) => showChat(value) },
    {
      id: 'view.ribbon',
      label: tr('Ribbon ¦of commands'),
      shortcut: 'Mod+F1',
      now: () => ({ checked: !ribbonFolded.state() }),
      run: () => ribbonFolded.set(!ribbonFolded.state()),
    },
    { id: 'window.start', label: tr('Start'), icon: 'Home', run: ({ workbench }) => workbench.show(null) },
  ],
);

const tabCommands = commandTable(
  (workbench: Workbench) => ({ workbench, enabled: workbench.tabs.state().tabs.length > 0 }),
  [
    {
      id: 'window.nextTab',
      label: tr('Next Document'),
      shortcut: 'Mod+Tab Mod+PageDown Mod+F6',
      // From the Start screen or Settings no tab is in front, so the index is -1: of three tabs,
      // (-1 + 1 + 3) % 3 = 0 shows the first.
      run: ({ workbench }) => workbench.showBeside(1),
    },
    {
      id: 'window.previousTab',
      label: tr('Previous Document'),
      shortcut: 'Mod+Shift+Tab Mod+PageUp Mod+Shift+F6',
      // Without a tab in front `showBeside` counts from 0 here: of three tabs, (0 - 1 + 3) % 3 = 2
      // shows the last.
      run: ({ workbench }) => workbench.showBeside(-1),
    },
  ],
);

/** The document in front, where it can be zoomed. */
function zoomFacts(workbench: Workbench) {
  const tab = workbench.front();
  const view = tab?.phase === 'ready' ? tab.view : undefined;
  // Stays undefined without a ready tab, and also where the view reports no zoom; either way all
  // three zoom commands are disabled.
  const zoom = view?.state().zoom;
  return { view, zoom, enabled: zoom !== undefined };
}

const zooms = (
  id: string,
  label: string,
  shortcut: string,
  icon: string,
  step: (now: number) => number | undefined,
): CommandRow<ReturnType<typeof zoomFacts>> => ({
  id: `view.${id}`,
  label,
  shortcut,
  icon,
  // At the ends of the list there is no further step: at 5 Zoom In is disabled, at 0.25 Zoom Out.
  now: ({ zoom }) => ({ enabled: zoom !== undefined && step(zoom) !== undefined }),
  run: ({ view, zoom = 1 }) => view?.setZoom(step(zoom) ?? zoom),
});

// Half a percent apart counts as the same step.
const larger = (now: number) => zoomSteps.find(step => step > now + 0.005);
/**
 * From 1.2 the neighbors are 1.25 and 1.1. From 0.997, which counts as 1, they are 1.1 and 0.9, so
 * no press is spent on a change that nobody sees.
 */
const smaller = (now: number) => zoomSteps.findLast(step => step < now - 0.005);

const zoomCommands = commandTable(zoomFacts, [
  zooms('zoomIn', tr('Zoom In'), 'Mod+Plus Mod+=', 'ZoomIn', larger),
  zooms('zoomOut', tr('Zoom Out'), 'Mod+-', 'ZoomOut', smaller),
  zooms('zoomActual', tr('Actual Size'), 'Mod+0', 'ZoomFit', () => 1),
]);

export const windowTables: readonly CommandTable<Workbench>[] = [
  ...fileTables,
  tabCommands,
  zoomCommands,
  viewCommands,
];

/**
 * Offers the steps of `document.steps` as undo and redo commands. `offeredSteps` picks the
 * directions, given which steps the view can take itself and whether it is unsaved or sealed.
 */
function carriedSteps(workbench: Workbench, view: DocumentViewState | undefined): readonly Command[] {
  const tab = workbench.front();
  const steps = tab?.phase === 'ready' ? tab.document.steps : undefined;
  if (tab?.phase !== 'ready' || !steps || !view) return [];
  const own = (direction: StepDirection) => view.commands.get(`edit.${direction}`);
  const isOwn = (direction: StepDirection) => own(direction)?.enabled === true;
  const { unsaved, sealed } = view;
  const known = { undo: isOwn('undo'), redo: isOwn('redo'), unsaved, sealed };
  return offeredSteps(steps, known).flatMap(direction => {
    const step = steps[direction]!;
    const command = own(direction);
    // The offered command is built from the view's own, so a view without `edit.undo` or
    // `edit.redo` gets none for that direction.
    if (!command) return [];
    const label = direction === 'undo' ? tr('Undo {step}', { step }) : tr('Redo {step}', { step });
    // Goes through the workbench and not the editor, since `takeStep` has the main process supply
    // the document to show. Hence it is enabled even where the view's own command is not.
    const run = () => workbench.takeStep(tab, direction);
    return [commandWith(command, { label, enabled: true, run })];
  });
}

/** The front document's commands win where the window has one of the same id. */
export function allCommands(
  workbench: Workbench,
  view: DocumentViewState | undefined,
): ReadonlyMap<string, Command> {
  const own = windowTables.flatMap(table => table.commands(() => workbench));
  const carried = carriedSteps(workbench, view).map(command => [command.id, command] as const);
  // The later entry wins for an id, so a carried step replaces the view's command but keeps its
  // place in the order.
  const theirs = [...new Map([...(view?.commands ?? []), ...carried])];
  // The first one takes a key: a document's commands go before those of the window, whichever of them has an id last.
  // Those that can't be used now leave their keys to the window, as Ctrl+Tab does outside tables.
  const usable = theirs.filter(([, { enabled }]) => enabled);
  // A shortcut may list several keys with spaces between them, such as `Mod+Plus Mod+=`; each is
  // taken by itself, so a window command can lose one and keep the others.
  const taken = new Set(usable.flatMap(([, { shortcut = '' }]) => shortcut.split(' ')));
  const ours = own.map(command => [command.id, withoutKeys(command, taken)] as const);
  // A map keeps an id where it was first put in, with the value put in last. Listing the
  // document's commands first gives them their place, and listing them again restores those that a
  // window command of the same id has overwritten.
  return new Map([...theirs, ...ours, ...theirs]);
}
