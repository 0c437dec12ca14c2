// Form controls as objects of the sheet, which can be selected, moved and hidden like all others.
import type { SheetObject } from '#xlsx/drawings/object-list.ts';
import type { ObjectsOptions } from '#xlsx/drawings/shown-object.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { formControls } from './read-controls.ts';

/**
 * The number of the control that is the object with that id, or of what another program made, which stands in the file as
 * controls do; nothing for other objects.
 */
export const controlOfObject = (id: string): string | undefined =>
  /^(?:control|embedded) (.*)$/.exec(id)?.[1];

export const objectOfControl = (shapeId: string): string => `control ${shapeId}`;
export const objectOfEmbedded = (shapeId: string): string => `embedded ${shapeId}`;
export const isEmbeddedObject = (id: string): boolean => id.startsWith('embedded ');

export const controlObjects = (
  book: Workbook,
  sheet: Sheet,
  places: Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>,
): readonly SheetObject[] =>
  formControls(book, sheet, places).map(({ shapeId, name, type, box, hidden, locked }) => ({
    id: objectOfControl(shapeId),
    name,
    kind: 'frame',
    box,
    rotation: 0,
    flipH: false,
    flipV: false,
    description: '',
    isHollow: type === 'GBox',
    keepsRatio: false,
    locked,
    printed: true,
    follows: 'moveAndSize',
    format: hidden ? { hidden: true } : {},
  }));
