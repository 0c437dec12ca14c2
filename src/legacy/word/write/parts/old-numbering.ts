// Numbers and bullets of Word 6 and 95. Those files have no lists: each paragraph tells its number's look itself, or its
// style does. Here they become lists.
import { tried, u8, u16 } from '#legacy/shared/bytes.ts';
import type { Level, List, ListOverride } from '#legacy/word/read/lists.ts';
import { numberFormat } from '#legacy/word/read/number-formats.ts';
import type { OldNumbering, Pap } from '#legacy/word/read/properties/paragraph-properties.ts';
import type { WordDocument } from '#legacy/word/read/word-document.ts';

export interface Paragraph {
  readonly start: number;
  /** Behind its mark. */
  readonly end: number;
  /** Its mark, or `end` for the last one of a story without a mark of its own. */
  readonly mark: number;
  readonly pap: Pap;
  /** How many tables it lies in. */
  readonly depth: number;
  readonly cellEnd: boolean;
  /** It is the end of a row, and no paragraph that one sees. */
  readonly rowEnd: boolean;
}

/** Levels from 1 to 9 are those of an outline; these two stand for plain lists. */
const NUMBERED = 10;
const BULLETED = 11;
/** The number of a list by which later files say that a paragraph is numbered in the old way. */
const OLD_WAY = 2047;
const noFormatting = new Uint8Array();
const symbolFont = 'Symbol';

export class OldLists {
  readonly lists: List[];
  readonly listOverrides: ListOverride[];
  readonly #doc: WordDocument;
  /** The outline that all headings share, and the looks of its levels. */
  #outline: { readonly ilfo: number; readonly levels: Level[] } | undefined;

  constructor(doc: WordDocument) {
    this.#doc = doc;
    this.lists = [...doc.lists];
    this.listOverrides = [...doc.listOverrides];
  }

  /** Has the paragraphs of a story refer to lists; a plain list ends where a paragraph without a number stands. */
  word6Numbering(paragraphs: readonly Paragraph[]): readonly Paragraph[] {
    let last: { readonly look: string; readonly ilfo: number } | undefined;
    return paragraphs.map(paragraph => {
      const { anLevel = 0, anld } = this.#numberingOf(paragraph);
      if (anLevel === 0 || !anld) {
        if (!paragraph.rowEnd) last = undefined;
        return paragraph;
      }
      if (anLevel < NUMBERED) return withList(paragraph, this.#outlineLevel(anLevel - 1, anld), anLevel - 1);
      if (anLevel > BULLETED) return paragraph;
      const look = `${anLevel} ${anld.join()}`;
      if (last?.look !== look) last = { look, ilfo: this.#add([this.#level(anld, 0, anLevel === BULLETED)]) };
      return withList(paragraph, last.ilfo, 0);
    });
  }

  #numberingOf({ pap }: Paragraph): OldNumbering {
    if (!this.#doc.isWord6 && pap.ilfo !== OLD_WAY) return {};
    const { anLevel, anld } = { ...this.#doc.styleAnl(pap.istd), ...withoutGaps(pap) };
    return { ...(anLevel !== undefined && { anLevel }), ...(anld && { anld }) };
  }

  #outlineLevel(ilvl: number, anld: Uint8Array): number {
    if (!this.#outline) {
      const levels = Array.from({ length: 9 }, (_, level) => this.#level(anld, level, false));
      this.#outline = { ilfo: this.#add(levels), levels };
    }
    this.#outline.levels[ilvl] = this.#level(anld, ilvl, false);
    return this.#outline.ilfo;
  }

  /** The number by which paragraphs refer to the new list. */
  #add(levels: Level[]): number {
    const lsid = -1 - this.lists.length;
    this.lists.push({ lsid, simple: levels.length === 1, levels, styles: [] });
    this.listOverrides.push({ lsid, starts: new Map(), levels: new Map() });
    return this.listOverrides.length;
  }

  #level(anld: Uint8Array, ilvl: number, isBullet: boolean): Level {
    const read = tried(() => levelOf(anld, ilvl, isBullet, this.#doc.fonts.indexOf(symbolFont)));
    return read ?? { ...plain, text: `%${ilvl + 1}.` };
  }
}

const plain: Level = {
  start: 1,
  format: 'decimal',
  text: '%1.',
  jc: 'left',
  suffix: 'tab',
  isLegal: false,
  papx: noFormatting,
  chpx: noFormatting,
};

const withoutGaps = ({ anLevel, anld }: OldNumbering): OldNumbering => ({
  ...(anLevel !== undefined && { anLevel }),
  ...(anld && { anld }),
});

const withList = (paragraph: Paragraph, ilfo: number, ilvl: number): Paragraph => ({
  ...paragraph,
  pap: { ...paragraph.pap, ilfo, ilvl },
});

/** Letters take one byte, and two in later files. */
const narrowBytes = 52;
const textAt = 20;

/** `symbols` is the number of the font that bullets have without one of their own. */
function levelOf(anld: Uint8Array, ilvl: number, isBullet: boolean, symbols: number): Level {
  const [before, after] = [u8(anld, 1), u8(anld, 2)];
  const isWide = anld.length > narrowBytes;
  const letters = (from: number, count: number) =>
    Array.from({ length: count }, (_, index) => {
      const at = textAt + (from + index) * (isWide ? 2 : 1);
      return String.fromCharCode(isWide ? u16(anld, at) : u8(anld, at));
    }).join('');
  const flags = u8(anld, 3);
  // The levels above stand in front when each number goes on from theirs.
  const above =
    (flags & 4) !== 0 ? Array.from({ length: ilvl }, (_, index) => `%${index + 1}.`).join('') : '';
  const number = `${above}%${ilvl + 1}`;
  return {
    ...plain,
    start: u16(anld, 10),
    format: isBullet ? 'bullet' : numberFormat(u8(anld, 0)),
    text: isBullet
      ? letters(0, before + after) || '\uf0b7'
      : letters(0, before) + number + letters(before, after),
    jc: (['left', 'center', 'right', 'left'] as const)[flags & 3]!,
    chpx: lookOf(anld, isBullet ? symbols : -1),
  };
}

/** The look of the number, as a list of changes. */
function lookOf(anld: Uint8Array, usualFont: number): Uint8Array {
  const [set, look, color] = [u8(anld, 3), u8(anld, 4), u8(anld, 5) >> 3];
  const changes: number[] = [];
  const change = (opcode: number, ...operand: readonly number[]) =>
    changes.push(opcode & 255, opcode >> 8, ...operand);
  const switches = [
    [0x0835, 0x10, 0x08],
    [0x0836, 0x20, 0x10],
    [0x083a, 0x40, 0x20],
    [0x083b, 0x80, 0x40],
  ] as const;
  for (const [opcode, stated, on] of switches)
    if ((set & stated) !== 0) change(opcode, (look & on) === 0 ? 0 : 1);
  if (color !== 0) change(0x2a42, color);
  const font = u16(anld, 6) || Math.max(0, usualFont);
  if (font > 0) for (const opcode of [0x4a4f, 0x4a51]) change(opcode, font & 255, font >> 8);
  const size = u16(anld, 8);
  if (size > 0) change(0x4a43, size & 255, size >> 8);
  return Uint8Array.from(changes);
}
