// Text that a reviewer of the copy took elsewhere is one change there, and stays one when the copies are combined.

import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { TextView } from '#docx/compare/paragraphs/compared-paragraph.ts';
import type { ComparedSide } from '#docx/compare/side.ts';
import type { OrderedSelection, WordPosition } from '#docx/edit/document/positions.ts';
import { isTrackedAs, markMove } from '#docx/edit/review/mark-move.ts';
import { movesIn } from '#docx/edit/review/resolving/move-ends.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { stampOf } from '#docx/edit/text/mark-revisions.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';

export interface TrackedMove {
  /** The text that went. What others changed in it says nothing of that. */
  readonly from: string;
  /** The text that came, which may have been changed since. */
  readonly to: string;
  readonly by: TrackingStamp;
}

/** What was moved in a story while changes were tracked. */
export function movesOf(side: ComparedSide): readonly TrackedMove[] {
  const moves = [...movesIn(side.document.body).values()];
  if (moves.length === 0) return [];
  const [before, after] = [piecesOf(side, 'base'), piecesOf(side, 'final')];
  return moves.flatMap(records => {
    const from = textOf(before, new Set(records.filter(each => hasLocalName(each, 'moveFrom'))));
    const to = textOf(after, new Set(records.filter(each => hasLocalName(each, 'moveTo'))));
    const by = stampOf(records[0]);
    return from && to && by ? [{ from, to, by }] : [];
  });
}

/** Joins what `combined` holds as a deletion and an insertion of the same person; run it under that one's name. */
export function rejoined(combined: ComparedSide, { from, to, by }: TrackedMove): WordCommand | undefined {
  const gone = rangeOf(combined, 'base', from, by);
  const come = rangeOf(combined, 'final', to, by);
  return gone && come && markMove(gone, come);
}

/** Letters that come and go together, or the end of a paragraph. */
interface Piece {
  readonly text: string;
  readonly start: WordPosition;
  readonly end: WordPosition;
  readonly records: readonly LosslessNode[];
}

/** Changes whose text a view leaves out. */
const HIDDEN = { base: /^(?:ins|moveTo)$/, final: /^(?:del|moveFrom)$/ } as const;

function piecesOf(side: ComparedSide, view: TextView): readonly Piece[] {
  return side.document.paragraphs.flatMap(({ node, text: whole }, paragraph): readonly Piece[] => {
    const inside = side
      .read(node, view)
      .items.filter(({ text }) => text !== '')
      .map(({ item, text }): Piece => {
        const [start, end] = [item.start, item.end].map(offset => ({ paragraph, offset }));
        return { text, start: start!, end: end!, records: item.wrappers };
      });
    const look = first(first(node, 'pPr'), 'rPr');
    const records = look ? elements(look) : [];
    if (records.some(each => HIDDEN[view].test(localName(each)))) return inside;
    const start = { paragraph, offset: whole.length };
    return [...inside, { text: '\n', start, end: { paragraph: paragraph + 1, offset: 0 }, records }];
  });
}

function textOf(pieces: readonly Piece[], moved: ReadonlySet<LosslessNode>): string {
  const isMoved = ({ records }: Piece) => records.some(each => moved.has(each));
  const from = pieces.findIndex(isMoved);
  return from < 0
    ? ''
    : pieces
        .slice(from, pieces.findLastIndex(isMoved) + 1)
        .map(({ text }) => text)
        .join('');
}

/** Where somebody deleted this text, of which `base` tells, or put it in. */
function rangeOf(
  side: ComparedSide,
  view: TextView,
  text: string,
  by: TrackingStamp,
): OrderedSelection | undefined {
  const pieces = piecesOf(side, view);
  for (const [at, { start }] of pieces.entries()) {
    let [next, rest] = [at, text];
    while (rest !== '' && next < pieces.length && rest.startsWith(pieces[next]!.text))
      rest = rest.slice(pieces[next++]!.text.length);
    if (rest !== '') continue;
    const range = { start, end: pieces[next - 1]!.end };
    if (isTrackedAs(side.document, range, view === 'base' ? 'del' : 'ins', by)) return range;
  }
  return undefined;
}
