// Where the definition of a report says that it stands, and what its sheet says of it.
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { type Position, rangeText } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import {
  findDescendants,
  keepChildren,
  localName,
  type RawElement,
  rawChild,
} from '#xlsx/raw-xml/element.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

/** Moves it by so many lines. */
export function moveLocation(definition: RawElement, { row, column }: Position): void {
  const location = rawChild(definition, 'location');
  const [range] = rangesIn(location?.attrs.get('ref') ?? '');
  if (!location || !range) return;
  const { top, left, bottom, right } = range;
  location.attrs.set(
    'ref',
    rangeText({ top: top + row, left: left + column, bottom: bottom + row, right: right + column }),
  );
}

/** Call it when a report has left the sheet, whose part may still tell what was selected in it. */
export function forgetSelection(step: WorkbookStep, ref: SheetRef): void {
  const { package: source } = step.book;
  const links = new Set(source.relationships(step.sheet(ref).part).map(({ id }) => id));
  const isLost = ({ name, attrs }: RawElement) =>
    localName(name) === 'pivotSelection' &&
    [...attrs].some(([attribute, id]) => attribute.endsWith(':id') && !links.has(id));
  editSheetMarkup(step, ref, root => {
    const views = findDescendants(root, 'sheetView');
    return views.filter(view => keepChildren(view, child => !isLost(child))).length > 0;
  });
}
