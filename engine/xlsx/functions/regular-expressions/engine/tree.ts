// A pattern as a tree. Every node knows how many instructions it becomes and how deeply it is nested, so that a pattern is
// refused before anything large is made of it.

/** Whether a character belongs, by its code point. */
export type Accepts = (code: number) => boolean;

export type RegexNode = { readonly size: number; readonly height: number } & (
  | { readonly kind: 'character'; readonly accepts: Accepts }
  /** Looks at the characters on both sides of a place; nothing stands for the ends of the text. */
  | { readonly kind: 'assertion'; readonly holds: Holds }
  | { readonly kind: 'group'; readonly number: number; readonly body: RegexNode }
  | { readonly kind: 'sequence'; readonly items: readonly RegexNode[] }
  /** The first branch that leads on is taken. */
  | { readonly kind: 'choice'; readonly branches: readonly RegexNode[] }
  | {
      readonly kind: 'repeat';
      readonly body: RegexNode;
      readonly min: number;
      readonly max: number;
      /** Rather more often than less. */
      readonly greedy: boolean;
    }
);

export type Holds = (before: number | undefined, after: number | undefined) => boolean;

/** A pattern that isn't one, or asks for too much. */
export class RegexSyntaxError extends Error {}

const largest = 50_000;
const deepest = 250;

function checked<T extends RegexNode>(node: T): T {
  if (node.size > largest || node.height > deepest) throw new RegexSyntaxError('The pattern is too large');
  return node;
}

const sum = (nodes: readonly RegexNode[]) => nodes.reduce((total, { size }) => total + size, 0);
const above = (nodes: readonly RegexNode[]) => 1 + Math.max(0, ...nodes.map(({ height }) => height));

export const character = (accepts: Accepts): RegexNode => ({
  kind: 'character',
  accepts,
  size: 1,
  height: 0,
});

export const assertion = (holds: Holds): RegexNode => ({ kind: 'assertion', holds, size: 1, height: 0 });

export const group = (number: number, body: RegexNode): RegexNode =>
  checked({ kind: 'group', number, body, size: body.size + 2, height: body.height + 1 });

export function sequence(items: readonly RegexNode[]): RegexNode {
  if (items.length === 1) return items[0];
  return checked({ kind: 'sequence', items, size: sum(items), height: above(items) });
}

export function choice(branches: readonly RegexNode[]): RegexNode {
  if (branches.length === 1) return branches[0];
  return checked({
    kind: 'choice',
    branches,
    size: sum(branches) + branches.length * 2,
    height: above(branches),
  });
}

/** `max` may be infinite. */
export function repeat(body: RegexNode, min: number, max: number, greedy: boolean): RegexNode {
  const size = max === Number.POSITIVE_INFINITY ? (min + 1) * body.size + 2 : max * (body.size + 1);
  return checked({ kind: 'repeat', body, min, max, greedy, size: size + 1, height: body.height + 1 });
}
