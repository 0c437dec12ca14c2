// What spelling checks leave in stored text: the language in which it is checked, and marks on misspelt words, which
// other programs show without checking anew.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape } from '#pptx/edit/shapes/edit-shape.ts';
import type { CellPosition } from '#pptx/edit/tables/cell-area.ts';
import { cellAt, cellsOf, tableIn } from '#pptx/edit/tables/table-cells.ts';
import { nativeShapes } from '#pptx/stored/shape-index/shape-index.ts';
import { type StoredPiece, setText, storedPieces } from './body/stored-text.ts';
import { dateInItsLanguage } from './fields.ts';
import type { ParagraphRange } from './paragraph-edits.ts';

export interface TextLanguage {
  /** A tag such as "de-DE". */
  readonly lang: string;
  readonly noProof: boolean;
}

/** A word in a paragraph's text, counted in characters as a person does: an emoji is one, and so is a line break. */
export interface MisspeltWord {
  readonly start: number;
  readonly end: number;
}

export interface CheckedParagraph {
  readonly paragraph: number;
  readonly misspelt: readonly MisspeltWord[];
}

/** The paragraphs of a shape or cell that were checked; marks on all others stay. */
export interface CheckedText {
  readonly shapeId: string;
  readonly cell?: CellPosition;
  readonly paragraphs: readonly CheckedParagraph[];
}

/** Sets the language of a shape's text, or of some of its paragraphs; of a table that of all cells. */
export function setTextLanguage(
  scope: EditScope,
  part: string,
  id: string,
  language: TextLanguage,
  [from, to]: ParagraphRange = [0, Number.POSITIVE_INFINITY],
): void {
  editShape(scope, part, id, shape => {
    const isTable = hasLocalName(shape, 'graphicFrame');
    const holders = isTable ? cellsOf(tableIn(shape, id)).flat() : [shape];
    const bodies = holders.flatMap(holder => elements(holder, 'txBody'));
    if (bodies.length === 0) throw new Error(`Text shape not found: ${id}`);
    for (const body of bodies)
      for (const [at, paragraph] of elements(body, 'p').entries())
        if (isTable || (at >= from && at <= to)) languageParagraph(paragraph, language);
  });
}

function languageParagraph(paragraph: LosslessNode, { lang, noProof }: TextLanguage): void {
  const isEmptyElement = paragraph.close === '';
  const write = (properties: LosslessNode) => {
    removeAttribute(properties, 'err');
    setAttribute(properties, 'lang', lang);
    setAttribute(properties, 'noProof', noProof ? '1' : '0');
    setAttribute(properties, 'dirty', '0');
  };
  for (const { node, kind } of storedPieces(paragraph)) {
    if (kind === 'object') continue;
    const isOther = attribute(first(node, 'rPr'), 'lang') !== lang;
    const properties = kind === 'break' ? first(node, 'rPr') : ensure(node, 'a:rPr');
    if (properties) write(properties);
    if (kind === 'field' && isOther) dateInItsLanguage(node);
  }
  const mark = first(paragraph, 'endParaRPr');
  if (mark) write(mark);
  else if (!isEmptyElement)
    paragraph.children.push(create('a:endParaRPr', { lang, noProof: noProof ? 1 : 0, dirty: 0 }));
}

/**
 * Marks the misspelt words of the texts that were checked, and takes the marks from all others in them. Text that can't
 * be told for sure is passed over: no save may fail over a mark.
 */
export function markMisspelt(scope: EditScope, part: string, texts: readonly CheckedText[]): void {
  for (const { shapeId, cell, paragraphs } of texts) {
    const id = scope.shapeId(part, shapeId);
    const owners = nativeShapes(scope.text(part)).filter(owner => owner.id === id);
    if (owners.length !== 1 || owners[0]!.alternate) continue;
    editShape(scope, part, shapeId, shape => {
      const body = first(cell ? cellAt(tableIn(shape, shapeId), shapeId, cell) : shape, 'txBody');
      const stored = body ? elements(body, 'p') : [];
      for (const { paragraph, misspelt } of paragraphs)
        if (stored[paragraph]) markParagraph(stored[paragraph], misspelt);
    });
  }
}

function markParagraph(paragraph: LosslessNode, misspelt: readonly MisspeltWord[]): void {
  let end = 0;
  const marked = new Map<LosslessNode, readonly LosslessNode[]>();
  for (const piece of storedPieces(paragraph)) {
    const letters = Array.from(piece.text);
    const start = end;
    end += letters.length;
    const isWrong = letters.map((_, at) =>
      misspelt.some(word => word.start <= start + at && start + at < word.end),
    );
    if (piece.kind === 'run') marked.set(piece.node, splitRun(piece, letters, isWrong));
  }
  paragraph.children = paragraph.children.flatMap(
    (child): readonly (LosslessNode | string)[] =>
      (typeof child !== 'string' && marked.get(child)) || [child],
  );
}

/** A run cut where a misspelt word begins or ends; one whose marks are right stays as it is. */
function splitRun(
  { node }: StoredPiece,
  letters: readonly string[],
  isWrong: readonly boolean[],
): readonly LosslessNode[] {
  const isMarked = ['1', 'true'].includes(attribute(first(node, 'rPr'), 'err') ?? '');
  if (isWrong.every(each => each === isMarked)) return [node];
  const cuts = letters.flatMap((_, at) => (at === 0 || isWrong[at] !== isWrong[at - 1] ? [at] : []));
  return cuts.map((from, index) => {
    const run = cuts.length > 1 ? cloneTree(node) : node;
    if (cuts.length > 1) setText(run, letters.slice(from, cuts[index + 1]).join(''));
    const properties = ensure(opened(run), 'a:rPr');
    removeAttribute(properties, 'err');
    setAttribute(properties, 'dirty', '0');
    if (isWrong[from]) setAttribute(properties, 'err', '1');
    return run;
  });
}
