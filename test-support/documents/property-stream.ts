// Makes streams in which files of the 97-2003 formats tell about themselves.
import { long } from './old-word-file.ts';

/** The data of a property begin behind its type; the dictionary of names has number and type 0. */
export type StoredProperty = readonly [id: number, type: number, ...data: readonly number[]];

const headBytes = 28;
const entryBytes = 20;

/** A stream with these sets of properties. */
export function propertyStream(...sets: readonly (readonly StoredProperty[])[]): Uint8Array {
  const entries: number[] = [];
  const sections: number[] = [];
  for (const properties of sets) {
    entries.push(...Array(16).fill(0), ...long(headBytes + sets.length * entryBytes + sections.length));
    sections.push(...section(properties));
  }
  return Uint8Array.from([...Array(24).fill(0), ...long(sets.length), ...entries, ...sections]);
}

function section(properties: readonly StoredProperty[]): readonly number[] {
  const heads: number[] = [];
  const data: number[] = [];
  for (const [id, type, ...value] of properties) {
    heads.push(...long(id), ...long(8 + properties.length * 8 + data.length));
    data.push(...(id === 0 ? [] : long(type)), ...value);
  }
  return [...long(8 + heads.length + data.length), ...long(properties.length), ...heads, ...data];
}
