// What the page may ask of a workbook's protection.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { isStructureProtected, lockedEditRangesAt } from '#xlsx/edit/protection/may-edit.ts';
import {
  protectSheet,
  protectWorkbook,
  unlockEditRanges,
  unprotectSheet,
  unprotectWorkbook,
} from '#xlsx/edit/protection/protect.ts';
import type { ProtectionOption } from '#xlsx/model/sheet.ts';

export interface ProtectionState {
  readonly sheet: boolean;
  /** A password is needed to take the sheet's protection away. */
  readonly sheetPassword: boolean;
  /** No sheets can be added, moved or deleted. */
  readonly structure: boolean;
  /** The ranges whose password opens the active cell. */
  readonly unlockable: readonly string[];
}

export function protectionState({ book, sheet, editor, selection }: SheetSession): ProtectionState {
  const { row, column } = selection.active;
  const cell = cellOrBlank(editor, sheet, row, column);
  return {
    sheet: sheet.protection !== undefined,
    sheetPassword: sheet.protection?.password !== undefined,
    structure: isStructureProtected(book),
    unlockable: lockedEditRangesAt(sheet, cell, editor.openedRanges(sheet)),
  };
}

export const protectionActions = {
  protectSheet: (
    { editor, sheet }: SheetSession,
    options: { readonly password?: string; readonly allow: readonly ProtectionOption[] },
  ) => protectSheet(editor, sheet.id, options),
  unprotectSheet: ({ editor, sheet }: SheetSession, password: string) =>
    unprotectSheet(editor, sheet.id, password),
  async unlockEditRanges(
    session: SheetSession,
    names: readonly string[],
    password: string,
  ): Promise<boolean> {
    const opened = await unlockEditRanges(session.editor, session.sheet.id, names, password);
    if (opened) session.options.changed();
    return opened;
  },
  protectWorkbook: ({ editor }: SheetSession, password: string) => protectWorkbook(editor, password),
  unprotectWorkbook: ({ editor }: SheetSession, password: string) => unprotectWorkbook(editor, password),
};
