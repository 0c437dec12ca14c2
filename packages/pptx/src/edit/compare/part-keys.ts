// Keys that tell whether two presentations' relationships lead to the same content, whatever their ids and names.
import { crc32 } from '#core/bytes/codecs.ts';
import { type Link, linksOf } from '#pptx/building/package-links.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';

/** Slides by part, with the numbers by which decks know them. */
export type SlideIds = ReadonlyMap<string, string>;

/** These lead back into the deck: followed, every part would hold all others. */
const UNFOLLOWED = new Set([
  'slide',
  'slideLayout',
  'slideMaster',
  'notesSlide',
  'notesMaster',
  'presentation',
]);

const contents = new WeakMap<Uint8Array, string>();

/** Equal bytes have equal keys. */
function contentKey(bytes: Uint8Array): string {
  let key = contents.get(bytes);
  if (key === undefined) {
    let hash = 0x811c9dc5;
    for (let at = 0; at < bytes.length; at++) hash = Math.imul(hash ^ bytes[at]!, 0x01000193);
    key = `${bytes.length}-${crc32(bytes).toString(16)}-${(hash >>> 0).toString(16)}`;
    contents.set(bytes, key);
  }
  return key;
}

/** What a relationship points at, independent of its id. */
export function targetKey(parts: PartMap, link: Link, slideIds: SlideIds, seen: ReadonlySet<string>): string {
  if (link.external) return `external:${link.target}`;
  const slide = link.kind === 'slide' ? slideIds.get(link.target) : undefined;
  return slide === undefined ? `part:${partKey(parts, link.target, slideIds, seen)}` : `slide:${slide}`;
}

/** A part's content with that of the parts it relates to. `seen` are the parts on the way here. */
export function partKey(parts: PartMap, path: string, slideIds: SlideIds, seen: ReadonlySet<string>): string {
  const bytes = parts.get(path);
  if (bytes === undefined) return `missing:${path}`;
  const own = contentKey(bytes);
  if (seen.has(path)) return own;
  const links = linksOf(parts, path).filter(link => !UNFOLLOWED.has(link.kind));
  if (links.length === 0) return own;
  const inside = new Set([...seen, path]);
  return `${own}{${links.map(link => `${link.id}=${targetKey(parts, link, slideIds, inside)}`).join(',')}}`;
}

/** What each relationship id of a slide points at. */
export function relationshipTargets(
  parts: PartMap,
  slide: string,
  slideIds: SlideIds,
): ReadonlyMap<string, string> {
  const seen = new Set([slide]);
  return new Map(linksOf(parts, slide).map(link => [link.id, targetKey(parts, link, slideIds, seen)]));
}
