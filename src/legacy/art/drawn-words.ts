// Words that old files draw as shapes, as text of today that takes the form of its box.
import { serialize } from '#core/lossless/node.ts';
import { fillElement } from '#drawing/write/fill.ts';
import { outlineElement } from '#drawing/write/outline.ts';
import { attributes, attributeText, contentText } from '#legacy/shared/markup.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { bendOfOlder } from '#shapes/older/word-bends.ts';
import type { ArtShape } from './shape.ts';
import { wordArtOf } from './word-art.ts';

export interface DrawnWords {
  /** Of the box, which itself shows nothing. */
  readonly look: FormatChange;
  /** Markup of the text, whose letters have the fill and outline of the old shape. */
  readonly paragraphs: string;
}

/** Nothing for an object that draws no words. */
export function drawnWords(shape: ArtShape, look: FormatChange): DrawnWords | undefined {
  const art = wordArtOf(shape);
  if (!art) return undefined;
  const { fill, outline, threeD, ...box } = look;
  const values = attributes({
    sz: Math.round(Math.min(4000, Math.max(1, art.size)) * 100),
    b: art.bold ? 1 : 0,
    i: art.italic ? 1 : 0,
  });
  const paint = [
    outline ? serialize(outlineElement(outline)) : '',
    fill ? serialize(fillElement(fill)) : '',
  ].join('');
  const font = attributeText(art.font);
  const letters = `<a:rPr${values}>${paint}<a:latin typeface="${font}"/><a:cs typeface="${font}"/></a:rPr>`;
  const line = (text: string) =>
    `<a:p><a:pPr algn="ctr"/><a:r>${letters}<a:t>${contentText(text)}</a:t></a:r></a:p>`;
  return {
    look: {
      ...box,
      fill: { type: 'none' },
      outline: { none: true },
      autoShapeType: 'rect',
      wordWrap: false,
      prstTxWarp: bendOfOlder(shape.type, art.handles),
      ...(threeD && { textThreeD: threeD }),
    },
    paragraphs: art.text
      .split(/\r\n?|\n/)
      .map(line)
      .join(''),
  };
}
