// Puts new tables on slides.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { type LengthUnit, toEmu } from '#pptx/edit/batch/operation.ts';
import { languageBeside } from '#pptx/edit/presentation/language.ts';
import { insertFrame } from '#pptx/edit/shapes/insert/insert-frame.ts';
import { sanitizeXmlText } from '#pptx/stored/markup/text.ts';

/** The text of a cell as a worksheet formats it. */
export interface ExcelCellFormat {
  readonly sizePt?: number | null;
  readonly fontName?: string | null;
  /** Six hexadecimal digits; black without them, and null for the color of the table's style. */
  readonly color?: string | null;
  /** Null for what the table's style says. */
  readonly bold?: boolean | null;
  readonly italic?: boolean | null;
  readonly align?: 'left' | 'center' | 'right' | null;
}

export interface TableInsert {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  readonly name?: string | null;
  readonly tableStyleId?: string | null;
  readonly firstRow?: boolean | null;
  readonly bandRow?: boolean | null;
  /** Ids that the table must not take, as if they were in use. */
  readonly retiredShapeIds?: readonly number[] | null;
  /** The texts, row by row. */
  readonly values: readonly (readonly string[])[];
  readonly columnWidths?: readonly number[];
  readonly rowHeights?: readonly number[];
  readonly excelCells?: readonly (readonly (ExcelCellFormat | null)[])[] | null;
}

/** The style that tables have unless somebody chooses another: the theme's first accent, with banded rows. */
const defaultTableStyleId = '{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}';

/** Adds a table, or puts it in the place of an empty placeholder, and gives its frame's id. */
export function insertTableIntoSlide(
  scope: EditScope,
  part: string,
  asked: string | null | undefined,
  table: TableInsert,
  unit?: LengthUnit,
  placeholderShapeId?: string | null,
): string {
  const lang = languageBeside(scope.builder, scope.text(part));
  const place = { asked, name: table.name, usualName: 'Table', placeholderShapeId };
  const retired = table.retiredShapeIds?.map(String);
  return insertFrame(scope, part, { ...place, ...(retired && { retired }) }, (id, name, ph) =>
    tableFrame(id, name, table, unit, lang, ph),
  );
}

/** The frame of a new table; it stands where the record says, on the slide or in its group. */
export function tableFrame(
  id: string,
  name: string,
  table: TableInsert,
  unit: LengthUnit | undefined,
  lang: string,
  ph?: LosslessNode,
): LosslessNode {
  const columnCount = Math.max(...table.values.map(row => row.length));
  const emu = (value: number) => toEmu(value, unit);
  const lengths = (given: readonly number[] | undefined, count: number, whole: number) =>
    given?.length === count ? given.map(emu) : distributeEmu(emu(whole), count);
  const widths = lengths(table.columnWidths, columnCount, table.width);
  const heights = lengths(table.rowHeights, table.values.length, table.height);
  const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
  const rows = table.values.map((texts, row) =>
    create(
      'a:tr',
      { h: heights[row]! },
      widths.map((_, column) => tableCell(texts[column] ?? '', lang, table.excelCells?.[row]?.[column])),
    ),
  );
  const properties = {
    ...(table.firstRow !== false && { firstRow: 1 }),
    ...(table.bandRow !== false && { bandRow: 1 }),
  };
  const style = create('a:tableStyleId', {}, [escapeText(table.tableStyleId ?? defaultTableStyleId)]);
  const data = create('a:graphicData', { uri: 'http://schemas.openxmlformats.org/drawingml/2006/table' }, [
    create('a:tbl', {}, [
      create('a:tblPr', properties, [style]),
      create(
        'a:tblGrid',
        {},
        widths.map(w => create('a:gridCol', { w })),
      ),
      ...rows,
    ]),
  ]);
  return create('p:graphicFrame', {}, [
    create('p:nvGraphicFramePr', {}, [
      create('p:cNvPr', { id, name }),
      create('p:cNvGraphicFramePr', {}, [create('a:graphicFrameLocks', { noGrp: 1 })]),
      create('p:nvPr', {}, ph ? [ph] : []),
    ]),
    create('p:xfrm', {}, [
      create('a:off', { x: emu(table.left), y: emu(table.top) }),
      create('a:ext', { cx: sum(widths), cy: sum(heights) }),
    ]),
    create('a:graphic', {}, [data]),
  ]);
}

/** A length in whole parts of at least 1; the last takes what is left. */
function distributeEmu(total: number, count: number): number[] {
  const part = Math.max(1, Math.floor(total / Math.max(count, 1)));
  return Array.from({ length: count }, (_, index) =>
    index === count - 1 ? Math.max(1, total - part * (count - 1)) : part,
  );
}

const textRun = (text: string, properties: LosslessNode) =>
  create('a:r', {}, [properties, create('a:t', {}, [escapeText(sanitizeXmlText(text))])]);

/** A cell with a text, as typed or as a worksheet formats it. */
function tableCell(text: string, lang: string, format?: ExcelCellFormat | null): LosslessNode {
  const lines = text.split(/\r\n|\r|\n/);
  const { align, ...look } = format ?? {};
  const side = align ? [create('a:pPr', { algn: sides[align] })] : [];
  // A side alone leaves the text as the table's style has it.
  const paragraphs =
    format && (!align || Object.keys(look).length > 0)
      ? lines.map(line => worksheetParagraph(line, lang, format))
      : lines.map(line =>
          create('a:p', {}, [
            ...side,
            ...(line === '' ? [] : [textRun(line, create('a:rPr', { lang }))]),
            create('a:endParaRPr', { lang }),
          ]),
        );
  return create('a:tc', {}, [
    create('a:txBody', {}, [create('a:bodyPr'), create('a:lstStyle'), ...paragraphs]),
    create('a:tcPr'),
  ]);
}

const sides = { left: 'l', center: 'ctr', right: 'r' } as const;

const solidText = (color: string) =>
  create('a:solidFill', {}, [create('a:srgbClr', { val: color.toUpperCase() })]);

function worksheetParagraph(line: string, lang: string, format: ExcelCellFormat): LosslessNode {
  const { sizePt, fontName, color, bold, italic, align } = format;
  const look = (name: string) =>
    create(
      name,
      {
        lang,
        ...(sizePt && { sz: Math.round(sizePt * 100) }),
        ...(bold !== null && { b: bold ? 1 : 0 }),
        ...(italic !== null && { i: italic ? 1 : 0 }),
        u: 'none',
        strike: 'noStrike',
        dirty: 0,
      },
      [
        ...(color === null ? [] : [solidText(color ?? '000000')]),
        create('a:effectLst'),
        ...(fontName ? [create('a:latin', { typeface: fontName })] : []),
      ],
    );
  return create('a:p', {}, [
    create('a:pPr', { algn: sides[align ?? 'left'], fontAlgn: 'b' }, [create('a:buNone')]),
    ...(line === '' ? [] : [textRun(line, look('a:rPr'))]),
    look('a:endParaRPr'),
  ]);
}
