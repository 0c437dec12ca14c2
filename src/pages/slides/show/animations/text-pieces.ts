// Text that comes or changes letter by letter, or word by word: each of them drawn and moved on its own.
import type { Place } from '#pages/slides/show/animations/looks/look.ts';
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
  const pieces: TextPrimitive[][] = [];
  const known = new Map<string, TextPrimitive[]>();
  for (const item of primitives.filter(each => each.kind === 'text')) {
    for (const part of cut(item, by, context)) {
      const last = pieces.at(-1);
      const copies = known.get(textPlace(part)) ?? (last && goesOn(last.at(-1)!, part, by) ? last : []);
      if (copies.length === 0) pieces.push(copies);
      copies.push(part);
      known.set(textPlace(part), copies);
    }
  }
  return [
    ...(around.length > 0 ? [{ primitives: around, place }] : []),
    ...pieces.map(items => placed(items, slide)),
  ];
}

/** A bullet comes with what follows it, and a word may change its look on the way. */
function goesOn(last: TextPrimitive, next: TextPrimitive, by: PieceKind): boolean {
  const isBullet = last.source !== undefined && !last.source.address?.endsWith('/t');
  const isSameText = last.source !== undefined && last.source.address === next.source?.address;
  return isBullet || (by === 'word' && isSameText && !/\s$/.test(last.text) && !/^\s/.test(next.text));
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
  const parts = by === 'letter' ? graphemeSegments(item.text) : (item.text.match(/\s*\S+(?:\s+$)?/g) ?? []);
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
  items: readonly TextPrimitive[],
  { width, height }: { readonly width: number; readonly height: number },
): TextPiece {
  const boxes = items.map(({ x, y, font: { size }, layoutWidth = size, transform }) =>
    mapBox(transformAffine(transform), { x, y: y - size, width: layoutWidth, height: size * 1.25 }),
  );
  const [left, top] = [Math.min(...boxes.map(({ x }) => x)), Math.min(...boxes.map(({ y }) => y))];
  const right = Math.max(...boxes.map(box => box.x + box.width));
  const bottom = Math.max(...boxes.map(box => box.y + box.height));
  // Slanted letters and shadows reach beyond it.
  const more = Math.max(...items.map(({ font }) => font.size));
  return {
    primitives: items,
    place: { left: left / width, top: top / height, right: right / width, bottom: bottom / height },
    box: { x: left - more, y: top - more, width: right - left + 2 * more, height: bottom - top + 2 * more },
  };
}
