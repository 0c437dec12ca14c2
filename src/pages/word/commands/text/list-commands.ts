// Lists of every kind: their looks, where they count from, and levels.
import { bulletLooks, listLooks, numberLooks, outlineLooks } from '#docx/edit/lists/list-looks.ts';
import { listStyles } from '#docx/edit/lists/list-styles.ts';
import { listOf } from '#docx/edit/lists/paragraph-list.ts';
import { choosePictureBullet } from '#docx/edit/lists/picture-bullet.ts';
import type { ListLevel } from '#docx/model/new-content.ts';
import { formatCounter } from '#docx/read/numbering/counters/list-counters.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormField, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { pickPicture } from '#pages/shared/pictures/picked-pictures.ts';
import { apply, editable } from '#pages/word/commands/command-list.ts';
import {
  numberFormats,
  openListStyles,
  openMultilevelList,
  openNewListStyle,
} from '#pages/word/dialogs/list-levels.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';

/**
 * Levels count from 1 in ids and labels but from 0 in the edits and in the document, so the rows
 * below subtract one.
 */
const levels = [1, 2, 3, 4, 5, 6, 7, 8, 9];
/**
 * The prefix must match the one listLookCommands gives its rows, since these lists refer to
 * commands by id alone.
 */
const ids = (looks: readonly { readonly id: string }[]) => looks.map(({ id }) => `list.look.${id}`);

export const bulletCommands = [
  ...ids(bulletLooks),
  'list.lastBullet',
  '',
  'list.ownBullet',
  'list.pictureBullet',
];
export const numberCommands = [
  ...ids(numberLooks),
  'list.lastNumber',
  '',
  'list.ownNumber',
  '',
  'list.restart',
  'list.continue',
  'list.start',
];
export const outlineCommands = [
  'list.headings',
  '',
  'list.outline',
  ...ids(outlineLooks),
  '',
  'list.ownLevels',
  'list.newStyle',
  'list.applyStyle',
];
export const levelCommands = levels.map(level => `list.level.${level}`);

/**
 * If the box is left alone, `start` falls back to 1, the value it shows. The number is rounded, so
 * 2.6 restarts the list at 3.
 */
const restart = (view: WordWriting) =>
  openForm(
    view,
    tr('Set Numbering Value'),
    [{ fields: [{ id: 'start', label: tr('Start at'), kind: 'number', value: 1, most: 32767 }] }],
    ({ start = 1 }) => view.apply({ op: 'restart_list', start: Math.round(Number(start)) }),
  );

/**
 * Bullets show their sample before the label. `includes` compares by identity, so listLooks has to
 * hold the very objects of bulletLooks and not copies of them.
 */
export const listLookCommands = commandTable(editable, [
  ...listLooks.map(look => ({
    id: `list.look.${look.id}`,
    label: bulletLooks.includes(look) ? `${look.sample}  ${look.label}` : look.label,
    run: apply({ op: 'choose_list', look: look.id }),
  })),
  {
    id: 'list.outline',
    label: tr('Multilevel List'),
    icon: 'TextBulletListTree',
    run: apply({ op: 'toggle_list', list: 'outline' }),
  },
  {
    id: 'list.headings',
    label: tr('Number All Headings 1, 1.1, 1.1.1'),
    run: apply({ op: 'number_headings' }),
  },
  {
    id: 'list.lastBullet',
    label: tr('Own Bullet'),
    // Read anew at every call, because the variable changes while the program runs; until a bullet
    // has been defined the command is absent. `lastBullet` is declared further down, which works
    // only because this function isn't run before the module has loaded.
    now: () => (lastBullet ? { label: `${lastBullet.text}  ${tr('Own Bullet')}` } : { absent: true }),
    run: ({ view }) => lastBullet && chooseBullet(view, lastBullet),
  },
  { id: 'list.ownBullet', label: tr('Define New Bullet…'), run: ({ view }) => defineBullet(view) },
  {
    id: 'list.lastNumber',
    label: tr('Own Number Format'),
    // The label is a sample of the format itself, such as "1. 2. 3.", and the command is absent
    // until a format has been defined.
    now: () => (lastNumber ? { label: sampleOf(lastNumber) } : { absent: true }),
    run: ({ view }) => lastNumber && chooseNumber(view, lastNumber),
  },
  { id: 'list.ownNumber', label: tr('Define New Number Format…'), run: ({ view }) => defineNumber(view) },
  {
    id: 'list.ownLevels',
    label: tr('Define New Multilevel List…'),
    run: ({ view }) => openMultilevelList(view),
  },
  { id: 'list.newStyle', label: tr('Define New List Style…'), run: ({ view }) => openNewListStyle(view) },
  {
    id: 'list.applyStyle',
    label: tr('List Styles…'),
    // Both must hold: the text may be edited, and the document has at least one list style to pick
    // from.
    now: ({ enabled, view }) => ({
      enabled: enabled && listStyles(view.session.document.model).length > 0,
    }),
    run: ({ view }) => openListStyles(view),
  },
  { id: 'list.pictureBullet', label: tr('Picture as Bullet…'), run: ({ view }) => pictureBullet(view) },
]);

/** The level of the paragraph with the caret; nothing outside lists. */
function levelAt(view: WordWriting): number | undefined {
  const { document } = view.session;
  // The paragraph with the focus is taken to exist; a selection pointing outside the document
  // would throw here.
  const { node } = document.paragraph(view.selection.focus.paragraph)!;
  // The level counts from 0. It stays undefined outside lists, so that no level is shown as
  // checked there.
  return view.format.now.list.listFormat === undefined ? undefined : listOf(document, node)?.level;
}

export const listItemCommands = commandTable(
  (view: WordWriting) => {
    // Every row of this table depends on the caret being in a list, even those that only set a
    // level.
    const isList = view.format.now.list.listFormat !== undefined;
    return { view, level: levelAt(view), enabled: isList && view.mayEdit };
  },
  [
    { id: 'list.restart', label: tr('Restart at 1'), run: apply({ op: 'restart_list' }) },
    { id: 'list.continue', label: tr('Continue Numbering'), run: apply({ op: 'continue_list' }) },
    { id: 'list.start', label: tr('Set Numbering Value…'), run: ({ view }) => restart(view) },
    ...levels.map(each => ({
      id: `list.level.${each}`,
      label: tr('Level {level}', { level: each }),
      // The document's level 0 is shown as Level 1, so the comparison takes one off just as the
      // edit below does.
      now: ({ level }: { readonly level?: number }) => ({ checked: level === each - 1 }),
      run: apply({ op: 'set_list_level', level: each - 1 }),
    })),
  ],
);

async function pictureBullet(view: WordWriting): Promise<void> {
  const picture = await pickPicture();
  // If no picture comes back, nothing is edited. The edit starts only after the wait, so it
  // applies to the view as it is by then.
  if (picture) view.edit(tr('Bullets'), choosePictureBullet(picture));
}

/** What was defined last stands among the others: the next question of a form has the same box to tick. */
let lastBullet: ListLevel | undefined;

function chooseBullet(view: WordWriting, bullet: ListLevel): void {
  // The new bullet becomes the first level and the usual ones all move down by one: levels a, b, c
  // become own, a, b, c. The usual first bullet therefore reappears at the second level.
  const [usual] = bulletLooks;
  view.apply({ op: 'choose_list', look: { levels: [bullet, ...usual!.levels] } });
}

const signs = [...'★☐☑☒✓✗●○■□◆◇▶➔☞✎☎✉'].map(sign => ({ value: sign, label: sign }));

function defineBullet(view: WordWriting): void {
  // Picking a sign writes it into the character box through `sets`, and only that box is read when
  // the form is confirmed. A typed character therefore replaces a picked one.
  const fields: readonly FormField[] = [
    {
      id: 'sign',
      label: tr('Sign'),
      kind: 'choice',
      value: '★',
      choices: signs,
      sets: text => ({ text }),
    },
    { id: 'text', label: tr('Character'), kind: 'text', value: '★' },
    { id: 'font', label: tr('Font'), kind: 'text', value: '', optional: true },
  ];
  openForm(view, tr('Define New Bullet'), [{ fields }], ({ text = '★', font = '' }) => {
    // The bullet is remembered before it is applied, so that Own Bullet can offer it again. An
    // empty font is left out of the level instead of being stored as an empty name.
    lastBullet = { format: 'bullet', text: String(text), ...(font !== '' && { font: String(font) }) };
    chooseBullet(view, lastBullet);
  });
}

/**
 * Like lastBullet, this lives in the module: all editors on the page share it, and it is gone
 * after a reload.
 */
let lastNumber: ListLevel | undefined;

/**
 * Shows the first three numbers in the format: "(%1)" in decimal gives "(1) (2) (3)". The
 * replacement is a function so that a dollar sign in a counter isn't read as a pattern, and a
 * format that can't be written leaves the place empty.
 */
const sampleOf = ({ text, format }: ListLevel) =>
  [1, 2, 3].map(number => text.replace('%1', () => formatCounter(number, format) ?? '')).join(' ');

function chooseNumber(view: WordWriting, number: ListLevel, start = 1): void {
  // Here the first usual level is replaced and the deeper ones keep their places, unlike with
  // bullets. The start isn't part of the remembered level, so using Own Number Format later begins
  // at 1 again.
  const [usual] = numberLooks;
  view.apply({ op: 'choose_list', look: { levels: [number, ...usual!.levels.slice(1)] }, start });
}

function defineNumber(view: WordWriting): void {
  const fields: readonly FormField[] = [
    { id: 'format', label: tr('Number style'), kind: 'choice', value: 'decimal', choices: numberFormats },
    { id: 'start', label: tr('Start at'), kind: 'number', value: 1, most: 32767 },
    { id: 'before', label: tr('Text before the number'), kind: 'text', value: '', optional: true },
    { id: 'after', label: tr('Text behind the number'), kind: 'text', value: '.', optional: true },
  ];
  // The defaults repeat the values of the fields above, for those the user didn't touch; the two
  // have to be changed together.
  const take = ({ format = 'decimal', start = 1, before = '', after = '.' }: FormValues) => {
    // A word stands apart from its number.
    const lead = /\p{L}$/u.test(String(before)) ? `${before} ` : before;
    // `%1` marks where the number goes, and sampleOf looks for the same mark. "Article" ends in a
    // letter and gives "Article %1.", while "(" is followed directly by the number.
    lastNumber = { format: String(format), text: `${lead}%1${after}` };
    chooseNumber(view, lastNumber, Math.round(Number(start)));
  };
  openForm(view, tr('Define New Number Format'), [{ fields }], take);
}
