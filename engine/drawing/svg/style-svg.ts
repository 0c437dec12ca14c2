// Gives a drawing (SVG) one fill and one outline. Its elements also say which colors of the theme these are, so that
// programs can follow the theme.
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, remove } from '#core/lossless/edit.ts';
import { first, parentOf, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { drawnElements, themeClasses } from './read-svg.ts';
import { length, numbers, parseDeclarations } from './values.ts';

export interface SvgStylePaint {
  /** `#RRGGBB`. */
  readonly color: string;
  /** The slot of the theme that it comes from, such as `accent1`. */
  readonly themeColor?: string;
}

export interface SvgStyle {
  /** Null for none. */
  readonly fill: SvgStylePaint | null;
  readonly stroke: (SvgStylePaint & { readonly widthPt: number }) | null;
}

const pixelsPerPoint = 4 / 3;

/** An outline's width in the drawing's own units, for a picture that is shown that many pixels wide. */
export function svgStrokeWidth(svg: string, widthPt: number, shownPixels = 0): number {
  const root = first(parseLossless(svg), 'svg');
  const viewBox = numbers(attribute(root, 'viewBox') ?? '');
  const units = viewBox.length < 3 ? length(attribute(root, 'width')) : viewBox[2]!;
  const pixels = widthPt * pixelsPerPoint;
  const width = units > 0 && shownPixels > 0 ? (pixels * units) / shownPixels : pixels;
  return Math.round(width * 10_000) / 10_000;
}

const painted = /^(?:fill|stroke)(?:-|$)/;
const themed = /MsftOfcThm_/;

/** The drawing painted anew as a whole; what it shows stays. */
export function styleSvg(svg: string, { fill, stroke }: SvgStyle, strokeWidth: number): string {
  const document = parseLossless(svg);
  const root = first(document, 'svg');
  if (!root) return svg;
  for (const style of walk(root, 'style').filter(each => themed.test(textContent(each))))
    remove(parentOf(root, style) ?? root, style);
  const classes = [classOf(fill, 'Fill'), classOf(stroke, 'Stroke')].filter(name => name !== undefined);
  const look = {
    fill: fill?.color ?? 'none',
    ...(fill && { 'fill-opacity': '1' }),
    stroke: stroke?.color ?? 'none',
    ...(stroke && { 'stroke-width': String(strokeWidth), 'stroke-opacity': '1' }),
  };
  for (const name of drawnElements) for (const each of walk(root, name)) paint(each, look, classes);
  const rules = [
    fill && `.${classOf(fill, 'Fill')} {\r\n fill:${fill.color}; \r\n}\r\n`,
    stroke && `.${classOf(stroke, 'Stroke')} {\r\n stroke:${stroke.color}; \r\n}\r\n`,
  ].filter(rule => rule && !rule.startsWith('.undefined'));
  if (rules.length > 0) root.children.unshift(create('style', {}, [`\r\n${rules.join('')}`]));
  return serialize(document);
}

function classOf(paint: SvgStylePaint | null, kind: 'Fill' | 'Stroke'): string | undefined {
  const [name] = Object.entries(themeClasses).find(([, slot]) => slot === paint?.themeColor) ?? [];
  return name && `MsftOfcThm_${name}_${kind}_v2`;
}

function paint(
  element: LosslessNode,
  look: Readonly<Record<string, string>>,
  classes: readonly string[],
): void {
  const kept = [...parseDeclarations(attribute(element, 'style') ?? '')].filter(
    ([name]) => !painted.test(name),
  );
  if (kept.length > 0)
    setAttribute(element, 'style', kept.map(([name, value]) => `${name}:${value}`).join(';'));
  else removeAttribute(element, 'style');
  for (const [name] of attributeEntries(element)) if (painted.test(name)) removeAttribute(element, name);
  // Classes of the drawing's own style sheet would paint over this.
  if (classes.length > 0) setAttribute(element, 'class', classes.join(' '));
  else removeAttribute(element, 'class');
  for (const [name, value] of Object.entries(look)) setAttribute(element, name, value);
}
