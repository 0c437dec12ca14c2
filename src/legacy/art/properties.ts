// What a drawn object states of itself: numbers by the number of the property, some with bytes of their own.
import { i32, u16, u32, utf16 } from '#legacy/shared/bytes.ts';
import { ART, type ArtRecord } from './records.ts';
import type { ArtProperties, ArtProperty } from './shape.ts';

const entryBytes = 6;
const tables = new Set<number>([ART.properties, ART.moreProperties, ART.furtherProperties]);

/** Points, segments, formulas, handles, gradient stops, dashes and the like: lists that tell how long they are. */
const arrays = new Set([
  0x145, 0x146, 0x151, 0x152, 0x155, 0x156, 0x157, 0x197, 0x1cf, 0x383, 0x3a1, 0x54f, 0x58f, 0x5cf, 0x60f,
  0x64f, 0x68f, 0x6cf, 0x407, 0x408,
]);

/** All properties in these records; what a later table states holds, of switches each alone. */
export function readProperties(records: readonly ArtRecord[]): ArtProperties {
  const properties = new Map<number, ArtProperty>();
  for (const record of records) if (tables.has(record.type)) readTable(record, properties);
  return properties;
}

function readTable({ instance, body }: ArtRecord, properties: Map<number, ArtProperty>): void {
  const count = Math.min(instance, Math.floor(body.length / entryBytes));
  let from = count * entryBytes;
  for (let index = 0; index < count; index++) {
    const id = u16(body, index * entryBytes);
    const value = u32(body, index * entryBytes + 2);
    const number = id & 0x3fff;
    if ((id & 0x8000) === 0) {
      const before = isSwitches(number) ? properties.get(number)?.value : undefined;
      properties.set(number, { value: before === undefined ? value : switched(before, value) });
      continue;
    }
    const end = from + value + (arrays.has(number) ? missingHead(body, from, value) : 0);
    properties.set(number, { value, data: body.subarray(from, end) });
    from = end;
  }
}

/** Some programs leave the six bytes at the head of a list out of its size. */
function missingHead(body: Uint8Array, at: number, size: number): number {
  if (size === 0 || at + 6 > body.length) return 0;
  return u16(body, at) * elementBytes(body, at) === size ? 6 : 0;
}

const elementBytes = (data: Uint8Array, at = 0): number => {
  const size = u16(data, at + 4);
  return size === 0xfff0 ? 4 : size;
};

/** The elements of a list, as far as its bytes hold them whole; none when there is no list. */
export function listElements(property: ArtProperty | undefined): readonly Uint8Array[] {
  const data = property?.data;
  if (!data || data.length < 6) return [];
  const size = elementBytes(data);
  const count = size === 0 ? 0 : Math.min(u16(data, 0), Math.floor((data.length - 6) / size));
  return Array.from({ length: count }, (_, index) => data.subarray(6 + index * size, 6 + (index + 1) * size));
}

/** Numbers that end so hold up to sixteen switches; the upper half tells which of them are stated. */
const isSwitches = (number: number) => (number & 0x3f) === 0x3f;

/** The switches with those laid over them that the second number states. */
function switched(under: number, over: number): number {
  const stated = over >>> 16;
  const mask = (stated << 16) | stated;
  return ((over & mask) | (under & ~mask)) >>> 0;
}

/** The properties over those of the file, switch by switch. */
export function withDefaults(own: ArtProperties, defaults: ArtProperties | undefined): ArtProperties {
  if (!defaults) return own;
  const all = new Map(defaults);
  for (const [number, property] of own) {
    const usual = defaults.get(number);
    if (!usual || !isSwitches(number)) {
      all.set(number, property);
      continue;
    }
    all.set(number, { value: switched(usual.value, property.value) });
  }
  return all;
}

/** Whether a switch is on, by its bit; nothing when it isn't stated. */
export function switchOf(properties: ArtProperties, number: number, bit: number): boolean | undefined {
  const value = properties.get(number)?.value ?? 0;
  return ((value >>> (bit + 16)) & 1) === 0 ? undefined : ((value >>> bit) & 1) === 1;
}

/** A signed number; nothing when it isn't stated. */
export const signedValue = (properties: ArtProperties, number: number): number | undefined => {
  const property = properties.get(number);
  return property && property.value | 0;
};

/** A fraction of 65536ths, with its sign. */
export const fraction = (properties: ArtProperties, number: number): number | undefined => {
  const value = signedValue(properties, number);
  return value === undefined ? undefined : value / 65536;
};

export function textValue(properties: ArtProperties, number: number): string | undefined {
  const data = properties.get(number)?.data;
  return data && utf16(data, 0, data.length >> 1).replace(/\0.*$/s, '');
}

/** Four numbers of 32 bits, as rectangles are stored. */
export const rectOf = (data: Uint8Array, at = 0) => ({
  left: i32(data, at),
  top: i32(data, at + 4),
  right: i32(data, at + 8),
  bottom: i32(data, at + 12),
});
