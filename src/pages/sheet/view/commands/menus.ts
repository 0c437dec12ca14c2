// Context menus of cells and of sheets' tabs, by ids of commands.
import { noteMenu } from '#pages/sheet/notes/note-commands.ts';
import { pivotMenu } from '#pages/sheet/pivots/pivot-commands.ts';
import { tableMenu } from '#pages/sheet/tables/table-commands.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';

/** What the sheet's menu offers, by ids of commands: whole rows and columns have sizes and can be hidden. */
export function gridMenu({ wholeRows, wholeColumns, table, pivot, input }: SheetState): readonly string[] {
  const lines = wholeColumns ? 'columns' : 'rows';
  return [
    'edit.cut',
    'edit.copy',
    'edit.paste',
    'paste.values',
    'paste.special',
    'paste.insert',
    '',
    'lines.insert',
    'lines.delete',
    'clear.contents',
    '',
    ...(table ? tableMenu : []),
    ...(pivot ? pivotMenu : []),
    ...(wholeRows || wholeColumns
      ? [`${lines}.size`, `${lines}.fit`, `${lines}.hide`, `${lines}.show`]
      : pivot
        ? []
        : ['data.ascending', 'data.descending', 'data.filter']),
    '',
    ...noteMenu,
    '',
    ...(holdsWords(input) ? ['pane.synonyms'] : []),
    'cell.format',
    'names.define',
    'insert.link',
    'link.open',
    'link.remove',
  ];
}

const holdsWords = (input: string) => !input.startsWith('=') && /\p{L}/u.test(input);

/** For the tabs below the cells. */
export const tabMenu: readonly string[] = [
  'sheet.add',
  'sheet.addMacro',
  'sheet.rename',
  'sheet.copy',
  'sheet.move',
  'sheet.delete',
  '',
  'sheet.hide',
  'sheet.unhide',
  'sheet.group',
  '',
  'sheet.color',
  'sheet.noColor',
];
