// Finds a text on slides and puts another in its place. It may run over several looks: what comes there has the first one.
import { removeAttribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { brokenRuns, setText, storedPieces } from '#pptx/edit/text/body/stored-text.ts';
import { frameTexts, writeFrameTexts } from '#pptx/edit/text/frame-texts.ts';
import { nativeShapes } from '#pptx/stored/shape-index/shape-index.ts';
import { asTyped, typesetLike } from '#types/typed-signs.ts';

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

interface Reading {
  readonly read: (text: string) => string;
  /** The replacement as it is written in the place of what was found. */
  readonly put: (text: string, found: string) => string;
}

const asWritten: Reading = { read: text => text, put: text => text };

/** Where a text only stands with other quotation marks, dashes or blanks, those are meant. */
export function findAndReplace(scope: EditScope, from: number, replacement: TextReplacement): void {
  const count = replaceOnSlides(scope, from, replacement, asWritten);
  if (count === 0) replaceOnSlides(scope, from, replacement, { read: asTyped, put: typesetLike });
}

function replaceOnSlides(
  scope: EditScope,
  from: number,
  replacement: TextReplacement,
  reading: Reading,
): number {
  const { all = true, slideIndexes } = replacement;
  const wanted = slideIndexes ?? scope.builder.getSlidePartPaths().map((_, index) => index);
  const order = all
    ? wanted
    : [...wanted.filter(index => index >= from), ...wanted.filter(index => index < from)];
  const most = all ? Number.POSITIVE_INFINITY : 1;
  let count = 0;
  for (const index of order) {
    if (count === most) break;
    const slide = scope.slide(index);
    editPart(scope, slide, root => {
      for (const body of walk(root, 'txBody'))
        for (const paragraph of elements(body, 'p'))
          count += replaceIn(paragraph, replacement, reading, most - count);
    });
    for (const id of diagramsOn(scope, slide))
      count += replaceInDiagram(scope, slide, id, replacement, reading, most - count);
  }
  return count;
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
  reading: Reading,
  most: number,
): number {
  let count = 0;
  const { length } = replacement.find;
  const texts = frameTexts(scope, slide, id).map(text => {
    const found = findMatches(text, replacement, reading).slice(0, most - count);
    if (found.length === 0) return null;
    count += found.length;
    const put = (at: number) => reading.put(replacement.replacement, text.slice(at, at + length));
    return found.reduceRight((now, at) => now.slice(0, at) + put(at) + now.slice(at + length), text);
  });
  if (count > 0) writeFrameTexts(scope, slide, id, texts);
  return count;
}

const wordCharacter = /[\p{L}\p{M}\p{N}_]/u;

/** Where the text begins each time, from left to right and never within itself. */
function findMatches(
  written: string,
  { find, matchCase, wholeWords }: SoughtText,
  { read }: Reading,
): number[] {
  if (find === '') return [];
  const text = read(written);
  const pattern = new RegExp(read(find).replace(/[$()*+.?[\\\]^{|}]/g, '\\$&'), matchCase ? 'gu' : 'giu');
  const isWord = (character: string | undefined) => character !== undefined && wordCharacter.test(character);
  const isWhole = (start: number, end: number) =>
    !isWord([...text.slice(0, start)].at(-1)) && !isWord([...text.slice(end)][0]);
  return [...text.matchAll(pattern)]
    .filter(({ index, 0: found }) => !wholeWords || isWhole(index, index + found.length))
    .map(({ index }) => index);
}

/** How many were replaced. What reaches into a field, a line break or an equation stays. */
function replaceIn(
  paragraph: LosslessNode,
  replacement: TextReplacement,
  reading: Reading,
  most: number,
): number {
  const pieces = storedPieces(paragraph);
  const text = pieces.map(piece => piece.text).join('');
  const { length } = replacement.find;
  const touched = (start: number) =>
    pieces.filter(piece => piece.start < start + length && piece.end > start);
  const found = findMatches(text, replacement, reading)
    .filter(start => touched(start).every(({ kind }) => kind === 'run'))
    .slice(0, most);
  const texts = new Map(pieces.map(({ node, text }) => [node, text]));
  // From the last one back, so that those before it keep their places.
  for (const start of found.toReversed()) {
    const put = reading.put(replacement.replacement, text.slice(start, start + length));
    for (const [index, piece] of touched(start).entries()) {
      const now = texts.get(piece.node)!;
      const [from, to] = [Math.max(start - piece.start, 0), start + length - piece.start];
      const cut = Math.min(to, piece.text.length);
      texts.set(piece.node, now.slice(0, from) + (index === 0 ? put : '') + now.slice(cut));
    }
  }
  for (const { node, text: before } of pieces) {
    const now = texts.get(node)!;
    if (now === before) continue;
    if (now === '') paragraph.children = paragraph.children.filter(each => each !== node);
    else setText(node, now);
    const properties = first(node, 'rPr');
    if (properties) removeAttribute(properties, 'err');
    if (/[\r\n\v]/.test(now))
      paragraph.children.splice(paragraph.children.indexOf(node), 1, ...brokenRuns(now, properties));
  }
  return found.length;
}
