// What stands at the head of rich text: its fonts, colors, styles and lists, which the text names by numbers.
import type { ListLevel } from '#docx/model/new-content.ts';

export interface RtfFont {
  name: string;
  charset?: number;
}

/**
 * Filled as the tables are read: `word` says which entry is open, and `text` adds to that entry.
 * Calls must follow the order of the rich text, since each depends on those before it.
 */
export class RtfNames {
  readonly fonts = new Map<number, RtfFont>();
  /** As `#rrggbb`; nothing for the color of the text around. */
  readonly colors: (string | undefined)[] = [];
  readonly styles = new Map<number, string>();
  /** How the levels of each list are numbered; by the number that paragraphs name. */
  readonly lists = new Map<number, readonly ListLevel[]>();
  readonly #levels = new Map<number, readonly StoredLevel[]>();
  /**
   * What earlier words left open, kept between calls.
   */
  #open: {
    color: Partial<Record<string, number>>;
    font: number;
    style: number;
    levels: StoredLevel[];
    list: number;
    isInLevelText: boolean;
  } = {
    color: {},
    font: 0,
    style: 0,
    levels: [],
    list: 0,
    isInLevelText: false,
  };

  /** A word within one of the tables. */
  word(table: string, word: string, param = 0): void {
    const open = this.#open;
    if (table === 'fonttbl') {
      // The name begins empty because `text` appends to it, piece by piece.
      if (word === 'f') this.fonts.set((open.font = param), { name: '' });
      else if (word === 'fcharset' && this.fonts.has(open.font)) this.fonts.get(open.font)!.charset = param;
    } else if (table === 'colortbl') open.color[word] = param;
    else if (table === 'stylesheet') {
      // The words `cs` and `ts` set the number to -1, which has no entry unless a style was given
      // it, so that `text` drops those names.
      if (word === 's') this.styles.set((open.style = param), '');
      else if (word === 'cs' || word === 'ts') open.style = -1;
    } else if (table === 'listtable') {
      const level = open.levels.at(-1);
      // Any other word ends the level's text, so that signs after it aren't added to it.
      open.isInLevelText = word === 'leveltext' || (open.isInLevelText && word === 'leveltemplateid');
      // A new array, not an emptied one: `#levels` keeps the old one under its `listid`.
      if (word === 'list') open.levels = [];
      else if (word === 'levelnfc') open.levels.push({ format: numberFormats[param] ?? 'decimal', text: '' });
      else if (word === 'listid') this.#levels.set(param, open.levels);
      else if (level && word === 'levelstartat') level.start = param;
      else if (level && word === 'li') level.left = param / 20;
      else if (level && word === 'fi') level.hanging = -param / 20;
    } else if (table === 'listoverridetable') {
      // `listid` has to come before `ls`; a list that isn't known gives no levels.
      if (word === 'listid') open.list = param;
      else if (word === 'ls') this.lists.set(param, (this.#levels.get(open.list) ?? []).map(listLevel));
    }
  }

  text(table: string, text: string): void {
    const open = this.#open;
    if (table === 'colortbl')
      for (const _ of text.matchAll(/;/g)) {
        // Zero counts as set: red 255, green 0, blue 128 give `#ff0080`. An entry without any part
        // still takes its place, as colors are named by position.
        const { red, green, blue } = open.color;
        const isSet = (red ?? green ?? blue) !== undefined;
        const parts = [red, green, blue].map(part => (part ?? 0).toString(16).padStart(2, '0'));
        this.colors.push(isSet ? `#${parts.join('')}` : undefined);
        open.color = {};
      }
    if (table === 'listtable' && open.isInLevelText) open.levels.at(-1)!.text += text;
    // Whatever follows the first semicolon is no part of the name.
    const name = text.replace(/;.*$/s, '');
    const font = table === 'fonttbl' ? this.fonts.get(open.font) : undefined;
    if (font) font.name += name;
    if (table === 'stylesheet' && this.styles.has(open.style))
      this.styles.set(open.style, this.styles.get(open.style)! + name);
  }
}

interface StoredLevel {
  readonly format: string;
  /** Its length, then signs, among which those below 9 stand for the numbers of levels. */
  text: string;
  start?: number;
  left?: number;
  hanging?: number;
}

/**
 * Codes that aren't listed, 0 among them, become `decimal` in `word`.
 */
const numberFormats: Readonly<Record<number, string>> = {
  1: 'upperRoman',
  2: 'lowerRoman',
  3: 'upperLetter',
  4: 'lowerLetter',
  5: 'ordinal',
  22: 'decimalZero',
  23: 'bullet',
  255: 'none',
};

function listLevel({ text, ...level }: StoredLevel): ListLevel {
  if (level.format === 'bullet') return { ...level, text: '\uF0B7', font: 'Symbol' };
  // The first sign is the length, so signs past it are dropped. With length 2, then sign 0 and a
  // dot, the text becomes `%1.`; an empty text stays empty.
  const signs = [...text.slice(1, 1 + (text.codePointAt(0) ?? 0))];
  return {
    ...level,
    text: signs.map(sign => (sign < '\u0009' ? `%${sign.codePointAt(0)! + 1}` : sign)).join(''),
  };
}

/** Destinations that are read here. */
export const NAME_TABLES: ReadonlySet<string> = new Set([
  'fonttbl',
  'colortbl',
  'stylesheet',
  'listtable',
  'listoverridetable',
]);
