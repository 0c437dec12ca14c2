// The edits of whole sheets.
import {
  must,
  optional,
  optionalString,
  orNull,
  requireBoolean,
  requireNonNegativeInteger,
  requireString,
} from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import { copySheet } from './copy-sheet.ts';
import {
  deleteSheet,
  insertSheet,
  moveSheet,
  renameSheet,
  setSheetState,
  setTabColor,
} from './sheet-commands.ts';

/** A place among all tabs, from 0. */
const position = requireNonNegativeInteger;
/**
 * Exactly six hex digits after the #, in either case: #1f4e79 passes, #FFF doesn't.
 */
const color = must(value => /^#[\da-f]{6}$/i.test(String(value)), 'must be a color such as #1F4E79');

/**
 * An entry joins the checks of its fields, the name of its step and the command that runs. The
 * rules about names, protection and the last visible tab are kept by the commands, so they aren't
 * repeated here.
 */
export const sheetKinds = {
  add_sheet: kind<{ readonly name?: string; readonly position?: number }>({
    fields: { name: optionalString, position: optional(position) },
    step: () => tr('Insert Sheet'),
    // Without a name the sheet gets the next free number, and without a position it goes to the
    // end. `void` drops the sheet that `insertSheet` gives.
    run: (editor, _, { name, position }) => void insertSheet(editor, name, position),
    help: 'Adds an empty sheet, at the end or at a place counted from 0.',
    anywhere: always,
  }),
  rename_sheet: kind<{ readonly name: string }>({
    fields: { name: requireString },
    step: () => tr('Rename'),
    // A chart sheet goes first where one is given; otherwise the default makes it the worksheet.
    // The other entries with `takesChartSheets` choose in the same way.
    run: (editor, { sheet, chartSheet = sheet }, { name }) => renameSheet(editor, chartSheet.id, name),
    help: 'Gives “sheet” another name; formulas follow.',
    anywhere: always,
    takesChartSheets: true,
  }),
  delete_sheet: kind({
    fields: {},
    step: () => tr('Delete Sheet'),
    run: (editor, { sheet, chartSheet = sheet }) => deleteSheet(editor, chartSheet.id),
    help: 'Takes “sheet” away.',
    anywhere: always,
    takesChartSheets: true,
  }),
  move_sheet: kind<{ readonly position: number }>({
    fields: { position },
    step: () => tr('Move or Copy Sheet'),
    // The place is counted without the sheet itself: in One, Two, Three, moving One to 1 gives
    // Two, One, Three. Places past the end become the end.
    run: (editor, { sheet, chartSheet = sheet }, { position }) => moveSheet(editor, chartSheet.id, position),
    help: 'Moves “sheet” to a place among the tabs, counted from 0.',
    anywhere: always,
    takesChartSheets: true,
  }),
  freeze_panes: kind<{ readonly rows?: number; readonly columns?: number }>({
    fields: { rows: optional(position), columns: optional(position) },
    step: () => tr('Freeze Panes'),
    run(editor, { sheet }, { rows = 0, columns = 0 }) {
      // Two rows and no columns give { rows: 2, columns: 0, top: 1, left: 1 }. With both at 0
      // nothing is frozen, and a split goes in either case.
      const frozen = rows > 0 || columns > 0 ? { rows, columns, top: 1, left: 1 } : undefined;
      editor.changeView(sheet, { frozen, split: undefined });
    },
    help: 'Keeps so many first `rows` and `columns` of “sheet” in view; neither lets all of them scroll again.',
    anywhere: always,
  }),
  copy_sheet: kind<{ readonly position?: number }>({
    fields: { position: optional(position) },
    step: () => tr('Move or Copy Sheet'),
    // This calls `copySheet` and not `copyTab`, and has no `takesChartSheets`, so it is for
    // worksheets alone.
    run: (editor, { sheet }, { position }) => void copySheet(editor, sheet, position),
    help: 'Adds a copy of “sheet”.',
    anywhere: always,
  }),
  hide_sheet: kind<{ readonly hidden: boolean }>({
    fields: { hidden: requireBoolean },
    // One edit does both directions, so the name of the step depends on the value.
    step: ({ hidden }) => (hidden ? tr('Hide Sheet') : tr('Unhide Sheet')),
    run: (editor, { sheet, chartSheet = sheet }, { hidden }) =>
      setSheetState(editor, chartSheet.id, hidden ? 'hidden' : 'visible'),
    anywhere: always,
    takesChartSheets: true,
    help: 'Hides a sheet, or shows it again.',
  }),
  color_sheet: kind<{ readonly color: string | null }>({
    fields: { color: orNull(color) },
    step: () => tr('Tab Color'),
    // An edit says "no color" with null, `setTabColor` with undefined.
    run: (editor, { sheet, chartSheet = sheet }, { color }) =>
      setTabColor(editor, chartSheet.id, color ?? undefined),
    anywhere: always,
    takesChartSheets: true,
    help: 'Colors the tab of a sheet, as #rrggbb; null takes the color away.',
  }),
};
