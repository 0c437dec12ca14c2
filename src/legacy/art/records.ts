// The records of drawings, which all 97-2003 formats share: each tells its type and how long it is, and may hold others.
import { u16, u32 } from '#legacy/shared/bytes.ts';

export interface ArtRecord {
  readonly type: number;
  /** What the type leaves open, such as the number of a shape's standard type or how many entries follow. */
  readonly instance: number;
  /** Cut where what holds the record ends. */
  readonly body: Uint8Array;
  /** Where the record begins in the bytes that were read. */
  readonly at: number;
}

/** Types of records, by the names that their purpose has here. */
export const ART = {
  drawingGroup: 0xf000,
  pictureStore: 0xf001,
  drawing: 0xf002,
  group: 0xf003,
  shape: 0xf004,
  rules: 0xf005,
  storedPicture: 0xf007,
  groupSpace: 0xf009,
  shapeHead: 0xf00a,
  properties: 0xf00b,
  text: 0xf00d,
  childAnchor: 0xf00f,
  anchor: 0xf010,
  clientData: 0xf011,
  connectorRule: 0xf012,
  moreProperties: 0xf121,
  furtherProperties: 0xf122,
} as const;

const headBytes = 8;

/** The records that lie one behind another from `at` up to `end`, without those that they hold. */
export function artRecords(data: Uint8Array, at = 0, end = data.length): readonly ArtRecord[] {
  const records: ArtRecord[] = [];
  const last = Math.min(end, data.length);
  for (let from = at; from + headBytes <= last; ) {
    const length = u32(data, from + 4);
    records.push({
      type: u16(data, from + 2),
      instance: u16(data, from) >> 4,
      body: data.subarray(from + headBytes, Math.min(from + headBytes + length, last)),
      at: from,
    });
    from += headBytes + length;
  }
  return records;
}

/** What a record of that type among these holds; nothing when there is none. */
export const inside = (records: readonly ArtRecord[], type: number): readonly ArtRecord[] => {
  const found = records.find(record => record.type === type);
  return found ? artRecords(found.body) : [];
};
