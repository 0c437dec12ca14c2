// The text of an object in the markup of new drawings.

import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { textBodyOf } from '#legacy/art/look.ts';
import type { ArtProperties } from '#legacy/art/shape.ts';
import { attributes } from '#legacy/shared/markup.ts';
import { fontIndex, type OldFont } from '#legacy/workbook/read/looks.ts';
import type { TextBodyFormat } from '#shapes/format/object-format.ts';
import type { ObjectText } from './object-text.ts';

/** The color that a number in the palette stands for, as six digits. */
export type ColorOf = (index: number) => string | undefined;

const alignments = [undefined, undefined, 'ctr', 'r', 'just', undefined, undefined, 'dist'];
const verticals = [undefined, 'top', 'middle', 'bottom'] as const;
const directions = [undefined, 'wordArtVert', 'vert270', 'vert'];

/** How the text lies: Excel's own record of the text holds over what the drawing says. */
export function objectTextBody(text: ObjectText, properties: ArtProperties): TextBodyFormat {
  const verticalAlign = verticals[text.vertical];
  const textDirection = directions[text.rotation];
  return {
    ...textBodyOf(properties),
    ...(verticalAlign && { verticalAlign }),
    ...(textDirection && { textDirection }),
    // Objects that lost their room with deleted rows don't show their words over the cells.
    textVerticalOverflow: 'clip',
  };
}

interface FontPiece {
  readonly text: string;
  readonly font: OldFont | undefined;
}

/** The lines of a text, each as pieces of one font. */
export function fontPieces(
  { text, runs }: Pick<ObjectText, 'text' | 'runs'>,
  fonts: readonly OldFont[],
): readonly (readonly FontPiece[])[] {
  const lines: FontPiece[][] = [[]];
  const starts = runs[0]?.at === 0 ? runs : [{ at: 0, font: 0 }, ...runs];
  for (const [index, { at, font }] of starts.entries()) {
    const piece = text.slice(at, starts[index + 1]?.at ?? text.length);
    for (const [line, part] of piece.split('\n').entries()) {
      if (line > 0) lines.push([]);
      if (part) lines.at(-1)!.push({ text: part, font: fonts[fontIndex(font)] });
    }
  }
  return lines;
}

export function paragraphs(text: ObjectText, fonts: readonly OldFont[], colorOf: ColorOf): string {
  const algn = alignments[text.horizontal];
  const own = algn ? `<a:pPr algn="${algn}"/>` : '';
  return fontPieces(text, fonts)
    .map(pieces => {
      const runs = pieces.map(
        ({ text: letters, font }) =>
          `<a:r>${runProperties(font, colorOf)}<a:t>${escapeText(letters.replace(/[\x00-\x08\x0b\x0c\x0e-\x1f]/g, ''))}</a:t></a:r>`,
      );
      return `<a:p>${own}${runs.join('')}</a:p>`;
    })
    .join('');
}

/** `element` is another one where the letters stand for those of a whole text. */
export function runProperties(font: OldFont | undefined, colorOf: ColorOf, element = 'rPr'): string {
  if (!font) return `<a:${element}/>`;
  const values = attributes({
    sz: Math.round(font.size * 100) || undefined,
    b: font.bold ? 1 : 0,
    i: font.italic ? 1 : 0,
    u: font.underline ? (font.underline === 2 || font.underline === 34 ? 'dbl' : 'sng') : 'none',
    strike: font.strike ? 'sngStrike' : undefined,
    baseline: font.script === 1 ? 30_000 : font.script === 2 ? -25_000 : undefined,
  });
  const color = colorOf(font.color) ?? '000000';
  const name = escapeXml(font.name);
  return `<a:${element}${values}><a:solidFill><a:srgbClr val="${color}"/></a:solidFill><a:latin typeface="${name}"/><a:cs typeface="${name}"/></a:${element}>`;
}
