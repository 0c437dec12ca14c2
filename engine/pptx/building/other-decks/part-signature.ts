// What a master, a layout or a theme looks like, written so that two of them can be compared across decks.
import { crc32 } from '#core/bytes/codecs.ts';
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { linksOf } from '#pptx/building/package-links.ts';
import { comparableMarkup } from '#pptx/stored/markup/comparable.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';

export interface PartSignature {
  /** The markup without what differs between copies of one thing: ids, names of copies, the order of attributes. */
  readonly xml: string;
  /** The pictures that it shows, in their order. */
  readonly images: readonly (Uint8Array | undefined)[];
}

/** The name that a copied design shares with the one it was copied from: copies are called "1_Office Theme". */
export function nativeName(name: string): string {
  return name.trim().replace(/^\d+_/, '').toLowerCase();
}

/** Fails when the part is missing or can't be read. */
export function partSignature(parts: PartMap, path: string): PartSignature {
  const text = getPartXml(parts, path);
  if (text === undefined) throw new Error(`Part not found: ${path}`);
  const links = new Map(linksOf(parts, path).map(link => [link.id, link]));
  const images: (Uint8Array | undefined)[] = [];
  const attribute = (element: NativeElement, name: string, value: string): string | undefined => {
    if (name === 'preserve') return undefined;
    if (name === 'name' && named.has(element.localName)) return nativeName(value);
    const link = name.includes(':') ? links.get(value) : undefined;
    if (link === undefined) return value;
    if (link.external) return `external ${link.type} ${link.target}`;
    const bytes = parts.get(link.target);
    if (link.kind !== 'image') return `${link.type} ${bytes ? crc32(bytes) : link.target}`;
    images.push(bytes);
    return 'image';
  };
  const leavesOut = (element: NativeElement) =>
    element.localName === 'sldLayoutIdLst' || holdsGuides(element);
  const xml = comparableMarkup(rootElement(text), text, { attribute, leavesOut });
  return { xml, images };
}

/** Guides show nowhere, and a design that came with slides has more of them than the one it was copied from. */
const holdsGuides = ({ localName, children }: NativeElement): boolean =>
  localName === 'sldGuideLst' ||
  (['ext', 'extLst'].includes(localName) && children.length > 0 && children.every(holdsGuides));

/** Elements whose name changes when a design is copied. */
const named = new Set(['cSld', 'theme']);

/** Whether two parts, maybe of two decks, show the same. */
export function sameSignature(a: PartSignature, b: PartSignature): boolean {
  return (
    a.xml === b.xml &&
    a.images.length === b.images.length &&
    a.images.every((image, index) => image !== undefined && sameBytes(image, b.images[index]!))
  );
}
