// What a protected sheet lets people change.
import { booleanAttr, child } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { rangeHolds } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { EditRange, ProtectionOption, Sheet, TabEntry } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** A change that the protection of a sheet or workbook refuses. */
export class ProtectionError extends UserFacingError {
  override name = 'ProtectionError';
}

/** Names, in capitals, of the ranges that somebody opened with their password. */
export type OpenedRanges = ReadonlySet<string>;

const none: OpenedRanges = new Set();

function isOpen({ name, password, restricted }: EditRange, opened: OpenedRanges): boolean {
  return (!password && !restricted) || opened.has(name.toUpperCase());
}

/** Whether the content of the cell may change now. */
export function canEditCell(sheet: Sheet, cell: Cell, opened: OpenedRanges = none): boolean {
  const { protection } = sheet;
  if (!protection || !cell.style.protection.locked) return true;
  return protection.ranges.some(
    each => isOpen(each, opened) && each.ranges.some(range => rangeHolds(range, cell.row, cell.column)),
  );
}

/** Throws a `ProtectionError` for the first of the cells whose content may not change. */
export function assertCellsEditable(sheet: Sheet, cells: readonly Cell[], opened?: OpenedRanges): void {
  if (!sheet.protection) return;
  const locked = cells.find(cell => !canEditCell(sheet, cell, opened));
  if (!locked) return;
  throw new ProtectionError(
    tr('The cell {address} is on a protected sheet. To change it, unprotect the sheet.', {
      address: locked.address,
    }),
  );
}

/** Throws a `ProtectionError` when the sheet is protected and doesn't allow the action. */
export function assertAllowed(sheet: Sheet, option: ProtectionOption): void {
  if (sheet.protection && !sheet.protection.allow[option]) throw notAllowedOn(sheet);
}

export const notAllowedOn = ({ name }: Pick<TabEntry, 'name'>): ProtectionError =>
  new ProtectionError(
    tr('The sheet {name} is protected and doesn’t allow this. Unprotect it first.', { name }),
  );

/** Throws a `ProtectionError` when the sheet is protected, whatever it allows. */
export function assertUnprotected(sheet: Sheet): void {
  if (sheet.protection) throw notAllowedOn(sheet);
}

export const isStructureProtected = ({ package: source, part }: Workbook): boolean =>
  booleanAttr(child(source.xml(part), 'workbookProtection'), 'lockStructure') === true;

/** Throws a `ProtectionError` when no sheets may be added, renamed, moved, hidden or deleted. */
export function assertStructureEditable(book: Workbook): void {
  if (isStructureProtected(book)) throw structureIsProtected();
}

export const structureIsProtected = (): ProtectionError =>
  new ProtectionError(tr('The workbook’s structure is protected: its sheets can’t be changed.'));

/** The ranges whose password would open this locked cell. */
export function lockedEditRangesAt(sheet: Sheet, cell: Cell, opened?: OpenedRanges): readonly string[] {
  if (!sheet.protection || canEditCell(sheet, cell, opened)) return [];
  return sheet.protection.ranges
    .filter(each => each.password && each.ranges.some(range => rangeHolds(range, cell.row, cell.column)))
    .map(each => each.name);
}
