// What old files say of themselves: titles, authors, how many pages they had, and what people noted with names of their
// own. All three formats keep it in the same two streams.
import { decodeCodePage } from '#core/bytes/code-pages.ts';
import type { CustomProperty } from '#core/document-properties/custom-properties.ts';
import {
  type DocumentPropertiesEdit,
  editDocumentProperties,
} from '#core/document-properties/package-properties.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { f64, i16, i32, stretch, tried, u16, u32, utf16 } from './bytes.ts';
import type { Streams } from './streams.ts';

/**
 * Bytes are blocks of data such as a thumbnail, or the dictionary of names, which is kept as it
 * was stored.
 */
export type PropertyValue = string | number | boolean | Date | Uint8Array;
export type PropertySet = ReadonlyMap<number, PropertyValue>;

/** Properties of the first stream that others ask for. */
export const SUMMARY = { pages: 14, thumbnail: 17 } as const;

const CODE_PAGE = 1;
const DICTIONARY = 0;
const UNICODE = 1200;
const sectionBytes = 20;
/**
 * A damaged count can be in the billions; reading stops here then.
 */
const mostProperties = 10_000;

/** The sets of a stream, each without what can't be read; none when it is damaged. */
export function readPropertySets(data: Uint8Array | undefined): readonly PropertySet[] {
  // The count stands at byte 24. One that can't be read means no sets, and of a larger number two
  // are taken.
  const count = data && tried(() => Math.min(2, u32(data, 24)));
  return Array.from({ length: count ?? 0 }, (_, index) => {
    const at = tried(() => u32(data!, 28 + index * sectionBytes + 16));
    // A damaged set stays as an empty map, so that the other keeps its position, by which
    // `carryProperties` tells them apart.
    return (at !== undefined && tried(() => readSection(data!.subarray(at)))) || new Map();
  });
}

function readSection(data: Uint8Array): PropertySet {
  // Pairs of a property's number and its place, counted from the start of this section. When the
  // list itself runs past the end, the whole set is lost.
  const places = Array.from({ length: Math.min(u32(data, 4), mostProperties) }, (_, index) => {
    const at = 8 + index * 8;
    return [u32(data, at), u32(data, at + 4)] as const;
  });
  // Looked up before any value is read, as texts need it wherever it stands in the list. The 4
  // bytes skipped below are the value's type.
  const pageAt = places.find(([id]) => id === CODE_PAGE)?.[1];
  const page = pageAt === undefined ? 1252 : u16(data, pageAt + 4);
  const values = new Map<number, PropertyValue>();
  for (const [id, at] of places) {
    // Tried one by one, so that a wrong place or length costs just its own property. The
    // dictionary has no type in front; it is kept up to the section's end for `namedProperties`.
    const value = tried(() => (id === DICTIONARY ? data.subarray(at) : valueAt(data, at, page)));
    if (value !== undefined) values.set(id, value);
  }
  return values;
}

const ticksPerMs = 10_000;
/**
 * From the start of 1601, where the stored times begin, to that of 1970, where those of JavaScript
 * do.
 */
const epochMs = 11_644_473_600_000;

function valueAt(data: Uint8Array, at: number, page: number): PropertyValue | undefined {
  const from = at + 4;
  switch (u16(data, at)) {
    case 2:
      return i16(data, from);
    case 3:
    case 22:
      return i32(data, from);
    case 19:
      return u32(data, from);
    case 5:
      return f64(data, from);
    case 11:
      return i16(data, from) !== 0;
    case 30:
      return textAt(data, from, page);
    case 31:
      return upToZero(utf16(data, from + 4, u32(data, from)));
    case 64:
      // The low half comes first. 116444736000000000 ticks are 11644473600000 ms, which gives the
      // date 0. Such sums are past 2 ** 53, but rounding costs just a few of the 10,000 ticks in a
      // millisecond.
      return new Date((u32(data, from) + u32(data, from + 4) * 2 ** 32) / ticksPerMs - epochMs);
    case 65:
    case 71:
      return stretch(data, from + 4, u32(data, from));
    default:
      return undefined;
  }
}

/** What stands before the zero at which old texts end. */
export const upToZero = (text: string): string => text.replace(/\0.*$/s, '');

function textAt(data: Uint8Array, at: number, page: number): string {
  // The length counts bytes even where letters have two, and so it is halved below: 8 bytes are 4
  // letters.
  const bytes = stretch(data, at + 4, u32(data, at));
  return upToZero(page === UNICODE ? utf16(bytes, 0, bytes.length >> 1) : decodeCodePage(bytes, page));
}

const coreNumbers = {
  2: 'title',
  3: 'subject',
  4: 'author',
  5: 'keywords',
  6: 'description',
  8: 'lastModifiedBy',
} as const;

/** Has the new document say of itself what the old file did. */
export function carryProperties(streams: Streams, parts: StagedParts): void {
  const [summary] = readPropertySets(streams.read('\x05SummaryInformation'));
  // What people named themselves lies in the second set of this stream, the first having fixed
  // numbers.
  const [more, own] = readPropertySets(streams.read('\x05DocumentSummaryInformation'));
  // Blank texts and values of other types count as missing, and the edit doesn't mention them.
  const text = (set: PropertySet | undefined, number: number) => {
    const value = set?.get(number);
    return typeof value === 'string' && value.trim() !== '' ? value : undefined;
  };
  const core = Object.fromEntries(
    Object.entries({ ...coreNumbers }).flatMap(([number, name]) => {
      const value = text(summary, Number(number));
      return value === undefined ? [] : [[name, value]];
    }),
  );
  const [category, manager, company] = [2, 14, 15].map(number => text(more, number));
  const edit: DocumentPropertiesEdit = {
    core: { ...core, ...(category !== undefined && { category }) },
    summary: { ...(manager !== undefined && { manager }), ...(company !== undefined && { company }) },
  };
  // Two edits, each of which may fail by itself: trouble with people's own properties doesn't cost
  // the title.
  tried(() => editDocumentProperties(parts, edit));
  const set = own ? customProperties(own) : [];
  if (set.length > 0) tried(() => editDocumentProperties(parts, { custom: { set } }));
}

const customProperties = (own: PropertySet): readonly CustomProperty[] =>
  [...namedProperties(own)].flatMap(([name, value]) => customProperty(name, value) ?? []);

/** The properties of a set that has names for them; damage among the names costs those behind it. */
export function namedProperties(own: PropertySet): ReadonlyMap<string, PropertyValue> {
  const page = own.get(CODE_PAGE);
  const names = own.get(DICTIONARY);
  const properties = new Map<string, PropertyValue>();
  if (!(names instanceof Uint8Array)) return properties;
  tried(() => {
    let at = 4;
    for (let left = Math.min(u32(names, 0), mostProperties); left > 0; left--) {
      const [id, length] = [u32(names, at), u32(names, at + 4)];
      const isWide = page === UNICODE;
      // For wide names the length counts letters: 3 of them take 6 bytes, are filled up to 8, and
      // the next entry begins 16 bytes after this one. In other code pages it counts bytes.
      const bytes = stretch(names, at + 8, length * (isWide ? 2 : 1));
      const name = isWide ? utf16(bytes, 0, length) : decodeCodePage(bytes, Number(page ?? 1252));
      // Names of two bytes each are filled up to four.
      at += 8 + (isWide ? Math.ceil(bytes.length / 4) * 4 : bytes.length);
      const value = own.get(id);
      // A name without a value is passed over, and of two equal names the later one's value stays.
      if (value !== undefined) properties.set(upToZero(name), value);
    }
  });
  return properties;
}

function customProperty(name: string, value: PropertyValue): CustomProperty | undefined {
  // Programs keep data of theirs under names like these.
  if (name.trim() === '' || name.startsWith('_') || value instanceof Uint8Array) return undefined;
  if (value instanceof Date) {
    const isTime = !Number.isNaN(value.getTime());
    // `toISOString` throws for a date without a time, and `carryProperties` doesn't catch errors
    // from here.
    return isTime ? { name, kind: 'filetime', value: value.toISOString() } : undefined;
  }
  // The kind follows the value and not how it was stored: a double of 5 becomes `i4`.
  if (typeof value === 'number')
    return { name, kind: Number.isInteger(value) ? 'i4' : 'r8', value: String(value) };
  return { name, kind: typeof value === 'boolean' ? 'bool' : 'lpwstr', value: String(value) };
}
