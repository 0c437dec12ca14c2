// Lists of every kind: their looks, where they count from, and levels.
import { chooseList, continueList, setListLevel } from '#docx/edit/lists/choose-list.ts';
import { bulletLooks, listLooks, numberLooks, outlineLooks } from '#docx/edit/lists/list-looks.ts';
import { listOf } from '#docx/edit/lists/paragraph-list.ts';
import { restartList } from '#docx/edit/lists/toggle-list.ts';
import { command } from '#pages/shared/commands/command.ts';
import { openForm } from '#pages/word/dialogs/word-dialogs.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

/**
 * Builds the commands that give paragraphs a list look, restart or continue the numbering, and
 * change the level. The exported ids and the commands come from the same looks and levels, so the
 * two agree. `listCommands` reads the state of the view when called, and its commands hand their
 * changes to `view.edit` under a name for the step.
 */
const levels = [1, 2, 3, 4, 5, 6, 7, 8, 9];
const ids = (looks: readonly { readonly id: string }[]) => looks.map(({ id }) => `list.look.${id}`);

export const bulletCommands = ids(bulletLooks);
export const numberCommands = [
  ...ids(numberLooks),
  ...ids(outlineLooks),
  'list.restart',
  'list.continue',
  'list.start',
];
export const levelCommands = levels.map(level => `list.level.${level}`);

/**
 * Looks can be chosen wherever editing is possible, while numbering and levels also need an
 * existing list. Bullets are told from the other looks by identity, so `listLooks` must hold the
 * very objects of `bulletLooks` for their samples to show.
 */
export const listCommands: CommandArea = (view, { list }) => {
  const isList = list.listFormat !== undefined;
  const enabled = !view.readOnly;
  const { document } = view.session;
  // The paragraph at the moving end of the selection decides which level is marked, even if
  // several are selected.
  const { node } = document.paragraphs[view.selection.focus.paragraph]!;
  // Counts from 0, unlike the ids: `list.level.1` sets level 0 and is marked when this is 0.
  // Outside a list it is undefined and marks no level.
  const level = isList ? listOf(document, node)?.level : undefined;
  return [
    ...listLooks.map(look =>
      command(
        `list.look.${look.id}`,
        bulletLooks.includes(look) ? `${look.sample}  ${look.label}` : look.label,
        () =>
          view.edit(look.levels[0]!.format === 'bullet' ? tr('Bullets') : tr('Numbering'), chooseList(look)),
        { enabled },
      ),
    ),
    command(
      'list.continue',
      tr('Continue Numbering'),
      () => view.edit(tr('Continue Numbering'), continueList),
      {
        enabled: enabled && isList,
      },
    ),
    command(
      'list.start',
      tr('Set Numbering Value…'),
      () =>
        openForm(
          view,
          tr('Set Numbering Value'),
          [{ fields: [{ id: 'start', label: tr('Start at'), kind: 'number', value: 1, most: 32767 }] }],
          ({ start = 1 }) => view.edit(tr('Numbering Value'), restartList(Math.round(Number(start)))),
        ),
      { enabled: enabled && isList },
    ),
    ...levels.map(each =>
      command(
        `list.level.${each}`,
        tr('Level {level}', { level: each }),
        () => view.edit(tr('Change List Level'), setListLevel(each - 1)),
        { enabled: enabled && isList, checked: level === each - 1 },
      ),
    ),
  ];
};
