// The style sheet of a Word file.
import type { LetterDecoder } from '#core/bytes/code-pages.ts';
import { stretch, tried, u8, u16, utf16 } from '#legacy/shared/bytes.ts';
import { modernGrpprl } from './properties/older-sprms.ts';
import { builtInName, styleId } from './style-names.ts';

/** No style: for a base, a next style or a linked one. */
export const NO_STYLE = 4095;

export const styleTypes = { 1: 'paragraph', 2: 'character', 3: 'table', 4: 'numbering' } as const;

export interface Style {
  /** As `styleTypes` has it. */
  readonly type: number;
  /** In the new document. */
  readonly id: string;
  readonly name: string;
  readonly aliases: string;
  readonly isOwn: boolean;
  readonly base: number;
  readonly next: number;
  readonly link: number;
  readonly isHidden: boolean;
  /** Of a table style. */
  readonly tapx: Uint8Array;
  readonly papx: Uint8Array;
  readonly chpx: Uint8Array;
}

export interface StyleSheet {
  /** By their numbers, which have gaps. */
  readonly styles: readonly (Style | undefined)[];
  /** The fonts of text that names none: for western, East Asian and other letters. */
  readonly usualFonts: readonly number[];
}

/** A style that can't be read is none; `old` reads the names of a Word 6 file. */
export function readStyles(table: Uint8Array, old?: LetterDecoder): StyleSheet {
  if (table.length < 20) return { styles: [], usualFonts: [] };
  const head = u16(table, 0);
  const [count, baseBytes] = [u16(table, 2), u16(table, 4)];
  const usualFonts = [14, 16, 18].flatMap(at => (at + 2 <= head + 2 ? [u16(table, at)] : []));
  const styles: (Style | undefined)[] = [];
  const [ids, names] = [new Set<string>(), new Set<string>()];
  let at = head + 2;
  for (let index = 0; index < count && at + 2 <= table.length; index++) {
    const size = u16(table, at);
    const style = size === 0 ? undefined : tried(() => styleOf(stretch(table, at + 2, size), baseBytes, old));
    if (style) {
      const name = freeName(style.name, names);
      styles.push({ ...style, name, id: freeName(styleId(name), ids) });
    } else styles.push(undefined);
    at += 2 + size + (size % 2);
  }
  return { styles, usualFonts };
}

/** The name, or the name with a number when another style has it, in whatever case. */
function freeName(wanted: string, taken: Set<string>): string {
  let name = wanted;
  for (let number = 1; taken.has(name.toLowerCase()); number++) name = `${wanted}${number}`;
  taken.add(name.toLowerCase());
  return name;
}

function styleOf(data: Uint8Array, baseBytes: number, old?: LetterDecoder): Omit<Style, 'id'> {
  const [known, kind, more] = [u16(data, 0), u16(data, 2), u16(data, 4)];
  const name = old ? narrowName(data, baseBytes, old) : wideName(data, baseBytes);
  const [type, changeCount] = [kind & 15, more & 15];
  const changes: Uint8Array[] = [];
  let at = name.end;
  for (let index = 0; index < changeCount && at + 2 <= data.length; index++) {
    const size = u16(data, at);
    changes.push(data.subarray(at + 2, at + 2 + size));
    at += 2 + size + (size % 2);
  }
  const own = (list: Uint8Array | undefined) => list ?? new Uint8Array();
  const modern = (list: Uint8Array) => (old ? modernGrpprl(list) : list);
  // Tables have theirs before those of paragraphs, and character styles have no others.
  const [papx, chpx] =
    type === 2 ? [undefined, changes[0]] : type === 3 ? [changes[1], changes[2]] : [changes[0], changes[1]];
  const [first = '', ...aliases] = name.text.replace(/[\0-\x1f]/g, '').split(',');
  const builtIn = builtInName(known & 0xfff);
  return {
    type: type === 0 ? 1 : type,
    name: builtIn ?? (first.trim() || 'Style'),
    aliases: aliases.join(','),
    isOwn: builtIn === undefined,
    base: kind >> 4,
    next: more >> 4,
    link: baseBytes >= 12 && !old ? u16(data, 10) & 0xfff : 0,
    isHidden: baseBytes >= 10 && (u8(data, 8) & 2) !== 0,
    tapx: own(type === 3 ? changes[0] : undefined),
    papx: modern(own(papx).subarray(2)),
    chpx: modern(own(chpx)),
  };
}

function wideName(data: Uint8Array, at: number) {
  const letters = u16(data, at);
  return { text: utf16(data, at + 2, letters), end: at + 4 + letters * 2 };
}

/** One byte each, and what follows begins at an even place. */
function narrowName(data: Uint8Array, at: number, { decode }: LetterDecoder) {
  const letters = u8(data, at);
  const end = at + 2 + letters;
  return { text: decode(stretch(data, at + 1, letters)), end: end + (end % 2) };
}
