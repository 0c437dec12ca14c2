// Writes figures, texts and pictures as an enhanced metafile, which all programs of today draw.

export type Point = readonly [x: number, y: number];
export type Corners = readonly [leftTop: Point, rightBottom: Point];
/** Red, green and blue up to 255. */
export type Rgb = readonly [number, number, number];

export interface Pen {
  readonly color: Rgb;
  /**
   * In the units of the drawing, as are the points; the window and view set in the constructor
   * scale both.
   */
  readonly width: number;
}

export interface Letters {
  readonly family: string;
  readonly size: number;
  readonly isBold: boolean;
  readonly isItalic: boolean;
  readonly isUnderlined: boolean;
  readonly color: Rgb;
}

/** Pixels from above, three bytes each. */
export interface Pixels {
  readonly width: number;
  readonly height: number;
  readonly rgb: Uint8Array;
}

const type = {
  header: 1,
  polygon: 3,
  polyline: 4,
  windowExtent: 9,
  windowOrigin: 10,
  viewExtent: 11,
  viewOrigin: 12,
  end: 14,
  mapMode: 17,
  backgroundMode: 18,
  textAlign: 22,
  textColor: 24,
  clipTo: 30,
  save: 33,
  restore: 34,
  select: 37,
  pen: 38,
  brush: 39,
  ellipse: 42,
  rectangle: 43,
  roundRectangle: 44,
  chord: 46,
  pie: 47,
  arc: 45,
  picture: 81,
  font: 82,
  text: 84,
} as const;

/**
 * Stock objects of Windows: they can be chosen without a record that creates them, and have no
 * place among the handles.
 */
const [noPen, noBrush] = [0x8000_0008, 0x8000_0005];
/**
 * The first replaces what lies below, the second combines both bit by bit, so that white changes
 * nothing.
 */
const [copies, darkens] = [0x00cc_0020, 0x0088_00c6];
/**
 * Hundredths of a millimeter to a point: 72 points are 2540.
 */
const hundredths = 2540 / 72;
/**
 * The 22 numbers of four bytes that `bytes` writes at the start.
 */
const headBytes = 88;
const colorOf = ([red, green, blue]: Rgb) => red | (green << 8) | (blue << 16);
/**
 * Bounds whose right and bottom lie before left and top, which means empty; records that ask for
 * bounds get these.
 */
const none = [0, 0, -1, -1];

export class EmfWriter {
  readonly #records: Uint8Array[] = [];
  readonly #origin: Point;
  readonly #extent: Point;
  /** In points. */
  readonly #size: Point;
  /**
   * From a description of a pen, brush or font to its handle, so that each is created once.
   */
  readonly #objects = new Map<string, number>();
  /** The objects that are chosen, by their kinds. */
  #chosen = new Map<string, number>();

  /** `space` are the corners of the picture in the units of what is drawn; `size` is in points. */
  constructor([[left, top], [right, bottom]]: Corners, size: Point) {
    this.#origin = [left, top];
    // At least 1, because the extent is what the drawing is divided by when it is scaled.
    this.#extent = [Math.max(1, right - left), Math.max(1, bottom - top)];
    this.#size = size;
    const view = size.map(length => Math.max(1, Math.round(length)));
    // Mode 8 lets width and height scale apart from each other. It has to come first: the extents
    // have no effect in the fixed modes.
    this.#add(type.mapMode, 8);
    this.#add(type.windowOrigin, ...this.#origin);
    this.#add(type.windowExtent, ...this.#extent);
    this.#add(type.viewOrigin, 0, 0);
    this.#add(type.viewExtent, ...view);
    // Leaves the ground behind letters unpainted; the 24 of the next record puts text on its
    // baseline.
    this.#add(type.backgroundMode, 1);
    this.#add(type.textAlign, 24);
    // Keeps the state with its scale but without a clip, for `clip` to return to.
    this.#add(type.save);
  }

  /** Whole numbers of four bytes, and what follows them. */
  #add(kind: number, ...numbers: readonly number[]): DataView {
    return this.#addWith(kind, numbers, 0);
  }

  #addWith(kind: number, numbers: readonly number[], more: number): DataView {
    // Records fill whole groups of four bytes: three letters take 6 bytes and get 8.
    const length = 8 + numbers.length * 4 + Math.ceil(more / 4) * 4;
    const view = new DataView(new ArrayBuffer(length));
    // `| 0` keeps the bits of numbers above 0x7fff_ffff, such as the stock objects, when they are
    // written as signed.
    for (const [index, value] of [kind, length, ...numbers].entries())
      view.setInt32(index * 4, Math.round(value) | 0, true);
    // The array shares its buffer with the view that is returned, so what callers write afterwards
    // still lands in this record.
    this.#records.push(new Uint8Array(view.buffer));
    return view;
  }

  #choose(kind: string, object: number): void {
    // Saves a record when the object is already chosen.
    if (this.#chosen.get(kind) === object) return;
    this.#chosen.set(kind, object);
    this.#add(type.select, object);
  }

  #objectOf(key: string, make: (handle: number) => void): number {
    const known = this.#objects.get(key);
    if (known !== undefined) return known;
    // Handles count from 1, since 0 belongs to the metafile itself. They aren't given back, so the
    // size of the map is the highest one.
    const handle = this.#objects.size + 1;
    this.#objects.set(key, handle);
    make(handle);
    return handle;
  }

  #pen(pen: Pen | undefined): void {
    // Runs only when `#pen` got a pen, hence the `!`; the record that creates it thus stands
    // before the one that chooses it.
    const make = (handle: number) => this.#add(type.pen, handle, 0, pen!.width, 0, colorOf(pen!.color));
    this.#choose('pen', pen ? this.#objectOf(`pen ${pen.width} ${pen.color}`, make) : noPen);
  }

  #brush(color: Rgb | undefined): void {
    const make = (handle: number) => this.#add(type.brush, handle, 0, colorOf(color!), 0);
    this.#choose('brush', color ? this.#objectOf(`brush ${color}`, make) : noBrush);
  }

  /** What is drawn from now on shows only within the box. */
  clip([from, to]: Corners): void {
    // Clips in a metafile narrow each other, so the old one is removed by going back to the saved
    // state, which is saved again at once for the next call.
    this.#add(type.restore, -1);
    this.#add(type.save);
    // Going back also undoes the choice of pen, brush and font. With the old map, `#choose` would
    // leave out records that are needed again. The handles stay valid.
    this.#chosen = new Map();
    this.#add(type.clipTo, ...from, ...to);
  }

  line(points: readonly Point[], pen: Pen): void {
    this.#pen(pen);
    this.#add(type.polyline, ...none, points.length, ...points.flat());
  }

  polygon(points: readonly Point[], pen: Pen | undefined, fill: Rgb | undefined): void {
    this.#pen(pen);
    this.#brush(fill);
    this.#add(type.polygon, ...none, points.length, ...points.flat());
  }

  rectangle([from, to]: Corners, pen: Pen | undefined, fill: Rgb | undefined, rounding?: Point): void {
    if (!pen && !rounding) {
      // Without a pen, programs leave out the last pixels of rectangles.
      this.polygon([from, [to[0], from[1]], to, [from[0], to[1]]], pen, fill);
      return;
    }
    this.#pen(pen);
    this.#brush(fill);
    if (rounding) this.#add(type.roundRectangle, ...from, ...to, ...rounding);
    else this.#add(type.rectangle, ...from, ...to);
  }

  ellipse([from, to]: Corners, pen: Pen | undefined, fill: Rgb | undefined): void {
    this.#pen(pen);
    this.#brush(fill);
    this.#add(type.ellipse, ...from, ...to);
  }

  /** Counterclockwise from the first ray to the second; filled as a piece of a pie. */
  arc([from, to]: Corners, rays: Corners, pen: Pen | undefined, fill: Rgb | undefined): void {
    this.#pen(pen);
    this.#brush(fill);
    // The rays are given by a point on each, seen from the center of the box.
    this.#add(fill ? type.pie : type.arc, ...from, ...to, ...rays.flat());
  }

  /** `at` is where its first letter stands on the line. */
  text(text: string, at: Point, letters: Letters): void {
    // The color is left out of the key because it isn't part of a font: the same letters in red
    // and in blue share one handle.
    this.#choose(
      'font',
      this.#objectOf(`font ${JSON.stringify({ ...letters, color: 0 })}`, handle =>
        this.#font(handle, letters),
      ),
    );
    this.#add(type.textColor, colorOf(letters.color));
    // The 76 is where the letters start: 8 bytes of kind and length, and 17 numbers of four bytes.
    const head = [...none, 1, 0, 0, ...at, text.length, 76, 0, ...none, 0];
    const view = this.#addWith(type.text, head, text.length * 2);
    // Both scales are fractions, so they are written over the two zeros that `head` left in their
    // places.
    view.setFloat32(28, 1, true);
    view.setFloat32(32, 1, true);
    for (let index = 0; index < text.length; index++)
      view.setUint16(76 + index * 2, text.charCodeAt(index), true);
  }

  #font(handle: number, { family, size, isBold, isItalic, isUnderlined }: Letters): void {
    // The negative size asks for the height of the letters themselves and not of their line. The
    // six numbers end at byte 32, where the single bytes of the style start.
    const view = this.#addWith(type.font, [handle, -size, 0, 0, 0, isBold ? 700 : 400], 320 - 20);
    view.setUint8(32, isItalic ? 1 : 0);
    view.setUint8(33, isUnderlined ? 1 : 0);
    view.setUint8(35, 1);
    // The name has room for 32 units; stopping at 31 leaves the zero that ends it.
    for (const [index, letter] of [...family.slice(0, 31)].entries())
      view.setUint16(40 + index * 2, letter.charCodeAt(0), true);
  }

  /** White pixels of a picture that `darkens` let what lies below show. */
  picture({ width, height, rgb }: Pixels, [from, to]: Corners, isClear: boolean): void {
    // Rows fill whole groups of four bytes: 3 pixels are 9 bytes and take 12.
    const row = Math.ceil((width * 3) / 4) * 4;
    // 80 bytes of record and 40 of bitmap head stand before the pixels.
    const [bits, size] = [80 + 40, [to[0] - from[0], to[1] - from[1]]];
    const head = [...none, ...from, 0, 0, width, height, 80, 40, bits, row * height, 0];
    const view = this.#addWith(
      type.picture,
      [...head, isClear ? darkens : copies, ...size],
      40 + row * height,
    );
    // One plane with 24 bits to the pixel. A positive height means that the lowest row comes
    // first.
    for (const [index, value] of [40, width, height, 1 | (24 << 16), 0, row * height].entries())
      view.setInt32(80 + index * 4, value, true);
    const bytes = new Uint8Array(view.buffer);
    for (let y = 0; y < height; y++) {
      // The first row from above goes to the end. Within a pixel, `2 - part` turns red, green,
      // blue into blue, green, red.
      const to = bits + (height - 1 - y) * row;
      for (let x = 0; x < width; x++)
        for (let part = 0; part < 3; part++) bytes[to + x * 3 + part] = rgb[(y * width + x) * 3 + 2 - part]!;
    }
  }

  /** The finished file. */
  bytes(): Uint8Array {
    // Closes the state that the constructor or the last `clip` saved. These records join the
    // others, so this is to be called once, after everything is drawn.
    this.#add(type.restore, -1);
    this.#add(type.end, 0, 16, 20);
    const length = this.#records.reduce((sum, each) => sum + each.length, headBytes);
    const [width, height] = this.#size.map(side => Math.max(1, Math.round(side))) as [number, number];
    const frame = this.#size.map(side => Math.round(side * hundredths));
    // One more than were created, for the handle 0.
    const handles = this.#objects.size + 1;
    const head = new DataView(new ArrayBuffer(headBytes));
    // The bounds include their last pixel, hence the − 1; the frame is the same size in hundredths
    // of a millimeter.
    const box = [0, 0, width - 1, height - 1, 0, 0, ...frame];
    // The head counts as a record, too.
    const numbers = [type.header, headBytes, ...box, 0x464d_4520, 0x1_0000, length, this.#records.length + 1];
    // A screen with 72 pixels to the inch.
    const screen = [handles, 0, 0, 0, 720, 720, 254, 254];
    for (const [index, value] of [...numbers, ...screen].entries()) head.setInt32(index * 4, value, true);
    const file = new Uint8Array(length);
    file.set(new Uint8Array(head.buffer));
    let at = headBytes;
    for (const each of this.#records) {
      file.set(each, at);
      at += each.length;
    }
    return file;
  }
}
