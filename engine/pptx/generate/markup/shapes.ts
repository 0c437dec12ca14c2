// Shapes, connectors and pictures of new slides.
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import { elementXml } from './element.ts';
import { type TransformSpec, xfrmXml } from './lengths.ts';
import {
  type DrawingFillSpec,
  type EffectSpec,
  effectListXml,
  fillXml,
  type LineSpec,
  lineXml,
  resolveColor,
  transparencyToAlpha,
} from './paint.ts';
import { type HyperlinkSpec, hyperlinkXml } from './runs.ts';
import { buildTextBody, type TextSpec } from './text-body.ts';

/**
 * Becomes a guide of the preset's geometry; the value is rounded, since guides count in whole
 * numbers.
 */
export interface Adjustment {
  readonly name: string;
  readonly value: number;
}

/**
 * What shapes and pictures have in common, so that `geometryFragment` can serve both.
 */
interface GeometrySpec {
  readonly transform: TransformSpec;
  /** The name of a preset geometry. */
  readonly geometry?: string;
  readonly adjustments?: readonly Adjustment[];
  /**
   * Counts only for `roundRect`, where it replaces `adjustments`.
   */
  readonly cornerRadiusEmu?: number;
}

export interface ShapeSpec extends GeometrySpec {
  /**
   * Has to be unique on its slide; it is written without a check.
   */
  readonly id: number;
  readonly name?: string;
  readonly fill?: DrawingFillSpec;
  readonly line?: LineSpec;
  readonly effect?: EffectSpec;
  readonly text?: TextSpec;
  readonly isTextBox?: boolean;
  readonly hidden?: boolean;
}

/**
 * No target is itself a key here. That lets `geometryFragment` resolve a name and `prstGeomXml`
 * resolve it again with the same result.
 */
const aliases: Readonly<Record<string, string>> = {
  rectangle: 'rect',
  roundedRectangle: 'roundRect',
  circle: 'ellipse',
  oval: 'ellipse',
  arrow: 'rightArrow',
};

/** The name by which files call a geometry. Fails on one that there isn't: other programs refuse such a file. */
function resolvePreset(name: string): string {
  const preset = aliases[name] ?? name;
  // `line` and names ending in `Connector` and a digit, such as `bentConnector3`, are let through
  // even when `presetShape` has no entry for them.
  if (presetShape(preset) === undefined && !/^line$|Connector\d$/.test(preset))
    throw new Error(
      `There is no shape “${name}”. Some that there are: rect, roundRect, ellipse, triangle, chevron, rightArrow, star5, wedgeRoundRectCallout.`,
    );
  return preset;
}

function prstGeomXml(preset: string, adjustments: readonly Adjustment[] = []): string {
  const guides = adjustments.map(({ name, value }) =>
    elementXml('a:gd', { name, fmla: `val ${Math.round(value)}` }),
  );
  return elementXml('a:prstGeom', { prst: resolvePreset(preset) }, elementXml('a:avLst', {}, ...guides));
}

/** The radius as a share of the shorter side, of which a corner takes half at most. */
function roundRectAdj(radiusEmu: number, { wEmu, hEmu }: TransformSpec): number {
  // With sides of 1000 and 4000, a radius of 100 gives 10000, and one of 600 is held at half,
  // 50000. A side of zero or less gives 0 and avoids the division.
  const shorter = Math.min(wEmu, hEmu);
  return shorter > 0 ? Math.round(Math.min(0.5, Math.max(0, radiusEmu / shorter)) * 100_000) : 0;
}

export function geometryFragment(spec: GeometrySpec): string {
  const { geometry = 'rect', adjustments, cornerRadiusEmu, transform } = spec;
  // Compares the resolved name, so `roundedRectangle` gets its radius too. Without a radius the
  // given adjustments, or the preset's own defaults, decide the corners.
  if (resolvePreset(geometry) !== 'roundRect' || cornerRadiusEmu === undefined)
    return prstGeomXml(geometry, adjustments);
  return prstGeomXml('roundRect', [{ name: 'adj', value: roundRectAdj(cornerRadiusEmu, transform) }]);
}

/**
 * Computed while the module loads, so `paint.ts` has to be evaluated before this one; an import
 * from there back to here could break that.
 */
const noLine = lineXml({ none: true });

/** A shape; without fill and line nothing but its text shows. */
export function emitShape(spec: ShapeSpec): string {
  // The default name uses `id`, which therefore has to stand before it in this pattern.
  const { id, name = `Shape ${id}`, fill, line, effect, text, isTextBox, hidden } = spec;
  // The order of the parts is the schema's: names, properties, text, and within the properties
  // place, geometry, fill, line, effects. A missing fill or line is written as none, so the shape
  // doesn't take one from a style.
  return elementXml(
    'p:sp',
    {},
    elementXml(
      'p:nvSpPr',
      {},
      elementXml('p:cNvPr', { id, name, hidden: hidden ? 1 : undefined }),
      elementXml('p:cNvSpPr', { txBox: isTextBox ? 1 : undefined }),
      elementXml('p:nvPr'),
    ),
    elementXml(
      'p:spPr',
      {},
      xfrmXml(spec.transform),
      geometryFragment(spec),
      fillXml(fill ?? { type: 'none' }),
      line ? lineXml(line) : noLine,
      effectListXml(effect),
    ),
    text ? buildTextBody(text.paragraphs, text.body) : '',
  );
}

export interface ConnectorSpec {
  readonly id: number;
  readonly name?: string;
  readonly geometry?: string;
  readonly transform: TransformSpec;
  readonly line?: LineSpec;
}

/** Percent of the picture that is cut from each side. */
export interface CropSpec {
  readonly left?: number;
  readonly top?: number;
  readonly right?: number;
  readonly bottom?: number;
}

/** How a slide's shape names the slot of its layout that it fills. */
export interface SlotSpec {
  readonly type?: string;
  readonly idx?: string;
}

/**
 * A missing `type` or `idx` is left out of the element.
 */
export const slotXml = ({ type, idx }: SlotSpec): string =>
  elementXml('p:nvPr', {}, elementXml('p:ph', { type, idx }));

export interface PictureSpec {
  readonly id: number;
  readonly name?: string;
  /** The relationship that leads to the picture. */
  readonly blipRid: string;
  /**
   * Required, but not written when the picture fills a slot.
   */
  readonly transform: TransformSpec;
  /**
   * Outweighs `cornerRadiusEmu` when both are given.
   */
  readonly circle?: boolean;
  readonly cornerRadiusEmu?: number;
  readonly transparency?: number;
  /** Between these the picture's lightness runs. */
  readonly duotone?: { readonly dark: string; readonly light: string };
  readonly crop?: CropSpec;
  readonly line?: LineSpec;
  readonly effect?: EffectSpec;
  readonly hyperlink?: HyperlinkSpec;
  readonly altText?: string;
  /** The slot whose place and form the picture takes. */
  readonly slot?: SlotSpec;
}

export function srcRectXml(crop: CropSpec | undefined): string {
  // A side of 12.5 becomes 12500. Zero turns into undefined, so its attribute is left out.
  const side = (percent = 0) => Math.round(percent * 1000) || undefined;
  const sides = { l: side(crop?.left), t: side(crop?.top), r: side(crop?.right), b: side(crop?.bottom) };
  // Without a side that is cut there is no element, whether the record is missing or holds only
  // zeros.
  return Object.values(sides).some(Boolean) ? elementXml('a:srcRect', sides) : '';
}

/**
 * Writes the bare color without any changes to it, but resolves it as all other colors are, so
 * names and failures are the same.
 */
function plainColorXml(color: string): string {
  const resolved = resolveColor(color);
  return resolved.kind === 'scheme'
    ? elementXml('a:schemeClr', { val: resolved.value })
    : elementXml('a:srgbClr', { val: resolved.hex });
}

/**
 * The opacity comes before the duotone, and dark before light: the first color of a duotone takes
 * the picture's dark end, so swapping them would invert it.
 */
const blipChildrenXml = ({ transparency, duotone }: PictureSpec) =>
  (transparency === undefined
    ? ''
    : elementXml('a:alphaModFix', { amt: transparencyToAlpha(transparency) })) +
  (duotone ? elementXml('a:duotone', {}, plainColorXml(duotone.dark), plainColorXml(duotone.light)) : '');

export function emitPicture(spec: PictureSpec): string {
  const { id, name = `Picture ${id}`, altText, hyperlink, line, slot } = spec;
  // A radius of 0 counts as none and gives a plain rectangle.
  const geometry = spec.circle ? 'ellipse' : spec.cornerRadiusEmu ? 'roundRect' : 'rect';
  // A picture in a slot names its placeholder and writes neither place nor geometry, so both come
  // from the layout, and `circle` and the radius have no effect. Unlike `emitShape`, a missing
  // line writes nothing here. In the fill the crop has to stand between the picture and the
  // stretch.
  return elementXml(
    'p:pic',
    {},
    elementXml(
      'p:nvPicPr',
      {},
      elementXml('p:cNvPr', { id, name, descr: altText }, hyperlink ? hyperlinkXml(hyperlink) : ''),
      elementXml(
        'p:cNvPicPr',
        {},
        elementXml('a:picLocks', { noGrp: slot ? 1 : undefined, noChangeAspect: 1 }),
      ),
      slot ? slotXml(slot) : elementXml('p:nvPr'),
    ),
    elementXml(
      'p:blipFill',
      {},
      elementXml('a:blip', { 'r:embed': spec.blipRid }, blipChildrenXml(spec)),
      srcRectXml(spec.crop),
      elementXml('a:stretch', {}, elementXml('a:fillRect')),
    ),
    elementXml(
      'p:spPr',
      {},
      slot ? '' : xfrmXml(spec.transform) + geometryFragment({ ...spec, geometry }),
      lineXml(line),
      effectListXml(spec.effect),
    ),
  );
}
