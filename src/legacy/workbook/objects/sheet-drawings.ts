// The parts that hold what lies on a sheet: its drawing, its notes and their boxes.
import type { StagedParts } from '#core/package/staged-parts.ts';
import { builtInFormatCode } from '#formats/locale/built-in-formats.ts';
import { Media } from '#legacy/art/media.ts';
import { ArtPictures, pictureStore } from '#legacy/art/pictures.ts';
import { readProperties } from '#legacy/art/properties.ts';
import { ART, artRecords, inside } from '#legacy/art/records.ts';
import { tried } from '#legacy/shared/bytes.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import { attributes, attributeText } from '#legacy/shared/markup.ts';
import { PartRelations } from '#legacy/shared/part-relations.ts';
import { chartPart } from '#legacy/workbook/charts/chart-markup.ts';
import type { OldBook } from '#legacy/workbook/read/book.ts';
import { PartRecords, type SheetRecords } from '#legacy/workbook/read/sheet-records.ts';
import type { BiffRecord } from '#legacy/workbook/records/biff-records.ts';
import { joinedData } from '#legacy/workbook/records/biff-records.ts';
import { bookPalette, paletteColor } from '#legacy/workbook/write/colors.ts';
import { chartPageMarkup } from '#legacy/workbook/write/page.ts';
import type { NewControl } from '#xlsx/edit/controls/insert-control.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { type DrawingSource, DrawingWriter, type HeldObject } from './drawing-writer.ts';
import { commentsMarkup, type Note, noteBox, readNotes } from './notes.ts';
import { chartMarkup } from './object-markup.ts';
import { objectPicture, olderDrawing, shapesInBlock } from './older-drawing.ts';
import { sheetGrid } from './sheet-grid.ts';
import { readSheetShapes } from './sheet-objects.ts';

/** Of a sheet of paper that lies on its side; the window fits the chart into itself. */
const chartSheetSize = { cx: 9_296_400, cy: 6_067_425 };

const ooxml = 'application/vnd.openxmlformats-officedocument.';
const encoded = (markup: string) => new TextEncoder().encode(markup);

export class SheetDrawings {
  readonly #book: OldBook;
  readonly #parts: StagedParts;
  readonly #source: DrawingSource;
  /** Form controls, by the sheets that they lie on. */
  readonly controls = new Map<SheetRecords, readonly NewControl[]>();
  #nextBlock = 1;

  constructor(
    book: OldBook,
    parts: StagedParts,
    { streams, files }: Pick<DrawingSource, 'streams' | 'files'>,
    leftOut: LeftOut,
  ) {
    this.#book = book;
    this.#parts = parts;
    const group = tried(() => sharedDrawing(book)) ?? { store: new Uint8Array(), defaults: undefined };
    const media = new Media(parts, 'xl');
    this.#source = {
      fonts: book.fonts,
      palette: bookPalette(book.palette),
      defaults: group.defaults,
      pictures: pictureStore(group.store, undefined, new ArtPictures()),
      media: picture => media.nameOf(picture),
      chart: records => this.#chart(records),
      context: book.context,
      streams,
      files,
      leftOut,
    };
  }

  #chart(records: readonly BiffRecord[]): string {
    const { fonts, palette } = this.#source;
    const { context, formats, date1904 } = this.#book;
    const formatCode = (index: number) => formats.get(index) ?? builtInFormatCode(index);
    const markup = chartPart(records, { fonts, palette, context, formatCode, date1904 });
    return this.#parts.add('xl/charts/chart1.xml', encoded(markup), `${ooxml}drawingml.chart+xml`);
  }

  /** A sheet that is one chart: gives the name of its part. Fails when the chart can't be shown. */
  addChartSheet(records: readonly BiffRecord[], isFront: boolean): string {
    const own = new PartRelations();
    const frame = chartMarkup(
      { id: 2, look: {}, frame: { x: 0, y: 0, ...chartSheetSize } },
      own.part('chart', this.#chart(records)),
    );
    const { cx, cy } = chartSheetSize;
    const anchor = `<xdr:absoluteAnchor><xdr:pos x="0" y="0"/><xdr:ext cx="${cx}" cy="${cy}"/>${frame}<xdr:clientData/></xdr:absoluteAnchor>`;
    const relations = new PartRelations();
    const drawing = relations.part('drawing', this.#drawing(anchor, own));
    const views = `<sheetViews><sheetView${isFront ? ' tabSelected="1"' : ''} zoomToFit="1" workbookViewId="0"/></sheetViews>`;
    const setup = chartPageMarkup(new PartRecords(records));
    const markup = `<chartsheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><sheetPr/>${views}${setup}<drawing r:id="${drawing}"/></chartsheet>`;
    const name = this.#parts.add(
      'xl/chartsheets/sheet1.xml',
      encoded(markup),
      `${ooxml}spreadsheetml.chartsheet+xml`,
    );
    relations.store(this.#parts, name);
    return name;
  }

  #drawing(content: string, relations: PartRelations): string {
    const markup = `<xdr:wsDr xmlns:xdr="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">${content}</xdr:wsDr>`;
    const name = this.#parts.add('xl/drawings/drawing1.xml', encoded(markup), `${ooxml}drawing+xml`);
    relations.store(this.#parts, name);
    return name;
  }

  /** Adds the parts, and gives the elements by which the sheet names them. */
  add(sheet: SheetRecords, relations: PartRelations): string {
    const shapes = readSheetShapes(sheet, this.#source.defaults);
    if (shapes.shapes.length === 0) return '';
    const grid = sheetGrid(sheet, this.#book.fonts[0]);
    const own = new PartRelations();
    const writer = new DrawingWriter(this.#source, sheet, shapes, grid, own);
    const content = writer.written();
    if (writer.controls.length > 0) this.controls.set(sheet, writer.controls);
    let elements = '';
    if (content) elements += `<drawing r:id="${relations.part('drawing', this.#drawing(content, own))}"/>`;
    const notes = readNotes(sheet, shapes);
    if (notes.length > 0) this.#addTexts(notes, relations);
    return elements + this.#olderDrawing(notes, writer.objects, grid, relations);
  }

  #addTexts(notes: readonly Note[], relations: PartRelations): void {
    const texts = encoded(commentsMarkup(notes, this.#book.fonts));
    const comments = this.#parts.add('xl/comments1.xml', texts, `${ooxml}spreadsheetml.comments+xml`);
    relations.part('comments', comments);
  }

  /** The boxes of notes and the pictures of objects, with the elements by which the sheet names them. */
  #olderDrawing(
    notes: readonly Note[],
    objects: readonly HeldObject[],
    grid: SheetGeometry,
    relations: PartRelations,
  ): string {
    if (notes.length + objects.length === 0) return '';
    const first = this.#nextBlock * shapesInBlock + 1;
    const own = new PartRelations();
    const colorOf = (value: number) => {
      const color = paletteColor(value & 0xff, this.#source.palette);
      return color && `#${color.slice(2)}`;
    };
    const boxes = notes.map((note, index) => noteBox(note, grid, first + index, colorOf));
    const firstObject = first + notes.length;
    const pictures = objects.map((object, index) =>
      objectPicture(object, own.part('image', this.#source.media(object.picture)), firstObject + index),
    );
    const shapes = [...boxes, ...pictures];
    const markup = encoded(olderDrawing(shapes, this.#nextBlock));
    this.#nextBlock += Math.ceil((shapes.length + 1) / shapesInBlock);
    const drawing = this.#parts.add('xl/drawings/vmlDrawing1.vml', markup, `${ooxml}vmlDrawing`);
    own.store(this.#parts, drawing);
    const named = objects.map(({ file, isIcon }, index) => {
      const values = attributes({
        progId: attributeText(file.program),
        dvAspect: isIcon && 'DVASPECT_ICON',
        shapeId: firstObject + index,
        'r:id': relations.part(file.kind, file.part),
      });
      return `<oleObject${values}/>`;
    });
    const list = named.length > 0 ? `<oleObjects>${named.join('')}</oleObjects>` : '';
    return `<legacyDrawing r:id="${relations.part('vmlDrawing', drawing)}"/>${list}`;
  }
}

/** What all sheets have in common: pictures, and how objects look that don't say it. */
function sharedDrawing({ drawingGroup }: OldBook) {
  const [first, ...more] = drawingGroup;
  // Large groups go on in further records of their own kind, and these in others.
  const data = joinedData({
    type: 0,
    at: 0,
    data: first?.data ?? new Uint8Array(),
    continues: [
      ...(first?.continues ?? []),
      ...more.flatMap(({ data: own, continues }) => [own, ...continues]),
    ],
  });
  const group = inside(artRecords(data), ART.drawingGroup);
  const store = group.find(({ type }) => type === ART.pictureStore)?.body ?? new Uint8Array();
  return { store, defaults: readProperties(group) };
}
