// Windows Metafiles as SVG.
import { readMetafileSize } from '#painting/pictures/metafile-size.ts';
import type { Box } from '#types/scene.ts';
import { decodeDib } from './bitmap.ts';
import { cropped, MaskedBlits, patternCopy } from './blits.ts';
import { brushStyle, colorRef, type DeviceContext, type GdiObject, pictureBrush } from './device-context.ts';
import { decodedText } from './font-text.ts';
import { GdiDrawing, mostPixels, mostRecords, type Point, textFollows } from './gdi-drawing.ts';

/**
 * Stands in the first four bytes of files that put 22 bytes, with the bounds of the picture,
 * before the ordinary header.
 */
const placeableKey = 0x9ac6cdd7;
/** The style of a brush whose picture has the colors of text and background. */
const plainPattern = 3;

/** The types of records, by what they do. */
const record = {
  end: 0,
  saveContext: 0x001e,
  createPalette: 0x00f7,
  backgroundMode: 0x0102,
  fillMode: 0x0106,
  restoreContext: 0x0127,
  selectClip: 0x012c,
  selectObject: 0x012d,
  textAlign: 0x012e,
  createPictureBrush: 0x0142,
  deleteObject: 0x01f0,
  createPatternBrush: 0x01f9,
  backgroundColor: 0x0201,
  textColor: 0x0209,
  windowOrigin: 0x020b,
  windowExtent: 0x020c,
  viewOrigin: 0x020d,
  viewExtent: 0x020e,
  moveWindow: 0x020f,
  moveView: 0x0211,
  lineTo: 0x0213,
  moveTo: 0x0214,
  createPen: 0x02fa,
  createFont: 0x02fb,
  createBrush: 0x02fc,
  polygon: 0x0324,
  scaleWindow: 0x0410,
  scaleView: 0x0412,
  polyline: 0x0325,
  excludeClip: 0x0415,
  intersectClip: 0x0416,
  ellipse: 0x0418,
  rectangle: 0x041b,
  text: 0x0521,
  polygons: 0x0538,
  roundRectangle: 0x061c,
  fillArea: 0x061d,
  createRegion: 0x06ff,
  arc: 0x0817,
  pie: 0x081a,
  chord: 0x0830,
  copyBitmap: 0x0940,
  spacedText: 0x0a32,
  stretchBitmap: 0x0b41,
  stretchPicture: 0x0f43,
} as const;

/** Records after which nothing is to be seen yet: an equation without letters has no others. */
const settings: ReadonlySet<number> = new Set([
  ...[record.saveContext, record.restoreContext, record.selectObject, record.deleteObject],
  ...[record.backgroundMode, record.backgroundColor, record.fillMode, record.textAlign, record.textColor],
  ...[record.windowOrigin, record.windowExtent, record.moveTo, record.createPen, record.createFont],
  ...[record.createBrush, record.createPalette, record.viewOrigin, record.viewExtent, record.moveWindow],
  ...[record.moveView, record.scaleWindow, record.scaleView],
  // Modes of mapping, drawing and stretching, palettes, and remarks of the program that made the file.
  ...[0x0035, 0x0103, 0x0104, 0x0107, 0x0108, 0x020a, 0x0234, 0x0626],
]);

/** Where bitmap records hold their source's size; plain copies have none of their own. */
const sourceSizeAt: Readonly<Record<number, number>> = {
  [record.stretchBitmap]: 4,
  [record.stretchPicture]: 6,
};

/**
 * The bytes may be a part of a larger buffer, so their offset goes along; places in the view then
 * count from the start of the file.
 */
const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

/** Whether the first bytes are those of a Windows Metafile. */
export function isWmf(bytes: Uint8Array): boolean {
  // The ordinary header takes 18 bytes, so the reads below can't run past the end.
  if (bytes.length < 18) return false;
  const view = viewOf(bytes);
  if (view.getUint32(0, true) === placeableKey) return true;
  // The ordinary header gives its own size in words of two bytes: 9 of them are the 18 bytes that
  // the reader skips before the first record.
  const [type, size, version] = [0, 2, 4].map(at => view.getUint16(at, true));
  return (type === 1 || type === 2) && size === 9 && (version === 0x0100 || version === 0x0300);
}

/** Dashes in widths of the line. */
const patterns: Readonly<Record<number, readonly number[]>> = {
  1: [18, 6],
  2: [3, 3],
  3: [9, 6, 3, 6],
  4: [9, 3, 3, 3, 3, 3],
};

/** Nothing for a file that isn't one, and for one of which nothing can be shown. */
export function wmfToSvg(bytes: Uint8Array): string | undefined {
  if (!isWmf(bytes)) return undefined;
  try {
    return new WmfReader(viewOf(bytes)).read(readMetafileSize(bytes));
  } catch (error) {
    // Reading a DataView past its end throws a RangeError. Within a record the reader catches it
    // itself, so one that comes here is from the headers or the search for the first sizes, and
    // the file counts as unreadable.
    if (error instanceof RangeError) return undefined;
    throw error;
  }
}

/** The part of the picture over which the window is stretched, in shares of the whole. */
interface View {
  readonly origin: Point;
  readonly extent: Point;
}

/**
 * With this view the window covers the picture exactly: nothing is moved and the scale comes from
 * the extents alone.
 */
const wholeView: View = { origin: [0, 0], extent: [1, 1] };

/**
 * What a save record puts aside. The first window and the objects aren't part of it, so a restore
 * leaves both as they are.
 */
interface SavedContext {
  readonly context: DeviceContext;
  readonly part: View;
  readonly origin: Point;
  readonly extent: Point;
  readonly current: Point;
}

/**
 * One pass over one file. `read` finds the scale from the headers and the first sizes, then walks
 * the records; `#record` offers each to the groups of methods until one takes it. Records change
 * the fields that later ones depend on, so they must run in the order of the file, and a second
 * pass needs a new reader.
 */
class WmfReader {
  readonly #view: DataView;
  /**
   * The place in this list is the number by which records select and delete an object. 'other'
   * fills the place of one that can't be used, and undefined marks a place that is free again.
   */
  readonly #objects: (GdiObject | 'other' | undefined)[] = [];
  readonly #saved: SavedContext[] = [];
  #drawing: GdiDrawing;
  #blits: MaskedBlits;
  #origin: Point = [0, 0];
  /** The size of the window that the first records set: all of the picture. */
  #window: Point | undefined;
  #extent: Point = [1, 1];
  #part = wholeView;
  /** The first view in pixels of the device for which the file was made: all of the picture. */
  #device: Point = [1, 1];
  #current: Point = [0, 0];
  /**
   * The pixels that pictures may still take, shared by brushes and bitmaps: each decoded picture
   * lowers what the next one is allowed.
   */
  #pixels = mostPixels;

  constructor(view: DataView) {
    this.#view = view;
    // Only there so that the fields are never empty; `read` puts others in their place once it
    // knows how large a pixel is.
    this.#drawing = new GdiDrawing(1, 1, () => undefined);
    this.#blits = new MaskedBlits(this.#drawing);
  }

  /** A file that sets no window shows all that it draws: `box` is that, once it is known. */
  read(size: { width: number; height: number } | undefined, box?: Box): string | undefined {
    const view = this.#view;
    const isPlaceable = view.getUint32(0, true) === placeableKey;
    const start = isPlaceable ? 22 : 0;
    if (isPlaceable) {
      // Left, top, right and bottom as four shorts. Bounds from (100, 200) to (1100, 700) give the
      // origin [100, 200] and the extent [1000, 500]; a side of 0 becomes 1, as the extent is
      // divided by later.
      const [start, end] = [this.#xy(6), this.#xy(10)];
      this.#origin = start;
      this.#extent = [end[0] - start[0] || 1, end[1] - start[1] || 1];
    }
    // Looked up before the records are run, because the drawing needs the size of a pixel when it
    // is made.
    const window = isPlaceable ? this.#extent : this.#firstSize(start + 18, record.windowExtent);
    this.#device = this.#firstSize(start + 18, record.viewExtent) ?? [1, 1];
    // In the second pass the box is both window and extent, so the scale stays 1 and shapes land
    // at the coordinates from which the box was measured.
    if (box) {
      this.#extent = [box.width, box.height];
      this.#window = this.#extent;
    }
    const [width] = window ?? this.#extent;
    // Units of the file for one pixel of the result: a window 1000 wide, shown at 500, gives 2.
    // Without a window the first pass has only the width 1 to go by, and the second has that of
    // the box.
    const pixel = size ? Math.abs(width) / size.width : 1;
    // Dashes grow with the line but never count it thinner than a pixel: style 1 with a line of 2
    // and a pixel of 1 gives [36, 12]. A style that isn't in the table gives undefined.
    this.#drawing = new GdiDrawing(pixel, pixel, (style, line) =>
      patterns[style]?.map(length => length * Math.max(line, pixel)),
    );
    this.#blits = new MaskedBlits(this.#drawing);
    // Set before any record runs, so that the first window size among the records doesn't replace
    // the bounds from the header.
    if (isPlaceable) this.#window = this.#extent;
    this.#map();
    let at = start + 18;
    let isBlank = false;
    let hasDrawn = false;
    // A record needs six bytes for its length and type; fewer at the end of the file are left
    // alone.
    for (let count = 0; count < mostRecords && at + 6 <= view.byteLength; count++) {
      // Lengths are counted in words of two bytes and include the six bytes of length and type. A
      // smaller one ends the reading, since a length of 0 would keep the loop in the same place.
      const length = 2 * view.getUint32(at, true);
      const action = view.getUint16(at + 4, true);
      // True only if the end record is reached with nothing but settings before it. A file that
      // breaks off without an end record isn't blank.
      isBlank = action === record.end && !hasDrawn;
      if (length < 6 || action === record.end) break;
      hasDrawn ||= !settings.has(action);
      const end = Math.min(at + length, view.byteLength);
      try {
        this.#record(action, at + 6, end);
      } catch (error) {
        // A record that is shorter than it must be draws nothing; the others still do.
        if (!(error instanceof RangeError)) throw error;
      }
      // The next record is found by the stated length, not by how much was read, so unknown or
      // failed records don't shift those after them.
      at += length;
    }
    this.#blits.flush();
    // A blank file still becomes an empty picture, while one whose records tried to draw but left
    // nothing gives undefined.
    if (this.#drawing.isEmpty && !isBlank) return undefined;
    // Bounds are asked for only when there is neither a window nor a box. The new reader gets a
    // box, so there is no third pass.
    const drawn = window || box ? undefined : this.#drawing.bounds;
    if (drawn) return new WmfReader(view).read(size, drawn);
    // Extents may be negative where an axis runs the other way; the size of the picture is not.
    const [across, down] = this.#window ?? this.#extent;
    const whole = { x: 0, y: 0, width: Math.abs(across), height: Math.abs(down) };
    return this.#drawing.svg(box ?? whole, size);
  }

  /** The first size of the window, or of the view, which tells how large a pixel is before anything is drawn. */
  #firstSize(from: number, wanted: number): Point | undefined {
    const view = this.#view;
    // Six bytes of length and type and four of the size must fit.
    for (let at = from; at + 10 <= view.byteLength; ) {
      const length = 2 * view.getUint32(at, true);
      if (length < 6) return undefined;
      if (view.getUint16(at + 4, true) === wanted) return this.#yx(at + 6);
      at += length;
    }
    return undefined;
  }

  /** Later windows are stretched over the first one, or over the view within it. */
  #map(): void {
    const [width, height] = (this.#window ?? this.#extent).map(Math.abs) as [number, number];
    const { origin, extent } = this.#part;
    const across = (width * extent[0]) / (this.#extent[0] || 1);
    const down = (height * extent[1]) / (this.#extent[1] || 1);
    const [x, y] = this.#origin;
    this.#drawing.plane = [across, 0, 0, down, width * origin[0] - x * across, height * origin[1] - y * down];
  }

  /** Sizes and places on the device as shares of the picture. */
  #share(at: number): Point {
    // With a first view 800 wide, a view that begins at 200 has its origin at 0.25 of the picture.
    const [x, y] = this.#yx(at);
    return [x / (this.#device[0] || 1), y / (this.#device[1] || 1)];
  }

  /** Both directions as a number and what divides it, upright first. */
  #scaled([x, y]: Point, at: number): Point {
    // A 0 is read as 1, so nothing is divided by zero. With 1 for `across` and 2 for `byAcross`,
    // an extent of 1000 becomes 500.
    const [byDown, down, byAcross, across] = [0, 2, 4, 6].map(place => this.#short(at + place) || 1) as [
      number,
      number,
      number,
      number,
    ];
    return [(x * across) / byAcross, (y * down) / byDown];
  }

  /** What moves or resizes the window or the view. */
  #place(action: number, at: number): boolean {
    // Gives true when the record was one of these, after renewing the plane; other records leave
    // everything as it was.
    const moved = ([x, y]: Point, [right, down]: Point): Point => [x + right, y + down];
    const { origin, extent } = this.#part;
    switch (action) {
      case record.windowOrigin:
        this.#origin = this.#yx(at);
        break;
      case record.moveWindow:
        this.#origin = moved(this.#origin, this.#yx(at));
        break;
      case record.windowExtent:
        this.#extent = this.#yx(at);
        // Only the first size becomes the whole picture. Later ones change the scale and not the
        // size of the result.
        this.#window ??= this.#extent;
        break;
      case record.scaleWindow:
        this.#extent = this.#scaled(this.#extent, at);
        break;
      case record.viewOrigin:
        this.#part = { origin: this.#share(at), extent };
        break;
      case record.moveView:
        this.#part = { origin: moved(origin, this.#share(at)), extent };
        break;
      case record.viewExtent:
        this.#part = { origin, extent: this.#share(at) };
        break;
      case record.scaleView:
        this.#part = { origin, extent: this.#scaled(extent, at) };
        break;
      default:
        return false;
    }
    this.#map();
    return true;
  }

  /**
   * Signed, low byte first. Past the end of the file this throws the RangeError by which `read`
   * drops a single record.
   */
  #short(at: number): number {
    return this.#view.getInt16(at, true);
  }

  #xy(at: number): Point {
    return [this.#short(at), this.#short(at + 2)];
  }

  /** Most records name y before x. */
  #yx(at: number): Point {
    return [this.#short(at + 2), this.#short(at)];
  }

  /**
   * A negative count gives no points; one that runs past the end of the file throws, and the whole
   * shape is dropped.
   */
  #points(at: number, count: number): Point[] {
    return Array.from({ length: count }, (_, index) => this.#xy(at + 4 * index));
  }

  /** Bottom, right, top, left. */
  #box(at: number): [Point, Point] {
    // The upper left corner comes first in the result, though the record holds it last.
    return [this.#yx(at + 4), this.#yx(at)];
  }

  /**
   * Makes a new context instead of changing the old one, because saved contexts hold the same
   * object and must keep their values.
   */
  #set(change: Partial<DeviceContext>): void {
    this.#drawing.context = { ...this.#drawing.context, ...change };
  }

  /**
   * Each group gives true for a record that it has dealt with, also if nothing came of it, and
   * false without having changed anything. A type that nobody knows falls through the switch and
   * does nothing.
   */
  #record(action: number, at: number, end: number): void {
    if (
      this.#place(action, at) ||
      this.#state(action, at) ||
      this.#object(action, at, end) ||
      this.#text(action, at, end)
    )
      return;
    if (this.#bitmap(action, at, end)) return;
    const drawing = this.#drawing;
    switch (action) {
      case record.moveTo:
        this.#current = this.#yx(at);
        break;
      case record.lineTo: {
        const to = this.#yx(at);
        drawing.draw(drawing.polyline([this.#current, to]), 'stroke');
        this.#current = to;
        break;
      }
      case record.polyline:
        drawing.draw(drawing.polyline(this.#points(at + 2, this.#short(at))), 'stroke');
        break;
      case record.polygon:
        drawing.draw(drawing.polyline(this.#points(at + 2, this.#short(at)), true), 'both');
        break;
      case record.polygons:
        drawing.draw(this.#polygons(at), 'both');
        break;
      case record.rectangle:
        drawing.draw(drawing.rectangle(this.#box(at)), 'both');
        break;
      case record.roundRectangle:
        // The size of the rounding comes before the box, which therefore starts four bytes later.
        drawing.draw(drawing.roundRectangle(this.#box(at + 4), this.#yx(at)), 'both');
        break;
      case record.ellipse:
        drawing.draw(drawing.ellipse(this.#box(at)), 'both');
        break;
      case record.arc:
      case record.pie:
      case record.chord: {
        const kind = action === record.arc ? 'arc' : action === record.pie ? 'pie' : 'chord';
        // The record holds the end ray, then the start ray, then the box; the start is passed on
        // first. An arc is an open line, so it alone isn't filled.
        const rays = [this.#yx(at + 4), this.#yx(at)] as const;
        drawing.draw(drawing.ellipse(this.#box(at + 8), rays, kind), kind === 'arc' ? 'stroke' : 'both');
      }
    }
  }

  /**
   * All counts come first, then all points in one run. For two polygons of 3 and 4 points, the
   * points begin at `at + 6` and those of the second at `at + 18`. They are joined into one path
   * so that the fill rule works across them and inner ones can be holes.
   */
  #polygons(at: number): string {
    const count = this.#short(at);
    let place = at + 2 + 2 * count;
    let path = '';
    for (let index = 0; index < count; index++) {
      const length = this.#short(at + 2 + 2 * index);
      path += this.#drawing.polyline(this.#points(place, length), true);
      place += 4 * length;
    }
    return path;
  }

  #state(action: number, at: number): boolean {
    const view = this.#view;
    switch (action) {
      case record.backgroundColor:
        this.#set({ backColor: colorRef(view, at) });
        return true;
      case record.backgroundMode:
        this.#set({ isOpaque: this.#short(at) === 2 });
        return true;
      case record.textColor:
        this.#set({ textColor: colorRef(view, at) });
        return true;
      case record.textAlign:
        this.#set({ textAlign: this.#short(at) });
        return true;
      case record.fillMode:
        // Mode 2 fills by winding; any other value is taken as alternating.
        this.#set({ fillRule: this.#short(at) === 2 ? 'nonzero' : 'evenodd' });
        return true;
      case record.saveContext:
        this.#saved.push({
          context: this.#drawing.context,
          part: this.#part,
          origin: this.#origin,
          extent: this.#extent,
          current: this.#current,
        });
        return true;
      case record.restoreContext:
        this.#restore(this.#short(at));
        return true;
      case record.intersectClip:
        this.#drawing.clipTo(this.#drawing.rectangle(this.#box(at)));
        return true;
      case record.excludeClip:
        this.#drawing.clipOut(this.#drawing.rectangle(this.#box(at)));
        return true;
      // Regions aren't read: too much is better than too little.
      case record.selectClip:
        this.#drawing.endClip();
        return true;
      default:
        return false;
    }
  }

  /** Counted back from the last one saved, or from the first when positive. */
  #restore(which: number): void {
    // With three saved, -1 gives place 2 and 1 gives place 0. A 0, or a number beyond those saved,
    // finds nothing and changes nothing.
    const place = which < 0 ? this.#saved.length + which : which - 1;
    const saved = this.#saved[place];
    if (!saved) return;
    // Drops the restored context and all that were saved after it.
    this.#saved.length = place;
    this.#drawing.context = saved.context;
    [this.#origin, this.#extent, this.#current] = [saved.origin, saved.extent, saved.current];
    this.#part = saved.part;
    // The plane isn't saved but follows from the fields above, so it is worked out once they are
    // all back.
    this.#map();
  }

  #object(action: number, at: number, end: number): boolean {
    const view = this.#view;
    // A new object takes the lowest free place, as the numbers in later records expect: with 1
    // deleted out of 0, 1 and 2, the next one becomes 1. This is why even an object that can't be
    // used has to be kept.
    const keep = (object: GdiObject | 'other') => {
      const free = this.#objects.indexOf(undefined);
      this.#objects[free < 0 ? this.#objects.length : free] = object;
      return true;
    };
    switch (action) {
      case record.createPen:
        return keep({
          type: 'pen',
          style: this.#short(at),
          width: this.#short(at + 2),
          color: colorRef(view, at + 6),
        });
      case record.createBrush: {
        const style = brushStyle(this.#short(at));
        return keep({ type: 'brush', style, color: colorRef(view, at + 2), hatch: this.#short(at + 6) });
      }
      case record.createPictureBrush: {
        // The picture starts after two shorts, the style and the use of its colors. If it can't be
        // decoded, the brush still takes its number.
        const raster = decodeDib(view, at + 4, end, this.#pixels);
        if (raster) this.#pixels -= raster.width * raster.height;
        return keep(raster ? pictureBrush(raster, this.#short(at) === plainPattern) : 'other');
      }
      case record.createFont: {
        const height = this.#short(at);
        const charset = view.getUint8(at + 13);
        // The name fills the rest of the record and ends at the first zero character; what follows
        // that is ignored.
        const name = decodedText(bytesOf(view, at + 18, end), charset).split('\0')[0]!;
        return keep({
          type: 'font',
          height: Math.abs(height) || 12,
          cellHeight: height > 0,
          escapement: this.#short(at + 4),
          weight: this.#short(at + 8),
          italic: view.getUint8(at + 10) !== 0,
          underline: view.getUint8(at + 11) !== 0,
          strikeout: view.getUint8(at + 12) !== 0,
          name: name || 'Arial',
          charset,
        });
      }
      // Palettes, regions and the oldest patterned brushes take a place among the objects all the same.
      case record.createPalette:
      case record.createPatternBrush:
      case record.createRegion:
        return keep('other');
      case record.deleteObject:
        // Frees the number only. A context in which the object is selected holds the object itself
        // and goes on using it.
        this.#objects[this.#short(at)] = undefined;
        return true;
      case record.selectObject: {
        const object = this.#objects[this.#short(at)];
        // The type of the object is also the name of its field in the context. An empty place or
        // an 'other' leaves the former selection in force.
        if (object && object !== 'other') this.#set({ [object.type]: object });
        return true;
      }
      default:
        return false;
    }
  }

  #text(action: number, at: number, end: number): boolean {
    const { font } = this.#drawing.context;
    const write = (bytes: Uint8Array, place: Point, advances?: number[]) => {
      const text = decodedText(bytes, font.charset, font.name);
      // Distances are given per byte. Where two bytes make one character, 4 distances meet 2
      // characters and can't be matched, so the text runs at its own widths.
      const isWhole = advances?.length === text.length;
      const width = this.#drawing.text(text, place, isWhole ? advances : undefined);
      // In this mode the next text goes on where this one ends, and the place in the record isn't
      // used.
      if (this.#drawing.context.textAlign & textFollows) this.#current = [place[0] + width, place[1]];
    };
    const placeOf = (own: Point) => (this.#drawing.context.textAlign & textFollows ? this.#current : own);
    if (action === record.text) {
      const length = this.#short(at);
      // Text is filled up to an even number of bytes: 5 letters take 6, so the place is at `at +
      // 8`.
      const after = at + 2 + ((length + 1) & ~1);
      write(bytesOf(this.#view, at + 2, at + 2 + length), placeOf(this.#yx(after)));
      return true;
    }
    if (action !== record.spacedText) return false;
    const [length, options] = [this.#short(at + 4), this.#short(at + 6)];
    // Either bit of 6 means that a rectangle of 8 bytes stands before the text; it is skipped.
    const start = at + 8 + (options & 6 ? 8 : 0);
    const distances = start + ((length + 1) & ~1);
    // Nothing in the record says whether distances follow, so it is told by whether they fit
    // before its end.
    const hasDistances = length > 0 && distances + 2 * length <= end;
    const advances = Array.from({ length: hasDistances ? length : 0 }, (_, index) =>
      this.#short(distances + 2 * index),
    );
    write(
      bytesOf(this.#view, start, start + length),
      placeOf(this.#yx(at)),
      hasDistances ? advances : undefined,
    );
    return true;
  }

  #bitmap(action: number, at: number, end: number): boolean {
    const view = this.#view;
    if (action === record.fillArea) {
      const [[width, height], [x, y]] = [this.#yx(at + 4), this.#yx(at + 8)];
      const area = this.#drawing.rectangle([
        [x, y],
        [x + width, y + height],
      ]);
      // Other operations are taken as dealt with but draw nothing.
      if (view.getUint32(at, true) === patternCopy) this.#drawing.draw(area, 'fill');
      return true;
    }
    const sizeAt = sourceSizeAt[action];
    if (sizeAt === undefined && action !== record.copyBitmap) return false;
    const operation = view.getUint32(at, true);
    // Source corner, target size and target corner follow in this order, after the source's size
    // where there is one: at 4, 8 or 10 bytes from `at`.
    const placeAt = at + 4 + (sizeAt ?? 0);
    const [[sx, sy], size, [x, y]] = [this.#yx(placeAt), this.#yx(placeAt + 4), this.#yx(placeAt + 8)];
    const [width, height] = size;
    // An empty target is skipped before decoding, so it takes nothing from the pixels left.
    // Negative sizes go on, and put the second corner left of or above the first.
    const raster = width && height ? decodeDib(view, placeAt + 12, end, this.#pixels) : undefined;
    if (!raster) return true;
    this.#pixels -= raster.width * raster.height;
    const [columns, rows] = sizeAt === undefined ? size : this.#yx(at + sizeAt);
    this.#blits.blit(operation, cropped(raster, sx, sy, columns, rows), [x, y], [x + width, y + height]);
    return true;
  }
}

/**
 * Shares the memory of the file. An end beyond the file is cut to it, and an end before the start,
 * as from a negative length, gives no bytes.
 */
const bytesOf = (view: DataView, from: number, to: number) =>
  new Uint8Array(view.buffer, view.byteOffset + from, Math.max(0, Math.min(to, view.byteLength) - from));
