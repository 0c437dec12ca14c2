// Bullets, numbers and pictures in front of paragraphs.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import type { Marker } from '#text/model/text-layout.ts';
import { drawnSize, type SpanContext } from './paragraph-spans.ts';
import { runFont } from './run-font.ts';

/** How high pictures are beside letters of the bullet's size. */
const usualPicture = 0.45;

/** Nothing for a paragraph without one. An empty paragraph keeps the room of its own for the text to come. */
export function markerOf(paragraph: SlideTextLine, context: SpanContext): Marker | undefined {
  const { bulletImageData: picture, bulletImageContentType: type, runs } = paragraph;
  const { bulletImageAspect: aspect = 1 } = paragraph;
  const look = runs[0] ?? paragraph;
  const textSize = drawnSize(look, context.fontScale);
  const { bulletSizePt, bulletSizePct = 100 } = paragraph;
  const size = bulletSizePt ? bulletSizePt * context.fontScale : (textSize * bulletSizePct) / 100;
  const uri = picture && context.pictureUri?.(picture, type);
  if (uri) {
    const height = size * usualPicture;
    return { kind: 'picture', uri, width: height * aspect, height };
  }
  // Empty paragraphs have no number yet.
  // A bullet is one sign, though drawings of diagrams name it twice.
  const [bullet = ''] = graphemeSegments(paragraph.bulletChar ?? '');
  const text = paragraph.bulletNumberText ?? bullet;
  if (!text && !paragraph.bulletNumberingFormat) return undefined;
  const { underline: _, strike: __, doubleStrike: ___, ...font } = runFont(look, size, 'latin', context);
  const color = resolveColorText(paragraph.bulletColor, context.colors);
  const { gradientFill: ____, patternFill: _____, ...plain } = font;
  const family = typefaceOf(paragraph.bulletFont, context);
  const shown = { ...(color ? { ...plain, color } : font), ...(family && { family }) };
  return { kind: 'text', text, font: shown, width: context.measure.measure(text, shown) };
}

/** Numbers mostly name a typeface of the theme; nothing for that of the text. */
function typefaceOf(name: string | undefined, { faces }: SpanContext): string | undefined {
  const themed = name && /^\+(mj|mn)-/.exec(name)?.[1];
  return themed ? faces?.[themed === 'mj' ? 'major' : 'minor'].latin : name;
}

/**
 * Where the first line's text begins, from the paragraph's margin: at the margin when the marker fits into the
 * hanging indent, else right behind the marker.
 */
export function textStartBehindMarker(indent: number, markerWidth: number): number {
  return indent > 0 ? Math.max(indent, markerWidth) : Math.max(0, indent + markerWidth);
}
