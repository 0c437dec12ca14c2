// Every kind of edit of a Word document: the window's, the agent's and those of scripts.
import { formatKinds } from '#docx/edit/format/format-kinds.ts';
import { protectionKinds } from '#docx/edit/review/protection-kinds.ts';
import { styleKinds } from '#docx/edit/styles/style-kinds.ts';
import { textKinds } from '#docx/edit/typing/text-kinds.ts';
import type { FieldsOf, WordEditKind } from './edit-kind.ts';
import type { RecordPlace } from './record-place.ts';

const kinds = {
  ...textKinds,
  ...formatKinds,
  ...styleKinds,
  ...protectionKinds,
};

type Kinds = typeof kinds;

/** An edit of a Word document, with the fields of its kind. */
export type WordEditRecord = {
  [Op in keyof Kinds]: { readonly op: Op } & RecordPlace & FieldsOf<Kinds[Op]>;
}[keyof Kinds];

/** By the `op` of their records. */
export const wordEditKinds = kinds as unknown as Readonly<Record<keyof Kinds, WordEditKind>>;
