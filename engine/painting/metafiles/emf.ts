// Enhanced Metafiles as SVG.
import { identity, multiply } from '#painting/scene/affine.ts';
import type { Box, Matrix } from '#types/scene.ts';
import {
  type Brush,
  brushStyle,
  colorRef,
  type DeviceContext,
  type GdiObject,
  type Pen,
  pictureBrush,
  stockObject,
} from './device-context.ts';
import { EmfPictures } from './emf-pictures.ts';
import { EmfPlusPictures } from './emf-plus.ts';
import { fromShortPoints, longAt, pointAt, record } from './emf-records.ts';
import { GdiDrawing, mostRecords, type Point, textFollows } from './gdi-drawing.ts';

/** In the header, and at the start of comments that hold the newer records. */
const [signature, plusSignature] = [0x464d4520, 0x2b464d45];

/** Only these two scale and move what is drawn; the first keeps its proportions. */
const [isotropic, anisotropic] = [7, 8];

/** How a new clip and the one before it go together. */
const [intersects, removes, replaces] = [1, 4, 5];

/** What text records say of themselves. */
const [fillsBox, clipsToBox, namesGlyphs] = [2, 4, 16];

/** In pixels of the screen, whatever the line's width. */
const dashes: Readonly<Record<number, readonly number[]>> = { 1: [8, 4], 2: [2, 2], 3: [8, 4, 2, 4] };
const thinnest = 0.5;
/** Of one text record. */
const mostCharacters = 65_536;

/** What each record paints of the path that was finished before it. */
const pathPaints = {
  [record.fillPath]: 'fill',
  [record.strokeAndFillPath]: 'both',
  [record.strokePath]: 'stroke',
} as const;

/**
 * What saveContext keeps. #set and #remap make new objects and leave the old ones as they are, so
 * references are enough here. The table of objects and the path aren't part of it.
 */
interface SavedContext {
  readonly context: DeviceContext;
  readonly mapping: Mapping;
  readonly current: Point;
}

/** From the coordinates of records to pixels of the device. */
interface Mapping {
  readonly world: Matrix;
  readonly mode: number;
  readonly windowOrigin: Point;
  readonly windowExtent?: Point;
  readonly viewportOrigin: Point;
  readonly viewportExtent?: Point;
}

/**
 * Mode 1 doesn't scale, so until a record says otherwise coordinates are pixels of the device. The
 * extents are missing until a record sets them.
 */
const firstMapping: Mapping = { world: identity, mode: 1, windowOrigin: [0, 0], viewportOrigin: [0, 0] };

/** Nothing for a file that isn't one, and for one that shows nothing. */
export function emf2svg(bytes: Uint8Array): string | undefined {
  // The bytes may be a part of a larger buffer, so their offset has to go along.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (
    bytes.length < 88 ||
    view.getUint32(0, true) !== record.header ||
    view.getUint32(40, true) !== signature
  )
    return undefined;
  return new EmfReader(view).read();
}

/**
 * Goes through the records once, in order. Some change the state (mapping, context, objects,
 * current point, path), and others draw with the state as it is at that moment, so no record can
 * be skipped or moved without an effect on later ones.
 */
class EmfReader {
  readonly #view: DataView;
  readonly #drawing: GdiDrawing;
  readonly #pictures: EmfPictures;
  readonly #plus: EmfPlusPictures;
  /**
   * Pens, brushes and fonts under the numbers that records give them. A number can be used again
   * after its object was deleted.
   */
  readonly #objects = new Map<number, GdiObject>();
  readonly #saved: SavedContext[] = [];
  #mapping = firstMapping;
  /**
   * In the coordinates of records, not in pixels: a later change of the mapping moves what is
   * drawn from it.
   */
  #current: Point = [0, 0];
  /** The path between its begin and end records. */
  #path: string | undefined;
  /**
   * The path between its end record and the one that paints it or clips to it, which also empties
   * it.
   */
  #finished = '';
  /** Where the current record ends. */
  #end = 0;

  constructor(view: DataView) {
    this.#view = view;
    // Pictures made for a printer have many units to a pixel; their lines would fade.
    const pixel = Math.max(1, (this.#long(72) / (this.#long(80) || 1)) * (25.4 / 96));
    // The factor is how many device pixels make one of 96 to the inch. A printer with 4960 pixels
    // on 210 mm has about 6.25, so a dash of 8 and 4 becomes 50 and 25. It is at least 1, so lines
    // of coarser devices aren't made thinner.
    this.#drawing = new GdiDrawing(pixel, thinnest * pixel, style =>
      dashes[style]?.map(length => length * pixel),
    );
    this.#pictures = new EmfPictures(view, this.#drawing);
    this.#plus = new EmfPlusPictures(this.#drawing);
  }

  read(): string | undefined {
    const view = this.#view;
    // Gives the drawing its plane before the first record, as a file may draw without ever setting
    // a mapping.
    this.#map();
    let at = 0;
    for (let count = 0; count < mostRecords && at + 8 <= view.byteLength; count++) {
      const [type, size] = [view.getUint32(at, true), view.getUint32(at + 4, true)];
      // A record can't be smaller than its own type and size, and with a size of 0 the loop would
      // stay where it is.
      if (type === record.end || size < 8) break;
      try {
        this.#record(type, at, Math.min(at + size, view.byteLength));
      } catch (error) {
        // A record that is shorter than it must be draws nothing; the others still do.
        if (!(error instanceof RangeError)) throw error;
      }
      // Outside of the try, so that a record that failed is stepped over like any other.
      at += size;
    }
    // Must come before the test for an empty drawing, because a mask that still waits may be all
    // that the file draws.
    this.#pictures.finish();
    if (this.#drawing.isEmpty) return undefined;
    const frame = this.#frame();
    return frame.width > 0 && frame.height > 0 ? this.#drawing.svg(frame) : undefined;
  }

  /** The picture's frame in pixels of the device that it was made for. */
  #frame(): Box {
    const [pixels, millimeters] = [this.#point(72), this.#point(80)];
    // Pixels for a hundredth of a millimeter, the unit of the frame. A device with 1920 pixels on
    // 508 mm has about 0.0378, so a frame 10,000 wide becomes 378 pixels. A size of 0 millimeters
    // counts as 1, against a division by zero.
    const across = pixels[0] / (millimeters[0] || 1) / 100;
    const down = pixels[1] / (millimeters[1] || 1) / 100;
    const [[left, top], [right, bottom]] = this.#box(24);
    if (right > left && bottom > top) {
      return {
        x: left * across,
        y: top * down,
        width: (right - left) * across,
        height: (bottom - top) * down,
      };
    }
    // Without a usable frame, the bounds from the header serve. They are in device pixels already
    // and need no scale.
    const [[x, y], [endX, endY]] = this.#box(8);
    return { x, y, width: endX - x, height: endY - y };
  }

  /** Only modes with free extents scale and move; the others draw as they stand. */
  #map(): void {
    const { world, mode, windowExtent: window, viewportExtent: viewport } = this.#mapping;
    let mapped: Matrix = identity;
    if (mode === isotropic || mode === anisotropic) {
      // The scale is viewport by window, and 1 until both are known. With window 1000 from origin
      // 100 and viewport 500 from origin 10, the scale is 0.5, and x 200 lands at 10 + (200 - 100)
      // * 0.5 = 60.
      const across = window && viewport ? viewport[0] / (window[0] || 1) : 1;
      const down = mode === isotropic ? across : window && viewport ? viewport[1] / (window[1] || 1) : 1;
      const [x, y] = this.#mapping.windowOrigin;
      const [left, top] = this.#mapping.viewportOrigin;
      mapped = [across, 0, 0, down, left - x * across, top - y * down];
    }
    // Two steps in one matrix: the world transform, then the fit of window to viewport. The order
    // of the factors matters.
    this.#drawing.plane = multiply(mapped, world);
  }

  /**
   * Fields are set before the constructor's body runs, so it can call this already. The view is
   * looked up at the call, when it has been assigned.
   */
  #long = (at: number): number => longAt(this.#view, at);
  #point = (at: number): Point => pointAt(this.#view, at);
  #box = (at: number): [Point, Point] => [this.#point(at), this.#point(at + 8)];

  /** None when the record is too short for them. */
  #points(at: number, count: number, isShort: boolean): Point[] {
    const size = isShort ? 4 : 8;
    // Checked before the list is made, so a wrong count in the billions takes no memory.
    if (count < 0 || at + size * count > this.#end) return [];
    return Array.from({ length: count }, (_, index): Point => {
      const place = at + size * index;
      return isShort
        ? [this.#view.getInt16(place, true), this.#view.getInt16(place + 2, true)]
        : this.#point(place);
    });
  }

  #set(change: Partial<DeviceContext>): void {
    // A new object instead of a change in place, because a saved context may be the same object.
    this.#drawing.context = { ...this.#drawing.context, ...change };
  }

  /** Draws a figure at once, or adds it to the path that is being built. */
  #figure(path: string, how: 'stroke' | 'both'): void {
    // An undefined path means that none is open; an empty one is open and has nothing in it yet.
    // So the test must be for undefined and not for emptiness.
    if (this.#path === undefined) this.#drawing.draw(path, how);
    else this.#path += path;
  }

  /** Lines and curves that go on from the current point. */
  #continue(path: string, end: Point | undefined): void {
    // Kept before the current point moves on, since a line drawn at once begins at the old one.
    // When points are missing, the current point stays.
    const from = this.#current;
    if (end) this.#current = end;
    if (this.#path === undefined) this.#drawing.draw(this.#drawing.polyline([from]) + path, 'stroke');
    else this.#path += path;
  }

  #record(type: number, at: number, end: number): void {
    // #points and #clipToRegion check their counts against it, so it has to be set before any of
    // the groups below run.
    this.#end = end;
    const done =
      this.#state(type, at) || this.#object(type, at, end) || this.#lines(type, at) || this.#shapes(type, at);
    if (!done && !this.#paths(type, at)) this.#contents(type, at, end);
  }

  #state(type: number, at: number): boolean {
    const view = this.#view;
    switch (type) {
      case record.windowExtent:
        this.#remap({ windowExtent: this.#point(at + 8) });
        break;
      case record.windowOrigin:
        this.#remap({ windowOrigin: this.#point(at + 8) });
        break;
      case record.viewportExtent:
        this.#remap({ viewportExtent: this.#point(at + 8) });
        break;
      case record.viewportOrigin:
        this.#remap({ viewportOrigin: this.#point(at + 8) });
        break;
      case record.mapMode:
        this.#remap({ mode: this.#long(at + 8) });
        break;
      case record.backgroundMode:
        this.#set({ isOpaque: this.#long(at + 8) === 2 });
        break;
      case record.fillMode:
        this.#set({ fillRule: this.#long(at + 8) === 2 ? 'nonzero' : 'evenodd' });
        break;
      case record.textAlign:
        this.#set({ textAlign: this.#long(at + 8) });
        break;
      case record.textColor:
        this.#set({ textColor: colorRef(view, at + 8) });
        break;
      case record.backgroundColor:
        this.#set({ backColor: colorRef(view, at + 8) });
        break;
      case record.saveContext:
        this.#saved.push({
          context: this.#drawing.context,
          mapping: this.#mapping,
          current: this.#current,
        });
        break;
      case record.restoreContext:
        this.#restore(this.#long(at + 8));
        break;
      case record.worldTransform:
        this.#remap({ world: this.#transform(at + 8) });
        break;
      case record.changeWorldTransform:
        this.#changeWorld(this.#transform(at + 8), this.#long(at + 32));
        break;
      default:
        // Tells #record to try the next group. A type handled above must not get here, or the
        // record would be looked at again.
        return false;
    }
    return true;
  }

  #remap(change: Partial<Mapping>): void {
    // Changes of the mapping go through here, because the drawing's plane must be computed anew
    // after each of them.
    this.#mapping = { ...this.#mapping, ...change };
    this.#map();
  }

  #transform(at: number): Matrix {
    return [0, 4, 8, 12, 16, 20].map(offset => this.#view.getFloat32(at + offset, true)) as unknown as Matrix;
  }

  #changeWorld(transform: Matrix, mode: number): void {
    // Mode 1 resets the world and ignores the transform, 4 replaces it. Modes 2 and 3 combine the
    // two and differ in the order of the factors, which decides whether the new transform acts
    // before or after the old ones. Any other mode changes nothing.
    const { world } = this.#mapping;
    if (mode === 1) this.#remap({ world: identity });
    else if (mode === 2) this.#remap({ world: multiply(world, transform) });
    else if (mode === 3) this.#remap({ world: multiply(transform, world) });
    else if (mode === 4) this.#remap({ world: transform });
  }

  /** Counted back from the last one saved, or from the first when positive. */
  #restore(which: number): void {
    // With three contexts saved, -1 means the last, at place 2, and 1 the first, at place 0. A
    // step back beyond the first stops at the first.
    const place = which < 0 ? Math.max(0, this.#saved.length + which) : which - 1;
    const saved = this.#saved[place];
    if (!saved || which === 0) return;
    // Drops the restored context and all that were saved after it, so none of them can be restored
    // a second time.
    this.#saved.length = place;
    this.#drawing.context = saved.context;
    this.#current = saved.current;
    this.#remap(saved.mapping);
  }

  #object(type: number, at: number, end: number): boolean {
    const view = this.#view;
    // Lower types hold no object number, and some are too short to read one, so they get a 0 that
    // isn't used.
    const index = type >= record.selectObject ? this.#long(at + 8) : 0;
    switch (type) {
      case record.selectObject: {
        // The highest bit marks an object of the system. Read as a signed number, it makes the
        // index negative, and the mask takes it off again: 0x80000005 asks for stock object 5.
        const object = index < 0 ? stockObject(index & 0x7fffffff) : this.#objects.get(index);
        // The object's type is also its key in the context, so a pen replaces the pen and a font
        // the font. An unknown number leaves the context as it is.
        if (object) this.#set({ [object.type]: object });
        return true;
      }
      case record.createPen: {
        const pen: Pen = {
          style: this.#long(at + 12),
          width: Math.max(1, this.#long(at + 16)),
          color: colorRef(view, at + 24),
        };
        this.#objects.set(index, { type: 'pen', ...pen });
        return true;
      }
      case record.createStyledPen: {
        // The low four bits are the pattern of dashes; those above say other things about the
        // line. So 0x10002 gives 2, the dots.
        const pen: Pen = {
          style: this.#long(at + 28) & 15,
          width: Math.max(1, this.#long(at + 32)),
          color: colorRef(view, at + 40),
        };
        this.#objects.set(index, { type: 'pen', ...pen });
        return true;
      }
      case record.createBrush: {
        const brush: Brush = {
          style: brushStyle(this.#long(at + 12)),
          color: colorRef(view, at + 16),
          hatch: this.#long(at + 20),
        };
        this.#objects.set(index, { type: 'brush', ...brush });
        return true;
      }
      case record.createPlainBrush:
      case record.createPictureBrush: {
        const raster = this.#pictures.read(at, end, 16, 24);
        const isPlain = type === record.createPlainBrush;
        // A picture that can't be read defines no brush, and selecting its number then follows
        // whatever the table holds.
        if (raster) this.#objects.set(index, pictureBrush(raster, isPlain));
        return true;
      }
      case record.deleteObject:
        // A context that has selected the object holds the object itself, not its number, so it
        // can go on drawing with it.
        this.#objects.delete(index);
        return true;
      case record.createFont:
        this.#objects.set(index, this.#font(at + 12));
        return true;
      default:
        return false;
    }
  }

  #font(at: number): GdiObject {
    const view = this.#view;
    // The sign tells what is measured: above zero the whole cell, otherwise the letters alone. So
    // -16 gives a height of 16 with cellHeight false, and 0 becomes 12.
    const height = this.#long(at);
    // The name has a fixed room of 32 characters and ends at the first zero; what comes after it
    // isn't part of the name.
    const [name = ''] = utf16(view, at + 28, 32).split('\0');
    return {
      type: 'font',
      height: Math.abs(height) || 12,
      cellHeight: height > 0,
      escapement: this.#long(at + 8),
      weight: this.#long(at + 16),
      italic: view.getUint8(at + 20) !== 0,
      underline: view.getUint8(at + 21) !== 0,
      strikeout: view.getUint8(at + 22) !== 0,
      charset: view.getUint8(at + 23),
      name: name.replace(/^@/, '').trim() || 'Arial',
    };
  }

  /** Records come in pairs: with long points and with short ones. */
  #lines(type: number, at: number): boolean {
    const drawing = this.#drawing;
    // For example, type 86 becomes 3, a polygon, and is then read with short points.
    const plain = fromShortPoints(type);
    const isShort = plain !== type;
    // A function, so that points are read only once the type is known to have them. In other
    // records the same bytes mean something else.
    const points = () => this.#points(at + 28, this.#long(at + 24), isShort);
    switch (plain) {
      case record.curves: {
        // The first point is where the curves begin; the others follow as two control points and
        // an end.
        const [first, ...others] = points();
        if (first) this.#figure(drawing.polyline([first]) + drawing.curves(others), 'stroke');
        return true;
      }
      case record.polygon:
        this.#figure(drawing.polyline(points(), true), 'both');
        return true;
      case record.polyline:
        this.#figure(drawing.polyline(points()), 'stroke');
        return true;
      case record.curvesTo: {
        const curve = points();
        // The current point becomes the end of the last complete curve. Of 7 points that is the
        // sixth, and with fewer than 3 there is none, so it stays where it was.
        this.#continue(drawing.curves(curve), curve[curve.length - 1 - (curve.length % 3)]);
        return true;
      }
      case record.linesTo: {
        const line = points();
        this.#continue(line.map(point => `L${drawing.point(point)} `).join(''), line.at(-1));
        return true;
      }
      case record.polylines:
      case record.polygons: {
        const closes = plain === record.polygons;
        this.#figure(this.#polygons(at, isShort, closes), closes ? 'both' : 'stroke');
        return true;
      }
      default:
        return false;
    }
  }

  #polygons(at: number, isShort: boolean, closes: boolean): string {
    const [count, total] = [this.#long(at + 24), this.#long(at + 28)];
    // The lengths of the single lines come first, four bytes for each, and the points of all lines
    // follow together. Checked here, the lengths can be read without leaving the file.
    if (!(count > 0 && total > 0 && at + 32 + 4 * count <= this.#view.byteLength)) return '';
    const points = this.#points(at + 32 + 4 * count, total, isShort);
    let path = '';
    let from = 0;
    for (let index = 0; index < count; index++) {
      const length = this.#long(at + 32 + 4 * index);
      // Lengths of 3 and 4 take the points 0 to 2 and then 3 to 6.
      path += this.#drawing.polyline(points.slice(from, from + length), closes);
      from += length;
    }
    return path;
  }

  #shapes(type: number, at: number): boolean {
    const drawing = this.#drawing;
    switch (type) {
      case record.moveTo:
        this.#current = this.#point(at + 8);
        // In an open path a move begins a new piece. Outside of one nothing is written, as
        // #continue puts the start in front itself.
        if (this.#path !== undefined) this.#path += drawing.polyline([this.#current]);
        return true;
      case record.lineTo: {
        const to = this.#point(at + 8);
        this.#continue(`L${drawing.point(to)} `, to);
        return true;
      }
      case record.ellipse:
        this.#figure(drawing.ellipse(this.#box(at + 8)), 'both');
        return true;
      case record.rectangle:
        this.#figure(drawing.rectangle(this.#box(at + 8)), 'both');
        return true;
      case record.roundRectangle:
        this.#figure(drawing.roundRectangle(this.#box(at + 8), this.#point(at + 24)), 'both');
        return true;
      case record.arc:
      case record.chord:
      case record.pie: {
        const kind = type === record.arc ? 'arc' : type === record.chord ? 'chord' : 'pie';
        // The second box is really two points, which say where the arc begins and ends.
        const path = drawing.ellipse(this.#box(at + 8), this.#box(at + 24), kind);
        this.#figure(path, kind === 'arc' ? 'stroke' : 'both');
        return true;
      }
      default:
        return false;
    }
  }

  #paths(type: number, at: number): boolean {
    const drawing = this.#drawing;
    switch (type) {
      case record.intersectClip:
        drawing.clipTo(drawing.rectangle(this.#box(at + 8)));
        return true;
      case record.excludeClip:
        drawing.clipOut(drawing.rectangle(this.#box(at + 8)));
        return true;
      case record.beginPath:
        // Empty and not undefined: from now on figures are collected and not drawn. A path that
        // was still open is dropped.
        this.#path = '';
        return true;
      case record.endPath:
        this.#finished = this.#path ?? '';
        this.#path = undefined;
        return true;
      case record.closeFigure:
        if (this.#path !== undefined) this.#path += 'Z ';
        return true;
      case record.fillPath:
      case record.strokeAndFillPath:
      case record.strokePath:
        drawing.draw(this.#finished, pathPaints[type]);
        // A finished path is used once; the next record that paints finds nothing unless another
        // path was built.
        this.#finished = '';
        return true;
      case record.clipToPath:
        if (this.#finished) {
          const { fillRule } = drawing.context;
          // The rule for filling is that of the context at this moment, not of the time when the
          // path was built. Every mode but the one that replaces keeps the clip before it.
          drawing.clipTo(this.#finished, { isAlone: this.#long(at + 8) === replaces, fillRule });
        }
        this.#finished = '';
        return true;
      case record.clipToRegion:
        this.#clipToRegion(at);
        return true;
      default:
        return false;
    }
  }

  /** A region is a list of boxes in pixels of the device. Without one, the clip ends. */
  #clipToRegion(at: number): void {
    // Two numbers and not a point: the size of the region's data and the way in which it is
    // combined.
    const [size, mode] = this.#point(at + 8);
    if (size === 0) {
      this.#drawing.endClip();
      return;
    }
    const count = this.#long(at + 24);
    // The boxes stand behind the region's own header, with 16 bytes for each. A count that doesn't
    // fit in the record leaves the clip as it was.
    if (!(count >= 0 && at + 48 + 16 * count <= this.#end)) return;
    const boxes = Array.from({ length: count }, (_, index) => {
      const [[left, top], [right, bottom]] = this.#box(at + 48 + 16 * index);
      return `M${left},${top} H${right} V${bottom} H${left} Z `;
    }).join('');
    // Modes that would add to the clip aren't drawn here: they leave it unchanged.
    if (mode === removes) this.#drawing.clipOut(boxes);
    else if (mode === replaces || mode === intersects) {
      this.#drawing.clipTo(boxes, { isAlone: mode === replaces });
    }
  }

  #contents(type: number, at: number, end: number): void {
    const view = this.#view;
    switch (type) {
      case record.comment:
        if (view.getUint32(at + 12, true) === plusSignature) {
          // The comment's stated length counts from its signature at 12, while the records begin
          // behind it at 16. The smaller of both ends is taken, so that a wrong length can't lead
          // into the next record.
          this.#plus.read(view, at + 16, Math.min(end, at + 12 + view.getUint32(at + 8, true)));
        }
        break;
      case record.narrowText:
      case record.text:
        this.#text(at, type === record.text);
        break;
      default:
        this.#pictures.draw(type, at, end);
    }
  }

  #text(at: number, isWide: boolean): void {
    const view = this.#view;
    const [count, offset] = this.#point(at + 44);
    const options = this.#long(at + 52);
    const distances = this.#long(at + 72);
    const { textAlign, isOpaque, backColor, brush } = this.#drawing.context;
    if (options & fillsBox || (isOpaque && options & clipsToBox)) {
      // The box is filled through the context's brush, so the background color takes its place for
      // one drawing and the old brush is put back after it.
      this.#set({ brush: { style: 'solid', color: backColor } });
      this.#drawing.draw(this.#drawing.rectangle(this.#box(at + 56)), 'fill');
      this.#set({ brush });
    }
    // Glyph numbers mean nothing without the very font.
    if (count <= 0 || count > mostCharacters || options & namesGlyphs) return;
    const text = isWide ? utf16(view, at + offset, count) : latin(view, at + offset, count);
    // Distances are used when there is one for every character within the file. Otherwise the
    // drawing gets none and has to find the widths itself.
    const hasDistances = distances > 0 && at + distances + 4 * count <= view.byteLength;
    const advances = Array.from({ length: hasDistances ? count : 0 }, (_, index) =>
      this.#long(at + distances + 4 * index),
    );
    // With this alignment, text starts where the last one ended, and the place in its record is
    // ignored. The current point then moves on by the width drawn, so the next text follows it.
    const place = textAlign & textFollows ? this.#current : this.#point(at + 36);
    const width = this.#drawing.text(text, place, hasDistances ? advances : undefined);
    if (textAlign & textFollows) this.#current = [place[0] + width, place[1]];
  }
}

function utf16(view: DataView, at: number, count: number): string {
  // Reading past the end throws a RangeError, which EmfReader.read catches, so that text isn't
  // drawn. Each character is an argument of the call, which is one reason why the count must have
  // a limit.
  return String.fromCharCode(
    ...Array.from({ length: count }, (_, index) => view.getUint16(at + 2 * index, true)),
  );
}

function latin(view: DataView, at: number, count: number): string {
  // The array is made on the whole buffer, so the view's own offset has to be added.
  return new TextDecoder('windows-1252').decode(new Uint8Array(view.buffer, view.byteOffset + at, count));
}
