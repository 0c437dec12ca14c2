// What the page may ask of a workbook's protection.
import { waitFor } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { isStructureProtected, lockedEditRangesAt } from '#xlsx/edit/protection/may-edit.ts';
import {
  protectSheet,
  protectWorkbook,
  unlockEditRanges,
  unprotectSheet,
  unprotectWorkbook,
} from '#xlsx/edit/protection/protect.ts';
import { recommendsReadOnly } from '#xlsx/edit/workbook/read-only.ts';
import type { ProtectionOption } from '#xlsx/model/sheet.ts';

export interface ProtectionState {
  readonly sheet: boolean;
  /** Notes and comments can be written. */
  readonly takesNotes: boolean;
  /** A password is needed to take the sheet's protection away. */
  readonly sheetPassword: boolean;
  /** No sheets can be added, moved or deleted. */
  readonly structure: boolean;
  /** Whoever opens the workbook is asked whether to look at it only. */
  readonly recommendsReadOnly: boolean;
  /** The ranges whose password opens the active cell. */
  readonly unlockable: readonly string[];
}

export function protectionState({ book, sheet, editor, selection }: SheetSession): ProtectionState {
  const { row, column } = selection.active;
  const cell = cellOrBlank(editor, sheet, row, column);
  return {
    sheet: sheet.protection !== undefined,
    takesNotes: sheet.protection?.allow.objects ?? true,
    sheetPassword: sheet.protection?.password !== undefined,
    structure: isStructureProtected(book),
    recommendsReadOnly: recommendsReadOnly(book),
    unlockable: lockedEditRangesAt(sheet, cell, editor.openedRanges(sheet)),
  };
}

/** A save that is asked for meanwhile holds the protection. */
const protecting = (session: SheetSession, protect: (session: SheetSession) => Promise<void>) =>
  waitFor(session, tr('Protecting…'), () => protect(session));

export const protectionActions = {
  protectSheet: (
    session: SheetSession,
    options: { readonly password?: string; readonly allow: readonly ProtectionOption[] },
  ) => protecting(session, ({ editor, sheet }) => protectSheet(editor, sheet.id, options)),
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
  protectWorkbook: (session: SheetSession, password: string) =>
    protecting(session, ({ editor }) => protectWorkbook(editor, password)),
  unprotectWorkbook: ({ editor }: SheetSession, password: string) => unprotectWorkbook(editor, password),
};
