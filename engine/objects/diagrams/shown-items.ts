// Where a diagram shows its items and what its shapes say, for editors in which these are no objects of their own.
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { ColorText } from '#drawing/model/paint.ts';
import type { CharacterLook, TextAlign } from '#drawing/model/text.ts';
import { drawingTheme } from '#objects/placed/drawing-theme.ts';
import { textOfShape } from '#objects/placed/placed-drawing.ts';
import { readFormat } from '#shapes/format/read-format.ts';
import { boxOf, itemBoxes } from '#smartart/model/item-boxes.ts';
import { picturePlaces } from '#smartart/model/picture-places.ts';
import { usualSize } from '#text/paragraphs/run-font.ts';
import type { Box } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';

export interface ShownItem {
  readonly item: string;
  /** The id that its shape has in the drawing. */
  readonly shape: string;
  /** In fractions of the diagram's frame. */
  readonly box: Box;
  /** Shapes for pictures have none. */
  readonly text?: ShownText;
  /** That of its first letters. */
  readonly letters?: CharacterLook;
  /** It waits for a picture. */
  readonly takesPicture?: boolean;
}

/** With the look of its first letters. */
export interface ShownText {
  /** Of all items that the shape shows, in lines. */
  readonly value: string;
  /** The height of the letters, as a fraction of the diagram's. */
  readonly size: number;
  readonly box: Box;
  readonly family: string;
  readonly bold: boolean;
  readonly italic: boolean;
  readonly color: ColorText;
  /** Behind the letters, where the shape has a single color. */
  readonly ground: ColorText | undefined;
  readonly align: TextAlign;
}

interface Size {
  readonly width: number;
  readonly height: number;
}

/** Back to front. `drawing` is the saved one, and `frame` the size of the diagram in EMU. */
export function shownItems(
  { data, drawing, layout }: { data: XmlNode; drawing: XmlNode; layout: XmlNode | undefined },
  frame: Size,
  theme: XmlNode | undefined,
): readonly ShownItem[] {
  const forPictures = layout && picturePlaces(data, layout);
  return itemBoxes(data, drawing, frame).map(({ item, box, shape }) => {
    const own = boxOf(child(shape, 'txXfrm'), frame) ?? box;
    const id = attr(shape, 'modelId');
    const isFilled = child(child(shape, 'spPr'), 'blipFill') !== undefined;
    return {
      item,
      shape: id,
      box,
      ...(forPictures?.has(id) && !isFilled && { takesPicture: true }),
      ...(child(shape, 'txBody') && readText(shape, own, theme, frame)),
    };
  });
}

function readText(
  shape: XmlNode,
  box: Box,
  theme: XmlNode | undefined,
  { height }: Size,
): Required<Pick<ShownItem, 'text' | 'letters'>> {
  const { lines, usual } = textOfShape(shape, theme);
  const { colors, format: formats } = drawingTheme(theme);
  const [line] = lines;
  const look = { ...line, ...line?.runs[0] };
  const { fill } = readFormat(shape, { colors: usualColors, formats });
  const { fontSize = usualSize, fontName = usual.family, bold = false, italic = false } = look;
  const { underline = false, strikethrough = false } = look;
  const color = resolveColorText(look.color, colors) ?? usual.color;
  return {
    text: {
      box,
      value: lines.map(({ text }) => text.replaceAll('\v', '\n')).join('\n'),
      size: (fontSize * emuPerPoint) / height,
      family: fontName,
      bold,
      italic,
      color,
      ground: fill?.type === 'solid' ? resolveColorText(fill.color, colors) : undefined,
      align: line?.align ?? 'left',
    },
    letters: { fontSize, fontName, bold, italic, underline, strikethrough, color },
  };
}
