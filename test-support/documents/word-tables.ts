// Tables of Word documents in short, for tests.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { rowCells, tableRows } from '#docx/edit/tables/grid/table-grid.ts';

/** A paragraph. */
export const p = (text: string) => `<w:p>${text && `<w:r><w:t>${text}</w:t></w:r>`}</w:p>`;

/** `a b/c2 d^`: rows with their cells; a digit is the span, `v` begins a merge and `^` goes on with it. */
export function tableXml(rows: string, width = 1000): string {
  const cell = (text: string) => {
    const [, content = '', span, merge] = /^(\w??)(\d?)([v^]?)$/.exec(text)!;
    const says = [
      `<w:tcW w:w="${width * Number(span || 1)}" w:type="dxa"/>`,
      span && `<w:gridSpan w:val="${span}"/>`,
      merge && `<w:vMerge${merge === 'v' ? ' w:val="restart"' : ''}/>`,
    ];
    return `<w:tc><w:tcPr>${says.filter(Boolean).join('')}</w:tcPr>${p(content)}</w:tc>`;
  };
  const lines = rows.split('/').map(row => row.split(' '));
  const columns = lines[0]!.reduce((sum, each) => sum + Number(/\d/.exec(each)?.[0] ?? 1), 0);
  const grid = `<w:tblGrid>${`<w:gridCol w:w="${width}"/>`.repeat(columns)}</w:tblGrid>`;
  return `<w:tbl><w:tblPr/>${grid}${lines.map(row => `<w:tr>${row.map(cell).join('')}</w:tr>`).join('')}</w:tbl>`;
}

/** The same of a stored table; paragraphs of a cell are joined with `+`. */
export function shownTable(table: LosslessNode): string {
  const cell = (each: LosslessNode) => {
    const properties = first(each, 'tcPr');
    const merge = first(properties, 'vMerge');
    const text = elements(each, 'p').map(textContent).join('+');
    const span = attribute(first(properties, 'gridSpan'), 'val') ?? '';
    return text + span + (merge ? (attribute(merge, 'val') === 'restart' ? 'v' : '^') : '');
  };
  return tableRows(table)
    .map(row => rowCells(row).map(cell).join(' '))
    .join('/');
}
