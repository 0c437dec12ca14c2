// Bars and icons of conditional formats, as a web page shows them in its cells.
import type { DataBar, RuleMarks } from '#xlsx/conditional/conditional-looks.ts';
import { conditionalIconParts } from '#xlsx/grid/decorations/icon-parts.ts';
import { towardsWhite } from '#xlsx/grid/decorations/rule-marks.ts';

/** The attribute of a cell's tag, with the blank before it, and what stands before the cell's text. */
export function marksInPage({ bar, icon }: RuleMarks): { readonly style: string; readonly before: string } {
  return {
    style: bar && bar.to > bar.from ? ` style="${barStyle(bar)}"` : '',
    before: icon
      ? `<svg width=13 height=13 viewBox="-1 -1 13 13" style="float:left">${conditionalIconParts(icon)
          .map(({ d, fill }) => `<path d="${d}" fill="${fill}"></path>`)
          .join('')}</svg>`
      : '',
  };
}

/** A background over the part of the cell that the bar covers; the cell's own color stays behind it. */
function barStyle({ from, to, color, gradient, leftward }: DataBar): string {
  const percent = (share: number) => `${Number((share * 100).toFixed(1))}%`;
  const width = to - from;
  const end = gradient ? towardsWhite(color, 0.84) : color;
  const side = leftward ? 'left' : 'right';
  return [
    `background-image:linear-gradient(to ${side},${color},${end})`,
    `background-size:${percent(width)} 100%`,
    `background-position:${percent(width < 1 ? from / (1 - width) : 0)} 0`,
    'background-repeat:no-repeat',
  ].join(';');
}
