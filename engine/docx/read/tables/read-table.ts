// A table, row by row.
import { RarelyChanged } from '#core/lists/rarely-changed.ts';
import { attr, attrIfAny, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { cellEntries, type GridEntry, parsedTree, rowEntries } from '#docx/model/addresses.ts';
import { keysOfCell } from '#docx/model/block-keys.ts';
import type { TableBorders } from '#docx/model/borders.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type {
  RowExceptions,
  TablePosition,
  WordTable,
  WordTableCell,
  WordTableRow,
} from '#docx/model/table.ts';
import { isLongText } from '#docx/read/again/long-cells.ts';
import { nodeKey } from '#docx/read/again/node-keys.ts';
import { isOn, switchOf, twips, valOf } from '#docx/read/markup.ts';
import { cellRevisionOf, markRevisionOf } from '#docx/read/paragraphs/revisions.ts';
import type { BlockContext, ReaderState } from '#docx/read/reader-state.ts';
import { shadingColor, shadingPattern } from '#docx/read/runs/shading.ts';
import { readLongText } from '#docx/read/stories/long-text.ts';
import { themedShading } from '#docx/read/styles/run-properties.ts';
import { resolveCellBorders, resolveTableBorders } from './borders.ts';
import { type FormatGrid, formatBorders, formatGrid, tableCellStyles } from './conditional-formats.ts';
import { tableLook } from './table-look.ts';
import {
  applyMargins,
  inheritedTableRules,
  measuredWidth,
  rowAlignment,
  rowExceptionValues,
  rowHasHeader,
  type TableRules,
} from './table-styles.ts';

/** What every row of a table is read with. */
export interface TableFrame {
  readonly address: string;
  readonly context: BlockContext;
  readonly rules: TableRules;
  /**
   * Rows hand these to `rowExceptionValues`, which lays a row's own edges over them.
   */
  readonly borders: TableBorders;
  readonly grid: FormatGrid;
  /**
   * The table's own `shd`, or its style's. Cells fall back on it last, and each row takes its
   * `spacingFill` from it.
   */
  readonly shading: XmlNode | undefined;
}

/** Reads a table; yields after each block of its cells, since a cell can hold a whole page, and after each row. */
export function* readTable(
  state: ReaderState,
  node: XmlNode,
  address: string,
  context: BlockContext,
): Generator<void, WordTable> {
  const { styles, source } = state.story;
  const props = child(node, 'tblPr');
  const styleId = valOf(props, 'tblStyle') || styles.defaultTableStyle;
  const rules = inheritedTableRules(styles, styleId, props);
  const entries = rowEntries(parsedTree, node);
  const columns = gridColumns(node, entries);
  const borders = resolveTableBorders(props, rules.chain);
  // The table's own element wins; otherwise the last style in the chain that has it. The chain
  // runs from the most basic style up, so `findLast` picks the most derived one. The element is
  // taken whole: attributes aren't mixed between levels.
  const inherited = (name: string) =>
    child(props, name) ??
    child(
      child(
        rules.chain.findLast(style => child(child(style, 'tblPr'), name)),
        'tblPr',
      ),
      name,
    );
  const look = tableLook(child(props, 'tblLook'));
  const frame: TableFrame = {
    address,
    context,
    rules,
    borders,
    grid: formatGrid(rules.chain, props, look, entries.length, columns.length),
    shading: inherited('shd'),
  };
  yield;
  const rows: WordTableRow[] = [];
  // Covers what all rows depend on, the table's properties and its grid, so a change in either
  // gives every row a new slot. Joining two items leaves at least a comma, so a body row's slot is
  // never empty and the truth tests below only tell body from non-body.
  const around = context.body && [props, child(node, 'tblGrid')].map(each => each && nodeKey(each)).join();
  for (let index = 0; index < entries.length; index++) {
    const entry = entries[index]!;
    const slot = context.body && rowSlot(frame, entry, index, around);
    const taken = slot && context.body?.kept.taken<WordTableRow>(index, entry.element, slot);
    // A row taken over skips both the reading and the yield that `readTableRow` makes.
    if (taken) {
      rows.push(taken);
      continue;
    }
    // Only wrapped here: nothing of the row is read until one of the two branches below runs the
    // generator.
    const read = () => readTableRow(state, frame, entry, index);
    if (slot && context.body) {
      // Uses the same address that `readTableRow` builds for the row, and comes before any of its
      // cells are read. Rows taken over don't get here.
      state.beginFields(`${address}/${entry.path}`);
      rows.push(yield* context.body.kept.readAnew(index, entry.element, slot, read));
    } else {
      rows.push(yield* read());
    }
  }
  // A spacing of zero is left out of the result just like a missing one.
  const spacing = twips(inherited('tblCellSpacing'), 'w');
  // An indent without a type counts as `dxa`; one of another type is left out. A `dxa` indent
  // without a width becomes 0.
  const indent = inherited('tblInd');
  const position = tablePosition(child(props, 'tblpPr'), switchOverlap(props));
  const alignment = attrIfAny(inherited('jc'), 'val');
  return {
    kind: 'table',
    source: { part: source, address },
    rows,
    columns,
    borders,
    margins: rules.margins,
    ...(spacing && { cellSpacing: spacing }),
    ...(attr(inherited('tblLayout'), 'type') === 'fixed' && { fixedLayout: true }),
    ...(position && { positioning: position }),
    ...(child(props, 'tblW') && { width: measuredWidth(child(props, 'tblW')) }),
    ...(indent && attr(indent, 'type', 'dxa') === 'dxa' && { indent: twips(indent, 'w') ?? 0 }),
    ...(alignment !== undefined && { alignment: rowAlignment(alignment) }),
    ...(switchOf(props, 'bidiVisual') && { bidi: true }),
    ...(styleId !== undefined && { styleId }),
  };
}

/** What else a row reads by: the table's own properties, its place, and whether it is the last one. */
function rowSlot(
  frame: TableFrame,
  entry: GridEntry<XmlNode>,
  index: number,
  around: string | undefined,
): string {
  // A revision around the table is passed on to its rows and cells, so rows read under another
  // revision must not match.
  const { revision } = frame.context;
  const isLast = index === frame.grid.rows - 1;
  // A row that isn't a plain child at its own index has a path that the index doesn't tell, so the
  // path has to go into the slot.
  const direct = entry.path === `row/${index}`;
  // The common case stays free of the index. When a table of three rows gets a fourth, row 2 loses
  // its ` last` and is read again, as the formats for a last row no longer apply to it; rows 0 and
  // 1 keep their slots.
  if (direct && !isLast && !revision) return `${around}`;
  return `${around}${entry.path}${isLast ? ' last' : ''}${revision ? JSON.stringify(revision) : ''}`;
}

const switchOverlap = (props: XmlNode | undefined) => valOf(props, 'tblOverlap') !== 'never';

/** The grid's widths; a table without a grid has the widths of its longest row. */
function gridColumns(node: XmlNode, rows: readonly GridEntry<XmlNode>[]): readonly number[] {
  // Missing and negative widths become 0 but keep their place, so column numbers still fit the
  // grid. A stored grid is used even if all its widths are 0.
  const stored = children(child(node, 'tblGrid'), 'gridCol').map(column =>
    Math.max(0, twips(column, 'w') ?? 0),
  );
  let longest: number[] = [];
  // With a stored grid there is nothing to loop over, and no cell is measured.
  for (const { element } of stored.length > 0 ? [] : rows) {
    // A cell's width is shared evenly among the columns it spans: 100 points over a span of 2 give
    // 50 and 50. Widths in percent or `auto` give 0 for each column, so they still count towards
    // the row's length.
    const widths = cellEntries(parsedTree, element).flatMap(cell => {
      const props = child(cell.element, 'tcPr');
      const span = spanOf(props);
      const { type, value } = measuredWidth(child(props, 'tcW'));
      return Array<number>(span).fill(type === 'dxa' ? value / span : 0);
    });
    // Longest means the most columns, not the greatest width; among equals the first row stays.
    if (widths.length > longest.length) longest = widths;
  }
  return stored.length > 0 ? stored : longest;
}

/** More columns than any table can have would only be damage. */
const MAX_SPAN = 1000;
/**
 * Rounds down, then keeps to 1 through `MAX_SPAN`: 2.7 gives 2, 0 gives 1, 5000 gives 1000. The
 * lower bound matters, since `gridColumns` divides by the span and a row's column count moves on
 * by it.
 */
const spanOf = (props: XmlNode | undefined) =>
  Math.min(MAX_SPAN, Math.max(1, Math.floor(numberAttr(child(props, 'gridSpan'), 'val', 1))));

function tablePosition(node: XmlNode | undefined, overlap: boolean): TablePosition | undefined {
  // Without a `tblpPr` the table has no position and `readTable` leaves `positioning` out,
  // whatever `tblOverlap` says.
  if (node === undefined) return undefined;
  const xSpec = attrIfAny(node, 'tblpXSpec');
  const ySpec = attrIfAny(node, 'tblpYSpec');
  return {
    horizontalAnchor: attr(node, 'horzAnchor', 'text'),
    verticalAnchor: attr(node, 'vertAnchor', 'margin'),
    ...(xSpec && { xSpec }),
    ...(ySpec && { ySpec }),
    x: twips(node, 'tblpX') ?? 0,
    y: twips(node, 'tblpY') ?? 0,
    distance: {
      top: twips(node, 'topFromText') ?? 0,
      right: twips(node, 'rightFromText') ?? 0,
      bottom: twips(node, 'bottomFromText') ?? 0,
      left: twips(node, 'leftFromText') ?? 0,
    },
    ...(!overlap && { overlap }),
  };
}

/**
 * Walks the cells from left to right while keeping count of the grid column, which picks each
 * cell's formats and borders. Cells joined by `hMerge` come out as one.
 */
function* readTableRow(
  state: ReaderState,
  frame: TableFrame,
  entry: GridEntry<XmlNode>,
  index: number,
): Generator<void, WordTableRow> {
  const row = entry.element;
  const address = `${frame.address}/${entry.path}`;
  const props = child(row, 'trPr');
  const exceptions = rowExceptionValues(child(row, 'tblPrEx'), frame.borders);
  const before = gridGap(props, 'gridBefore');
  const after = gridGap(props, 'gridAfter');
  const cells: WordTableCell[] = [];
  // Columns skipped at the start count too: with a `gridBefore` of 1 the first cell stands in
  // column 1 and doesn't get the formats of column 0.
  let column = before;
  const entries = cellEntries(parsedTree, row);
  // The loop has no step of its own; the inner `while` moves `at` past the first cell and all that
  // join it. The first is taken without a test, so a row that begins with a continuing cell still
  // gets a cell for it.
  for (let at = 0; at < entries.length; ) {
    const first = entries[at]!;
    const own = child(first.element, 'tcPr');
    let span = spanOf(own);
    let width = measuredWidth(child(own, 'tcW'));
    while (++at < entries.length && joinsBefore(entries[at]!.element)) {
      const joined = child(entries[at]!.element, 'tcPr');
      const more = measuredWidth(child(joined, 'tcW'));
      // Widths add up only in the same unit: 100 and 50 points make 150, but a share in percent
      // leaves the 100 as it is. The span grows either way, so later cells keep their columns.
      if (more.type === width.type) width = { type: width.type, value: width.value + more.value };
      span += spanOf(joined);
    }
    const cell = { entry: first, address: `${address}/${first.path}`, row: index, column, span, width };
    cells.push(yield* readCell(state, frame, cell, exceptions));
    column += span;
  }
  const height = child(props, 'trHeight');
  const points = Math.max(0, twips(height, 'val') ?? 0);
  // An exact height of 0 doesn't count as exact; the row then has only its minimum height of 0.
  const exact = attr(height, 'hRule') === 'exact' && points > 0;
  // The row's own mark goes before the revision that surrounds the whole table.
  const revision = markRevisionOf(props) ?? frame.context.revision;
  const fill = frame.shading && themedShading(frame.shading, state.story.styles.theme);
  const spacingFill = shadingColor(fill);
  const pattern = shadingPattern(fill);
  yield;
  return {
    cells,
    source: { part: state.story.source, address },
    ...(before > 0 && { gridBefore: before }),
    ...(after > 0 && { gridAfter: after }),
    minHeight: points,
    ...(exact && { exactHeight: points }),
    ...(exceptions && { exceptions }),
    ...(revision && { revision }),
    ...(spacingFill && { spacingFill }),
    ...(pattern && { spacingFillPattern: pattern }),
    ...(rowHasHeader(row, index, frame.grid) && { header: true }),
    ...(switchOf(props, 'cantSplit') && { cantSplit: true }),
  };
}

/** Some programs merge cells by leaving those behind the first one where they were. */
const joinsBefore = (cell: XmlNode): boolean => {
  const merge = child(child(cell, 'tcPr'), 'hMerge');
  // Any value but `restart` continues the merge, and so does an `hMerge` without a value.
  return merge !== undefined && attr(merge, 'val') !== 'restart';
};

interface CellPlace {
  readonly entry: GridEntry<XmlNode>;
  readonly address: string;
  readonly row: number;
  readonly column: number;
  readonly span: number;
  readonly width: ReturnType<typeof measuredWidth>;
}

/**
 * Like `spanOf`, but 0 is allowed and is what a missing element means.
 */
const gridGap = (props: XmlNode | undefined, name: string) =>
  Math.min(MAX_SPAN, Math.max(0, Math.floor(numberAttr(child(props, name), 'val', 0))));

const texts = new RarelyChanged<WordBlock>();

/**
 * Gives back the very same array when there is nothing to drop. `readCell` compares the two
 * lengths and adds `blocks` only if the cell holds more than paragraphs, such as a nested table.
 */
function onlyParagraphs(blocks: readonly WordBlock[]): readonly WordBlock[] {
  const paragraphs = blocks.filter(block => block.kind === 'paragraph');
  return paragraphs.length === blocks.length ? blocks : paragraphs;
}

function* readCell(
  state: ReaderState,
  frame: TableFrame,
  { entry, address, row, column, span, width }: CellPlace,
  rowExceptions: RowExceptions | undefined,
): Generator<void, WordTableCell> {
  const { styles, source } = state.story;
  const props = child(entry.element, 'tcPr');
  // The end column is exclusive, so a merged cell asks for the formats of all the columns it
  // covers.
  const formats = tableCellStyles(frame.grid, row, column, column + span);
  // The cell's own properties come first, then the last matching format that has the element:
  // later formats win over earlier ones.
  const styled = (name: string) =>
    child(props, name) ??
    child(child(formats.findLast(format => child(child(format.node, 'tcPr'), name))?.node, 'tcPr'), name);
  const shading = styled('shd') ?? frame.shading;
  const themed = shading && themedShading(shading, styles.theme);
  const fill = shadingColor(themed);
  const fillPattern = shadingPattern(themed);
  // Half open like the column range: row 2, column 1 and span 2 give top 2, bottom 3, left 1,
  // right 3.
  const region = { top: row, bottom: row + 1, left: column, right: column + span };
  // The content is read without `body`, so a table inside the cell that is read with this context
  // gets no row slots. Only `readLongText` is still given `body`, as an argument of its own.
  const { body, ...outside } = frame.context;
  const context: BlockContext = {
    ...outside,
    bases: styles.tableBases(formats.map(format => format.node)),
    ...(fill && { background: fill }),
  };
  yield;
  const { element } = entry;
  const keys = keysOfCell(body?.keys.cells.get(frame.address), address);
  // What the text depends on besides its own markup: the formats, the fill behind it and the
  // revision around it. It is a function because only long text needs it.
  const around = () => JSON.stringify([formats.map(({ node }) => nodeKey(node)), fill, outside.revision]);
  const blocks =
    body && isLongText(element)
      ? yield* readLongText(state, body, { element, address, around: around(), names: keys }, context)
      : yield* state.readers.blocks(state, element, address, context);
  // The cast holds because `onlyParagraphs` leaves nothing but paragraphs.
  const paragraphs = texts.changed(blocks, onlyParagraphs) as readonly WordParagraph[];
  const merge = child(props, 'vMerge');
  const anchor = attrIfAny(styled('vAlign'), 'val');
  const direction = attrIfAny(styled('textDirection'), 'val');
  const revision = cellRevisionOf(props);
  return {
    source: { part: source, address },
    ...(paragraphs.length < blocks.length && { blocks }),
    paragraphs,
    span,
    width: width.value,
    widthType: width.type,
    margins: applyMargins(styled('tcMar'), frame.rules.margins),
    borders: { ...formatBorders(formats, region), ...resolveCellBorders(props) },
    ...(merge && { verticalMerge: attr(merge, 'val') === 'restart' ? 'restart' : ('continue' as const) }),
    ...(rowExceptions && { rowExceptions }),
    ...(revision && { revision }),
    ...(fill && { fill }),
    ...(fillPattern && { fillPattern }),
    ...(anchor && { verticalAlign: anchor === 'center' || anchor === 'bottom' ? anchor : 'top' }),
    ...(direction && direction !== 'lrTb' && { textDirection: direction }),
    ...(isOn(styled('noWrap')) && { noWrap: true }),
    ...(switchOf(props, 'tcFitText') && { fitText: true }),
    ...(switchOf(props, 'hideMark') && { hideMark: true }),
  };
}
