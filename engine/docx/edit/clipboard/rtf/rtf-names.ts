// What stands at the head of rich text: its fonts, colors, styles and lists, which the text names by numbers.

export interface RtfFont {
  name: string;
  charset?: number;
}

export class RtfNames {
  readonly fonts = new Map<number, RtfFont>();
  /** As `#rrggbb`; nothing for the color of the text around. */
  readonly colors: (string | undefined)[] = [];
  /** Names in lower case. */
  readonly styles = new Map<number, string>();
  /** Of each list whether its levels count; by the number that paragraphs name. */
  readonly lists = new Map<number, readonly boolean[]>();
  readonly #levels = new Map<number, boolean[]>();
  #open: {
    color: Partial<Record<string, number>>;
    font: number;
    style: number;
    levels: boolean[];
    list: number;
  } = {
    color: {},
    font: 0,
    style: 0,
    levels: [],
    list: 0,
  };

  /** A word within one of the tables. */
  word(table: string, word: string, param = 0): void {
    const open = this.#open;
    if (table === 'fonttbl') {
      if (word === 'f') this.fonts.set((open.font = param), { name: '' });
      else if (word === 'fcharset' && this.fonts.has(open.font)) this.fonts.get(open.font)!.charset = param;
    } else if (table === 'colortbl') open.color[word] = param;
    else if (table === 'stylesheet') {
      if (word === 's') this.styles.set((open.style = param), '');
      else if (word === 'cs' || word === 'ts') open.style = -1;
    } else if (table === 'listtable') {
      if (word === 'list') open.levels = [];
      else if (word === 'levelnfc') open.levels.push(param !== 23 && param !== 255);
      else if (word === 'listid') this.#levels.set(param, open.levels);
    } else if (table === 'listoverridetable') {
      if (word === 'listid') open.list = param;
      else if (word === 'ls') this.lists.set(param, this.#levels.get(open.list) ?? []);
    }
  }

  text(table: string, text: string): void {
    const open = this.#open;
    if (table === 'colortbl')
      for (const _ of text.matchAll(/;/g)) {
        const { red, green, blue } = open.color;
        const isSet = (red ?? green ?? blue) !== undefined;
        const parts = [red, green, blue].map(part => (part ?? 0).toString(16).padStart(2, '0'));
        this.colors.push(isSet ? `#${parts.join('')}` : undefined);
        open.color = {};
      }
    const name = text.replace(/;.*$/s, '');
    const font = table === 'fonttbl' ? this.fonts.get(open.font) : undefined;
    if (font) font.name += name;
    if (table === 'stylesheet' && this.styles.has(open.style))
      this.styles.set(open.style, this.styles.get(open.style)! + name.toLowerCase());
  }
}

/** Destinations that are read here. */
export const NAME_TABLES: ReadonlySet<string> = new Set([
  'fonttbl',
  'colortbl',
  'stylesheet',
  'listtable',
  'listoverridetable',
]);
