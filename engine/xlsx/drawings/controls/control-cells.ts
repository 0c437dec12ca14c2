// What controls have from the cells of the workbook: their value, and the choices of their lists.

import { referencedAreas } from '#xlsx/calculation/readers/referenced-areas.ts';
import { type CellLook, formatCell } from '#xlsx/display/cell-text.ts';
import type { Position } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { ControlProperties, FormControl } from './form-control.ts';
import { groupLink, radioGroups } from './radio-groups.ts';

/** No list shows more choices. */
const mostItems = 32_767;

/** The cell that a link names, also by a name; nothing for one that leads nowhere. */
export function linkedCell(
  book: Workbook,
  home: Sheet,
  link: string,
): (Position & { readonly sheet: Sheet }) | undefined {
  const area = link.trim() ? referencedAreas(book, home, link.trim())?.[0] : undefined;
  return area && { sheet: area.sheet, row: area.range.top, column: area.range.left };
}

/** The texts of an input range, row by row. */
export function controlItems(
  book: Workbook,
  home: Sheet,
  reference: string,
  look: CellLook = {},
): readonly string[] {
  const area = reference.trim() ? referencedAreas(book, home, reference.trim())?.[0] : undefined;
  if (!area) return [];
  const { cells } = area.sheet;
  const { top, left, right, bottom } = area.range;
  // Behind the last filled cell of a whole column, there is nothing to choose.
  const last = bottom - top < mostItems ? bottom : Math.min(bottom, Math.max(cells.usedBounds().rows, top));
  const items: string[] = [];
  for (let row = top; row <= last && items.length < mostItems; row++) {
    for (let column = left; column <= right; column++) {
      const cell = cells.at(row, column);
      items.push(cell && !isBlank(cell) ? formatCell(cell, { date1904: book.date1904, ...look }) : '');
    }
  }
  return items;
}

/** The controls with the values that their linked cells have now: these may have changed since they were stored. */
export function currentControls(
  book: Workbook,
  home: Sheet,
  controls: readonly FormControl[],
): readonly FormControl[] {
  const groups = radioGroups(controls);
  return controls.map(control => {
    const group = groups.get(control);
    const link = group ? groupLink(group) : control.properties.fmlaLink;
    const place = link ? linkedCell(book, home, link) : undefined;
    const cell = place?.sheet.cells.at(place.row, place.column);
    if (!cell || cell.value === null) return control;
    const told = group ? placeIn(group, control, cell) : valueFrom(control, cell);
    return told ? { ...control, properties: { ...control.properties, ...told } } : control;
  });
}

type Told = Partial<ControlProperties> | undefined;

/** The cell of a group holds the place of the button that is chosen. */
const placeIn = (group: readonly FormControl[], control: FormControl, { value }: Cell): Told =>
  typeof value === 'number'
    ? { checked: group.indexOf(control) === Math.trunc(value) - 1 ? 'Checked' : 'Unchecked' }
    : undefined;

function valueFrom({ type, properties }: FormControl, { value, valueType }: Cell): Told {
  if (type === 'CheckBox') {
    if (valueType === 'e') return { checked: 'Mixed' };
    return typeof value === 'boolean' ? { checked: value ? 'Checked' : 'Unchecked' } : undefined;
  }
  if (typeof value !== 'number' || !Number.isFinite(value)) return undefined;
  const whole = Math.trunc(value);
  if (type === 'Drop' || type === 'List') return { sel: whole };
  return type === 'Spin' || type === 'Scroll' ? { val: withinLimits(whole, properties) } : undefined;
}

export const withinLimits = (value: number, { min, max }: Pick<ControlProperties, 'min' | 'max'>): number =>
  Math.max(min, Math.min(max, value));
