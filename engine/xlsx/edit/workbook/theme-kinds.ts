// The edit of a workbook's theme.
import { type ThemeFields, themeChange, themeFields } from '#drawing/theme/theme-fields.ts';
import { tr } from '#types/tr.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import { changeTheme } from './change-theme.ts';

export const themeKinds = {
  set_theme: kind<ThemeFields>({
    fields: themeFields,
    step: () => tr('Theme'),
    // The fields come as a record gives them; `themeChange` first turns them into the change that
    // `changeTheme` applies, so a new field has to be handled there too.
    run: (editor, _place, fields) => changeTheme(editor, themeChange(fields)),
    help: 'Changes the colors, by slots such as accent1, and the fonts (“heading”, “body”) that the whole workbook follows.',
    anywhere: always,
  }),
};
