// References stay right when an edit numbers or writes anew what they lead to.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type FieldValues, fieldResult, isGone } from '#docx/edit/references/results/field-results.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { fieldParts, firstArgument } from '#docx/read/fields/field-code.ts';
import { bracedCode, codePieces } from './code-pieces.ts';
import { updateFields } from './update-fields.ts';

const references = /^\s*(?:REF|NOTEREF)\b/i;

/** No reference to a text or its number asks for pages. */
const values: FieldValues = { now: new Date(0), fileName: '', pages: 0, pageOf: () => undefined };

/**
 * Updates the selected references that were right in the document `before` the edit: nobody asked for the others. Where the
 * text that one led to is gone, it keeps what it said.
 */
export const followReferences =
  (before: WordEditingDocument): WordCommand =>
  edit => {
    const shown = resultsOf(before);
    const right = [...shown].filter(([, { isRight }]) => isRight).map(([code]) => code);
    const now = resultsOf(edit.document);
    const moved = new Set(right.filter(code => now.get(code)?.isRight === false && !now.get(code)?.isGone));
    return moved.size === 0 ? undefined : updateFields(values, { test: code => moved.has(code) })(edit);
  };

interface ShownReference {
  /** Each says what an update would write. */
  readonly isRight: boolean;
  readonly isGone: boolean;
}

/** By the codes of the fields. */
function resultsOf(document: WordEditingDocument): ReadonlyMap<string, ShownReference> {
  const found = new Map<string, ShownReference>();
  for (const [paragraph, { node }] of document.paragraphs.entries())
    for (const item of positioned(flattenInline(node))) {
      const pieces = codePieces(item);
      const code = pieces && bracedCode(pieces);
      if (code === undefined || !references.test(code)) continue;
      const place = { paragraph, sequence: 1, language: undefined, offset: item.start };
      const text = fieldResult(code, document, place, values);
      const isRight = text === item.text && (found.get(code)?.isRight ?? true);
      found.set(code, { isRight, isGone: isGone(firstArgument(fieldParts(code).args), document) });
    }
  return found;
}
