// Every kind of edit of a Word document: the window's, the agent's and those of scripts.
import { blockKinds } from '#docx/edit/blocks/block-kinds.ts';
import { commentKinds } from '#docx/edit/comments/comment-kinds.ts';
import { documentKinds } from '#docx/edit/document/document-kinds.ts';
import { equationKinds } from '#docx/edit/equations/equation-kinds.ts';
import { formatKinds } from '#docx/edit/format/format-kinds.ts';
import { formKinds } from '#docx/edit/forms/form-kinds.ts';
import { listKinds } from '#docx/edit/lists/list-kinds.ts';
import { mergeKinds } from '#docx/edit/merge/merge-kinds.ts';
import { objectKinds } from '#docx/edit/objects/object-kinds.ts';
import { referenceKinds } from '#docx/edit/references/reference-kinds.ts';
import { protectionKinds } from '#docx/edit/review/protection/protection-kinds.ts';
import { reviewKinds } from '#docx/edit/review/review-kinds.ts';
import { sectionKinds } from '#docx/edit/sections/section-kinds.ts';
import { styleKinds } from '#docx/edit/styles/style-kinds.ts';
import { tableKinds } from '#docx/edit/tables/table-kinds.ts';
import { themeKinds } from '#docx/edit/theme/theme-kinds.ts';
import { textKinds } from '#docx/edit/typing/text-kinds.ts';
import type { FieldsOf, WordEditKind } from './edit-kind.ts';
import type { RecordPlace } from './record-place.ts';

/**
 * Merges the edit tables of the separate areas into one object, keyed by the name that a record
 * gives in `op`. The type of the records is computed from this same object, so a kind added to one
 * of the spread tables is at once a legal `op` with fields of its own. Keys have to differ between
 * the tables: of two alike, the later spread would win, and nothing would report it.
 */
const kinds = {
  ...textKinds,
  ...formatKinds,
  ...styleKinds,
  ...themeKinds,
  ...blockKinds,
  ...listKinds,
  ...tableKinds,
  ...objectKinds,
  ...equationKinds,
  ...sectionKinds,
  ...referenceKinds,
  ...mergeKinds,
  ...formKinds,
  ...reviewKinds,
  ...commentKinds,
  ...protectionKinds,
  ...documentKinds,
};

type Kinds = typeof kinds;

/** An edit of a Word document, with the fields of its kind. */
export type WordEditRecord = {
  /**
   * Mapping over the keys and then indexing by them gives a union with one member for each kind,
   * so a check of `op` narrows a record to the fields of that kind.
   */
  [Op in keyof Kinds]: { readonly op: Op } & RecordPlace & FieldsOf<Kinds[Op]>;
}[keyof Kinds];

/** By the `op` of their records. */
export const wordEditKinds = kinds as unknown as Readonly<Record<keyof Kinds, WordEditKind>>;
