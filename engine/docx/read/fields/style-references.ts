// The text that a STYLEREF field shows: that of the nearest paragraph in a style, or its number.
import { remembered } from '#core/lists/remembered.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { OBJECT_CHARACTER, type StyleReference, type WordTextRun } from '#docx/model/run.ts';
import { sourceKey } from '#docx/model/source-ref.ts';
import { cellContent } from '#docx/model/table.ts';

/** Nothing where no paragraph has the style; `null` where it has no number that the field asks for. */
export type ReferenceText = string | null | undefined;

/** The runs with their style references computed; changed runs are copies, all others the same objects. */
export function resolveStyleReferenceRuns(
  runs: readonly WordTextRun[],
  textOf: (reference: StyleReference) => ReferenceText,
): readonly WordTextRun[] {
  if (!runs.some(run => run.styleReference)) return runs;
  const replaced = new Set<number>();
  return runs.map(run => {
    const { styleReference: reference, fieldId } = run;
    if (fieldId === undefined) return run;
    if (!reference) return replaced.has(fieldId) ? { ...run, text: '' } : run;
    const found = textOf(reference);
    const text = found === undefined ? reference.missingResult : cased(found, reference.textCase);
    if (text === undefined || text === null) return run;
    replaced.add(fieldId);
    return { ...run, text };
  });
}

function cased(text: string | null, textCase: StyleReference['textCase']): string | null {
  if (text === null || textCase === undefined) return text;
  return textCase === 'upper' ? text.toUpperCase() : text.toLowerCase();
}

/** The paragraph's text as the field shows it; of a character style its first or last stretch. */
function styleReferenceText(paragraph: WordParagraph, reference: StyleReference, last = false): string {
  const runs = paragraph.runs.filter(
    run =>
      !run.hidden &&
      !run.noteReference &&
      !run.numberingMarker &&
      !run.numberingMarkerTab &&
      run.revision?.type !== 'deletion' &&
      run.revision?.type !== 'moveFrom',
  );
  const shown = reference.character ? stretch(runs, reference.styleIds, last) : runs;
  return shown
    .map(run => run.text)
    .join('')
    .replaceAll(OBJECT_CHARACTER, '');
}

function stretch(
  runs: readonly WordTextRun[],
  styleIds: readonly string[],
  last: boolean,
): readonly WordTextRun[] {
  const stretches: WordTextRun[][] = [];
  let open = false;
  for (const run of runs) {
    const isIn = run.characterStyle !== undefined && styleIds.includes(run.characterStyle);
    if (isIn && open) stretches.at(-1)!.push(run);
    else if (isIn) stretches.push([run]);
    open = isIn;
  }
  return (last ? stretches.at(-1) : stretches[0]) ?? [];
}

export function styleReferenceResult(
  paragraph: WordParagraph,
  reference: StyleReference,
  last = false,
): string | null {
  const { number, numberOnly } = reference;
  if (number === undefined) return styleReferenceText(paragraph, reference, last);
  const numbers = paragraph.listNumbers;
  if (numbers === undefined) return null;
  if (number === 'full') return numberOnly ? numbers.fullNumber : numbers.full;
  return numberOnly ? numbers.ownNumber : numbers.own;
}

/** Whether a paragraph is one that the reference looks for. */
export function matchesStyleReference(paragraph: WordParagraph, reference: StyleReference): boolean {
  const { styleIds, character } = reference;
  if (!character) return styleIds.includes(paragraph.style.styleId ?? '');
  return paragraph.runs.some(
    run => run.characterStyle !== undefined && styleIds.includes(run.characterStyle),
  );
}

/** Every paragraph of some blocks in document order, tables opened. */
export function allParagraphs(blocks: readonly WordBlock[]): WordParagraph[] {
  return blocks.flatMap(block =>
    block.kind === 'paragraph'
      ? [block]
      : block.rows.flatMap(row => row.cells.flatMap(cell => allParagraphs(cellContent(cell)))),
  );
}

interface ReadingOrder {
  readonly paragraphs: readonly WordParagraph[];
  readonly places: ReadonlyMap<string, number>;
}

/** Every caption with its chapter's number asks for it. */
const readingOrder = remembered((blocks: readonly WordBlock[]): ReadingOrder => {
  const paragraphs = allParagraphs(blocks);
  const places = new Map(paragraphs.map(({ source }, at) => [sourceKey(source), at]));
  return { paragraphs, places };
});

/** What a field in the body shows: the nearest match at or before its own paragraph, else the first one after it. */
export function bodyStyleReferenceResult(
  blocks: readonly WordBlock[],
  reference: StyleReference,
  at: WordParagraph,
): ReferenceText {
  const { paragraphs, places } = readingOrder(blocks);
  const place = places.get(sourceKey(at.source));
  if (place === undefined) return undefined;
  const matches = (paragraph: WordParagraph) => matchesStyleReference(paragraph, reference);
  for (let index = place; index >= 0; index--) {
    const before = paragraphs[index]!;
    if (matches(before)) return styleReferenceResult(before, reference, true);
  }
  const after = paragraphs.find(matches);
  return after && styleReferenceResult(after, reference);
}
