// Headers and footers: codes such as "&CPage &P of &N" as placed text.
import type { Primitive, SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { CellFont } from '#xlsx/model/style.ts';
import type { HeaderFooter, PageSetup } from './page-setup.ts';

export interface HeaderFields {
  readonly page: number;
  readonly pages: number;
  readonly sheet: string;
  readonly file: string;
  readonly path: string;
  readonly date: string;
  readonly time: string;
}

type Section = 'left' | 'center' | 'right';

interface Piece {
  readonly text: string;
  readonly font: SceneFont;
}

export type Sections = Readonly<Record<Section, string>>;

/** The codes of the three parts; what stands before any "&L", "&C" or "&R" belongs to the middle. */
export function splitHeaderFooter(code: string): Sections {
  const parts = { left: '', center: '', right: '' };
  let section: Section = 'center';
  // An "&" is taken together with the character after it, so the second half of "&&" can't begin a
  // code: "&&L" is the pair "&&" and a plain "L", not a change to the left part.
  for (const [pair] of code.matchAll(/&[\s\S]|[\s\S]/g)) {
    const next = { '&L': 'left', '&C': 'center', '&R': 'right' }[pair.toUpperCase()] as Section | undefined;
    if (next) section = next;
    else parts[section] += pair;
  }
  return parts;
}

/** The code of a page, by its number. */
export function codeOf(
  texts: HeaderFooter,
  kind: 'Header' | 'Footer',
  page: number,
  isFirst: boolean,
): string {
  // The first page's own text goes before the even one, so a first page numbered 2 still gets the
  // "first" text when both options are on.
  if (texts.differentFirst && isFirst) return texts[`first${kind}`];
  return texts.differentOddEven && page % 2 === 0 ? texts[`even${kind}`] : texts[`odd${kind}`];
}

/**
 * The order of the alternatives matters: a quoted font, a size of up to three digits and a whole
 * colour are tried before a single letter. "&1234" is therefore size 123 and the text "4", and a
 * "K" without a well-formed colour is read as a letter that does nothing. An "&" before a sign
 * that is no code stays in the text.
 */
const codes = /&(?:"([^"]*)"|(\d{1,3})|K([0-9A-Fa-f]{6}|\d{2}[+-]\d{3})|([A-Za-z&])|([\s\S]))|[^&\n]+|\n|&/g;

/** Lines of pieces, each in its font. */
function readLines(code: string, base: CellFont, scale: number, fields: HeaderFields): Piece[][] {
  // There is one line from the start, so `add` finds a last line even before the first line break.
  const lines: Piece[][] = [[]];
  let font: SceneFont = { family: base.family, size: base.size * scale, color: '#000000' };
  // `add` reads `font` when it is called, so each piece keeps the font that held at its place in
  // the code. Empty texts, such as a field without content, make no piece.
  const add = (text: string) => text && lines.at(-1)!.push({ text, font });
  for (const [whole, face, size, color, letter] of code.matchAll(codes)) {
    if (whole === '\n') lines.push([]);
    else if (face !== undefined) font = { ...font, ...faceOf(face, font) };
    else if (size !== undefined) font = { ...font, size: Number(size) * scale };
    else if (color !== undefined)
      font = { ...font, color: color.length === 6 && !/[+-]/.test(color) ? `#${color}` : font.color };
    else if (letter === undefined) add(whole);
    else font = appliedLetter(letter.toUpperCase(), font, fields, add);
  }
  return lines;
}

/**
 * A font code sets weight and slant too: "Arial,Bold" turns italic off, and a name without a style
 * ends an earlier "&B". The family "-" keeps the present one.
 */
function faceOf(face: string, font: SceneFont): Partial<SceneFont> {
  const [family, style = ''] = face.split(',');
  return {
    family: family === '-' ? font.family : family,
    bold: /bold/i.test(style),
    italic: /italic|oblique/i.test(style),
  };
}

function appliedLetter(
  letter: string,
  font: SceneFont,
  fields: HeaderFields,
  add: (text: string) => unknown,
): SceneFont {
  const texts: Readonly<Record<string, string>> = {
    P: String(fields.page),
    N: String(fields.pages),
    A: fields.sheet,
    F: fields.file,
    Z: fields.path,
    D: fields.date,
    T: fields.time,
    '&': '&',
  };
  // Fields are added in the present font and leave it unchanged, as their letters reach the
  // default case below.
  if (letter in texts) add(texts[letter]);
  switch (letter) {
    case 'B':
      return { ...font, bold: !font.bold };
    case 'I':
      return { ...font, italic: !font.italic };
    // "U" and "E" share one property, so either of them ends an underline that the other began.
    case 'U':
      return { ...font, underline: font.underline ? false : 'single' };
    case 'E':
      return { ...font, underline: font.underline ? false : 'double' };
    case 'S':
      return { ...font, strike: !font.strike };
    default:
      return font;
  }
}

/** Both texts of a page in points; a header grows down from its margin, a footer up. */
export function headerFooterPrimitives(
  setup: PageSetup,
  font: CellFont,
  fields: HeaderFields,
  isFirst: boolean,
  scale: number,
  measure: TextMeasurer,
): Primitive[] {
  const { headerFooter, paper, margins } = setup;
  const sides = headerFooter.alignWithMargins
    ? { left: margins.left, right: paper.width - margins.right }
    : { left: 0.7 * 72, right: paper.width - 0.7 * 72 };
  return (['Header', 'Footer'] as const).flatMap(kind => {
    const sections = splitHeaderFooter(codeOf(headerFooter, kind, fields.page, isFirst));
    return (Object.keys(sections) as Section[]).flatMap(section => {
      const lines = readLines(sections[section], font, headerFooter.scaleWithDoc ? scale : 1, fields);
      // Among several lines none is lower than the base font asks for, so an empty line still
      // takes room: 12.2 points at size 10. A part that is one empty line has height 0.
      const heights = lines.map(
        line => 1.22 * Math.max(...line.map(piece => piece.font.size), lines.length > 1 ? font.size : 0),
      );
      const total = heights.reduce((sum, height) => sum + height, 0);
      // `y` is the top of the first line. A footer needs its total height for this: on paper 792
      // high with a margin of 36, two lines of 12.2 begin at 731.6.
      let y = kind === 'Header' ? margins.header : paper.height - margins.footer - total;
      return lines.flatMap((line, index) => {
        // The whole line is measured before its pieces are placed, since a centred or right-hand
        // start depends on the full width.
        const width = line.reduce((sum, { text, font: own }) => sum + measure.measure(text, own), 0);
        let x =
          section === 'left'
            ? sides.left
            : section === 'right'
              ? sides.right - width
              : (sides.left + sides.right - width) / 2;
        // From here `y` is the bottom of the line, and its pieces share a baseline 0.22 of the
        // line's height above that, whatever their own sizes.
        y += heights[index];
        return line.map((piece): Primitive => {
          const at = x;
          x += measure.measure(piece.text, piece.font);
          return { kind: 'text', x: at, y: y - 0.22 * heights[index], ...piece };
        });
      });
    });
  });
}
