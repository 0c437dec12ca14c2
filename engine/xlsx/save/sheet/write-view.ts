// What a sheet's window remembers: panes, selection, zoom, and what it shows.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { create, elementMaker } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { type Position, rangeHolds, rangeText } from '#xlsx/model/address.ts';
import type { SheetView } from '#xlsx/model/sheet.ts';
import { zoomNames } from '#xlsx/read/sheet-shell.ts';

/**
 * Carries a sheet's view from the model into the first `sheetView` element, editing it in place.
 * The attributes come first, most of them left out at their usual value; then the pane, the
 * selections and the window's corner follow from the frozen rows and columns or the split. The old
 * `pane` and `selection` children are still needed to tell which pane was in use and what the
 * others had selected, so they are replaced only at the very end.
 */
const addressOf = ({ row, column }: Position) =>
  rangeText({ top: row, bottom: row, left: column, right: column });

/** The view of the first window; other windows stay as they are. */
export function writeView(root: LosslessNode, view: SheetView): void {
  const views = ensureChild(root, 'sheetViews');
  let firstView = first(views, 'sheetView');
  if (!firstView) {
    firstView = create(sameNamespace(root, 'sheetView'), { workbookViewId: 0 });
    views.children.push(firstView);
  }
  writeFlags(firstView, view);
  writePanes(firstView, view);
}

function writeFlags(element: LosslessNode, view: SheetView): void {
  // Each pair holds the value and the one a reader assumes when the attribute is absent. Hidden
  // gridlines give `showGridLines="0"`, while shown ones pass undefined.
  const flags = {
    showFormulas: [view.showFormulas, false],
    showGridLines: [view.showGridlines, true],
    showRowColHeaders: [view.showHeadings, true],
    showZeros: [view.showZeros, true],
    showOutlineSymbols: [view.showOutline, true],
    rightToLeft: [view.rightToLeft, false],
  } as const;
  for (const [name, [value, usual]] of Object.entries(flags))
    setAttribute(element, name, value === usual ? undefined : Number(value));
  setAttribute(element, 'view', view.mode === 'normal' ? undefined : view.mode);
  setAttribute(element, 'zoomScale', view.zoom === 100 ? undefined : view.zoom);
  // The zoom in use replaces the one remembered for the current mode. In normal mode at 150, both
  // `zoomScale` and the attribute for the normal mode get 150. Only the normal mode leaves out
  // 100.
  const zooms = { ...view.zooms, [view.mode]: view.zoom };
  for (const [mode, name] of Object.entries(zoomNames)) {
    const zoom = zooms[mode as keyof typeof zooms];
    setAttribute(element, name, mode === 'normal' && zoom === 100 ? undefined : zoom);
  }
}

function writePanes(element: LosslessNode, view: SheetView): void {
  const { frozen, split, activeCell, selection } = view;
  const make = elementMaker(element);
  const corner = frozen ? { row: frozen.top, column: frozen.left } : view.topLeft;
  const isScrolled = corner.row > 1 || corner.column > 1;
  setAttribute(element, 'topLeftCell', isScrolled ? addressOf(corner) : undefined);
  const bars = frozen ? { x: frozen.columns, y: frozen.rows } : split;
  // Where the last pane begins if nothing says how far it is scrolled: with `frozen.top` 3 and two
  // frozen rows, that is row 5.
  const scrolled = {
    row: view.paneTopLeft?.row ?? (frozen ? frozen.top + frozen.rows : 1),
    column: view.paneTopLeft?.column ?? (frozen ? frozen.left + frozen.columns : 1),
  };
  const pane = bars && activePane(element, view, bars, scrolled);
  const named = pane === 'topLeft' ? undefined : pane;
  const panes = bars
    ? [
        make('pane', {
          xSplit: bars.x || undefined,
          ySplit: bars.y || undefined,
          topLeftCell: addressOf(scrolled),
          activePane: named,
          state: frozen && 'frozen',
        }),
      ]
    : [];
  // This is -1 when no range holds the active cell and 0 for the first range; both leave out
  // `activeCellId`. A cell in the second range gives 1.
  const area = selection.findIndex(range => rangeHolds(range, activeCell.row, activeCell.column));
  const selected = make('selection', {
    pane: named,
    activeCell: addressOf(activeCell),
    activeCellId: area > 0 ? area : undefined,
    sqref: selection.map(rangeText).join(' '),
  });
  // Only the active pane's selection is written anew. The other panes keep their elements, and
  // selections of panes that no longer exist are dropped.
  const selections = (bars ? panesOf(bars) : []).flatMap(name =>
    name === pane ? [selected] : elements(element, 'selection').filter(each => paneOf(each, 'pane') === name),
  );
  const rest = element.children.filter(
    node => typeof node === 'string' || !['pane', 'selection'].includes(localName(node)),
  );
  element.children = [...panes, ...(bars ? selections : [selected]), ...rest];
}

interface Bars {
  readonly x: number;
  readonly y: number;
}

/** The panes that the bars make, the last and largest one at the end. */
function panesOf({ x, y }: Bars): readonly string[] {
  if (x && y) return ['topLeft', 'topRight', 'bottomLeft', 'bottomRight'];
  return ['topLeft', y ? 'bottomLeft' : 'topRight'];
}

/** The first pane has no need to be named. */
const paneOf = (element: LosslessNode | undefined, name: string) => attribute(element, name) ?? 'topLeft';

/**
 * Each pane has a selection of its own; that of the view belongs to the pane that was in use. A cell selected since
 * lies in one of the panes that the bars part at the first cell of the last one.
 */
function activePane(element: LosslessNode, view: SheetView, bars: Bars, parted: Position): string {
  const { frozen, activeCell } = view;
  const panes = panesOf(bars);
  const stored = paneOf(first(element, 'pane'), 'activePane');
  const kept = elements(element, 'selection').find(each => paneOf(each, 'pane') === stored);
  const isKept = (attribute(kept, 'activeCell') ?? 'A1') === addressOf(activeCell);
  // The panes of a split can show the same cell, so its position alone can't tell which was in
  // use. The stored pane wins while its selection still has this active cell.
  if (!frozen && kept && isKept && panes.includes(stored)) return stored;
  const corner = frozen ? { row: frozen.top + frozen.rows, column: frozen.left + frozen.columns } : parted;
  // Without a bar there is no pane on its far side. With one frozen row from A1 and no frozen
  // columns, A5 is in `bottomLeft`; the check on `bars.x` prevents `bottomRight`.
  const below = bars.y > 0 && activeCell.row >= corner.row;
  const beside = bars.x > 0 && activeCell.column >= corner.column;
  return `${below ? 'bottom' : 'top'}${beside ? 'Right' : 'Left'}`;
}
