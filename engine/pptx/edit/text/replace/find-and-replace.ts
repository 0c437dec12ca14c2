// Finds a text on slides and puts another in its place. It may run over several looks: what comes there has the first one.
import { removeAttribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { setText, storedPieces } from '#pptx/edit/text/body/stored-text.ts';
import { frameTexts, writeFrameTexts } from '#pptx/edit/text/frame-texts.ts';
import { nativeShapes } from '#pptx/stored/shape-index/shape-index.ts';

export interface SoughtText {
  readonly find: string;
  readonly matchCase?: boolean;
  readonly wholeWords?: boolean;
}

export interface TextReplacement extends SoughtText {
  readonly replacement: string;
  /** Only the first one found from the operation's slide on when false. */
  readonly all?: boolean;
  /** The slides to search; all when missing. */
  readonly slideIndexes?: readonly number[];
}

export function findAndReplace(scope: EditScope, from: number, replacement: TextReplacement): void {
  const { all = true, slideIndexes } = replacement;
  const wanted = slideIndexes ?? scope.builder.getSlidePartPaths().map((_, index) => index);
  const order = all
    ? wanted
    : [...wanted.filter(index => index >= from), ...wanted.filter(index => index < from)];
  let left = all ? Number.POSITIVE_INFINITY : 1;
  for (const index of order) {
    if (left === 0) return;
    const slide = scope.slide(index);
    editPart(scope, slide, root => {
      for (const body of walk(root, 'txBody'))
        for (const paragraph of elements(body, 'p')) left -= replaceIn(paragraph, replacement, left);
    });
    for (const id of diagramsOn(scope, slide)) left -= replaceInDiagram(scope, slide, id, replacement, left);
  }
}

const diagramsOn = (scope: EditScope, slide: string): readonly string[] =>
  nativeShapes(scope.text(slide)).flatMap(({ id, frame }) =>
    frame.localName === 'graphicFrame' && /\/diagram"/.test(frame.xml) ? [id] : [],
  );

function replaceInDiagram(
  scope: EditScope,
  slide: string,
  id: string,
  replacement: TextReplacement,
  most: number,
): number {
  let count = 0;
  const texts = frameTexts(scope, slide, id).map(text => {
    const found = findMatches(text, replacement).slice(0, most - count);
    if (found.length === 0) return null;
    count += found.length;
    const { find, replacement: put } = replacement;
    return found.reduceRight((now, at) => now.slice(0, at) + put + now.slice(at + find.length), text);
  });
  if (count > 0) writeFrameTexts(scope, slide, id, texts);
  return count;
}

const wordCharacter = /[\p{L}\p{M}\p{N}_]/u;

/** Where the text begins each time, from left to right and never within itself. */
function findMatches(text: string, { find, matchCase, wholeWords }: SoughtText): number[] {
  if (find === '') return [];
  const pattern = new RegExp(find.replace(/[$()*+.?[\\\]^{|}/-]/g, '\\$&'), matchCase ? 'gu' : 'giu');
  const isWord = (character: string | undefined) => character !== undefined && wordCharacter.test(character);
  const isWhole = (start: number, end: number) =>
    !isWord([...text.slice(0, start)].at(-1)) && !isWord([...text.slice(end)][0]);
  return [...text.matchAll(pattern)]
    .filter(({ index, 0: found }) => !wholeWords || isWhole(index, index + found.length))
    .map(({ index }) => index);
}

/** How many were replaced. What reaches into a field, a line break or an equation stays. */
function replaceIn(paragraph: LosslessNode, replacement: TextReplacement, most: number): number {
  const pieces = storedPieces(paragraph);
  const text = pieces.map(piece => piece.text).join('');
  const { length } = replacement.find;
  const touched = (start: number) =>
    pieces.filter(piece => piece.start < start + length && piece.end > start);
  const found = findMatches(text, replacement)
    .filter(start => touched(start).every(({ kind }) => kind === 'run'))
    .slice(0, most);
  const texts = new Map(pieces.map(({ node, text }) => [node, text]));
  // From the last one back, so that those before it keep their places.
  for (const start of found.toReversed()) {
    for (const [index, piece] of touched(start).entries()) {
      const now = texts.get(piece.node)!;
      const [from, to] = [Math.max(start - piece.start, 0), start + length - piece.start];
      const cut = Math.min(to, piece.text.length);
      texts.set(
        piece.node,
        now.slice(0, from) + (index === 0 ? replacement.replacement : '') + now.slice(cut),
      );
    }
  }
  for (const { node, text: before } of pieces) {
    const now = texts.get(node)!;
    if (now === before) continue;
    if (now === '') paragraph.children = paragraph.children.filter(each => each !== node);
    else setText(node, now);
    const properties = first(node, 'rPr');
    if (properties) removeAttribute(properties, 'err');
  }
  return found.length;
}
