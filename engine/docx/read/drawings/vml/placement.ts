// Where an older shape stands, from its style.
import { attr, attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import { inLinePlacement, type Placement } from '#docx/model/drawing.ts';
import { vmlAnchorAlignment } from '#docx/read/drawings/placement/anchors.ts';
import { vmlLength, vmlStyleOf } from '#shapes/older/style.ts';

const WRAPS: Readonly<Record<string, Placement['wrap']>> = {
  square: 'square',
  tight: 'tight',
  through: 'through',
  topandbottom: 'topAndBottom',
};

/** A shape stands in the line unless its style takes it out. */
export const vmlFloats = (shape: XmlNode): boolean =>
  vmlStyleOf(shape).get('position')?.toLowerCase() === 'absolute';

/** Newer drawings count from 0 on both sides of the text, older ones behind it from this number down below 0. */
const behindText = 503316480;

/** A `z-index` as the number of a newer drawing in the same place. */
export const layerOf = (zIndex: number): number => (zIndex < 0 ? zIndex + behindText : zIndex);

export const zIndexOf = (layer: number, isBehind: boolean): number =>
  isBehind ? Math.min(-1, layer - behindText) : layer;

export function vmlPlacement(shape: XmlNode): Placement {
  const styles = vmlStyleOf(shape);
  if (!vmlFloats(shape)) return inLinePlacement;
  const length = (name: string, usual: number) => vmlLength(styles.get(name)) ?? usual;
  const aligned = vmlAnchorAlignment(styles);
  const wrap = child(shape, 'wrap');
  const type = WRAPS[attr(wrap, 'type').toLowerCase()] ?? 'none';
  const side = attrIfAny(wrap, 'side');
  const relativeSize = sizeInPercent(styles);
  const order = Number.parseInt(styles.get('z-index') ?? '0', 10) || 0;
  return {
    x: aligned.horizontalAlign ? 0 : length('margin-left', 0) + length('left', 0),
    y: aligned.verticalAlign ? 0 : length('margin-top', 0) + length('top', 0),
    horizontalFrom: reference(styles.get('mso-position-horizontal-relative'), 'column', 'character'),
    verticalFrom: reference(styles.get('mso-position-vertical-relative'), 'paragraph', 'line'),
    ...aligned,
    ...(relativeSize && { relativeSize }),
    wrap: type,
    ...(type !== 'none' && {
      ...(type !== 'topAndBottom' && {
        wrapText: side === 'left' || side === 'right' || side === 'largest' ? side : 'bothSides',
      }),
      wrapDistance: {
        top: length('mso-wrap-distance-top', 0),
        right: length('mso-wrap-distance-right', 9),
        bottom: length('mso-wrap-distance-bottom', 0),
        left: length('mso-wrap-distance-left', 9),
      },
    }),
    ...(order < 0 && { behindText: true }),
    relativeHeight: layerOf(order),
  };
}

/** A size in tenths of a percent of the page, or of what else the style names. */
function sizeInPercent(styles: ReadonlyMap<string, string>): Placement['relativeSize'] {
  const side = (name: 'width' | 'height') => {
    const share = Number.parseFloat(styles.get(`mso-${name}-percent`) ?? '') / 1000;
    return share > 0
      ? { from: reference(styles.get(`mso-${name}-relative`), 'page', 'page'), share }
      : undefined;
  };
  const [width, height] = [side('width'), side('height')];
  return width || height ? { ...(width && { width }), ...(height && { height }) } : undefined;
}

const AREAS: Readonly<Record<string, string>> = {
  'left-margin-area': 'leftMargin',
  'right-margin-area': 'rightMargin',
  'top-margin-area': 'topMargin',
  'bottom-margin-area': 'bottomMargin',
  'inner-margin-area': 'insideMargin',
  'outer-margin-area': 'outsideMargin',
};

function reference(stored: string | undefined, text: string, character: string): string {
  const value = stored?.trim().toLowerCase() ?? 'text';
  if (value === 'page' || value === 'margin') return value;
  if (value === 'char' || value === 'line') return character;
  return AREAS[value] ?? text;
}
