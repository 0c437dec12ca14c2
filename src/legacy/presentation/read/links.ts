// Where clicks lead: texts and shapes name a link by its number, and the document lists the links.
import { tried, u32, utf16 } from '#legacy/shared/bytes.ts';
import { namedProperties, readPropertySets, upToZero } from '#legacy/shared/property-sets.ts';
import { child, inside, type PptRecord, RT, records } from './records.ts';
import { stringOf } from './text.ts';

export interface PptLink {
  readonly address: string;
  /** A place in the file at the address, or a slide of the presentation itself. */
  readonly location: string;
}

/** By their numbers. `properties` is the stream in which the file tells about itself. */
export function readLinks(
  document: readonly PptRecord[],
  properties: Uint8Array | undefined,
): ReadonlyMap<number, PptLink> {
  const links = inside(document, RT.externalObjects).flatMap(({ type, data }) => {
    const held = type === RT.externalLink ? records(data) : [];
    const atom = child(held, RT.externalLinkAtom)?.data;
    const id = atom && tried(() => u32(atom, 0));
    if (id === undefined) return [];
    const [address = '', location = ''] = [1, 3].map(instance => stringOf(child(held, RT.cString, instance)));
    return [{ id, address, location }];
  });
  const noted = notedLinks(properties);
  // Nothing but their order tells which is which.
  const isWhole = noted.length === links.length;
  return new Map(
    links.map(({ id, ...link }, index) => {
      const isEmpty = link.address === '' && link.location === '';
      return [id, isEmpty && isWhole ? noted[index]! : link] as const;
    }),
  );
}

const TEXT = 31;

/** Some programs keep the addresses of all links in a property of the file, and the list has mere numbers. */
function notedLinks(properties: Uint8Array | undefined): readonly PptLink[] {
  const [, own] = readPropertySets(properties);
  const data = own && namedProperties(own).get('_PID_HLINKS');
  if (!(data instanceof Uint8Array)) return [];
  return tried(() => linksIn(data)) ?? [];
}

/** Each link is four numbers, its address and its location. */
function linksIn(data: Uint8Array): readonly PptLink[] {
  const texts: string[] = [];
  let at = 4;
  for (let left = u32(data, 0); left > 0; left--) {
    const value = u32(data, at + 4);
    const isText = u32(data, at) === TEXT;
    if (isText) texts.push(upToZero(utf16(data, at + 8, value)));
    // Texts are filled up to four bytes.
    at += 8 + (isText ? Math.ceil(value / 2) * 4 : 0);
  }
  return Array.from({ length: texts.length >> 1 }, (_, index) => ({
    address: texts[index * 2]!,
    location: texts[index * 2 + 1]!,
  }));
}
