// Text that comes or changes letter by letter, or word by word: each of them drawn and moved on its own.
import type { Place } from '#pages/slides/show/looks/look.ts';
import { mapBox, transformAffine } from '#painting/scene/affine.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { glyphRun } from '#painting/text/glyph-run.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { Box, Primitive, TextPrimitive } from '#types/scene.ts';

export interface TextPiece {
  readonly primitives: readonly Primitive[];
  /** In shares of the slide. */
  readonly place: Place;
  /** All that is drawn lies in it; without one, anywhere. */
  readonly box?: Box;
}

type PieceKind = NonNullable<AnimationEffect['pieces']>['by'];

/** The shape around the text, if it belongs to the drawing, then the pieces in reading order. */
export function piecesOfText(
  { primitives, place }: TextPiece,
  by: PieceKind,
  slide: { readonly width: number; readonly height: number },
): readonly TextPiece[] {
  const context = new OffscreenCanvas(1, 1).getContext('2d') as unknown as PaintContext;
  const around = primitives.filter(({ kind }) => kind !== 'text');
  const letters = new Map<string, TextPrimitive[]>();
  for (const item of primitives.filter(each => each.kind === 'text')) {
    for (const letter of cut(item, by, context)) {
      const place = textPlace(letter);
      letters.set(place, [...(letters.get(place) ?? []), letter]);
    }
  }
  return [
    ...(around.length > 0 ? [{ primitives: around, place }] : []),
    ...[...letters.values()].map(copies => placed(copies, slide)),
  ];
}

/** The same for all copies of a text that make it look thick. */
export const textPlace = ({ text, x, y }: TextPrimitive): string => `${x} ${y} ${text}`;

/** Joined scripts would fall apart into letters. */
function cut(item: TextPrimitive, by: PieceKind, context: PaintContext): readonly TextPrimitive[] {
  const isJoined = item.direction === 'rtl' || item.glyphX !== undefined;
  if (isJoined) return [item];
  const { width } = glyphRun(context, item);
  const whole = context.measureText(item.text).width || 1;
  const edge = (text: string) => (context.measureText(text).width / whole) * width;
  const parts = by === 'letter' ? graphemeSegments(item.text) : (item.text.match(/\S+\s*|\s+/g) ?? []);
  let before = '';
  return parts.flatMap(text => {
    const left = edge(before);
    before += text;
    if (text.trim() === '') return [];
    const { fillSpan } = item;
    return [
      {
        ...item,
        text,
        x: item.x + left,
        layoutWidth: edge(before) - left,
        ...(fillSpan && { fillSpan: { ...fillSpan, offset: fillSpan.offset - left } }),
      },
    ];
  });
}

function placed(
  copies: readonly TextPrimitive[],
  { width, height }: { readonly width: number; readonly height: number },
): TextPiece {
  const { x, y, font, layoutWidth = font.size, transform } = copies.at(-1)!;
  const { size } = font;
  const own = mapBox(transformAffine(transform), { x, y: y - size, width: layoutWidth, height: size * 1.25 });
  const place = {
    left: own.x / width,
    top: own.y / height,
    right: (own.x + own.width) / width,
    bottom: (own.y + own.height) / height,
  };
  // Slanted letters and shadows reach beyond it.
  const box = {
    x: own.x - size,
    y: own.y - size,
    width: own.width + 2 * size,
    height: own.height + 2 * size,
  };
  return { primitives: copies, place, box };
}
