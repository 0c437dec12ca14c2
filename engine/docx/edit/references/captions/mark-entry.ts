// Marks for the entries of indexes and tables of authorities: fields that show nothing.
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { fieldRuns } from './insert-caption.ts';

/** `code` is that of an XE, TA or TC field. The mark comes behind the selection, which stays as it was. */
export const markEntry =
  (code: string): WordCommand =>
  edit => {
    const { end } = edit.range;
    replaceWith(edit, { start: end, end }, [{ content: fieldRuns(code, '', edit.prefix) }]);
    return undefined;
  };
