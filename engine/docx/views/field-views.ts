// Fields shown by their codes instead of their results.
import { remembered } from '#core/lists/remembered.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { FieldCodePiece, WordTextRun } from '#docx/model/run.ts';
import { mapStories, type StoryView } from './map-stories.ts';

/** A code as it is shown: in braces, with the fields that it holds in braces of their own. */
function shownFieldCode(code: string, nested?: readonly FieldCodePiece[]): string {
  const pieces = (list: readonly FieldCodePiece[]): string =>
    list.map(piece => (typeof piece === 'string' ? piece : `{ ${pieces(piece.code).trim()} }`)).join('');
  return `{ ${(nested ? pieces(nested) : code).trim()} }`;
}

interface ShownField {
  readonly id: number;
  readonly code?: string;
  readonly nested?: readonly FieldCodePiece[];
}

/** The field whose code shows in the place of a run: fields in its result aren't seen. */
function fieldOf({ outerField, fieldId: id, fieldCode: code, fieldCodeNested: nested }: WordTextRun) {
  if (outerField || id === undefined) return outerField;
  return { id, ...(code !== undefined && { code }), ...(nested && { nested }) } satisfies ShownField;
}

/** By their ids, the fields that begin in a paragraph. */
function beginningIn({ runs }: WordParagraph): ReadonlyMap<number, ShownField> {
  const fields = runs.flatMap(run => fieldOf(run) ?? []);
  return new Map(fields.flatMap(field => (field.code === undefined ? [] : [[field.id, field] as const])));
}

/** Whether a run belongs to a field that began in an earlier paragraph, where its code shows. */
function goesOn(run: WordTextRun, beginning: ReadonlyMap<number, ShownField>): boolean {
  const field = fieldOf(run);
  return field !== undefined && !beginning.has(field.id) && run.pageField === undefined;
}

/** The run without what would be drawn in place of its letters. */
function lettersOf(run: WordTextRun): WordTextRun {
  const { enclosed, combined, math, inlineImage, formCheckbox, ...letters } = run;
  return enclosed || combined || math || inlineImage || formCheckbox ? letters : run;
}

/** The result's first run shows the code; nothing is seen of the others. */
const withCodes = remembered((paragraph: WordParagraph): WordParagraph => {
  if (!paragraph.runs.some(run => run.fieldId !== undefined)) return paragraph;
  const beginning = beginningIn(paragraph);
  const begun = new Set<number>();
  const runs = paragraph.runs.map(run => {
    const field = beginning.get(fieldOf(run)?.id ?? Number.NaN);
    if (!field) return goesOn(run, beginning) ? { ...lettersOf(run), display: '' } : run;
    const isFirst = !begun.has(field.id);
    begun.add(field.id);
    return { ...lettersOf(run), display: isFirst ? shownFieldCode(field.code!, field.nested) : '' };
  });
  return { ...paragraph, runs };
});

const view: StoryView = {
  copies: new WeakMap(),
  hidesParagraph: paragraph => {
    const { runs } = paragraph;
    if (runs.length === 0 || runs[0]!.fieldId === undefined) return false;
    const beginning = beginningIn(paragraph);
    return runs.every(run => goesOn(run, beginning));
  },
  paragraphs: paragraphs => paragraphs.map(paragraph => withCodes(paragraph)),
};

/** An entry for an index or a table: it has no result, and is seen by its code alone. */
const isEntryMark = ({ text, fieldCode = '' }: WordTextRun): boolean =>
  text === '' && /^\s*(?:XE|TA|TC|RD)\s/i.test(fieldCode);

const withMarks = remembered((paragraph: WordParagraph): WordParagraph => {
  const runs = paragraph.runs.map(run =>
    isEntryMark(run) ? { ...run, display: shownFieldCode(run.fieldCode!, run.fieldCodeNested) } : run,
  );
  return { ...paragraph, runs };
});

const marksView: StoryView = {
  copies: new WeakMap(),
  paragraphs: paragraphs =>
    paragraphs.map(paragraph => (paragraph.runs.some(isEntryMark) ? withMarks(paragraph) : paragraph)),
};

/** Entries belong to what is hidden. */
export const withEntryMarks = (doc: WordDocumentModel): WordDocumentModel => mapStories(doc, marksView);

export const withFieldCodes = (doc: WordDocumentModel): WordDocumentModel => mapStories(doc, view);
