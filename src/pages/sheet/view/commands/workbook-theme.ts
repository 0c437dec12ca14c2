// What the window's commands for themes ask of a workbook.
import type { ThemeEditor } from '#pages/shared/themes/theme-editor.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';

/**
 * Presents the workbook as the editor that the shared theme commands expect, or as undefined while
 * the view has no sheet.
 */
export const workbookTheme = (view: SheetRooms): ThemeEditor | undefined =>
  view.sheet && {
    docId: view.docId,
    host: view.host,
    readOnly: view.readOnly,
    theme: view.sheet.themeNames,
    colors: view.charts.colors,
    openDialog: dialog => view.openDialog(dialog),
    copy: () => view.copy(),
    // The first argument goes unused; the change's fields become part of the edit.
    changeTheme: (_step, change) => view.client.edit({ op: 'set_theme', ...change }),
  };
