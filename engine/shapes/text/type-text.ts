// Text that somebody types into a shape. What wasn't touched keeps its runs with their looks; what is new looks as the
// first letter that it replaces, else as the text before it. An equation is one character of the text.
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, renamed } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace, serialize } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';

const said = new Set(['r', 'fld', 'br', 'm']);

/** What stands for an equation in the text of a shape. */
export const equationMark = '\ufffc';

const isEquation = (piece: LosslessNode): boolean => localName(piece) === 'm';

/** The text of a shape's body, with a line break between paragraphs and where a line was broken by hand. */
export const textOfBody = (body: LosslessNode | undefined): string =>
  body ? elements(body, 'p').map(textOfParagraph).join('\n') : '';

export const textOfParagraph = (paragraph: LosslessNode): string =>
  piecesOf(paragraph).map(textOfPiece).join('');

const piecesOf = (paragraph: LosslessNode) => elements(paragraph).filter(each => said.has(localName(each)));

function textOfPiece(piece: LosslessNode): string {
  if (isEquation(piece)) return equationMark;
  return localName(piece) === 'br' ? '\n' : elements(piece, 't').map(textContent).join('');
}

/** Of what is typed into a shape that has had no text, in points. */
export const firstSize = 11;

/** The element with a shape's text, made where it has none. */
export function ensureBody(shape: LosslessNode): LosslessNode {
  const known = first(shape, 'txBody');
  if (known) return known;
  const body = create(sameNamespace(shape, 'txBody'), {}, [
    create('a:bodyPr', { vertOverflow: 'clip', horzOverflow: 'clip', rtlCol: 0, anchor: 't' }),
    create('a:lstStyle'),
    create('a:p', {}, [create('a:endParaRPr', { sz: firstSize * 100 })]),
  ]);
  setChild(shape, body);
  return body;
}

/** Brings the body to a new text by writing only the paragraphs that differ. Equations stay as long as their marks do. */
export function typeText(body: LosslessNode, text: string): void {
  const before = textOfBody(body);
  if (text === before) return;
  const same = commonStart(before, text);
  const end = commonEnd(before, text, same);
  // Lines that come behind a line belong to it, not to the one that follows them.
  const isBehind =
    before[same - 1] === '\n' && text[text.length - end - 1] === '\n' && text.length > same + end;
  const [from, kept] = isBehind ? [same - 1, end + 1] : [same, end];
  const paragraphs = elements(body, 'p');
  const start = placeIn(paragraphs, from);
  const stop = placeIn(paragraphs, before.length - kept);
  const [opening, closing] = [paragraphs[start.index], paragraphs[stop.index]];
  const [head, behind] = opening ? cut(opening, start.offset) : [[], []];
  const tail = closing ? cut(closing, stop.offset)[1] : [];
  const [earlier, later] = [head.findLast(hasLook), behind.find(hasLook)];
  const isReplaced = from < before.length - kept;
  const like = isReplaced ? (later ?? earlier) : (earlier ?? later);
  const look = lookAt(like ?? tail.find(hasLook), opening);
  const typed = text.slice(from, text.length - kept);
  const between = paragraphs
    .slice(start.index, stop.index + 1)
    .flatMap(piecesOf)
    .filter(isEquation);
  const touched = between.slice(
    head.filter(isEquation).length,
    between.length - tail.filter(isEquation).length,
  );
  const equations = stillMarked(touched, before.slice(from, before.length - kept), typed);
  const lines = typed.split('\n');
  const made = lines.map((line, at) => {
    const isLast = at === lines.length - 1;
    const model = isLast && at > 0 ? (closing ?? opening) : opening;
    const runs = line.split(equationMark).flatMap((words, index) => {
      const equation = index > 0 ? equations.shift() : undefined;
      return [...(equation ? [cloneTree(equation)] : []), ...(words ? [runOf(words, look)] : [])];
    });
    return paragraphWith(model, joined([...(at === 0 ? head : []), ...runs, ...(isLast ? tail : [])]));
  });
  const gone = new Set(paragraphs.slice(start.index, stop.index + 1));
  const at = opening ? body.children.indexOf(opening) : body.children.length;
  const rest = opened(body).children.filter(each => typeof each === 'string' || !gone.has(each));
  body.children = rest.toSpliced(at, 0, ...made);
}

/** A stretch of a shape's text, as `textOfBody` counts. */
export interface TextStretch {
  readonly from: number;
  readonly to: number;
}

/** Which of several lines of text a stretch touches, by their numbers; a caret is in one of them. */
export function linesTouched(lines: readonly string[], { from, to }: TextStretch): readonly number[] {
  let start = 0;
  return lines.flatMap(({ length }, at) => {
    const [begin, end] = [start, start + length];
    start = end + 1;
    return begin <= to && end >= from ? [at] : [];
  });
}

/** The paragraphs that a stretch touches. */
export function paragraphsAt(body: LosslessNode, stretch: TextStretch): readonly LosslessNode[] {
  const paragraphs = elements(body, 'p');
  return linesTouched(paragraphs.map(textOfParagraph), stretch).map(at => paragraphs[at]!);
}

/** Puts an `oMath` element in the place of a stretch. */
export function putEquation(body: LosslessNode, { from, to }: TextStretch, equation: LosslessNode): void {
  const text = textOfBody(body);
  // A letter that no text has holds the place.
  typeText(body, `${text.slice(0, from)}\uf8ff${text.slice(to)}`);
  for (const [paragraph, [letter]] of piecesWithin(body, { from, to: from + 1 }))
    paragraph.children[paragraph.children.indexOf(letter!)] = create('a14:m', {}, [equation]);
}

/** The pieces of a stretch, cut off from what is around them, by the paragraphs that hold them. */
export function piecesWithin(
  body: LosslessNode,
  { from, to }: TextStretch,
): ReadonlyMap<LosslessNode, Pieces> {
  const found = new Map<LosslessNode, Pieces>();
  let start = 0;
  for (const paragraph of elements(body, 'p')) {
    const { length } = textOfParagraph(paragraph);
    const [lo, hi] = [Math.max(from - start, 0), Math.min(to - start, length)];
    start += length + 1;
    if (hi <= lo) continue;
    const [head, rest] = cut(paragraph, lo);
    const [middle, tail] = cut(paragraphWith(paragraph, rest), hi - lo);
    const made = paragraphWith(paragraph, [...head, ...middle, ...tail]);
    body.children[body.children.indexOf(paragraph)] = made;
    found.set(made, middle);
  }
  return found;
}

const hasLook = (piece: LosslessNode): boolean => !isEquation(piece);

/** Which equations the marks of a new text mean. Where some are gone, the text before a mark tells which are left. */
function stillMarked(equations: Pieces, before: string, after: string): LosslessNode[] {
  const old = before.split(equationMark);
  const wanted = after.split(equationMark).slice(0, -1);
  let next = 0;
  return wanted.flatMap((words, at) => {
    const spare = equations.length - next - (wanted.length - at);
    const alike = old.slice(next, next + Math.max(spare, 0) + 1).indexOf(words);
    next += Math.max(alike, 0) + 1;
    return equations[next - 1] ?? [];
  });
}

function commonStart(one: string, other: string): number {
  const most = Math.min(one.length, other.length);
  let at = 0;
  while (at < most && one[at] === other[at]) at++;
  return at;
}

function commonEnd(one: string, other: string, from: number): number {
  const most = Math.min(one.length, other.length) - from;
  let count = 0;
  while (count < most && one.at(-1 - count) === other.at(-1 - count)) count++;
  return count;
}

/** The paragraph that holds a place of the whole text, and how far into it that is. */
function placeIn(paragraphs: readonly LosslessNode[], place: number) {
  let offset = place;
  for (const [index, paragraph] of paragraphs.entries()) {
    const { length } = textOfParagraph(paragraph);
    if (offset <= length || index === paragraphs.length - 1) return { index, offset };
    offset -= length + 1;
  }
  return { index: 0, offset: 0 };
}

type Pieces = readonly LosslessNode[];

/** Copies of what a paragraph says before a place, and from there on. */
function cut(paragraph: LosslessNode, place: number): readonly [before: Pieces, after: Pieces] {
  const before: LosslessNode[] = [];
  const after: LosslessNode[] = [];
  let start = 0;
  for (const piece of piecesOf(paragraph)) {
    const text = textOfPiece(piece);
    const within = place - start;
    start += text.length;
    if (within >= text.length) before.push(cloneTree(piece));
    else if (within <= 0) after.push(cloneTree(piece));
    else {
      // A field that was typed into is plain text from then on.
      const look = lookAt(piece, undefined);
      before.push(runOf(text.slice(0, within), look));
      after.push(runOf(text.slice(within), look));
    }
  }
  return [before, after];
}

/** The look of a piece of text, or that which an empty paragraph remembers. */
function lookAt(
  piece: LosslessNode | undefined,
  paragraph: LosslessNode | undefined,
): LosslessNode | undefined {
  const own = first(piece, 'rPr');
  if (own) return own;
  const last = first(paragraph, 'endParaRPr');
  return piece || !last ? undefined : renamed(last, 'rPr');
}

const runOf = (text: string, look: LosslessNode | undefined): LosslessNode =>
  create('a:r', {}, [...(look ? [cloneTree(look)] : []), create('a:t', {}, [escapeText(text)])]);

/** Neighbours of one look are one run again. */
function joined(pieces: Pieces): Pieces {
  const runs: LosslessNode[] = [];
  for (const piece of pieces) {
    const last = runs.at(-1);
    const isAlike =
      last && [last, piece].every(each => localName(each) === 'r') && lookText(last) === lookText(piece);
    if (isAlike) runs[runs.length - 1] = runOf(textOfPiece(last) + textOfPiece(piece), first(piece, 'rPr'));
    else runs.push(piece);
  }
  return runs;
}

const lookText = (run: LosslessNode): string => {
  const look = first(run, 'rPr');
  return look ? serialize(look) : '';
};

/** A paragraph with the properties of another one. */
function paragraphWith(like: LosslessNode | undefined, pieces: Pieces): LosslessNode {
  const own = (name: string) => {
    const found = first(like, name);
    return found ? [cloneTree(found)] : [];
  };
  return create('a:p', {}, [...own('pPr'), ...pieces, ...own('endParaRPr')]);
}
