// The edit of a document's theme.

import { always, kind } from '#docx/edit/records/edit-kind.ts';
import { type ThemeFields, themeChange, themeFields } from '#drawing/theme/theme-fields.ts';
import { tr } from '#types/tr.ts';
import { changeTheme } from './change-theme.ts';

/**
 * Registers one edit, `set_theme`, which turns the given fields into a theme change and hands it
 * to `changeTheme`.
 */
export const themeKinds = {
  set_theme: kind<ThemeFields>({
    fields: themeFields,
    // A function, so `tr` runs when the label is asked for, not when this module loads.
    step: () => tr('Theme'),
    // Only builds the command; the document changes once that is called with an edit.
    command: fields => changeTheme(themeChange(fields)),
    help: 'Changes the colors, by slots such as accent1, and the fonts (“heading”, “body”) that the whole document follows.',
    anywhere: always,
  }),
};
