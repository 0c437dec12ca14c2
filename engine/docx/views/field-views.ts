// Fields shown by their codes instead of their results.
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { FieldCodePiece, WordTextRun } from '#docx/model/run.ts';
import { mapStories } from './map-stories.ts';

/** A code as it is shown: in braces, with the fields that it holds in braces of their own. */
export function shownFieldCode(code: string, nested?: readonly FieldCodePiece[]): string {
  const pieces = (list: readonly FieldCodePiece[]): string =>
    list.map(piece => (typeof piece === 'string' ? piece : `{ ${pieces(piece.code).trim()} }`)).join('');
  return `{ ${(nested ? pieces(nested) : code).trim()} }`;
}

const shown = new WeakMap<WordParagraph, WordParagraph>();

/** The result's first run shows the code; nothing is seen of the others. */
function withCodes(paragraph: WordParagraph): WordParagraph {
  const codes = new Map<number, WordTextRun>();
  for (const run of paragraph.runs) {
    if (run.fieldId !== undefined && run.fieldCode !== undefined) codes.set(run.fieldId, run);
  }
  if (codes.size === 0) return paragraph;
  const begun = new Set<number>();
  const runs = paragraph.runs.map(run => {
    const carrier = run.fieldId === undefined ? undefined : codes.get(run.fieldId);
    if (!carrier) return run;
    const isFirst = !begun.has(run.fieldId!);
    begun.add(run.fieldId!);
    return { ...run, display: isFirst ? shownFieldCode(carrier.fieldCode!, carrier.fieldCodeNested) : '' };
  });
  return { ...paragraph, runs };
}

const view = {
  copies: new WeakMap<object, object>(),
  paragraphs: (paragraphs: readonly WordParagraph[]) =>
    paragraphs.map(paragraph => {
      let found = shown.get(paragraph);
      if (!found) shown.set(paragraph, (found = withCodes(paragraph)));
      return found;
    }),
};

export const withFieldCodes = (doc: WordDocumentModel): WordDocumentModel => mapStories(doc, view);
