// What the tables of Word's commands have in common.
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import type { WordView } from '#pages/word/view/word-view.ts';

/** For commands that only ask whether the document can be changed. */
export const editable = (view: WordView) => ({ view, enabled: !view.readOnly });

/** Runs an edit of the engine's table. */
export const apply =
  (record: WordEditRecord) =>
  ({ view }: { readonly view: WordView }) =>
    view.apply(record);
