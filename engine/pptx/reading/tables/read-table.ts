// Reads a table: its grid, its cells with their text, and the style that it names.
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  children,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { readEffects, splitOpacity } from '#drawing/effects/read-effects.ts';
import { readBevel } from '#drawing/effects/read-three-d.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import { readOutline } from '#drawing/fills/read-outline.ts';
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import type {
  CellLinkSpan,
  CellTextGradient,
  SlideTable,
  SlideTableBorder,
  SlideTableCell,
  SlideTableRow,
  TableStyle,
} from '#pptx/deck-model/table.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { withPicture } from '#pptx/reading/shapes/appearance.ts';
import { type LevelSource, LevelStyles, type TextLevel } from '#text/reading/level-styles.ts';
import { readTextLines } from '#text/reading/lines.ts';
import { emuPerPoint } from '#types/units.ts';

/** The look of a level without its color: in tables that is the table style's to give. */
class Uncolored implements LevelSource {
  readonly #below: LevelSource;

  constructor(below: LevelSource) {
    this.#below = below;
  }

  /**
   * Removes `color` and `themeColor` by destructuring into a new object, so the level of the
   * source below isn't changed. A color that a cell's text still ends up with was therefore stated
   * above this layer: in the cell's own `lstStyle`, a paragraph or a run.
   */
  level(index: number): TextLevel {
    const { characters, paragraph } = this.#below.level(index);
    const { color: _, themeColor: __, ...look } = characters;
    return { characters: look, paragraph };
  }
}

/**
 * Lines of a table style are measured in EMU, while the borders that `readBorder` returns are in
 * points. This one is one point wide.
 */
const thinLine = { color: '#000000', widthEmu: emuPerPoint };
/**
 * One shared object for tables that get the plain grid, so changing it for one table would change
 * the others too.
 */
const grid: TableStyle = {
  id: '',
  name: '',
  parts: {
    wholeTbl: {
      borders: {
        left: thinLine,
        right: thinLine,
        top: thinLine,
        bottom: thinLine,
        insideH: thinLine,
        insideV: thinLine,
      },
    },
  },
};

/** A table that names no style shows a plain grid, unless its cells say something of their lines. */
function styleWithout(rows: readonly SlideTableRow[]): TableStyle | undefined {
  // A cell speaks of its lines either by a border that was read or by a side switched off with
  // `noFill`. Diagonal lines don't count here.
  const isSilent = (cell: SlideTableCell) =>
    !(cell.borderLeft ?? cell.borderRight ?? cell.borderTop ?? cell.borderBottom) &&
    !Object.values(cell.borderNone).includes(true);
  // A single cell that speaks takes the grid from the whole table. A table without rows passes the
  // test and gets the grid.
  return rows.every(({ cells }) => cells.every(isSilent)) ? grid : undefined;
}

/** The table of a `tbl` element. `styles` is how its text looks unless the table says otherwise. */
export function readTable(table: XmlNode, styles: LevelSource, context: PartContext): SlideTable {
  const properties = child(table, 'tblPr');
  // A missing flag and a missing `tblPr` both read as false, so the seven flags of the result are
  // present in either case.
  const flag = (name: string) => booleanAttr(properties, name) ?? false;
  const styleId = textContent(child(properties, 'tableStyleId')).trim();
  // The rows have to be read before the style is chosen, because `styleWithout` looks at the
  // borders found in their cells.
  const rowData = children(table, 'tr').map(row => readRow(row, new Uncolored(styles), context));
  // An id that can't be resolved leaves `tableStyle` out but keeps `tableStyleId`. The plain grid
  // is not used in its place, since the table did name a style.
  const style = styleId === '' ? styleWithout(rowData) : context.tableStyles.get(styleId, context);
  const fill = withPicture(readFill(properties, context.colors), context);
  const effects = readEffects(properties, context.colors);
  const columns = children(child(table, 'tblGrid'), 'gridCol');
  // Widths go from EMU to points: a `w` of 914400 divided by 12700 gives 72. A column without `w`
  // gets width 0 but keeps its place in the list.
  return {
    columnWidths: columns.map(column => numberAttr(column, 'w', 0) / emuPerPoint),
    rowData,
    firstRow: flag('firstRow'),
    lastRow: flag('lastRow'),
    firstCol: flag('firstCol'),
    lastCol: flag('lastCol'),
    bandRow: flag('bandRow'),
    bandCol: flag('bandCol'),
    rtl: flag('rtl'),
    ...(fill && { fill }),
    ...(effects && { effects }),
    ...(styleId && { tableStyleId: styleId }),
    ...(style && { tableStyle: style }),
  };
}

function readRow(row: XmlNode, styles: LevelSource, context: PartContext): SlideTableRow {
  // Cells covered by a merge stay in the list, marked by `isMerged`, so that a cell's index still
  // matches its grid column. A row without `h` gets height 0.
  return {
    height: numberAttr(row, 'h', 0) / emuPerPoint,
    cells: children(row, 'tc').map(cell => readCell(cell, styles, context)),
  };
}

/**
 * Collects what may be missing in `read`, drops the undefined entries, and spreads the rest over
 * the fields that a cell has in any case.
 */
function readCell(cell: XmlNode, styles: LevelSource, context: PartContext): SlideTableCell {
  const properties = child(cell, 'tcPr');
  const body = child(cell, 'txBody');
  // The cell's own `lstStyle` is laid over the colorless styles of the table. A cell without
  // `txBody` gets no paragraphs and thus an empty text.
  const paragraphs = body
    ? readTextLines(body, new LevelStyles(styles, child(body, 'lstStyle'), context), context)
    : [];
  // Keeps a stated 0 apart from a missing attribute: `marL="0"` gives a margin of 0, while a
  // missing `marL` gives undefined and the key is dropped below.
  const points = (name: string) => {
    const emu = numberAttr(properties, name);
    return emu === undefined ? undefined : emu / emuPerPoint;
  };
  const bevel = child(child(properties, 'cell3D'), 'bevel');
  // The value `horz` is ordinary text direction, so further down it is treated like a missing
  // attribute.
  const vertical = attrIfAny(properties, 'vert');
  // The loose type allows undefined values and deletion, but the compiler doesn't compare these
  // keys with `SlideTableCell`. A renamed field has to be changed here by hand.
  const read: Record<string, unknown> = {
    fill: withPicture(readFill(properties, context.colors), context),
    borderLeft: readBorder(child(properties, 'lnL'), context),
    borderRight: readBorder(child(properties, 'lnR'), context),
    borderTop: readBorder(child(properties, 'lnT'), context),
    borderBottom: readBorder(child(properties, 'lnB'), context),
    borderDiagonalDown: readBorder(child(properties, 'lnTlToBr'), context),
    borderDiagonalUp: readBorder(child(properties, 'lnBlToTr'), context),
    marginLeftPt: points('marL'),
    marginRightPt: points('marR'),
    marginTopPt: points('marT'),
    marginBottomPt: points('marB'),
    verticalAlign: anchors[attr(properties, 'anchor')],
    anchorCtr: booleanAttr(properties, 'anchorCtr') || undefined,
    textDirection: vertical === 'horz' ? undefined : vertical,
    textOverflow: attrIfAny(properties, 'horzOverflow'),
    bevel: readBevel(bevel),
    ...summaryOf(paragraphs),
    ...linksOf(paragraphs),
  };
  // Leaves keys out instead of holding undefined, so that a key's presence means the cell states
  // something. Values such as 0 and false survive; `anchorCtr` turns false into undefined
  // beforehand.
  for (const key of Object.keys(read)) if (read[key] === undefined) delete read[key];
  // Paragraphs become lines of `text`: two paragraphs "A" and "B" give "A\nB". A missing
  // `gridSpan` or `rowSpan` means that the cell covers one column or row.
  return {
    text: paragraphs.map(line => line.text).join('\n'),
    paragraphs,
    isMerged: booleanAttr(cell, 'hMerge') === true || booleanAttr(cell, 'vMerge') === true,
    colspan: numberAttr(cell, 'gridSpan', 1),
    rowspan: numberAttr(cell, 'rowSpan', 1),
    borderNone: {
      left: isOff(properties, 'lnL'),
      right: isOff(properties, 'lnR'),
      top: isOff(properties, 'lnT'),
      bottom: isOff(properties, 'lnB'),
    },
    ...read,
  };
}

/**
 * An anchor that isn't listed gives undefined, so `verticalAlign` is left out of the cell and no
 * default is put in.
 */
const anchors: Readonly<Record<string, SlideTableCell['verticalAlign']>> = {
  t: 'top',
  ctr: 'middle',
  b: 'bottom',
};

/**
 * Tells a side that is switched off from one that is not mentioned. `readBorder` returns undefined
 * for both, so the difference survives only in `borderNone`.
 */
function isOff(properties: XmlNode | undefined, side: string): boolean {
  return child(child(properties, side), 'noFill') !== undefined;
}

function readBorder(line: XmlNode | undefined, context: PartContext): SlideTableBorder | undefined {
  if (line === undefined) return undefined;
  const { none, color, widthPt, dashStyle, lineCap, compound } = readOutline(line, context.colors);
  // A line element that states only a cap or a compound type counts as no border, because it has
  // neither color, width nor dash.
  if (none || (color === undefined && widthPt === undefined && dashStyle === undefined)) return undefined;
  const opaque = color === undefined ? undefined : splitOpacity(color);
  // Transparency is the reverse of opacity, rounded to two digits to remove floating-point
  // remainders: an opacity of 0.7 gives 0.30000000000000004 and then 0.3. Ordinary values, such as
  // a solid dash or a `sng` compound, are left out.
  return {
    ...(opaque && { color: opaque.color }),
    ...(opaque && opaque.opacity < 1 && { transparency: Number((1 - opaque.opacity).toFixed(2)) }),
    ...(widthPt !== undefined && { widthPt }),
    ...(dashStyle && dashStyle !== 'solid' && { dashStyle }),
    ...((lineCap === 'rnd' || lineCap === 'sq') && { cap: lineCap }),
    ...(compound && compound !== 'sng' && { compound }),
  };
}

/** What all runs of a cell have in common; an empty cell speaks for itself with its first paragraph. */
function summaryOf(paragraphs: readonly SlideTextLine[]): Partial<SlideTableCell> {
  // Runs of mere white space have no say. A bold "Total", a regular space and a bold "2024" still
  // make a bold cell.
  const runs = paragraphs.flatMap(line => line.runs).filter(run => run.text.trim() !== '');
  // Without visible runs the first paragraph's look stands in. Without paragraphs the list is
  // empty, and the properties below become undefined.
  const looks: readonly (SlideTextRun | SlideTextLine)[] = runs.length > 0 ? runs : paragraphs.slice(0, 1);
  // Compares with the first look, by identity and then by JSON, since gradients and effects are
  // objects that may be equal without being the same. Sizes 12 and 14 in one cell give undefined,
  // so no size is reported.
  const common = <Key extends keyof SlideTextRun & keyof SlideTextLine>(key: Key) => {
    const value = looks[0]?.[key];
    const same = looks.every(
      look => look[key] === value || JSON.stringify(look[key]) === JSON.stringify(value),
    );
    return same ? value : undefined;
  };
  const gradient = common('textGradientFill');
  // The alignment belongs to paragraphs, not runs, and is taken from the first paragraph without
  // comparing the others.
  return {
    fontName: common('fontName'),
    fontSizePt: common('fontSize'),
    fontBold: common('bold'),
    fontItalic: common('italic'),
    fontUnderline: common('underline'),
    fontStrikethrough: common('strikethrough'),
    textColor: common('color'),
    textNoFill: common('textNoFill'),
    textOutlineColor: common('textOutlineColor'),
    textOutlineWidthPt: common('textOutlineWidthPt'),
    textOutlineDash: common('textOutlineDash'),
    textShadow: common('textShadow'),
    textEffects: common('textEffects'),
    lang: common('lang'),
    noProof: common('noProof'),
    textAlign: paragraphs[0]?.align,
    textFillGradient: gradient && cellGradient(gradient),
  };
}

/**
 * Stop positions go from fractions to percent with three digits: 0.333333 becomes 33.333. A
 * gradient without an angle is taken for one that follows a path; it gets `angleDeg` 0 together
 * with `path`, which tells it from a linear gradient at 0 degrees.
 */
function cellGradient(gradient: NonNullable<SlideTextRun['textGradientFill']>): CellTextGradient {
  const { gradientStops, gradientAngle, gradientPath = 'circle', gradientFillToRect } = gradient;
  return {
    stops: gradientStops.map(stop => ({
      positionPct: Number((stop.position * 100).toFixed(3)),
      color: stop.color,
    })),
    angleDeg: gradientAngle ?? 0,
    ...(gradientAngle === undefined && {
      path: gradientPath,
      ...(gradientFillToRect && { fillToRect: gradientFillToRect }),
    }),
  };
}

function linksOf(paragraphs: readonly SlideTextLine[]): Partial<SlideTableCell> {
  const spans: CellLinkSpan[] = [];
  // Offsets start again at 0 in each paragraph and count UTF-16 units, with `end` exclusive. For
  // the runs "See " and a linked "docs", the span is 4 to 8. Runs without a link still move
  // `start` on, and neighboring linked runs keep separate spans.
  paragraphs.forEach((line, paragraph) => {
    let start = 0;
    for (const run of line.runs) {
      const end = start + run.text.length;
      if (run.hyperlink) spans.push({ paragraph, start, end, link: run.hyperlink });
      start = end;
    }
  });
  const [first] = spans;
  if (first === undefined) return {};
  // Paragraphs without text can't carry a link, so they don't prevent the cell as a whole from
  // having one.
  const covered = paragraphs.every(line => line.text === '' || line.hyperlink !== undefined);
  const same = spans.every(span => JSON.stringify(span.link) === JSON.stringify(first.link));
  // The link counts for the whole cell only if it covers the paragraphs that have text and the
  // spans agree on it. Otherwise only the spans are returned.
  return { hyperlinkSpans: spans, ...(covered && same && { hyperlink: first.link }) };
}
