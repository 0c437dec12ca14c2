// Writes the drawing of a sheet: pictures, shapes, texts and groups where they lay.

import type { ShapeSize } from '#legacy/art/adjustments.ts';
import { clickMarkup, type LinkIds } from '#legacy/art/click.ts';
import { drawnWords } from '#legacy/art/drawn-words.ts';
import {
  flattened,
  type PlacedShape,
  rotationOf,
  scaledSize,
  scaleWithin,
  unturned,
} from '#legacy/art/frames.ts';
import { type LookContext, lookOf } from '#legacy/art/look.ts';
import type { ArtPicture } from '#legacy/art/pictures.ts';
import type { ArtProperties, ArtRect, ArtShape } from '#legacy/art/shape.ts';
import { tried } from '#legacy/shared/bytes.ts';
import type { EmbeddedFile, EmbeddedFiles } from '#legacy/shared/embedded-files.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import type { PartRelations } from '#legacy/shared/part-relations.ts';
import type { Streams } from '#legacy/shared/streams.ts';
import type { FormulaContext } from '#legacy/workbook/formula/context.ts';
import type { OldFont } from '#legacy/workbook/read/looks.ts';
import type { SheetRecords } from '#legacy/workbook/read/sheet-records.ts';
import type { BiffRecord } from '#legacy/workbook/records/biff-records.ts';
import { paletteColor } from '#legacy/workbook/write/colors.ts';
import type { NewControl } from '#xlsx/edit/controls/insert-control.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { anchorBox, anchorMarkup, type Frame, readAnchor } from './anchors.ts';
import { readControl } from './controls.ts';
import { readEmbeddedCheckBox } from './embedded-check-boxes.ts';
import { embeddedObject, storedObject } from './embedded-objects.ts';
import { chartMarkup, groupMarkup, lineMarkup, pictureMarkup, shapeMarkup } from './object-markup.ts';
import type { ObjectPicture } from './older-drawing.ts';
import { objectType, type SheetObject, type SheetShapes } from './sheet-objects.ts';
import { objectTextBody, paragraphs } from './text-markup.ts';

/** What all sheets of the workbook share. */
export interface DrawingSource {
  readonly fonts: readonly OldFont[];
  readonly palette: readonly string[];
  /** Properties of objects that say nothing else. */
  readonly defaults: ArtProperties | undefined;
  /**
   * Asked only with numbers above 0 when pictures are drawn; 0 stands for no picture.
   */
  readonly pictures: (number: number) => ArtPicture | undefined;
  /** The name of the part that holds a picture. */
  readonly media: (picture: ArtPicture) => string;
  /** The name of the part of a chart, which is made of its records. */
  readonly chart: (records: readonly BiffRecord[]) => string;
  readonly context: FormulaContext;
  /** What lies beside the workbook's own records, such as the files of objects that other programs made. */
  readonly streams: Streams;
  readonly files: EmbeddedFiles;
  readonly leftOut: LeftOut;
}

/** Objects that the window draws itself, or that stand for something else. */
const isNoObject = ({ type, isWindowPart }: SheetObject) => type === objectType.note || isWindowPart;

/** Form controls: buttons, boxes to check, lists and the like. */
const isControl = ({ type }: SheetObject) =>
  (type >= 7 && type <= 20 && type !== 8 && type !== 9) || type === 0x14;

/**
 * Shapes of these types are written with lineMarkup and carry no text.
 */
const isLine = ({ type }: ArtShape) => type === 20 || (type >= 32 && type <= 40);

/** What another program made, with its file. */
export interface HeldObject extends ObjectPicture {
  readonly picture: ArtPicture;
  readonly file: EmbeddedFile;
  readonly isIcon: boolean;
}

/**
 * Goes through the sheet's shapes in order and returns their markup, while controls and objects of
 * other programs are collected in two lists, as they are stored elsewhere. For each shape, a held
 * object is looked for first, then controls among it and its members, and only then is the rest
 * drawn. written() has to run before the lists are read, and once only, since a second run would
 * add to them again.
 */
export class DrawingWriter {
  readonly #source: DrawingSource;
  readonly #records: SheetRecords;
  readonly #sheet: SheetShapes;
  readonly #grid: SheetGeometry;
  readonly #relations: PartRelations;
  /** Form controls stand in further parts, which are made when the workbook is whole. */
  readonly controls: NewControl[] = [];
  /** Objects of other programs stand in the older drawing. */
  readonly objects: HeldObject[] = [];
  /**
   * Shapes that became controls, also members of groups, so that #object doesn't draw them or
   * count them as lost.
   */
  readonly #taken = new Set<ArtShape>();
  /**
   * Fields get their values before the body of the constructor runs, so #relations is not set yet
   * here. The functions look it up only when a link is written.
   */
  readonly #linkIds: LinkIds = {
    outside: address => this.#relations.outside('hyperlink', address),
    inside: place => this.#relations.place(place),
  };
  /**
   * Raised before use, so the first drawn object gets 2. Members of groups draw from the same
   * count, which keeps the ids of one drawing apart.
   */
  #lastId = 1;

  constructor(
    source: DrawingSource,
    records: SheetRecords,
    sheet: SheetShapes,
    grid: SheetGeometry,
    relations: PartRelations,
  ) {
    this.#source = source;
    this.#records = records;
    this.#sheet = sheet;
    this.#grid = grid;
    this.#relations = relations;
  }

  /** The content of the drawing's part; nothing when there is nothing to see. */
  written(): string {
    // Each shape is tried alone: one that fails is counted as left out and gives an empty text,
    // and the others are still written.
    const anchors = this.#sheet.shapes.map(shape => {
      const markup = tried(
        () => this.#anchored(shape),
        () => this.#missed(shape),
      );
      return markup ?? '';
    });
    return anchors.join('');
  }

  #anchored(shape: ArtShape): string {
    const object = this.#sheet.objectOf(shape);
    // Notes, parts of the window and shapes without a place are passed over without being counted
    // as left out.
    if (!shape.anchor || (object && isNoObject(object))) return '';
    const anchor = readAnchor(shape.anchor, this.#grid);
    const { x, y, cx, cy } = anchorBox(anchor, this.#grid);
    const rect = { left: x, top: y, right: x + cx, bottom: y + cy };
    // A held object ends here. Drawing it as well would show its picture twice.
    const held = object && this.#held(shape, object, rect);
    if (held) {
      this.objects.push({ ...held, anchor, frame: { x, y, cx, cy } });
      return '';
    }
    // Has to come before #object, which skips taken shapes but counts any control that is still
    // there as missed. Each leaf is tried alone, so one damaged control doesn't cost the others.
    for (const leaf of flattened({ shape, rect })) tried(() => this.#takeControl(leaf));
    const content = this.#object(shape, rect);
    // Empty content gets no anchor around it.
    return content && anchorMarkup(anchor, content);
  }

  /** Nothing for objects without a file or picture. */
  #held(
    shape: ArtShape,
    object: SheetObject,
    rect: ArtRect,
  ): Omit<HeldObject, 'anchor' | 'frame'> | undefined {
    const { streams, files, pictures } = this.#source;
    const stored = storedObject(object, streams);
    // Each step depends on the one before: stored data, then the picture that the shape names,
    // then the file. If one is missing, the shape goes on to be read as a control or drawn.
    const picture = stored && pictures(shape.properties.get(0x104)?.value ?? 0);
    const file = picture && files.of(stored);
    if (!file) return undefined;
    const { name, fill, outline } = lookOf(shape, this.#context(scaledSize(rect, undefined)));
    // A fill or outline that the look doesn't state counts as absent, just like one that is stated
    // as none.
    const isFilled = fill !== undefined && fill?.type !== 'none';
    const isLined = outline !== undefined && !outline?.none;
    return { picture, file, isIcon: stored.isIcon, name, isFilled, isLined };
  }

  /** Controls lie on the sheet itself, also those that were members of a group. */
  #takeControl({ shape, rect }: PlacedShape): void {
    const object = this.#sheet.objectOf(shape);
    const control = object && this.#control(shape, object, rect);
    // The shape isn't marked as taken, so #object decides whether it is drawn or counted.
    if (!control) return;
    this.controls.push(control);
    this.#taken.add(shape);
  }

  #control(shape: ArtShape, object: SheetObject, rect: ArtRect): NewControl | undefined {
    const { fonts, palette, context, streams } = this.#source;
    // An object that isn't a form control by its type may still be a check box of another program,
    // whose state lies in the stream read here.
    if (!isControl(object)) return readEmbeddedCheckBox(object, rect, streams.read('Ctls'), context);
    // Drops the first two characters of the palette's colour; readControl puts the "#" before the
    // rest.
    const colorOf = (index: number) => paletteColor(index, palette)?.slice(2);
    return readControl(object, rect, this.#sheet.textOf(shape), { fonts, colorOf, context });
  }

  /** Nothing for what can't be shown, which is counted. Members of a group have its `scale`. */
  #object(shape: ArtShape, rect: ArtRect, scale?: ShapeSize): string {
    if (this.#taken.has(shape)) return '';
    const object = this.#sheet.objectOf(shape);
    // A control that gets this far could not be read by #takeControl. It is counted, not drawn as
    // a plain shape.
    if (object && isControl(object)) {
      this.#missed(shape);
      return '';
    }
    // Taken before anything is written, so a group has a lower number than its members. A shape
    // that comes to nothing uses up its number too.
    const id = ++this.#lastId;
    // The frame as it lies before it is turned. The look's size, the written frame and the scale
    // of members all start from it.
    const own = unturned(rect, rotationOf(shape));
    const look = lookOf(shape, this.#context(scaledSize(own, scale)));
    const click = clickMarkup(shape, this.#linkIds);
    const drawn = { id, look, frame: frameOf(own), click };
    if (object?.type === objectType.chart) {
      const chart = this.#records.partBehind(object.record);
      // The error ends in the caller's #missed, which counts a chart. In a group it costs only
      // this member.
      if (!chart) throw new Error('The chart is gone');
      const part = this.#source.chart(chart);
      return chartMarkup(drawn, this.#relations.part('chart', part));
    }
    if (shape.members) {
      // Members are placed in the group's own space. A group that states none uses its outer frame
      // as that space.
      const space = shape.space ?? rect;
      // The scale from outside is passed on, so groups within groups add up their scales.
      const within = scaleWithin(space, own, scale);
      const members = shape.members.map(member => this.#member(member, within)).join('');
      // A group of which no member could be drawn leaves nothing behind.
      return members && groupMarkup(drawn, frameOf(space), members);
    }
    // An object that is a picture by its type comes in here even with number 0, so that it is
    // counted as a missing picture and not drawn as an empty shape.
    const number = shape.properties.get(0x104)?.value ?? 0;
    if (number > 0 || object?.type === objectType.picture) {
      const picture = this.#picture(number);
      const isEmbedded = object !== undefined && embeddedObject(object) !== undefined;
      // An embedded object that wasn't held earlier: with a picture it can still be seen and
      // counts as "embedded", without one it counts among the lost objects.
      if (isEmbedded) this.#source.leftOut.add(picture ? 'embedded' : 'objects');
      else if (!picture) this.#source.leftOut.add('pictures');
      return picture ? pictureMarkup(drawn, picture) : '';
    }
    if (isLine(shape)) return lineMarkup(drawn);
    // Drawn words go before the text that the object holds, which is not used when they are there.
    const words = drawnWords(shape, look);
    if (words) return shapeMarkup({ ...drawn, look: words.look }, words.paragraphs, false);
    const text = this.#sheet.textOf(shape);
    if (!text?.text) return shapeMarkup(drawn, '', false);
    const { fonts, palette } = this.#source;
    const letters = paragraphs(text, fonts, index => paletteColor(index, palette)?.slice(2));
    // Laid over the look below, so what the text says about its body wins over the shape's look.
    const body = objectTextBody(text, shape.properties);
    return shapeMarkup({ ...drawn, look: { ...look, ...body } }, letters, shape.type === 202);
  }

  #member(shape: ArtShape, scale: ShapeSize): string {
    // Members are tried one by one, so a damaged one is counted and the rest of the group stays. A
    // member without a box gives nothing and isn't counted.
    const written = tried(
      () => (shape.box ? this.#object(shape, shape.box, scale) : ''),
      () => this.#missed(shape),
    );
    return written ?? '';
  }

  #context(size: ShapeSize): LookContext {
    return {
      // Numbers of the palette, however they are marked.
      color: value => {
        // Only the low byte is the palette number: 0x0800000a looks up 10. A number without a
        // colour gives no colour.
        const color = paletteColor(value & 0xff, this.#source.palette);
        return color && `#${color.slice(2)}`;
      },
      picture: number => this.#picture(number),
      size,
    };
  }

  #picture(number: number): string | undefined {
    const picture = number > 0 ? this.#source.pictures(number) : undefined;
    // The relation is made only when the picture exists, and the name that it gets goes into the
    // markup.
    return picture && this.#relations.part('image', this.#source.media(picture));
  }

  #missed(shape: ArtShape): void {
    // A shape without an object of its own, or with one of another type, counts among "objects".
    const type = this.#sheet.objectOf(shape)?.type;
    if (type === objectType.chart) this.#source.leftOut.add('charts');
    else if (type === objectType.picture) this.#source.leftOut.add('pictures');
    else this.#source.leftOut.add('objects');
  }
}

/**
 * Turns two corners into a corner and a size. Corners in the wrong order give a size of 0, which
 * keeps negative sizes out of the markup.
 */
const frameOf = ({ left, top, right, bottom }: ArtRect): Frame => ({
  x: left,
  y: top,
  cx: Math.max(0, right - left),
  cy: Math.max(0, bottom - top),
});
