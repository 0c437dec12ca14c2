// What a table, its rows and its cells take from the table's styles.
import { attr, attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import type { TableBorders } from '#docx/model/borders.ts';
import type { Margins, RowExceptions } from '#docx/model/table.ts';
import { isOn, twips, valOf } from '#docx/read/markup.ts';
import type { StyleResolver } from '#docx/read/styles/style-resolver.ts';
import { resolveTableBorders } from './borders.ts';
import { type FormatGrid, tableCellStyles } from './conditional-formats.ts';

/** Word takes no cell margin beyond its largest page. */
const MAX_CELL_MARGIN_TWIPS = 31680;

const noMargins: Margins = Object.freeze({ top: 0, right: 0, bottom: 0, left: 0 });

/** Those of the normal table, which a document without table styles leaves to the program. */
const usualMargins: Margins = Object.freeze({ top: 0, right: 5.4, bottom: 0, left: 5.4 });

/** The margins that a `tblCellMar` or `tcMar` gives over others. */
export function applyMargins(node: XmlNode | undefined, base: Margins): Margins {
  if (node === undefined) return base;
  const side = (name: keyof Margins, bidiName: string) => {
    const found = child(node, bidiName) ?? child(node, name);
    if (found === undefined) return base[name];
    if (['nil', 'pct', 'auto'].includes(attr(found, 'type', 'dxa'))) return 0;
    const width = twips(found, 'w') ?? base[name];
    return Math.abs(width * 20) <= MAX_CELL_MARGIN_TWIPS ? Math.max(0, width) : base[name];
  };
  return {
    top: side('top', 'top'),
    right: side('right', 'end'),
    bottom: side('bottom', 'bottom'),
    left: side('left', 'start'),
  };
}

export interface TableRules {
  /** The table's style and those it is based on, the most basic first. */
  readonly chain: readonly XmlNode[];
  /** The cells' default margins. */
  readonly margins: Margins;
}

export function inheritedTableRules(
  styles: StyleResolver,
  styleId: string | undefined,
  tableProps: XmlNode | undefined,
): TableRules {
  const chain = styles.chain(styleId, 'table').map(link => link.node);
  const styled = chain.reduce(
    (margins, style) => applyMargins(child(child(style, 'tblPr'), 'tblCellMar'), margins),
    chain.length > 0 ? noMargins : usualMargins,
  );
  return { chain, margins: applyMargins(child(tableProps, 'tblCellMar'), styled) };
}

/** What a row sets differently from its table; nothing for a row that sets nothing. */
export function rowExceptionValues(
  exceptions: XmlNode | undefined,
  tableBorders: TableBorders,
): RowExceptions | undefined {
  if (exceptions === undefined) return undefined;
  const borders = resolveTableBorders(exceptions, []);
  const spacing = child(exceptions, 'tblCellSpacing');
  const spaced = attr(spacing, 'type') !== 'nil';
  const indent = child(exceptions, 'tblInd');
  const alignment = valOf(exceptions, 'jc');
  const values: RowExceptions = {
    ...(Object.keys(borders).length > 0 && { borders: { ...tableBorders, ...borders } }),
    ...(spacing && { cellSpacing: spaced ? (twips(spacing, 'w') ?? 0) : 0, spacedCells: spaced }),
    ...(indent && { indent: attr(indent, 'type', 'dxa') === 'dxa' ? (twips(indent, 'w') ?? 0) : 0 }),
    ...(alignment !== undefined && { alignment: rowAlignment(alignment) }),
  };
  return Object.keys(values).length > 0 ? values : undefined;
}

export function rowAlignment(value: string | undefined): 'start' | 'center' | 'end' {
  if (value === 'center') return 'center';
  return value === 'end' || value === 'right' ? 'end' : 'start';
}

/** Whether a row repeats at the top of each page: by its own word, else by the style's formats for it. */
export function rowHasHeader(row: XmlNode, rowIndex: number, grid: FormatGrid): boolean {
  const own = child(child(row, 'trPr'), 'tblHeader');
  if (own) return isOn(own);
  const styled = tableCellStyles(grid, rowIndex, 0, 1).findLast(format =>
    child(child(format.node, 'trPr'), 'tblHeader'),
  );
  return styled !== undefined && isOn(child(child(styled.node, 'trPr'), 'tblHeader'));
}

/** A stored width: points, or a share of the whole where it is given in percent. */
export function measuredWidth(node: XmlNode | undefined): {
  readonly type: 'dxa' | 'pct' | 'auto' | 'nil';
  readonly value: number;
} {
  const type = attr(node, 'type', 'dxa');
  const text = attrIfAny(node, 'w');
  if (type === 'pct' || text?.trim().endsWith('%')) {
    const value = Number.parseFloat(text ?? '0') || 0;
    return { type: 'pct', value: text?.trim().endsWith('%') ? value / 100 : value / 5000 };
  }
  if (node === undefined || type === 'auto' || type === 'nil')
    return { type: type === 'nil' ? 'nil' : 'auto', value: 0 };
  return { type: 'dxa', value: twips(node, 'w') ?? 0 };
}
