// Asks what a table of contents lists: a new one, or the one at the caret, whose field says what it lists now.
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { ContentsTable } from '#docx/edit/references/contents/find-contents.ts';
import { levelsOf, styleLevelsOf } from '#docx/edit/references/contents/heading-levels.ts';
import {
  type StyleChoice,
  styleChoices,
  styleSwitches,
} from '#docx/edit/references/contents/listed-styles.ts';
import { leaderOf } from '#docx/edit/references/contents/table-leader.ts';
import { argument, fieldTokens, hasSwitch } from '#docx/read/fields/field-code.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { shownStyleName } from '#pages/word/styles/shown-styles.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';

/** The field of a new table. */
export const usualContents = 'TOC \\o "1-3" \\h \\z \\u';

/** What fills the tab between an entry and its page, by its name in the file. */
export const pageLeaders = [
  { value: 'dot', label: tr('Dots') },
  { value: 'hyphen', label: tr('Dashes') },
  { value: 'underscore', label: tr('Line') },
  { value: 'none', label: tr('Nothing') },
];

/** Whether it fills a tab, as the entries' stops name it. */
const isStop = (leader: string) => /^[a-z][A-Za-z]+$/.test(leader);

/** What the switches of a field say. */
function optionsOf(code: string) {
  const has = (name: string) => hasSwitch(fieldTokens(code), name);
  const headings = levelsOf(argument(code, 'o'));
  const named = styleLevelsOf(code);
  return {
    levels: has('o') ? headings.to : 3,
    pages: !has('n'),
    leader: argument(code, 'p') ?? '',
    links: has('h'),
    outline: has('u'),
    marks: has('f'),
    /** The bookmark of the part that is listed. */
    part: argument(code, 'b'),
    levelOf({ name, level }: StyleChoice): number {
      const isListed = has('o') && level >= headings.from && level <= headings.to;
      return named.get(name.toLowerCase()) ?? (isListed ? level : 0);
    },
  };
}

/** `take` gets the field's code, and what leads to the pages where that isn't in the code. */
export function openContents(
  view: WordRooms,
  known: ContentsTable | undefined,
  take: (code: string, leader: string | undefined) => void,
): void {
  const { levelOf, part, ...options } = optionsOf(known?.code ?? usualContents);
  const stored = known ? leaderOf(view.session.document, known) : 'dot';
  const before = { ...options, leader: options.leader || stored };
  const on = (id: 'pages' | 'links' | 'outline' | 'marks', label: string): FormField => ({
    id,
    label,
    kind: 'switch',
    value: before[id],
  });
  const between = [...pageLeaders, { value: ' ', label: tr('Blank') }];
  const isOther = !between.some(({ value }) => value === before.leader);
  const fields: readonly FormField[] = [
    { id: 'levels', label: tr('Show levels'), kind: 'number', value: before.levels, least: 1, most: 9 },
    on('pages', tr('Show page numbers')),
    {
      id: 'leader',
      label: tr('Between entry and page'),
      kind: 'choice',
      value: before.leader,
      choices: isOther ? [...between, { value: before.leader, label: before.leader }] : between,
    },
    on('links', tr('Use hyperlinks')),
    on('outline', tr('Outline levels of paragraphs')),
    on('marks', tr('Table entry fields')),
  ];
  const styles = styleChoices(stylesOf(view.session.document.model));
  const levelFields = styles.map(
    (style): FormField => ({
      id: `style ${style.id}`,
      label: shownStyleName(style.name),
      kind: 'number',
      value: levelOf(style),
      most: 9,
    }),
  );
  const tabs = [
    { label: tr('Table'), groups: [{ fields }] },
    {
      label: tr('Styles'),
      groups: [{ label: tr('Level of each style; 0 leaves it out'), fields: levelFields }],
    },
  ];
  openForm(view, tr('Custom Table of Contents'), tabs, changed => {
    const { levels, pages, leader, links, outline, marks } = { ...before, ...changed };
    const chosen = styles.flatMap((style): (readonly [string, number])[] => {
      const level = changed[`style ${style.id}`];
      if (level !== undefined) return [[style.id, Math.round(Number(level))]];
      // Headings follow the number of levels, unless the field says otherwise.
      const isUsual = levelOf(style) === (style.level <= before.levels ? style.level : 0);
      return isUsual ? [] : [[style.id, levelOf(style)]];
    });
    const code = [
      'TOC',
      ...styleSwitches(styles, Math.round(Number(levels)), new Map(chosen)),
      ...(links ? ['\\h'] : []),
      '\\z',
      ...(pages ? [] : ['\\n']),
      ...(outline ? ['\\u'] : []),
      ...(isStop(leader) ? [] : [`\\p "${leader}"`]),
      ...(marks ? ['\\f'] : []),
      ...(part ? [`\\b ${part}`] : []),
    ];
    take(code.join(' '), isStop(leader) ? leader : undefined);
  });
}
