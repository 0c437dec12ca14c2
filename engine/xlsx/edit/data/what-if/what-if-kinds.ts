// The edits of data tables and of charts in cells.
import { oneOf, optionalString, requireString } from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { insertSparklines, removeSparklines, type SparklineKind } from '#xlsx/edit/data/insert-sparklines.ts';
import { kind } from '#xlsx/edit/records/edit-kind.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { sheetNamed } from '#xlsx/model/workbook.ts';
import { insertDataTable } from './insert-data-table.ts';

export const whatIfKinds = {
  create_data_table: kind<{ readonly rowInput?: string; readonly columnInput?: string }>({
    fields: { rowInput: optionalString, columnInput: optionalString },
    step: () => tr('Data Table'),
    run(editor, { sheet, ranges }, { rowInput, columnInput }) {
      const cell = (text: string | undefined) => text?.replaceAll('$', '') || undefined;
      insertDataTable(editor, sheet, ranges[0]!, cell(rowInput), cell(columnInput));
    },
    help: 'Fills “at” with a formula’s results for the values at its edges, which go into “rowInput” and “columnInput”.',
  }),
  insert_sparklines: kind<{ readonly kind: SparklineKind; readonly source: string }>({
    fields: { kind: oneOf('line', 'column', 'stacked'), source: requireString },
    step: () => tr('Insert Sparklines'),
    run(editor, { sheet, ranges }, { kind: form, source }) {
      const mark = source.lastIndexOf('!');
      const name = source.slice(0, Math.max(mark, 0)).replace(/^'|'$/g, '').replaceAll("''", "'");
      const home = mark < 0 ? sheet : (sheetNamed(editor.book, name) ?? sheet);
      insertSparklines(editor, sheet, ranges[0]!, form, home, parseRange(source.slice(mark + 1)));
    },
    help: 'Draws the numbers of “source” as small charts in the cells of “at”: "line", "column", or "stacked" for gains and losses.',
  }),
  remove_sparklines: kind({
    fields: {},
    step: () => tr('Clear Sparklines'),
    run: (editor, { sheet, ranges }) => removeSparklines(editor, sheet, ranges),
    repeats: true,
    help: 'Takes the small charts out of the cells.',
  }),
};
