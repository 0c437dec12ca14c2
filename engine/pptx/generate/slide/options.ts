// What whoever writes a slide may say of an element, and how that becomes the records of `generate/markup`.
import { named } from '#pptx/generate/markup/element.ts';
import type { Coordinate } from '#pptx/generate/markup/lengths.ts';
import type { DrawingFillSpec, EffectSpec, LineSpec, ShadowSpec } from '#pptx/generate/markup/paint.ts';
import { paragraphKeys } from '#pptx/generate/markup/paragraphs.ts';
import type { BodyStyle } from '#pptx/generate/markup/text-body.ts';

/** Numbers are inches; texts have a unit, or are a percentage of the slide. */
export interface FrameOptions {
  readonly x?: Coordinate;
  readonly y?: Coordinate;
  readonly w?: Coordinate;
  readonly h?: Coordinate;
  readonly rotate?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

export interface EffectOptions {
  readonly shadow?: boolean | ShadowSpec;
  readonly glow?: EffectSpec['glow'];
  readonly softEdge?: number;
}

/** A color, or a fill of any kind. */
export type FillInput = string | { readonly color: string; readonly transparency?: number } | DrawingFillSpec;
/** A color, or a line with all that it has. */
export type LineInput = string | LineSpec;

export const frameKeys = ['x', 'y', 'w', 'h', 'rotate', 'flipH', 'flipV'] as const;
export const effectKeys = ['shadow', 'glow', 'softEdge'] as const;
const bodyKeys = ['margin', 'wrap', 'vertical', 'anchor', 'anchorCtr', 'columns', 'autoFit'] as const;
export const runKeys = [
  ...['fontSize', 'bold', 'italic', 'underline', 'strike', 'charSpacing', 'caps', 'baseline', 'lang'],
  ...['outline', 'color', 'transparency', 'highlight', 'fontFace', 'eaFontFace', 'hyperlink'],
] as const;
export const textKeys = [...runKeys, ...paragraphKeys, ...bodyKeys] as const;

/** Scripts often say `null` for what they leave open. */
export const given = <Options extends object>(options: Options | null): Options =>
  Object.fromEntries(Object.entries(options ?? {}).filter(([, value]) => value != null)) as Options;

/** What is said of an element. Fails on an option that nothing reads: its effect would be missing, and nobody would see why. */
export function checkedOptions<Options extends object>(
  what: string,
  options: Options | null,
  known: readonly string[],
): Options {
  const said = given(options);
  const unknown = Object.keys(said).filter(key => !known.includes(key));
  if (unknown.length > 0)
    throw new Error(`${what} has no option “${unknown.join('”, “')}”, only ${known.join(', ')}.`);
  return said;
}

const fillKeys: Readonly<Record<DrawingFillSpec['type'], readonly string[]>> = {
  none: [],
  solid: ['color', 'transparency'],
  gradient: ['stops', 'variant', 'angle'],
  image: ['blipRid', 'transparency', 'mode'],
  pattern: ['preset', 'fgColor', 'bgColor'],
};

export function toFillSpec(fill: FillInput | undefined): DrawingFillSpec | undefined {
  if (fill === undefined) return undefined;
  if (typeof fill === 'string') return { type: 'solid', color: fill };
  const spec: DrawingFillSpec = 'type' in fill ? fill : { type: 'solid', ...fill };
  named(fillKeys, spec.type, 'kind of fill');
  if (spec.type === 'gradient')
    for (const stop of spec.stops ?? [])
      checkedOptions('A stop of a gradient', stop, ['pos', 'color', 'transparency']);
  return checkedOptions('fill', spec, ['type', ...fillKeys[spec.type]]);
}

const lineKeys = [
  ...['color', 'widthPt', 'dash', 'transparency', 'none', 'cap', 'compound', 'beginArrow', 'endArrow'],
];

export const toLineSpec = (line: LineInput | undefined): LineSpec | undefined =>
  typeof line === 'string' ? { color: line, widthPt: 1 } : line && checkedOptions('line', line, lineKeys);

const shadowKeys = ['type', 'blur', 'offset', 'angle', 'color', 'opacity'];

export const toEffectSpec = ({ shadow, glow, softEdge }: EffectOptions): EffectSpec => ({
  ...(shadow && { shadow: shadow === true ? {} : checkedOptions('shadow', shadow, shadowKeys) }),
  ...(glow && { glow: checkedOptions('glow', glow, ['radius', 'color']) }),
  ...(softEdge !== undefined && { softEdge }),
});

/** What of an element's options says how its text lies in the box. */
export function extractBodyStyle(options: Partial<Record<string, unknown>>): BodyStyle {
  const said = bodyKeys.filter(key => options[key] !== undefined).map(key => [key, options[key]]);
  return Object.fromEntries(said);
}

/** The rest of an element's options: how its text looks. */
export function textStyleOf<Options extends object>(options: Options): Partial<Options> {
  const isText = ([key]: readonly [string, unknown]) =>
    (textKeys as readonly string[]).includes(key) && !(bodyKeys as readonly string[]).includes(key);
  return Object.fromEntries(Object.entries(options).filter(isText)) as Partial<Options>;
}
