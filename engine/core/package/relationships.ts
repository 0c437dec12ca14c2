// Relationships: how one part of a package names another.
import { rememberedPairs } from '#core/lists/remembered.ts';
import { attr, children, type XmlNode } from '#core/xml/node.ts';

/** A link from a part to another part, or out of the package. */
export interface Relationship {
  readonly id: string;
  /** The relationship type's address; its last segment tells the kind. */
  readonly type: string;
  readonly external: boolean;
  /** As it is written. */
  readonly target: string;
}

export interface ResolvedRelationship extends Relationship {
  /** A part name, "" when it names none, or the address as written when external. */
  readonly target: string;
}

/** The one reader of relationships, whatever holds them: `read` gives the attributes of an element. */
export function readRelationship(read: (name: string) => string | undefined): Relationship {
  const [id = '', type = '', target = ''] = ['Id', 'Type', 'Target'].map(read);
  return { id, type, target, external: read('TargetMode') === 'External' };
}

/** The same with the part that it names from `part`. */
export const resolvedFrom = (part: string, link: Relationship): ResolvedRelationship =>
  link.external ? link : { ...link, target: resolvePart(part, link.target) };

/** The part that holds the relationships of a part; "" stands for the package itself. */
export function relationshipsPart(part: string): string {
  const slash = part.lastIndexOf('/') + 1;
  return `${part.slice(0, slash)}_rels/${part.slice(slash)}.rels`;
}

/**
 * The part name that an internal target names from `part`. It is "", which no part is called, for an address, a
 * backslash or a NUL, and for a target that climbs out of the package: careless programs write these, and all other
 * relationships still count.
 */
export function resolvePart(part: string, target: string): string {
  if (/^[a-z][a-z0-9+.-]*:|[\\\0]/i.test(target)) return '';
  const segments = target.startsWith('/') ? [] : part.split('/').slice(0, -1);
  for (const segment of target.split('/')) {
    if (segment === '' || segment === '.') continue;
    if (segment !== '..') segments.push(segment);
    else if (segments.pop() === undefined) return '';
  }
  return segments.join('/');
}

/** The place in the document that a link names instead of a part, as those of drawings do; nothing for other links. */
export const linkedPlace = ({ external, target }: ResolvedRelationship): string | undefined =>
  external && !target.startsWith('#') ? undefined : /#(.*)$/s.exec(target)?.[1];

/** The target by which the relationships of a part name another one. */
export function relativeTarget(part: string, target: string): string {
  const folder = part.split('/').slice(0, -1);
  const to = target.split('/');
  let shared = 0;
  while (shared < folder.length && shared < to.length - 1 && folder[shared] === to[shared]) shared++;
  return [...folder.slice(shared).map(() => '..'), ...to.slice(shared)].join('/');
}

/**
 * What a person typed as the target of a link, as relationships may hold it: signs that have no place in an address
 * would cost the link, or its end, in other programs.
 */
export function linkAddress(typed: string): string {
  const [page, ...places] = typed.split('#');
  const whole = [page, ...(places.length > 0 ? [places.join('%23')] : [])].join('#');
  const sound = whole.replace(/%(?![\da-f]{2})/gi, '%25');
  if (!/^https?:/i.test(sound)) return sound;
  const [, host = '', rest = ''] = /^([a-z]+:\/\/(?:[^/?#]*@)?(?:\[[\da-f:.]+\])?)(.*)$/is.exec(sound) ?? [
    '',
    '',
    sound,
  ];
  return host + rest.replace(/[[\]]/g, escape);
}

/** The relationships of `part` from the tree of its relationships part, in order. */
export function relationshipsIn(rels: XmlNode, part: string): readonly ResolvedRelationship[] {
  const read = (node: XmlNode) => readRelationship(name => attr(node, name));
  return Object.freeze(
    children(rels, 'Relationship').map(node => Object.freeze(resolvedFrom(part, read(node)))),
  );
}

interface Memo {
  readonly relationships: readonly ResolvedRelationship[];
  /** Kind to the target of the first internal relationship of that kind, or nothing. */
  readonly related: Map<string, string | undefined>;
}

/** Trees are shared between versions of a package, and with them what was read from them. */
const memoOf = rememberedPairs(
  (rels: XmlNode, part: string): Memo => ({ relationships: relationshipsIn(rels, part), related: new Map() }),
);

/** As `relationshipsIn`, read once for each tree. */
export function knownRelationships(rels: XmlNode, part: string): readonly ResolvedRelationship[] {
  return memoOf(rels, part).relationships;
}

/** The target of the first internal relationship whose type ends in "/" and `kind`. */
export function relatedTarget(rels: XmlNode, part: string, kind: string): string | undefined {
  const { relationships, related } = memoOf(rels, part);
  if (!related.has(kind)) {
    const found = relationships.find(
      ({ external, target, type }) => !external && target !== '' && type.endsWith(`/${kind}`),
    );
    related.set(kind, found?.target);
  }
  return related.get(kind);
}
