// The lists of a Word file: definitions of numbers and bullets, and the overrides that paragraphs refer to.
import { i32, stretch, tried, u8, u16, u32, utf16 } from '#legacy/shared/bytes.ts';
import { numberFormat } from './number-formats.ts';

export interface Level {
  readonly start: number;
  readonly format: string;
  /** A percent sign and a digit stand for the number of that level. */
  readonly text: string;
  readonly jc: 'left' | 'center' | 'right';
  readonly suffix: 'tab' | 'space' | 'nothing';
  /** Numbers of the levels above are written as plain digits. */
  readonly isLegal: boolean;
  /** Up to which level others begin it anew; nothing when all above do. */
  readonly restart?: number;
  readonly papx: Uint8Array;
  readonly chpx: Uint8Array;
}

export interface List {
  readonly lsid: number;
  /** It has one level instead of nine. */
  readonly simple: boolean;
  readonly levels: readonly Level[];
  /** The style that each level numbers, by its index. */
  readonly styles: readonly number[];
}

export interface ListOverride {
  readonly lsid: number;
  /** Other numbers to begin with, by level. */
  readonly starts: ReadonlyMap<number, number>;
  /** Levels that it defines anew. */
  readonly levels: ReadonlyMap<number, Level>;
}

export interface Lists {
  readonly lists: readonly List[];
  readonly overrides: readonly ListOverride[];
}

const levelBytes = 28;
const justifications = ['left', 'center', 'right', 'left'] as const;

/** The level at a byte, and where the next one begins. */
function readLevel(table: Uint8Array, at: number): { readonly level: Level; readonly end: number } {
  const flags = u8(table, at + 5);
  const papx = stretch(table, at + levelBytes, u8(table, at + 25));
  const chpx = stretch(table, at + levelBytes + papx.length, u8(table, at + 24));
  const text = at + levelBytes + papx.length + chpx.length;
  const letters = u16(table, text);
  const follow = u8(table, at + 15);
  const level: Level = {
    start: i32(table, at),
    format: numberFormat(u8(table, at + 4)),
    text: utf16(table, text + 2, letters).replace(/[\0-\x08]/g, letter => `%${letter.charCodeAt(0) + 1}`),
    jc: justifications[flags & 3]!,
    suffix: follow === 1 ? 'space' : follow === 2 ? 'nothing' : 'tab',
    isLegal: (flags & 4) !== 0,
    ...((flags & 8) !== 0 && { restart: u8(table, at + 26) }),
    papx,
    chpx,
  };
  return { level, end: text + 2 + letters * 2 };
}

interface Place {
  readonly at: number;
  readonly size: number;
}

/** What stands before damage is kept. */
export function readLists(table: Uint8Array, lst: Place, lfo: Place): Lists {
  const lists: List[] = [];
  const overrides: ListOverride[] = [];
  if (lst.size >= 2) tried(() => readDefinitions(table, lst.at, lists));
  if (lfo.size >= 4) tried(() => readOverrides(table, lfo.at, overrides));
  return { lists, overrides };
}

function readDefinitions(table: Uint8Array, from: number, lists: List[]): void {
  const count = u16(table, from);
  let at = from + 2 + count * levelBytes;
  for (let index = 0; index < count; index++) {
    const head = from + 2 + index * levelBytes;
    const simple = (u8(table, head + 26) & 1) !== 0;
    const levels: Level[] = [];
    const list = {
      lsid: i32(table, head),
      simple,
      levels,
      styles: Array.from({ length: 9 }, (_, level) => u16(table, head + 8 + level * 2)),
    };
    lists.push(list);
    while (levels.length < (simple ? 1 : 9) && at + levelBytes <= table.length) {
      const { level, end } = readLevel(table, at);
      levels.push(level);
      at = end;
    }
  }
}

function readOverrides(table: Uint8Array, from: number, overrides: ListOverride[]): void {
  const count = Math.min(u32(table, from), Math.floor((table.length - from - 4) / 16));
  const heads = Array.from({ length: count }, (_, index) => {
    const head = from + 4 + index * 16;
    const own = { starts: new Map<number, number>(), levels: new Map<number, Level>() };
    overrides.push({ lsid: i32(table, head), ...own });
    return { count: u8(table, head + 12), ...own };
  });
  let at = from + 4 + count * 16;
  for (const { count, starts, levels } of heads) {
    at += 4;
    for (let index = 0; index < count && at + 8 <= table.length; index++) {
      const flags = u32(table, at + 4);
      const ilvl = flags & 15;
      if ((flags & 0x10) !== 0) starts.set(ilvl, i32(table, at));
      at += 8;
      if ((flags & 0x20) === 0) continue;
      const { level, end } = readLevel(table, at);
      // Beside a whole level the number to begin with means nothing.
      starts.delete(ilvl);
      levels.set(ilvl, level);
      at = end;
    }
  }
}
