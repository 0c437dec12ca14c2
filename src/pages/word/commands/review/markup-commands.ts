// Show Markup: which changes pages show, whose, and how they are marked.

import { protectionOf } from '#docx/edit/review/protection/protection.ts';
import { reviewersOf } from '#docx/edit/review/reviewers.ts';
import { tracksFormatting, tracksMoves } from '#docx/edit/review/tracked-kinds.ts';
import { defaultStyle, type MarkStyle, type MarkupOptions } from '#docx/views/markup-options.ts';
import { always, commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormField, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { userName } from '#pages/shared/settings/settings.ts';
import { keepMarkup } from '#pages/word/view/reviewing.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Decides how pages show tracked changes: the view, the people, the kinds and the marks. Rows of
 * `markupCommands` read the current options through shared facts, and what they choose ends in
 * `showMarkup`, which merges it into the options, shows it and hands it to `keepMarkup`. An option
 * that is missing means the usual behaviour, so going back to it is done by removing the key. Two
 * forms, for people and for marks, work out their change from what the form returns and what held
 * before; the second can also change tracking settings of the document.
 */
export const markupViews: readonly { readonly value: MarkupOptions['view']; readonly label: string }[] = [
  { value: 'all', label: tr('All Markup') },
  { value: 'simple', label: tr('Simple Markup') },
  { value: 'none', label: tr('No Markup') },
  { value: 'original', label: tr('Original') },
];

/**
 * These have to match the ids of rows in `markupCommands`. The row `review.view` is left out of
 * this list.
 */
export const showMarkupCommands = [
  'review.show.changes',
  'review.show.balloons',
  'review.show.people',
  'review.show.everybody',
  'review.show.marks',
];

/** Another way to show changes; what is `undefined` goes back to what is usual. */
function showMarkup(
  view: WordEditor,
  change: { [key in keyof MarkupOptions]?: MarkupOptions[key] | undefined },
) {
  // The change comes last, so its `undefined` overrides an older value, and the filter then drops
  // the key. For example `{ view: 'all', authors: ['A'] }` with `{ authors: undefined }` becomes
  // `{ view: 'all' }`. The merge is shallow: a nested value such as `style` is replaced as a
  // whole.
  const all = Object.entries({ ...view.options.markup, ...change });
  const markup = Object.fromEntries(
    all.filter(([, value]) => value !== undefined),
  ) as unknown as MarkupOptions;
  view.show({ markup });
  keepMarkup(markup);
}

/** Whoever isn't unchecked stays in sight, also those who make their first change later. */
function choosePeople(view: WordEditor): void {
  const { authors } = view.options.markup ?? {};
  const known = reviewersOf(view.session.document.model);
  // The user's own name is offered even before they have changed anything. The set keeps it from
  // appearing twice, and empty names are dropped.
  const people = [...new Set([...known, userName()])].filter(name => name !== '');
  // No list means everybody, whereas an empty list means nobody.
  const isShown = (name: string) => !authors || authors.includes(name);
  // Positions serve as ids, so the callback below has to go through the same `people` in the same
  // order.
  const fields = people.map(
    (name, at): FormField => ({ id: String(at), label: name, kind: 'switch', value: isShown(name) }),
  );
  openForm(view, tr('Show Changes and Comments of'), [{ fields }], changed => {
    // A switch the form doesn't return keeps its former state. With A, B and C all shown and `{ 2:
    // false }` returned, A and B remain.
    const chosen = people.filter((name, at) => changed[at] ?? isShown(name));
    // If everybody is chosen the list is removed instead of stored in full, so that names not
    // known yet are shown too. Choosing people also switches to the view with all markup.
    showMarkup(view, { view: 'all', authors: chosen.length === people.length ? undefined : chosen });
  });
}

const marks = [
  { value: 'none', label: tr('(none)') },
  { value: 'bold', label: tr('Bold') },
  { value: 'italic', label: tr('Italic') },
  { value: 'underline', label: tr('Underline') },
  { value: 'strike', label: tr('Strikethrough') },
];
/**
 * Stands for having no fixed color, as a choice needs a value. `markOf` takes it out again, so it
 * never gets into a style.
 */
const byReviewer = 'reviewer';
const colors = [
  { value: byReviewer, label: tr('By reviewer') },
  { value: '#C00000', label: tr('Red') },
  { value: '#2E74B5', label: tr('Blue') },
  { value: '#387025', label: tr('Green') },
  { value: '#5B2D90', label: tr('Violet') },
  { value: '#000000', label: tr('Black') },
];

function chooseMarks(view: WordEditor): void {
  const style = view.options.markup?.style ?? defaultStyle;
  // The two ids, such as `insertions` and `insertionsColor`, are the keys `markOf` looks up. Only
  // deletions can be hidden.
  const group = (of: 'insertions' | 'deletions', label: string) => ({
    label,
    fields: [
      {
        id: of,
        label: tr('Marked by'),
        kind: 'choice',
        value: style[of].mark,
        choices: of === 'deletions' ? [...marks, { value: 'hidden', label: tr('Hidden') }] : marks,
      },
      {
        id: `${of}Color`,
        label: tr('Color'),
        kind: 'choice',
        value: style[of].color ?? byReviewer,
        choices: colors,
      },
    ] satisfies readonly FormField[],
  });
  const { model } = view.session.document;
  // The tracking switches write to the document, so they are left out where it is read only or
  // protected. How changes are marked can still be chosen there.
  const isBound = view.readOnly || protectionOf(model) !== undefined;
  const tracked: readonly FormField[] = [
    { id: 'formats', label: tr('Track formatting'), kind: 'switch', value: tracksFormatting(model) },
    { id: 'moves', label: tr('Track moved text as such'), kind: 'switch', value: tracksMoves(model) },
  ];
  const groups = [
    group('insertions', tr('Insertions')),
    group('deletions', tr('Deletions')),
    ...(isBound ? [] : [{ fields: tracked }]),
  ];
  // Splits what belongs to the document from what belongs to the display. Where the tracking
  // switches weren't offered, both are `undefined` and no operation is applied.
  openForm(view, tr('How Changes Are Marked'), groups, ({ formats, moves, ...changed }) => {
    if (formats !== undefined) view.apply({ op: 'track_formatting', on: formats !== false });
    if (moves !== undefined) view.apply({ op: 'track_moves', on: moves !== false });
    // If only tracking switches came back, the style stays unset or as it was.
    if (Object.keys(changed).length === 0) return;
    const chosen = (of: 'insertions' | 'deletions') => markOf(style[of], changed, of);
    // Both kinds are given even if one changed, since `showMarkup` replaces `style` as a whole.
    showMarkup(view, { style: { insertions: chosen('insertions'), deletions: chosen('deletions') } });
  });
}

/**
 * Takes the form's value first, then the former one. A mark `underline` in `#C00000` with
 * `insertionsColor` returned as `reviewer` becomes `underline` without a `color` key.
 */
function markOf({ mark, color }: MarkStyle, changed: FormValues, of: string): MarkStyle {
  const chosen = String(changed[`${of}Color`] ?? color ?? byReviewer);
  return { mark: String(changed[of] ?? mark), ...(chosen !== byReviewer && { color: chosen }) };
}

export const markupCommands = commandTable(
  (view: WordEditor) => {
    const { markup } = view.options;
    // What pages do when nothing is set: insertions and deletions are shown, and deletions are not
    // in balloons.
    const { insertionsAndDeletions = true, deletionsInBalloons = false } = markup ?? {};
    return { view, markup, insertionsAndDeletions, deletionsInBalloons, enabled: markup?.view === 'all' };
  },
  [
    {
      id: 'review.view',
      label: tr('Display for Review'),
      // Enabled in each view, unlike the shared `enabled`, which holds only with all markup: from
      // the other views this row has to be able to lead back.
      now: ({ markup }) => ({ enabled: true, value: markup?.view ?? 'none' }),
      run: ({ view }, value = 'all') => showMarkup(view, { view: value as MarkupOptions['view'] }),
    },
    {
      id: 'review.show.changes',
      label: tr('Insertions and Deletions'),
      now: ({ insertionsAndDeletions }) => ({ checked: insertionsAndDeletions }),
      // Shown is usual here, so hiding stores `false` and showing removes the key.
      run: ({ view, insertionsAndDeletions }) =>
        showMarkup(view, { insertionsAndDeletions: insertionsAndDeletions ? false : undefined }),
    },
    {
      id: 'review.show.balloons',
      label: tr('Deletions in Balloons'),
      // Balloons need deletions to be shown. While those are hidden the row is disabled, but its
      // check still tells what is set.
      now: ({ enabled, insertionsAndDeletions, deletionsInBalloons }) => ({
        enabled: enabled && insertionsAndDeletions,
        checked: deletionsInBalloons,
      }),
      // The reverse of the row above: off is usual, so only `true` is stored.
      run: ({ view, deletionsInBalloons }) =>
        showMarkup(view, { deletionsInBalloons: deletionsInBalloons ? undefined : true }),
    },
    {
      id: 'review.show.people',
      label: tr('Specific People…'),
      icon: 'People',
      now: always,
      run: ({ view }) => choosePeople(view),
    },
    {
      id: 'review.show.everybody',
      label: tr('All Reviewers'),
      now: ({ markup }) => ({ checked: markup?.authors === undefined }),
      run: ({ view }) => showMarkup(view, { authors: undefined }),
    },
    {
      id: 'review.show.marks',
      label: tr('How Changes Are Marked…'),
      icon: 'TextColor',
      now: always,
      run: ({ view }) => chooseMarks(view),
    },
  ],
);
