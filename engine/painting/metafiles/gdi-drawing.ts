// What metafiles draw, as SVG: figures, pictures and text under a mapping of coordinates.
import { escapeXml } from '#core/xml/entities.ts';
import { symbolText } from '#drawing/text/symbol-characters.ts';
import { mapPoint } from '#painting/scene/affine.ts';
import type { Box, Matrix } from '#types/scene.ts';
import { type BrushTile, brushTile } from './brush-tiles.ts';
import { type DeviceContext, firstContext, noPen } from './device-context.ts';
import { pngDataUri, type Raster } from './png.ts';

/** A metafile that holds more is no picture but an attack. */
export const [mostRecords, mostPixels] = [1_000_000, 64_000_000];

export type Point = readonly [x: number, y: number];

/** One character that XML can't hold would cost the whole picture; a space leaves all others in their places. */
const escaped = (text: string) =>
  escapeXml(text.toWellFormed().replace(/[\0-\b\v\f\x0e-\x1f\ufffe\uffff]/g, ' '));

const short = (value: number) => String(Math.round(value * 1e4) / 1e4);

/** Shows the signs of symbol fonts, which few machines have, among letters with serifs as in older equations. */
const symbolFamily = 'Cambria Math, Times New Roman';

/** Ascent and descent of the usual fonts in ems; they hardly differ. */
const [ascent, descent] = [0.905, 0.212];

const alignments = { right: 2, center: 6, bottom: 8, baseline: 24 } as const;
/** Set in `textAlign` when text begins where the last one ended. */
export const textFollows = 1;
const mostElements = 200_000;
/** Where the handles of a quarter circle lie, beside its radius. */
const quarterReach = 0.5523;
/** Around all that a metafile can draw. */
const everything = 'M-1e7,-1e7 H1e7 V1e7 H-1e7 Z ';

interface ClipOptions {
  /** The clip before it ends. */
  readonly isAlone?: boolean;
  readonly fillRule?: DeviceContext['fillRule'];
}

type Bounds = readonly [left: number, top: number, right: number, bottom: number];
const nothingDrawn: Bounds = [
  Number.POSITIVE_INFINITY,
  Number.POSITIVE_INFINITY,
  Number.NEGATIVE_INFINITY,
  Number.NEGATIVE_INFINITY,
];
const around = (one: Bounds, other: Bounds): Bounds => [
  Math.min(one[0], other[0]),
  Math.min(one[1], other[1]),
  Math.max(one[2], other[2]),
  Math.max(one[3], other[3]),
];

/** Collects the picture. Points come in the metafile's own coordinates. */
export class GdiDrawing {
  context: DeviceContext = firstContext;
  /** From the metafile's coordinates to those of the SVG. */
  plane: Matrix = [1, 0, 0, 1, 0, 0];
  /** Lengths of dashes for a pen style and its width in the SVG's units. */
  readonly #dashes: (style: number, width: number) => readonly number[] | undefined;
  /** The thinnest line that still shows, in the SVG's units. */
  readonly #thinnest: number;
  /** How large a pixel of the screen is in the SVG's units. */
  readonly #pixel: number;
  readonly #parts: string[] = [];
  /** The ids of the tiles that brushes fill with, by their markup. */
  readonly #tiles = new Map<string, string>();
  #clips = 0;
  /** Left, top, right and bottom of what was drawn, and of the points since the last path. */
  #drawn: Bounds = nothingDrawn;
  #pending: Bounds = nothingDrawn;

  constructor(
    pixel: number,
    thinnest: number,
    dashes: (style: number, width: number) => readonly number[] | undefined,
  ) {
    this.#pixel = pixel;
    this.#thinnest = thinnest;
    this.#dashes = dashes;
  }

  get isEmpty(): boolean {
    return this.#parts.length === 0;
  }

  /** The box around all that was drawn so far. */
  get bounds(): Box | undefined {
    const [left, top, right, bottom] = this.#drawn;
    return right > left && bottom > top
      ? { x: left, y: top, width: right - left, height: bottom - top }
      : undefined;
  }

  point([x, y]: Point): string {
    const [px, py] = mapPoint(this.plane, x, y);
    this.#pending = around(this.#pending, [px, py, px, py]);
    return `${short(px)},${short(py)}`;
  }

  /** How long a length is in the SVG, along the first axis. */
  length(value: number): number {
    return Math.abs(value) * Math.hypot(this.plane[0], this.plane[1]);
  }

  polyline(points: readonly Point[], closes = false): string {
    if (points.length === 0) return '';
    const [first, ...others] = points.map(point => this.point(point));
    return `M${first}${others.length ? ` L${others.join(' ')}` : ''}${closes ? ' Z' : ''} `;
  }

  rectangle([[left, top], [right, bottom]]: readonly [Point, Point]): string {
    const corners: Point[] = [
      [left, top],
      [right, top],
      [right, bottom],
      [left, bottom],
    ];
    return this.polyline(corners, true);
  }

  /** `corners` is the whole width and height of the ellipse that rounds them. */
  roundRectangle([[x1, y1], [x2, y2]]: readonly [Point, Point], corners: Point): string {
    const [left, right, top, bottom] = [
      Math.min(x1, x2),
      Math.max(x1, x2),
      Math.min(y1, y2),
      Math.max(y1, y2),
    ];
    const rx = Math.min(Math.abs(corners[0]), right - left) / 2;
    const ry = Math.min(Math.abs(corners[1]), bottom - top) / 2;
    if (!(rx > 0 && ry > 0))
      return this.rectangle([
        [x1, y1],
        [x2, y2],
      ]);
    // How far the handles of a quarter of an ellipse lie from the corner.
    const [hx, hy] = [rx * (1 - quarterReach), ry * (1 - quarterReach)];
    const curve = (...points: Point[]) => this.curves(points);
    const line = (to: Point) => `L${this.point(to)} `;
    return [
      this.polyline([[left + rx, top]]),
      line([right - rx, top]),
      curve([right - hx, top], [right, top + hy], [right, top + ry]),
      line([right, bottom - ry]),
      curve([right, bottom - hy], [right - hx, bottom], [right - rx, bottom]),
      line([left + rx, bottom]),
      curve([left + hx, bottom], [left, bottom - hy], [left, bottom - ry]),
      line([left, top + ry]),
      curve([left, top + hy], [left + hx, top], [left + rx, top]),
      'Z ',
    ].join('');
  }

  /** Curves behind the current point: two handles and an end each; an incomplete last one is left out. */
  curves(points: readonly Point[]): string {
    const complete = points.slice(0, points.length - (points.length % 3));
    return complete.length ? `C${complete.map(point => this.point(point)).join(' ')} ` : '';
  }

  /** An ellipse in its box, or the part of it from one ray to the other, counterclockwise. */
  ellipse(
    box: readonly [Point, Point],
    rays?: readonly [from: Point, to: Point],
    kind: 'arc' | 'pie' | 'chord' = 'arc',
  ): string {
    const [[left, top], [right, bottom]] = box;
    const [cx, cy] = [(left + right) / 2, (top + bottom) / 2];
    const [rx, ry] = [Math.abs(right - left) / 2, Math.abs(bottom - top) / 2];
    if (!(rx > 0 && ry > 0)) return '';
    const angleOf = ([x, y]: Point) => Math.atan2((y - cy) / ry, (x - cx) / rx);
    const start = rays ? angleOf(rays[0]) : 0;
    let sweep = rays ? start - angleOf(rays[1]) : 2 * Math.PI;
    if (sweep <= 1e-9) sweep += 2 * Math.PI;
    const count = Math.ceil(sweep / (Math.PI / 2) - 1e-9);
    const step = sweep / count;
    const reach = (4 / 3) * Math.tan(step / 4);
    const at = (angle: number, along = 0): Point => [
      cx + rx * (Math.cos(angle) + along * Math.sin(angle)),
      cy + ry * (Math.sin(angle) - along * Math.cos(angle)),
    ];
    let path = `M${this.point(at(start))} `;
    for (let index = 0; index < count; index++) {
      const [from, to] = [start - index * step, start - (index + 1) * step];
      path += this.curves([at(from, reach), at(to, -reach), at(to)]);
    }
    if (!rays) return `${path}Z `;
    return kind === 'arc' ? path : `${path}${kind === 'pie' ? `L${this.point([cx, cy])} ` : ''}Z `;
  }

  /** Draws a path with the pen, the brush or both. */
  draw(path: string, how: 'stroke' | 'fill' | 'both'): void {
    const reached = this.#pending;
    this.#pending = nothingDrawn;
    if (!path) return;
    const fill = how === 'stroke' ? 'fill="none"' : this.#fill();
    const stroke = how === 'fill' ? 'stroke="none"' : this.#stroke();
    if (fill === 'fill="none"' && stroke === 'stroke="none"') return;
    this.#drawn = around(this.#drawn, reached);
    this.#add(`<path d="${path.trim()}" ${fill} ${stroke}${this.#clip()}/>`);
  }

  #stroke(): string {
    const { style, width, color } = this.context.pen;
    if ((style & 15) === noPen) return 'stroke="none"';
    const shown = Math.max(this.length(width), this.#thinnest);
    const dash = this.#dashes(style & 15, shown);
    const pattern = dash ? ` stroke-dasharray="${dash.map(short).join(' ')}"` : '';
    return `stroke="${color}" stroke-width="${short(shown)}"${pattern} stroke-linejoin="round"`;
  }

  #fill(): string {
    const { brush, fillRule } = this.context;
    if (brush.style === 'none') return 'fill="none"';
    const tile = brushTile(brush, this.context, this.#pixel);
    const fill = tile ? `url(#${this.#tileId(tile)})` : brush.color;
    return `fill="${fill}"${fillRule === 'evenodd' ? ' fill-rule="evenodd"' : ''}`;
  }

  #tileId({ size: [width, height], markup }: BrushTile): string {
    const known = this.#tiles.get(markup);
    if (known) return known;
    const id = `t${this.#tiles.size + 1}`;
    this.#tiles.set(markup, id);
    this.#add(
      `<pattern id="${id}" width="${short(width)}" height="${short(height)}" patternUnits="userSpaceOnUse">${markup}</pattern>`,
    );
    return id;
  }

  #clip(): string {
    return this.context.clip ? ` clip-path="url(#${this.context.clip})"` : '';
  }

  /** Everything drawn from now on shows only within the path, and within the clip before it unless that ends. */
  clipTo(path: string, { isAlone = false, fillRule = 'nonzero' }: ClipOptions = {}): void {
    this.#pending = nothingDrawn;
    const id = `c${++this.#clips}`;
    const outer = isAlone ? '' : this.#clip();
    const rule = fillRule === 'evenodd' ? ' clip-rule="evenodd"' : '';
    this.#add(`<clipPath id="${id}"${outer}><path d="${path.trim()}"${rule}/></clipPath>`);
    this.context = { ...this.context, clip: id };
  }

  /** Nothing drawn from now on shows within the path. */
  clipOut(path: string): void {
    this.clipTo(everything + path, { fillRule: 'evenodd' });
  }

  endClip(): void {
    const { clip: _, ...free } = this.context;
    this.context = free;
  }

  /**
   * Text at its reference point; `advances` are the distances between its characters. Answers where the text
   * ends, for those metafiles that go on from there.
   */
  text(text: string, [x, y]: Point, advances?: readonly number[]): number {
    const { font, textAlign, textColor } = this.context;
    const em = font.cellHeight ? font.height / (ascent + descent) : font.height;
    const starts = [0];
    for (const advance of advances ?? []) starts.push(starts.at(-1)! + advance);
    const width = advances ? starts.at(-1)! : text.length * em * 0.5;
    if (!text.trim()) return width;
    const align = textAlign & alignments.center;
    const vertical = textAlign & alignments.baseline;
    const down =
      vertical === alignments.baseline ? 0 : vertical === alignments.bottom ? -em * descent : em * ascent;
    const angle = (-font.escapement / 10) * (Math.PI / 180);
    const size = this.length(em);
    const [px, py] = mapPoint(this.plane, x, y);
    this.#drawn = around(this.#drawn, turnedBounds([px, py], [this.length(width), size], angle));
    const back = align === alignments.center ? width / 2 : align === alignments.right ? width : 0;
    const places = advances ? starts.slice(0, -1).map(start => start - back) : [0];
    const anchor =
      advances || !back ? '' : ` text-anchor="${align === alignments.center ? 'middle' : 'end'}"`;
    const turned = angle
      ? ` transform="rotate(${short((angle * 180) / Math.PI)} ${short(px)} ${short(py)})"`
      : '';
    const scale = this.length(1);
    const decoration = [font.underline && 'underline', font.strikeout && 'line-through']
      .filter(Boolean)
      .join(' ');
    const symbols = symbolText(text, font.name);
    const family = symbols === undefined ? font.name : symbolFamily;
    const style = [
      `font-family="${escaped(family)}, Arial, sans-serif"`,
      `font-size="${short(size)}"`,
      `fill="${textColor}"`,
      ...(font.weight >= 600 ? ['font-weight="bold"'] : []),
      ...(font.italic ? ['font-style="italic"'] : []),
      ...(decoration ? [`text-decoration="${decoration}"`] : []),
    ];
    const xs = places.map(place => short(px + place * scale)).join(' ');
    this.#addClipped(
      `<text x="${xs}" y="${short(py + down * scale)}" ${style.join(' ')}${anchor}${turned} xml:space="preserve">${escaped(symbols ?? text)}</text>`,
    );
    return width;
  }

  /** A picture between two corners; crossed corners mirror it. */
  image(raster: Raster, from: Point, to: Point, opacity = 1): void {
    const [[x1, y1], [x2, y2]] = [mapPoint(this.plane, ...from), mapPoint(this.plane, ...to)];
    const [width, height] = [Math.abs(x2 - x1), Math.abs(y2 - y1)];
    if (!(width > 0 && height > 0)) return;
    const [left, top] = [Math.min(x1, x2), Math.min(y1, y2)];
    this.#drawn = around(this.#drawn, [left, top, left + width, top + height]);
    // Mirrored about its own middle.
    const [acrossTwice, downTwice] = [2 * left + width, 2 * top + height];
    const mirrored = x2 < x1 || y2 < y1;
    const transform = mirrored
      ? ` transform="matrix(${x2 < x1 ? -1 : 1} 0 0 ${y2 < y1 ? -1 : 1} ${short(x2 < x1 ? acrossTwice : 0)} ${short(y2 < y1 ? downTwice : 0)})"`
      : '';
    const shine = opacity < 1 ? ` opacity="${opacity.toFixed(4)}"` : '';
    this.#addClipped(
      `<image x="${short(left)}" y="${short(top)}" width="${short(width)}" height="${short(height)}" preserveAspectRatio="none"${transform}${shine} xlink:href="${pngDataUri(raster)}"/>`,
    );
  }

  /** The clip stands around the element, which would turn or mirror one of its own along with itself. */
  #addClipped(element: string): void {
    this.#add(this.context.clip ? `<g${this.#clip()}>${element}</g>` : element);
  }

  #add(element: string): void {
    if (this.#parts.length < mostElements) this.#parts.push(element);
  }

  /** The whole picture, showing this box of it. */
  svg({ x, y, width, height }: Box, shown: Pick<Box, 'width' | 'height'> = { width, height }): string {
    const size = `width="${short(shown.width)}" height="${short(shown.height)}"`;
    const box = [x, y, width, height].map(short).join(' ');
    return `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" ${size} viewBox="${box}" preserveAspectRatio="none">${this.#parts.join('')}</svg>`;
  }
}

/** Around a box that is turned about its first corner. */
function turnedBounds([x, y]: Point, [width, height]: Point, angle: number): Bounds {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const across = [0, width * cos, -height * sin, width * cos - height * sin];
  const down = [0, width * sin, height * cos, width * sin + height * cos];
  return [x + Math.min(...across), y + Math.min(...down), x + Math.max(...across), y + Math.max(...down)];
}
