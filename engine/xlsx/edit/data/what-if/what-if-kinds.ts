// The edits of data tables.
import { optionalString } from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { kind } from '#xlsx/edit/records/edit-kind.ts';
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
};
