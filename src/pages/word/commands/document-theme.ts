// What the window's commands for themes ask of a Word document.

import { attr } from '#core/xml/node.ts';
import { readTheme } from '#docx/read/styles/theme.ts';
import { readThemeFamily } from '#drawing/theme/theme-family.ts';
import { schemeOf } from '#drawing/theme/theme-scheme.ts';
import type { ThemeEditor } from '#pages/shared/themes/theme-editor.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';

/**
 * Reads the theme once per call and hands the shared theme editor a snapshot of its names, fonts
 * and family, beside callbacks that go back to the live view. After a `set_theme` edit the
 * snapshot has to be built anew.
 */
export function documentTheme(view: WordWriting): ThemeEditor {
  const { docId, host, mayEdit } = view;
  const { model } = view.session.document;
  const part = model.package.related(model.part, 'theme');
  // A relationship may name a part that the package doesn't hold, so both are checked before
  // reading.
  const theme = part && model.package.has(part) ? model.package.xml(part) : undefined;
  const { major, minor } = readTheme(theme);
  return {
    docId,
    host,
    readOnly: !mayEdit,
    theme: {
      ...{ colorSchemeName: attr(schemeOf(theme, 'clrScheme'), 'name'), heading: major, body: minor },
      family: readThemeFamily(theme),
    },
    colors: view.objects.charts.colors,
    openDialog: dialog => view.openDialog(dialog),
    copy: () => view.copy(),
    changeTheme: (_step, change) => view.apply({ op: 'set_theme', ...change }),
  };
}
