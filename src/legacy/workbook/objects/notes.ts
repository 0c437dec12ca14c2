// Notes of cells: their texts, and the boxes in which they show, which new workbooks keep in an older markup of shapes.
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { fillOf } from '#legacy/art/look.ts';
import type { ArtShape } from '#legacy/art/shape.ts';
import { tried, u16 } from '#legacy/shared/bytes.ts';
import { fontIndex, type OldFont } from '#legacy/workbook/read/looks.ts';
import type { SheetRecords } from '#legacy/workbook/read/sheet-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { longText } from '#legacy/workbook/records/texts.ts';
import { fontMarkup } from '#legacy/workbook/write/styles.ts';
import { noteType } from '#xlsx/edit/notes/note-drawing.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import { anchorBox, readAnchor } from './anchors.ts';
import type { ObjectText } from './object-text.ts';
import { anchorText, placeStyle } from './older-drawing.ts';
import type { SheetShapes } from './sheet-objects.ts';

export interface Note {
  readonly row: number;
  readonly col: number;
  readonly author: string;
  readonly isShown: boolean;
  readonly text: ObjectText | undefined;
  readonly shape: ArtShape | undefined;
}

const shown = 2;

/** A cell has one note; the last record of it holds. */
export function readNotes(sheet: SheetRecords, shapes: SheetShapes): readonly Note[] {
  const boxes = new Map(
    shapes.shapes.flatMap(shape => {
      const object = shapes.objectOf(shape);
      return object ? [[object.id, shape] as const] : [];
    }),
  );
  const notes = new Map<string, Note>();
  for (const { data } of sheet.all(sheetRecord.note)) {
    const note = tried((): Note => {
      const shape = boxes.get(u16(data, 6));
      return {
        row: u16(data, 0),
        col: u16(data, 2),
        isShown: (u16(data, 4) & shown) !== 0,
        author: longText(data, 8).text.replace(/\0.*$/s, ''),
        text: shape && shapes.textOf(shape),
        shape,
      };
    });
    if (note) notes.set(cellAddress(note.row + 1, note.col + 1), note);
  }
  return [...notes.values()].sort((one, other) => one.row - other.row || one.col - other.col);
}

const textElement = (text: string) => `<t xml:space="preserve">${escapeText(escapedText(text))}</t>`;

function richText({ text, runs }: ObjectText, fonts: readonly OldFont[]): string {
  const starts = runs.length > 0 ? runs : [{ at: 0, font: -1 }];
  const pieces = starts.map(({ at, font }, index) => {
    const piece = text.slice(index === 0 ? 0 : at, starts[index + 1]?.at ?? text.length);
    const look = fonts[fontIndex(font)];
    return piece && `<r>${look ? `<rPr>${fontMarkup(look, 'rFont')}</rPr>` : ''}${textElement(piece)}</r>`;
  });
  return pieces.join('') || textElement('');
}

/** The list of texts with their authors. */
export function commentsMarkup(notes: readonly Note[], fonts: readonly OldFont[]): string {
  const authors = [...new Set(notes.map(({ author }) => author))];
  const list = notes.map(({ row, col, author, text }) => {
    const ref = cellAddress(row + 1, col + 1);
    const content = text ? richText(text, fonts) : textElement('');
    return `<comment ref="${ref}" authorId="${authors.indexOf(author)}"><text>${content}</text></comment>`;
  });
  const names = authors.map(name => `<author>${escapeText(escapedText(name))}</author>`);
  return `<comments xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><authors>${names.join('')}</authors><commentList>${list.join('')}</commentList></comments>`;
}

const usualFill = '#ffffe1';

/** The box in which a note shows. */
export function noteBox(
  { row, col, isShown, shape }: Note,
  grid: SheetGeometry,
  id: number,
  colorOf: (value: number) => string | undefined,
): string {
  const anchor = shape?.anchor && tried(() => readAnchor(shape.anchor!, grid));
  const place = anchor
    ? anchorText(anchor)
    : [col + 1, 15, Math.max(row - 1, 0), 10, col + 3, 31, row + 4, 1].join(', ');
  const frame = anchor ? anchorBox(anchor, grid) : { x: 0, y: 0, cx: 1_371_600, cy: 752_475 };
  const style = `${placeStyle(frame, id)};visibility:${isShown ? 'visible' : 'hidden'}`;
  const context = { color: colorOf, picture: () => undefined };
  const fill = shape && fillOf(shape.properties, context, true);
  const color = fill?.type === 'solid' && /^#\w{6}$/.test(fill.color ?? '') ? fill.color! : usualFill;
  return `<v:shape id="_x0000_s${id}" type="#${noteType.id}" style="${escapeXml(style)}" fillcolor="${color.toLowerCase()}" o:insetmode="auto"><v:fill color2="${color.toLowerCase()}"/><v:shadow on="t" color="black" obscured="t"/><v:path o:connecttype="none"/><v:textbox style="mso-direction-alt:auto"><div style="text-align:left"/></v:textbox><x:ClientData ObjectType="Note"><x:MoveWithCells/><x:SizeWithCells/><x:Anchor>${place}</x:Anchor><x:AutoFill>False</x:AutoFill><x:Row>${row}</x:Row><x:Column>${col}</x:Column>${isShown ? '<x:Visible/>' : ''}</x:ClientData></v:shape>`;
}
