// How a face is called and which member of its family it is.

/** Tables of a face by their tags. */
export type FontTables = ReadonlyMap<string, DataView>;

export interface FaceNames {
  /** The family under which documents name the face, in English first, then as other languages call it. */
  readonly families: readonly string[];
  readonly weight: number;
  readonly italic: boolean;
}

export const nameTables = ['name', 'OS/2', 'head'] as const;

const familyName = 1;
const english = 0x409;

/** Nothing for a face that doesn't say how it is called. */
export function faceNames(tables: FontTables): FaceNames | undefined {
  const names = tables.get('name');
  const families = names ? familyNames(names) : [];
  if (families.length === 0) return undefined;
  const os2 = tables.get('OS/2');
  const head = tables.get('head');
  const hasStyle = os2 && os2.byteLength >= 64;
  const macStyle = head && head.byteLength >= 46 ? head.getUint16(44) : 0;
  const weight = hasStyle ? os2.getUint16(4) : (macStyle & 1) * 300 + 400;
  return {
    families,
    // Some old fonts count weights from 1 to 9.
    weight: weight > 0 && weight < 10 ? weight * 100 : weight || 400,
    italic: hasStyle ? (os2.getUint16(62) & 1) !== 0 : (macStyle & 2) !== 0,
  };
}

function familyNames(table: DataView): string[] {
  const strings = table.getUint16(4);
  const names: { readonly text: string; readonly order: number }[] = [];
  for (let index = 0; index < table.getUint16(2); index++) {
    const at = 6 + 12 * index;
    if (at + 12 > table.byteLength) break;
    const [platform, encoding, language, id, length, offset] = [0, 2, 4, 6, 8, 10].map(place =>
      table.getUint16(at + place),
    ) as [number, number, number, number, number, number];
    if (id !== familyName || strings + offset + length > table.byteLength) continue;
    const text = textAt(table, strings + offset, length, platform, encoding).trim();
    if (text)
      names.push({ text, order: platform === 3 && language === english ? 0 : platform === 1 ? 2 : 1 });
  }
  names.sort((one, other) => one.order - other.order);
  return [...new Set(names.map(name => name.text))];
}

/** Macintosh names other than Roman ones are in old encodings; the Windows names beside them say the same. */
function textAt(table: DataView, at: number, length: number, platform: number, encoding: number): string {
  const bytes = new Uint8Array(table.buffer, table.byteOffset + at, length);
  if (platform === 1) return encoding === 0 ? new TextDecoder('macintosh').decode(bytes) : '';
  return new TextDecoder('utf-16be').decode(bytes);
}
