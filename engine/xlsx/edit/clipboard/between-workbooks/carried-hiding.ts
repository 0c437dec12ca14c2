// Which rows and columns of a sheet are hidden, and in which groups they are: whole ones bring that along.
import { LineMap, type LineRun } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

const names = [
  'hiddenRows',
  'hiddenColumns',
  'rowOutline',
  'columnOutline',
  'collapsedRows',
  'collapsedColumns',
] as const;

type Name = (typeof names)[number];
type Hiding = Pick<Sheet, Name>;

/** The same as plain records. */
export type CarriedHiding = Readonly<Record<Name, readonly LineRun<true | number>[]>>;

const each = <T>(made: (name: Name) => T) =>
  Object.fromEntries(names.map(name => [name, made(name)])) as Record<Name, T>;

export const carriedHiding = (sheet: Sheet): CarriedHiding => each(name => sheet[name].runs());

export const arrivedHiding = (carried: CarriedHiding): Hiding =>
  each(name => LineMap.of<true | number>(carried[name])) as Hiding;
