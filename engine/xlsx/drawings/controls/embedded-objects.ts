// What other programs made for a sheet, such as documents, as objects of the sheet: they stand in the file as controls do, and
// can be selected, moved, hidden and deleted like these.
import { attr, attrIfAny, childElements, descendants } from '#core/xml/node.ts';
import type { SheetObject } from '#xlsx/drawings/object-list.ts';
import { olderShapes } from '#xlsx/drawings/older-places.ts';
import type { ObjectsOptions } from '#xlsx/drawings/shown-object.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { olderDrawing } from '#xlsx/read/note-shapes.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import { objectOfEmbedded } from './control-objects.ts';
import { shapeNumber } from './read-controls.ts';

/** Back to front; members of groups stay with these. */
export function embeddedObjects(
  { package: source }: Workbook,
  { part }: Pick<Sheet, 'part'>,
  places: Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>,
): readonly SheetObject[] {
  const shell = source.has(part) ? storedShell(source, part) : undefined;
  const numbers = new Set(descendants(shell, 'oleObject').map(each => attr(each, 'shapeId')));
  const drawing = numbers.size > 0 ? olderDrawing(source, part) : undefined;
  if (!drawing) return [];
  const single = new Set(childElements(drawing.root));
  return olderShapes(drawing.root, places)
    .filter(({ shape }) => single.has(shape) && numbers.has(shapeNumber(shape)))
    .map(({ shape, box }, index) => ({
      id: objectOfEmbedded(shapeNumber(shape)),
      name: `Object ${index + 1}`,
      kind: 'frame',
      box,
      rotation: 0,
      flipH: false,
      flipV: false,
      description: attrIfAny(shape, 'alt') ?? '',
      isHollow: false,
      keepsRatio: true,
      locked: true,
      printed: true,
      follows: 'moveAndSize',
      format: /visibility\s*:\s*hidden/i.test(attr(shape, 'style')) ? { hidden: true } : {},
    }));
}

/** The part that holds what the object with that id was made of; nothing where that lies outside of the workbook. */
export function embeddedPart(
  { package: source }: Workbook,
  { part }: Pick<Sheet, 'part'>,
  id: string,
): string | undefined {
  const element = descendants(storedShell(source, part), 'oleObject').find(
    each => objectOfEmbedded(attr(each, 'shapeId')) === id,
  );
  const link = element && source.relationships(part).find(each => each.id === attr(element, 'id'));
  return link && !link.external && source.has(link.target) ? link.target : undefined;
}
