// Gives all of a drawing (SVG) another fill or outline. Its elements also say which colors of the theme these are, so
// that programs can follow the theme.
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, remove } from '#core/lossless/edit.ts';
import { first, parentOf, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { drawnElements, readSvg, type SvgPaint, themeClasses } from './read-svg.ts';
import { length, numbers, parseDeclarations } from './values.ts';

export interface SvgStylePaint {
  /** `#RRGGBB`. */
  readonly color: string;
  /** From 0 to 1; opaque without it. */
  readonly opacity?: number;
  /** The slot of the theme that it comes from, such as `accent1`. */
  readonly themeColor?: string;
}

/** What isn't named stays; null is none. */
export interface SvgStyle {
  readonly fill?: SvgStylePaint | null;
  readonly stroke?: SvgStylePaint | null;
  /** In the drawing's own units. */
  readonly strokeWidth?: number;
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

export interface SvgLook {
  /** As texts that may refer to the theme; nothing where most parts have none. */
  readonly fill?: string;
  readonly stroke?: string;
  readonly strokeWidth: number;
}

/** The commonest fill and outline of a drawing. */
export function commonSvgLook(svg: string): SvgLook {
  const { graphics } = readSvg(svg);
  const colorOf = ({ color, gradient }: SvgPaint) => color ?? gradient?.stops[0]?.color;
  const fill = commonest(graphics.map(graphic => colorOf(graphic.fill)));
  const stroke = commonest(graphics.map(graphic => colorOf(graphic.stroke)));
  const outlined = graphics.filter(graphic => colorOf(graphic.stroke) === stroke);
  return {
    ...(fill && { fill }),
    ...(stroke && { stroke }),
    strokeWidth: commonest(outlined.map(({ strokeWidth }) => strokeWidth)) ?? 1,
  };
}

function commonest<T>(values: readonly T[]): T | undefined {
  const counts = new Map<T, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return [...counts].toSorted(([, one], [, other]) => other - one)[0]?.[0];
}

const themed = /^MsftOfcThm_\w+?_(Fill|Stroke)(?:_v2)?$/;
const kindOf = { fill: 'Fill', stroke: 'Stroke' } as const;

/** The drawing with other paint on everything that it draws; what it shows stays. */
export function styleSvg(svg: string, style: SvgStyle): string {
  const document = parseLossless(svg);
  const root = first(document, 'svg');
  if (!root) return svg;
  const look = new Map<string, string>();
  const themes: { readonly kind: 'Fill' | 'Stroke'; readonly name: string | undefined }[] = [];
  const rules: string[] = [];
  for (const key of ['fill', 'stroke'] as const) {
    const paint = style[key];
    if (paint === undefined) continue;
    look.set(key, paint?.color ?? 'none');
    look.set(`${key}-opacity`, String(paint?.opacity ?? 1));
    const name = classOf(paint, kindOf[key]);
    themes.push({ kind: kindOf[key], name });
    if (name && paint) rules.push(`.${name} {\r\n ${key}:${paint.color}; \r\n}\r\n`);
  }
  if (style.strokeWidth !== undefined) look.set('stroke-width', String(style.strokeWidth));

  for (const sheet of walk(root, 'style')) {
    // The drawing's own rules would paint over what its elements say.
    const text = withoutProperties(textContent(sheet), look);
    if (text === textContent(sheet)) continue;
    if (text.trim()) sheet.children.splice(0, sheet.children.length, ...create('style', {}, [text]).children);
    else remove(parentOf(root, sheet) ?? root, sheet);
  }
  for (const name of [...drawnElements, 'text', 'tspan'])
    for (const each of walk(root, name)) paintElement(each, look, themes);
  if (rules.length > 0) root.children.unshift(create('style', {}, [`\r\n${rules.join('')}`]));
  return serialize(document);
}

function classOf(paint: SvgStylePaint | null, kind: 'Fill' | 'Stroke'): string | undefined {
  const [name] = Object.entries(themeClasses).find(([, slot]) => slot === paint?.themeColor) ?? [];
  return name && `MsftOfcThm_${name}_${kind}_v2`;
}

/** A style sheet without what it says of some properties, and without rules that then say nothing. */
const withoutProperties = (sheet: string, properties: ReadonlyMap<string, string>): string =>
  sheet.replace(/([^{}]*)\{([^{}]*)\}/g, (rule, selectors: string, block: string) => {
    const all = block.split(';').filter(piece => piece.trim());
    const kept = all.filter(piece => !properties.has(piece.split(':')[0]!.trim().toLowerCase()));
    if (kept.length === all.length) return rule;
    return kept.length > 0 ? `${selectors}{${kept.join(';')}}` : '';
  });

function paintElement(
  element: LosslessNode,
  look: ReadonlyMap<string, string>,
  themes: readonly { readonly kind: string; readonly name: string | undefined }[],
): void {
  const declared = [...parseDeclarations(attribute(element, 'style') ?? '')];
  const kept = declared.filter(([name]) => !look.has(name));
  if (kept.length === 0) removeAttribute(element, 'style');
  else if (kept.length < declared.length)
    setAttribute(element, 'style', kept.map(([name, value]) => `${name}:${value}`).join(';'));
  for (const [name] of attributeEntries(element)) if (look.has(name)) removeAttribute(element, name);
  const classes = (attribute(element, 'class') ?? '').split(/\s+/).filter(name => {
    const [, kind] = themed.exec(name) ?? [];
    return name && !themes.some(theme => theme.kind === kind);
  });
  for (const { name } of themes) if (name) classes.push(name);
  if (classes.length > 0) setAttribute(element, 'class', classes.join(' '));
  else removeAttribute(element, 'class');
  for (const [name, value] of look) setAttribute(element, name, value);
}
