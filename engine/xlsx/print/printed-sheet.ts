// One worksheet as printed pages. The plan is made at once; each page is laid out when it is asked for.
import { intersectBox } from '#painting/scene/affine.ts';
import { translatedWithClips } from '#painting/scene/move-primitive.ts';
import type { Box, Primitive, Scene } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { pointsPerPixel } from '#types/units.ts';
import type { CellLook } from '#xlsx/display/cell-text.ts';
import { noteBoxes } from '#xlsx/drawings/note-boxes.ts';
import { sheetObjects } from '#xlsx/drawings/sheet-objects.ts';
import { CellSource, type SheetRules } from '#xlsx/grid/cells/cell-source.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { mirroredPrimitive } from '#xlsx/grid/window/mirror.ts';
import { movedPrimitive, scaledPrimitive, sheetScene } from '#xlsx/grid/window/sheet-scene.ts';
import { columnName, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { blackText, plainRules } from './black-and-white.ts';
import type { HeaderFields } from './headers/header-codes.ts';
import { type HeaderLook, headerFooterPrimitives, headerLook } from './headers/place-headers.ts';
import { notePages } from './note-pages.ts';
import type { PageSetup, PrintedErrors } from './page-setup.ts';
import { paperGeometry, scaledGeometry } from './paper-geometry.ts';
import { headingRoom, type PagePlan, pageCount, plannedPage, type Segment } from './plan-pages.ts';
import { printedPageSetup, withContinuedLabels } from './printed-reports.ts';
import { planSheet } from './sheet-plan.ts';

export interface PrintOptions {
  /** In pixels at 100 %. */
  readonly geometry: SheetGeometry;
  readonly measure: TextMeasurer;
  readonly text: CellLook;
  readonly rules?: SheetRules;
  /**
   * Page, page count and sheet name are missing here because `page` fills them in for each page.
   */
  readonly fields: Omit<HeaderFields, 'page' | 'pages' | 'sheet'>;
  /** The window shows all notes; else those that always show are printed. */
  readonly showsNotes?: boolean;
}

/** Something between the margins of a page; `object` tells from where to where its object reaches. */
interface BodyPart {
  readonly primitive: Primitive;
  /**
   * Missing for cells and headings. Where it is present, a sheet that runs from right to left
   * moves the primitive to the other side without mirroring it.
   */
  readonly object?: { readonly x: number; readonly width: number };
}

/** Something over the cells: a picture, a chart, the box of a note. */
interface PrintedObject {
  /**
   * In points from the corner of the sheet, not of a page; `#part` takes the start of the page's
   * range off it.
   */
  readonly box: Box;
  readonly primitives: readonly Primitive[];
}

/**
 * A setting without an entry gives undefined, and the constructor then leaves the texts of errors
 * as they are.
 */
const errorTexts: Readonly<Partial<Record<PrintedErrors, string>>> = { blank: '', dash: '--', NA: '#N/A' };

/**
 * Moves primitives together with what is known of their objects. The translated primitives are
 * matched to their parts by index, so their order has to stay the same. Just `x` of the object is
 * carried along, as `#fromRight` needs nothing else.
 */
function movedParts(parts: readonly BodyPart[], x: number, y: number): readonly BodyPart[] {
  if (x === 0 && y === 0) return parts;
  const primitives = translatedWithClips(
    parts.map(({ primitive }) => primitive),
    x,
    y,
  );
  return parts.map(({ object }, at) => ({
    primitive: primitives[at]!,
    ...(object && { object: { ...object, x: object.x + x } }),
  }));
}

export class PrintedSheet {
  /**
   * Fixed once the constructor has run; the scale, the page count and the rows and columns of each
   * page are read from it.
   */
  readonly plan: PagePlan;
  /** With the pages of notes that follow those of the cells. */
  readonly count: number;
  readonly #book: Workbook;
  readonly #sheet: Sheet;
  readonly #options: PrintOptions;
  readonly #rules: SheetRules | undefined;
  readonly #look: GridLook;
  readonly #objects: readonly PrintedObject[];
  readonly #header: HeaderLook;
  /**
   * One list of primitives for each page of notes, placed from the corner within the margins like
   * the body of a page of cells. Empty unless notes are printed at the end.
   */
  readonly #notes: readonly (readonly Primitive[])[];
  /**
   * Filled by `#scaledObjects` when a scaled page is first laid out.
   */
  #scaled: readonly PrintedObject[] | undefined;

  /**
   * Prepares all that the pages share. The paper geometry comes first, because the plan is made
   * from it, and the plan's scale then sets the size of cells, lines and headers. A caller that
   * has its own choices for this print passes a `setup`; otherwise the sheet's own is used.
   */
  constructor(book: Workbook, sheet: Sheet, options: PrintOptions, setup = printedPageSetup(book, sheet)) {
    const { geometry, measure, showsNotes = false } = options;
    const points = paperGeometry(book, sheet, geometry, measure);
    // Notes that show can reach beyond the cells, so the plan has to know whether they are shown.
    this.plan = planSheet(book, sheet, points, { setup, measure, showsNotes });
    this.#notes = setup.notes === 'atEnd' ? notePages(book, sheet, setup, measure) : [];
    this.count = pageCount(this.plan) + this.#notes.length;
    this.#book = book;
    this.#sheet = sheet;
    this.#options = options;
    // The plan's scale is in percent: 50 gives a factor of 0.5.
    const factor = this.plan.scale / 100;
    const errorText = errorTexts[setup.errors];
    this.#rules = setup.blackAndWhite ? plainRules(options.rules) : options.rules;
    // Already at the scale of the page: starts and sizes from this geometry are points on paper.
    // The objects below are built at full size instead and are scaled later.
    this.#look = {
      book,
      sheet,
      cells: new CellSource(book, sheet, this.#rules),
      geometry: scaledGeometry(points, factor),
      scale: pointsPerPixel * factor,
      hairline: pointsPerPixel * factor,
      measure,
      text: errorText === undefined ? options.text : { ...options.text, errorText },
      gridlines: setup.gridlines,
      wholeUnits: false,
    };
    const places = {
      geometry: points,
      pointsPerUnit: 1,
      measure,
      ...(options.text.locale && { locale: options.text.locale }),
    };
    // Both notes and drawings use the unscaled `places`, so that `#scaledObjects` can treat them
    // alike.
    const shownNotes = setup.notes === 'asDisplayed' ? noteBoxes(book, sheet, showsNotes, places) : [];
    this.#objects = [
      ...sheetObjects(book, sheet, { ...places, onPaper: true, namesPhotos: true }),
      ...shownNotes,
    ];
    this.#header = headerLook(book, sheet, measure, factor);
  }

  get setup(): PageSetup {
    return this.plan.setup;
  }

  /** `first` is the number of the job's first page, `pages` that of all its pages. */
  page(index: number, number: number, pages: number): Scene {
    // Pages of cells come first. With 6 of them and 2 pages of notes, index 6 finds no planned
    // page and takes the first page of notes, and index 8 finds neither and throws.
    const planned = plannedPage(this.plan, index);
    const body = planned
      ? this.#body(planned.rows, planned.columns)
      : this.#notes[index - pageCount(this.plan)];
    if (!body) throw new Error(`The sheet has no page ${index + 1}`);
    const { setup } = this;
    const { paper, margins } = setup;
    // `number` and `pages` count over the whole job, whereas `index` counts within this sheet. The
    // header is therefore told of a first page by `index`, even if the sheet begins at page 7 of
    // the job.
    const fields = { ...this.#options.fields, page: number, pages, sheet: this.#sheet.name };
    return {
      width: paper.width,
      height: paper.height,
      units: 'pt',
      primitives: [
        ...translatedWithClips(body, margins.left, margins.top),
        ...headerFooterPrimitives(setup, this.#header, fields, index === 0),
      ],
      diagnostics: [],
      label: `${this.#sheet.name} page ${number}`,
      fontHinting: false,
    };
  }

  /** Titles, headings and cells, from the corner within the margins. */
  #body(rows: Segment, columns: Segment): readonly Primitive[] {
    const { titleRows, titleColumns, headings, centeredAcross, centeredDown, paper, margins } = this.setup;
    const { geometry } = this.#look;
    // Puts the titles before a segment that begins after them. With title rows 1 to 2, a page of
    // rows 53 to 104 gets both bands, while a page of rows 1 to 52 stays as it is, since it
    // already contains the titles.
    const bands = (segment: Segment, titles: typeof titleRows): readonly Segment[] =>
      titles && segment[0] > titles.last ? [[titles.first, titles.last], segment] : [segment];
    const scale = this.plan.scale / 100;
    // Headings take their room at the top and left before anything is placed, and they shrink with
    // the page.
    const [room, above] = headings ? [headingRoom.width * scale, headingRoom.height * scale] : [0, 0];
    const parts: BodyPart[] = [];
    let y = above;
    let right = room;
    for (const [top, bottom] of bands(rows, titleRows)) {
      let x = room;
      for (const [left, last] of bands(columns, titleColumns)) {
        const part = this.#part({ top, left, bottom, right: last });
        parts.push(...movedParts(part, x, y));
        if (headings) {
          const shown = this.#headings([top, bottom], [left, last], x, y, room, above);
          parts.push(...shown.map(primitive => ({ primitive })));
        }
        // The next band starts where this one ends, so titles and page rows or columns join
        // without a gap, whatever lies between them on the sheet.
        x += geometry.columns.start(last + 1) - geometry.columns.start(left);
      }
      // Each row of bands ends at the same place, so the last value is the full width with
      // headings, which the centering below needs.
      right = x;
      y += geometry.rows.start(bottom + 1) - geometry.rows.start(top);
    }
    const width = paper.width - margins.left - margins.right;
    // Half of the free room: 500 points between the margins and 300 of content give 100. Content
    // that is wider than the room stays at the margin instead of moving out to the left.
    const across = centeredAcross ? Math.max((width - right) / 2, 0) : 0;
    const down = centeredDown ? Math.max((paper.height - margins.top - margins.bottom - y) / 2, 0) : 0;
    const placed = movedParts(parts, across, down);
    // Turning around comes after centering, as it reflects the finished body within the full width
    // between the margins.
    if (!this.#sheet.view.rightToLeft) return placed.map(each => each.primitive);
    return placed.map(each => this.#fromRight(each, width));
  }

  /** On the other side of the page; objects go there as they are. */
  #fromRight({ primitive, object }: BodyPart, width: number): Primitive {
    // An object from x = 100 with a width of 50 on a body 500 wide has to begin at 500 - 100 - 50
    // = 350, so it moves by 500 - 200 - 50 = 250.
    if (object) return movedPrimitive(primitive, width - 2 * object.x - object.width, 0);
    // Mirroring alone leaves the primitive on the other side of the origin; the move by the width
    // brings it back between the margins.
    return movedPrimitive(mirroredPrimitive(primitive, this.#look.measure), width, 0);
  }

  /** Cells of a range with the objects over them. */
  #part(range: Range): readonly BodyPart[] {
    const { geometry, hairline } = this.#look;
    const { primitives, width, height } = sheetScene(this.#lookFrom(range.top), range);
    const scale = this.plan.scale / 100;
    const [x, y] = [geometry.columns.start(range.left), geometry.rows.start(range.top)];
    const clip: Box = { x: 0, y: 0, width: width - hairline, height: height - hairline };
    // Both sides are at the page's scale, so they can be compared. An object that crosses a page
    // break is found on both pages and is clipped to its part on each; one that merely touches the
    // edge is left out.
    const objects = this.#scaledObjects(scale).filter(
      ({ box }) => box.x < x + width && box.x + box.width > x && box.y < y + height && box.y + box.height > y,
    );
    return [
      ...primitives.map(primitive => ({
        primitive: this.setup.blackAndWhite ? blackText(primitive) : primitive,
      })),
      ...objects.flatMap(({ box, primitives: drawn }) =>
        drawn.map(primitive => {
          // Objects are placed on the sheet as a whole, so the start of the range is taken off. A
          // clip of their own moves with them and is then narrowed to this part. Unlike the cells,
          // they do not go through `blackText`.
          const moved = movedPrimitive(primitive, -x, -y);
          return {
            primitive: { ...moved, clip: moved.clip ? intersectBox(moved.clip, clip) : clip },
            object: { x: box.x - x, width: box.width },
          };
        }),
      ),
    ];
  }

  /** The cells as a page shows them that begins with the row. */
  #lookFrom(row: number): GridLook {
    const { book, sheet } = this.#look;
    const shown = withContinuedLabels(book, sheet, row);
    // The same sheet comes back if no label has to be repeated, and the shared look with its cell
    // source can then be used again. A changed sheet needs a cell source of its own, or the page
    // would still show the old cells.
    if (shown === sheet) return this.#look;
    return { ...this.#look, sheet: shown, cells: new CellSource(book, shown, this.#rules) };
  }

  /** The objects at the page's own size, with their texts and lines. */
  #scaledObjects(scale: number): readonly PrintedObject[] {
    if (scale === 1) return this.#objects;
    // Kept for the pages that follow. One result is enough because the scale comes from the plan,
    // which does not change; a call with another scale would get the objects of the first.
    this.#scaled ??= this.#objects.map(({ box, primitives }) => ({
      box: { x: box.x * scale, y: box.y * scale, width: box.width * scale, height: box.height * scale },
      primitives: primitives.map(primitive => scaledPrimitive(primitive, scale)),
    }));
    return this.#scaled;
  }

  /**
   * Draws the numbers of a band's rows at the left edge and the letters of its columns at the top
   * edge. `x` and `y` are the corner of the band's cells, already past the room for the headings,
   * while `width` and `height` are that room.
   */
  #headings(
    [top, bottom]: Segment,
    [left, right]: Segment,
    x: number,
    y: number,
    width: number,
    height: number,
  ): Primitive[] {
    const { geometry, hairline, scale, measure } = this.#look;
    const font = { family: this.#book.normalFont.family, size: 14 * scale, color: '#000000' };
    // A framed box with its text centered by measured width. The baseline lies a third of the font
    // size below the middle: in a box 15 high with a size of 9, at 7.5 + 3 = 10.5.
    const cell = (text: string, box: Box): Primitive[] => [
      { kind: 'rect', ...box, stroke: '#000000', strokeWidth: hairline },
      {
        kind: 'text',
        text,
        font,
        x: box.x + (box.width - measure.measure(text, font)) / 2,
        y: box.y + box.height / 2 + font.size / 3,
      },
    ];
    const primitives: Primitive[] = [];
    const { rows, columns } = geometry;
    // Hidden rows get no heading. Positions are differences of starts, so the boxes line up with
    // the cells of the band wherever it begins on the sheet.
    for (let row = rows.nextVisible(top); row <= bottom; row = rows.nextVisible(row + 1)) {
      const at = y + rows.start(row) - rows.start(top);
      primitives.push(...cell(String(row), { x: 0, y: at, width, height: rows.size(row) }));
    }
    for (let column = columns.nextVisible(left); column <= right; column = columns.nextVisible(column + 1)) {
      const at = x + columns.start(column) - columns.start(left);
      primitives.push(...cell(columnName(column), { x: at, y: 0, width: columns.size(column), height }));
    }
    return primitives;
  }
}
