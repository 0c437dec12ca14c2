// Looks that come as a whole: cell styles, and number formats by their usual keys.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { cellStyleChoices } from '#pages/sheet/view/dialogs/cell-style-choices.ts';
import { cellStyleName } from '#pages/sheet/view/dialogs/cell-style-names.ts';
import { openFormatCells } from '#pages/sheet/view/dialogs/format-cells.tsx';
import { openNewStyle, openStyle } from '#pages/sheet/view/dialogs/style-dialog.tsx';
import { askText } from '#pages/sheet/view/dialogs/text-dialog.tsx';
import { tr } from '#types/tr.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import { cellsNow, edit, type SheetNow } from './command-list.ts';

/**
 * Holds the commands for cell styles, for number formats by key, and a few for borders and fonts.
 * Rows of this first list become commands that format cells with a fixed code: "time" turns into
 * "number.time". Commands for styles take the style as an optional argument, so that a list of
 * styles can name one, and otherwise fall back on a default. Changes are sent as edits through the
 * client, at once or when a dialog is agreed to.
 */
const numberKeys = [
  ['general', tr('General Format'), 'General', 'Mod+Shift+` Mod+Shift+~'],
  ['number', tr('Number Format With Thousands'), '#,##0.00', 'Mod+Shift+1'],
  ['time', tr('Time Format'), 'h:mm AM/PM', 'Mod+Shift+2'],
  ['date', tr('Date Format'), 'd-mmm-yy', 'Mod+Shift+3'],
  ['money', tr('Currency Format'), '$#,##0.00_);[Red]\\($#,##0.00\\)', 'Mod+Shift+4'],
  ['power', tr('Scientific Format'), '0.00E+00', 'Mod+Shift+6'],
] as const;

/** All cells of the chosen style look like the active one then. */
function askWhichStyle({ view, client, sheet }: SheetNow): void {
  // Just the value and the label go into the form's field; whatever else a choice carries is
  // dropped.
  const choices = cellStyleChoices(sheet.theme, sheet.ownStyles).map(({ value, label }) => ({
    value,
    label,
  }));
  // The id is also the key under which the form hands back the answer, as changed.style below. The
  // field starts with the style in the sheet's state.
  const style = {
    id: 'style',
    label: tr('Style name'),
    kind: 'choice',
    choices,
    value: sheet.cellStyle,
  } as const;
  // A fact is shown and not asked for. It names the cell whose look will be taken, since the style
  // is chosen here but the look is not.
  const result = {
    id: 'result',
    label: tr('Cells of this style'),
    kind: 'fact',
    value: tr('They take the look that {cell} has now.', { cell: cellAddress(sheet.row, sheet.column) }),
  } as const;
  // Where the answer holds no style, the one that the field started with is used. Both fields are
  // widened in one go, as they differ in nothing else about their layout.
  openForm(
    view,
    tr('Update Cell Style'),
    [{ fields: [style, result].map(each => ({ ...each, isWide: true })) }],
    changed => client.edit({ op: 'update_cell_style', style: String(changed.style ?? sheet.cellStyle) }),
  );
}

export const styleCommands = commandTable(cellsNow, [
  {
    id: 'cell.style',
    label: tr('Cell Styles'),
    icon: 'Color',
    // The control shows the same style that the commands for modifying, duplicating and deleting
    // fall back on.
    now: ({ sheet }) => ({ value: sheet.cellStyle }),
    // Run without a style, this applies "Normal" and so takes a style away, unlike the commands
    // below, which then go by the style in the sheet's state.
    run: ({ client }, style = 'Normal') => client.edit({ op: 'apply_cell_style', style }),
  },
  { id: 'cell.newStyle', label: tr('New Cell Style…'), run: ({ view }) => openNewStyle(view) },
  {
    id: 'cell.modifyStyle',
    label: tr('Modify Cell Style…'),
    // The default can read the sheet because parameters are filled from left to right; the order
    // of the two matters.
    run: ({ view, sheet }, style = sheet.cellStyle) => openStyle(view, style),
  },
  {
    id: 'cell.duplicateStyle',
    label: tr('Duplicate Cell Style…'),
    // The name offered is the shown name with a 2 behind it: a style shown as "Total" gives "Total
    // 2". The edit names the source by its own value, and not by the shown name.
    run: ({ view, client, sheet }, style = sheet.cellStyle) =>
      askText(
        view,
        {
          title: tr('Duplicate Cell Style'),
          label: tr('Style name'),
          first: `${cellStyleName(style)} 2`,
        },
        name => client.edit({ op: 'duplicate_cell_style', style, name }),
      ),
  },
  {
    id: 'cell.deleteStyle',
    label: tr('Delete Cell Style'),
    // The edit is sent directly, with no dialog in between.
    run: ({ client, sheet }, style = sheet.cellStyle) => client.edit({ op: 'delete_cell_style', style }),
  },
  { id: 'cell.updateStyle', label: tr('Update Cell Style…'), run: askWhichStyle },
  ...numberKeys.map(([id, label, numberFormat, shortcut]) => ({
    id: `number.${id}`,
    label,
    shortcut,
    run: edit({ op: 'format_cells', numberFormat }),
  })),
  {
    id: 'border.frame',
    label: tr('Outline'),
    shortcut: 'Mod+Shift+7 Mod+Shift+&',
    run: edit({ op: 'draw_borders', preset: 'outside' }),
  },
  {
    id: 'border.clear',
    label: tr('Remove Borders'),
    shortcut: 'Mod+Shift+_ Mod+Shift+-',
    run: edit({ op: 'draw_borders', preset: 'none' }),
  },
  {
    id: 'font.dialog',
    label: tr('Font…'),
    shortcut: tr('Mod+Shift+F ¦keys'),
    // Opens the dialog for formatting cells at its part for fonts.
    run: ({ view }) => openFormatCells(view, 'font'),
  },
]);
