// Which fields are grey: all of them, or the one at the caret, so that a person sees what isn't plain text.
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { EVERY_FIELD } from '#docx/views/field-shading.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';

/** As pages name fields; nothing where none is grey. */
export function shadedField({ session, selection, fieldShading }: WordEditor): string | undefined {
  if (fieldShading === 'never') return undefined;
  if (fieldShading === 'always') return EVERY_FIELD;
  const { paragraph, offset } = selection.focus;
  const field = paragraphModel(session.document, paragraph)?.runs.find(
    ({ fieldId, source: { offset: start = 0 }, text }) =>
      fieldId !== undefined && start <= offset && offset <= start + text.length,
  );
  return field && String(field.fieldId);
}
