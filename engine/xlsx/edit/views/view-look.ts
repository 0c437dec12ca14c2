// How a sheet's window looked when a custom view was made: zoom, frozen panes, selection and what shows.
import { create } from '#core/lossless/edit.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { attr, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { cellAddress, parseRange, position, rangeText } from '#xlsx/model/address.ts';
import type { SheetView } from '#xlsx/model/sheet.ts';

/** The element of a view with its panes and selection; `attributes` come first. */
export function writeLook(
  name: string,
  attributes: Readonly<Record<string, string | number>>,
  view: SheetView,
): LosslessNode {
  const { zoom, showFormulas, showGridlines, showHeadings, showZeros, showOutline, mode, topLeft, frozen } =
    view;
  // Only what differs from the default is written. readLook fills in the same defaults, so a
  // default changed in one place must change in the other. For instance, a zoom of 100 writes no
  // `scale` and is read back as 100.
  const element = create(name, {
    ...attributes,
    ...(zoom !== 100 && { scale: zoom }),
    ...(showFormulas && { showFormulas: 1 }),
    ...(!showGridlines && { showGridLines: 0 }),
    ...(!showHeadings && { showRowCol: 0 }),
    ...(!showZeros && { zeroValues: 0 }),
    ...(!showOutline && { outlineSymbols: 0 }),
    ...(mode !== 'normal' && { view: mode }),
    topLeftCell: cellAddress(topLeft.row, topLeft.column),
  });
  // Frozen panes with neither columns nor rows give no pane, and then no pane element is written.
  const pane = frozen && paneOf(frozen.columns, frozen.rows);
  if (frozen && pane) {
    // Without a place of its own, the scrolled part starts right behind the frozen lines: with
    // `top` 1 and two frozen rows, that is row 3.
    const first = view.paneTopLeft ?? { row: frozen.top + frozen.rows, column: frozen.left + frozen.columns };
    element.children.push(
      create(sameNamespace(element, 'pane'), {
        ...(frozen.columns > 0 && { xSplit: frozen.columns }),
        ...(frozen.rows > 0 && { ySplit: frozen.rows }),
        topLeftCell: cellAddress(first.row, first.column),
        activePane: pane,
        state: 'frozen',
      }),
    );
  }
  // Carries the name of the active pane, by which selectionIn finds it again.
  element.children.push(
    create(sameNamespace(element, 'selection'), {
      ...(pane && { pane }),
      activeCell: cellAddress(view.activeCell.row, view.activeCell.column),
      sqref: view.selection.map(rangeText).join(' '),
    }),
  );
  return element;
}

/**
 * The active pane is the one that scrolls: frozen rows alone give bottomLeft, columns alone
 * topRight, both bottomRight.
 */
const paneOf = (columns: number, rows: number) =>
  columns > 0 ? (rows > 0 ? 'bottomRight' : 'topRight') : rows > 0 ? 'bottomLeft' : undefined;

/** What the window takes over; a selection that can't be read stays as it is. */
export function readLook(view: XmlNode): Partial<SheetView> {
  const pane = child(view, 'pane');
  // Takes `frozen` and `frozenSplit`. In a pane that is merely split, xSplit and ySplit are
  // distances and not counts of lines, so it is passed over.
  const isFrozen = /^frozen/.test(attr(pane, 'state'));
  const topLeft = position(attr(view, 'topLeftCell', 'A1'));
  const frozen = {
    columns: numberAttr(pane, 'xSplit', 0),
    rows: numberAttr(pane, 'ySplit', 0),
    top: topLeft.row,
    left: topLeft.column,
  };
  // The fields for panes are there even when undefined, so that showing the view also releases
  // panes that are frozen now.
  return {
    zoom: numberAttr(view, 'scale', 100),
    showFormulas: booleanAttr(view, 'showFormulas') ?? false,
    showGridlines: booleanAttr(view, 'showGridLines') ?? true,
    showHeadings: booleanAttr(view, 'showRowCol') ?? true,
    showZeros: booleanAttr(view, 'zeroValues') ?? true,
    showOutline: booleanAttr(view, 'outlineSymbols') ?? true,
    topLeft,
    frozen: isFrozen ? frozen : undefined,
    paneTopLeft: isFrozen ? position(attr(pane, 'topLeftCell', 'A1')) : undefined,
    ...selectionIn(view, attr(pane, 'activePane', 'topLeft')),
  };
}

function selectionIn(view: XmlNode, pane: string): Partial<SheetView> {
  const all = children(view, 'selection');
  // A view can hold one selection for each pane. The active pane's counts, or else the first one.
  const meant = all.find(each => attr(each, 'pane', 'topLeft') === pane) ?? all[0];
  if (!meant) return {};
  // Both addresses are read before anything is given back, so a bad one never leaves the active
  // cell and the selection from different sources.
  try {
    const active = attr(meant, 'activeCell', 'A1');
    const selection = attr(meant, 'sqref', active).trim().split(/\s+/).map(parseRange);
    return { activeCell: position(active), selection };
  } catch {
    return {};
  }
}
