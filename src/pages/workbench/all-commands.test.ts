import assert from 'node:assert/strict';
import { test } from 'node:test';
import '#test-support/drawn-pages.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import type { ListedCommand } from '#pages/shared/commands/command-table.ts';
import type { RibbonControl, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { shortcutKeys } from '#pages/shared/commands/shortcuts.ts';
import type { SlideTheme } from '#pptx/deck-model/theme.ts';
import { wordFile } from '#test-support/office-file.ts';

/**
 * These are awaited imports because static imports are all evaluated before the body of a module
 * runs. The drawn-pages import at the top has therefore had its effect before any of these page
 * modules loads.
 */
const { lettersWithin } = await import('#pages/workbench/ribbon/control-letters.ts');
const { windowTables } = await import('#pages/workbench/state/window-commands.ts');
const { textTables } = await import('#pages/text/text-commands.ts');
const { wordTables } = await import('#pages/word/commands/word-commands.ts');
const { wordRibbon } = await import('#pages/word/view/ribbon.ts');
const wordMenus = await import('#pages/word/view/context-menu.ts');
const { sheetTables } = await import('#pages/sheet/view/commands/sheet-commands.ts');
const { sheetRibbon } = await import('#pages/sheet/view/ribbon.ts');
const { gridMenu, tabMenu } = await import('#pages/sheet/view/commands/menus.ts');
const { objectMenu } = await import('#pages/sheet/view/commands/object-commands.ts');
const { masterTables, slideTables, slideMenu, shapeMenu } = await import(
  '#pages/slides/commands/all-commands.ts'
);
const { slideRibbon } = await import('#pages/slides/commands/ribbon.ts');

/**
 * One colour fills every theme slot, since the tests look at commands and not at what the tabs
 * draw.
 */
const accent = '#4472C4';
const slots = 'dk1 lt1 dk2 lt2 accent1 accent2 accent3 accent4 accent5 accent6 hlink folHlink'.split(' ');

/** All tabs of an editor, also those that only show with something selected. */
function ribbonOf(editor: 'word' | 'sheet' | 'slides'): readonly RibbonTab[] {
  // Kinds of selected object. Each one gets a ribbon of its own, so a tab that shows for one kind
  // only is still among the results, while common tabs come back several times.
  const kinds = ['shape', 'line', 'picture', 'chart'] as const;
  if (editor === 'word') {
    const model = parseDocx(new OfficePackage(wordFile('<w:p/>')));
    // Table and header are in the set with every kind, so four calls also cover the tabs for those
    // two.
    return kinds.flatMap(kind => wordRibbon(model, new Set(['table', 'header', kind])));
  }
  if (editor === 'sheet') {
    const book = { theme: slots.map(() => accent), ownStyles: [], ownTableStyles: [], fittingCharts: [] };
    // The table and the pivot are empty objects: being there is enough for these calls. The cast
    // hides that the other fields of a real argument are absent, so a ribbon that starts to read
    // one of them fails here.
    const inside = { ...book, table: {}, pivot: {} } as unknown as Parameters<typeof sheetRibbon>[0];
    // The undefined stands for no selected object, which makes five calls with the four kinds.
    return [undefined, ...kinds].flatMap(kind => sheetRibbon(inside, kind));
  }
  const font = { name: 'Calibri' };
  const theme = {
    colors: Object.fromEntries(slots.map(slot => [slot, accent])),
    fonts: { heading: font, body: font },
  } as unknown as SlideTheme;
  const state = {
    theme,
    hasFixedGround: false,
    layouts: [],
    isNew: false,
    transition: 'none',
    animation: 'none',
    hasText: true,
    hasClips: true,
    hasDrawing: true,
    inEquation: 'known' as const,
    inDiagram: true,
  };
  // Five selections, each in and out of the masters, give ten ribbons joined into one list.
  return ([...kinds, 'table'] as const).flatMap(selected =>
    [false, true].flatMap(inMasters => slideRibbon({ ...state, selected, inMasters })),
  );
}

/**
 * Flattens one control to the command ids it can run. A menu without an opening command yields an
 * empty string, which the test on missing commands filters out. A gallery adds the commands of its
 * tile menu and its further entries to its own.
 */
const commandsOf = (control: RibbonControl): readonly string[] =>
  control.kind === 'break'
    ? []
    : control.kind === 'menu'
      ? [...control.commands, control.opening ?? '']
      : [
          control.command,
          ...(control.kind === 'gallery' ? [...(control.tileMenu ?? []), ...(control.more ?? [])] : []),
        ];

const cells = { wholeRows: false, wholeColumns: false, input: 'big', table: {}, pivot: {} };
const shape = { selected: [{ tableData: {} }], typing: { open: {} } };

const editors = {
  word: { tables: wordTables, menus: [wordMenus.textMenu, wordMenus.objectMenu] },
  sheet: {
    tables: sheetTables,
    menus: [objectMenu, tabMenu, gridMenu(cells as unknown as Parameters<typeof gridMenu>[0])],
  },
  slides: {
    tables: [...slideTables, ...masterTables],
    menus: [slideMenu, shapeMenu(shape as unknown as Parameters<typeof shapeMenu>[0])],
  },
} as const;
/**
 * Taken from the keys of the object above, so an editor added there is typed here and gets its own
 * run of the first test.
 */
type Editor = keyof typeof editors;

const rowsOf = (editor: Editor): readonly ListedCommand[] =>
  editors[editor].tables.flatMap(({ rows }) => rows);

/** The window has these for every document. */
const ofWindow = windowTables.flatMap(({ rows }) => rows);

for (const editor of Object.keys(editors) as Editor[]) {
  test(`${editor}: ribbon and menus name commands that exist`, () => {
    // Window commands count as known in each editor, because ribbons and menus may name them
    // beside the editor's own.
    const known = new Set([...rowsOf(editor), ...ofWindow].map(({ id }) => id));
    const { tables, menus } = editors[editor];
    const shown = ribbonOf(editor).flatMap(({ groups }) =>
      groups.flatMap(({ controls }) => controls.flatMap(commandsOf)),
    );
    // Besides the fixed menus, a table can carry menus of its own; their values are lists of ids,
    // which the last flat joins into one list.
    const listed = [...menus, ...tables.flatMap(table => Object.values(table.menus ?? {}))].flat();
    const missing = [...shown, ...listed].filter(id => id && !known.has(id));
    // The set names a missing id once, although the repeated ribbons may have shown it many times.
    assert.deepEqual([...new Set(missing)], []);
  });
}

/**
 * The part before the first dot: "edit.repeat" gives "edit".
 */
const areaOf = (id: string) => id.split('.')[0]!;

/** These do the same to different things; everywhere else a label and an icon stand for one command. */
const alike = new Set([
  'border table',
  'rows table',
  'columns table',
  'paragraph table',
  'data pivot',
  'object slide',
  'animation transition',
  'arrange sparkline',
]);

test('one thing has one id in all editors', () => {
  // From label and icon together to the ids found under them. The same id in two editors stays one
  // entry of the set.
  const ids = new Map<string, Set<string>>();
  for (const editor of Object.keys(editors) as Editor[])
    for (const { id, label, icon } of rowsOf(editor))
      if (icon) ids.set(`${label} ${icon}`, (ids.get(`${label} ${icon}`) ?? new Set()).add(id));
  // The areas are sorted so that the order in which editors were read doesn't matter: ids in
  // "table" and "border" give "border table", which is allowed. Two ids of one area give "table
  // table", which isn't in the list and so counts as doubled.
  const doubled = [...ids].filter(
    ([, found]) => found.size > 1 && !alike.has([...found].map(areaOf).sort().join(' ')),
  );
  assert.deepEqual(doubled, []);
});

/** Keys that mean the objects that are selected, or the last step, before they mean anything else. */
const goFirst = /^(?:arrange|object)\.|^edit\.repeat$/;

test('an id or a key stands for one command of an editor', () => {
  // Slides and masters are checked apart, so an id or key may occur in both, but not twice within
  // one of them.
  for (const tables of [wordTables, sheetTables, slideTables, masterTables, textTables]) {
    const rows = tables.flatMap(table => table.rows);
    const ids = rows.map(({ id }) => id);
    const keys = rows.flatMap(({ id, shortcut }) =>
      goFirst.test(id) || !shortcut ? [] : shortcutKeys(shortcut),
    );
    // Keeps each entry that has an equal one before it: a, b, a leaves the second a. Ids and keys
    // are searched separately, so an id can't clash with a key.
    const twice = [ids, keys].flatMap(all => all.filter((each, at) => all.indexOf(each) !== at));
    assert.deepEqual(twice, []);
  }
});

test('each control of a ribbon tab has letters of its own, which lead on to no other', () => {
  for (const editor of ['word', 'sheet', 'slides'] as const) {
    for (const { id, groups } of ribbonOf(editor)) {
      const given = [...lettersWithin(groups)];
      for (const [key, letters] of given) {
        // Letters that start with another control's letters could not be typed to their end, as
        // the shorter ones would match first: A beside AB is reported. Equal letters are reported
        // too, since a string starts with itself.
        const others = given.filter(([other, longer]) => other !== key && longer.startsWith(letters));
        assert.deepEqual(others, [], `${editor} ${id}: ${key} has ${letters}`);
      }
    }
  }
});
