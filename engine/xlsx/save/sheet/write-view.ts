// What a sheet's window remembers: panes, selection, zoom, and what it shows.
import { type Position, rangeHolds, rangeText } from '#xlsx/model/address.ts';
import type { SheetView } from '#xlsx/model/sheet.ts';
import {
  ensureChild,
  isElement,
  localName,
  type RawElement,
  rawChild,
  rawChildren,
  rawElement,
  sameNamespace,
  setChildren,
} from '#xlsx/raw-xml/element.ts';
import { worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { zoomNames } from '#xlsx/read/sheet-shell.ts';

const addressOf = ({ row, column }: Position) =>
  rangeText({ top: row, bottom: row, left: column, right: column });

/** The view of the first window; other windows stay as they are. */
export function writeView(root: RawElement, view: SheetView): void {
  const views = ensureChild(root, 'sheetViews', worksheetOrder);
  let first = rawChild(views, 'sheetView');
  if (!first) {
    first = rawElement(sameNamespace(root, 'sheetView'), { workbookViewId: 0 });
    views.children.push(first);
  }
  writeFlags(first.attrs, view);
  writePanes(first, view);
}

function writeFlags(attrs: Map<string, string>, view: SheetView): void {
  const flags = {
    showFormulas: [view.showFormulas, false],
    showGridLines: [view.showGridlines, true],
    showRowColHeaders: [view.showHeadings, true],
    showZeros: [view.showZeros, true],
    rightToLeft: [view.rightToLeft, false],
  } as const;
  for (const [name, [value, usual]] of Object.entries(flags)) {
    if (value === usual) attrs.delete(name);
    else attrs.set(name, value ? '1' : '0');
  }
  const set = (name: string, value: string | undefined) =>
    value === undefined ? attrs.delete(name) : attrs.set(name, value);
  set('view', view.mode === 'normal' ? undefined : view.mode);
  set('zoomScale', view.zoom === 100 ? undefined : String(view.zoom));
  const zooms = { ...view.zooms, [view.mode]: view.zoom };
  for (const [mode, name] of Object.entries(zoomNames)) {
    const zoom = zooms[mode as keyof typeof zooms];
    set(name, zoom === undefined || (mode === 'normal' && zoom === 100) ? undefined : String(zoom));
  }
}

function writePanes(element: RawElement, view: SheetView): void {
  const { frozen, split, activeCell, selection } = view;
  const make = (name: string, attrs: Record<string, string | number | undefined>) =>
    rawElement(sameNamespace(element, name), attrs);
  const corner = frozen ? { row: frozen.top, column: frozen.left } : view.topLeft;
  if (corner.row === 1 && corner.column === 1) element.attrs.delete('topLeftCell');
  else element.attrs.set('topLeftCell', addressOf(corner));
  const bars = frozen ? { x: frozen.columns, y: frozen.rows } : split;
  const pane = bars && activePane(element, view, bars);
  const scrolled = {
    row: view.paneTopLeft?.row ?? (frozen ? frozen.top + frozen.rows : 1),
    column: view.paneTopLeft?.column ?? (frozen ? frozen.left + frozen.columns : 1),
  };
  const panes = bars
    ? [
        make('pane', {
          xSplit: bars.x || undefined,
          ySplit: bars.y || undefined,
          topLeftCell: addressOf(scrolled),
          activePane: pane,
          state: frozen && 'frozen',
        }),
      ]
    : [];
  const area = selection.findIndex(range => rangeHolds(range, activeCell.row, activeCell.column));
  const selected = make('selection', {
    pane,
    activeCell: addressOf(activeCell),
    activeCellId: area > 0 ? area : undefined,
    sqref: selection.map(rangeText).join(' '),
  });
  const others = rawChildren(element, 'selection').filter(each => {
    const own = paneOf(each, 'pane');
    return bars && own !== pane && panesOf(bars).includes(own);
  });
  const rest = element.children.filter(
    node => !isElement(node) || !['pane', 'selection'].includes(localName(node.name)),
  );
  setChildren(element, [...panes, ...others, selected, ...rest]);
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
const paneOf = (element: RawElement | undefined, name: string) => element?.attrs.get(name) ?? 'topLeft';

/** Each pane has a selection of its own; that of the view belongs to the pane that was in use. */
function activePane(element: RawElement, { frozen, activeCell }: SheetView, bars: Bars): string {
  const panes = panesOf(bars);
  if (frozen) {
    const below = bars.y > 0 && activeCell.row >= frozen.top + frozen.rows;
    const beside = bars.x > 0 && activeCell.column >= frozen.left + frozen.columns;
    return `${below ? 'bottom' : 'top'}${beside ? 'Right' : 'Left'}`;
  }
  const stored = rawChild(element, 'pane');
  const own = paneOf(stored, 'activePane');
  return stored && panes.includes(own) ? own : panes.at(-1)!;
}
