// Reads an SVG drawing as graphics that slides can hold as shapes. What only a picture can show is named, not guessed.
import { attrIfAny, childElements, descendants, textContent, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { ColorText, GradientStop } from '#drawing/model/paint.ts';
import { pathsBounds } from '#drawing/outlines/bounds.ts';
import type { FreeformPath, Point } from '#drawing/outlines/outline.ts';
import { placedPaths } from '#drawing/outlines/write-outline.ts';
import { shapePaths } from './path-data.ts';
import {
  apply,
  identity,
  type Matrix,
  multiplied,
  parseSvgTransform,
  transformedGradientAngle,
} from './transform.ts';
import {
  clamp01,
  type Declarations,
  length,
  numbers,
  opacity,
  parseColor,
  parseDeclarations,
  parseStyleSheet,
  type StyleRule,
} from './values.ts';
import { openViewport, type Viewport } from './viewport.ts';

export interface SvgGradient {
  readonly stops: readonly GradientStop[];
  /** Degrees, against the box of what it fills. */
  readonly angle: number;
}

/** A color or a gradient; nothing where nothing is painted. */
export interface SvgPaint {
  /**
   * Holds plain `#RRGGBB`, the same with an `|alpha=` ending, or `theme:` and a slot.
   */
  readonly color?: ColorText;
  readonly gradient?: SvgGradient;
}

export interface SvgGraphic {
  /** In units of the drawing, with every transform applied. */
  readonly paths: readonly FreeformPath[];
  readonly fill: SvgPaint;
  readonly stroke: SvgPaint;
  /**
   * Scaled along with the paths, so it is in the same units as they are.
   */
  readonly strokeWidth: number;
  /** Lengths of dashes and gaps in turns, in widths of the line; none for a solid one. */
  readonly dashes: readonly number[];
  readonly lineCap: 'butt' | 'round' | 'square';
  readonly lineJoin: 'round' | 'bevel' | 'miter';
}

export interface SvgDocument {
  readonly viewBox: {
    readonly x: number;
    readonly y: number;
    readonly width: number;
    readonly height: number;
  };
  readonly graphics: readonly SvgGraphic[];
  /** Elements that no shape can stand for, such as `text`. */
  readonly unknown: readonly string[];
}

const groups = new Set(['svg', 'g', 'a', 'switch', 'symbol']);
/**
 * The last is the shorthand that sets the other three at once.
 */
const markers = ['marker-start', 'marker-mid', 'marker-end', 'marker'];
/** Other shapes have no corners that would carry one. */
const marked = new Set(['path', 'line', 'polyline', 'polygon']);
/**
 * These draw nothing where they stand, so they are passed over without being named as unknown.
 * Gradients and shapes within `defs` are still found through their ids.
 */
const unseen = new Set([
  'defs',
  'style',
  'title',
  'desc',
  'metadata',
  'linearGradient',
  'radialGradient',
  'clipPath',
  'mask',
  'filter',
  'pattern',
  'marker',
  'script',
]);
/** The elements that draw something a shape can show. */
export const drawnElements: ReadonlySet<string> = new Set([
  'path',
  'rect',
  'circle',
  'ellipse',
  'line',
  'polyline',
  'polygon',
]);

/** A drawing comes from outside: more than this isn't followed or kept. */
const deepest = 16;
/**
 * Counted over the whole drawing, with a shape counted again each time that `use` shows it.
 */
const mostSegments = 100_000;

/**
 * What a node hands down to its children. Opacity stands apart from the style because it
 * multiplies from level to level, while a style value is simply replaced by a nearer one.
 */
interface Inherited {
  readonly style: Declarations;
  readonly matrix: Matrix;
  readonly opacity: number;
  readonly viewport: Viewport;
}

const isReference = (value: string | undefined): boolean => /^url/.test(value ?? '');

/** `shown` is the opacity of the whole. */
export function readSvg(text: string, shown = 1): SvgDocument {
  const root = parseXmlText(text);
  const rules = descendants(root, 'style').flatMap(style => parseStyleSheet(textContent(style)));
  const byId = new Map<string, XmlNode>();
  // Runs over the whole tree before anything is drawn, since `use` and paints may refer to
  // elements that come later or lie in `defs`. Of elements that share an id, the first one counts.
  const index = (node: XmlNode) => {
    const id = attrIfAny(node, 'id');
    if (id !== undefined && !byId.has(id)) byId.set(id, node);
    childElements(node).forEach(index);
  };
  index(root);
  const graphics: SvgGraphic[] = [];
  const unknown = new Set<string>();
  let segments = 0;

  /** `use` is what shows the node in another place than its own. */
  const walk = (node: XmlNode, inherited: Inherited, depth: number, use?: XmlNode): void => {
    if (unseen.has(node.name) || (node.name === 'symbol' && !use)) return;
    // `own` is what the node says itself, `style` also what it inherits. Display, opacity,
    // clipping, masks and filters aren't inherited in SVG, so they are read from `own`;
    // visibility, markers and paints are, so they are read from `style`.
    const own = styleOf(node, rules);
    const style: Declarations = new Map([...inherited.style, ...own]);
    if (own.get('display') === 'none' || style.get('visibility') === 'hidden') return;
    // The graphics are still kept, without the effect; its name tells the caller that the shapes
    // differ from the picture.
    for (const effect of ['clip-path', 'mask', 'filter'])
      if (isReference(own.get(effect))) unknown.add(effect);
    // The node's own transform comes second in the product, so it moves a point before those of
    // its ancestors do.
    const matrix = multiplied(inherited.matrix, parseSvgTransform(attrIfAny(node, 'transform') ?? ''));
    // Two nested groups with an opacity of 0.5 each leave 0.25 for what is inside.
    const next = { ...inherited, style, matrix, opacity: inherited.opacity * opacity(own.get('opacity')) };
    if (node.name === 'use') {
      const target = byId.get((attrIfAny(node, 'href') ?? '').replace(/^#/, ''));
      const [x, y] = [length(attrIfAny(node, 'x')), length(attrIfAny(node, 'y'))];
      // A `use` that refers to itself or to one of its ancestors would go on forever. The depth
      // ends that, and `use` is then named as unknown.
      if (depth >= deepest) unknown.add('use');
      else if (target)
        walk(target, { ...next, matrix: multiplied(matrix, [1, 0, 0, 1, x, y]) }, depth + 1, node);
      return;
    }
    if (groups.has(node.name)) {
      if (depth >= deepest * 4) return;
      // The outermost `svg` opens no window: its view box is handed to the caller instead, and
      // paths stay in its units. Only nested ones and symbols place their contents anew.
      const isWindow = node.name === 'symbol' || (node.name === 'svg' && depth > 0);
      if (isWindow) showWindow(node, next, depth, use);
      else for (const each of childElements(node)) walk(each, next, depth + 1);
      return;
    }
    if (!drawnElements.has(node.name)) {
      unknown.add(node.name);
      return;
    }
    const before = shapePaths(node.name, node.attributes as Readonly<Record<string, string>>);
    segments += before.reduce((count, path) => count + path.segments.length, 0);
    // The shape that crosses the limit is left out itself. The count never goes down, so all
    // shapes after it are left out too.
    if (segments > mostSegments) {
      unknown.add('path');
      return;
    }
    if (marked.has(node.name) && markers.some(name => isReference(style.get(name)))) unknown.add('marker');
    if (before.length > 0) graphics.push(graphicOf(before, next));
  };

  const showWindow = (node: XmlNode, outside: Inherited, depth: number, use?: XmlNode): void => {
    // The matrix leads from the units of the contents to those outside. `window` is in the units
    // of the contents, which is why its corners go through `next.matrix` below.
    const { matrix, inside, window } = openViewport(node, outside.viewport, use);
    // Nothing shows in a window without any room.
    if (!(window.width > 0 && window.height > 0)) return;
    const next = { ...outside, matrix: multiplied(outside.matrix, matrix), viewport: inside };
    // Graphics from this index on belong to this window; those before it must not be tested
    // against its edges.
    const from = graphics.length;
    for (const each of childElements(node)) walk(each, next, depth + 1);
    // A window cuts off its contents unless it says `visible`. Shapes can't be cut here, so they
    // stay whole and `overflow` is named: a rectangle 40 wide in a window 10 wide keeps its 40.
    const isCut = styleOf(node, rules).get('overflow') !== 'visible';
    const { x, y, width, height } = window;
    const corners = [x, x + width].flatMap(x => [y, y + height].map(y => apply(next.matrix, { x, y })));
    if (isCut && !holdsAll(corners, graphics.slice(from))) unknown.add('overflow');
  };

  const graphicOf = (
    before: readonly FreeformPath[],
    { style, matrix, opacity: all }: Inherited,
  ): SvgGraphic => {
    // `before` is still needed after this, because the angle of a gradient depends on the shape
    // both without and with its transform.
    const paths = placedPaths(before, point => apply(matrix, point));
    const paint = (name: 'fill' | 'stroke', usual: string): SvgPaint => {
      const value = style.get(name) ?? usual;
      // A fill or stroke has no opacity apart from its color, so that of all groups and of the
      // paint itself ends up in the color or in each stop.
      const share = all * opacity(style.get(`${name}-opacity`));
      // Takes `g` from `url(#g)` as well as from `url('#g')`.
      const [, id = ''] = /^url\(\s*['"]?#([^'")]+)/.exec(value) ?? [];
      const gradient = byId.get(id);
      if (gradient?.name === 'linearGradient') {
        const read = readGradient(gradient, byId, share);
        return { gradient: { ...read, angle: transformedGradientAngle(read.angle, matrix, before, paths) } };
      }
      // Other references, such as a radial gradient, are named. The value is then still read as a
      // color, since one may follow the reference: `url(#g) red` gives red.
      if (gradient) unknown.add(gradient.name);
      const theme = themeColor(style.get('class') ?? '', name);
      const found = parseColor(/^currentColor$/i.test(value) ? (style.get('color') ?? '#000000') : value);
      // Undefined is a text that can't be read, and it is named as it stands. Null is a value that
      // paints nothing, such as `transparent`, and isn't worth naming.
      if (found === undefined) unknown.add(value);
      // The theme only replaces a color that is there: a class for a fill doesn't bring back a
      // fill of `none`. The opacity still comes from the color that was found.
      return found ? { color: faded(theme ?? found.color, found.alpha * share) } : {};
    };
    // The root of the factor by which areas grow, as a line has just one width: a scale of 2
    // across and 8 down widens it by 4. The absolute value keeps mirrored drawings from giving a
    // root of a negative number.
    const scale = Math.sqrt(Math.abs(matrix[0] * matrix[3] - matrix[1] * matrix[2]));
    const strokeWidth = length(style.get('stroke-width'), 1);
    return {
      paths,
      fill: paint('fill', '#000000'),
      stroke: paint('stroke', 'none'),
      strokeWidth: strokeWidth * scale,
      dashes: dashesOf(style.get('stroke-dasharray'), strokeWidth),
      lineCap: oneOf(style.get('stroke-linecap'), ['round', 'square'], 'butt'),
      lineJoin: oneOf(style.get('stroke-linejoin'), ['round', 'bevel'], 'miter'),
    };
  };

  // The drawing may lie within another element; then the first `svg` inside counts. Without one,
  // the result has no graphics and a view box of 100 by 100.
  const [svg] = root.name === 'svg' ? [root] : descendants(root, 'svg');
  const viewBox = viewBoxOf(svg);
  if (svg) walk(svg, { style: new Map(), matrix: identity, opacity: shown, viewport: viewBox }, 0);
  return { viewBox, graphics, unknown: [...unknown] };
}

/** Whether graphics lie within the box around the corners. */
function holdsAll(corners: readonly Point[], graphics: readonly SvgGraphic[]): boolean {
  const [xs, ys] = [corners.map(({ x }) => x), corners.map(({ y }) => y)];
  const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
  // Nobody sees a hundredth of it.
  const [across, down] = [(right - left) / 100, (bottom - top) / 100];
  return graphics.every(({ paths }) => {
    // `cx` and `cy` are the width and height of the box, not its center.
    const { x, y, cx, cy } = pathsBounds(paths);
    const isAcross = x >= left - across && x + cx <= right + across;
    return isAcross && y >= top - down && y + cy <= bottom + down;
  });
}

function dashesOf(text = 'none', width: number): readonly number[] {
  const lengths = numbers(text);
  // A line without width can't serve as a unit, and would mean dividing by zero. Negative lengths,
  // or none above zero, make the line solid.
  if (!(width > 0) || lengths.some(each => each < 0) || !lengths.some(each => each > 0)) return [];
  const pairs = lengths.length % 2 ? [...lengths, ...lengths] : lengths;
  return pairs.map(each => each / width);
}

const oneOf = <Value extends string>(
  value: string | undefined,
  known: readonly Value[],
  usual: Value | 'butt' | 'miter',
) => (known.find(each => each === value) ?? usual) as never;

/** Attributes, then rules, then the element's own style. */
function styleOf(node: XmlNode, rules: readonly StyleRule[]): Declarations {
  const classes = (attrIfAny(node, 'class') ?? '').split(/\s+/);
  const id = attrIfAny(node, 'id');
  const matching = rules.filter(
    rule =>
      (rule.tag === undefined || rule.tag === node.name) &&
      (rule.id === undefined || rule.id === id) &&
      rule.classes.every(name => classes.includes(name)),
  );
  // The order decides, since a later entry of the map replaces an earlier one of the same name.
  // All attributes go in, so `class` and `offset` can be read from the result as well, and a class
  // on a group reaches its children.
  const stated = [
    ...Object.entries(node.attributes).map(([name, value]) => [name.toLowerCase(), String(value)] as const),
    ...matching.flatMap(({ declarations }) => [...declarations]),
    ...parseDeclarations(attrIfAny(node, 'style') ?? ''),
  ];
  // Without its entry, the value of the parent shows through when the two maps are merged.
  return new Map(stated.filter(([, value]) => value !== 'inherit'));
}

function viewBoxOf(svg: XmlNode | undefined): SvgDocument['viewBox'] {
  const [x, y, width, height] = numbers(attrIfAny(svg, 'viewBox') ?? '');
  // A width or height of zero or a missing number leads to the size of the element instead.
  if (width && height) return { x: x!, y: y!, width, height };
  return {
    x: 0,
    y: 0,
    width: length(attrIfAny(svg, 'width'), 100),
    height: length(attrIfAny(svg, 'height'), 100),
  };
}

function readGradient(node: XmlNode, byId: ReadonlyMap<string, XmlNode>, share: number): SvgGradient {
  // A gradient may borrow from another one that it refers to: each coordinate that it lacks, and
  // the stops if it has none itself.
  const base = byId.get((attrIfAny(node, 'href') ?? '').replace(/^#/, ''));
  const stated = (name: string, usual: number) =>
    length(attrIfAny(node, name) ?? attrIfAny(base, name), usual);
  const own = childElements(node).filter(({ name }) => name === 'stop');
  const stops = (own.length > 0 ? own : childElements(base)).filter(({ name }) => name === 'stop');
  const turn = parseSvgTransform(attrIfAny(node, 'gradientTransform') ?? '');
  const [from, to]: [Point, Point] = [
    apply(turn, { x: stated('x1', 0), y: stated('y1', 0) }),
    apply(turn, { x: stated('x2', 100), y: stated('y2', 0) }),
  ];
  // Only the direction counts, not the length. The y axis points down, so from 0,0 to 0,100 gives
  // 90 degrees, which is top to bottom.
  return {
    angle: (Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI,
    stops: stops.map(stop => {
      const style = styleOf(stop, []);
      const offset = style.get('offset') ?? '0';
      // A stop without a usable color stays as a fully transparent one, so that the others keep
      // their places in the gradient.
      const color = parseColor(style.get('stop-color') ?? '#000000') ?? { color: '#000000', alpha: 0 };
      return {
        position: clamp01(offset.endsWith('%') ? length(offset) / 100 : length(offset)),
        color: faded(color.color, color.alpha * opacity(style.get('stop-opacity')) * share),
      };
    }),
  };
}

/**
 * Opacity is written in steps of 1/100,000: half of red is `#FF0000|alpha=50000`. An opaque color
 * stays without an ending.
 */
const faded = (color: ColorText, alpha: number): ColorText =>
  alpha < 1 ? `${color}|alpha=${Math.round(alpha * 100_000)}` : color;

/** The slots of a theme by the classes that drawings carry for them. */
export const themeClasses: Readonly<Record<string, string>> = {
  Background1: 'lt1',
  Text1: 'dk1',
  Background2: 'lt2',
  Text2: 'dk2',
  Accent1: 'accent1',
  Accent2: 'accent2',
  Accent3: 'accent3',
  Accent4: 'accent4',
  Accent5: 'accent5',
  Accent6: 'accent6',
};

function themeColor(classes: string, paint: 'fill' | 'stroke'): ColorText | undefined {
  const name = paint === 'fill' ? 'Fill' : 'Stroke';
  // `MsftOfcThm_Accent2_Fill_v2` gives `Accent2`, and so `theme:accent2`. A name that isn't in the
  // table gives nothing, and the drawing's own color stands.
  const [, slot = ''] = new RegExp(`MsftOfcThm_(\\w+?)_${name}(?:_v2)?\\b`).exec(classes) ?? [];
  return themeClasses[slot] && `theme:${themeClasses[slot]}`;
}
