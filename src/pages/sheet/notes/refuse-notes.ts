// A protected sheet may take no notes and comments: people hear of it before they write one.
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { notAllowedOn } from '#xlsx/edit/protection/may-edit.ts';

export function refusesNotes({ sheet, host }: SheetEditor): boolean {
  if (!sheet || sheet.protection.takesNotes) return false;
  const front = sheet.tabs.find(({ id }) => id === sheet.front);
  host.notify(notAllowedOn({ name: front?.name ?? '' }).message);
  return true;
}
