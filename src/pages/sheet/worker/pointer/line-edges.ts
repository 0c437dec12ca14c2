// The edges between headings: dragged, they size lines; a double click fits these to their content.

import { fit } from '#pages/sheet/worker/actions/lines.ts';
import { runForGroup } from '#pages/sheet/worker/session/requests/sheet-group.ts';
import { tr } from '#types/tr.ts';
import type { LineSpan } from '#xlsx/edit/lines/line-span.ts';
import { setColumnWidth, setRowHeight } from '#xlsx/edit/lines/sizes.ts';
import { charactersIn, columnCharacters, digitWidth } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { Drag, PointerSite, Tool } from './tool.ts';

/**
 * Turns a press on a heading's edge into one of two drags. Sizing computes the new size on each
 * move and shows it as a tip, but writes to the sheet only when the button is let go. Fitting
 * ignores the moves and does its work at the end. Both apply to all whole lines selected if the
 * pressed one is among them, and otherwise to that line alone.
 */
export const lineEdges: Tool = site => {
  const { hit, at } = site;
  if ((hit.zone !== 'columns' && hit.zone !== 'rows') || hit.edge === undefined || at.menu) return undefined;
  const edge = { isColumn: hit.zone === 'columns', line: hit.edge };
  return {
    hover: { cursor: edge.isColumn ? 'col-resize' : 'row-resize' },
    press: () => (at.clicks === 2 ? fitting(site, edge) : sizing(site, edge)),
  };
};

interface Edge {
  readonly isColumn: boolean;
  readonly line: number;
}

/** The width or height of all chosen lines follows the one whose edge is dragged. */
function sizing({ session, at: start }: PointerSite, { isColumn, line }: Edge): Drag {
  const { geometry, scale } = session.look();
  const lines = isColumn ? geometry.columns : geometry.rows;
  // Without the zoom, so that the pixels shown and stored don't depend on it.
  const before = lines.size(line) / scale;
  const from = isColumn ? start.x : start.y;
  let pixels = before;
  const digit = digitWidth(session.book, session.options.measure);
  return {
    cursor: isColumn ? 'col-resize' : 'row-resize',
    move: at => {
      // Measured from where the drag began, so rounding doesn't add up over the moves. From right
      // to left, a column grows as the pointer goes left.
      const grown = ((isColumn ? at.x : at.y) - from) * (isColumn && session.sheet.view.rightToLeft ? -1 : 1);
      // At scale 2, a column of 64 pixels pulled by 20 gets 64 + 10 = 74; pulled back too far, it
      // stops at 0.
      pixels = Math.max(Math.round(before + grown / scale), 0);
      const size = isColumn ? charactersIn(pixels, digit) : pixels * 0.75;
      // Trailing zeros go: 15.00 is shown as 15 and 8.50 as 8.5.
      const values = { size: size.toFixed(2).replace(/\.?0+$/, ''), pixels };
      return {
        tip: isColumn
          ? tr('Width: {size} ({pixels} pixels)', values)
          : tr('Height: {size} ({pixels} pixels)', values),
      };
    },
    end: () => {
      if (pixels === before) return;
      const { editor, selection } = session;
      const spans = chosenLines(selection.ranges, { isColumn, line });
      // While formulas are shown, half the width is stored: 120 pixels pulled count as 60.
      const width = columnCharacters(session.sheet.view.showFormulas ? pixels / 2 : pixels, digit);
      runForGroup(session, isColumn ? tr('Column Width') : tr('Row Height'), () => {
        if (isColumn) setColumnWidth(editor, session.sheet, spans, width);
        else setRowHeight(editor, session.sheet, spans, pixels * 0.75);
      });
    },
  };
}

/** It begins when the button is let go: many rows take a while. */
function fitting({ session }: PointerSite, edge: Edge): Drag {
  const lines = chosenLines(session.selection.ranges, edge);
  return {
    cursor: 'default',
    move: () => ({}),
    end: () => fit(session, edge.isColumn ? 'column' : 'row', lines),
  };
}

/** All whole lines that are selected, when the given one is among them. */
function chosenLines(ranges: readonly Range[], { isColumn, line }: Edge): readonly LineSpan[] {
  // With columns 2 to 4 and 7 selected whole, the edge of 3 gives both spans, while that of 5
  // gives 5 alone.
  const spans = ranges
    .filter(range =>
      isColumn ? range.top === 1 && range.bottom === lastRow : range.left === 1 && range.right === lastColumn,
    )
    .map(range => (isColumn ? { from: range.left, to: range.right } : { from: range.top, to: range.bottom }));
  return spans.some(({ from, to }) => from <= line && line <= to) ? spans : [{ from: line, to: line }];
}
