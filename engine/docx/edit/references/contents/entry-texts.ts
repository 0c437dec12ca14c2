// What a heading says in a table of contents: one line, without pictures, deleted and hidden text. Words that look other
// than the rest of it, such as names in italics, do so there too.
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { fieldResult } from '#docx/edit/references/links/link-fields.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';

export interface EntryPiece {
  readonly text: string;
  /** Properties of its run. */
  readonly look: readonly LosslessNode[];
}

const KEPT = new Set('b bCs i iCs caps smallCaps strike dstrike u vertAlign'.split(' '));

export function entryPieces(paragraph: LosslessNode): readonly EntryPiece[] {
  const pieces = flattenInline(paragraph).filter(isShown).map(pieceOf);
  const isEverywhere = (property: LosslessNode) =>
    pieces.every(({ text, look }) => text.trim() === '' || has(look, property));
  return joined(pieces.map(({ text, look }) => ({ text, look: look.filter(each => !isEverywhere(each)) })));
}

const has = (look: readonly LosslessNode[], property: LosslessNode) =>
  look.some(each => serialize(each) === serialize(property));

const isShown = ({ node, wrappers }: InlineItem) =>
  !wrappers.some(each => /^(?:del|moveFrom)$/.test(localName(each))) && !first(first(node, 'rPr'), 'vanish');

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
  for (const { text, look } of pieces) {
    const last = line.at(-1);
    const isSpaced = !last || last.text.endsWith(' ');
    const own = text.replace(/\s+/g, ' ').slice(isSpaced && /^\s/.test(text) ? 1 : 0);
    if (own === '') continue;
    const isSame = last && look.map(serialize).join('') === last.look.map(serialize).join('');
    if (isSame) line[line.length - 1] = { look, text: last.text + own };
    else line.push({ look, text: own });
  }
  const end = line.at(-1);
  if (end?.text.trim() === '') line.pop();
  else if (end) line[line.length - 1] = { ...end, text: end.text.trimEnd() };
  return line;
}
