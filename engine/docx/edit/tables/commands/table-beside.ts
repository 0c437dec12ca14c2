import { blocksBeside } from '#docx/edit/clipboard/insert-blocks.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WebCell } from '#docx/model/web-content.ts';
import { assertColumns } from './create-table.ts';

/** A table behind or in front of the paragraph with the caret; an empty line follows only where no text does. */
export const tableBeside =
  (rows: readonly (readonly WebCell[])[], side: 'before' | 'after'): WordCommand =>
  edit => {
    assertColumns(Math.max(0, ...rows.map(row => row.length)));
    return blocksBeside([{ kind: 'table', rows }], side)(edit);
  };
