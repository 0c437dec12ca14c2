// Lists of nine levels: how each level counts and where it stands, for one list or as a style.

import { listLevels } from '#docx/edit/lists/list-definition.ts';
import { type ListLook, outlineLooks } from '#docx/edit/lists/list-looks.ts';
import { listStyles } from '#docx/edit/lists/list-styles.ts';
import { listOf } from '#docx/edit/lists/paragraph-list.ts';
import type { ListLevel } from '#docx/model/new-content.ts';
import type { FormField, FormTab, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { shownStyles } from '#pages/word/styles/shown-styles.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';

export const numberFormats = [
  { value: 'decimal', label: '1, 2, 3' },
  { value: 'decimalZero', label: '01, 02, 03' },
  { value: 'lowerLetter', label: 'a, b, c' },
  { value: 'upperLetter', label: 'A, B, C' },
  { value: 'lowerRoman', label: 'i, ii, iii' },
  { value: 'upperRoman', label: 'I, II, III' },
  { value: 'ordinal', label: '1st, 2nd, 3rd' },
  { value: 'cardinalText', label: 'One, Two, Three' },
  { value: 'ordinalText', label: 'First, Second, Third' },
];

/**
 * A level can also be a bullet or carry no number at all, which the exported list leaves out.
 */
const formats = [
  ...numberFormats,
  { value: 'bullet', label: tr('Bullet') },
  { value: 'none', label: tr('None') },
];
const sides = [
  { value: 'left', label: tr('Left') },
  { value: 'center', label: tr('Centered') },
  { value: 'right', label: tr('Right') },
];
/**
 * The empty value stands for a level without a behind of its own; changedLevels writes that key
 * only for space and nothing, so choosing Tab leaves it out.
 */
const behind = [
  { value: '', label: tr('Tab') },
  { value: 'space', label: tr('Space') },
  { value: 'nothing', label: tr('Nothing') },
];

/** With the caret in a list, its own levels; else the usual outline. */
function levelsHere({ session, selection }: WordRooms): readonly ListLevel[] {
  // The paragraph at the moving end of the selection decides, so with text selected across
  // paragraphs the list at the other end doesn't count.
  const { document } = session;
  const own = listOf(document, document.paragraph(selection.focus.paragraph)!.node);
  const stored = own && listLevels(document, own.numId);
  // Steps of 21.6 for the text and 3.6 for the hang put the numbers 18 apart. The first level has
  // 18 - 18 = 0, the second 39.6 - 21.6 = 18, the ninth 190.8 - 46.8 = 144.
  const usual = outlineLooks[0]!.levels.map((level, index) => ({
    ...level,
    left: 18 + index * 21.6,
    hanging: 18 + index * 3.6,
  }));
  // The usual outline sets how many levels there are. A list that stores fewer gets the rest from
  // it, one by one.
  return usual.map((level, index) => stored?.[index] ?? level);
}

/** Each of the nine levels has a tab of its own; %1 stands for the number of the first level. */
function levelTabs(view: WordRooms, levels: readonly ListLevel[]): readonly FormTab[] {
  // Only paragraph styles can be tied to a level, and the id is what gets stored.
  const styles = shownStyles(view.session.document.model)
    .filter(({ type }) => type === 'paragraph')
    .map(({ id, name }) => ({ value: id, label: name }));
  return levels.map((level, index) => {
    // All tabs share one set of values, so each id ends in the index of its level, as in format0
    // or left8. changedLevels builds the same names to read them back, so both must change
    // together.
    const field = (name: string) => `${name}${index}`;
    const { left = 0, hanging = 0 } = level;
    const number: readonly FormField[] = [
      {
        id: field('format'),
        label: tr('Number style'),
        kind: 'choice',
        value: level.format,
        choices: formats,
        // The second argument still holds the format before this choice. Turning to a bullet
        // replaces the text by the sign, and leaving a bullet on the third level writes %3. in its
        // place. Between two number styles the text stays, so a pattern such as %1.%2 isn't lost.
        sets: (value, { [field('format')]: before }) =>
          value === 'bullet'
            ? { [field('text')]: '•' }
            : before === 'bullet'
              ? { [field('text')]: `%${index + 1}.` }
              : {},
      },
      {
        id: field('text'),
        label: tr('Text, such as %1.%2'),
        kind: 'text',
        value: level.text,
        optional: true,
      },
      { id: field('start'), label: tr('Start at'), kind: 'number', value: level.start ?? 1, most: 32767 },
      {
        id: field('style'),
        label: tr('Style on this level'),
        kind: 'choice',
        value: level.style ?? '',
        choices: [{ value: '', label: tr('(no style)') }, ...styles],
      },
    ];
    // A level stores the text's edge and how far the number hangs out from it, but people see two
    // positions from the same edge. A left of 39.6 with a hanging of 21.6 shows the number at 18.
    const place: readonly FormField[] = [
      { id: field('at'), label: tr('Number at'), kind: 'length', value: left - hanging },
      { id: field('left'), label: tr('Text at'), kind: 'length', value: left },
      {
        id: field('align'),
        label: tr('Number stands'),
        kind: 'choice',
        value: level.align ?? 'left',
        choices: sides,
      },
      {
        id: field('behind'),
        label: tr('Behind the number'),
        kind: 'choice',
        value: level.behind ?? '',
        choices: behind,
      },
    ];
    return {
      label: String(index + 1),
      groups: [{ fields: number }, { label: tr('Position'), fields: place }],
    };
  });
}

/**
 * Builds complete levels from those the dialog opened with and the fields that were changed.
 * Levels nobody touched are written too, so the look describes the whole list.
 */
function changedLevels(
  levels: readonly ListLevel[],
  changed: FormValues,
): Pick<ListLook, 'levels' | 'isOutline'> {
  const all = levels.map((level, index): ListLevel => {
    // Only a missing field falls back to the level. A 0 or an empty text that someone entered is
    // kept, which an or would lose.
    const value = <T extends string | number>(name: string, usual: T) =>
      (changed[`${name}${index}`] ?? usual) as T;
    const left = value('left', level.left ?? 0);
    // The number keeps its place when only the text moves. With a left of 36 and a hanging of 18,
    // the number is at 18; a new left of 54 then gives a hanging of 36.
    const at = value('at', (level.left ?? 0) - (level.hanging ?? 0));
    const style = value('style', level.style ?? '');
    const after = value('behind', level.behind ?? '');
    const format = value('format', level.format);
    // The font and picture of a level go along only while it is a bullet, so a level turned into
    // numbers drops them.
    return {
      format,
      text: value('text', level.text),
      start: value('start', level.start ?? 1),
      left,
      hanging: left - at,
      align: value('align', level.align ?? 'left'),
      ...(format === 'bullet' && level.font && { font: level.font }),
      ...(format === 'bullet' && level.picture && { picture: level.picture }),
      // An empty one takes the level's style away.
      ...((style !== '' || level.style) && { style }),
      ...((after === 'space' || after === 'nothing') && { behind: after }),
    };
  });
  return { levels: all, isOutline: true };
}

export function openMultilevelList(view: WordRooms): void {
  // The same levels fill the fields and complete the answer, so what wasn't changed comes out as
  // it was shown.
  const levels = levelsHere(view);
  openForm(view, tr('Define New Multilevel List'), levelTabs(view, levels), changed =>
    view.apply({ op: 'choose_list', look: changedLevels(levels, changed) }),
  );
}

export function openNewListStyle(view: WordRooms): void {
  const levels = levelsHere(view);
  const taken = new Set(listStyles(view.session.document.model).map(({ name }) => name));
  let number = 1;
  // Counts up to the first free name: with List 1 and List 2 taken, it stops at 3. The names
  // compared are translated ones, like those it makes.
  while (taken.has(tr('List {number}', { number }))) number++;
  const usual = tr('List {number}', { number });
  const name: FormField = { id: 'name', label: tr('Name'), kind: 'text', value: usual };
  const tabs = [{ label: tr('Style'), groups: [{ fields: [name] }] }, ...levelTabs(view, levels)];
  // The name is taken out first, so that only fields of levels reach changedLevels. When it wasn't
  // edited it isn't among the changes, and the proposed one counts.
  openForm(view, tr('Define New List Style'), tabs, ({ name: chosen = usual, ...changed }) =>
    view.apply({ op: 'create_list_style', name: String(chosen), look: changedLevels(levels, changed) }),
  );
}

export function openListStyles(view: WordRooms): void {
  const choices = listStyles(view.session.document.model).map(({ id, name }) => ({ value: id, label: name }));
  const first = choices[0]!.value;
  const style: FormField = { id: 'style', label: tr('List style'), kind: 'choice', value: first, choices };
  // The choice shown at first counts when nobody picked another, since the form hands over only
  // what changed.
  openForm(view, tr('List Styles'), [{ fields: [style] }], ({ style: chosen = first }) =>
    view.apply({ op: 'apply_list_style', style: String(chosen) }),
  );
}
