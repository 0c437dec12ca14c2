// The codes of headers and footers, such as "&CPage &P of &N": taken apart, put together, and as a person types them.
import type { SceneFont } from '#types/scene.ts';
import type { CellFont } from '#xlsx/model/style.ts';
import type { HeaderFooter } from '#xlsx/print/page-setup.ts';
import { applyColorTint } from '#xlsx/read/styles/colors.ts';

export interface HeaderFields {
  readonly page: number;
  readonly pages: number;
  readonly sheet: string;
  readonly file: string;
  readonly path: string;
  readonly date: string;
  readonly time: string;
}

export type Section = 'left' | 'center' | 'right';
export type Sections = Readonly<Record<Section, string>>;
export type HeaderKind = 'Header' | 'Footer';
export type HeaderVariant = 'odd' | 'even' | 'first';
/** The name of a text in a page setup, such as `oddHeader`. */
export type HeaderCode = `${HeaderVariant}${HeaderKind}`;

/** The codes of the three parts; what stands before any "&L", "&C" or "&R" belongs to the middle. */
export function splitHeaderFooter(code: string): Sections {
  const parts = { left: '', center: '', right: '' };
  let section: Section = 'center';
  for (const [pair] of code.matchAll(/&[\s\S]|[\s\S]/g)) {
    const next = { '&L': 'left', '&C': 'center', '&R': 'right' }[pair.toUpperCase()] as Section | undefined;
    if (next) section = next;
    else parts[section] += pair;
  }
  return parts;
}

export function joinHeaderFooter({ left, center, right }: Sections): string {
  return `${left && `&L${left}`}${center && `&C${center}`}${right && `&R${right}`}`;
}

const fieldNames: Readonly<Record<string, string>> = {
  P: 'Page',
  N: 'Pages',
  D: 'Date',
  T: 'Time',
  Z: 'Path',
  F: 'File',
  A: 'Tab',
  G: 'Picture',
};

/** A part's code with the names of its fields, such as "Page &[Page]", for a person to edit. */
export function namedFields(code: string): string {
  return code.replace(/&([\s\S])/g, (pair, letter: string) => {
    const name = fieldNames[letter.toUpperCase()];
    return name ? `&[${name}]` : pair;
  });
}

/** What a person typed as a code again. An ampersand that begins no code is one of the text. */
export function storedFields(text: string): string {
  const letters = new Map(Object.entries(fieldNames).map(([letter, name]) => [name.toLowerCase(), letter]));
  return text.replace(/&(?:&|\[([^\]]*)\]|(?!["\w]))/g, (_, name?: string) => {
    const letter = letters.get(name?.trim().toLowerCase() ?? '');
    return letter ? `&${letter}` : name === undefined ? '&&' : `&&[${name}]`;
  });
}

/** Which of a sheet's texts a page shows, by its number. */
export function variantOf(texts: HeaderFooter, page: number, isFirst: boolean): HeaderVariant {
  if (texts.differentFirst && isFirst) return 'first';
  return texts.differentOddEven && page % 2 === 0 ? 'even' : 'odd';
}

export interface TextPiece {
  readonly text: string;
  readonly font: SceneFont;
  /** How far its baseline lies above that of its line. */
  readonly raise: number;
}

/** `'picture'` stands where the part's picture goes. */
export type HeaderPiece = TextPiece | 'picture';

export interface HeaderStyle {
  readonly font: CellFont;
  /** The fonts are that much larger or smaller. */
  readonly scale: number;
  /** The theme's colors, which codes name by number. */
  readonly colors: readonly string[];
}

const codes =
  /&(?:"([^"]*)"|(\d{1,3})|K([0-9A-Fa-f]{6}|\d{2}[+-]\d{3})|([Pp])([+-]\d+)?|([A-Za-z&])|([\s\S]))|[^&\n]+|\n|&/g;

/** The lines of a part, each piece in its own font. */
export function headerLines(
  code: string,
  style: HeaderStyle,
  fields: HeaderFields,
): readonly HeaderPiece[][] {
  const reader = new CodeReader(style, fields);
  for (const [whole, face, size, color, page, shift, letter] of code.matchAll(codes)) {
    if (whole === '\n') reader.lines.push([]);
    else if (face !== undefined) reader.face(face);
    else if (size !== undefined) reader.font = { ...reader.font, size: Number(size) * style.scale };
    else if (color !== undefined) reader.font = { ...reader.font, color: colorOf(color, style.colors) };
    else if (page !== undefined) reader.add(String(fields.page + Number(shift ?? 0)));
    else if (letter === undefined) reader.add(whole);
    else reader.letter(letter.toUpperCase());
  }
  return reader.lines;
}

/** Six digits, or a color of the theme with its tint in percent. */
function colorOf(code: string, theme: readonly string[]): string {
  const slot = /^(\d{2})([+-]\d{3})$/.exec(code);
  if (!slot) return `#${code}`;
  return applyColorTint(theme[Number(slot[1])] ?? '#000000', Number(slot[2]) / 100);
}

class CodeReader {
  readonly lines: HeaderPiece[][] = [[]];
  font: SceneFont;
  readonly #fields: HeaderFields;
  #position: 'line' | 'super' | 'sub' = 'line';

  constructor({ font, scale }: HeaderStyle, fields: HeaderFields) {
    this.font = { family: font.family, size: font.size * scale, color: '#000000' };
    this.#fields = fields;
  }

  add(text: string): void {
    if (!text) return;
    const { size } = this.font;
    const isSmall = this.#position !== 'line';
    const font = isSmall ? { ...this.font, size: size * 0.66 } : this.font;
    const raise = { line: 0, super: size * 0.33, sub: size * -0.14 }[this.#position];
    this.lines.at(-1)!.push({ text, font, raise });
  }

  /** Such as "Arial,Bold Italic"; a hyphen keeps the family. */
  face(face: string): void {
    const [family, style = ''] = face.split(',');
    this.font = {
      ...this.font,
      family: family === '-' || family === '+' ? this.font.family : family,
      bold: /bold/i.test(style),
      italic: /italic|oblique/i.test(style),
    };
  }

  letter(letter: string): void {
    const { font } = this;
    const { pages, sheet, file, path, date, time } = this.#fields;
    const texts: Readonly<Record<string, string>> = {
      N: String(pages),
      A: sheet,
      F: file,
      Z: path,
      D: date,
      T: time,
      '&': '&',
    };
    if (letter in texts) this.add(texts[letter]);
    else if (letter === 'G') this.lines.at(-1)!.push('picture');
    else if (letter === 'B') this.font = { ...font, bold: !font.bold };
    else if (letter === 'I') this.font = { ...font, italic: !font.italic };
    else if (letter === 'U') this.font = { ...font, underline: font.underline ? false : 'single' };
    else if (letter === 'E') this.font = { ...font, underline: font.underline ? false : 'double' };
    else if (letter === 'S') this.font = { ...font, strike: !font.strike };
    else if (letter === 'X') this.#position = this.#position === 'super' ? 'line' : 'super';
    else if (letter === 'Y') this.#position = this.#position === 'sub' ? 'line' : 'sub';
  }
}
