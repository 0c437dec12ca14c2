import { blocksBeside } from '#docx/edit/clipboard/insert-blocks.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WebCell } from '#docx/model/web-content.ts';
import { assertColumns } from './create-table.ts';

/** A table behind the paragraph with the caret; an empty line follows only where no text does. */
export const tableBehind =
  (rows: readonly (readonly WebCell[])[]): WordCommand =>
  edit => {
    assertColumns(Math.max(0, ...rows.map(row => row.length)));
    return blocksBeside([{ kind: 'table', rows }], 'after')(edit);
  };
