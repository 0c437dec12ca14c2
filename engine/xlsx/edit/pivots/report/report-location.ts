// Where the definition of a report says that it stands, and what its sheet says of it.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { keepChildren } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { movedBy, type Position, rangeText } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

/** Moves it by so many lines. */
export function moveLocation(definition: LosslessNode, { row, column }: Position): void {
  const location = first(definition, 'location');
  const [range] = rangesIn(attribute(location, 'ref') ?? '');
  if (!location || !range) return;
  setAttribute(location, 'ref', rangeText(movedBy(range, row, column)));
}

/** Call it when a report has left the sheet, whose part may still tell what was selected in it. */
export function forgetSelection(step: WorkbookStep, ref: SheetRef): void {
  const { package: source } = step.book;
  const links = new Set(source.relationships(step.sheet(ref).part).map(({ id }) => id));
  const isLost = (element: LosslessNode) =>
    localName(element) === 'pivotSelection' &&
    attributeEntries(element).some(([attributeName, id]) => attributeName.endsWith(':id') && !links.has(id));
  editSheetMarkup(step, ref, root => {
    const views = walk(root, 'sheetView');
    return views.filter(view => keepChildren(view, child => !isLost(child))).length > 0;
  });
}
