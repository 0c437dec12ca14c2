// Colors and fonts of a theme that a person puts together, such as those of a company.

import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { themeColorNames } from '#pages/shared/pickers/theme-palette.ts';
import { tr } from '#types/tr.ts';
import { colorLook } from './offered-themes.ts';
import type { ThemeEditor } from './theme-editor.ts';

/** Among the choices of a gallery, the one that opens a dialog. */
export const ownLook = 'own';

const slots = { ...themeColorNames, hlink: tr('Hyperlink'), folHlink: tr('Followed Hyperlink') };

/** Colors and fonts with a name of their own keep it; those that everybody has need another one. */
const nameField = (now?: string) =>
  ({ id: 'name', label: tr('Name'), kind: 'text', value: now || tr('Custom'), isWide: true }) as const;

/** Colors that weren't touched stay. */
export function openOwnColors(editor: ThemeEditor): void {
  const { colorSchemeName = '' } = editor.theme;
  const ownName = nameField(colorLook(colorSchemeName) ? undefined : colorSchemeName);
  const fields = Object.entries(slots).map(([id, label]) => {
    return { id, label, kind: 'color', value: editor.colors[id] ?? '#000000' } as const;
  });
  openForm(
    editor,
    tr('Customize Colors'),
    [{ fields: [...fields, ownName] }],
    ({ name = ownName.value, ...colors }) =>
      editor.changeTheme(tr('Theme Colors'), { colorSchemeName: String(name), colors }),
  );
}

export function openOwnFonts(editor: ThemeEditor): void {
  const { heading, body } = editor.theme;
  const ownName = nameField();
  const fields = [
    { id: 'heading', label: tr('Headings'), kind: 'font', value: heading },
    { id: 'body', label: tr('Body'), kind: 'font', value: body },
    ownName,
  ] as const;
  openForm(editor, tr('Customize Fonts'), [{ fields }], ({ name = ownName.value, ...chosen }) =>
    editor.changeTheme(tr('Theme Fonts'), {
      fontSchemeName: String(name),
      fonts: { heading, body, ...chosen },
    }),
  );
}
