// Names for what a comparison of two presentations finds, by which a revision is accepted later.

export type RevisionKind =
  'slideInserted' | 'slideDeleted' | 'shapeInserted' | 'shapeDeleted' | 'shapeChanged';

export interface RevisionId {
  readonly kind: RevisionKind;
  /** The slide's number in its deck. */
  readonly sldId: string;
  readonly shapeId?: string;
}

const KINDS: Readonly<Record<string, RevisionKind>> = {
  'slide+': 'slideInserted',
  'slide-': 'slideDeleted',
  'shape+': 'shapeInserted',
  'shape-': 'shapeDeleted',
  'shape~': 'shapeChanged',
};
const PREFIXES = Object.fromEntries(Object.entries(KINDS).map(([prefix, kind]) => [kind, prefix]));

/** The text of a revision's id, such as `shape~:256:4`. */
export const revisionId = ({ kind, sldId, shapeId }: RevisionId): string =>
  [PREFIXES[kind], sldId, ...(shapeId === undefined ? [] : [shapeId])].join(':');

/** What an id names; nothing for any other text. */
export function parseRevisionId(id: string): RevisionId | undefined {
  const found = /^((?:slide|shape)[+~-]):(\d+)(?::(\d+))?$/.exec(id);
  const kind = found ? KINDS[found[1]!] : undefined;
  const shapeId = found?.[3];
  if (!found || kind === undefined || kind.startsWith('shape') !== (shapeId !== undefined)) return undefined;
  return { kind, sldId: found[2]!, ...(shapeId !== undefined && { shapeId }) };
}
