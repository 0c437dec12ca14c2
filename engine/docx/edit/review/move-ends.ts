// A move is one change at two places: whoever accepts or rejects one end means the other, too, or text would be lost.
import { attribute } from '#core/lossless/attributes.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { hasTrackedMarkup } from './tracked-markup.ts';

const isMove = (node: LosslessNode): boolean => /^move(?:From|To)$/.test(localName(node));

/** These changes, with the other ends of the moves among them. */
export function withOtherEnds(body: LosslessNode, records: readonly LosslessNode[]): readonly LosslessNode[] {
  if (!records.some(isMove)) return records;
  const chosen = new Set(records);
  const moves = [...movesIn(body).values()].filter(ends => ends.some(end => chosen.has(end)));
  return [...new Set([...records, ...moves.flat()])];
}

/** The changes of each move, by the name that both of its ranges have. */
function movesIn(body: LosslessNode): ReadonlyMap<string, readonly LosslessNode[]> {
  const moves = new Map<string, LosslessNode[]>();
  const open = new Map<string, string>();
  const visit = (parent: LosslessNode) => {
    for (const node of elements(parent)) {
      const [, kind, end] = /^move(From|To)Range(Start|End)$/.exec(localName(node)) ?? [];
      const key = `${kind} ${attribute(node, 'id')}`;
      if (end === 'Start') open.set(key, attribute(node, 'name') ?? key);
      else if (end === 'End') open.delete(key);
      else if (isMove(node))
        for (const name of open.values()) moves.set(name, [...(moves.get(name) ?? []), node]);
      else if (open.size > 0 || hasTrackedMarkup(node)) visit(node);
    }
  };
  visit(body);
  return moves;
}
