// The theme of a workbook: the colors and fonts that its cells, tables, charts and shapes follow.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { changeThemePart, type ThemeChange } from '#drawing/theme/theme-part.ts';
import { applyStylePatch } from '#xlsx/edit/cells/looks/style-patch.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { refitDiagrams } from '#xlsx/edit/objects/diagrams/refit-texts.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import type { Theme } from '#xlsx/model/theme.ts';
import { followingRuns } from '#xlsx/read/cells/shared-strings.ts';
import { storedTabColor } from '#xlsx/read/sheet.ts';
import { readWorkbookTheme } from '#xlsx/read/styles/theme.ts';
import { readLooks } from '#xlsx/read/workbook.ts';

/** Changes the workbook's theme; what isn't named stays. */
export function changeTheme(editor: WorkbookEditor, change: ThemeChange): void {
  const { part } = editor.book;
  const font = editor.book.theme.minorFont;
  changeParts(editor, parts => changeThemePart(parts, part, change));
  editPart(editor, part, root => removeAttribute(first(root, 'workbookPr'), 'defaultThemeVersion'));
  nameFonts(editor, readWorkbookTheme(editor.book.package, part));
  followStylesheet(editor);
  refitDiagrams(editor, font);
}

/** Beside the theme's font that it follows, a font stores the name that this one has. */
function nameFonts(editor: WorkbookEditor, { majorFont, minorFont }: Theme): void {
  const { book } = editor;
  const names: Readonly<Record<string, string>> = { major: majorFont, minor: minorFont };
  const styles = book.package.related(book.part, 'styles');
  if (!styles) return;
  editPart(editor, styles, root => {
    const fonts = elements(first(root, 'fonts'), 'font');
    for (const font of fonts) {
      const name = names[attribute(first(font, 'scheme'), 'val') ?? ''];
      const stored = first(font, 'name');
      if (name && stored) setAttribute(stored, 'val', name);
    }
    return true;
  });
}

/** All cells look as theme and stylesheet say now; `change` gives what edits since the opening say from then on. */
export function followStylesheet(editor: WorkbookEditor, change?: (patch: StylePatch) => StylePatch): void {
  const { package: source, part, theme: before } = editor.book;
  const { theme, formats: stored, normalFont, colors } = readLooks(source, part);
  const formats = editor.book.formats.resolvedAnew(
    stored,
    (base, patch) => applyStylePatch(base, patch, theme),
    change,
  );
  const refont = followingRuns({ colors, base: normalFont });
  const strings = editor.book.strings.refonted(refont);
  const followed = (sheet: Sheet) => sheet.cells.reformatted({ formats, strings }, refont);
  for (const sheet of editor.book.sheets) {
    editor.changeSheet(
      sheet,
      cellsWhenAsked(() => followed(sheet)),
    );
    // A color that was chosen since isn't in the part yet.
    const tabColor = storedTabColor(source, sheet.part, { ...colors, theme: before });
    if (tabColor && sheet.tabColor === tabColor)
      editor.changeSheet(sheet, { tabColor: storedTabColor(source, sheet.part, colors) });
  }
  editor.changeBook({ theme, formats, strings, normalFont });
}

/** A sheet that nobody looked at yet stays unread. */
function cellsWhenAsked(read: () => Sheet['cells']): Pick<Sheet, 'cells'> {
  let cells: Sheet['cells'] | undefined;
  return {
    get cells() {
      return (cells ??= read());
    },
  };
}
