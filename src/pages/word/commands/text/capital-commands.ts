// Large first letters, and small text above other text.
import { ordered } from '#docx/edit/document/positions.ts';
import { selectedText } from '#docx/edit/document/selected-text.ts';
import { type DropCapLook, dropCapAt, type LineBeside } from '#docx/edit/format/drop-cap.ts';
import { enclosures, overstruckAt } from '#docx/edit/format/overstruck-text.ts';
import { phoneticGuideAt } from '#docx/edit/format/phonetic-guide.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { choicesOf, type FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * The first item of each pair serves twice: as the position sent with the edit and as the end of a
 * command id, so 'margin' becomes `dropCap.margin`. Renaming one changes both. `as const` keeps
 * the ids as literal types, which setCap needs to accept them as positions.
 */
const positions = [
  ['none', tr('None')],
  ['drop', tr('Dropped')],
  ['margin', tr('In Margin')],
] as const;

/**
 * Ids are spelled here and again in the rows of capitalCommands, so a command that is renamed or
 * added has to change in both places.
 */
export const dropCapCommands = [
  ...positions.map(([id]) => `dropCap.${id}`),
  '',
  'dropCap.options',
  'text.phonetic',
  'text.combine',
  'text.enclose',
];

/** A line of the text at the caret; the capital itself is none. */
function lineBeside({ session, pages: { pages }, caretPage }: WordEditor): LineBeside | undefined {
  const { document, selection } = session;
  // Two paragraphs are candidates: the one where the selection starts and the one after it. If the
  // caret is in the capital itself, the filter below drops that paragraph's lines and the text
  // behind it is measured instead.
  const at = ordered(selection).start.paragraph;
  const ids = [at, at + 1].map(index => document.paragraph(index)?.id);
  // Lines come only from the page with the caret, and only from the part being edited, so that a
  // header's or footer's paragraph isn't taken for one of the body with the same address.
  const texts = pageLines(pages.page(caretPage)).filter(
    ({ placed: { paragraph } }) => !paragraph.style.dropCap && paragraph.source.part === document.story.part,
  );
  // The order of ids decides: a line of the first paragraph wins over one of the next. A paragraph
  // without a line on this page yields undefined and is passed over; if neither has one, the
  // function returns undefined.
  const found = ids
    .map(id => texts.find(({ placed }) => placed.paragraph.source.address === id))
    .find(Boolean);
  return found && { height: found.placed.line.height, baseline: found.placed.line.baseline };
}

/**
 * The fields are derived from the edit record, so they follow it when it changes; setCap adds the
 * `op` itself.
 */
type DropCapFields = Omit<Extract<WordEditRecord, { op: 'set_drop_cap' }>, 'op'>;

function setCap(view: WordEditor, fields: DropCapFields): void {
  // Taking a capital away needs no measure, so 'none' skips the search through the page. When no
  // line is found either, the `beside` key is left out altogether rather than sent as undefined.
  const beside = fields.position === 'none' ? undefined : lineBeside(view);
  view.apply({ op: 'set_drop_cap', ...fields, ...(beside && { beside }) });
}

function openDropCap(view: WordEditor, look: DropCapLook | undefined): void {
  // These defaults hold where the paragraph has no capital yet: confirming the form untouched then
  // makes a dropped one, three lines high, with no distance. An existing capital fills the form
  // with its own values instead.
  const { position = 'drop', lines = 3, distance = 0, font = '' } = look ?? {};
  const choices = choicesOf(positions);
  // Each value falls back to the one the form began with when `changed` lacks it. Lines are
  // rounded because a capital spans whole ones: 2.6 becomes 3.
  openForm(
    view,
    tr('Drop Cap'),
    [
      {
        fields: [
          { id: 'position', label: tr('Position'), kind: 'choice', value: position, choices },
          { id: 'font', label: tr('Font'), kind: 'font', value: font },
          { id: 'lines', label: tr('Lines to drop'), kind: 'number', value: lines, least: 1, most: 10 },
          { id: 'distance', label: tr('Distance from text'), kind: 'length', value: distance },
        ],
      },
    ],
    changed =>
      setCap(view, {
        position: (changed.position ?? position) as DropCapLook['position'] | 'none',
        lines: Math.round(Number(changed.lines ?? lines)),
        distance: Number(changed.distance ?? distance),
        font: String(changed.font ?? font),
      }),
  );
}

const alignments = [
  ['distributeSpace', tr('Distributed around the text')],
  ['distributeLetter', tr('Distributed between the letters')],
  ['center', tr('Centered')],
  ['left', tr('Left')],
  ['right', tr('Right')],
] as const;

/** An empty text takes a guide away; what isn't said follows the text below it. */
function openPhonetic(view: WordEditor): void {
  const known = phoneticGuideAt(view.session.document, view.selection);
  // The id is both the field's name and the key read from the known guide. Without a guide the
  // value is undefined and the box starts with no number, so that no size or offset is claimed.
  const points = (id: 'size' | 'raise', label: string): FormField => ({
    id,
    label,
    kind: 'number',
    value: known?.[id],
    most: 400,
  });
  const fields: readonly FormField[] = [
    {
      id: 'text',
      label: tr('Guide text; none takes it away'),
      kind: 'text',
      value: known?.text ?? '',
      optional: true,
    },
    {
      id: 'align',
      label: tr('Alignment'),
      kind: 'choice',
      value: known?.align ?? 'distributeSpace',
      choices: choicesOf(alignments),
    },
    { id: 'font', label: tr('Font'), kind: 'font', value: known?.font ?? '' },
    points('size', tr('Size in points')),
    points('raise', tr('Offset in points')),
  ];
  // Later spreads win: the empty text is only a base, the known guide goes over it, and the user's
  // changes go last. With a guide of size 5 and a change to 6, the text stays and the size sent is
  // 6. Another order would let old values overwrite new ones.
  openForm(view, tr('Phonetic Guide'), [{ fields }], changed =>
    view.apply({ op: 'set_phonetic_guide', text: '', ...known, ...changed }),
  );
}

/** Takes what is drawn over one another apart again. */
const separateButton = (view: WordEditor) =>
  overstruckAt(view.session.document, view.selection) === undefined
    ? undefined
    : { label: tr('Remove'), run: () => view.apply({ op: 'separate_text' }) };

function openCombine(view: WordEditor): void {
  const { document } = view.session;
  const drawn = overstruckAt(document, view.selection);
  // Characters already combined come first, so opening the dialog on them shows what they are made
  // of. Only plainly selected text is trimmed, which drops a space caught at its ends.
  const selected = drawn ?? selectedText(document, view.selection).trim();
  const fields: readonly FormField[] = [
    { id: 'text', label: tr('Characters, at most six'), kind: 'text', value: selected },
    { id: 'font', label: tr('Font'), kind: 'font', value: '' },
    { id: 'size', label: tr('Size in points'), kind: 'number', value: undefined, least: 1, most: 400 },
    { id: 'everywhere', label: tr('Wherever the text has them'), kind: 'switch', value: false },
  ];
  // `selected` goes in before the changes, so the edit has its characters even if the text box was
  // left alone. The button to take them apart appears only where overstruckAt finds something.
  openForm(
    view,
    tr('Combine Characters'),
    [{ fields }],
    changed => view.apply({ op: 'combine_text', text: selected, ...changed }),
    separateButton(view),
  );
}

function openEnclose(view: WordEditor): void {
  // The field is kept in a constant because the callback below reads its starting value again: if
  // the user keeps the first sign, `sign.value` supplies it.
  const sign: FormField = {
    id: 'sign',
    label: tr('Sign around the text'),
    kind: 'choice',
    value: enclosures[0],
    choices: enclosures.map(value => ({ value, label: value })),
  };
  openForm(
    view,
    tr('Enclose Characters'),
    [{ fields: [sign] }],
    changed => view.apply({ op: 'enclose_text', sign: sign.value, ...changed }),
    separateButton(view),
  );
}

/**
 * The rows below draw on these facts: the capital is looked up at the paragraph with the
 * selection's focus, and `look` is undefined where there is none.
 */
export const capitalCommands = commandTable(
  (view: WordEditor) => ({
    view,
    look: dropCapAt(view.session.document, view.selection.focus.paragraph),
    enabled: view.mayEdit,
  }),
  [
    ...positions.map(([position, label]) => ({
      id: `dropCap.${position}`,
      label,
      // A paragraph without a capital counts as 'none', so that None is the checked choice there.
      now: ({ look }: { readonly look?: DropCapLook }) => ({
        checked: (look?.position ?? 'none') === position,
      }),
      // Only the position is sent, with no lines, distance or font; those are set through the
      // options form.
      run: ({ view }: { readonly view: WordEditor }) => setCap(view, { position }),
    })),
    {
      id: 'dropCap.options',
      label: tr('Drop Cap Options…'),
      run: ({ view, look }) => openDropCap(view, look),
    },
    { id: 'text.phonetic', label: tr('Phonetic Guide…'), run: ({ view }) => openPhonetic(view) },
    { id: 'text.combine', label: tr('Combine Characters…'), run: ({ view }) => openCombine(view) },
    { id: 'text.enclose', label: tr('Enclose Characters…'), run: ({ view }) => openEnclose(view) },
  ],
);
