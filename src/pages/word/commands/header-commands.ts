// Headers and footers: opened, filled, and told apart by page and section. What stands behind all pages, too.
import { hasCoverPage } from '#docx/edit/blocks/cover-page.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { insertField } from '#docx/edit/references/fields/insert-field.ts';
import type { HeaderOrFooter } from '#docx/edit/sections/headers/edit-header.ts';
import { type HeaderBlock, insertHeaderBlock } from '#docx/edit/sections/headers/header-blocks.ts';
import { type HeaderPlace, isLinked, linkHeader } from '#docx/edit/sections/headers/header-setup.ts';
import { clearHeader } from '#docx/edit/sections/headers/header-text.ts';
import { addPageNumber, removePageNumbers } from '#docx/edit/sections/headers/page-number.ts';
import type { ChapterSeparator } from '#docx/edit/sections/page-setup.ts';
import { BODY } from '#docx/model/addresses.ts';
import { always, boxed, type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { openPageBorders } from '#pages/word/dialogs/page-dialog.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { apply, editable } from './command-list.ts';

/**
 * Each block yields three commands: one for the header or footer that is open, and a ready-made
 * one for each side. Its key goes into the ids and the edit, its label into the menus.
 */
const blocks: readonly (readonly [HeaderBlock, string])[] = [
  ['columns', tr('Three Columns')],
  ['titleAndNumber', tr('Title and Page Number')],
  ['number', tr('Page Number in the Middle')],
  ['numberOfPages', tr('Page X of Y')],
  ['line', tr('Title and Number over a Line')],
  ['band', tr('Title and Number on a Band')],
];
/**
 * Built from the same list as the rows of `headerCommands`, so that the ids here and there can't
 * drift apart.
 */
export const headerBlockCommands = blocks.map(([block]) => `header.block.${block}`);

/** Ready-made ones for a page whose header or footer isn't open yet. */
export const readyCommands = (side: HeaderOrFooter): readonly string[] => [
  ...blocks.map(([block]) => `${side}.ready.${block}`),
  '',
  `${side}.edit`,
  `${side}.remove`,
];

export const pageNumberCommands = [
  'pageNumber.top',
  'pageNumber.bottom',
  'pageNumber.here',
  '',
  'header.numberFormat',
  'pageNumber.remove',
];

/**
 * The key makes the command's id. The translated text is both its label and the words that are set
 * on the page.
 */
const watermarks: readonly (readonly [string, string])[] = [
  ['draft', tr('DRAFT')],
  ['confidential', tr('CONFIDENTIAL')],
  ['copy', tr('DO NOT COPY')],
  ['urgent', tr('URGENT')],
  ['sample', tr('SAMPLE')],
];
export const watermarkCommands = [
  ...watermarks.map(([id]) => `watermark.${id}`),
  'watermark.custom',
  '',
  'watermark.none',
];

const formats = [
  { value: 'decimal', label: '1, 2, 3' },
  { value: 'lowerRoman', label: 'i, ii, iii' },
  { value: 'upperRoman', label: 'I, II, III' },
  { value: 'lowerLetter', label: 'a, b, c' },
  { value: 'upperLetter', label: 'A, B, C' },
  { value: 'numberInDash', label: '- 1 -, - 2 -' },
];

/**
 * The labels do more than show: `openNumberFormat` finds the current choice by comparing them with
 * a 1, the section's separator and another 1. A changed label would break that lookup.
 */
const separators: readonly { readonly value: ChapterSeparator; readonly label: string }[] = [
  { value: 'hyphen', label: '1-1' },
  { value: 'period', label: '1.1' },
  { value: 'colon', label: '1:1' },
  { value: 'emDash', label: '1—1' },
  { value: 'enDash', label: '1–1' },
];

/**
 * Levels 1 to 9, as strings, because the form's choice is compared with `String(level)`.
 */
const headings = Array.from({ length: 9 }, (_, at) => ({
  value: String(at + 1),
  label: tr('Heading {level}', { level: at + 1 }),
}));

/**
 * Fills the form from the section at hand, or with defaults where there is none, and turns the
 * changed values into one edit of the page numbering.
 */
function openNumberFormat(view: WordWriting): void {
  const { pageNumberFormat = 'decimal', pageNumberStart, pageNumberChapter: shown } = view.section ?? {};
  // The section holds the character itself, the form its name. A separator of '.' gives '1.1' and
  // so 'period'; without a chapter number nothing matches and 'hyphen' stands in.
  const separator = separators.find(({ label }) => label === `1${shown?.separator}1`)?.value ?? 'hyphen';
  const hasChapter = ({ chapter }: FormValues) => chapter === true;
  const groups = [
    {
      fields: [
        {
          id: 'format',
          label: tr('Number format'),
          kind: 'choice',
          value: pageNumberFormat,
          choices: formats,
        },
        {
          id: 'goesOn',
          label: tr('Continue from previous section'),
          kind: 'switch',
          value: pageNumberStart === undefined,
        },
        {
          id: 'start',
          label: tr('Start at'),
          kind: 'number',
          value: pageNumberStart ?? 1,
          most: 32767,
          // A start is asked for only while numbering doesn't continue from the section before.
          when: ({ goesOn }: FormValues) => goesOn !== true,
        },
        { id: 'chapter', label: tr('Include chapter number'), kind: 'switch', value: shown !== undefined },
        {
          id: 'level',
          label: tr('Chapters begin with'),
          kind: 'choice',
          value: String(shown?.level ?? 1),
          choices: headings,
          when: hasChapter,
        },
        {
          id: 'separator',
          label: tr('Between the numbers'),
          kind: 'choice',
          value: separator,
          choices: separators,
          when: hasChapter,
        },
      ] as const,
    },
  ];
  // Only changed fields arrive, so each missing one is filled in below from what the section had.
  // Without any change, no edit is made.
  openForm(view, tr('Page Number Format'), groups, changed => {
    if (Object.keys(changed).length === 0) return;
    const { format, start, goesOn = pageNumberStart === undefined } = changed;
    // Null means that the numbering goes on. If the section starts at 5 and only the format was
    // changed, `goesOn` is false and 5 is kept; switching continuation off without typing a number
    // gives 1.
    const first = goesOn ? null : Math.round(Number(start ?? pageNumberStart ?? 1));
    // The comparison binds tighter than `??`: a changed switch decides, otherwise whether the
    // section already showed a chapter.
    const isIncluded = changed.chapter ?? shown !== undefined;
    const chapter = {
      level: Number(changed.level ?? shown?.level ?? 1),
      separator: (changed.separator ?? separator) as ChapterSeparator,
    };
    // The format is left out when it wasn't changed, but start and chapter are always sent. They
    // therefore have to hold the old values where the user left them alone.
    const numbering = {
      ...(format !== undefined && { format: String(format) }),
      start: first,
      chapter: isIncluded ? chapter : null,
    };
    view.stories.setUpPages(tr('Page Number Format'), { numbering });
  });
}

/** A page's header may be another story once pages differ: the one that was open is seen on another page then. */
function differ(view: WordWriting, edit: () => void): void {
  // Header and page are noted before the edit, which may put another story on this page.
  // Afterwards the same side is opened on the same page; if no header was open, the edit is all
  // that happens.
  const { header } = view.stories;
  const place = view.caretPage;
  edit();
  if (!header) return;
  view.lookAt(place);
  view.stories.openHeader(header.side);
}

/**
 * The facts for `headerCommands`. `header` is undefined while no header or footer is open, and
 * several rows are off because of it.
 */
function headerFacts(view: WordWriting) {
  const { model } = view.session.document;
  const { header } = view.stories;
  return { view, model, header, enabled: view.mayEdit };
}

type Row = CommandRow<ReturnType<typeof headerFacts>>;

/** A cover goes without: who stands on it means the pages behind it. */
function openToFill(view: WordWriting, side: HeaderOrFooter): void {
  // Counts as a cover only with the caret on the first page, in the body, of a document that has
  // one. The view then moves to page index 1, the second page, provided there is one.
  const isCover = view.caretPage === 0 && view.stories.isBody && hasCoverPage(view.session.document);
  if (isCover && view.pages.pages.count > 1) view.lookAt(1);
  view.stories.openHeader(side);
}

function numberPages(view: WordWriting, side: HeaderOrFooter): void {
  // The header or footer is opened first, so that the number goes into it and not into the text
  // where the caret was.
  openToFill(view, side);
  view.editOnce(tr('Page Number'), addPageNumber('center'));
}

function removeNumbers(view: WordWriting): void {
  // Takes in the headers and footers themselves, by their exact address; stories nested in them
  // have longer addresses and are passed over. All go into one call, under one name.
  const margins = storiesOf(view.session.document.model).filter(
    ({ address }) => address === 'hdr' || address === 'ftr',
  );
  view.editStories(
    tr('Remove Page Numbers'),
    margins.map(story => ({ story, command: removePageNumbers })),
  );
}

/** Gives a header of its own to a section that shows the one before, or takes it away again. */
function toggleLink(view: WordWriting, header: HeaderPlace, linked: boolean): void {
  // The page is noted before the edit so that the view can return to it and open the same side
  // again. `linked` is the state before the click, which is why the command gets its opposite.
  const place = view.caretPage;
  // The header stays open: whoever takes the step back is in it again.
  const story = { part: view.session.document.model.part, address: BODY };
  view.editStories(tr('Link to Previous'), [{ story, command: linkHeader(header, !linked), isWhole: true }]);
  view.lookAt(place);
  view.stories.openHeader(header.side);
}

export const headerCommands = commandTable(headerFacts, [
  {
    id: 'header.edit',
    label: tr('Edit Header'),
    icon: 'DocumentHeader',
    now: always,
    run: ({ view }) => view.stories.openHeader('header'),
  },
  {
    id: 'footer.edit',
    label: tr('Edit Footer'),
    icon: 'DocumentFooter',
    now: always,
    run: ({ view }) => view.stories.openHeader('footer'),
  },
  {
    id: 'pageNumber.top',
    label: tr('Top of Page'),
    icon: 'DocumentPageNumber',
    run: ({ view }) => numberPages(view, 'header'),
  },
  {
    id: 'pageNumber.bottom',
    label: tr('Bottom of Page'),
    icon: 'DocumentPageNumber',
    run: ({ view }) => numberPages(view, 'footer'),
  },
  {
    id: 'pageNumber.here',
    label: tr('Current Position'),
    icon: 'DocumentPageNumber',
    shortcut: 'Alt+Shift+P',
    run: ({ view }) => view.edit(tr('Page Number'), insertField('PAGE', '1', view.format.changes)),
  },
  {
    id: 'pageNumber.remove',
    label: tr('Remove Page Numbers'),
    icon: 'DocumentPageNumber',
    run: ({ view }) => removeNumbers(view),
  },
  {
    id: 'header.numberFormat',
    label: tr('Page Number Format…'),
    icon: 'TextNumberFormat',
    run: ({ view }) => openNumberFormat(view),
  },
  ...blocks.map(
    ([block, label]): Row => ({
      id: `header.block.${block}`,
      label,
      // These fill the header or footer that is open, so one must be. The ready-made commands
      // further down open it themselves.
      now: ({ enabled, header }) => ({ enabled: enabled && header !== undefined }),
      run: apply({ op: 'insert_header_block', block }),
    }),
  ),
  {
    id: 'header.firstPage',
    label: tr('Different First Page'),
    // Without a section this shows as unchecked, and `run` then asks for true, as it negates a
    // missing value.
    now: ({ view }) => boxed(view.section?.titlePage === true),
    run({ view }) {
      const titlePage = !view.section?.titlePage;
      differ(view, () => view.stories.setUpPages(tr('Different First Page'), { titlePage }));
    },
  },
  {
    id: 'header.evenPages',
    label: tr('Different Odd & Even Pages'),
    now: ({ model }) => boxed(model.differentOddEvenPages === true),
    // This setting belongs to the whole document, where the first page is a matter of the section.
    // Both go through `differ`, as either can change which header a page shows.
    run({ view, model }) {
      differ(view, () => view.apply({ op: 'differ_even_pages', on: !model.differentOddEvenPages }));
    },
  },
  {
    id: 'header.linked',
    label: tr('Link to Previous'),
    icon: 'Link',
    // The first section has none before it to link to, so its index of 0 turns the row off.
    now: ({ enabled, model, header }) => ({
      enabled: enabled && header !== undefined && header.section > 0,
      checked: header !== undefined && isLinked(model, header),
    }),
    // The assertions rely on `now`, which enables the row only with a header open.
    run: ({ view, model, header }) => toggleLink(view, header!, isLinked(model, header!)),
  },
  {
    id: 'header.previous',
    label: tr('Previous Section'),
    icon: 'ArrowUp',
    now: ({ header }) => ({ enabled: header !== undefined && header.section > 0 }),
    run: ({ view }) => void view.stories.openBeside(-1),
  },
  {
    id: 'header.next',
    label: tr('Next Section'),
    icon: 'ArrowDown',
    // A document without a list of sections counts as having one. With three sections this is on
    // for indexes 0 and 1 and off for 2.
    now: ({ header, model }) => ({
      enabled: header !== undefined && header.section < (model.sections?.length ?? 1) - 1,
    }),
    run: ({ view }) => void view.stories.openBeside(1),
  },
  {
    id: 'header.close',
    label: tr('Close Header and Footer'),
    icon: 'DismissCircle',
    // Also from a text box that stands in one.
    now: ({ view }) => ({ enabled: /^(?:hdr|ftr)(?:\/|$)/.test(view.session.document.story.address) }),
    run: ({ view }) => void view.stories.close(),
  },
]);

/**
 * Made once for each side. The page is turned and the header opened before the block goes in,
 * under its label as the name of the edit.
 */
const readyBlocks = (side: HeaderOrFooter) =>
  blocks.map(([block, label]) => ({
    id: `${side}.ready.${block}`,
    label,
    run({ view }: { readonly view: WordWriting }) {
      openToFill(view, side);
      view.editOnce(label, insertHeaderBlock(block));
    },
  }));

export const readyHeaderCommands = commandTable(editable, [
  ...readyBlocks('header'),
  ...readyBlocks('footer'),
  {
    id: 'header.remove',
    label: tr('Remove Header'),
    // Clears the header that `headerOf` finds for this side, without opening it first as the
    // ready-made blocks do.
    run: ({ view }) => void view.editOnce(tr('Header'), clearHeader(view.stories.headerOf('header'))),
  },
  {
    id: 'footer.remove',
    label: tr('Remove Footer'),
    run: ({ view }) => void view.editOnce(tr('Footer'), clearHeader(view.stories.headerOf('footer'))),
  },
]);

function openWatermark(view: WordWriting): void {
  const text = { id: 'text', label: tr('Text'), kind: 'text', value: '' } as const;
  // An empty or untouched field sets nothing, so a watermark is taken away only by its own
  // command, which sends null.
  openForm(view, tr('Watermark'), [{ fields: [text] }], ({ text }) => {
    if (text) view.apply({ op: 'set_watermark', text: String(text) });
  });
}

export const pageBackgroundCommands = commandTable(editable, [
  ...watermarks.map(([id, text]) => ({
    id: `watermark.${id}`,
    label: text,
    run: apply({ op: 'set_watermark', text }),
  })),
  { id: 'watermark.custom', label: tr('Custom Watermark…'), run: ({ view }) => openWatermark(view) },
  { id: 'watermark.none', label: tr('Remove Watermark'), run: apply({ op: 'set_watermark', text: null }) },
  {
    id: 'page.color',
    label: tr('Page Color'),
    icon: 'ColorBackground',
    // The control needs a value to show, so 'none' stands for a page without a color.
    now: ({ view }) => ({ value: view.session.document.model.pageColor ?? 'none' }),
    // The way back: 'none' becomes null in the edit, and so does a run without a value, by the
    // default.
    run({ view }, value = 'none') {
      view.apply({ op: 'set_page_color', color: value === 'none' ? null : value });
    },
  },
  {
    id: 'page.borders',
    label: tr('Page Borders'),
    icon: 'DocumentBorder',
    // The dialog needs a section to work on; this check is what the assertion in `run` rests on.
    now: ({ enabled, view }) => ({ enabled: enabled && view.section !== undefined }),
    run: ({ view }) => openPageBorders(view, view.section!),
  },
]);
