// The results of a document's fields, updated anew, beside those that are stored.
import { wholeStory } from '#docx/edit/records/record-place.ts';
import { updateFields } from '#docx/edit/references/fields/update-fields.ts';
import { fieldsIn } from '#docx/edit/references/listed/paragraph-fields.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';

/** Fields whose results follow from the document alone: neither from its pages nor from the day. */
const COMPARED = new Set(
  'SEQ REF NOTEREF STYLEREF TITLE SUBJECT AUTHOR KEYWORDS COMMENTS DOCPROPERTY IF QUOTE SECTION ='.split(' '),
);

/**
 * The different ones are among the compared, so their number never exceeds it.
 */
export interface ComparedFields {
  readonly compared: number;
  readonly different: readonly { readonly code: string; readonly stored: string; readonly now: string }[];
}

/**
 * Reads the fields, updates them throughout the document in a session, reads them again and pairs
 * both readings by paragraph and by place within it. This relies on the update leaving the number
 * and order of paragraphs and fields as they were.
 */
export function compareFields(model: WordDocumentModel): ComparedFields {
  const session = new WordEditorSession(model);
  const listed = () => session.document.paragraphs.map(({ node }) => fieldsIn(node));
  const before = listed();
  const values = { now: new Date(), fileName: '', pages: 1, pageOf: () => undefined };
  session.run('', updateFields(values), { on: wholeStory(session.document), liftsProtection: true });
  const after = listed();
  // A field with no partner after the update counts as having an empty result, and so as
  // different. Fields stored without a result are left out. A name that starts with an equals sign
  // is cut to that sign for the lookup, so "=A1+B1" is found as "=".
  const pairs = before.flatMap((fields, paragraph) =>
    fields
      .map((field, at) => ({ field, now: after[paragraph]?.[at]?.text ?? '' }))
      .filter(({ field }) => COMPARED.has(field.name.replace(/^=.*/, '=')) && field.text !== ''),
  );
  return {
    compared: pairs.length,
    different: pairs
      .filter(({ field, now }) => field.text !== now)
      .map(({ field, now }) => ({ code: [field.name, ...field.args].join(' '), stored: field.text, now })),
  };
}
