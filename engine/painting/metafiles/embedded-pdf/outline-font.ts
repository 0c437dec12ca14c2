// The letters of a TrueType font that lies in a PDF file, as outlines.
import { Unsupported } from './pdf-objects.ts';

/**
 * A point that isn't on the line pulls the curve towards itself, as the control point of a
 * quadratic curve.
 */
interface OutlinePoint {
  readonly x: number;
  readonly y: number;
  readonly isOn: boolean;
}

const number = (value: number): string => String(Math.round(value * 100) / 100);

/** Letters are put together from others, but never endlessly. */
const deepest = 6;
/** No letter has as many; damaged fonts claim any number. */
const mostPoints = 4000;
const mostParts = 32;

/**
 * The constructor finds the tables; callers then turn codes into glyph numbers with `glyphsByCode`
 * and pass those to `path`. What the class can't read raises `Unsupported`, while a read past the
 * end of the bytes raises the `RangeError` of `DataView`.
 */
export class OutlineFont {
  readonly unitsPerEm: number;
  readonly #view: DataView;
  /**
   * Where each table starts, by its name of four letters; lengths aren't kept.
   */
  readonly #tables = new Map<string, number>();
  readonly #hasLongPlaces: boolean;
  readonly #count: number;
  readonly #paths = new Map<number, string>();

  constructor(bytes: Uint8Array) {
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    this.#view = view;
    // The directory follows a header of 12 bytes, with 16 for each table: the name first, the
    // start at byte 8.
    for (let index = 0; index < view.getUint16(4); index++) {
      const entry = 12 + 16 * index;
      const name = String.fromCharCode(...bytes.subarray(entry, entry + 4));
      this.#tables.set(name, view.getUint32(entry + 8));
    }
    if (!this.#tables.has('glyf') || !this.#tables.has('loca'))
      throw new Unsupported('font without outlines');
    const head = this.#table('head');
    // A size of zero would be useless for scaling, so 1000 takes its place.
    this.unitsPerEm = view.getUint16(head + 18) || 1000;
    this.#hasLongPlaces = view.getInt16(head + 50) === 1;
    this.#count = view.getUint16(this.#table('maxp') + 4);
  }

  #table(name: string): number {
    const at = this.#tables.get(name);
    if (at === undefined) throw new Unsupported(`font without ${name}`);
    return at;
  }

  /** From the codes of a text to letters, as the font's own table has it. */
  glyphsByCode(): (code: number) => number {
    const at = this.#tables.get('cmap');
    // Without a table, codes count as glyph numbers themselves.
    if (at === undefined) return code => code;
    const view = this.#view;
    const tables = Array.from({ length: view.getUint16(at + 2) }, (_, index) => {
      const entry = at + 4 + 8 * index;
      return {
        kind: `${view.getUint16(entry)},${view.getUint16(entry + 2)}`,
        start: at + view.getUint32(entry + 4),
      };
    });
    // The order of this list decides, not that of the file: a `1,0` table wins over a `3,1` that
    // is stored before it.
    const own = (['1,0', '3,0', '3,1'] as const).flatMap(
      kind => tables.find(each => each.kind === kind) ?? [],
    )[0];
    if (!own) return code => code;
    const format = view.getUint16(own.start);
    if (format === 0) return code => (code < 256 ? view.getUint8(own.start + 6 + code) : 0);
    if (format === 6) {
      // One unbroken range of codes, with a glyph number for each; codes outside it give 0, the
      // missing letter.
      const [first, count] = [view.getUint16(own.start + 6), view.getUint16(own.start + 8)];
      return code =>
        code >= first && code < first + count ? view.getUint16(own.start + 10 + 2 * (code - first)) : 0;
    }
    if (format !== 4) throw new Unsupported('letters of the font');
    const find = (code: number) => this.#inSegments(own.start, code);
    // Fonts of signs have them in a range of their own.
    return code => find(code) || find(0xf000 + code);
  }

  #inSegments(start: number, code: number): number {
    const view = this.#view;
    // The file stores twice the number of segments, which is the length in bytes of each of the
    // four lists that follow: ends, firsts, shifts and offsets. Two spare bytes lie after the
    // ends, hence 16 rather than 14 from there on.
    const twice = view.getUint16(start + 6);
    for (let at = 0; at < twice; at += 2) {
      // Segments are sorted by their ends, so the first that doesn't end before the code is the
      // one that could hold it. If it begins later, the code lies in a gap.
      if (view.getUint16(start + 14 + at) < code) continue;
      const first = view.getUint16(start + 16 + twice + at);
      if (first > code) return 0;
      const shift = view.getUint16(start + 16 + 2 * twice + at);
      const place = start + 16 + 3 * twice + at;
      const offset = view.getUint16(place);
      // Sums wrap at 16 bits, which lets shifts be negative: code 0x41 with shift 0xffe3 gives
      // glyph 36.
      if (offset === 0) return (code + shift) & 0xffff;
      // The offset counts from the place where it is stored itself, not from the start of the
      // table.
      const glyph = view.getUint16(place + offset + 2 * (code - first));
      // Zero stays the missing letter and isn't shifted.
      return glyph && (glyph + shift) & 0xffff;
    }
    return 0;
  }

  /** Path data in the font's units, y growing upwards. */
  path(glyph: number): string {
    let path = this.#paths.get(glyph);
    // Compared with `undefined`, as the empty path of a space is worth remembering too.
    if (path === undefined) this.#paths.set(glyph, (path = this.#contours(glyph).map(contourPath).join('')));
    return path;
  }

  #contours(glyph: number, depth = 0): readonly (readonly OutlinePoint[])[] {
    // The depth also ends letters that contain themselves.
    if (glyph < 0 || glyph >= this.#count || depth > deepest) return [];
    const view = this.#view;
    const places = this.#table('loca');
    // Short places are stored halved. The list has one entry more than there are glyphs, so the
    // last glyph has an end as well.
    const placeOf = (index: number) =>
      this.#hasLongPlaces ? view.getUint32(places + 4 * index) : 2 * view.getUint16(places + 2 * index);
    const [from, to] = [placeOf(glyph), placeOf(glyph + 1)];
    // Letters without outlines, such as spaces, take no bytes.
    if (to <= from) return [];
    const at = this.#table('glyf') + from;
    const count = view.getInt16(at);
    // A negative count marks a letter made of parts. The ten bytes skipped are the count and the
    // four edges of its box.
    return count < 0 ? this.#parts(at + 10, depth) : this.#points(at + 10, count);
  }

  #points(start: number, count: number): readonly (readonly OutlinePoint[])[] {
    const view = this.#view;
    // Each contour stores the number of its last point, so the last of them tells how many points
    // there are. Falling numbers are refused, since contours would then reach beyond the points
    // read.
    const ends = Array.from({ length: count }, (_, index) => view.getUint16(start + 2 * index));
    const total = (ends.at(-1) ?? -1) + 1;
    if (total > mostPoints || ends.some((end, index) => end < (ends[index - 1] ?? 0)))
      throw new Unsupported('letters of the font');
    let at = start + 2 * count;
    // Skips the hinting instructions, whose length comes first.
    at += 2 + view.getUint16(at);
    const flags: number[] = [];
    while (flags.length < total) {
      const flag = view.getUint8(at++);
      // With bit 8 set, the next byte says how often the flag repeats. A damaged repeat can run
      // past `total`, so the flags are cut to it below.
      const repeated = flag & 8 ? view.getUint8(at++) : 0;
      for (let index = 0; index <= repeated; index++) flags.push(flag);
    }
    const side = (short: number, same: number): readonly number[] => {
      let value = 0;
      return flags.slice(0, total).map(flag => {
        // Points are stored as distances from the one before. A short one is a single byte whose
        // sign is in the `same` bit; without `short`, that bit means no change and no bytes.
        if (flag & short) value += (flag & same ? 1 : -1) * view.getUint8(at++);
        else if (!(flag & same)) {
          value += view.getInt16(at);
          at += 2;
        }
        return value;
      });
    };
    // All x come before all y and both calls move `at` on, so their order can't change.
    const [xs, ys] = [side(2, 16), side(4, 32)];
    return ends.map((end, index) => {
      const first = index === 0 ? 0 : ends[index - 1]! + 1;
      return Array.from({ length: Math.max(0, end + 1 - first) }, (_, point) => ({
        x: xs[first + point]!,
        y: ys[first + point]!,
        isOn: (flags[first + point]! & 1) === 1,
      }));
    });
  }

  /** A letter that is put together, such as one with an accent. */
  #parts(start: number, depth: number): readonly (readonly OutlinePoint[])[] {
    const view = this.#view;
    const contours: (readonly OutlinePoint[])[] = [];
    for (let at = start, count = 0; ; count++) {
      // Damaged data may keep announcing further parts.
      if (count > mostParts) throw new Unsupported('letters of the font');
      const [flags, glyph] = [view.getUint16(at), view.getUint16(at + 2)];
      at += 4;
      const isWide = (flags & 1) !== 0;
      const [dx, dy] = isWide
        ? [view.getInt16(at), view.getInt16(at + 2)]
        : [view.getInt8(at), view.getInt8(at + 1)];
      at += isWide ? 4 : 2;
      // Moves `at` on with each call, so the calls below must stay in the order of the file. 8192
      // stands for 0.5.
      const scale = () => {
        at += 2;
        return view.getInt16(at - 2) / 16384;
      };
      let [a, b, c, d] = [1, 0, 0, 1];
      if (flags & 8) a = d = scale();
      else if (flags & 0x40) [a, d] = [scale(), scale()];
      else if (flags & 0x80) [a, b, c, d] = [scale(), scale(), scale(), scale()];
      // Only with bit 2 are the two numbers distances; otherwise the part isn't moved.
      const placed = flags & 2 ? { dx, dy } : { dx: 0, dy: 0 };
      for (const contour of this.#contours(glyph, depth + 1))
        contours.push(
          contour.map(({ x, y, isOn }) => ({
            x: a * x + c * y + placed.dx,
            y: b * x + d * y + placed.dy,
            isOn,
          })),
        );
      // Bit 0x20 says that another part follows.
      if (!(flags & 0x20)) return contours;
    }
  }
}

const middle = (one: OutlinePoint, other: OutlinePoint): OutlinePoint => ({
  x: (one.x + other.x) / 2,
  y: (one.y + other.y) / 2,
  isOn: true,
});

/** Between two points beside the line lies one on it, which isn't stored. */
function contourPath(points: readonly OutlinePoint[]): string {
  if (points.length === 0) return '';
  const first = points.findIndex(({ isOn }) => isOn);
  // A contour may have no point on the line at all. It then starts halfway between its first two,
  // and the walk goes from the second around to the first.
  const start = first >= 0 ? points[first]! : middle(points[0]!, points[1] ?? points[0]!);
  const from = first >= 0 ? first + 1 : 1;
  const text = ({ x, y }: OutlinePoint) => `${number(x)} ${number(y)}`;
  let path = `M${text(start)}`;
  let control: OutlinePoint | undefined;
  for (let index = 0; index < points.length; index++) {
    const point = points[(from + index) % points.length]!;
    // After a control point the line curves to this one, otherwise it runs straight. Two control
    // points in a row end a curve halfway: 0 10 and 10 10 give `Q0 10 5 10`.
    if (point.isOn) path += control ? `Q${text(control)} ${text(point)}` : `L${text(point)}`;
    else if (control) path += `Q${text(control)} ${text(middle(control, point))}`;
    control = point.isOn ? undefined : point;
  }
  // A control point left over belongs to the curve that leads back to the start.
  return `${path}${control ? `Q${text(control)} ${text(start)}` : ''}Z`;
}
