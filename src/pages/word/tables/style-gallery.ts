// Small pictures of the table styles, in the colors of the document's theme.
import { type TableLook, tableLooks } from '#docx/edit/tables/styles/table-looks.ts';
import type { Choice, ColorChoice } from '#pages/shared/commands/ribbon.ts';

const [width, height, rows, columns] = [60, 40, 5, 5];

export const tableStyleChoices = (theme: readonly ColorChoice[]): readonly Choice[] =>
  tableLooks.map(look => ({ value: look.id, label: look.label, picture: pictureOf(look, theme) }));

function pictureOf({ kind, color }: TableLook, theme: readonly ColorChoice[]): string {
  const strong = theme.find(({ value }) => value.startsWith(`${color ?? 'text1'}::`))?.color ?? '#000000';
  const isFilled = kind === 'header' || kind === 'full';
  const [cellWidth, cellHeight] = [width / columns, height / rows];
  const band = kind === 'light' || kind === 'plain' || kind === 'grid' ? 0 : 0.2;
  const cells = Array.from({ length: rows * columns }, (_, at) => {
    const [row, column] = [Math.floor(at / columns), at % columns];
    const isHead = isFilled && (row === 0 || (kind === 'full' && column === 0));
    const opacity = isHead ? 1 : kind === 'full' ? 0.2 + (row % 2) * 0.2 : row % 2 === 1 ? band : 0;
    const [x, y] = [column * cellWidth, row * cellHeight];
    const ink = isHead ? '#fff' : '#666';
    return `<rect x="${x}" y="${y}" width="${cellWidth}" height="${cellHeight}" fill="${strong}" fill-opacity="${opacity}"/><path d="M${x + 3} ${y + cellHeight / 2}h${cellWidth - 6}" stroke="${ink}"/>`;
  });
  const across = (y: number) => `M0 ${y}h${width}`;
  const down = (x: number) => `M${x} 0v${height}`;
  const hasAll = kind === 'grid' || kind === 'light' || kind === 'header';
  const lines = [
    ...(kind === 'plain' || kind === 'full'
      ? []
      : Array.from({ length: rows + 1 }, (_, row) => across(row * cellHeight))),
    ...(hasAll ? Array.from({ length: columns + 1 }, (_, column) => down(column * cellWidth)) : []),
  ].join('');
  const line = kind === 'grid' ? '#333' : strong;
  const drawn = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-1 -1 ${width + 2} ${height + 2}" width="62" height="42">${cells.join('')}<path d="${lines}" stroke="${line}" stroke-opacity="0.6"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(drawn)}`;
}
