// The dialog for everything that a table, its rows and its columns say of themselves.
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { together } from '#docx/edit/session/together.ts';
import {
  alignTable,
  breakRows,
  indentTable,
  setCellMargins,
  setColumnWidth,
  setRowHeight,
  setTableWidth,
} from '#docx/edit/tables/commands/sizes.ts';
import { gridWidths, sum } from '#docx/edit/tables/grid/column-widths.ts';
import type { SelectedCells } from '#docx/edit/tables/grid/table-at.ts';
import { type FormValues, lengthField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { rowHeightAt, shownColumns, shownTable, shownWidthAt } from '#pages/word/tables/table-places.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Shows the measures of a table and of its selected rows and columns in one form, and turns what
 * was changed into commands. The starting values come from the table as shown, with fallbacks for
 * one that isn't. `changes` finds the command for a field by its id, except for the column width,
 * which depends on the other answers. All commands run together as a single edit.
 */
const sides = [
  { value: 'left', label: tr('Left') },
  { value: 'center', label: tr('Center') },
  { value: 'right', label: tr('Right') },
];

type Change = (value: FormValues[string]) => WordCommand;
/**
 * Adapts a command that takes a number to the raw value of a form field.
 */
const points =
  (change: (points: number) => WordCommand): Change =>
  value =>
    change(Number(value));

/**
 * The keys must be the ids of the fields below: a changed value whose id has no entry here is
 * dropped without a word. Each margin sets its own side only.
 */
const changes: Readonly<Record<string, Change>> = {
  width: points(setTableWidth),
  indent: points(indentTable),
  align: value => alignTable(value as 'left' | 'center' | 'right'),
  height: points(height => setRowHeight(height)),
  breaks: value => breakRows(value === true),
  top: points(top => setCellMargins({ top })),
  bottom: points(bottom => setCellMargins({ bottom })),
  left: points(left => setCellMargins({ left })),
  right: points(right => setCellMargins({ right })),
};

export function openTableProperties(view: WordEditor, cells: SelectedCells): void {
  const seen = shownColumns(view, cells);
  // Widths in the grid are twentieths of a point, so 1440 becomes 72 points. They serve only when
  // the columns aren't shown.
  const widths = seen ?? gridWidths(cells.table).map(width => width / 20);
  const shown = shownTable(view, cells);
  const margins = shown?.margins ?? { top: 0, right: 5.4, bottom: 0, left: 5.4 };
  // The first selected row speaks for all of them. If it isn't found, the switch for breaking
  // across pages starts as on.
  const row = shown?.rows[cells.range.rowStart];
  // The shown table says 'end' where the choice says 'right'; whatever is neither 'center' nor
  // 'end' counts as 'left'.
  const align = shown?.alignment === 'center' ? 'center' : shown?.alignment === 'end' ? 'right' : 'left';
  openForm(
    view,
    tr('Table Properties'),
    [
      {
        label: tr('Table'),
        fields: [
          lengthField('width', tr('Width'), sum(widths), 3),
          { id: 'align', label: tr('Alignment'), kind: 'choice', value: align, choices: sides },
          lengthField('indent', tr('Indent from left'), shown?.indent ?? 0, -720),
        ],
      },
      {
        label: tr('Selected rows and columns'),
        fields: [
          lengthField('height', tr('Row height'), rowHeightAt(view, cells)),
          { id: 'breaks', label: tr('Rows may break across pages'), kind: 'switch', value: !row?.cantSplit },
          lengthField('column', tr('Column width'), shownWidthAt(view, cells), 1),
        ],
      },
      {
        label: tr('Room around the text of cells'),
        fields: [
          lengthField('top', tr('Top'), margins.top),
          lengthField('bottom', tr('Bottom'), margins.bottom),
          lengthField('left', tr('Left'), margins.left),
          lengthField('right', tr('Right'), margins.right),
        ],
      },
    ],
    changed => {
      // The column is taken out since its command also needs the widths seen when the form opened,
      // and it has to come after a new table width.
      const { column, ...others } = changed;
      const commands = Object.entries(others).flatMap(([id, value]) => changes[id]?.(value) ?? []);
      // Another width of the table changed all columns that were seen.
      if (column !== undefined)
        commands.push(setColumnWidth(Number(column), others.width === undefined ? seen : undefined));
      // With nothing changed there is no edit at all.
      if (commands.length > 0) view.edit(tr('Table Properties'), together(...commands));
    },
  );
}
