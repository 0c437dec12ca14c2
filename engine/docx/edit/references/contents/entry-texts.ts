// What a heading says in a table of contents: one line, without pictures, deleted and hidden text. Words that look other
// than the rest of it, such as names in italics, do so there too.
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, prefixOf, serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { fieldResult } from '#docx/edit/references/links/link-fields.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { adoptedMath } from '#math/edit/carried-math.ts';
import { linearText } from '#math/input/linear-text.ts';
import { wordLetters } from '#math/model/letters.ts';

export interface EntryPiece {
  readonly text: string;
  /** Properties of its run. */
  readonly look: readonly LosslessNode[];
  /** What the text says as a formula. */
  readonly equation?: LosslessNode;
}

const KEPT = new Set('b bCs i iCs caps smallCaps strike dstrike u vertAlign'.split(' '));

export function entryPieces(paragraph: LosslessNode): readonly EntryPiece[] {
  const pieces = flattenInline(paragraph)
    .filter(isShown)
    .flatMap(item => piecesOf(item, prefixOf(paragraph)));
  const isEverywhere = (property: LosslessNode) =>
    pieces.every(({ text, look, equation }) => text.trim() === '' || equation || has(look, property));
  return joined(pieces.map(piece => ({ ...piece, look: piece.look.filter(each => !isEverywhere(each)) })));
}

const has = (look: readonly LosslessNode[], property: LosslessNode) =>
  look.some(each => serialize(each) === serialize(property));

const isShown = ({ node, wrappers }: InlineItem) =>
  !wrappers.some(each => /^(?:del|moveFrom)$/.test(localName(each))) && !first(first(node, 'rPr'), 'vanish');

function piecesOf(item: InlineItem, prefix: string): readonly EntryPiece[] {
  const equations = hasLocalName(item.node, 'oMath') ? [item.node] : elements(item.node, 'oMath');
  return equations.length > 0 ? equations.flatMap(each => equationPiece(each, prefix)) : [pieceOf(item)];
}

/** With its changes carried out, in letters like those of the table. */
function equationPiece(node: LosslessNode, prefix: string): readonly EntryPiece[] {
  const writing = { letters: wordLetters(prefix), prefix: prefixOf(node) };
  const equation = adoptedMath(serialize(node), writing);
  return equation ? [{ text: linearText(parseXmlText(serialize(node))), look: [], equation }] : [];
}

function pieceOf(item: InlineItem): EntryPiece {
  const shown = item.parts ? fieldResult(item) : [item];
  const [run] = shown.flatMap(({ node }) => (hasLocalName(node, 'r') ? [node] : walk(node, 'r')));
  const properties = first(run, 'rPr');
  const look = properties ? elements(properties).filter(each => KEPT.has(localName(each))) : [];
  return { text: item.text.replaceAll(OBJECT_CHARACTER, ''), look };
}

/** Neighbors of one look as one piece, with single blanks between words and none at the ends. */
function joined(pieces: readonly EntryPiece[]): readonly EntryPiece[] {
  const line: EntryPiece[] = [];
  for (const piece of pieces) {
    const { text, look, equation } = piece;
    const last = line.at(-1);
    if (equation) {
      line.push(piece);
      continue;
    }
    const isSpaced = !last || last.text.endsWith(' ');
    const own = text.replace(/\s+/g, ' ').slice(isSpaced && /^\s/.test(text) ? 1 : 0);
    if (own === '') continue;
    const isSame =
      last && !last.equation && look.map(serialize).join('') === last.look.map(serialize).join('');
    if (isSame) line[line.length - 1] = { look, text: last.text + own };
    else line.push({ look, text: own });
  }
  const end = line.at(-1);
  if (end?.text.trim() === '') line.pop();
  else if (end && !end.equation) line[line.length - 1] = { ...end, text: end.text.trimEnd() };
  return line;
}
