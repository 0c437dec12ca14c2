// Reads what lies behind a slide: its own background, or the one of its layout or master.
import { child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { readColor, readSchemeName } from '#drawing/colors/read-color.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { styleFill } from '#drawing/theme/format-scheme.ts';
import type { BackgroundStyleRef, Slide } from '#pptx/deck-model/slide.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { withPicture } from '#pptx/reading/shapes/appearance.ts';

export interface Background {
  readonly backgroundFill?: Fill;
  readonly backgroundColor?: string;
  readonly backgroundStyle?: BackgroundStyleRef;
}

/** The background that a part states itself; nothing when it leaves it to the part below. */
export function readBackground(root: XmlNode | undefined, context: PartContext): Background | undefined {
  const background = child(child(root, 'cSld'), 'bg');
  const properties = child(background, 'bgPr');
  if (properties !== undefined) return withColor(withPicture(readFill(properties, context.colors), context));
  const reference = child(background, 'bgRef');
  if (reference === undefined) return undefined;
  const idx = numberAttr(reference, 'idx', 0);
  // A reference to no fill of the theme still names a color.
  const color = readColor(reference, context.colors);
  const styled = withPicture(styleFill(reference, context.theme.format, context.colors), context);
  const fill = styled ?? (color && idx > 0 ? ({ type: 'solid', color } as const) : undefined);
  const style = readSchemeName(reference);
  return { ...withColor(fill), ...(style && { backgroundStyle: { idx, color: style } }) };
}

function withColor(fill: Fill | undefined): Background {
  if (fill === undefined) return {};
  return { backgroundFill: fill, ...(fill.type === 'solid' && { backgroundColor: fill.color }) };
}

/** The background of a slide over that of its layout. */
export function inheritedBackground(
  own: Background | undefined,
  below: Background | undefined,
): Pick<
  Slide,
  'backgroundFill' | 'backgroundColor' | 'backgroundStyle' | 'backgroundFillInheritedFromLayout'
> {
  return own ?? { ...below, backgroundFillInheritedFromLayout: true };
}
