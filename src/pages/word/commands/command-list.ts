// What the tables of Word's commands have in common.
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';

/** For commands that only ask whether the document can be changed. */
export const editable = (view: WordWriting) => ({ view, enabled: view.mayEdit });

/** Runs an edit of the engine's table. */
export const apply =
  (record: WordEditRecord) =>
  ({ view }: { readonly view: WordWriting }) =>
    view.apply(record);
