// A move is one change at two places: whoever accepts or rejects one end means the other, too, or text would be lost.
import { attribute } from '#core/lossless/attributes.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { hasTrackedMarkup, inTextOrder } from '#docx/edit/review/tracked-markup.ts';

type Side = 'From' | 'To';

/** Rows have no records of moves: within a range, they come and go with it. */
const ends: Readonly<Record<string, Side>> = { moveFrom: 'From', moveTo: 'To' };
const rowEnds: Readonly<Record<string, Side>> = { del: 'From', ins: 'To' };

/**
 * These changes, with the other ends of the moves among them. What the mover has written since in the text that came is
 * part of it, since what it replaced there is gone.
 */
export function withOtherEnds(body: LosslessNode, records: readonly LosslessNode[]): readonly LosslessNode[] {
  const chosen = new Set(records);
  const moves = [...movesIn(body)].filter(([, ends]) => ends.some(end => chosen.has(end)));
  if (moves.length === 0) return records;
  const written = changesInMoves(body, (name, isRow) => (name === 'ins' && !isRow ? 'To' : undefined));
  const authorOf = (record: LosslessNode | undefined) => attribute(record, 'author');
  const whole = moves.flatMap(([move, ends]) => [
    ...ends,
    ...(written.get(move) ?? []).filter(each => authorOf(each) === authorOf(ends[0])),
  ]);
  return [...new Set([...records, ...whole])];
}

/** The changes of each move, by the name that both of its ranges have. */
export const movesIn = (body: LosslessNode): ReadonlyMap<string, readonly LosslessNode[]> =>
  changesInMoves(body, (name, isRow) => (isRow ? rowEnds : ends)[name]);

/** Changes by the move in whose range they stand; `sideOf` says which of a move's ranges counts for a change. */
function changesInMoves(
  body: LosslessNode,
  sideOf: (name: string, isRow: boolean) => Side | undefined,
): ReadonlyMap<string, readonly LosslessNode[]> {
  const moves = new Map<string, LosslessNode[]>();
  const open = new Map<string, string>();
  const visit = (parent: LosslessNode) => {
    const isRow = localName(parent) === 'trPr';
    for (const node of inTextOrder(parent)) {
      const name = localName(node);
      const [, side, edge] = /^move(From|To)Range(Start|End)$/.exec(name) ?? [];
      const key = `${side} ${attribute(node, 'id')}`;
      const end = sideOf(name, isRow);
      if (edge === 'Start') open.set(key, attribute(node, 'name') ?? key);
      else if (edge === 'End') open.delete(key);
      else if (end) {
        for (const [range, move] of open)
          if (range.startsWith(end)) moves.set(move, [...(moves.get(move) ?? []), node]);
      } else if (open.size > 0 || hasTrackedMarkup(node)) visit(node);
    }
  };
  visit(body);
  return moves;
}
