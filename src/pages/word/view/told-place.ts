// What those hear of the place that the caret came to who have the document read to them, beside its text.

import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { isCaret, type WordSelection } from '#docx/edit/document/positions.ts';
import { selectedCells, tableAt } from '#docx/edit/tables/grid/table-at.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { OBJECT_CHARACTER, type WordTextRun } from '#docx/model/run.ts';
import { linearText } from '#math/input/linear-text.ts';
import { toldObjects } from '#pages/shared/objects/told-objects.ts';
import { anchorWithin } from '#pages/shared/surface/text-input.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';

/** Has the field at the caret say what is there: right after each key, which is when those listen who need it. */
export function tellCaret({ input, equations, objects, session, spelling }: WordWriting): void {
  // Only one of three is told, in this order: the formula being edited, the selected objects, the
  // text at the caret.
  const formula = equations.editor.text();
  const selected = objects.shown ? objects.editor.selected() : [];
  // Compared with `undefined`, because an empty formula is a formula too: `''` is described with
  // its place at 0, and doesn't fall through to the text behind it.
  if (formula !== undefined) input.describe(formula, formula.length);
  else if (selected.length > 0)
    input.describe(toldObjects(selected, { chart: objects.charts.facts, diagram: objects.diagrams.facts() }));
  else {
    const { document, selection } = session;
    const { anchor, focus } = selection;
    const { text, at } = toldText(document, focus.paragraph);
    // `at` knows only the offsets of the focus's paragraph. An anchor in another paragraph has
    // none there, so `anchorWithin` finds its place from the two positions instead.
    const from = anchor.paragraph === focus.paragraph ? at(anchor.offset) : anchorWithin(text, anchor, focus);
    // The place goes over as a function, so it is worked out only when `describe` calls it.
    input.describe(text, from, at(focus.offset), () => [
      ...toldPlace(document, selection),
      ...(spelling.marksCaret() ? [tr('misspelt')] : []),
    ]);
  }
}

/** The text of a paragraph with words for its pictures, equations and marks of notes; `at` gives the place of an offset in it. */
export function toldText(
  document: WordEditingDocument,
  paragraph: number,
): { readonly text: string; readonly at: (offset: number) => number } {
  const { text = '' } = document.paragraph(paragraph) ?? {};
  // The model is looked up only where an object character stands in the text. Otherwise `words`
  // stays empty, the text is told as it is, and `at` gives back each offset unchanged.
  const read = text.includes(OBJECT_CHARACTER) ? paragraphModel(document, paragraph) : undefined;
  // Each word takes the place of one character, the one at its run's offset. A run without an
  // offset or without anything to say gives no word, and its character stays.
  const words = (read?.runs ?? []).flatMap(run => {
    const { offset } = run.source;
    const shown = run.text === OBJECT_CHARACTER ? run.display : undefined;
    const said = run.math ? linearText(run.math.node) : (toldPicture(run) ?? shown);
    return run.numberingMarker || offset === undefined || !said ? [] : [{ offset, said: `[${said}]` }];
  });
  // Each word before the offset adds its length less the one character it replaces. With `[2]` at
  // offset 5, offset 6 becomes 6 + 3 - 1 = 8, while 5 stays 5, in front of the bracket.
  const at = (offset: number) =>
    words.reduce((place, word) => (word.offset < offset ? place + word.said.length - 1 : place), offset);
  // From the last word to the first, so that a replacement moves only what was dealt with already.
  // With words at 1 and 3, beginning at 1 would leave 3 pointing into the wrong text.
  const told = words.reduceRight(
    (before, { offset, said }) => before.slice(0, offset) + said + before.slice(offset + 1),
    text,
  );
  return { text: told, at };
}

/** Each part by itself, so that only what is new has to be read: `table`, `row 2`, `column 1`, `Heading 2`. */
export function toldPlace(document: WordEditingDocument, selection: WordSelection): readonly string[] {
  const { paragraph, offset } = selection.focus;
  const read = paragraphModel(document, paragraph);
  return [
    ...toldStory(document),
    ...toldSelection(document, selection),
    ...toldCell(document, paragraph),
    ...(read ? [...toldParagraph(read), ...toldRun(document, runBehind(read, offset))] : []),
  ];
}

/** Nothing for the body. */
const storyNames: readonly (readonly [address: RegExp, name: string])[] = [
  [/\/txbx\/\d+$/, tr('Text Box')],
  [/^hdr/, tr('Header')],
  [/^ftr/, tr('Footer')],
  [/^footnote\//, tr('Footnote')],
  [/^endnote\//, tr('Endnote')],
];

/**
 * The first pattern that fits decides: an address like `hdr1/txbx/0` fits both the text box and
 * the header, and is told as a text box.
 */
const toldStory = ({ story }: WordEditingDocument): readonly string[] =>
  storyNames
    .filter(([address]) => address.test(story.address))
    .map(([, name]) => name)
    .slice(0, 1);

function toldSelection(document: WordEditingDocument, selection: WordSelection): readonly string[] {
  if (selection.whole) return [tr('Everything is selected')];
  const cells = selectedCells(document, selection)?.range;
  if (cells) {
    // Both ends belong to the range: rows 1 to 3 are 3 - 1 + 1 = 3 rows.
    const rows = cells.rowEnd - cells.rowStart + 1;
    const columns = cells.columnEnd - cells.columnStart + 1;
    return [tr('Cells selected: {rows} by {columns}', { rows, columns })];
  }
  const { anchor, focus } = selection;
  // The focus may lie before the anchor, hence `abs`: from paragraph 5 back to 3 makes 3
  // paragraphs. A selection within one paragraph tells nothing here.
  const count = Math.abs(anchor.paragraph - focus.paragraph) + 1;
  return isCaret(selection) || count === 1 ? [] : [tr('{count} paragraphs selected', { count })];
}

function toldCell(document: WordEditingDocument, paragraph: number): readonly string[] {
  const cell = tableAt(document, paragraph)?.cell;
  if (!cell) return [];
  const [row, column] = [cell.rowIndex + 1, cell.index + 1];
  return [tr('table'), tr('row {row}', { row }), tr('column {column}', { column })];
}

function toldParagraph({ style, listMarker, listFormat }: WordParagraph): readonly string[] {
  const { outlineLevel } = style;
  const heading = outlineLevel === undefined ? [] : [tr('Heading {level}', { level: outlineLevel + 1 })];
  if (listMarker === undefined) return heading;
  return [...heading, listFormat === 'bullet' ? tr('bullet') : tr('number {label}', { label: listMarker })];
}

/**
 * The run whose text covers the offset, its end left out: `ab` at offset 3 answers for 3 and 4,
 * and 5 belongs to the next run. At the end of the paragraph there is none, and `toldRun` then
 * tells nothing.
 */
const runBehind = ({ runs }: WordParagraph, at: number): WordTextRun | undefined =>
  runs.find(({ text, source: { offset }, numberingMarker, numberingMarkerTab }) => {
    if (offset === undefined || numberingMarker || numberingMarkerTab) return false;
    return offset <= at && at < offset + text.length;
  });

/**
 * Empty parts are left out, so a picture with only the title `Logo` is told as `picture, Logo`.
 */
const toldPicture = ({ inlineImage: image }: WordTextRun): string | undefined =>
  image && [kindOf(image), image.title, image.description].filter(Boolean).join(', ');

function kindOf({ graphic, shape }: DrawingImage): string {
  if (graphic) return graphic.kind === 'chart' ? tr('chart') : tr('diagram');
  return shape ? tr('shape') : tr('picture');
}

function toldRun({ model }: WordEditingDocument, run: WordTextRun | undefined): readonly string[] {
  const { comments = [] } = run ?? {};
  const picture = run && toldPicture(run);
  // Goes through the comments of the model, so they are told in its order, and an id without a
  // comment there is passed over.
  const remarks = model.comments.filter(({ id }) => comments.includes(id));
  return [
    ...(picture ? [picture] : []),
    ...remarks.map(({ author }) => tr('comment by {author}', { author })),
  ];
}
