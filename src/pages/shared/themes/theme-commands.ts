// The commands of a document's theme, in all editors: a gallery of themes, colors and fonts, and theme files.

import { kestro } from '#bridge/kestro.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import type { ThemeFields } from '#drawing/theme/theme-fields.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { RibbonControl, RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { IPC } from '#shared/channels.ts';
import { endingsOf } from '#shared/documents/file-types.ts';
import { tr } from '#types/tr.ts';
import {
  colorChoices,
  colorLook,
  fontChoices,
  fontLook,
  offeredTheme,
  themeChoices,
  themeLook,
} from './offered-themes.ts';
import { openOwnColors, openOwnFonts, ownLook } from './own-look.ts';
import type { ThemeEditor } from './theme-editor.ts';

export const themeCommands = commandTable(
  (editor: ThemeEditor | undefined) => editor && { editor, enabled: !editor.readOnly },
  [
    {
      id: 'design.theme',
      label: tr('Themes'),
      icon: 'DesignIdeas',
      // The chosen entry is found again from the theme's `family`, since `ThemeEditor` carries no
      // theme name to compare; the field may be missing, and is passed on as undefined then.
      now: ({ editor }) => ({ value: offeredTheme(editor.theme.family) }),
      // Run without a choice, the name is empty. Where no look is found for a name, `change`
      // leaves the document as it is.
      run: ({ editor }, name = '') => change(editor, tr('Theme'), themeLook(name)),
    },
    {
      id: 'design.colors',
      label: tr('Theme Colors'),
      icon: 'Color',
      now: ({ editor }) => ({ value: editor.theme.colorSchemeName ?? '' }),
      // The value of `ownLook` is no look but the extra entry that `themeControls` puts behind the
      // offered ones. Its dialog calls `changeTheme` itself once filled in, so nothing changes
      // here at that moment.
      run: ({ editor }, name = '') =>
        name === ownLook ? openOwnColors(editor) : change(editor, tr('Theme Colors'), colorLook(name)),
    },
    {
      id: 'design.fonts',
      label: tr('Theme Fonts'),
      icon: 'TextFont',
      // The theme has no name for its fonts, so the pair stands for them: a heading in Georgia
      // over a body in Arial gives "Georgia / Arial".
      now: ({ editor: { theme } }) => ({ value: `${theme.heading} / ${theme.body}` }),
      run: ({ editor }, name = '') =>
        name === ownLook ? openOwnFonts(editor) : change(editor, tr('Theme Fonts'), fontLook(name)),
    },
    {
      id: 'design.browse',
      label: tr('Theme from File…'),
      icon: 'FolderOpen',
      run: ({ editor }) => chooseThemeFile(editor),
    },
    {
      id: 'design.save',
      label: tr('Save Theme…'),
      icon: 'Save',
      // Saving a theme changes nothing in the document, so this command states `enabled` itself,
      // while the context above has false for a read-only one.
      now: () => ({ enabled: true }),
      run: ({ editor }) => save(editor),
    },
  ],
);

/**
 * Gives undefined without a look, otherwise whatever `changeTheme` returns, which may be a
 * promise. The table above names this constant only inside `run`, so it has its value by the time
 * a command needs it.
 */
const change = (editor: ThemeEditor, step: string, look: ThemeFields | undefined) =>
  look && editor.changeTheme(step, look);

/** Gives the document the theme of a file that the person chooses. */
export function chooseThemeFile(editor: ThemeEditor): void {
  const input = document.createElement('input');
  input.type = 'file';
  // `accept` wants one text of endings with dots, parted by commas: thmx and docx would become
  // ".thmx,.docx".
  input.accept = ['thmx', ...endingsOf(type => type.saved && !type.text)].map(ending => `.${ending}`).join();
  input.onchange = async () => {
    // `files` may be null or empty; either way `file` is undefined and the document stays
    // untouched.
    const [file] = input.files ?? [];
    if (!file) return;
    try {
      const themeFile = toBase64(new Uint8Array(await file.arrayBuffer()));
      // Only the last ending goes from the name: "Blue.v2.thmx" becomes "Blue.v2". The await
      // matters, because without it a rejected change would slip past the catch below.
      await editor.changeTheme(tr('Theme'), { themeName: file.name.replace(/\.\w+$/, ''), themeFile });
    } catch (error) {
      // The browser calls this handler and ignores its promise, so an error has to be shown here
      // or nobody learns of it.
      await editor.host.showError(error);
    }
  };
  // The function returns before a file is chosen; the rest happens in `onchange`, which must be
  // set by now. Browsers open the picker only shortly after a person's click or key press, so
  // nothing should be awaited before this.
  input.click();
}

async function save(editor: ThemeEditor): Promise<void> {
  try {
    const { docId, slide = 0 } = editor;
    const copy = await kestro().copyOf({ docId, ...(await editor.copy()) });
    // `slide` stands behind the spread, so it wins over a field of that name in the copy; an
    // editor without slides sends 0.
    await kestro().request(IPC.saveTheme, { ...copy, slide });
  } catch (error) {
    await editor.host.showError(error);
  }
}

/** What stands beside the gallery of themes. */
export const themeControls: readonly RibbonControl[] = [
  {
    kind: 'gallery',
    command: 'design.colors',
    choices: [...colorChoices, { value: ownLook, label: tr('Customize Colors…') }],
    button: tr('Colors'),
  },
  {
    kind: 'gallery',
    command: 'design.fonts',
    choices: [...fontChoices, { value: ownLook, label: tr('Customize Fonts…') }],
    button: tr('Fonts'),
  },
  rows,
  button('design.browse', true),
  button('design.save', true),
];

/** Where themes aren't what the tab is about, a button opens their gallery. */
export const themeGroup: RibbonGroup = {
  label: tr('Themes'),
  controls: [
    { kind: 'gallery', command: 'design.theme', choices: themeChoices, button: tr('Themes'), large: true },
    ...themeControls,
  ],
};
