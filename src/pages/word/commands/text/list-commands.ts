// Lists of every kind: their looks, where they count from, and levels.
import { bulletLooks, listLooks, numberLooks, outlineLooks } from '#docx/edit/lists/list-looks.ts';
import { listStyles } from '#docx/edit/lists/list-styles.ts';
import { listOf } from '#docx/edit/lists/paragraph-list.ts';
import { choosePictureBullet } from '#docx/edit/lists/picture-bullet.ts';
import { numberHeadings } from '#docx/edit/lists/styled-levels.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { FormField, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { pickPictures } from '#pages/shared/pictures/picked-pictures.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import {
  numberFormats,
  openListStyles,
  openMultilevelList,
  openNewListStyle,
} from '#pages/word/dialogs/list-levels.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';

const levels = [1, 2, 3, 4, 5, 6, 7, 8, 9];
const ids = (looks: readonly { readonly id: string }[]) => looks.map(({ id }) => `list.look.${id}`);

export const bulletCommands = [...ids(bulletLooks), '', 'list.ownBullet', 'list.pictureBullet'];
export const numberCommands = [
  ...ids(numberLooks),
  ...ids(outlineLooks),
  'list.headings',
  '',
  'list.ownNumber',
  'list.ownLevels',
  'list.newStyle',
  'list.applyStyle',
  '',
  'list.restart',
  'list.continue',
  'list.start',
];
export const levelCommands = levels.map(level => `list.level.${level}`);

export const listCommands: CommandArea = (view, { list }) => {
  const isList = list.listFormat !== undefined;
  const enabled = !view.readOnly;
  const { document } = view.session;
  const { node } = document.paragraphs[view.selection.focus.paragraph]!;
  const level = isList ? listOf(document, node)?.level : undefined;
  return [
    ...listLooks.map(look =>
      command(
        `list.look.${look.id}`,
        bulletLooks.includes(look) ? `${look.sample}  ${look.label}` : look.label,
        () => view.apply({ op: 'choose_list', look: look.id }),
        { enabled },
      ),
    ),
    command(
      'list.headings',
      tr('Number All Headings 1, 1.1, 1.1.1'),
      () => view.edit(tr('Number Headings'), numberHeadings(outlineLooks[1]!)),
      { enabled },
    ),
    command('list.ownBullet', tr('Define New Bullet…'), () => defineBullet(view), { enabled }),
    command('list.ownNumber', tr('Define New Number Format…'), () => defineNumber(view), { enabled }),
    command('list.ownLevels', tr('Define New Multilevel List…'), () => openMultilevelList(view), { enabled }),
    command('list.newStyle', tr('Define New List Style…'), () => openNewListStyle(view), { enabled }),
    command('list.applyStyle', tr('List Styles…'), () => openListStyles(view), {
      enabled: enabled && listStyles(document.model).length > 0,
    }),
    command('list.pictureBullet', tr('Picture as Bullet…'), () => pictureBullet(view), { enabled }),
    command('list.continue', tr('Continue Numbering'), () => view.apply({ op: 'continue_list' }), {
      enabled: enabled && isList,
    }),
    command(
      'list.start',
      tr('Set Numbering Value…'),
      () =>
        openForm(
          view,
          tr('Set Numbering Value'),
          [{ fields: [{ id: 'start', label: tr('Start at'), kind: 'number', value: 1, most: 32767 }] }],
          ({ start = 1 }) => view.apply({ op: 'restart_list', start: Math.round(Number(start)) }),
        ),
      { enabled: enabled && isList },
    ),
    ...levels.map(each =>
      command(
        `list.level.${each}`,
        tr('Level {level}', { level: each }),
        () => view.apply({ op: 'set_list_level', level: each - 1 }),
        { enabled: enabled && isList, checked: level === each - 1 },
      ),
    ),
  ];
};

async function pictureBullet(view: WordView): Promise<void> {
  const [picture] = await pickPictures(false);
  if (picture) view.edit(tr('Bullets'), choosePictureBullet(picture));
}

function defineBullet(view: WordView): void {
  const fields: readonly FormField[] = [
    { id: 'text', label: tr('Character'), kind: 'text', value: '★' },
    { id: 'font', label: tr('Font'), kind: 'text', value: '', optional: true },
  ];
  openForm(view, tr('Define New Bullet'), [{ fields }], ({ text = '★', font = '' }) => {
    const own = { format: 'bullet', text: String(text), ...(font !== '' && { font: String(font) }) };
    const [usual] = bulletLooks;
    view.apply({ op: 'choose_list', look: { levels: [own, ...usual!.levels] } });
  });
}

function defineNumber(view: WordView): void {
  const fields: readonly FormField[] = [
    { id: 'format', label: tr('Number style'), kind: 'choice', value: 'decimal', choices: numberFormats },
    { id: 'start', label: tr('Start at'), kind: 'number', value: 1, most: 32767 },
    { id: 'before', label: tr('Text before the number'), kind: 'text', value: '', optional: true },
    { id: 'after', label: tr('Text behind the number'), kind: 'text', value: '.', optional: true },
  ];
  const take = ({ format = 'decimal', start = 1, before = '', after = '.' }: FormValues) => {
    // A word stands apart from its number.
    const lead = /\p{L}$/u.test(String(before)) ? `${before} ` : before;
    const own = { format: String(format), text: `${lead}%1${after}` };
    const [usual] = numberLooks;
    const look = { levels: [own, ...usual!.levels.slice(1)] };
    view.apply({ op: 'choose_list', look, start: Math.round(Number(start)) });
  };
  openForm(view, tr('Define New Number Format'), [{ fields }], take);
}
