// Pictures that Macintosh programs recorded as steps of drawing. Hardly any program of today reads them, so the steps
// become those of an enhanced metafile.
import type { ArtPicture } from '#legacy/art/pictures.ts';
import { type Corners, EmfWriter, type Letters, type Pen, type Point, type Rgb } from './emf-writer.ts';
import { readPixels } from './pixels.ts';
import { Reader } from './reader.ts';

const [black, white]: readonly [Rgb, Rgb] = [
  [0, 0, 0],
  [255, 255, 255],
];
/**
 * When this many steps are done, reading stops without an error and the picture ends there.
 */
const mostSteps = 1_000_000;

/** Families by the numbers that they always had; the others are named in the file. */
const usualFamilies: Readonly<Record<number, string>> = {
  3: 'Geneva',
  4: 'Monaco',
  20: 'Times New Roman',
  21: 'Arial',
  22: 'Courier New',
  23: 'Symbol',
};
/**
 * Applied to names from the file and from the table above; a name that is not listed is kept.
 */
const familiesOfToday: Readonly<Record<string, string>> = {
  Times: 'Times New Roman',
  Helvetica: 'Arial',
  Courier: 'Courier New',
};

/** Nothing for a picture that draws nothing. Fails on a damaged one before anything is drawn. */
export function macPicture(data: Uint8Array): ArtPicture | undefined {
  return new Steps(data).read();
}

/** What a step does with a figure. */
const verbs = ['frame', 'paint', 'erase', 'invert', 'fill'] as const;
type Verb = (typeof verbs)[number];
type Kind = 'rectangle' | 'roundRectangle' | 'ellipse' | 'arc' | 'polygon' | 'region';
/**
 * The order counts here, too: steps from 0x30 are rectangles, from 0x40 round ones, and so on up
 * to regions from 0x80.
 */
const kinds: readonly Kind[] = ['rectangle', 'roundRectangle', 'ellipse', 'arc', 'polygon', 'region'];

/** Steps with this many bytes that change nothing to be seen. */
const passedOver: Readonly<Record<number, number>> = {
  5: 2,
  6: 4,
  8: 2,
  12: 4,
  16: 8,
  21: 2,
  22: 2,
  29: 6,
  31: 6,
  160: 2,
};

/**
 * Keeps the state of drawing while the steps run by: most steps just change colors, pen or places,
 * and later ones draw with what is set at that moment. Each step has to take exactly its own bytes
 * from the shared reader, or the next number is read from the wrong place.
 */
class Steps {
  readonly #reader: Reader;
  /**
   * Short pictures have step numbers of one byte, the others of two.
   */
  readonly #isShort: boolean;
  readonly #size: Point;
  /**
   * `#head` may replace it, which counts only until the writer is made from it.
   */
  #space: Corners;
  #writer: EmfWriter | undefined;
  /**
   * Set after a figure went to the writer. It decides whether damage is forgiven and whether there
   * is a drawing to return; clipping alone does not count.
   */
  #hasDrawn = false;
  /** Programs hide so what only printers should draw. */
  #isHidden = false;
  #photo: Uint8Array | undefined;

  #ink = black;
  #ground = white;
  /** How much of a pattern is ink. */
  readonly #share = { pen: 1, fill: 1, ground: 0 };
  #pen: Point = [1, 1];
  #place: Point = [0, 0];
  #rounding: Point = [0, 0];
  /**
   * Shared by the figures of all kinds: a step without a box of its own takes the last one,
   * whichever kind that belonged to.
   */
  #box: Corners = [
    [0, 0],
    [0, 0],
  ];
  #angles: Point = [0, 0];
  #points: readonly Point[] = [];
  #textPlace: Point = [0, 0];
  #family = 0;
  #face = 0;
  #letterSize = 12;
  readonly #families = new Map<number, string>();

  constructor(data: Uint8Array) {
    const reader = new Reader(data);
    this.#reader = reader;
    reader.skip(2);
    this.#space = reader.box();
    const [[left, top], [right, bottom]] = this.#space;
    // Taken from the first box and kept, even when `#head` later brings finer units for the same
    // picture.
    this.#size = [right - left, bottom - top];
    this.#isShort = reader.word() === 0x1101;
    if (!this.#isShort) reader.skip(2);
  }

  read(): ArtPicture | undefined {
    const reader = this.#reader;
    try {
      for (let count = 0; count < mostSteps && !reader.isAtEnd; count++) {
        // Steps with numbers of two bytes begin at even places, so one byte is passed over after a
        // step of odd length.
        if (!this.#isShort && reader.at % 2 !== 0) reader.skip(1);
        const step = this.#isShort ? reader.byte() : reader.word();
        if (step === 0xff) break;
        this.#step(step);
      }
    } catch (error) {
      // What was drawn before the damage still shows.
      if (!(error instanceof RangeError) || !this.#hasDrawn) throw error;
    }
    // A drawing goes before a photo. With neither, the result is undefined.
    if (this.#hasDrawn) return { ext: 'emf', bytes: this.#drawing.bytes() };
    return this.#photo && { ext: 'jpeg', bytes: this.#photo };
  }

  get #drawing(): EmfWriter {
    // Made at the first clipping or drawing, with the space known by then.
    this.#writer ??= new EmfWriter(this.#space, this.#size);
    return this.#writer;
  }

  #step(step: number): void {
    // Each of the three answers whether the step was its own, and reads nothing when it was not,
    // so the next can try.
    if (this.#set(step) || this.#line(step) || this.#text(step)) return;
    if (step >= 0x30 && step < 0x90) this.#figure(step);
    else if (step >= 0x90 && step <= 0x9b) this.#pixels(step);
    else this.#passOver(step);
  }

  #set(step: number): boolean {
    const reader = this.#reader;
    switch (step) {
      case 0x01:
        this.#clip();
        return true;
      case 0x02:
        this.#share.ground = this.#pattern();
        return true;
      case 0x07: {
        const [width, height] = reader.point();
        this.#pen = [width, height];
        return true;
      }
      case 0x09:
        this.#share.pen = this.#pattern();
        return true;
      case 0x0a:
        this.#share.fill = this.#pattern();
        return true;
      case 0x0b:
        this.#rounding = reader.point();
        return true;
      case 0x0e:
        this.#ink = oldColor(reader.long());
        return true;
      case 0x0f:
        this.#ground = oldColor(reader.long());
        return true;
      case 0x1a:
        this.#ink = reader.color();
        return true;
      case 0x1b:
        this.#ground = reader.color();
        return true;
      default:
        return false;
    }
  }

  #pattern(): number {
    // Counts the ones of eight rows with eight bits: a checkered pattern has 32 of 64, a share of
    // 0.5.
    const bits = [...this.#reader.bytes(8)].map(row => row.toString(2).replaceAll('0', '').length);
    return bits.reduce((sum, count) => sum + count, 0) / 64;
  }

  #mixed(share: number): Rgb {
    const part = (index: 0 | 1 | 2) =>
      Math.round(this.#ink[index] * share + this.#ground[index] * (1 - share));
    return [part(0), part(1), part(2)];
  }

  /** Only boxes: what a form cuts off is left in its box. */
  #clip(): void {
    const start = this.#reader.at;
    const length = this.#reader.word();
    const [from, to] = this.#reader.box();
    // The length counts from its own first byte. Jumping there passes over the finer form behind
    // the box.
    this.#reader.at = start + length;
    // Stays in force until the next clipping, which may show things again.
    this.#isHidden = to[0] <= from[0] || to[1] <= from[1];
    if (!this.#isHidden) this.#drawing.clip([from, to]);
  }

  #line(step: number): boolean {
    const reader = this.#reader;
    if (step < 0x20 || step > 0x23) return false;
    // Even steps bring their own start; odd ones go on from where the last line ended.
    if (step === 0x20 || step === 0x22) this.#place = reader.point();
    const from = this.#place;
    // From 0x22 on the end is told by two signed bytes, sideways first, unlike a point, which
    // stores the upright coordinate first.
    const to: Point = step < 0x22 ? reader.point() : [from[0] + reader.step(), from[1] + reader.step()];
    // Set even when nothing is shown, so that lines after a hidden one still start at the right
    // place.
    this.#place = to;
    this.#show(drawing => this.#drawLine(drawing, from, to));
    return true;
  }

  /** A pen leaves its whole form from the first point to the last: dots are lines, too. */
  #drawLine(drawing: EmfWriter, from: Point, to: Point): void {
    // Sloping lines become strokes. Upright and level ones become filled boxes: a dot at 6,5 with
    // a pen of 1 by 1 covers 6,5 to 7,6.
    if (from[0] !== to[0] && from[1] !== to[1]) {
      drawing.line([this.#below(from), this.#below(to)], this.#stroke());
      return;
    }
    const [wide, high] = this.#pen;
    const corners: Corners = [
      [Math.min(from[0], to[0]), Math.min(from[1], to[1])],
      [Math.max(from[0], to[0]) + wide, Math.max(from[1], to[1]) + high],
    ];
    drawing.rectangle(corners, undefined, this.#mixed(this.#share.pen));
  }

  #show(draw: (drawing: EmfWriter) => void): void {
    // Callers have read the bytes of their step before they come here, so a hidden step leaves the
    // reader where the next one begins.
    if (this.#isHidden) return;
    draw(this.#drawing);
    this.#hasDrawn = true;
  }

  #stroke(): Pen {
    // A stroke has one width, so a pen with unequal sides counts by its larger one.
    return { color: this.#mixed(this.#share.pen), width: Math.max(...this.#pen) };
  }

  /** The pen hangs below its place, and to the right of it. */
  #below([x, y]: Point): Point {
    return [x + Math.floor(this.#pen[0] / 2), y + Math.floor(this.#pen[1] / 2)];
  }

  #text(step: number): boolean {
    const reader = this.#reader;
    // The last place where text began; the short forms below count from it, not from the end of
    // that text.
    const [x, y] = this.#textPlace;
    switch (step) {
      case 0x03:
        this.#family = reader.word();
        return true;
      case 0x04:
        this.#face = reader.byte();
        return true;
      case 0x0d:
        // A size of 0 means the usual 12.
        this.#letterSize = reader.word() || 12;
        return true;
      case 0x28:
        // Steps that leave the switch by `break` have a text behind their place; those that return
        // have none.
        this.#textPlace = reader.point();
        break;
      case 0x29:
        this.#textPlace = [x + reader.byte(), y];
        break;
      case 0x2a:
        this.#textPlace = [x, y + reader.byte()];
        break;
      case 0x2b:
        this.#textPlace = [x + reader.byte(), y + reader.byte()];
        break;
      case 0x2c: {
        // The word is read first, so this length counts from behind itself, unlike the one in
        // `#clip`.
        const end = reader.word() + reader.at;
        const family = reader.word();
        this.#families.set(family, macText(reader.bytes(reader.byte())));
        reader.at = end;
        return true;
      }
      default:
        return false;
    }
    const text = macText(reader.bytes(reader.byte()));
    // Blank text draws nothing, but its place is kept for the next step.
    if (text.trim()) this.#show(drawing => drawing.text(text, this.#textPlace, this.#letters()));
    return true;
  }

  #letters(): Letters {
    // Names from the file win over the usual numbers, and Arial serves for unknown ones.
    const family = this.#families.get(this.#family) ?? usualFamilies[this.#family] ?? 'Arial';
    const has = (bit: number) => (this.#face & bit) !== 0;
    return {
      family: familiesOfToday[family] ?? family,
      size: this.#letterSize,
      isBold: has(1),
      isItalic: has(2),
      isUnderlined: has(4),
      color: this.#ink,
    };
  }

  /** Figures of one kind have numbers one after the other; from the ninth on, they are drawn where the last one was. */
  #figure(step: number): void {
    // 0x5a has 5 in front, an ellipse; its lower half is 8 + 2, so it is erased in the last box.
    const kind = kinds[(step >> 4) - 3]!;
    if ((step & 8) === 0) this.#newPlace(kind);
    else if (kind === 'arc') this.#angles = [this.#reader.short(), this.#reader.short()];
    const verb = verbs[step & 7];
    // Inverting is passed over, but its place was read and serves later steps.
    if (verb && verb !== 'invert') this.#show(drawing => this.#drawFigure(drawing, kind, verb));
  }

  #newPlace(kind: Kind): void {
    const reader = this.#reader;
    if (kind !== 'polygon' && kind !== 'region') {
      this.#box = reader.box();
      if (kind === 'arc') this.#angles = [reader.short(), reader.short()];
      return;
    }
    const start = reader.at;
    const length = reader.word();
    this.#box = reader.box();
    // Ten bytes go to the length and the box, four to each point: a length of 22 holds three
    // points.
    if (kind === 'polygon')
      this.#points = Array.from({ length: Math.max(0, Math.floor((length - 10) / 4)) }, () => reader.point());
    // Goes on at least past the length itself, even when that says 0. For a region this leaves out
    // all but the box.
    reader.at = start + Math.max(2, length);
  }

  #drawFigure(drawing: EmfWriter, kind: Kind, verb: Exclude<Verb, 'invert'>): void {
    // A frame has a pen and no fill, the other verbs a fill and no pen.
    const pen = verb === 'frame' ? this.#stroke() : undefined;
    const { pen: paint, fill: own, ground } = this.#share;
    const fill = pen ? undefined : this.#mixed({ frame: 0, paint, fill: own, erase: ground }[verb]);
    const [from, [right, bottom]] = this.#box;
    const [wide, high] = pen ? this.#pen : [0, 0];
    // The stroke lies around its path, so the path moves inwards to stay in the box: a pen of 3
    // turns 0 to 10 into 1 to 8.
    const box: Corners = pen
      ? [this.#below(from), [right - Math.ceil(wide / 2), bottom - Math.ceil(high / 2)]]
      : this.#box;
    if (kind === 'ellipse') drawing.ellipse(box, pen, fill);
    else if (kind === 'arc') this.#drawArc(drawing, box, pen, fill);
    else if (kind !== 'polygon')
      drawing.rectangle(box, pen, fill, kind === 'roundRectangle' ? this.#rounding : undefined);
    else if (pen) {
      // Corners move by half a pen, as with sloping lines.
      const points = this.#points.map(point => this.#below(point));
      drawing.line(points, pen);
    } else drawing.polygon(this.#points, undefined, fill);
  }

  /** Angles count clockwise from above. */
  #drawArc(drawing: EmfWriter, box: Corners, pen: Pen | undefined, fill: Rgb | undefined): void {
    const [start, sweep] = this.#angles;
    // A whole turn would have the same ray at both ends, so it is drawn as an ellipse.
    if (Math.abs(sweep) >= 360) {
      drawing.ellipse(box, pen, fill);
      return;
    }
    const [[left, top], [right, bottom]] = box;
    // Far out, since it is stored in whole numbers.
    const ray = (degrees: number): Point => {
      // With 0 degrees the sine is 0 and the cosine 1, which points up; 90 degrees point to the
      // right.
      const angle = (degrees * Math.PI) / 180;
      return [
        (left + right) / 2 + (right - left) * 100 * Math.sin(angle),
        (top + bottom) / 2 - (bottom - top) * 100 * Math.cos(angle),
      ];
    };
    // A negative sweep runs backwards: 90 with -90 covers the same as 0 with 90. The later angle
    // is handed over first.
    const [first, last] = [Math.min(start, start + sweep), Math.max(start, start + sweep)];
    drawing.arc(box, [ray(last), ray(first)], pen, fill);
  }

  #pixels(step: number): void {
    // From 0x98 on rows may be packed, from 0x9a on pixels hold their colors themselves, and odd
    // steps have a mask.
    const kind = { isDirect: step >= 0x9a, isPacked: step >= 0x98, hasMask: (step & 1) !== 0 };
    const { pixels, to, isClear } = readPixels(this.#reader, kind, [this.#ink, this.#ground]);
    this.#show(drawing => drawing.picture(pixels, to, isClear));
  }

  #passOver(step: number): void {
    const reader = this.#reader;
    // Known sizes come first, then those that follow from the number: 0x0300 has 3 * 2 bytes.
    // 0x0c00 is asked for before that range, which would pass over its box unread.
    const known = passedOver[step];
    if (known !== undefined) reader.skip(known);
    else if (step === 0x0c00) this.#head();
    else if (step === 0xa1) {
      reader.skip(2);
      reader.skip(reader.word());
    } else if ((step >= 0x24 && step < 0x30) || (step > 0xa1 && step < 0xb0)) reader.skip(reader.word());
    else if ((step >= 0xd0 && step < 0xff) || step >= 0x8100) this.#long(step);
    else if (step >= 0x100 && step < 0x8000) reader.skip((step >> 8) * 2);
    else if (step >= 0x12 && step <= 0x14) throw new RangeError('A pattern of many colors');
  }

  /** Finer pictures count in units of their own. */
  #head(): void {
    const start = this.#reader.at;
    if (this.#reader.short() === -2) {
      this.#reader.skip(10);
      const space = this.#reader.box();
      // An empty box is left out and the earlier space stays.
      if (space[1][0] > space[0][0] && space[1][1] > space[0][1]) this.#space = space;
    }
    // The head takes 24 bytes, whichever kind it is.
    this.#reader.at = start + 24;
  }

  /** A photo may lie in the data of a film player. */
  #long(step: number): void {
    const data = this.#reader.bytes(this.#reader.long());
    if (step !== 0x8200) return;
    const start = data.findIndex(
      (byte, at) => byte === 0xff && data[at + 1] === 0xd8 && data[at + 2] === 0xff,
    );
    // The first photo found is kept, from its first bytes to the end of the record.
    if (start >= 0) this.#photo ??= data.slice(start);
  }
}

const decoder = new TextDecoder('macintosh');
const macText = (bytes: Uint8Array) => decoder.decode(bytes);

/** The eight colors of the first machines, by their numbers. */
const oldColors: Readonly<Record<number, Rgb>> = {
  30: white,
  33: black,
  69: [255, 255, 0],
  137: [255, 0, 255],
  205: [255, 0, 0],
  273: [0, 255, 255],
  341: [0, 255, 0],
  409: [0, 0, 255],
};
/**
 * Numbers outside the table become black.
 */
const oldColor = (number: number): Rgb => oldColors[number] ?? black;
