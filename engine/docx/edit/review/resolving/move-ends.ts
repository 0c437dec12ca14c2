// A move is one change at two places: whoever accepts or rejects one end means the other, too, or text would be lost.
import { attribute } from '#core/lossless/attributes.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { hasTrackedMarkup, inTextOrder } from '#docx/edit/review/tracked-markup.ts';

/** Rows have no records of moves: within a range, they come and go with it. */
const ends: Readonly<Record<string, string>> = { moveFrom: 'From', moveTo: 'To' };
const rowEnds: Readonly<Record<string, string>> = { del: 'From', ins: 'To' };

/** These changes, with the other ends of the moves among them. */
export function withOtherEnds(body: LosslessNode, records: readonly LosslessNode[]): readonly LosslessNode[] {
  const chosen = new Set(records);
  const moves = [...movesIn(body).values()].filter(ends => ends.some(end => chosen.has(end)));
  return moves.length === 0 ? records : [...new Set([...records, ...moves.flat()])];
}

/** The changes of each move, by the name that both of its ranges have. */
export function movesIn(body: LosslessNode): ReadonlyMap<string, readonly LosslessNode[]> {
  const moves = new Map<string, LosslessNode[]>();
  const open = new Map<string, string>();
  const visit = (parent: LosslessNode) => {
    const isRow = localName(parent) === 'trPr';
    for (const node of inTextOrder(parent)) {
      const name = localName(node);
      const [, side, edge] = /^move(From|To)Range(Start|End)$/.exec(name) ?? [];
      const key = `${side} ${attribute(node, 'id')}`;
      const end = (isRow ? rowEnds : ends)[name];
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
