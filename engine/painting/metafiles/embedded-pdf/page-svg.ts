// The page of a small PDF file as SVG. What is outside of what it knows leaves nothing: the picture is then shown by its
// other form.
import { mapPoint, multiply } from '#painting/scene/affine.ts';
import type { Matrix } from '#types/scene.ts';
import { type ColorFamily, colorFamily, loadFont, type PageFont, type Rgb, rgbOf } from './pdf-fonts.ts';
import { pageImage } from './pdf-images.ts';
import {
  latin1,
  type PdfDict,
  PdfName,
  PdfObjects,
  PdfOperator,
  PdfRef,
  PdfScanner,
  PdfString,
  type PdfValue,
  Unsupported,
} from './pdf-objects.ts';

/** Nothing for a page that can't be drawn as it is. */
export function pdfPageSvg(file: Uint8Array): string | undefined {
  try {
    const objects = new PdfObjects(file);
    const page = objects.page();
    // A page turned by 90, 180 or 270 degrees gives up here; 0, 360 and -360 all leave a remainder
    // of zero and go on.
    if (!page || objects.number(objects.inherited(page, 'Rotate')) % 360 !== 0) return undefined;
    const box = objects.inherited(page, 'CropBox') ?? objects.inherited(page, 'MediaBox');
    const [x0 = 0, y0 = 0, x1 = 0, y1 = 0] = objects.numbers(box);
    // The two corners may be stated in either order: [612 792 0 0] gives left 0, bottom 0, width
    // 612 and height 792.
    const [left, bottom] = [Math.min(x0, x1), Math.min(y0, y1)];
    const [width, height] = [Math.abs(x1 - x0), Math.abs(y1 - y0)];
    if (!(width > 0 && height > 0)) return undefined;
    // PDF counts y upwards and SVG downwards, so the first map flips y and moves the box to the
    // origin. With the box [10 20 110 220], the point (10, 220) becomes (0, 0) and (10, 20)
    // becomes (0, 200).
    const painter = new PagePainter(objects, [1, 0, 0, -1, -left, bottom + height]);
    const stated = objects.get(page.get('Contents'));
    // The contents are one stream or a list of them. They run as one text, because state set in
    // one goes on in the next; the line break between them keeps the last word of one from joining
    // the first of the next.
    const contents = (Array.isArray(stated) ? stated : [stated]).flatMap(each => objects.stream(each) ?? []);
    const text = contents.map(each => latin1(objects.decode(each))).join('\n');
    painter.run(text, objects.dict(objects.inherited(page, 'Resources')));
    // The view box has the same size as the drawing, and no aspect ratio is kept, so the picture
    // can be stretched to whatever frame holds it.
    const size = `width="${short(width)}" height="${short(height)}" viewBox="0 0 ${short(width)} ${short(height)}"`;
    return `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" ${size} preserveAspectRatio="none">${painter.finished()}</svg>`;
  } catch {
    // It has what isn't known here, or is damaged, which ends in many ways.
    return undefined;
  }
}

/**
 * Thousandths are enough for lengths and points: 1.23456 becomes 1.235. What is not a number
 * becomes 0, so that the markup stays readable.
 */
const short = (value: number): string => String(Math.round(value * 1000) / 1000 || 0);
/**
 * Matrices need more digits than points, since those of glyphs are small: 12 / 2048 is 0.005859
 * here, but would be 0.006 with three digits, an error that grows with the glyph's coordinates.
 */
const matrixText = (matrix: Matrix): string =>
  `matrix(${matrix.map(each => String(Math.round(each * 1e6) / 1e6 || 0)).join(' ')})`;
/** By how much a map enlarges. */
const scaleOf = ([a, b, c, d]: Matrix): number => Math.sqrt(Math.abs(a * d - b * c));

interface Paint {
  readonly family: ColorFamily;
  readonly rgb: Rgb;
  readonly alpha: number;
}

/**
 * A state is never changed in place; #set puts a new one in its stead. That is why saving it takes
 * no copy, and why an earlier state comes back exactly as it was.
 */
interface State {
  readonly ctm: Matrix;
  readonly fill: Paint;
  readonly stroke: Paint;
  readonly lineWidth: number;
  readonly lineCap: number;
  readonly lineJoin: number;
  readonly miterLimit: number;
  readonly dash: readonly number[];
  readonly dashPhase: number;
  readonly font?: PageFont;
  readonly fontSize: number;
  /**
   * A fraction, not the percentage that Tz states: 1 is the usual width.
   */
  readonly hScale: number;
  readonly rise: number;
  readonly charSpacing: number;
  readonly wordSpacing: number;
  readonly leading: number;
  readonly renderMode: number;
  /** Groups of the drawing that end with the state. */
  readonly clips: number;
}

const black: Paint = { family: 'gray', rgb: [0, 0, 0], alpha: 1 };
const identity: Matrix = [1, 0, 0, 1, 0, 0];
const mostOperators = 1_000_000;
const mostSigns = 32 * 1024 * 1024;
/**
 * Limit for contents within contents, which also ends a form that draws itself.
 */
const deepest = 12;

/** What operators do with the values before them, which they get as numbers, too. */
type Act = (numbers: readonly number[], values: readonly PdfValue[]) => void;
/**
 * Both words are also the names of fields in State, which #color relies on when it picks the one
 * to change.
 */
type Inked = 'fill' | 'stroke';

/** Marks that show nothing. */
const silent = new Set(['ET', 'BMC', 'BDC', 'EMC', 'MP', 'DP', 'BX', 'EX', 'ri', 'i']);

type FillRule = 'nonzero' | 'evenodd' | undefined;

class PagePainter {
  readonly #objects: PdfObjects;
  readonly #parts: string[] = [];
  readonly #saved: State[] = [];
  readonly #fonts = new Map<string, PageFont>();
  /**
   * Length of all that was emitted, held against mostSigns.
   */
  #signs = 0;
  #operators = 0;
  /**
   * Source of the ids of clip paths, counted for the whole page so that forms don't repeat them.
   */
  #ids = 0;
  #depth = 0;
  #state: State;
  /**
   * Path data already mapped to the page. A later cm therefore doesn't move points that were added
   * before it.
   */
  #path = '';
  /**
   * The last point before mapping, which v needs as its first control point.
   */
  #current: readonly [number, number] = [0, 0];
  /**
   * Set by W and W*, and used up by the next operator that ends the path.
   */
  #clip: FillRule;
  /**
   * Where the next glyph goes; it moves on with each one shown. #line stays at the start of the
   * line, from which the next line is measured.
   */
  #text: Matrix = identity;
  #line: Matrix = identity;
  #resources: PdfDict | undefined;

  constructor(objects: PdfObjects, ctm: Matrix) {
    this.#objects = objects;
    this.#state = {
      ...{ ctm, fill: black, stroke: black, lineWidth: 1, lineCap: 0, lineJoin: 0, miterLimit: 10, dash: [] },
      ...{ dashPhase: 0, fontSize: 0, hScale: 1, rise: 0, charSpacing: 0, wordSpacing: 0, leading: 0 },
      ...{ renderMode: 0, clips: 0 },
    };
  }

  /**
   * Contents may end with states still saved. Their groups are closed first, then those of the
   * outermost state, so that each opened group has its end.
   */
  finished(): string {
    while (this.#saved.length > 0) this.#restore();
    return this.#parts.join('') + '</g>'.repeat(this.#state.clips);
  }

  /**
   * Values are gathered until an operator comes, which takes them all. Forms come back here
   * through #object, so the limits on depth and operators count across all levels.
   */
  run(content: string, resources: PdfDict | undefined): void {
    if (++this.#depth > deepest) throw new Unsupported('nesting');
    const outer = this.#resources;
    // A form without resources of its own uses those of the contents that show it.
    this.#resources = resources ?? outer;
    const scanner = new PdfScanner(content);
    let values: PdfValue[] = [];
    for (let value = scanner.next(); value !== undefined; value = scanner.next()) {
      if (!(value instanceof PdfOperator)) {
        values.push(value);
        continue;
      }
      if (++this.#operators > mostOperators) throw new Unsupported('too many operators');
      this.#do(value.name, values);
      values = [];
    }
    this.#resources = outer;
    this.#depth--;
  }

  #emit(text: string): void {
    this.#signs += text.length;
    if (this.#signs > mostSigns) throw new Unsupported('too large');
    this.#parts.push(text);
  }

  #set(change: Partial<State>): void {
    this.#state = { ...this.#state, ...change };
  }

  /**
   * Both lists given to the act have the same length and order, so a name or a list keeps its
   * place among the numbers. An operator that is neither known nor silent ends the whole page,
   * rather than leaving a gap in the drawing.
   */
  #do(operator: string, values: readonly PdfValue[]): void {
    const act = this.#acts[operator];
    if (act)
      act(
        values.map(value => this.#objects.number(value)),
        values,
      );
    else if (!silent.has(operator)) throw new Unsupported(`operator ${operator}`);
  }

  readonly #acts: Readonly<Record<string, Act>> = {
    q: () => {
      this.#saved.push(this.#state);
      // Groups opened so far belong to the saved state. Starting from 0 lets the matching Q close
      // just those opened since.
      this.#set({ clips: 0 });
    },
    Q: () => this.#restore(),
    // The new map works on a point first and the one in force after it, so the order of the two
    // matters.
    cm: ([a, b, c, d, e, f]) => this.#set({ ctm: multiply(this.#state.ctm, [a!, b!, c!, d!, e!, f!]) }),
    w: ([lineWidth]) => this.#set({ lineWidth: lineWidth! }),
    J: ([lineCap]) => this.#set({ lineCap: lineCap! }),
    j: ([lineJoin]) => this.#set({ lineJoin: lineJoin! }),
    M: ([miterLimit]) => this.#set({ miterLimit: miterLimit! }),
    // The first operand is a list, so it's taken from the values, while the phase comes from the
    // numbers.
    d: ([, dashPhase], [dash]) => this.#set({ dash: this.#objects.numbers(dash), dashPhase: dashPhase! }),
    gs: (_, [name]) => this.#setLook(this.#named('ExtGState', name)),

    m: ([x, y]) => this.#lineTo('M', x!, y!),
    l: ([x, y]) => this.#lineTo('L', x!, y!),
    c: ([a, b, c, d, e, f]) => this.#curve([a!, b!], [c!, d!], [e!, f!]),
    // Here the current point is the first control point; with y, the end point is the second one.
    v: ([a, b, c, d]) => this.#curve(this.#current, [a!, b!], [c!, d!]),
    y: ([a, b, c, d]) => this.#curve([a!, b!], [c!, d!], [c!, d!]),
    h: () => this.#closePath(),
    re: ([x, y, width, height]) => {
      this.#current = [x!, y!];
      this.#path += this.#box(x!, y!, width!, height!);
    },
    S: () => this.#finishPath(undefined, true),
    s: () => this.#closePath().#finishPath(undefined, true),
    f: () => this.#finishPath('nonzero', false),
    F: () => this.#finishPath('nonzero', false),
    'f*': () => this.#finishPath('evenodd', false),
    B: () => this.#finishPath('nonzero', true),
    'B*': () => this.#finishPath('evenodd', true),
    b: () => this.#closePath().#finishPath('nonzero', true),
    'b*': () => this.#closePath().#finishPath('evenodd', true),
    n: () => this.#finishPath(undefined, false),
    // Only a note: the path is still to be painted, and clips what comes after that.
    W: () => {
      this.#clip = 'nonzero';
    },
    'W*': () => {
      this.#clip = 'evenodd';
    },

    g: numbers => this.#color('fill', 'gray', numbers),
    rg: numbers => this.#color('fill', 'rgb', numbers),
    k: numbers => this.#color('fill', 'cmyk', numbers),
    G: numbers => this.#color('stroke', 'gray', numbers),
    RG: numbers => this.#color('stroke', 'rgb', numbers),
    K: numbers => this.#color('stroke', 'cmyk', numbers),
    cs: (_, [name]) => this.#colorsOf('fill', name),
    CS: (_, [name]) => this.#colorsOf('stroke', name),
    sc: (numbers, values) => this.#ownColor('fill', numbers, values),
    scn: (numbers, values) => this.#ownColor('fill', numbers, values),
    SC: (numbers, values) => this.#ownColor('stroke', numbers, values),
    SCN: (numbers, values) => this.#ownColor('stroke', numbers, values),

    BT: () => {
      this.#text = this.#line = identity;
    },
    Tc: ([charSpacing]) => this.#set({ charSpacing: charSpacing! }),
    Tw: ([wordSpacing]) => this.#set({ wordSpacing: wordSpacing! }),
    Tz: ([percent]) => this.#set({ hScale: percent! / 100 }),
    TL: ([leading]) => this.#set({ leading: leading! }),
    Ts: ([rise]) => this.#set({ rise: rise! }),
    Tr: ([renderMode]) => this.#set({ renderMode: renderMode! }),
    Tf: ([, fontSize], [name]) => this.#set({ font: this.#font(name), fontSize: fontSize! }),
    Td: ([x, y]) => this.#nextLine(x!, y!),
    TD: ([x, y]) => {
      // The move down becomes the leading: after "0 -14 TD" the leading is 14, and each T* goes
      // down by 14 again.
      this.#set({ leading: -y! });
      this.#nextLine(x!, y!);
    },
    'T*': () => this.#nextLine(0, -this.#state.leading),
    Tm: ([a, b, c, d, e, f]) => {
      this.#text = this.#line = [a!, b!, c!, d!, e!, f!];
    },
    Tj: (_, [text]) => this.#show(text),
    "'": (_, [text]) => {
      this.#nextLine(0, -this.#state.leading);
      this.#show(text);
    },
    '"': ([wordSpacing, charSpacing], [, , text]) => {
      this.#set({ wordSpacing: wordSpacing!, charSpacing: charSpacing! });
      this.#nextLine(0, -this.#state.leading);
      this.#show(text);
    },
    TJ: (_, [texts]) => {
      // Numbers between the strings pull the next glyph back, in thousandths of the font's size:
      // 120 at size 10 moves it by -1.2, and -120 moves it on by 1.2.
      for (const value of this.#objects.list(texts)) {
        if (typeof value === 'number')
          this.#advance((-value / 1000) * this.#state.fontSize * this.#state.hScale);
        else this.#show(value);
      }
    },
    Do: (_, [name]) => this.#object(name),
  };

  #lineTo(letter: 'M' | 'L', x: number, y: number): void {
    this.#current = [x, y];
    this.#path += `${letter}${this.#point(x, y)}`;
  }

  #closePath(): this {
    this.#path += 'Z';
    return this;
  }

  /**
   * Groups are closed while the inner state is still at hand, since only it knows how many there
   * are. A Q without its q changes nothing.
   */
  #restore(): void {
    const before = this.#saved.pop();
    if (!before) return;
    this.#emit('</g>'.repeat(this.#state.clips));
    this.#state = before;
  }

  /**
   * The entry is given as it stands, perhaps as a reference, because #font tells fonts apart by
   * the number of that reference.
   */
  #named(kind: string, name: PdfValue | undefined): PdfValue | undefined {
    const key = this.#objects.name(name) ?? '';
    return this.#objects.dict(this.#resources?.get(kind))?.get(key);
  }

  #setLook(stated: PdfValue | undefined): void {
    const objects = this.#objects;
    const look = objects.dict(stated);
    if (!look) return;
    const [mask, mode] = [objects.get(look.get('SMask')), objects.name(look.get('BM'))];
    // A name here means that there is no mask. A real mask can't be drawn, and ends the page.
    if (mask !== undefined && !(mask instanceof PdfName)) throw new Unsupported('soft mask');
    if (look.has('BM') && mode !== 'Normal' && mode !== 'Compatible') throw new Unsupported('blend mode');
    const { fill, stroke, lineWidth } = this.#state;
    // What the dictionary doesn't state keeps its value, so a change of opacity leaves color and
    // line width alone.
    this.#set({
      fill: { ...fill, alpha: objects.number(look.get('ca'), fill.alpha) },
      stroke: { ...stroke, alpha: objects.number(look.get('CA'), stroke.alpha) },
      lineWidth: objects.number(look.get('LW'), lineWidth),
    });
  }

  #color(what: Inked, family: ColorFamily, components: readonly number[]): void {
    // Opacity comes from gs and not from the color operators, so it's carried over.
    this.#set({ [what]: { ...this.#state[what], family, rgb: rgbOf(family, components) } });
  }

  /** Black, until a color is chosen. */
  #colorsOf(what: Inked, name: PdfValue | undefined): void {
    const family = colorFamily(this.#objects, this.#resources, name);
    // Missing components count as 0, which is black for gray and rgb but white for cmyk; that one
    // needs its full black stated.
    this.#color(what, family, family === 'cmyk' ? [0, 0, 0, 1] : []);
  }

  #ownColor(what: Inked, numbers: readonly number[], values: readonly PdfValue[]): void {
    if (values.some(value => value instanceof PdfName)) throw new Unsupported('pattern');
    // The numbers don't tell their family, which is the one that cs, CS or an earlier color
    // operator left in the state.
    this.#color(what, this.#state[what].family, numbers);
  }

  #point(x: number, y: number): string {
    return mapPoint(this.#state.ctm, x, y).map(short).join(' ');
  }

  #curve(...points: readonly (readonly [number, number])[]): void {
    this.#current = points.at(-1)!;
    this.#path += `C${points.map(([x, y]) => this.#point(x, y)).join(' ')}`;
  }

  #box(x: number, y: number, width: number, height: number): string {
    // Each corner is mapped by itself, since a turned or slanted map leaves no upright rectangle
    // that a width and height could describe.
    const corners = [this.#point(x, y), this.#point(x + width, y), this.#point(x + width, y + height)];
    return `M${corners.join('L')}L${this.#point(x, y + height)}Z`;
  }

  /**
   * Painting comes before clipping, so a path that does both isn't cut by its own clip. An empty
   * path paints nothing, but a clip that waits is still applied.
   */
  #finishPath(fill: FillRule, isStroked: boolean): void {
    const path = this.#path;
    if (path && (fill || isStroked)) {
      const filled = fill
        ? `${fillLook(this.#state.fill)}${fill === 'evenodd' ? ' fill-rule="evenodd"' : ''}`
        : ' fill="none"';
      this.#emit(`<path d="${path}"${filled}${isStroked ? this.#strokeLook() : ''}/>`);
    }
    if (this.#clip) this.#clipTo(path, this.#clip);
    this.#clip = undefined;
    this.#path = '';
  }

  /**
   * The clip opens a group that stays open until the state is restored. Groups within groups leave
   * only what all of their clips share. An empty path leaves no area at all, so what follows is
   * put in a group that can't be seen.
   */
  #clipTo(path: string, rule: FillRule): void {
    const id = `pc${++this.#ids}`;
    const even = rule === 'evenodd' ? ' clip-rule="evenodd"' : '';
    this.#emit(
      path
        ? `<defs><clipPath id="${id}"><path d="${path}"${even}/></clipPath></defs><g clip-path="url(#${id})">`
        : '<g opacity="0">',
    );
    // #restore and finished() write as many ends as are counted here.
    this.#set({ clips: this.#state.clips + 1 });
  }

  #strokeLook(): string {
    const { stroke, ctm, lineWidth, lineCap, lineJoin, miterLimit, dash, dashPhase } = this.#state;
    // Path points are mapped already, so widths and dashes must be enlarged to match. A map that
    // stretches unevenly gets one mean value: 4 across and 1 down give 2. A width of 0 means the
    // thinnest line, drawn here as 0.5.
    const scale = scaleOf(ctm);
    // An empty list, or one of zeros alone, gives a solid line.
    const isDashed = dash.some(each => each > 0);
    return [
      ` stroke="${rgbText(stroke.rgb)}" stroke-width="${short(lineWidth ? lineWidth * scale : 0.5)}"`,
      stroke.alpha < 1 ? ` stroke-opacity="${short(stroke.alpha)}"` : '',
      lineCap ? ` stroke-linecap="${lineCap === 1 ? 'round' : 'square'}"` : '',
      lineJoin
        ? ` stroke-linejoin="${lineJoin === 1 ? 'round' : 'bevel'}"`
        : ` stroke-miterlimit="${short(miterLimit)}"`,
      isDashed ? ` stroke-dasharray="${dash.map(each => short(each * scale)).join(' ')}"` : '',
      isDashed && dashPhase ? ` stroke-dashoffset="${short(dashPhase * scale)}"` : '',
    ].join('');
  }

  #font(name: PdfValue | undefined): PageFont {
    const stated = this.#named('Font', name);
    // An indirect font goes by its object number, so that several names for it load it once; a
    // direct one goes by its name.
    const key = stated instanceof PdfRef ? `r${stated.number}` : `n${this.#objects.name(name)}`;
    let font = this.#fonts.get(key);
    if (!font) {
      const dict = this.#objects.dict(stated);
      if (!dict) throw new Unsupported('no font');
      this.#fonts.set(key, (font = loadFont(this.#objects, dict)));
    }
    return font;
  }

  #nextLine(x: number, y: number): void {
    // Measured from the start of the line and not from the last glyph, so the width of the text
    // shown doesn't count.
    this.#text = this.#line = multiply(this.#line, [1, 0, 0, 1, x, y]);
  }

  #advance(by: number): void {
    this.#text = multiply(this.#text, [1, 0, 0, 1, by, 0]);
  }

  #show(value: PdfValue | undefined): void {
    const {
      font,
      fontSize,
      hScale,
      rise,
      charSpacing,
      wordSpacing,
      renderMode,
      ctm,
      fill,
      stroke,
      lineWidth,
    } = this.#state;
    if (!font) throw new Unsupported('no font');
    if (renderMode >= 4) throw new Unsupported('text clip');
    if (!(value instanceof PdfString)) return;
    const { bytes } = value;
    const step = font.isTwoByte ? 2 : 1;
    // Two-byte codes have their high byte first: 1 and 65 make 321. A single byte left at the end
    // is passed over.
    for (let at = 0; at + step <= bytes.length; at += step) {
      const code = font.isTwoByte
        ? (bytes.charCodeAt(at) << 8) | bytes.charCodeAt(at + 1)
        : bytes.charCodeAt(at);
      // Mode 3 is text that isn't seen. It still moves the position below, so that later text
      // stays in place.
      const path = renderMode === 3 ? '' : font.outlines.path(font.glyph(code));
      if (path) {
        const unit = 1 / font.outlines.unitsPerEm;
        // From the inside out, a glyph is brought to size 1, enlarged to the font's size with
        // stretch and rise, placed by the text matrix, and mapped to the page.
        const placed = multiply(multiply(ctm, this.#text), [fontSize * hScale, 0, 0, fontSize, 0, rise]);
        const matrix = multiply(placed, [unit, 0, 0, unit, 0, 0]);
        // The path's own transform enlarges its stroke as well, so the width is divided by it. A
        // line of 1 at size 12 with 2000 units per em has a scale of 0.006 and gets 166.667.
        const width = (lineWidth * scaleOf(ctm)) / (scaleOf(matrix) || 1);
        const line =
          renderMode === 0 ? '' : ` stroke="${rgbText(stroke.rgb)}" stroke-width="${short(width)}"`;
        const filled = renderMode === 1 ? ' fill="none"' : fillLook(fill);
        this.#emit(`<path transform="${matrixText(matrix)}" d="${path}"${filled}${line}/>`);
      }
      // Word spacing is added only for the one-byte code 32, not for a two-byte code of that
      // value.
      const blanks = !font.isTwoByte && code === 32 ? wordSpacing : 0;
      // A width of 500 at size 10 with a character spacing of 0.2 moves by 5.2. The stretch
      // applies to the spacing, too.
      this.#advance(((font.width(code) / 1000) * fontSize + charSpacing + blanks) * hScale);
    }
  }

  #object(name: PdfValue | undefined): void {
    const objects = this.#objects;
    const found = objects.stream(this.#named('XObject', name));
    if (!found) return;
    const { dict } = found;
    if (objects.name(dict.get('Subtype')) === 'Image') {
      const { fill, ctm } = this.#state;
      const { width, height, uri } = pageImage(objects, this.#resources, found, fill.rgb);
      // PDF pictures fill a unit square with y upwards. This takes the pixel corner (0, 0) to (0,
      // 1), and (width, height) to (1, 0), before the map in force.
      const matrix = multiply(ctm, [1 / width, 0, 0, -1 / height, 0, 1]);
      const alpha = fill.alpha < 1 ? ` opacity="${short(fill.alpha)}"` : '';
      this.#emit(
        `<image width="${width}" height="${height}" preserveAspectRatio="none" transform="${matrixText(matrix)}"${alpha} xlink:href="${uri}"/>`,
      );
      return;
    }
    this.#do('q', []);
    // Taken after the save, so that the loop at the end also undoes this save. With a level of 3
    // and one state left open by the form, two are restored and 2 remain.
    const level = this.#saved.length;
    const matrix = objects.numbers(dict.get('Matrix'));
    if (matrix.length === 6) this.#do('cm', matrix);
    const [x0, y0, x1, y1] = objects.numbers(dict.get('BBox'));
    // The box is in the form's own coordinates, so it's mapped after the form's matrix is set.
    // Without four numbers there is no clip.
    if (y1 !== undefined) this.#clipTo(this.#box(x0!, y0!, x1! - x0!, y1 - y0!), 'nonzero');
    this.run(latin1(objects.decode(found)), objects.dict(dict.get('Resources')));
    while (this.#saved.length >= level) this.#restore();
  }
}

/**
 * Components from 0 to 1 give two digits each: [1, 0.5, 0] becomes #ff8000.
 */
const rgbText = (rgb: Rgb): string =>
  `#${rgb
    .map(each =>
      Math.round(255 * each)
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`;

const fillLook = ({ rgb, alpha }: Paint): string =>
  ` fill="${rgbText(rgb)}"${alpha < 1 ? ` fill-opacity="${short(alpha)}"` : ''}`;
