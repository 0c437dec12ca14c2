// What is done with whole sheets, by the menu of their tabs.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openMoveSheet } from '#pages/sheet/view/dialogs/move-sheet.tsx';
import { openTabColor } from '#pages/sheet/view/dialogs/tab-color.tsx';
import { tr } from '#types/tr.ts';
import { does, editable, type SheetNow } from './command-list.ts';

/**
 * Holds the commands of the sheet tabs, which add, name, copy, move, delete, hide and color
 * sheets. Whether one is offered is worked out from the sheet's state, mostly through mayChange,
 * which says no while the workbook's structure is protected. Commands wrapped in onceTyped first
 * commit what is being typed and go no further if that is refused. Colors are not part of the
 * structure, so their two commands don't ask about it.
 */
type Run = (now: SheetNow) => void | Promise<void>;

/** What is being typed belongs to its sheet: it is taken before anything happens to that. */
const onceTyped =
  (run: Run): Run =>
  async now => {
    // A commit that gives false ends the command without a message from here. The work gets the
    // same state that the command was started with, so it means the sheet that was in front then.
    if (await now.view.typing.commit()) await run(now);
  };

/** Sheets of a protected workbook come, go, move and are named as before, so that nothing of it is offered. */
const mayChange = ({ sheet, enabled }: NonNullable<ReturnType<typeof editable>>) =>
  enabled && !sheet.protection.structure;

/**
 * For commands that need nothing more than leave to change the structure. Those with a further
 * condition call mayChange themselves.
 */
const ofStructure = (now: Parameters<typeof mayChange>[0]) => ({ enabled: mayChange(now) });

export const tabCommands = commandTable(editable, [
  {
    id: 'sheet.add',
    label: tr('New Sheet'),
    icon: 'TableAdd',
    shortcut: 'Shift+F11',
    now: ofStructure,
    run: onceTyped(does('addSheetHere')),
  },
  {
    id: 'sheet.addMacro',
    label: tr('Macro Sheet'),
    icon: 'DocumentTable',
    now: ofStructure,
    run: onceTyped(does('addMacroSheet')),
  },
  {
    id: 'sheet.rename',
    label: tr('Rename Sheet'),
    now: ofStructure,
    run: ({ view, sheet }) => view.tabs.rename(sheet.front),
  },
  {
    id: 'sheet.copy',
    label: tr('Duplicate Sheet'),
    now: ofStructure,
    run: onceTyped(({ client, sheet }) => client.run('duplicateSheet', sheet.front)),
  },
  {
    id: 'sheet.move',
    label: tr('Move or Copy…'),
    now: ofStructure,
    run: onceTyped(({ view }) => openMoveSheet(view)),
  },
  {
    id: 'sheet.delete',
    label: tr('Delete Sheet'),
    // The last visible sheet can't be deleted, and hidden ones don't count: with one visible and
    // two hidden sheets, this is off.
    now: now => ({
      enabled: mayChange(now) && now.sheet.tabs.filter(({ state }) => state === 'visible').length > 1,
    }),
    run: onceTyped(({ client, sheet }) => client.run('removeSheet', sheet.front)),
  },
  {
    id: 'sheet.hide',
    label: tr('Hide Sheet'),
    now: ofStructure,
    run: onceTyped(({ client, sheet }) => client.run('hideSheet', sheet.front)),
  },
  {
    id: 'sheet.unhide',
    label: tr('Unhide Sheet'),
    // Sheets count by the state "hidden" alone; a tab in another state doesn't turn this on.
    now: now => ({
      enabled: mayChange(now) && now.sheet.tabs.some(({ state }) => state === 'hidden'),
    }),
    run: ({ view }) => view.unhideSheet(),
  },
  {
    id: 'sheet.color',
    label: tr('Tab Color…'),
    run({ view, client, sheet: { front, tabs } }) {
      // Undefined if the sheet has no color, which the dialog gets as it is.
      const now = tabs.find(({ id }) => id === front)?.color;
      // The color comes after the command itself has ended, so the promise is handed to view.do
      // here. The sheet's id was taken at the start, and the color goes to that sheet even if
      // another has come to the front.
      openTabColor(view, now, color => view.do(client.run('colorSheet', front, color)));
    },
  },
  {
    id: 'sheet.noColor',
    label: tr('No Tab Color'),
    // Offered when the sheet in front has a color to lose; colors of other tabs don't matter.
    now: ({ sheet, enabled }) => ({
      enabled: enabled && sheet.tabs.some(({ id, color }) => id === sheet.front && color !== undefined),
    }),
    // An undefined color is how the same action takes the color away.
    run: ({ client, sheet }) => client.run('colorSheet', sheet.front, undefined),
  },
]);
